#include "communications/commdll/discovery/modelstodiscover.h"

#include <algorithm>
#include <tuple>

#include "base/product.h"

namespace drv {

namespace {

auto Texts(_ModelToDiscover const& model) {
    return std::tie(model.modelName, model.modelAttribute, model.usbVendorId, model.usbProductId,
                    model.objectId);
}

CKString GetCorrectedSysObjectId(CKString objectId, std::uint32_t components) {
    while (objectId.Tokenize(u'.').size() > components) objectId = objectId.Left(objectId.ReverseFind(u'.'));
    return objectId;
}

void Complete(CKString& field, CKString const& text) {
    if (field.IsEmpty()) field = text;
}

// Completes a USB device, which says little about itself, from the model that it matches.
bool MatchUsb(_ModelToDiscover const& model, PrintingDevice& device) {
    if (device.usbProductId.CompareNoCase(model.usbProductId) != 0 ||
        device.usbVendorId.CompareNoCase(model.usbVendorId) != 0 ||
        model.modelName.Find(device.model) == CKString::kNotFound)
        return false;
    Complete(device.model, model.modelName);
    Complete(device.modelAttribute, model.modelAttribute);
    Complete(device.objectId, model.objectId);
    return true;
}

bool MatchNetworkPrinter(_ModelToDiscover const& model, PrintingDevice& device) {
    MappingData const mapping(KelvoUtilities::SafeFormatString(u"%s,%s", model.modelName, model.objectId));
    if (!mapping.MatchesModel(device.model) && !mapping.MatchesSysObjectId(device.objectId)) return false;
    Complete(device.modelAttribute, model.modelAttribute);
    return true;
}

bool Matches(_ModelToDiscover const& model, PrintingDevice& device) {
    switch (device.foundBy) {
        case PrintingDevice::kUsb:
            return MatchUsb(model, device);
        case PrintingDevice::kNetwork:
        case PrintingDevice::kSnmpBroadcast:
        case PrintingDevice::kNetworkSweep:
        case PrintingDevice::kWalkup:
            return MatchNetworkPrinter(model, device);
        default:
            return false;
    }
}

// Nobody has asked the device for its model yet: it may be one that is wanted by name.
bool MayMatch(_ModelToDiscover const& model, PrintingDevice const& device) {
    return model.objectId.IsEmpty() && device.model.IsEmpty() &&
           (device.foundBy == PrintingDevice::kSnmpBroadcast ||
            device.foundBy == PrintingDevice::kNetworkSweep);
}

}  // namespace

void ModelsToDiscover::AddModelIfUnique(_ModelToDiscover model) {
    if (model.componentsToCompare != 0)
        model.objectId = GetCorrectedSysObjectId(model.objectId, model.componentsToCompare);
    for (auto const& known : models_)
        if (Texts(known) == Texts(model)) return;
    models_.push_back(model);
}

bool ModelsToDiscover::IsWanted(PrintingDevice& device) const {
    return models_.empty() ||
           std::ranges::any_of(models_, [&](auto const& model) { return Matches(model, device); });
}

void ModelsToDiscover::ValidateDiscoveredPrintingDevices(std::vector<PrintingDevice>& devices) const {
    std::erase_if(devices, [this](PrintingDevice& device) {
        return !IsWanted(device) &&
               std::ranges::none_of(models_, [&](auto const& model) { return MayMatch(model, device); });
    });
}

}  // namespace drv

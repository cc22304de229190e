#include "communications/commdll/discovery/modelstodiscover.h"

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

// Completes a USB device, which says little about itself, from the model that it matches.
bool MatchUsb(_ModelToDiscover const& model, PrintingDevice& device) {
    if (device.usbProductId.CompareNoCase(model.usbProductId) != 0 ||
        device.usbVendorId.CompareNoCase(model.usbVendorId) != 0 ||
        model.modelName.Find(device.model) == CKString::kNotFound)
        return false;
    auto const complete = [](CKString& field, CKString const& text) {
        if (field.IsEmpty()) field = text;
    };
    complete(device.model, model.modelName);
    complete(device.modelAttribute, model.modelAttribute);
    complete(device.objectId, model.objectId);
    return true;
}

bool Matches(_ModelToDiscover const& model, PrintingDevice& device) {
    switch (device.foundBy) {
        case PrintingDevice::kUsb:
            return MatchUsb(model, device);
        case PrintingDevice::kNetwork:
        case PrintingDevice::kSnmpBroadcast:
        case PrintingDevice::kNetworkSweep:
        case PrintingDevice::kWalkup: {
            MappingData const mapping(
                KelvoUtilities::SafeFormatString(u"%s,%s", model.modelName, model.objectId));
            return mapping.MatchesModel(device.model) || mapping.MatchesSysObjectId(device.objectId);
        }
        default:
            return false;
    }
}

}  // namespace

void ModelsToDiscover::AddModelIfUnique(_ModelToDiscover model) {
    if (model.componentsToCompare != 0)
        model.objectId = GetCorrectedSysObjectId(model.objectId, model.componentsToCompare);
    for (auto const& known : models_)
        if (Texts(known) == Texts(model)) return;
    models_.push_back(model);
}

void ModelsToDiscover::ValidateDiscoveredPrintingDevices(std::vector<PrintingDevice>& devices) const {
    if (models_.empty()) return;
    std::vector<PrintingDevice> matching;
    for (auto& device : devices)
        if (std::any_of(models_.begin(), models_.end(),
                        [&](auto const& model) { return Matches(model, device); }))
            matching.push_back(std::move(device));
    devices.swap(matching);
}

}  // namespace drv

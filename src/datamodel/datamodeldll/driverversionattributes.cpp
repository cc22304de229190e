#include "datamodel/datamodeldll/driverversionattributes.h"

#include <algorithm>

#include "datamodel/datamodeldll/settingidwithcontext.h"

inline namespace drv {

namespace {

using Kinds = std::uint32_t;  // bit n: KindOfDriverDataEnum n

template <class... Kind>
constexpr Kinds In(Kind... kinds) {
    return ((1u << kinds) | ...);
}

constexpr Kinds kEverywhere = ~Kinds{0};
constexpr Kinds kDriver = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_ATTRIBUTE_BYTES,
                             DriverVersionAttributes::KODD_SAVED_ATTRIBUTE_BYTES);
constexpr Kinds kPageCreator = kDriver | In(DriverVersionAttributes::KODD_KPIF);
constexpr Kinds kRequest = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_KSDF);
constexpr Kinds kRestrictions = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_CBR);
constexpr Kinds kReply = kRequest | kRestrictions;
constexpr Kinds kOrigin = kReply | In(DriverVersionAttributes::KODD_ATTRIBUTE_BYTES);

struct CarriedFeature {
    std::int32_t feature;
    Kinds kinds;
};

// By number.
// clang-format off
constexpr CarriedFeature kCarriedFeatures[] = {
    { 82, kReply},         // requesting-user-name
    {231, kDriver},        // kdrv-driver-pdl
    {236, kRequest},       // document-format
    {250, kDriver},        // kdrv-device-printrateppm
    {253, kDriver},        // kdrv-inbox
    {278, kOrigin},        // job-originating-user-name
    {285, kDriver},        // kdrv-printer-controller-family
    {542, kDriver},        // kdrv-printer-model-id
    {543, kDriver},        // kdrv-printer-product-uid
    {544, kDriver},        // kdrv-printer-model-version
    {594, kDriver},        // kdrv-driver-version-high
    {595, kDriver},        // kdrv-driver-version-low
    {596, kDriver},        // kdrv-driver-unique-filename-chars
    {607, kDriver},        // kdrv-printer-company-name
    {610, kRestrictions},  // context
    {611, kRestrictions},  // user-name
    {612, kRestrictions},  // applications
    {613, kRestrictions},  // applications-all-but
    {620, kOrigin},        // printer-name
    {621, kOrigin},        // printer-make-and-model
    {622, kOrigin},        // printer-uri
    {623, kEverywhere},    // creator-name-attributes
    {624, kEverywhere},    // creator-version-attributes
    {628, kPageCreator},   // creator-name-pdl
    {629, kPageCreator},   // creator-version-pdl
    {635, kRequest},       // save-context
    {638, kRequest},       // job-password
    {639, kRequest},       // job-password-encryption
    {650, kDriver},        // kdrv-driver-renderer
    {654, kReply},         // status-code
    {655, kReply},         // operation-id
    {656, kReply},         // time-zone-offset
    {657, kReply},         // ksdf-mime-type
    {765, kOrigin},        // job-originating-user-domain
    {836, kReply},         // date-time-at-creation
    {839, kRequest},       // save-location-mailbox-number
    {861, kRequest},       // limit
    {862, kRequest},       // my-jobs
    {863, kRequest},       // requested-attributes
    {864, kRequest},       // which-jobs
    {911, kPageCreator},   // host-address-col
    {912, kPageCreator},   // host-address-col-context
    {913, kPageCreator},   // host-address-type
    {914, kPageCreator},   // host-address
    {916, kRestrictions},  // user-domain
    {937, kRequest},       // kdrv-unsupported-requested-attributes
};
// clang-format on
static_assert(std::ranges::is_sorted(kCarriedFeatures, {}, &CarriedFeature::feature));

}  // namespace

bool DriverVersionAttributes::IsDriverVersionAttributeFeature(SettingId const& id,
                                                              KindOfDriverDataEnum kind) {
    if (id.GetAttributeIdType() != AttributeId::kFeature) return false;
    auto const number = static_cast<std::int32_t>(id.GetFeatureEnum());
    auto const row = std::ranges::lower_bound(kCarriedFeatures, number, {}, &CarriedFeature::feature);
    return row != std::end(kCarriedFeatures) && row->feature == number && (row->kinds & In(kind)) != 0;
}

bool DriverVersionAttributes::IsDriverVersionAttributeFeatureOrChildOfOne(SettingIdWithContext const& setting,
                                                                          KindOfDriverDataEnum kind) {
    for (auto const& element : setting.GetElements())
        if (element->GetAttributeIdType() != AttributeId::kListOfValuesItem)
            return IsDriverVersionAttributeFeature(static_cast<SettingId const&>(*element), kind);
    return false;
}

}  // namespace drv

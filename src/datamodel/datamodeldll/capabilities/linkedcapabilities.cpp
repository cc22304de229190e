// Settings that may be whatever another one may be.
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

// As changes of capabilities are told.
FeatureIdWithContext GetWithItemsOfZero(FeatureIdWithContext const& setting) {
    // Links are kept and looked up under this form of the path, so a caller may name whichever
    // item of a list it likes and still find the same link.
    FeatureIdWithContext path;
    path.CopyFromAndEnsureParentListOfValuesHaveItemIdsOfZero(setting);
    return path;
}

// The capabilities of a collection are three lists of members, each told by its own kind of
// change. LinkCapabilities registers for the kinds given here and UnlinkCapabilities unregisters
// from them, so both must ask with the same source.
std::vector<FeatureChangeEnum> GetKindsOfChange(FeatureIdWithContext const& source) {
    if (!source.GetFeatureId().IsParentFeature()) return {FEAT_CHANGE_VALUE_CHANGED};
    return {FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED, FEAT_CHANGE_REQUIRED_FEATURES_CHANGED,
            FEAT_CHANGE_USER_DEFINABLE_FEATURES_CHANGED};
}

// The syntax is that of the source. Types for which the target has no capability id are skipped by
// Copy. For options the list of values must stay last: CopyLinkedCapabilities stops when the
// target already holds the same items, and the types before it have been copied by then.
std::vector<CapabilityTypeEnum> GetLinkedCapabilities(AttributeValueEnum syntax) {
    switch (syntax) {
        case AVTE_OPTION:
            return {CAPTYPE_INT_RANGE, CAPTYPE_SUPPORTED_CHARS, CAPTYPE_SUPPORTED_VALUES};
        case AVTE_INTEGER:
        case AVTE_RANGEOFINTEGER:
            return {CAPTYPE_INT_RANGE, CAPTYPE_LIST_OF_RANGES};
        case AVTE_DIMENSION:
        case AVTE_RANGEOFDIMENSION:
            return {CAPTYPE_DIMENSION_RANGE};
        case AVTE_STRING:
        case AVTE_BYTES:
            return {CAPTYPE_INT_RANGE, CAPTYPE_SUPPORTED_CHARS, CAPTYPE_IS_SUPPORTED};
        case AVTE_BOOLEAN:
            return {CAPTYPE_IS_SUPPORTED};
        default:
            return {};
    }
}

}  // namespace

void CapabilitiesManager::LinkCapabilities(FeatureIdWithContext const& target,
                                           FeatureIdWithContext const& source) {
    if (IsStatusFeature(target) || IsStatusFeature(source)) return;
    FeatureIdWithContext const to = GetWithItemsOfZero(target), from = GetWithItemsOfZero(source);
    // In a circle, changes would go round for ever.
    for (auto const* next = &from; next;) {
        // Follows the links onward from the source. If A is linked to B, linking B to A goes from
        // A to B, meets the target and is refused. A link of a setting to itself ends at the first
        // step.
        if (*next == to) return;
        auto const link = linkSources_.find(*next);
        next = link == linkSources_.end() ? nullptr : &link->second;
    }
    // The old link has to go first, since emplace leaves an existing entry as it is.
    UnlinkCapabilities(to);
    linkSources_.emplace(to, from);
    for (FeatureChangeEnum const kind : GetKindsOfChange(from))
        changes_.RegisterObserver(*this, SETTINGS_CAPABILITIES, from, kind,
                                  OBSERVER_PRIORITY_VALUES_SUPPORTED_SYNC);
    // Copy writes without notifying, so observers are called once, after everything has been
    // copied.
    CopyLinkedCapabilities(to, from);
    changes_.NotifyObservers();
}

// Ends the link but leaves in place what has been copied into the target.
void CapabilitiesManager::UnlinkCapabilities(FeatureIdWithContext const& target) {
    auto const link = linkSources_.find(GetWithItemsOfZero(target));
    if (link == linkSources_.end()) return;
    // A copy, because erasing the link destroys the path it holds.
    FeatureIdWithContext const source = link->second;
    linkSources_.erase(link);
    // Links with the same source share its observers, which are needed until the last of these
    // links is gone.
    if (std::any_of(linkSources_.begin(), linkSources_.end(),
                    [&](auto const& other) { return other.second == source; }))
        return;
    for (FeatureChangeEnum const kind : GetKindsOfChange(source))
        changes_.UnregisterObserver(*this, SETTINGS_CAPABILITIES, source, kind,
                                    OBSERVER_PRIORITY_VALUES_SUPPORTED_SYNC);
}

bool CapabilitiesManager::GetCapabilitiesLinkSource(FeatureIdWithContext const& target,
                                                    FeatureIdWithContext& source) const {
    // The lookup is over before source is written, so GetLinkEnd may pass one object as both
    // arguments. Without a link, source stays untouched.
    auto const link = linkSources_.find(GetWithItemsOfZero(target));
    if (link == linkSources_.end()) return false;
    source = link->second;
    return true;
}

// The setting whose capabilities this one has: itself, unless it is linked.
FeatureIdWithContext CapabilitiesManager::GetLinkEnd(FeatureIdWithContext const& setting) const {
    // With A linked to B and B to C, the end of A is C. The loop ends because LinkCapabilities
    // refuses circles.
    FeatureIdWithContext end = setting;
    while (GetCapabilitiesLinkSource(end, end)) continue;
    return end;
}

void CapabilitiesManager::ProcessNotification(INotification const& notification, unsigned) {
    std::map<FeatureIdWithContext, FeatureIdWithContext> links;  // observers may change those of the manager
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        for (auto const& link : linkSources_)
            if (change.GetSettingIdWithContext().IsEqualWithWildcardsOnlyOnRight(link.second))
                links.insert(link);
    });
    // An earlier copy in this loop may have led to a link being removed or given another source,
    // so each one is looked up again before it is used.
    for (auto const& [target, source] : links)
        if (auto const link = linkSources_.find(target); link != linkSources_.end() && link->second == source)
            CopyLinkedCapabilities(target, source);
}

std::vector<FeatureIdWithContext> CapabilitiesManager::GetMatchingSettings(
    FeatureIdWithContext const& pattern) const {
    // A path without wildcards is taken as it is, whether or not the setting is supported.
    if (!pattern.ContainsWildcards()) return {pattern};
    FeatureId const feature = pattern.GetFeatureId();
    std::vector<FeatureIdWithContext> settings;
    GetAllSupportedContextsForFeature(feature, settings);
    // The contexts found name just the collections, so the feature is appended before they are
    // compared with the pattern.
    for (FeatureIdWithContext& context : settings) context.PushFeature(feature);
    std::erase_if(settings, [&](FeatureIdWithContext const& setting) {
        return !setting.IsEqualWithWildcardsOnlyOnRight(pattern);
    });
    return settings;
}

void CapabilitiesManager::CopyLinkedCapabilities(FeatureIdWithContext const& target,
                                                 FeatureIdWithContext const& source) {
    auto const sources = GetMatchingSettings(source);
    // When no supported setting matches the source, the targets keep what they have. When several
    // match, the first one serves for every target.
    if (sources.empty()) return;
    FeatureIdWithContext const& from = sources.front();
    for (FeatureIdWithContext const& to : GetMatchingSettings(target)) {
        if (to == from) continue;
        for (CapabilityTypeEnum const type : GetLinkedCapabilities(from.GetSetting().GetSyntax()))
            if (!Copy(to, from, type) && type == CAPTYPE_SUPPORTED_VALUES) return;  // nor do others need it
    }
}

}  // namespace drv

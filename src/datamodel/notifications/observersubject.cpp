/*
 * Implements how subjects are matched, ordered and sorted into topics and aspects. The constructor
 * of a change subject first turns a capability into its feature, then computes the hash from the
 * result, so that equality, order and topics all work on the translated values. Comparisons accept
 * a subject of either type and go through AsEvent or AsFeatureChange, which give null for the
 * wrong one. Matching with wildcards never looks at the hash, because a pattern's hash is computed
 * from the wildcards themselves.
 */
#include "datamodel/notifications/observersubject.h"

#include "base/classname.h"

namespace drv {

CKString EventId::GetDumpDisplayString() const {
    return KelvoUtilities::SafeFormatString("EventId: %s", GetDebugName(event_));
}

CKString FeatureChangeId::GetDumpDisplayString(bool names) const {
    // The flag chooses between the name of the change and its bare number.
    return names ? CKString(GetDebugName(change_))
                 : KelvoUtilities::SafeFormatString("FeatureChangeId=%ld", change_);
}

CKString IObserverSubject::GetDebugDisplayString(IObserverSubjectEnum type) {
    switch (type) {
        case IOSET_EVENT:
            return "IOSET_EVENT";
        case IOSET_FEATURECHANGE:
            return "IOSET_FEATURECHANGE";
    }
    // Reached only by a value outside the enumeration, for instance one cast from a number.
    return "UNKNOWN!";
}

CKString IObserverSubject::GetDumpDisplayString(bool) const {
    // As the class is polymorphic, typeid gives the class of the actual object and not this base.
    return KelvoUtilities::SafeFormatString("IObserverSubject(%s) %s", GetTypeDebugDisplayString(),
                                            GetClassName(typeid(*this)));
}

namespace {

// Checks the stored type before the cast, so no dynamic_cast is needed. The result points into the
// subject and lasts no longer than it.
template <class Subject>
Subject const* As(IObserverSubject const& subject, IObserverSubject::IObserverSubjectEnum type) {
    return subject.GetIObserverSubjectType() == type ? static_cast<Subject const*>(&subject) : nullptr;
}
EventObserverSubject const* AsEvent(IObserverSubject const& subject) {
    return As<EventObserverSubject>(subject, IObserverSubject::IOSET_EVENT);
}
FeatureChangeObserverSubject const* AsFeatureChange(IObserverSubject const& subject) {
    return As<FeatureChangeObserverSubject>(subject, IObserverSubject::IOSET_FEATURECHANGE);
}

}  // namespace

bool EventObserverSubject::IsEqual(IObserverSubject const& other) const {
    auto const* const event = AsEvent(other);
    return event && event_ == event->event_;
}
bool EventObserverSubject::IsEqualWithWildcards(IObserverSubject const& other) const {
    auto const* const event = AsEvent(other);
    return event && event_.IsEqualWithWildcards(event->event_);
}
// The wildcard counts in `other` alone: a subject for one event matches a registration for
// EVENT_ANY, but not the other way round.
bool EventObserverSubject::IsEqualWithWildcardsOnlyOnRight(IObserverSubject const& other) const {
    auto const* const event = AsEvent(other);
    return event && event_.IsEqualWithWildcardsOnlyOnRight(event->event_);
}
bool EventObserverSubject::LessThan(IObserverSubject const& other) const {
    auto const* const event = AsEvent(other);
    // No event on the other side means a change, and events come first.
    // FeatureChangeObserverSubject::LessThan returns false for the mirrored case, and the two must
    // stay in step or a sorted container would break.
    return !event || event_ < event->event_;
}

namespace {

// Paths of other kinds are passed through as they are; a capability's path is replaced by that of
// the feature it belongs to.
SharedPtr<SettingIdWithContext> GetFeaturePath(SharedPtr<SettingIdWithContext> const& path) {
    if (path->GetKind() != AttributeId::kCapability) return path;
    return static_cast<CapabilityIdWithContext const&>(*path).GetFeatureIdWithContext();
}

FeatureChangeId GetFeatureChange(SettingIdWithContext const& path, FeatureChangeId const& change) {
    // Only a changed value of a capability is translated. Other kinds of change, wildcards among
    // them, keep their meaning for the feature.
    if (path.GetKind() != AttributeId::kCapability || change != FEAT_CHANGE_VALUE_CHANGED) return change;
    switch (static_cast<CapabilityIdWithContext const&>(path).GetCapabilityId().GetCapabilityTypeEnum()) {
        case CAPTYPE_SUPPORTED_FEATURES:
            return FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED;
        case CAPTYPE_REQUIRED_FEATURES:
            return FEAT_CHANGE_REQUIRED_FEATURES_CHANGED;
        case CAPTYPE_USER_DEFINABLE:
            return FEAT_CHANGE_USER_DEFINABLE_FEATURES_CHANGED;
        default:
            // A capability of another type is told as a changed value of the feature's setting
            // itself.
            return change;
    }
}

// Numbers each pair of tree and change, with kNumberOfChanges places per tree: the change after
// FEAT_CHANGE_STATE_CHANGED in the tree after SETTINGS_CURRENT gets kNumberOfChanges + 1. Both
// must be single values, no wildcards, and the result must stay below the 128 bits of Aspects, or
// bitset::set throws std::out_of_range.
std::size_t GetAspect(SettingsEnum settings, FeatureChangeEnum change) {
    constexpr int kNumberOfChanges = FEAT_CHANGE_NO_MORE_FEAT_CHANGES - FEAT_CHANGE_ANY;
    return (settings - SETTINGS_CURRENT) * kNumberOfChanges + (change - FEAT_CHANGE_STATE_CHANGED);
}

}  // namespace

// The change is derived from the path passed in, not from path_, which no longer tells which
// capability it was. The hash uses path_ and change_, so a changed list of required features gets
// the same hash whether it is told for the capability or directly for the feature.
FeatureChangeObserverSubject::FeatureChangeObserverSubject(SettingsInstanceId const& settings,
                                                           SharedPtr<SettingIdWithContext> const& path,
                                                           FeatureChangeId const& change)
    : IObserverSubject(IOSET_FEATURECHANGE, false),
      settings_(settings),
      path_(GetFeaturePath(path)),
      change_(GetFeatureChange(*path, change)),
      hash_(ScrambleChecksum(path_->GetSettingIdWithContextChecksum() +
                             change_.GetValueForChecksum() * 13312 +
                             settings_.GetValueForChecksum() * 7168)) {
    // Can't be passed to the base, which is built before these members exist.
    SetHasWildcards(settings_.IsWildcard() || change_.IsWildcard() || path_->ContainsWildcards());
}

bool FeatureChangeObserverSubject::IsEqual(IObserverSubject const& other) const {
    auto const* const change = AsFeatureChange(other);
    // The hash sorts out most unequal subjects cheaply; the path, likely the dearest to compare,
    // comes last.
    return change && hash_ == change->hash_ && change_ == change->change_ && settings_ == change->settings_ &&
           path_->IsEqual(*change->path_);
}
bool FeatureChangeObserverSubject::IsEqualWithWildcards(IObserverSubject const& other) const {
    auto const* const change = AsFeatureChange(other);
    return change && change_.IsEqualWithWildcards(change->change_) &&
           settings_.IsEqualWithWildcards(change->settings_) && path_->IsEqualWithWildcards(*change->path_);
}
bool FeatureChangeObserverSubject::IsEqualWithWildcardsOnlyOnRight(IObserverSubject const& other) const {
    auto const* const change = AsFeatureChange(other);
    return change && change_.IsEqualWithWildcardsOnlyOnRight(change->change_) &&
           settings_.IsEqualWithWildcardsOnlyOnRight(change->settings_) &&
           path_->IsEqualFeatureWithWildcardsOnlyOnRight(*change->path_);
}

// FeatureChangeNotification takes its hash from this subject, so beginning with the hash gives the
// same order here as in INotification::LessThan. The other fields only break ties between equal
// hashes.
bool FeatureChangeObserverSubject::LessThan(IObserverSubject const& other) const {
    auto const* const change = AsFeatureChange(other);
    if (!change) return false;
    if (hash_ != change->hash_) return hash_ < change->hash_;
    if (settings_ != change->settings_) return settings_ < change->settings_;
    if (change_ != change->change_) return change_ < change->change_;
    return path_->LessThan(*change->path_);
}

CKString FeatureChangeObserverSubject::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString(
        "FeatureChangeObserverSubject: %s | %s | %s", settings_.GetEnumDebugDisplayString(),
        change_.GetDumpDisplayString(verbose), path_->GetDumpDisplayString(verbose));
}

// With an exact path the tree and the change are left out, as they are told apart by aspects. With
// wildcards in the path the whole subject must be equal, because such a topic has no aspects to
// carry the difference.
bool FeatureChangeObserverSubject::IsSameTopic(IObserverSubject const& other) const {
    if (!IsTopicExact()) return IsEqual(other);
    auto const* const change = AsFeatureChange(other);
    return change && path_->IsEqual(*change->path_);
}

IObserverSubject::Aspects FeatureChangeObserverSubject::GetAspects() const {
    Aspects aspects;
    // The topic already contains the tree and the change, so one fixed bit is enough. Bit 0 also
    // stands for a real pair in exact topics, but the two kinds of topic are never the same.
    if (!IsTopicExact()) return aspects.set(0);
    // A single tree and a single change need one bit, without the search below.
    if (!settings_.IsWildcard() && !change_.IsWildcard())
        return aspects.set(GetAspect(settings_.GetSettingsEnum(), change_.GetFeatureChangeEnum()));
    // Sets a bit for each pair that the wildcards take in.
    // FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED in one tree, for example, gives the bits of
    // all single changes in that tree but one.
    for (int settings = SETTINGS_CURRENT; settings <= SETTINGS_TEMP; ++settings) {
        if (!SettingsInstanceId(SettingsEnum{settings}).IsEqualWithWildcardsOnlyOnRight(settings_)) continue;
        for (int i = FEAT_CHANGE_STATE_CHANGED; i < FEAT_CHANGE_NO_MORE_FEAT_CHANGES; ++i) {
            FeatureChangeId const change(FeatureChangeEnum{i});
            // A wildcard's own number may lie within the range of the loop, and it must not get a
            // bit.
            if (!change.IsWildcard() && change.IsEqualWithWildcardsOnlyOnRight(change_))
                aspects.set(GetAspect(SettingsEnum{settings}, FeatureChangeEnum{i}));
        }
    }
    return aspects;
}

}  // namespace drv

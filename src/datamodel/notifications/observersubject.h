// What a notification is about, and what an observer registers for: an event of the model as a whole, or one
// kind of change of one setting in one settings tree. A registration may hold wildcards.
#pragma once

#include <bitset>

#include "datamodel/attributes/settingsinstanceid.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

// Stands for one event, or for all of them with EVENT_ANY. The hierarchy has two levels: EVENT_ANY
// is the parent of each event and has none itself.
class EventId {
public:
    EventId(EventEnum event = EVENT_ANY) noexcept : event_(event) {}

    EventEnum GetEventEnum() const noexcept { return event_; }
    bool HasParent() const noexcept { return event_ != EVENT_ANY; }
    EventId GetParent() const noexcept { return EVENT_ANY; }
    // Accepts the wildcard on either side, so swapping the two gives the same answer.
    bool IsEqualWithWildcards(EventId const& other) const noexcept {
        return IsEqualWithWildcardsOnlyOnRight(other) || event_ == EVENT_ANY;
    }
    // Here the side matters: EVENT_ANY on the left matches nothing but EVENT_ANY. A registration
    // that may hold the wildcard therefore belongs on the right.
    bool IsEqualWithWildcardsOnlyOnRight(EventId const& other) const noexcept {
        return *this == other || other.event_ == EVENT_ANY;
    }
    friend bool operator==(EventId const&, EventId const&) noexcept = default;
    bool operator<(EventId const& other) const noexcept { return event_ < other.event_; }

    static CKString GetDebugDisplayString(EventEnum event) { return GetDebugName(event); }
    CKString GetDumpDisplayString() const;

private:
    EventEnum event_;
};

// Stands for one kind of change or for one of two wildcards: all kinds, or all but
// FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED.
class FeatureChangeId {
public:
    FeatureChangeId(FeatureChangeEnum change = FEAT_CHANGE_ANY) noexcept : change_(change) {}

    FeatureChangeEnum GetFeatureChangeEnum() const noexcept { return change_; }
    std::uint32_t GetValueForChecksum() const noexcept { return static_cast<std::uint32_t>(change_); }
    // Another wildcard would have to be added here as well as to IsEqualWithWildcardsOnlyOnRight.
    // Otherwise GetAspects would take it for a single change and give it one bit.
    bool IsWildcard() const noexcept {
        return change_ == FEAT_CHANGE_ANY || change_ == FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED;
    }
    bool HasParent() const noexcept { return !IsWildcard(); }
    // Leads straight to FEAT_CHANGE_ANY, also for changes that the narrower wildcard takes in. The
    // value is of use only where HasParent is true, as a wildcard would get FEAT_CHANGE_ANY again.
    FeatureChangeId GetParent() const noexcept { return FEAT_CHANGE_ANY; }
    // Tries both directions, as either side may be the wildcard.
    // FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED against the narrower wildcard fails both ways.
    bool IsEqualWithWildcards(FeatureChangeId const& other) const noexcept {
        return IsEqualWithWildcardsOnlyOnRight(other) || other.IsEqualWithWildcardsOnlyOnRight(*this);
    }
    // Matches when the right side is the same value or a wildcard that takes in the left one. The
    // narrower wildcard refuses just the one change that its name excludes.
    bool IsEqualWithWildcardsOnlyOnRight(FeatureChangeId const& other) const noexcept {
        return *this == other || other.change_ == FEAT_CHANGE_ANY ||
               (other.change_ == FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED &&
                change_ != FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED);
    }
    friend bool operator==(FeatureChangeId const&, FeatureChangeId const&) noexcept = default;
    bool operator<(FeatureChangeId const& other) const noexcept { return change_ < other.change_; }

    static CKString GetDebugDisplayString(FeatureChangeEnum change) { return GetDebugName(change); }
    CKString GetDumpDisplayString(bool names) const;

private:
    FeatureChangeEnum change_;
};

// The common face of events and changes. Equality and matching are false between the two types,
// and LessThan puts them in one order, so subjects of both can stand in the same sorted container.
class IObserverSubject {
public:
    enum IObserverSubjectEnum : std::uint8_t { IOSET_EVENT = 1, IOSET_FEATURECHANGE };

    virtual ~IObserverSubject() = default;
    // Equal subjects must have equal hashes, since a change subject rejects another by its hash
    // before it looks further. A match by wildcards promises nothing about hashes.
    virtual std::uint32_t GetHashValue() const = 0;
    virtual bool IsEqual(IObserverSubject const& other) const = 0;
    virtual bool IsEqualWithWildcards(IObserverSubject const& other) const = 0;
    // The other subject is the pattern; wildcards in this one are taken literally.
    virtual bool IsEqualWithWildcardsOnlyOnRight(IObserverSubject const& other) const = 0;
    virtual bool LessThan(IObserverSubject const& other) const = 0;  // events come first
    virtual std::unique_ptr<IObserverSubject> Clone() const = 0;
    virtual CKString GetDumpDisplayString(bool verbose) const;
    void Dump(bool, std::uint64_t) const {}
    virtual std::int32_t GetSubjectEnum() const = 0;  // the number of the event or of the setting's feature

    // Observer managers keep registrations by topic: the event or the setting. Its aspects are the kinds of
    // change in each settings tree; an event has one. A subject with wildcards in its topic is a topic of its
    // own, with one aspect.
    using Aspects = std::bitset<128>;
    // Not the opposite of HasWildcards: a subject for any change of one setting has wildcards, yet
    // its topic is exact.
    virtual bool IsTopicExact() const = 0;
    // The same for all subjects of one topic. Different topics may share it, so IsSameTopic has to
    // confirm a find.
    virtual std::uint32_t GetTopicHash() const = 0;  // GetSubjectEnum when the topic has wildcards
    virtual bool IsSameTopic(IObserverSubject const& other) const = 0;
    // Within one exact topic, common bits mean a match. A state change in SETTINGS_CURRENT has bit
    // 0, and so has a registration for FEAT_CHANGE_ANY in that tree.
    virtual Aspects GetAspects() const = 0;  // more than one with wildcards for the tree or the change

    IObserverSubjectEnum GetIObserverSubjectType() const noexcept { return type_; }
    bool HasWildcards() const noexcept { return hasWildcards_; }
    static CKString GetDebugDisplayString(IObserverSubjectEnum type);
    CKString GetTypeDebugDisplayString() const { return GetDebugDisplayString(type_); }

    bool operator==(IObserverSubject const& other) const { return IsEqual(other); }
    bool operator<(IObserverSubject const& other) const { return LessThan(other); }

protected:
    IObserverSubject(IObserverSubjectEnum type, bool hasWildcards) noexcept
        : type_(type), hasWildcards_(hasWildcards) {}
    IObserverSubject(IObserverSubject const&) = default;

    // For derived classes that can tell only once their members are built. It belongs in the
    // constructor, as what is registered shouldn't change its nature later.
    void SetHasWildcards(bool hasWildcards) noexcept { hasWildcards_ = hasWildcards; }

private:
    IObserverSubjectEnum const type_;
    bool hasWildcards_;
};

// The event's number alone decides hash, topic and equality. A subject for EVENT_ANY is a topic of
// its own, apart from those of the single events.
class EventObserverSubject final : public IObserverSubject {
public:
    // Only EVENT_ANY has no parent, so a missing parent marks the wildcard.
    explicit EventObserverSubject(EventId const& event)
        : IObserverSubject(IOSET_EVENT, !event.HasParent()), event_(event) {}

    EventId const& GetEventId() const noexcept { return event_; }

    std::uint32_t GetHashValue() const override { return static_cast<std::uint32_t>(GetSubjectEnum()); }
    bool IsEqual(IObserverSubject const& other) const override;
    bool IsEqualWithWildcards(IObserverSubject const& other) const override;
    bool IsEqualWithWildcardsOnlyOnRight(IObserverSubject const& other) const override;
    bool LessThan(IObserverSubject const& other) const override;
    std::unique_ptr<IObserverSubject> Clone() const override {
        return std::make_unique<EventObserverSubject>(*this);
    }
    CKString GetDumpDisplayString(bool) const override { return event_.GetDumpDisplayString(); }
    std::int32_t GetSubjectEnum() const override { return event_.GetEventEnum(); }

    bool IsTopicExact() const override { return !HasWildcards(); }
    // Fits the wildcard too, because the hash is the very number that GetSubjectEnum gives.
    std::uint32_t GetTopicHash() const override { return GetHashValue(); }
    bool IsSameTopic(IObserverSubject const& other) const override { return IsEqual(other); }
    // The 1 becomes a bitset with only bit 0 set, the one aspect that an event has.
    Aspects GetAspects() const override { return 1; }

private:
    EventId event_;
};

// A change that is told for a capability becomes one of the feature's setting, so observers register for
// settings only. Capabilities that list features have kinds of change of their own.
class FeatureChangeObserverSubject final : public IObserverSubject,
                                           public Pooled<PoolId::kFeatureChangeObserverSubject> {
public:
    // The path must not be null, as it is read while the members are built. For a capability the
    // getters give the feature's path and perhaps another change than the one passed in.
    FeatureChangeObserverSubject(SettingsInstanceId const& settings,
                                 SharedPtr<SettingIdWithContext> const& path, FeatureChangeId const& change);

    SettingsInstanceId const& GetSettingsInstanceId() const noexcept { return settings_; }
    SharedPtr<SettingIdWithContext> const& GetSettingIdWithContext() const noexcept { return path_; }
    FeatureChangeId const& GetFeatureChangeId() const noexcept { return change_; }

    // Computed once by the constructor. It can't go out of date, as all that it depends on is
    // const.
    std::uint32_t GetHashValue() const override { return hash_; }
    bool IsEqual(IObserverSubject const& other) const override;
    bool IsEqualWithWildcards(IObserverSubject const& other) const override;
    bool IsEqualWithWildcardsOnlyOnRight(IObserverSubject const& other) const override;
    bool LessThan(IObserverSubject const& other) const override;  // by hash first
    std::unique_ptr<IObserverSubject> Clone() const override {
        return std::make_unique<FeatureChangeObserverSubject>(*this);
    }
    CKString GetDumpDisplayString(bool verbose) const override;
    std::int32_t GetSubjectEnum() const override { return path_->GetSetting().GetFeatureEnum(); }

    // Looks at the path alone. Wildcards for the tree or the change widen the aspects and leave
    // the topic exact.
    bool IsTopicExact() const override { return !path_->ContainsWildcards(); }
    // A checksum of a path with wildcards would fit no single setting. The feature's number can
    // also be had from a subject with an exact path, through its GetSubjectEnum, so a search can
    // reach both kinds of topic.
    std::uint32_t GetTopicHash() const override {
        return IsTopicExact() ? path_->GetSettingIdWithContextChecksum() : GetSubjectEnum();
    }
    bool IsSameTopic(IObserverSubject const& other) const override;
    Aspects GetAspects() const override;

private:
    // Members are initialized in the order of their declaration, and the hash is computed from the
    // path, the change and the tree. It must stay last, or it would read members that aren't built
    // yet.
    SettingsInstanceId const settings_;
    SharedPtr<SettingIdWithContext> const path_;
    FeatureChangeId const change_;
    std::uint32_t const hash_;
};

}  // namespace drv

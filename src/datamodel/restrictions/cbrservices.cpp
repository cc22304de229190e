/*
 * Takes in the printer's reply about restrictions and answers questions about it later.
 * ImportCbrXmlData parses the reply into temporary settings, makes the list from them, states
 * constraints, then passes on the web link and the events. The list is the state that the other
 * methods share: GetCbrReportForUi describes all of it, and GenerateMessage uses it to add related
 * restrictions to those it is asked about. Both therefore speak of the last reply that could be
 * parsed.
 */
#include "datamodel/restrictions/cbrservices.h"

#include "base/executioncontext.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/restrictions/cbrconstraints.h"
#include "datamodel/restrictions/cbrdatasource.h"
#include "datamodel/restrictions/cbrtexts.h"
#include "datamodel/restrictions/cbrtranslator.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "utilities/firstexception.h"

namespace drv {

namespace {

// By how much this computer's clock is ahead of the printer's.
std::int64_t GetClockDifference(Settings const& reply, UtcTime const& arrival) {
    // Without the printer's time the clocks are taken to agree, and the time windows stay as they
    // are.
    UtcTime printersTime;
    FeatureIdWithContext const path(FeatureNamed("date-time-at-creation"));
    if (reply.GetDateTimeValue(path, printersTime) != kReadSpecified) return 0;
    return RoundClockDifference(printersTime.GetDeltaInSecondsBetweenTwoClocks(arrival));
}

}  // namespace

CbrServices::CbrServices(CbrDataSource& dataSource, FeaturePolicies const& policies,
                         DataModelObserverInterfaces& observers, ProductStringLoader const& texts)
    : IConstraintMsgGenerator(ConstraintMsgTypeEnum{0}),
      dataSource_(dataSource),
      policies_(policies),
      observers_(observers),
      texts_(texts),
      now_(KDateTime::GetTickCount()) {}

// If parsing fails, the method returns before it touches the list, the constraints or the link, so
// what an earlier reply brought stays in force. Without an integrator the list is still read, for
// the report, but no constraints are stated and no events sent.
void CbrServices::ImportCbrXmlData(ByteBuffer const& reply, IConstraintsIntegratorMkII* constraints) {
    ExecutionContextLifetime const context({31581, "CbrServices::ImportCbrXmlData"});
    FeatureChangeObserverManager changes("CbrFeatureChangeObserverManager");
    Settings restrictions(
        SettingsContext(SETTINGS_CBRS, {.changes = changes, .policies = policies_}, IOECONTEXT_EXCLUSIVE));
    CbrTranslator translator(restrictions);
    try {
        translator.ImportFromBuffer(reply, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    } catch (KpifParseException const& failure) {
        return failure.DisplayExceptionMessage("The printer's reply about restrictions is left out.");
    }

    list_ = ReadCbrList(restrictions, {CbrDataSource::GetCallingApplicationValueId(), now_,
                                       GetClockDifference(restrictions, translator.GetArrival())});
    // Collected now but sent only at the end, when the new list and link are in place for whoever
    // reacts to them.
    std::vector<EventEnum> events;
    if (constraints) {
        constraints->RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator>(this, false));
        StateConstraints(list_, *constraints);
        for (auto const& instance : list_)
            for (EventEnum const event : GetEvents(*instance)) events.push_back(event);
    }
    CKString webLink;
    restrictions.GetStringValue(FeatureIdWithContext(FeatureNamed("web-link-user-restrictions")), webLink);
    FirstException failure;
    failure.Try([&] { dataSource_.SetWebLinkUserRestrictions(webLink); });
    for (EventEnum const event : events)
        failure.Try([&] { observers_.ProcessEvent(EventNotification(event)); });
    failure.Close();
}

// In the order in which the printer names the settings. What holds at the same times and in the same
// applications is told together.
std::vector<std::pair<CKString, CKString>> CbrServices::GetCbrReportForUi() const {
    // A vector searched in turn, not a map, because a map would sort the names and lose the order
    // of the list.
    std::vector<std::pair<CKString, CbrList>> groups;
    for (auto const& instance : list_) {
        // Taking the first entry relies on an instance having at least one restricted feature.
        CKString const name = GetSettingText(instance->GetRestrictedFeatures().front().feature, texts_);
        auto const group = std::find_if(groups.begin(), groups.end(), [&](auto const& each) {
            // The members of a group have equal contexts, so comparing with the first is enough.
            return each.first == name && each.second.front()->GetContext() == instance->GetContext();
        });
        if (group == groups.end())
            groups.push_back({name, {instance}});
        else
            group->second.push_back(instance);
    }
    std::vector<std::pair<CKString, CKString>> report;
    for (auto const& [name, restrictions] : groups) {
        CKString const text = Describe(restrictions, false, texts_);
        // Groups with the same name but different contexts share one entry. If X is restricted in
        // contexts A and B and Y in A, there are three groups but two entries, and the text of X
        // has a line break between its two parts.
        auto const entry =
            std::find_if(report.begin(), report.end(), [&](auto const& each) { return each.first == name; });
        if (entry == report.end())
            report.emplace_back(name, text);
        else
            entry->second += "\r\n" + text;
    }
    return report;
}

// Beside the restrictions that have ruled out a value, the user reads of those that do the same at other
// times or in other applications.
CKString CbrServices::GenerateMessage(std::vector<SharedPtr<IConstraintMsgRequest>> const& requests) const {
    CbrList told;
    // Requests of other classes are passed over, as only instances can be described here.
    for (auto const& request : requests)
        if (dynamic_cast<CbrInstance const*>(request.Get()))
            told.push_back(request.StaticCast<CbrInstance>());
    // Features and values are compared, but not replacements, which the comparison of restricted
    // features leaves out.
    auto const doSame = [](CbrInstance const& left, CbrInstance const& right) {
        return left.GetRestrictedFeatures() == right.GetRestrictedFeatures();
    };
    for (auto const& instance : list_) {
        bool const isRelated =
            std::any_of(told.begin(), told.end(), [&](auto const& each) { return doSame(*each, *instance); });
        // This also looks at what the loop has just added, so of several equal restrictions in one
        // context only the first is told. With one told for Monday and two equal ones listed for
        // Tuesday, one for Tuesday is added.
        bool const isTold = std::any_of(told.begin(), told.end(), [&](auto const& each) {
            return doSame(*each, *instance) && each->GetContext() == instance->GetContext();
        });
        if (isRelated && !isTold) told.push_back(instance);
    }
    return Describe(told, true, texts_);
}

}  // namespace drv

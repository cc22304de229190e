/*
 * Finds the place of each setting in a job ticket and takes tickets over into the current
 * settings. For writing, GetParentNode gets the category from FindCategory and the element from
 * the document, which makes it on first use. Import checks the root before it changes anything,
 * then reads within a transaction and a mass change, between an event before and one after.
 * Failures on the way are held back until the closing event has been sent.
 */
#include "datamodel/translators/xml/kpiftranslator.h"

#include "base/format.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/featureref/valuefeaturerefs.h"
#include "datamodel/transactions/transactionmanager.h"
#include "datamodel/translators/xml/kpifcategories.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "utilities/firstexception.h"

namespace drv {

namespace {

constexpr char kRoot[] = "kpif";
constexpr std::string_view kCategories[] = {KpifCategories::kOperation, KpifCategories::kJobTemplate,
                                            KpifCategories::kClientDefaults};

constexpr XmlDocumentKind kKpif{
    .driverData = DriverVersionAttributes::KODD_KPIF,
    .emptyDocument =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
        "<!DOCTYPE kpif SYSTEM \"kpif-v02082.dtd\">\r\n"
        "<kpif version=\"1.0\" vrax-version=\"2.07\" xml:lang=\"en-US\"></kpif>",
    .categories = kCategories,
    .indentation = "\t",
    .hasEmptyLists = false,
    .hasEmptyTexts = false,
};

constexpr tagFeatureEnum kClientDefaults = FeatureNamed(KpifCategories::kClientDefaults);
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");

// Covers that are to be the same take after each other. A ticket says nothing of that, and may have two.
void KeepBothCovers(DataModelFeatureServices& services) {
    FeatureIdWithContext const front(FeatureNamed("cover-front")), back(FeatureNamed("cover-back"));
    Settings const& settings = services.GetCurrentSettingsRef();
    OptionFeatureRef option = services.GetOptionFeature(kCoverOption);
    // The option changes only if both covers are specified and differ. With one cover, or with two
    // equal ones, "cover-both-same" stays true to the settings. The values are compared as they
    // now stand, so this has to run after the ticket was read.
    if (option.GetValue() == ValueId(ValueNamed(kCoverOption, "cover-both-same")) &&
        settings.IsSpecified(front) && settings.IsSpecified(back) &&
        !settings.AreSettingValuesEqual(front, back))
        option.SetValue(ValueNamed(kCoverOption, "cover-both-different"));
}

}  // namespace

KpifTranslator::KpifTranslator(DataModelFeatureServices& services, std::unique_ptr<AttributeFilter> filter)
    : AttributeTranslatorForXml(std::move(filter), services.GetCurrentSettingsRef(), kKpif,
                                &services.GetSpecialPagesServices()),
      services_(services) {}

char const* KpifTranslator::FindCategory(SettingId const& setting) const {
    // The printer's capabilities are asked before the tables. If the printer supports "copies" as
    // a client default, it goes there, and otherwise to the job template where the table has it.
    bool const givesWay =
        services_.GetCapabilitiesRef().IsSupported(kClientDefaults, setting.GetFeatureEnum());
    return givesWay ? KpifCategories::kClientDefaults : FindKpifCategory(setting.GetAsVraxString().ToUtf8());
}

XmlDomElement KpifTranslator::GetParentNode(KelvoDomDocument& document, SettingId const& setting) const {
    XmlDomElement root = AttributeTranslatorForXml::GetParentNode(document, setting);
    // Only features are sorted into categories. Everything else stays where the base class puts
    // it.
    if (setting.GetAttributeIdType() != AttributeId::kFeature) return root;
    char const* const category = FindCategory(setting);
    // The exception is made for its message and is shown, not thrown, so one setting without a
    // place doesn't end the writing of the ticket. The caller gets an empty element.
    if (!category) {
        KpifParseException(KpifParseException::kUnwritable, "KpifTranslator::GetParentNode",
                           KelvoUtilities::SafeFormatString("job ticket: there is no place for \"%s\"",
                                                            setting.GetAsVraxString()))
            .DisplayExceptionMessage("The setting is left out.");
        return {};
    }
    // The client defaults lie one level deeper, so the job template is fetched or made first and
    // becomes their parent. Comparing pointers is enough, as FindCategory returns this very
    // constant.
    if (category == KpifCategories::kClientDefaults)
        root = document.GetOrCreateParentElement(root, KpifCategories::kJobTemplate);
    return document.GetOrCreateParentElement(root, category);
}

// Any other document names none of the settings, so the user would lose them all.
void KpifTranslator::ImportDomTreeIntoDestinations(XmlDomElement const& root,
                                                   DriverVersionAttributes const& version,
                                                   ImportOptions const& options) {
    if (root.GetName() != kRoot)
        throw KpifParseException(KpifParseException::kUnreadable,
                                 "KpifTranslator::ImportDomTreeIntoDestinations",
                                 "job ticket: the document is something else");
    TransactionRef const transaction = services_.GetOpenTransactionRef();
    FirstException failure;
    failure.Try([&] {
        ChangeInMassSet(services_, [&] {
            // Lives until the end of the inner function, so the change that KeepBothCovers may
            // make falls under the same origin as the settings of the ticket.
            ChangesFrom const origin(ChangeOrigin::kJobTicket,
                                     services_.GetFeatureChangeObserverManagerRef());
            // Has a Try of its own, so that the ticket is read even if this event fails.
            failure.Try([&] { services_.ProcessEvent(EventNotification(EVENT_PRE_IMPORT_KPIF)); });
            AttributeTranslatorForXml::ImportDomTreeIntoDestinations(root, version, options);
            KeepBothCovers(services_);
        });
    });
    // Sent even when reading failed, so the event before the import doesn't stay without its
    // counterpart. Close comes last, as it lets a held failure out.
    failure.Try([&] { services_.ProcessEvent(EventNotification(EVENT_POST_IMPORT_KPIF)); });
    failure.Close();
}

}  // namespace drv

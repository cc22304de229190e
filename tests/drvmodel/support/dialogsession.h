// A program that prints, with a dialog for the settings of a described printer: what it shows and offers, and
// in which forms it keeps settings.
#pragma once

#include <filesystem>
#include <set>

#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "deviceinterface/deviceinterface.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/randomprinter.h"
#include "drvmodel/support/treetext.h"

namespace drv {

struct DescribedPrinter {
    std::string name;
    std::filesystem::path folder;
    void (*extras)(SourceDataIntegratorInterfaces&) = nullptr;  // what no description can say
    std::vector<Exclusion> exclusions = {};                     // which no job may break
};
inline void PrintTo(DescribedPrinter const& printer, std::ostream* out) { *out << printer.name; }

class DialogSession {
public:
    explicit DialogSession(DescribedPrinter const& printer);

    // The job. What dialogs prepare is no part of it, and papers that are kept belong to the user.
    NamedTexts GetTexts(SettingsInText which = kSpecifiedOnly, std::set<tagFeatureEnum> without = {});
    // What the dialog offers, with what is switched off in brackets.
    NamedTexts GetOffers();
    NamedTexts GetTicketLines();  // each with how often it is there

    // What is kept, and read over what stands then.
    ByteBuffer SaveState() { return model_.ExportDataModelState(); }
    void LoadState(ByteBuffer const& state);
    AttributeBytesRawList SavePreset();
    void LoadPreset(AttributeBytesRawList const& preset);
    std::string WriteTicket();
    void ReadTicket(std::string const& ticket,
                    SourceOfTranslatorDataEnum source = E_EXTERNAL_DATA_MAY_BE_OLD_VERSION);

    void Validate();
    void Reset();
    // The application says which size the pages of its document have: one that the printer has.
    void SetDocumentSize(ValueId const& size);
    ValueId GetDocumentSize();
    bool ChoosePaperByName(CKString const& name);  // false where the printer has no such paper
    void DescribePaper();                          // instead
    // In the dialog for sizes of the user's own. He changes or deletes the one that the job is on.
    void SaveOwnSize(CKString const& name, Dimension width, Dimension length);
    bool ChangeOwnSize(Dimension width, Dimension length);
    bool DeleteOwnSize();
    std::string FindWrongSides();  // paper whose size has a name with other sides
    std::string FindBrokenRule();
    static void ResetOwnSizes();  // before a session: he has one, "Strip"

    // The papers that the user keeps, by their names. A dialog makes, changes and deletes them, and its OK
    // writes them into the file that all programs share.
    NamedTexts GetPapers();
    NamedPaperItem* FindPaper(std::string const& name);
    void SavePaper(NamedPaperItem const* paper,
                   std::function<void(ListOfFeaturesRef const& draft)> const& edit);
    void Confirm() { services.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK)); }

    // Every setting with a plain value that a dialog has in that place, and that presets hold. Paper that is
    // chosen by its name isn't described.
    using Visit = std::function<void(FeatureIdWithContext const&, FeatureRef const&)>;
    void ForEachChoice(FeatureIdWithContext const& place, Visit const& visit);

private:
    void ForEachChoice(AttributeFilter const& filter, ListOfFeaturesRef const& collection,
                       Visit const& visit);
    std::unique_ptr<AttributeBytesListTranslator> GetPresetTranslator();
    void Tell(EventEnum event);  // of the size that the job is on
    bool IsOnOwnSize();
    void FillOwnSize(Dimension width, Dimension length);

    bool HasValue(std::string const& path, std::string const& value);

    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
        PageSizeDictionary sizes{nullptr, true};
    };
    std::vector<Exclusion> const exclusions_;
    ProductData product_;
    ProductStringLoader const texts_{product_};
    Host host_;
    TestPrinter extras_;
    DataModelManager model_{DM_MODE_DOCUMENT, {}, texts_, &host_, false, false};

public:
    FeatureServices& services = model_.GetFeatureServices();

private:
    DeviceInterface device_{"Choices", "", nullptr, DeviceInterface::kNoBidi, 0, product_, ""};
};

}  // namespace drv

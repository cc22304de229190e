// Documents that the data model reads and writes: descriptions of printers and papers, answers of printers.
#include <cstdio>

#include "base/format.h"
#include "base/registrykey.h"
#include "datamodel/datamodeldll/manager/datamodelmanager.h"
#include "datamodel/translators/xml/kcaptranslator.h"

namespace drv {

namespace {

std::string DescribeQuestion(ValueId const& operation, std::vector<CKString> const& requestedNames) {
    CKString names;
    for (CKString const& name : requestedNames) {
        if (!names.IsEmpty()) names += " ";
        names += name;
    }
    return KelvoUtilities::SafeFormatString("Importing KSDF for Operation: %s, Requested Attributes: %s\r\n",
                                            operation.GetDisplayString(), names.IsEmpty() ? "<None>" : names)
        .ToUtf8();
}

}  // namespace

std::unique_ptr<KcapTranslator> DataModelManager::CreateKcapTranslator(
    KcapContentsOfInterestEnum contents, std::vector<CKString> const& requestedNames,
    ValueId const& operation, DefaultSettingsEnum kind, KcapFullyPopulateOnImportEnum population,
    SpecialPagesServices const* specialPages) {
    DefaultSettings& defaults = GetDefaultSettingsRef();
    return std::make_unique<KcapTranslator>(
        contents,
        KcapTranslator::Destinations{
            .capabilities = GetCapabilitiesRef().GetCapabilitiesSettings(),
            .defaults = defaults.GetSettings(kind),
            .supplementalDefaults = defaults.GetSettings(DEFAULT_SETTINGS_SUPPLEMENTAL),
            .printerDefaults = defaults.GetSettings(DEFAULT_SETTINGS_PRINTER),
            .currentSettings = GetCurrentSettingsRef()},
        population, KcapTranslator::Question{operation, requestedNames}, specialPages);
}

std::unique_ptr<KcapTranslator> DataModelManager::GetKcapTranslator(KcapContentsOfInterestEnum contents) {
    return CreateKcapTranslator(contents, {}, {}, DEFAULT_SETTINGS_STANDARD, EKCAP_FULLY_POPULATE_ON_IMPORT);
}

void DataModelManager::ExportKcapFile(CKString const& path, KcapContentsOfInterestEnum contents,
                                      DefaultSettingsEnum kind) {
    CreateKcapTranslator(contents, {}, {}, kind, EKCAP_FULLY_POPULATE_ON_IMPORT, &GetSpecialPagesServices())
        ->ExportFile(path, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
}
void DataModelManager::ImportKcapFile(CKString const& path, KcapContentsOfInterestEnum contents,
                                      ImportListOfValuesActionEnum action, DefaultSettingsEnum kind,
                                      KcapFullyPopulateOnImportEnum population) {
    TransactionRef const transaction = GetOpenDeviceTransactionRef();  // no user takes it back
    ChangeInMassSet(*this, [&] {
        CreateKcapTranslator(contents, {}, {}, kind, population)
            ->ImportFile(path, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, action);
    });
}
void DataModelManager::ExportKcapXmlToRegistryKey(RegistryKey& key, CKString const& name,
                                                  KcapContentsOfInterestEnum contents,
                                                  DefaultSettingsEnum kind) {
    ByteBuffer document;
    CreateKcapTranslator(contents, {}, {}, kind, EKCAP_FULLY_POPULATE_ON_IMPORT)
        ->ExportToBuffer(document, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, false);
    key.SetBytesValue(name, document);
}
void DataModelManager::ImportKcapXmlFromRegistryKey(RegistryKey const& key, CKString const& name,
                                                    KcapContentsOfInterestEnum contents,
                                                    ImportListOfValuesActionEnum action,
                                                    DefaultSettingsEnum kind,
                                                    KcapFullyPopulateOnImportEnum population) {
    TransactionRef const transaction = GetOpenDeviceTransactionRef();  // as above
    ChangeInMassSet(*this, [&] {
        CreateKcapTranslator(contents, {}, {}, kind, population)
            ->ImportFromBuffer(key.GetBytesValue(name, {}), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, action);
    });
}

void DataModelManager::ImportKsdfDocument(ByteBuffer const& document, bool isValidated,
                                          std::vector<CKString> const& requestedNames,
                                          ValueId const& operation, SourceOfTranslatorDataEnum source,
                                          ImportListOfValuesActionEnum action) {
    constexpr char const* kFunction = "DataModelManager::ImportKsdfDocument";
    // A group of its own, or a document that can't be read would take back what the caller has changed.
    TransactionRef group = GetOpenGroupTransactionRef();
    TransactionRef transaction = GetOpenTransactionRef();
    bool isImported = false;
    {
        ExecutionContextLifetime const context({31646, kFunction});
        try {
            CreateKcapTranslator(EKCAP_KSDF, requestedNames, operation, DEFAULT_SETTINGS_ACTIVE,
                                 EKCAP_DO_NOT_FULLY_POPULATE_ON_IMPORT)
                ->ImportFromBuffer(document, source, action);
            isImported = true;
        } catch (KelvoException const& failure) {
            failure.DisplayExceptionMessage(DescribeQuestion(operation, requestedNames).c_str());
        } catch (std::exception const& failure) {
            std::fprintf(stderr, "%s\n%s\n", failure.what(),
                         DescribeQuestion(operation, requestedNames).c_str());
        }
    }
    // Whatever an observer throws, the answer is applied whole, or not at all.
    FirstException failure;
    auto const validate = [&] {
        failure.Try([this] {
            ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        });
    };
    if (isValidated) validate();
    failure.Try([this] { NotifyObservers(); });
    if (isValidated) {
        ExecutionContextLifetime const context({31541, kFunction});
        validate();
        failure.Try([this] { NotifyObservers(); });
    }
    failure.Try([&] { transaction.Close(isImported); });
    failure.Try([&] { group.Close(true); });
    failure.Close();
}

}  // namespace drv

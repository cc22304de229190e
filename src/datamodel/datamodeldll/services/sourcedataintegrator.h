// What a data source is given to add what it knows: features with their capabilities, defaults, constraints.
// The data model implements it. A source may keep it and use it as long as the model lives.
#pragma once

#include <memory>
#include <vector>

#include "datamodel/attributes/datamodelids.h"

namespace drv {

class ApplicationFeatureServicesBase;
class AttributeBytesListTranslator;
class ByteBuffer;
class CKString;
class DefaultSettings;
class ICapabilitiesIntegrator;
class IConstraintsIntegratorMkII;
class IMediaSizeRangeConditionHandler;
class IMediaSizeTypeConditionHandler;
class ITrayMediaTypeHandler;
class KcapTranslator;
class ListOfFeaturesRef;
class TranslatorUpgradeServices;
class ValueId;
enum KcapContentsOfInterestEnum : std::int32_t;

class SourceDataIntegratorInterfaces {
public:
    virtual ~SourceDataIntegratorInterfaces() = default;

    virtual ICapabilitiesIntegrator& GetCapabilitiesIntegrator() = 0;
    virtual IConstraintsIntegratorMkII&
    GetConstraintsIntegrator() = 0;  // takes them until the model has started

    // For a document in which a printer or a file states capabilities and defaults.
    virtual std::unique_ptr<KcapTranslator> GetKcapTranslator(KcapContentsOfInterestEnum contents) = 0;
    // What a printer has answered to this operation, in which it was asked for these attributes: it is laid
    // over the settings, and capabilities correct them when the caller wants that. A document that can't be
    // read is reported on the standard error stream and changes nothing.
    virtual void ImportKsdfDocument(ByteBuffer const& document, bool isValidated,
                                    std::vector<CKString> const& requestedNames, ValueId const& operation,
                                    SourceOfTranslatorDataEnum source,
                                    ImportListOfValuesActionEnum action) = 0;
    // What a printer has answered when it was asked who may print what, when and from which program. Before
    // the model has started, it becomes constraints; later it only tells people of the restrictions. A reply
    // that can't be read is reported like that, too, and changes nothing.
    virtual void ImportCBRs(ByteBuffer const& reply) = 0;
    // Constraints from a document in memory, or from a file. What is wrong in it costs what comes after.
    virtual void ImportXmlConstraints(ByteBuffer const& document) = 0;
    virtual void ImportXmlConstraints(CKString const& path) = 0;
    // For conditions on paper; null in a model that starts without its own data sources.
    virtual IMediaSizeRangeConditionHandler* GetMediaSizeRangeConditionHandler() = 0;
    virtual IMediaSizeTypeConditionHandler* GetMediaSizeTypeConditionHandler() = 0;
    virtual ITrayMediaTypeHandler* GetTrayMediaTypeHandler() = 0;

    // The root of the defaults: while sources are integrated of the standard ones, afterwards of those in
    // use.
    virtual ListOfFeaturesRef GetDefaultSettings() = 0;
    // What stands in where a collection has no default of its own.
    virtual ListOfFeaturesRef GetSupplementalDefaultSettings() = 0;
    virtual DefaultSettings& GetAdvancedDefaultSettingsInterface() = 0;

    // For what a source keeps of the capabilities, or of the defaults in use, until the next start.
    virtual std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslatorForCapabilities(
        FeaturesParticipatingInFormatEnum set) = 0;
    virtual std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslatorForActiveDefaults(
        FeaturesParticipatingInFormatEnum set) = 0;

    virtual TranslatorUpgradeServices& GetUpgradeServices() = 0;
    virtual ApplicationFeatureServicesBase* GetHostServices() = 0;  // null without a host
};

}  // namespace drv

// The job ticket of a model's settings, written and read as hosts do it with files.
#pragma once

#include <string>
#include <string_view>

#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/translators/xml/kpiftranslator.h"

namespace drv {

inline std::string WriteTicket(FeatureServices& services,
                               FeaturesParticipatingInFormatEnum set = FPE_KPIF_FILE_FEATURES) {
    ByteBuffer ticket;
    services.GetKpifTranslator(set)->ExportToBuffer(ticket, AttributeTranslatorForXml::E_RAW_XML_OUTPUT,
                                                    true);
    return std::string(ticket.View());
}

inline void ReadTicket(FeatureServices& services, std::string_view ticket,
                       SourceOfTranslatorDataEnum source = E_EXTERNAL_DATA_MAY_BE_OLD_VERSION) {
    services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES)
        ->ImportFromBuffer({ticket.data(), ticket.size()}, source, E_ACTION_REPLACE);
}

}  // namespace drv

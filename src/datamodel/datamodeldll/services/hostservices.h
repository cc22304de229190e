// What the host knows of paper and trays. The host may hand such an object to the data model, which asks it
// on its own thread and doesn't own it. Without one, no size fits and no tray stands for a media type.
#pragma once

#include "datamodel/dictionaries/pagesizedictionary.h"

namespace drv {

class FeatureServices;
class ProductData;

class ApplicationFeatureServicesBase {
public:
    virtual ~ApplicationFeatureServicesBase() = default;

    // The sizes that the product knows, custom ones included.
    virtual PageSizeDictionary& GetPageSizeDictionary() = 0;

    // The size that comes closest to paper with these sides: of the candidates or, without any, of all that
    // have these sides. Null when there is none.
    virtual PageSizeDictionary::Entry const* GetBestMatchPageSize(
        Dimension width, Dimension length, ValueId const& mediaType,
        PageSizeDictionary::Entries const& candidates);
    // The printer's description. Without one, nobody knows whether jobs need a job ticket.
    virtual ProductData const* GetProductData() const { return nullptr; }

    // Some trays that an application can choose stand for a media type, in whatever tray that is loaded.
    virtual bool IsTrayMediaType(ValueId const& /*tray*/) const { return false; }
    virtual ValueId GetTrayMediaType(ValueId const& /*tray*/) const { return {}; }
    virtual void RefreshMediaTypeTrays() {}  // the printer has got other media types

    // A data model ends. It can be used until this returns; nothing that came from it can afterwards.
    virtual void ForgetDataModel(FeatureServices& /*model*/) noexcept {}
};

}  // namespace drv

// What a data model gets from the printer's description when it starts: what the printer offers, the driver's
// own settings that depend on the model, their defaults, and the rules that a kind of printers has.
#pragma once

namespace drv {

class DevCapInterface;
class ProductData;
class SourceDataIntegratorInterfaces;

// For the data source that stands for the printer, while it integrates its data. Without a product, the
// settings tell that nobody knows the printer. A reply that can't be read ends the start with an exception.
void IntegrateProductDescription(SourceDataIntegratorInterfaces& integrator, ProductData const* product,
                                 DevCapInterface const& capabilities);

// The rules, in deviceconstraints.cpp.
void AddDeviceConstraints(SourceDataIntegratorInterfaces& integrator, ProductData const& product);

bool IsColorDevice(SourceDataIntegratorInterfaces& integrator);  // by the default of "color-supported"

// Whether the application and the driver agree on colour or gray. Some products keep them apart.
bool HasSameColorsAsApplications(ProductData const& product);

}  // namespace drv

// Constraint files, as documents in memory and as streams.
#include "base/product.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "constraintengine/xml/rulecheck.h"
#include "constraintengine/xml/xmlconstraintservices.h"

using namespace drv;

namespace {

// Gives the same bytes to three readers: as a buffer, as a stream of text, and to the search for
// idle constraints. NoEngine stands in for the engine and drops whatever it is handed, so the run
// is about reading and not about applying constraints.
class NoEngine final : public IConstraintsIntegratorMkII {
public:
    void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override {}
    void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override {}
    void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const&) override {}
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    // Declared before the services that are given it, and so outlives them.
    NoEngine engine;
    XmlConstraintServices const services({.engine = engine});
    services.ImportXmlConstraints(ByteBuffer(data, size));
    std::string_view const text(reinterpret_cast<char const*>(data), size);
    services.ImportXmlStream(text);
    FindIdleConstraints(text, ProductStringLoader(ProductData()));
    return 0;
}

// Reads the description of a printer and tells what is wrong with it:
//
//   product examples/products/EC20
//
// Without a mistake it prints what the driver makes of the settings.
#include <cstdio>

#include <printerdriver/drvmodel.h>

using namespace drv;

namespace {

struct Rules final : IConstraintsIntegratorMkII {
    void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override { ++count; }
    void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override { ++count; }
    void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const&) override {}

    int count = 0;
};

// The first rule with a mistake ends the reading.
bool AreRulesRight(ProductData const& product) {
    CKString const file = product.GetPath(kConstraintsFile);
    Rules rules;
    if (file.IsEmpty() || XmlConstraintServices({rules}).ImportXmlConstraints(file)) return true;
    std::fprintf(stderr, "constraints.xml: only %d rules can be read\n", rules.count);
    return false;
}

}  // namespace

int main(int argc, char** argv) {
    ProductData const product(argc == 2 ? argv[1] : "");
    if (!product.IsInitialized()) {
        std::fprintf(stderr, "usage: product FOLDER\n");
        return 2;
    }
    DevCapInterface settings;
    settings.Initialize(product);
    ByteBuffer document;
    CKString mistakes;
    settings.GetCapabilitiesReply(document, mistakes);
    for (auto const& mistake : product.GetMistakes()) std::fprintf(stderr, "%s\n", mistake.c_str());
    std::fprintf(stderr, "%s", mistakes.ToUtf8().c_str());
    if (!AreRulesRight(product) || !product.GetMistakes().empty() || !mistakes.IsEmpty()) return 1;
    std::printf("%.*s\n", static_cast<int>(document.size()), document.View().data());
}

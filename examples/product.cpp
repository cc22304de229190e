// Reads the description of a printer and tells what is wrong with it:
//
//   product examples/products/EC20
//   product examples/products/EC20 document     also prints what the driver makes of the settings
//
// It also names the rules that do nothing unless a program adds their settings.
#include <cstdio>

#include <printerdriver/drvmodel.h>

using namespace drv;

namespace {

// Lets the rules be read for their errors alone: the import needs somewhere to hand each rule
// over, and here they are dropped.
struct NoEngine final : IConstraintsIntegratorMkII {
    void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override {}
    void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override {}
    void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const&) override {}
};

std::string LoadFile(ProductData const& product, ProductFileEnum file) {
    ByteBuffer text;
    product.LoadFile(file, text);
    return std::string(text.View());
}

// Gathers mistakes from each check instead of stopping at the first, so one run shows them all. An
// empty result means that none were found. `document` is filled on the way, by the same call that
// reports on the settings.
std::vector<std::string> FindMistakes(ProductData const& product, DevCapInterface const& settings,
                                      ByteBuffer& document) {
    std::vector<std::string> mistakes = product.GetMistakes();
    auto const add = [&](std::string const& prefix, std::vector<std::string> const& more) {
        for (std::string const& mistake : more) mistakes.push_back(prefix + mistake);
    };
    CKString ofSettings;
    add("", product.FindMistakesInFolder());
    settings.GetCapabilitiesReply(document, ofSettings);
    if (!ofSettings.IsEmpty()) mistakes.push_back(ofSettings.TrimRight().ToUtf8());

    // A description without a file of rules has an empty path here, and that is no mistake.
    CKString const rules = product.GetPath(kConstraintsFile);
    if (!rules.IsEmpty()) {
        // First, since reading them makes new values of those that don't exist.
        add(rules.ToUtf8() + ":",
            FindIdleConstraints(LoadFile(product, kConstraintsFile), ProductStringLoader(product)));
        NoEngine engine;
        CKString mistake;
        if (!XmlConstraintServices({engine}).ImportXmlConstraints(rules, &mistake))
            mistakes.push_back(mistake.ToUtf8());
    }
    add("", FindMistakesInAutoConfigMapping(LoadFile(product, kAutoConfigFile),
                                            product.GetPath(kAutoConfigFile).ToUtf8()));
    return mistakes;
}

// Takes a copy, since DeviceInterface may exchange the description it is given, and the caller's
// is const. The printer is the only source of the model, so rules on settings that a program's own
// DataSource would add are the ones named. They are notes, not mistakes: the exit status stays 0.
void TellRulesWithoutSettings(ProductData product) {
    DeviceInterface printer("", "", nullptr, DeviceInterface::kNoBidi, 0, product, "");
    ProductStringLoader const texts(product);
    DataModelManager model(DM_MODE_DOCUMENT, {}, texts, nullptr, false, false);
    std::vector<DataSource*> sources{&printer};
    model.PopulateFromSourceData(sources, true);
    for (std::string const& rule :
         FindConstraintsWithoutSettings(LoadFile(product, kConstraintsFile), model.GetFeatureServices()))
        std::fprintf(stderr, "%s:%s\n", product.GetPath(kConstraintsFile).ToUtf8().c_str(), rule.c_str());
}

}  // namespace

int main(int argc, char** argv) {
    // `argc` is tested first, so argv[2] is read only if it is there. The string_view makes this
    // compare the text; two plain pointers would be compared as addresses. Three arguments with
    // another word end in the usage message and status 2.
    bool const isDocumentWanted = argc == 3 && argv[2] == std::string_view("document");
    if (argc != 2 && !isDocumentWanted) {
        std::fprintf(stderr, "usage: product FOLDER [document]\n");
        return 2;
    }
    ProductData const product{std::filesystem::path(argv[1])};
    if (!product.IsInitialized()) {
        std::fprintf(stderr, "%s: there is no such folder\n", argv[1]);
        return 1;
    }
    DevCapInterface settings;
    settings.Initialize(product);
    ByteBuffer document;
    auto const mistakes = FindMistakes(product, settings, document);
    for (std::string const& mistake : mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
    // Neither the model is built nor the document printed from a description with mistakes.
    if (!mistakes.empty()) return 1;
    TellRulesWithoutSettings(product);
    // Only this goes to stdout, so the document can be redirected without the messages. The
    // precision bounds the output by the size of the buffer, which then needs no terminating null.
    if (isDocumentWanted)
        std::printf("%.*s\n", static_cast<int>(document.size()), document.View().data());
    else
        std::printf("There are no mistakes.\n");
}

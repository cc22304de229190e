// Changes two settings of a job at once, hears of all that follows, and takes it back:
//
//   settings examples/products/EC20
#include <cstdio>
#include <set>

#include <printerdriver/drvmodel.h>

using namespace drv;

namespace {

class Listener final : public IObserver {
public:
    void ProcessNotification(INotification const& notification, unsigned) override {
        std::set<std::string> names;  // once each, if a value and its choices have changed
        ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
            FeatureIdWithContext const path(change.GetSettingIdWithContext());
            names.insert(path.GetFeatureId().GetUniqueName().ToUtf8());
        });
        for (std::string const& name : names) std::printf("  changed: %s\n", name.c_str());
    }
};

}  // namespace

int main(int argc, char** argv) {
    ProductData product(argc == 2 ? argv[1] : "");
    if (!product.IsInitialized()) {
        std::fprintf(stderr, "usage: settings FOLDER, which must describe a printer\n");
        return 2;
    }
    DeviceInterface printer("Example", "", nullptr, DeviceInterface::kNoBidi, 0, product, "");
    ProductStringLoader const texts(product);
    DataModelManager model(DM_MODE_DOCUMENT, {}, texts, nullptr, false, false);
    std::vector<DataSource*> sources{&printer};
    model.PopulateFromSourceData(sources, true);

    FeatureServices& services = model.GetFeatureServices();
    IntegerFeatureRef copies = services.GetIntegerFeature(FeatureId("copies"));
    OptionFeatureRef const sides = services.GetOptionFeature(FeatureId("sides"));
    OptionFeatureRef paper = services.GetOptionFeature({kMediaCollection, FeatureId("media-type")});
    auto const print = [&](char const* when) {
        std::int32_t number = 0;
        copies.GetValue(number);
        std::printf("%s: %d copies on %s\n", when, number,
                    paper.GetValue().GetAsVraxString().ToUtf8().c_str());
    };

    // Hears when handlers and rules are done. SETTINGS_CURRENT would tell of values alone, SETTINGS_ANY also
    // tells of choices that go on or off.
    Listener listener;
    copies.RegisterObserver(listener, SETTINGS_ANY, OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    sides.RegisterObserver(listener, SETTINGS_ANY, OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    services.RecordTransactions();
    print("before");
    {
        TransactionRef const change = services.GetOpenTransactionRef();  // one undo takes back all of it
        MassSet together(services);                                      // and the listener hears once
        copies.SetValue(25);
        paper.SetValue("labels");  // which take one side
        together.Close();
    }
    print("changed");
    services.UndoLastTransaction();
    print("undone");
}

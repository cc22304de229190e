// Whether the user is asked for a fax passcode.
#include "base/product.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/lanfaxpasscodehandler.h"
#include "drvlink/support/faxdevice.h"
#include "drvlink/support/network.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "platform/files.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPasscode = FeatureNamed("kdrv-ui-installable-fax-passcode");
constexpr tagValueEnum kYes = ValueNamed(kPasscode, "kdrv-ui-fax-passcode-enable");
constexpr tagValueEnum kNo = ValueNamed(kPasscode, "kdrv-ui-fax-passcode-disable");

// What a model has that starts with `stated` as its default.
ValueId Start(char const* productId, char const* address, tagValueEnum stated) {
    // Each model gets a folder of its own, which has to exist before the product data is made from
    // it.
    auto const folder = platform::StateFolder() / productId;
    std::filesystem::create_directories(folder);
    ProductData const product(folder);
    LanFaxPasscodeHandler handler(product, address);
    TestPrinter printer;
    // The printer offers both values and states a default. A result other than `stated` therefore
    // comes from the handler, the second source.
    printer.integrate = [&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kPasscode, {kYes, kNo});
        integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kPasscode)).SetValue(ValueId(stated));
    };
    ProductStringLoader const texts(product);
    DataModelManager model(DM_MODE_DOC_AND_DEVICE, {}, texts, nullptr, false, false);
    std::vector<DataSource*> sources{&printer, &handler};
    model.PopulateFromSourceData(sources, true);
    return model.GetFeatureServices().GetOptionFeature(Path(kPasscode)).GetValue();
}

}  // namespace

// In the first three cases the stated default is the opposite of what is expected, so the handler
// must have set the value. The count at the end shows that of the four starts one led to a
// question to the device.
TEST_F(PrivateNetwork, TheFaxPasscodeIsAskedForWhereThePrinterWantsIt) {
    FaxDevice::StoreSecrets();
    FaxDevice const device(true);
    EXPECT_EQ(Start("VAQE", kDeviceAddress, kNo), ValueId(kYes));
    EXPECT_EQ(Start("VSUL", "127.0.0.2", kYes), ValueId(kNo)) << "nobody answers there";
    EXPECT_EQ(Start("VSUL", "", kYes), ValueId(kNo));
    EXPECT_EQ(Start("EC20", kDeviceAddress, kNo), ValueId(kNo)) << "another model";
    EXPECT_EQ(device.GetNumberOfQuestions(), 1);
}

TEST_F(PrivateNetwork, AFaxThatDoesntAnswerMakesAHostWaitOnce) {
    FaxDevice::StoreSecrets();
    HttpServer const device(kDeviceAddress, [](HttpMessage const&) { return HttpAnswer{"", true}; });
    // Each `Start` makes a new handler and model, so the single request shows that the failed
    // attempt is remembered outside of them. Both starts turn the stated yes into no.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Start("VAQE", kDeviceAddress, kYes), ValueId(kNo));
    EXPECT_EQ(device.GetRequests().size(), 1u);
}

// `StoreSecrets` isn't called here. Though the device is there, it gets no question, and the
// stated yes becomes no.
TEST_F(PrivateNetwork, WithoutTheKeyThereIsNoFaxPasscode) {
    FaxDevice const device(true);
    EXPECT_EQ(Start("VAQE", kDeviceAddress, kYes), ValueId(kNo));
    EXPECT_EQ(device.GetNumberOfQuestions(), 0);
}

}  // namespace drv

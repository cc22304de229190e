// Asks the device at an address which printer it is:
//
//   printer 192.0.2.17
#include <cstdio>

#include <printerdriver/drvlink.h>

using namespace drv;

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "usage: printer ADDRESS\n");
        return 2;
    }
    PrintingDevice::ForgetFailure(argv[1]);  // whoever starts this wants it asked now
    PrintingDevice device;
    bool const isPrinter = device.GetIdentification(argv[1], false, false, true, "") &&
                           (device.IsKelvoDevice() || device.IsPrinter(""));  // computers answer, too
    if (!isPrinter) {
        std::fprintf(stderr, "%s doesn't answer as a printer does\n", argv[1]);
        return 1;
    }
    std::printf("%s, model %s (%s), at %s\n", device.name.ToUtf8().c_str(), device.model.ToUtf8().c_str(),
                device.objectId.ToUtf8().c_str(), device.location.ToUtf8().c_str());
}

/*
 * Tests how USB printers are found, how a job is written to one and how status packets are
 * exchanged with it. A printer is a folder below the state folder, with text files that describe
 * it and pipes that carry its data. Each test makes its FakePrinter before the code looks for it,
 * and plays the device on a second thread where the code under test waits for the other side. Some
 * tests count on finding no printers of an earlier test.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <thread>

#include "communications/commdll/usb/usbdiscovery.h"
#include "communications/commdll/usb/usbprint.h"
#include "communications/commdll/usb/usbstatus.h"
#include "platform/files.h"

namespace drv {

namespace {

constexpr std::chrono::seconds kLongest{20};  // for what comes at once, but late on a busy machine

// A printer's folder with its pipes. What is written to a pipe is read here, and the other way round.
class FakePrinter {
public:
    explicit FakePrinter(std::string const& name, std::string const& hardware, std::string const& port)
        : folder_(platform::StateFolder() / "usb" / name) {
        std::filesystem::create_directories(folder_);
        std::ofstream(folder_ / "hardware") << hardware;
        std::ofstream(folder_ / "port") << port << "\n";
        // Pipe01 carries requests to the printer and Pipe00 its replies. "data" takes print jobs;
        // it is only made here, and a test that reads jobs opens it itself.
        for (auto const* pipe : {"data", "Pipe00", "Pipe01"}) mkfifo((folder_ / pipe).c_str(), 0600);
        requests_ = platform::DevicePipe(folder_ / "Pipe01");
        replies_ = platform::DevicePipe(folder_ / "Pipe00");
    }

    std::filesystem::path const& Folder() const { return folder_; }
    void Reply(std::string const& bytes) { replies_.Write(bytes, kLongest); }
    // The text is cut to what has arrived, so a request that is too short fails the comparison.
    std::string TakeRequest(std::size_t size) {
        std::string bytes(size, '\0');
        bytes.resize(requests_.Read(bytes, kLongest));
        return bytes;
    }

private:
    std::filesystem::path folder_;
    platform::DevicePipe requests_, replies_;
};

// Ten bytes of header, then the payload. Its size stands in bytes 4 and 5, high one first: 4096
// gives 10 00. `last` is 0 while more packets of the same message follow.
std::string Packet(std::string const& payload, bool last) {
    auto const size = payload.size();
    std::string packet{'\x78', 1, last, 0, static_cast<char>(size >> 8), static_cast<char>(size), 0, 1, 0, 2};
    return packet.append(payload);
}

}  // namespace

TEST(UsbDiscovery, ListsThePrintersThatNameTheirModel) {
    struct Case {
        char const *name, *identity;
    };
    // Only the first two are to be found, by MDL and by MODEL. The others have no model, a model
    // with a colon in it, and a folder name that doesn't start with a vendor.
    for (auto const& c : {Case{"vid_1A2B&pid_0001&A", "MFG:Kelvo;MDL:R418;CLS:PRINTER;"},
                          Case{"vid_1a2b&pid_0002&B", "MODEL:R420"}, Case{"vid_1a2b&pid_0003&C", "MFG:Kelvo"},
                          Case{"vid_1a2b&pid_0004&D", "MDL:R:418"}, Case{"other&pid_0005&E", "MDL:R418"}}) {
        FakePrinter const printer(c.name, "", "");
        // Two bytes stand before the text, the same ones in each case.
        std::ofstream(printer.Folder() / "identity") << '\0' << '\x20' << c.identity;
    }
    // Starts with one entry, so the printers found begin at index 1.
    std::vector<PrintingDevice> devices(1);
    USBDiscovery().DiscoverDevices(devices);
    ASSERT_EQ(devices.size(), 3u) << "added to those that were there";
    EXPECT_EQ(devices[1].usbVendorId, "1A2B");
    EXPECT_EQ(devices[1].usbProductId, "0001");
    EXPECT_EQ(devices[1].model, "R418");
    EXPECT_EQ(devices[1].foundBy, PrintingDevice::kUsb);
    EXPECT_EQ(devices[2].model, "R420");
}

TEST(UsbPrint, WritesToTheWantedPrinterOnly) {
    FakePrinter const other("vid_1a2b&pid_0001&A", "USB\\Vid_1A2B&Pid_0001&Rev_0100", "USB001");
    FakePrinter const wanted("vid_1a2b&pid_00ff&B", "USB\\Vid_1A2B&Pid_00FF&Rev_0100", "USB002");
    auto const file = platform::StateFolder() / "job.prn";
    std::string const job(300'000, 'p');  // more than a pipe holds
    std::ofstream(file) << job;

    USBPrint printer;
    // The product id is matched whatever the case of its letters.
    EXPECT_TRUE(printer.ConnectToPort("00fF"));
    EXPECT_EQ(printer.GetInterfaceName(), (wanted.Folder() / "data").string());
    std::string printed;
    platform::DevicePipe device(wanted.Folder() / "data");
    // WriteFile can't finish until someone empties the pipe, so the reading has to go on beside
    // it.
    std::thread reader([&] {
        printed.resize(job.size());
        printed.resize(device.Read(printed, kLongest));
    });
    EXPECT_EQ(printer.WriteFile(file.string()), job.size());
    reader.join();
    // Not EXPECT_EQ, which would print both long texts on a failure.
    EXPECT_TRUE(printed == job);

    // A failed connection also has to forget the earlier one, name and all.
    EXPECT_FALSE(printer.ConnectToPort("0fff"));
    EXPECT_EQ(printer.GetInterfaceName(), "");
    EXPECT_EQ(printer.WriteFile(file.string()), 0u) << "not to the printer of the last connection";
    EXPECT_TRUE(printer.ConnectToPort("")) << "any printer will do";
}

// WriteFile has to wait until the printer has read the bytes, not just until the pipe has taken
// them. The job is exactly as large as the pipe, so writing alone would never block.
TEST(UsbPrint, EndsWhenThePrinterHasTakenTheLastBytes) {
    FakePrinter const fake("vid_1a2b&pid_0001&A", "", "USB001");
    int const device = open((fake.Folder() / "data").c_str(), O_RDWR | O_CLOEXEC);
    std::string job(static_cast<std::size_t>(fcntl(device, F_GETPIPE_SZ)), 'p');  // fills the pipe
    auto const file = platform::StateFolder() / "job.prn";
    std::ofstream(file) << job;

    std::atomic<bool> isTaken = false;
    std::thread reader([&] {
        // There is room until the whole job is in the pipe. The pause after that gives a WriteFile
        // that returns too early the time to do so, while `isTaken` is still false.
        pollfd full{device, POLLOUT, 0};
        while (poll(&full, 1, 0) > 0) std::this_thread::yield();
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        // Set before the read, since the read is what lets WriteFile return; set afterwards, it
        // could come too late for the check.
        isTaken = true;
        EXPECT_EQ(read(device, job.data(), job.size()), static_cast<ssize_t>(job.size()));
    });
    USBPrint printer;
    printer.ConnectToPort("");
    EXPECT_EQ(printer.WriteFile(file.string()), job.size());
    EXPECT_TRUE(isTaken);
    reader.join();
    close(device);
}

TEST(UsbStatus, ExchangesPackets) {
    USBStatus status;
    // Just enough for the nine characters of "<status/>" and the terminating zero.
    std::int32_t size = 10;
    char16_t reply[10] = u"untouched";
    EXPECT_EQ(status.FindStatusEndPointFromPrinterPort(u"USB001"), USB_ERROR_NO_DEVICE_LIST);
    EXPECT_EQ(status.RequestXML(u"", reply, &size), USB_ERROR_NOT_OPEN);
    FakePrinter printer("vid_1a2b&pid_0001&A", "", "USB001");
    // The beginning of a port's name isn't enough, but the case of its letters doesn't matter, as
    // the next line shows.
    EXPECT_EQ(status.FindStatusEndPointFromPrinterPort(u"USB00"), USB_ERROR_NO_DEVICE);
    ASSERT_EQ(status.FindStatusEndPointFromPrinterPort(u"usb001"), 0);

    // With 10 characters of opening tag and 11 of closing tag this makes 5000 bytes. A packet
    // carries up to 4096 of them, so the device gets 4096 and 904, each with 10 bytes of header:
    // 4106 and 914.
    CKString const question(std::u16string(4979, u'q'));
    std::thread device([&] {
        std::string request = "<soap-env>";
        request.append(question.ToUtf8()).append("</soap-env>");  // 5000 bytes
        EXPECT_TRUE(printer.TakeRequest(4106) == Packet(request.substr(0, 4096), false));
        EXPECT_TRUE(printer.TakeRequest(914) == Packet(request.substr(4096), true));
        printer.Reply(Packet("<st", false) + Packet("at", false) + Packet("us/>", true));
    });
    EXPECT_EQ(status.RequestXML(question.c_str(), reply, &size), 0);
    device.join();
    EXPECT_EQ(CKString(reply), "<status/>");
    EXPECT_EQ(size, 10);
}

TEST(UsbStatus, RefusesWhatIsNoReply) {
    FakePrinter printer("vid_1a2b&pid_0001&A", "", "USB001");
    USBStatus status;
    ASSERT_EQ(status.FindStatusEndPointFromPrinterPort(u"USB001"), 0);
    auto const file = (platform::StateFolder() / "status.xml").u16string();
    // `xml` and `toFile` are the results expected from the two ways to ask, and `neededSize` is
    // what RequestXML leaves in `size`.
    struct Case {
        std::string reply;
        std::int32_t size, xml, neededSize, toFile;
    };
    auto const good = Packet("12345", true);
    auto wrongStart = good, wrongVersion = good;
    wrongStart[0] = '\x79';
    wrongVersion[1] = 2;
    // "12345" needs 6 places with its terminating zero. With 5 the call still returns 0, but it
    // reports 6 and leaves the buffer alone. The last reply likewise asks for 4147 + 1 places,
    // while the request to a file refuses it as too large.
    for (auto const& c : {Case{good, 5, 0, 6, 0}, Case{good, 6, 0, 6, 0},
                          Case{wrongStart, 6, USB_ERROR_BAD_HEADER, 6, USB_ERROR_BAD_HEADER},
                          Case{wrongVersion, 6, USB_ERROR_BAD_HEADER, 6, USB_ERROR_BAD_HEADER},
                          Case{Packet(std::string(4147, 'x'), true), 6, 0, 4148, USB_ERROR_TOO_LARGE}}) {
        for (bool const toFile : {false, true}) {
            // The reply waits for the request: what is there before it is thrown away.
            printer.Reply("left over");
            std::thread device([&] {
                // The header and the two tags around an empty question, 10 + 11 characters.
                printer.TakeRequest(10 + 21);
                printer.Reply(c.reply);
            });
            char16_t reply[] = u"......";
            std::int32_t size = c.size;
            if (toFile) {
                EXPECT_EQ(status.RequestXMLToFile(u"", file.c_str()), c.toFile);
            } else {
                EXPECT_EQ(status.RequestXML(u"", reply, &size), c.xml);
                EXPECT_EQ(size, c.neededSize);
                // Only the second case fills the buffer; in the others the dots must still be
                // there.
                EXPECT_EQ(CKString(reply),
                          c.size == 6 && c.neededSize == 6 && c.xml == 0 ? "12345" : "......");
            }
            device.join();
        }
    }
}

}  // namespace drv

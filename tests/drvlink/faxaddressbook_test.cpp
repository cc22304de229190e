/*
 * Checks the client that reads a device's fax address book and tries passcodes over HTTP, against
 * a simulated device that records what it is sent. Each parameterised test runs twice, with the
 * flag that selects an unencrypted or an encrypted connection. The secrets have to be stored
 * before a client asks, which the fixture does; the last test goes without them. Results come back
 * as a status, where 0 is success and 0xff00 means that no usable answer was had.
 */
#include "communications/commdll/services/faxaddressbook.h"

#include <gtest/gtest.h>

#include "drvlink/support/faxdevice.h"
#include "drvlink/support/network.h"

namespace drv {

class FaxAddressBook : public PrivateNetwork, public testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        // Comes first, as the steps below need the folder that DRV_ROOT names.
        PrivateNetwork::SetUp();
        FaxDevice::StoreSecrets();
        // The simulated device isn't behind this proxy, so the tests pass only if the client goes
        // to the device directly.
        std::ofstream(std::string(std::getenv("DRV_ROOT")) + "/session.ini") << "proxy = 127.0.0.9:1\n";
    }
};
INSTANTIATE_TEST_SUITE_P(, FaxAddressBook, testing::Bool());

TEST_P(FaxAddressBook, GivesTheDevicesEntries) {
    FaxDevice device(GetParam());
    // The single byte 0xfc is no valid UTF-8 and is read as Latin-1, giving "Büro". The dashes of
    // the number come back as commas.
    device.AddEntry(7, "B\xfcro", "030-123-45");  // in Latin-1
    // With 47 digits this entry is left out altogether, while the next one, with 46, is kept
    // whole. Names are treated otherwise: 40 letters are cut to 31.
    device.AddEntry(8, "a number that is too long", std::string(47, '1'));
    device.AddEntry(0xfffe, std::string(40, 'n'), std::string(46, '1'));
    // The last byte begins a two-byte letter whose second half is missing, so it is dropped and
    // the rest of the name stays.
    device.AddEntry(9, "Großhandlung für Büromöbel\xc3", "1");  // cut within a letter
    KFernhollow client(kDeviceAddress, GetParam());
    std::vector<SharedPtr<FAX_RECIPIENT>> recipients;
    EXPECT_EQ(client.GetDeviceFaxAddressBook(recipients), KFernhollow::E_STATUS_SUCCESS);
    ASSERT_EQ(recipients.size(), 3u);
    EXPECT_EQ(recipients[0]->identifier, 7u);
    EXPECT_EQ(CKString(recipients[0]->name), "Büro");
    EXPECT_EQ(CKString(recipients[0]->number), "030,123,45");
    EXPECT_EQ(recipients[0]->source, 10645u);
    EXPECT_EQ(recipients[1]->identifier, 0xfffeu);
    EXPECT_EQ(CKString(recipients[1]->name), std::string(31, 'n'));
    EXPECT_EQ(CKString(recipients[1]->number), std::string(46, '1'));
    EXPECT_EQ(CKString(recipients[2]->name), "Großhandlung für Büromöbel");
    // No passcode was given, so the field goes out empty but at its full six bytes.
    EXPECT_EQ(device.passcode, Padded("", 6));

    EXPECT_NE(device.head.find("POST /aio-svc/abook HTTP/1.1\r\n"), std::string::npos);
    EXPECT_NE(device.head.find("User-Agent: Kelvo Print Driver/5.505.3.0N 2016.07.28\r\n"),
              std::string::npos);
    EXPECT_NE(device.head.find("Content-Type: multipart/related; charset=utf-8; "
                               "boundary=\"==KlvTJNGoodLifeBadFood==\"; type=\"application/xop+xml\"; "
                               "start=\"<soap-env:Envelope>\"; start-info=\"application/soap+xml\"\r\n"),
              std::string::npos);
    // The start of the message is compared byte for byte, including the underscore in the third
    // header.
    EXPECT_TRUE(
        device.body.starts_with("--==KlvTJNGoodLifeBadFood==\r\nContent-Type: application/xop+xml; "
                                "charset=utf-8; type=\"application/soap+xml\"\r\n"
                                "Content_Transfer-Encoding: binary\r\n"));
    EXPECT_TRUE(device.body.ends_with("\r\n--==KlvTJNGoodLifeBadFood==--"));
}

TEST_P(FaxAddressBook, GivesAtMost200Entries) {
    FaxDevice device(GetParam());
    for (std::uint32_t i = 0; i < 250; ++i) device.AddEntry(i, "name", "1");
    KFernhollow client(kDeviceAddress, GetParam());
    std::vector<SharedPtr<FAX_RECIPIENT>> recipients;
    client.GetDeviceFaxAddressBook(recipients);
    EXPECT_EQ(recipients.size(), 200u);
    // Room for 32 bytes ahead of the entries, two entries of 90 bytes and 88 bytes of a third. The
    // third lacks two bytes and isn't given.
    device.bytesKept = 32 + 90 * 2 + 88;
    client.GetDeviceFaxAddressBook(recipients);
    // The list held 200 entries before this call, so it is replaced and not added to.
    EXPECT_EQ(recipients.size(), 2u) << "only whole entries that have arrived";
}

TEST_P(FaxAddressBook, SendsThePasscodeAsTheDeviceReadsIt) {
    FaxDevice device(GetParam());
    KFernhollow client(kDeviceAddress, GetParam());
    EXPECT_TRUE(client.IsPasswordValid("1234"));  // 0x04d2
    // After the bytes 0 and 2 the number follows with its highest byte first. Unencrypted, its
    // four bytes are combined by exclusive or with 1, 2, 3 and 4: 00 00 04 d2 becomes 01 02 07 d6.
    EXPECT_EQ(device.passcode,
              GetParam() ? std::string("\0\2\0\0\4\xd2", 6) : std::string("\0\2\1\2\7\xd6", 6));
    // Too large for a signed 32-bit number, so the passcode has to be handled as unsigned.
    EXPECT_TRUE(client.IsPasswordValid("4000000000"));  // 0xee6b2800
    EXPECT_EQ(device.passcode,
              GetParam() ? std::string("\0\2\xee\x6b\x28\0", 6) : std::string("\0\2\xef\x69\x2b\4", 6));
    std::vector<SharedPtr<FAX_RECIPIENT>> recipients;
    client.GetDeviceFaxAddressBook(recipients);
    // A passcode that was tried serves only that one question; the next one goes out with an empty
    // field.
    EXPECT_EQ(device.passcode, Padded("", 6)) << "forgotten";

    // A status other than 0 means that the passcode is refused, and GetStatus hands it on
    // unchanged.
    device.status = 0x0102;
    EXPECT_FALSE(client.IsPasswordValid("1234"));
    EXPECT_EQ(client.GetStatus(), 0x0102);
}

TEST_P(FaxAddressBook, TellsWhetherAPasscodeIsRequired) {
    KFernhollow client(kDeviceAddress, GetParam());
    // The device is created only below, so this question meets no listener.
    EXPECT_FALSE(client.IsPasswordRequired()) << "nobody answers";
    EXPECT_EQ(client.GetStatus(), 0xff00);
    FaxDevice device(GetParam());
    EXPECT_TRUE(client.IsPasswordRequired());
    device.status = 1;
    EXPECT_TRUE(client.IsPasswordRequired()) << "an answer that can't be read further";
    // MIME allows a boundary of at most 70 characters, and this one has 71 after its dashes. The
    // answer can't be split into parts and counts as none.
    device.delimiter = "--" + std::string(71, 'b');
    EXPECT_FALSE(client.IsPasswordRequired()) << "no message has so long a delimiter";
}

TEST_P(FaxAddressBook, IgnoresAnswersToOtherQuestions) {
    FaxDevice device(GetParam());
    device.AddEntry(1, "name", "1");
    // The answer names a command that wasn't asked. Its entry is ignored, yet the status stays 0
    // and the question isn't repeated.
    device.echoedCommand = 9;
    std::vector<SharedPtr<FAX_RECIPIENT>> recipients;
    EXPECT_EQ(KFernhollow(kDeviceAddress, GetParam()).GetDeviceFaxAddressBook(recipients), 0);
    EXPECT_TRUE(recipients.empty());
    EXPECT_EQ(device.GetNumberOfQuestions(), 1);
}

// Uses the plain network fixture, because the other one would store the secrets.
TEST_F(PrivateNetwork, FaxAddressBooksAreNotAskedWithoutTheirSecrets) {
    FaxDevice const device(false);
    KFernhollow plain(kDeviceAddress, false), encrypted(kDeviceAddress, true);
    EXPECT_FALSE(encrypted.IsPasswordRequired());
    EXPECT_FALSE(plain.IsPasswordValid("1"));
    EXPECT_EQ(plain.GetStatus(), 0xff00);
    // Both questions were given up before anything was sent.
    EXPECT_EQ(device.GetNumberOfQuestions(), 0);
    EXPECT_TRUE(plain.IsPasswordRequired()) << "a question without a secret";

    // Starts with one element to show that the list is emptied even when the address is blank and
    // nobody can be asked.
    std::vector<SharedPtr<FAX_RECIPIENT>> recipients(1);
    EXPECT_EQ(KFernhollow(" ", false).GetDeviceFaxAddressBook(recipients), 0xff00);
    EXPECT_TRUE(recipients.empty());
}

}  // namespace drv

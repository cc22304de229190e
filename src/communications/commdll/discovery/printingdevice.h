// One printer: what is known about it, and the questions that identify it. Searches fill in what they have
// found; whoever holds an object uses it on one thread at a time.
//
// Questions go to the address. They take the community to ask with (blank for the usual one) and may take an
// event that ends them at once; all of them answer false when the printer doesn't say yes.
#pragma once

#include <functional>

#include "base/ckstring.h"
#include "platform/sync.h"

namespace drv {

class WebPorts;

class PrintingDevice {
public:
    enum DiscoveryTypes : std::int32_t {
        kUsb = 0,
        kNetwork = 2,
        kSnmpBroadcast = 3,
        kNetworkSweep = 4,
        kWalkup = 6,
        kNotSet = 8,
    };
    enum PDLs : std::int32_t { kPostScript = 0, kPcl = 1, kPclXl = 2, kAnyPdl = 5 };
    enum ColorTest : std::int32_t { kColor = 0, kNoColor = 1, kNotTested = 2 };

    // Finds out model, names and object identifier, by SNMP or by the device's data service. Where nobody
    // answers that takes two seconds, or up to four if the device has answered by the data service or in
    // version 3 of SNMP before. An address that has failed isn't asked again for ten minutes.
    // ping: only a device that answers a ping is asked, where this computer may send one. readPrivate: asks
    // for the subnet mask too. retryKbds: the data service is asked when SNMP has failed.
    bool GetIdentification(CKString const& newAddress, bool ping, bool readPrivate, bool retryKbds,
                           CKString const& community, platform::Event const* stop = nullptr);
    bool GetIdentification(bool ping, bool readPrivate, bool retryKbds, CKString const& community,
                           platform::Event const* stop = nullptr);
    static void ForgetFailure(CKString const& address);  // then the next question reaches it

    bool IsPrinter(CKString const& community, platform::Event const* stop = nullptr) const;
    bool CanDuplex(CKString const& community, platform::Event const* stop = nullptr) const;
    bool SupportsColorPrinting(CKString const& community, platform::Event const* stop = nullptr);
    bool SupportsPDL(PDLs language, CKString const& community, platform::Event const* stop = nullptr) const;

    static bool IsKelvoDevice(CKString const& sysObjectId);  // whether the maker is ours
    bool IsKelvoDevice() const { return IsKelvoDevice(objectId); }
    bool ConvertHostNameToDNS();  // sees to a host name that can be resolved
    // Whether the user can send jobs to the cloud-print service for the printer.
    static bool IsCloudAuthenticated(void* printerHandle);

    bool operator==(PrintingDevice const& other) const {
        return address == other.address && name == other.name;
    }

    CKString address;  // numeric text; empty for a USB printer
    CKString hostName;
    CKString subnetMask;  // of the network that the printer is in
    CKString name;
    CKString model;
    CKString location;
    CKString contact;
    CKString objectId;     // SNMP's sysObjectID, which names the model
    CKString usbVendorId;  // four hexadecimal digits, as the next
    CKString usbProductId;
    CKString modelAttribute;  // of the wanted model that the printer was found to be
    DiscoveryTypes foundBy = kNotSet;
    ColorTest color = kNotTested;

private:
    bool Identify(bool readPrivate, bool retryKbds, CKString const& community, platform::Event const* stop);
    bool GetBasicInfoViaKBDS(WebPorts& ports, platform::Event const* stop);
    bool GetBasicInfoViaSNMP(bool readPrivate, CKString const& community, platform::Event const* stop,
                             std::function<void()> const& whileSilent);
};

}  // namespace drv

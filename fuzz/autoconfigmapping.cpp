// The file that says what a printer's answers mean.
#include "deviceinterface/autoconfigmapping.h"
#include "communications/commdll/snmp/simpleoid.h"

using namespace drv;

// Reads the input as a mapping for "C20", and holds every record against the same made-up answer.
extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    SimpleOID answer(u"1.3.6.1.4.1.32473.9.2.4");
    answer.type = kSnmpOctetString;
    // The length is given because the text contains a zero byte: 10 characters, the zero and 0xff
    // make 12.
    answer.SetTextFromBytes({"1 Finisher\0\xff", 12});
    for (auto& record : ReadAutoConfigMapping({reinterpret_cast<char const*>(data), size}, "C20")) {
        record.Match(answer);
        record.Match(answer);
        AutoConfigInfo::GetVariable(record.identifier);
    }
    return 0;
}

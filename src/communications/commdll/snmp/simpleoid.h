// What an SNMP exchange carries: object identifiers with their values, alone or in a list. They belong to
// the caller, who hands them in and finds the answers in the same place.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace drv {

enum SNMP_VERSION_SUPPORTED : std::int32_t {
    SNMP_V1 = 0,
    SNMP_V3_SHA = 1,
    SNMP_V3_MD5 = 2,
    SNMP_VERSION_UNKNOWN = 3,
};

// The ASN.1 tag of a value.
enum SnmpType : std::int32_t {
    kSnmpUnanswered = 0,
    kSnmpInteger = 2,
    kSnmpOctetString = 4,
    kSnmpNull = 5,
    kSnmpObjectIdentifier = 6,
    kSnmpCounter32 = 0x41,
    kSnmpGauge32 = 0x42,
    kSnmpTimeTicks = 0x43,
};

// Copies what fits into a buffer of `capacity` units, with a final zero. The number of units copied.
std::size_t CopyText(std::u16string_view text, char16_t* out, std::size_t capacity) noexcept;

struct SimpleOID {
    static constexpr int kIdentifierUnits = 512;
    static constexpr int kTextUnits = 256;

    SimpleOID() = default;
    explicit SimpleOID(std::u16string_view identifier) { SetIdentifier(identifier); }

    // Texts that don't fit are cut. Both end with a zero.
    void SetIdentifier(std::u16string_view dotted) noexcept;
    void SetText(std::u16string_view value) noexcept;
    // The bytes that a device sent: a text, or data that is kept byte by byte. Sets the length too.
    void SetTextFromBytes(std::string_view bytes);
    std::string GetTextAsBytes() const;  // the way back, as many units as the length says

    char16_t identifier[kIdentifierUnits] = {};  // "1.3.6.1.2.1.1.2.0"; after a GETNEXT the one returned
    char16_t text[kTextUnits] = {};              // of an OCTET STRING or OBJECT IDENTIFIER
    std::int32_t type = kSnmpUnanswered;
    std::int32_t number = 0;  // of all other types; unsigned ones keep their 32 bits
    std::int32_t length = 0;  // units in the text; to set an INTEGER, its width in bytes
};
static_assert(sizeof(SimpleOID) == 1548, "hosts hold arrays of these records");

// Below 0, 0 or above 0, comparing number by number, as a device orders its objects.
int CompareIdentifiers(std::u16string_view left, std::u16string_view right) noexcept;
bool IsBelow(std::u16string_view root, std::u16string_view identifier) noexcept;

// A caller's own records.
struct MultiSimpleObject {
    SimpleOID* objects;
    std::uint32_t count;
};

// A caller's identifiers, with the places for their values.
struct OIDMultiValuePair {
    struct Entry {
        std::uint32_t textCapacity;  // in units, with the final zero
        char16_t const* identifier;
        char16_t* text;        // null when only the number is wanted
        std::int32_t* number;  // null when the text is wanted
    };

    Entry* entries;
    std::uint32_t count;
};

// Items in the order of adding.
class CSimpleOIDList {
public:
    // ownsCopies: the list keeps copies of the items that it is given. Else they stay the caller's.
    explicit CSimpleOIDList(bool ownsCopies = true) : ownsCopies_(ownsCopies) {}
    explicit CSimpleOIDList(SimpleOID& item) : CSimpleOIDList(MultiSimpleObject{&item, 1}) {}
    explicit CSimpleOIDList(MultiSimpleObject const& objects);  // these stay the caller's too
    explicit CSimpleOIDList(OIDMultiValuePair const& pairs);    // new items

    std::uint32_t GetSize() const noexcept { return static_cast<std::uint32_t>(items_.size()); }
    SimpleOID* GetItem(std::uint32_t index) const { return items_[index].item; }
    SimpleOID* operator[](std::uint32_t index) const { return GetItem(index); }

    SimpleOID* AddOID(std::u16string_view identifier);  // a new item, which the list owns
    void AddItem(SimpleOID* item) { InsertItem(item, GetSize()); }
    std::uint32_t InsertItem(SimpleOID* item, std::uint32_t index);
    std::uint32_t RemoveItem(std::uint32_t index);  // kNoItem when there is none
    void RemoveAll() noexcept { items_.clear(); }

    static constexpr std::uint32_t kNoItem = 0xffffffff;

private:
    struct Entry {
        SimpleOID* item;
        std::unique_ptr<SimpleOID> owned;  // the same item when the list has made it
    };

    std::vector<Entry> items_;
    bool ownsCopies_;
};

}  // namespace drv

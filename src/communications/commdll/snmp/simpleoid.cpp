#include "communications/commdll/snmp/simpleoid.h"

#include <algorithm>

#include "communications/commdll/devicetext.h"

namespace drv {

namespace {

// OCTET STRINGs that are never text: the address of a device's first network card, and the bits that say what
// is wrong with a printer.
constexpr std::u16string_view kData[] = {u"1.3.6.1.2.1.2.2.1.6.1", u"1.3.6.1.2.1.25.3.5.1.2.1"};

std::uint32_t TakeNumber(std::u16string_view& dotted) noexcept {
    std::uint32_t number = 0;
    std::size_t at = 0;
    for (; at < dotted.size() && dotted[at] != u'.'; ++at) number = number * 10 + (dotted[at] - u'0');
    dotted.remove_prefix(std::min(at + 1, dotted.size()));
    return number;
}

}  // namespace

std::size_t CopyText(std::u16string_view text, char16_t* out, std::size_t capacity) noexcept {
    if (capacity == 0) return 0;
    std::size_t const units = std::min(text.size(), capacity - 1);
    std::copy_n(text.data(), units, out);
    out[units] = 0;
    return units;
}

void SimpleOID::SetIdentifier(std::u16string_view dotted) noexcept {
    CopyText(dotted, identifier, kIdentifierUnits);
}

void SimpleOID::SetText(std::u16string_view value) noexcept {
    length = static_cast<std::int32_t>(CopyText(value, text, kTextUnits));
}

void SimpleOID::SetTextFromBytes(std::string_view bytes) {
    auto const isPlain = [](unsigned char byte) { return byte != 0 && byte < 0x80; };
    std::string_view const open = bytes.substr(0, bytes.size() - bytes.ends_with('\0'));
    if (!std::all_of(open.begin(), open.end(), isPlain) && open.find('\0') == open.npos &&
        std::ranges::find(kData, std::u16string_view(identifier)) == std::end(kData)) {
        CKString const decoded = TextFromDevice(open);
        // Data may end with a zero, too, but it isn't UTF-8, which has fewer letters than bytes.
        bool const isUtf8 = decoded.View().size() < open.size();
        if (isUtf8 || open.size() == bytes.size()) return SetText(decoded.View());
    }
    length = std::min<std::int32_t>(static_cast<std::int32_t>(bytes.size()), kTextUnits - 1);
    std::copy_n(reinterpret_cast<unsigned char const*>(bytes.data()), length, text);
    text[length] = 0;
}

std::string SimpleOID::GetTextAsBytes() const {
    std::u16string_view const zeroEnded = text;
    if (length < 0) return CKString(zeroEnded).ToUtf8();
    std::u16string_view const units(text, std::min(length, kTextUnits - 1));
    if (units.size() > zeroEnded.size()) return {units.begin(), units.end()};
    return CKString(units).ToUtf8();
}

int CompareIdentifiers(std::u16string_view left, std::u16string_view right) noexcept {
    while (!left.empty() && !right.empty()) {
        std::uint32_t const leftNumber = TakeNumber(left), rightNumber = TakeNumber(right);
        if (leftNumber != rightNumber) return leftNumber < rightNumber ? -1 : 1;
    }
    return static_cast<int>(!left.empty()) - static_cast<int>(!right.empty());
}

bool IsBelow(std::u16string_view root, std::u16string_view identifier) noexcept {
    return identifier.starts_with(root) && identifier.substr(root.size()).starts_with(u'.');
}

CSimpleOIDList::CSimpleOIDList(MultiSimpleObject const& objects) : ownsCopies_(false) {
    for (std::uint32_t i = 0; i < objects.count; ++i) AddItem(&objects.objects[i]);
}

CSimpleOIDList::CSimpleOIDList(OIDMultiValuePair const& pairs) : ownsCopies_(true) {
    for (std::uint32_t i = 0; i < pairs.count; ++i) AddOID(pairs.entries[i].identifier);
}

SimpleOID* CSimpleOIDList::AddOID(std::u16string_view identifier) {
    auto item = std::make_unique<SimpleOID>(identifier);
    items_.push_back({item.get(), std::move(item)});
    return items_.back().item;
}

std::uint32_t CSimpleOIDList::InsertItem(SimpleOID* item, std::uint32_t index) {
    Entry entry{item, ownsCopies_ ? std::make_unique<SimpleOID>(*item) : nullptr};
    if (entry.owned) entry.item = entry.owned.get();
    items_.insert(items_.begin() + index, std::move(entry));
    return index;
}

std::uint32_t CSimpleOIDList::RemoveItem(std::uint32_t index) {
    if (index >= GetSize()) return kNoItem;
    items_.erase(items_.begin() + index);
    return index;
}

}  // namespace drv

// An attribute is its size, its identifier and its value. These two begin with a byte for their kind. Numbers
// begin with the lowest byte; texts, bytes and lists with their size.
#include "base/attributebytes.h"

#include <algorithm>
#include <bit>
#include <concepts>
#include <cstring>
#include <utility>

namespace drv {

namespace {

// Added to the index in the variant to give the kind. Moving an alternative or putting one in
// between would change the meaning of stored states; new ones can only go at the end.
constexpr std::size_t kFirstKind = 2;
// Kinds of values end at 12, so this bit is free. An integer value has index 1 and so kind 3: it
// is stored as 0x83 when specified, else as 0x03.
constexpr std::uint8_t kIsSpecified = 0x80;  // beside the kind of a value

// Numbers are copied as they lie in memory, which gives the lowest byte first only on such a
// machine.
static_assert(std::endian::native == std::endian::little);

// The parts of what has several, for a writer or a reader.
// clang-format off
void PassParts(auto& coder, AttributeBytesFeatureId& id)                { coder(id.feature); }
void PassParts(auto& coder, AttributeBytesNewFeatureId& id)             { coder(id.feature); }
void PassParts(auto& coder, AttributeBytesValueId& id)                  { coder(id.value); }
void PassParts(auto& coder, AttributeBytesNewValueId& id)               { coder(id.value); }
void PassParts(auto& coder, AttributeBytesListOfValuesItemId& id)       { coder(id.index); }
// The order of the arguments is the order of the bytes. Writer and Reader share these functions,
// so the two can't drift apart, but a change here makes stored states unreadable.
void PassParts(auto& coder, AttributeBytesCapabilityId& id)             { coder(id.feature, id.type); }
void PassParts(auto& coder, AttributeBytesNewCapabilityId& id)          { coder(id.feature, id.type); }
void PassParts(auto& coder, AttributeBytesOptionValue& value)           { coder(value.id); }
void PassParts(auto& coder, AttributeBytesRangeValue& value)            { coder(value.lower, value.upper); }
void PassParts(auto& coder, AttributeBytesRangeOfDimensionValue& value) { coder(value.lower, value.upper); }
void PassParts(auto& coder, AttributeBytesResolutionValue& value)       { coder(value.crossFeed, value.feed, value.units); }
void PassParts(auto& coder, AttributeBytesListValue& value)             { coder(value.isListOfAttributes, value.members); }
// clang-format on

// Any changed bit changes it.
std::uint64_t ComputeChecksum(std::vector<std::uint8_t> const& bytes) {
    // The size goes in because the last word is filled up with zeros: otherwise the bytes 1 and 1,
    // 0 would have the same sum.
    std::uint64_t sum = ~bytes.size();  // not 0 when there are none
    for (std::size_t at = 0; at < bytes.size(); at += sizeof sum) {
        std::uint64_t word = 0;
        std::memcpy(&word, &bytes[at], std::min(sizeof word, bytes.size() - at));
        // Multiplying by an odd number can be undone modulo 2^64, and so can the shift below. Two
        // sums that differ after one word therefore still differ after equal words that follow.
        sum = (sum ^ word) * 0x9ddfea08eb382d69;
        sum ^= sum >> 32;
    }
    return sum;
}

// An empty one that can take so many bytes without growing.
ByteBuffer MakeBuffer(std::size_t size) {
    ByteBuffer buffer;
    // Relies on clear keeping the storage that resize has taken.
    buffer.resize(size);
    buffer.clear();
    return buffer;
}

}  // namespace

// Appends the encoding to a vector that belongs to the caller. Compound types come in through
// PassParts, which calls back with their parts, so nested identifiers, values and lists are
// written by the same overloads.
class AttributeBytesRawList::Writer {
public:
    explicit Writer(std::vector<std::uint8_t>& bytes) noexcept : bytes_(bytes) {}

    void operator()(auto&... parts) { (Write(parts), ...); }

    template <class... Kinds>
    void Write(std::variant<Kinds...>& any, std::uint8_t flags = 0) {
        // The kind goes first, since Reader must know it before it can make the content.
        Write(static_cast<std::uint8_t>((any.index() + kFirstKind) | flags));
        std::visit([&](auto& content) { Write(content); }, any);
    }
    void Write(std::integral auto number) { WriteBytes(&number, sizeof number); }

private:
    // The size counts bytes, not units: a text of two units is stored with size 4.
    void Write(CKString const& text) { WriteSized(text.c_str(), text.View().size() * sizeof(char16_t)); }
    void Write(ByteBuffer const& bytes) { WriteSized(bytes.getLpbyte(), bytes.size()); }
    // Goes in without a checksum of its own, as that of the outermost list covers these bytes too.
    void Write(AttributeBytesRawList const& list) { WriteSized(list.bytes_.data(), list.bytes_.size()); }
    // The count has to be 64 bits wide, as Reader takes eight bytes for it.
    void Write(Dimension const& length) { Write(length.GetCount()); }
    void Write(UtcTime const& time) { Write(time.GetAsIso8601String()); }  // which names the writer's zone
    // The return type rules this overload out for types that have no PassParts.
    template <class Compound>
    auto Write(Compound& compound) -> decltype(PassParts(*this, compound)) {
        PassParts(*this, compound);
    }
    void WriteSized(void const* from, std::size_t size) {
        Write(static_cast<std::uint32_t>(size));
        WriteBytes(from, size);
    }
    void WriteBytes(void const* from, std::size_t size) {
        auto const* const first = static_cast<std::uint8_t const*>(from);
        bytes_.insert(bytes_.end(), first, first + size);
    }

    std::vector<std::uint8_t>& bytes_;
};

// Stops where bytes are missing or make no sense. The parts that follow stay as they are.
class AttributeBytesRawList::Reader {
public:
    Reader(std::uint8_t const* bytes, std::size_t size) noexcept : next_(bytes), end_(bytes + size) {}

    bool HasFailed() const noexcept { return hasFailed_; }

    void operator()(auto&... parts) { (Read(parts), ...); }

    template <class... Kinds>
    void Read(std::variant<Kinds...>& any) {
        // Stays 0 when no byte is left. That is no known kind, so ReadKind fails as well.
        std::uint8_t kind = 0;
        Read(kind);
        ReadKind(kind, any, std::index_sequence_for<Kinds...>());
    }
    // Tries the alternatives in order until one has this kind, makes it anew in the variant and
    // reads its content. For a value, kind 4 is index 2, a text. With an unknown kind the variant
    // keeps what it had. Callers must have taken off kIsSpecified.
    template <class... Kinds, std::size_t... kIndex>
    void ReadKind(std::size_t kind, std::variant<Kinds...>& any, std::index_sequence<kIndex...>) {
        bool const isKnown =
            ((kind == kFirstKind + kIndex && (Read(any.template emplace<kIndex>()), true)) || ...);
        hasFailed_ |= !isKnown;
    }
    template <std::integral Number>
    void Read(Number& number) {
        // Without enough bytes the number keeps its value, which is why callers set theirs to 0
        // first.
        if (auto const* const bytes = Take(sizeof number)) std::memcpy(&number, bytes, sizeof number);
    }
    // Gives a view into the bytes being read, not a copy, so it holds only as long as they do. On
    // failure it is empty.
    std::string_view TakeSized() {
        std::uint32_t size = 0;
        Read(size);
        auto const* const bytes = Take(size);
        return {reinterpret_cast<char const*>(bytes), bytes ? size : 0};
    }

private:
    void Read(bool& flag) {
        // Read as a number first: a bool must not be given a byte other than 0 or 1.
        std::uint8_t byte = 0;
        Read(byte);
        flag = byte != 0;
    }
    void Read(CKString& text) {
        std::string_view const bytes = TakeSized();
        // An odd byte at the end is dropped: 5 bytes give 2 units.
        std::u16string units(bytes.size() / sizeof(char16_t), u'\0');
        if (!units.empty()) std::memcpy(units.data(), bytes.data(), units.size() * sizeof(char16_t));
        text = CKString(std::move(units));
    }
    // Appends, so the buffer must be empty. It is, as ReadKind has just made it.
    void Read(ByteBuffer& bytes) { bytes.append(TakeSized()); }
    void Read(AttributeBytesRawList& list) {
        std::string_view const bytes = TakeSized();
        // Only the bytes are taken over. Attributes inside are decoded when this inner list is
        // read itself.
        list.bytes_.assign(bytes.begin(), bytes.end());
    }
    void Read(Dimension& length) {
        std::int64_t count = 0;
        Read(count);
        length = Dimension::FromCount(count);
    }
    void Read(UtcTime& time) {
        CKString text;
        Read(text);
        hasFailed_ |= !time.SetWithIso8601String(text);
    }
    template <class Compound>
    auto Read(Compound& compound) -> decltype(PassParts(*this, compound)) {
        PassParts(*this, compound);
    }
    // After the first failure nothing more is handed out, so it is enough to ask HasFailed once at
    // the end. The size is compared with what is left, as a pointer moved by a damaged size could
    // lie beyond the end.
    std::uint8_t const* Take(std::size_t size) noexcept {
        hasFailed_ |= size > static_cast<std::size_t>(end_ - next_);
        return hasFailed_ ? nullptr : std::exchange(next_, next_ + size);
    }

    std::uint8_t const* next_;
    std::uint8_t const* const end_;
    bool hasFailed_ = false;
};

// A state is a checksum of 8 bytes and then the attributes. No bytes at all stand for an empty
// list. From 1 to 7 bytes leave the checksum at 0, which is not the sum of an empty list, so they
// count as damage. Damaged bytes are kept, for Read to get from them what it can.
AttributeBytesRawList::AttributeBytesRawList(ByteBuffer const& state) {
    std::uint64_t checksum = 0;
    if (state.size() >= sizeof checksum) {
        std::memcpy(&checksum, state.getLpbyte(), sizeof checksum);
        bytes_.assign(state.getLpbyte() + sizeof checksum, state.getLpbyte() + state.size());
    }
    isDamaged_ = !state.empty() && checksum != ComputeChecksum(bytes_);
}

ByteBuffer AttributeBytesRawList::GetAttributeBytesRawListState() const {
    // A list that is empty because of damage still gets a checksum, or the damage would be
    // forgotten.
    return IsEmpty() && !isDamaged_ ? ByteBuffer() : GetWithChecksum();
}

ByteBuffer AttributeBytesRawList::GetWithChecksum() const {
    ByteBuffer state = MakeBuffer(sizeof(std::uint64_t) + bytes_.size());
    // For a damaged list this flips the lowest bit, so the checksum doesn't fit when the state is
    // read again.
    std::uint64_t const checksum = ComputeChecksum(bytes_) ^ isDamaged_;  // it stays damaged
    state.append(&checksum, sizeof checksum);
    state.append(bytes_.data(), bytes_.size());
    return state;
}

// Writes 0 as the size and puts in the real one at the end, when it is known. The size doesn't
// count its own four bytes: a feature's number with an integer value takes 1 + 4 + 1 + 4 = 10, and
// 14 with the size.
void AttributeBytesRawList::AddAttributeBytes(AttributeBytes attribute) {
    std::size_t const start = bytes_.size();
    Writer writer(bytes_);
    std::uint32_t size = 0;
    writer.Write(size);  // its place
    writer.Write(attribute.id);
    writer.Write(attribute.value, attribute.isSpecified ? kIsSpecified : 0);
    size = static_cast<std::uint32_t>(bytes_.size() - start - sizeof size);
    // Found again by its offset, since the vector may have moved while it grew.
    std::memcpy(&bytes_[start], &size, sizeof size);
}

// Gives a reader that ends where this attribute ends, so a damaged one can't run into its
// neighbour. With size 10 at position 0, the next position is 14. A size that goes beyond the list
// moves the position to the end, and the reader given back has no bytes.
AttributeBytesRawList::Reader AttributeBytesRawList::Next(std::size_t& position) const {
    Reader list(bytes_.data() + position, bytes_.size() - position);
    std::string_view const attribute = list.TakeSized();
    position = list.HasFailed() ? bytes_.size() : position + sizeof(std::uint32_t) + attribute.size();
    return {reinterpret_cast<std::uint8_t const*>(attribute.data()), attribute.size()};
}

// Next has already moved the position on when decoding begins, so an attribute that can't be read
// is skipped by its size. After false, `attribute` may hold parts of one that was skipped.
bool AttributeBytesRawList::Read(std::size_t& position, AttributeBytes& attribute) const {
    while (position < bytes_.size()) {
        Reader reader = Next(position);
        std::uint8_t kind = 0;
        reader.Read(attribute.id);
        reader.Read(kind);
        reader.ReadKind(kind & ~kIsSpecified, attribute.value,
                        std::make_index_sequence<std::variant_size_v<AttributeBytesValue>>());
        attribute.isSpecified = kind & kIsSpecified;
        if (!reader.HasFailed()) return true;
    }
    return false;
}

// Decodes only the identifiers and notes where each attribute begins; Find decodes the value when
// it is asked for. A later position overwrites an earlier one with the same number.
AttributeBytesIndexedList::AttributeBytesIndexedList(AttributeBytesRawList const& list) : list_(list) {
    constexpr std::int32_t kEnd = 0x10000;  // features have smaller numbers
    for (std::size_t position = 0, next = 0; position < list.bytes_.size(); position = next) {
        AttributeBytesId id;
        AttributeBytesRawList::Reader attribute = list.Next(next);
        attribute.Read(id);
        if (attribute.HasFailed()) continue;
        auto const* const known = std::get_if<AttributeBytesFeatureId>(&id);
        // The limit also keeps a damaged number from making the table huge.
        if (!known || known->feature < 0 || known->feature >= kEnd) continue;
        auto const feature = static_cast<std::size_t>(known->feature);
        if (feature >= positions_.size()) positions_.resize(feature + 1, kNone);
        positions_[feature] = position;
    }
}

bool AttributeBytesIndexedList::Find(AttributeBytesFeatureId id, AttributeBytes& attribute) const {
    // A negative number becomes a very large one here and so fails the check of the size.
    auto const feature = static_cast<std::size_t>(id.feature);
    if (feature >= positions_.size() || positions_[feature] == kNone) return false;
    // A copy, because Read moves it on.
    std::size_t position = positions_[feature];
    if (!list_.Read(position, attribute)) return false;
    auto const* const found = std::get_if<AttributeBytesFeatureId>(&attribute.id);
    return found && found->feature == id.feature;  // else it can't be read, and this is the next one
}

namespace {

// What stands before each list of a state. No checksum covers a list's number, so it is there twice. Where
// something is damaged, the next list is found by this.
struct ListHeader {
    std::uint32_t mark = 0x5453494c;  // "LIST"
    std::int32_t number = 0;
    // Follows from the number, also where only that is given: 5 has the complement -6.
    std::int32_t complement = ~number;

    // The position must not be beyond the state's size, or the subtraction would wrap around. The
    // header's own fields are overwritten even when the answer is false.
    bool ReadFrom(ByteBuffer const& state, std::size_t position) noexcept {
        if (state.size() - position < sizeof *this) return false;
        std::memcpy(this, state.getLpbyte() + position, sizeof *this);
        return mark == ListHeader().mark && complement == ~number;
    }
};

}  // namespace

// Without headers: each number stands in a buffer of its own.
void AttributeBytesNameSpaces::ReadOldState(ByteBuffer const& state) {
    std::size_t position = 0;
    for (ByteBuffer id, list; id.initializeFromByteStream(state, position) &&
                              list.initializeFromByteStream(state, position) && !list.empty();) {
        SetNameSpaceAttributes(id.getAsIntValue(), AttributeBytesRawList(list));
        // The list just set is the last one, as SetNameSpaceAttributes puts it at the end.
        if (nameSpaces_.back().second.IsDamaged()) isDamaged_ = true;
    }
    if (position < state.size()) isDamaged_ = true;
}

// Goes from header to header and takes each list by its stored length. If that fails, the list is
// taken to reach up to the next header, so one damaged list doesn't cost those behind it.
AttributeBytesNameSpaces::AttributeBytesNameSpaces(ByteBuffer const& state) {
    std::size_t end = 0;
    ByteBuffer id;
    // An old state begins with the length 4 of its first number. In a newer one the mark stands in
    // these bytes, and read as part of a length it is far larger.
    if (id.initializeFromByteStream(state, end) && id.size() == sizeof(std::int32_t)) {
        ReadOldState(state);
        return;
    }
    ListHeader header;
    // Gives the next position with a valid header, which is then in `header`, or the state's size
    // when there is none.
    auto const findHeader = [&](std::size_t position) {
        for (; position < state.size() && !header.ReadFrom(state, position); ++position)
            if (state.getLpbyte()[position] != 0) isDamaged_ = true;  // zeros may follow the last one
        return position;
    };
    std::size_t read = 0;  // up to here: damaged lengths must not have it read over and over
    for (std::size_t position = findHeader(0); position < state.size(); position = findHeader(position)) {
        // Kept here because the search for the next header overwrites this one.
        std::int32_t const number = header.number;
        std::size_t const start = position += sizeof header;
        ByteBuffer bytes;
        if (start >= read && bytes.initializeFromByteStream(state, position)) read = position;
        if (bytes.empty() || AttributeBytesRawList(bytes).IsDamaged()) {
            // Perhaps it is the length that is damaged. The list ends where the next one begins.
            isDamaged_ = true;
            position = findHeader(start);
            // Leaves out the 8 bytes of the length. If only these were damaged, what follows is
            // the checksum and the whole list, which then passes as undamaged; the state as a
            // whole still counts as damaged.
            std::size_t const first = std::min(start + sizeof(std::uint64_t), position);
            bytes = ByteBuffer(state.getLpbyte() + first, position - first);
            // No bytes would pass for an undamaged empty list. One byte is too short for a
            // checksum, so the list is marked as damaged.
            if (bytes.empty()) bytes.resize(1);
        }
        SetNameSpaceAttributes(number, AttributeBytesRawList(bytes));
    }
}

ByteBuffer AttributeBytesNameSpaces::GetAttributeBytesNameSpacesState() const {
    // A header of 12 bytes, the length and the checksum: 28 in all, so a list of 14 bytes takes
    // 42.
    constexpr std::size_t kBesideList = sizeof(ListHeader) + 2 * sizeof(std::uint64_t);
    std::size_t size = 0;
    for (auto const& [id, list] : nameSpaces_) size += kBesideList + list.bytes_.size();
    ByteBuffer state = MakeBuffer(size);
    for (auto const& [id, list] : nameSpaces_) {
        ListHeader const header{.number = id};
        state.append(&header, sizeof header);
        // With the checksum even for an empty list, since the constructor takes a list without
        // bytes for damage.
        list.GetWithChecksum().persistToByteStream(state);
    }
    return state;
}

// The pointer holds only until a list is set.
AttributeBytesRawList const* AttributeBytesNameSpaces::Find(std::int32_t id) const noexcept {
    for (auto const& nameSpace : nameSpaces_)
        if (nameSpace.first == id) return &nameSpace.second;
    return nullptr;
}

AttributeBytesRawList AttributeBytesNameSpaces::GetNameSpaceAttributes(std::int32_t id) const {
    auto const* const found = Find(id);
    return found ? *found : AttributeBytesRawList();
}

// A list that is replaced moves to the end of the order. ReadOldState relies on this.
void AttributeBytesNameSpaces::SetNameSpaceAttributes(std::int32_t id, AttributeBytesRawList attributes) {
    std::erase_if(nameSpaces_, [&](auto const& nameSpace) { return nameSpace.first == id; });
    nameSpaces_.emplace_back(id, std::move(attributes));
}

}  // namespace drv

/*
 * Stores attribute lists as bytes, reads them back and compares them as one line of text, so that
 * a single string comparison covers identifiers, values, order and the specified mark. MakeList
 * builds the sample, Describe runs a Describer over a list, and kText is what the sample must
 * give; a change to one of the three needs the others changed too. The tests then cut, lengthen
 * and flip the stored bytes and expect a list to come back whole, to be marked as damaged, or to
 * be gone. The index and the name spaces are tried on the same sample.
 */
#include "base/attributebytes.h"

#include <gtest/gtest.h>

namespace drv {

namespace {

// Writes a list down: "f43=2? " is feature 43 with an integer that isn't specified.
struct Describer {
    // Only a reference: the stream must outlive the describer, as it does in Describe.
    std::ostream& out;

    // Calls the overload that fits each part, from left to right, since a fold over the comma
    // keeps that order. Overloads call Pass again for their own parts, so nested identifiers and
    // lists come out in place.
    void Pass(auto const&... parts) const { ((*this)(parts), ...); }
    void operator()(char const* text) const { out << text; }
    // The identifier is a variant, and so is an attribute's value below; the describer is itself
    // the visitor, so a new alternative in either needs an overload here.
    void operator()(AttributeBytesId const& id) const { std::visit(*this, id); }
    void operator()(AttributeBytesFeatureId const& id) const { Pass("f", id.feature); }
    void operator()(AttributeBytesNewFeatureId const& id) const { Pass("f", id.feature); }
    void operator()(AttributeBytesValueId const& id) const { Pass("v", id.value); }
    void operator()(AttributeBytesNewValueId const& id) const { Pass("v", id.value); }
    void operator()(AttributeBytesListOfValuesItemId const& id) const { out << "#" << id.index; }
    void operator()(AttributeBytesCapabilityId const& id) const { Pass("c", id.feature, ":", id.type); }
    void operator()(AttributeBytesNewCapabilityId const& id) const { Pass("c", id.feature, ":", id.type); }

    void operator()(AttributeBytesOptionValue const& value) const { (*this)(value.id); }
    void operator()(std::int32_t value) const { out << value; }
    void operator()(CKString const& value) const { out << value.ToUtf8(); }
    void operator()(bool value) const { out << (value ? "true" : "false"); }
    void operator()(AttributeBytesRangeValue const& value) const { Pass(value.lower, "..", value.upper); }
    void operator()(AttributeBytesRangeOfDimensionValue const& value) const {
        Pass(value.lower, "..", value.upper);
    }
    // Goes straight to the stream, as a count may need more than the 32 bits of the integer
    // overload: the sample has 1099511627776.
    void operator()(Dimension const& value) const { out << value.GetCount(); }
    void operator()(AttributeBytesResolutionValue const& value) const {
        Pass(value.crossFeed, "x", value.feed, "/", value.units);
    }
    void operator()(ByteBuffer const& value) const {
        Pass(ByteBuffer::ConvertByteBufferToHexBinaryString(value));
    }
    void operator()(AttributeBytesListValue const& value) const {
        Pass(value.isListOfAttributes ? "{" : "[", value.members, "]");
    }
    void operator()(UtcTime const& value) const { Pass(value.GetAsIso8601String()); }
    // Read moves the position on and returns false when it can give no further attribute, at the
    // end or at damage. A damaged list thus yields the text of the attributes before the damage.
    // Lists within values come back here through the overload for list values.
    void operator()(AttributeBytesRawList const& list) const {
        std::size_t position = 0;
        for (AttributeBytes attribute; list.Read(position, attribute);) {
            Pass(attribute.id, "=");
            std::visit(*this, attribute.value);
            // The blank ends an attribute, so a text that was cut between two attributes is still
            // an exact beginning of the full one.
            Pass(attribute.isSpecified ? " " : "? ");
        }
    }
};

std::string Describe(AttributeBytesRawList const& list) {
    std::ostringstream text;
    Describer{text}(list);
    return text.str();
}

// One of each kind of identifier and of value.
AttributeBytesRawList MakeList() {
    UtcTime time;
    time.SetWithIso8601String("2016-07-28T09:30:00+02:00");
    AttributeBytesRawList members, list;
    members.AddAttributeBytes({AttributeBytesListOfValuesItemId{7}, 1});
    // Feature 43 comes twice, here unspecified and at the end with a time. The index test needs
    // both: it must pass over this one and find the other.
    list.AddAttributeBytes({AttributeBytesFeatureId{43}, 2, false});
    list.AddAttributeBytes({AttributeBytesNewFeatureId{"own"}, CKString("text")});
    list.AddAttributeBytes({AttributeBytesValueId{5001}, true});
    list.AddAttributeBytes({AttributeBytesNewValueId{"blue"}, AttributeBytesRangeValue{-1, 1}});
    list.AddAttributeBytes({AttributeBytesCapabilityId{175, 24005}, AttributeBytesListValue{false, members}});
    list.AddAttributeBytes({AttributeBytesNewCapabilityId{"own", 24004},
                            AttributeBytesOptionValue{AttributeBytesValueId{6430}}});
    list.AddAttributeBytes(
        {AttributeBytesFeatureId{1},
         AttributeBytesRangeOfDimensionValue{Dimension::FromCount(-1), Dimension::FromCount(2)}});
    // 2 to the power of 40 shows that a dimension isn't cut to 32 bits on its way through the
    // store.
    list.AddAttributeBytes({AttributeBytesFeatureId{2}, Dimension::FromCount(std::int64_t{1} << 40)});
    list.AddAttributeBytes({AttributeBytesFeatureId{3}, AttributeBytesResolutionValue{600, 1200, 3}});
    // The size is given because the first byte is zero, where a plain C string would end.
    list.AddAttributeBytes({AttributeBytesFeatureId{4}, ByteBuffer("\0\xff", 2)});
    list.AddAttributeBytes({AttributeBytesFeatureId{43}, time});
    return list;
}

// The text of MakeList, attribute by attribute, with the blank after the last one as well.
constexpr char const* kText =
    "f43=2? fown=text v5001=true vblue=-1..1 c175:24005=[#7=1 ] cown:24004=v6430 f1=-1..2 "
    "f2=1099511627776 f3=600x1200/3 f4=00FF f43=2016-07-28T09:30:00+02:00 ";

}  // namespace

TEST(AttributeBytes, ComeBackFromAStoreInTheirOrder) {
    AttributeBytesRawList const stored(MakeList().GetAttributeBytesRawListState());
    EXPECT_EQ(Describe(stored), kText);
    EXPECT_FALSE(stored.IsDamaged());
    // An empty list is stored as no bytes at all, and no bytes are read as an empty list that
    // isn't damaged. This is why the cuts in the next test begin at size 1.
    EXPECT_TRUE(AttributeBytesRawList().GetAttributeBytesRawListState().empty());
    EXPECT_FALSE(AttributeBytesRawList(ByteBuffer()).IsDamaged());
}

TEST(AttributeBytes, ADamagedListTellsAndGivesWhatIsWhole) {
    ByteBuffer const state = MakeList().GetAttributeBytesRawListState();
    for (std::size_t size = 1; size < state.size(); ++size) {
        AttributeBytesRawList const cut(ByteBuffer(state.getLpbyte(), size));
        EXPECT_TRUE(cut.IsDamaged()) << size;
        // Found at 0 means that the text is a beginning of the full one, possibly an empty one. A
        // value read only in part would give other text and fail.
        EXPECT_EQ(std::string(kText).find(Describe(cut)), 0u) << size;
    }
    for (std::size_t at = 0; at < state.size(); ++at) {
        ByteBuffer changed = state;
        // Flips one bit in a fresh copy, so that exactly one byte is wrong in each turn. Each byte
        // of the state has its turn, and each such change must be noticed.
        changed.getLpbyte()[at] ^= 0x40;
        AttributeBytesRawList const list(changed);
        EXPECT_TRUE(list.IsDamaged()) << at;
        // The text isn't compared, as the flipped bit may have changed a value. Reading just has
        // to come to an end, even where a length is wrong.
        Describe(list);
    }
}

TEST(AttributeBytes, AnIndexFindsTheSpecifiedValuesOfFeatures) {
    AttributeBytesRawList list = MakeList();
    AttributeBytesIndexedList const index(list);
    EXPECT_EQ(index.GetValue<AttributeBytesResolutionValue>({3})->feed, 1200);
    EXPECT_TRUE(index.GetValue<AttributeBytesDateTimeValue>({43})) << "the last one";
    EXPECT_FALSE(index.GetValue<AttributeBytesIntegerValue>({3})) << "of another kind";
    // 175 is in the list, but only as the feature of a capability, which doesn't count as a value
    // of the feature. The others aren't there at all, and numbers below zero or as large as 70000
    // must be harmless to ask for.
    for (std::int32_t const missing : {-1, 0, 175, 70000})
        EXPECT_FALSE(index.GetValue<AttributeBytesIntegerValue>({missing})) << missing;
    // An index must also be built without trouble over a negative feature.
    list.AddAttributeBytes({AttributeBytesFeatureId{-5}, 1});
    list.AddAttributeBytes({AttributeBytesFeatureId{6}, 1, false});
    EXPECT_FALSE(AttributeBytesIndexedList(list).GetValue<AttributeBytesIntegerValue>({6})) << "unspecified";
}

TEST(AttributeBytes, AnIndexPassesOverIdentifiersOfUnknownKinds) {
    // The stored form that this test relies on: 8 bytes in front, then 14 for each of these
    // attributes, of which the first 4 come before the kind of the identifier.
    constexpr std::size_t kChecksum = 8, kAttribute = 14, kSize = 4;
    AttributeBytesRawList list;
    for (int const feature : {6, 7}) list.AddAttributeBytes({AttributeBytesFeatureId{feature}, 1});
    ByteBuffer state = list.GetAttributeBytesRawListState();
    ASSERT_EQ(state.size(), kChecksum + 2 * kAttribute);
    // Byte 8 + 14 + 4 = 26 is the kind in the second attribute, that of feature 7. The bytes in
    // front aren't adapted, yet feature 6, which comes earlier, must still be found.
    state.getLpbyte()[kChecksum + kAttribute + kSize] = 99;
    AttributeBytesRawList const other(state);
    EXPECT_TRUE(AttributeBytesIndexedList(other).GetValue<AttributeBytesIntegerValue>({6}));
}

TEST(AttributeBytesNameSpaces, KeepTheirLists) {
    AttributeBytesNameSpaces spaces;
    // An empty list is kept as well: 23004 must exist afterwards, unlike 1, which was never set,
    // though both give an empty list.
    spaces.SetNameSpaceAttributes(23004, {});
    spaces.SetNameSpaceAttributes(0, {});
    spaces.SetNameSpaceAttributes(23002, MakeList());
    AttributeBytesRawList kind;
    kind.AddAttributeBytes({AttributeBytesFeatureId{0}, 1});
    // Replaces the empty list set for 0 above; the text expected below is that of this list alone.
    spaces.SetNameSpaceAttributes(0, kind);
    ByteBuffer const state = spaces.GetAttributeBytesNameSpacesState();

    AttributeBytesNameSpaces const stored(state);
    EXPECT_TRUE(stored.Exists(23004));
    EXPECT_FALSE(stored.GetNameSpaceAttributes(23004).IsDamaged());
    EXPECT_FALSE(stored.Exists(1));
    EXPECT_EQ(Describe(stored.GetNameSpaceAttributes(23002)), kText);
    EXPECT_EQ(Describe(stored.GetNameSpaceAttributes(0)), "f0=1 ");
    EXPECT_TRUE(stored.GetNameSpaceAttributes(1).IsEmpty());

    for (std::size_t size = 0; size < state.size(); ++size) {
        ByteBuffer beginning(state.getLpbyte(), size);
        // The first turn reads the bytes as cut. The resize at its end brings them back to full
        // length, so the second turn reads the same beginning with zeros after it.
        for (char const* const rest : {"missing", "zeros"}) {
            AttributeBytesNameSpaces const cut(beginning);
            AttributeBytesRawList const list = cut.GetNameSpaceAttributes(23002);
            // The list may be gone, marked as damaged or complete. What must not happen is a
            // shortened list that passes for a whole one.
            EXPECT_TRUE(!cut.Exists(23002) || list.IsDamaged() || Describe(list) == kText) << size << rest;
            // Storing a damaged list again must not make it look whole, and a whole one must not
            // become damaged.
            AttributeBytesRawList const storedAgain(list.GetAttributeBytesRawListState());
            EXPECT_EQ(storedAgain.IsDamaged(), list.IsDamaged()) << size << rest;
            beginning.resize(state.size());
        }
        AttributeBytesNameSpaces const cut(ByteBuffer(state.getLpbyte(), size));
        // Stricter than for 23002: even if only the last byte is missing, the list of 0 must not
        // be there unmarked.
        EXPECT_TRUE(!cut.Exists(0) || cut.GetNameSpaceAttributes(0).IsDamaged()) << size;
    }
    ByteBuffer longer = state;
    longer.resize(state.size() + 100);
    EXPECT_EQ(Describe(AttributeBytesNameSpaces(longer).GetNameSpaceAttributes(0)), "f0=1 ")
        << "zeros follow";

    // One damaged bit costs one list at most, and is noticed.
    EXPECT_FALSE(stored.IsDamaged());
    for (std::size_t bit = 0; bit < 8 * state.size(); ++bit) {
        ByteBuffer damaged = state;
        // The shift binds less tightly than the remainder, so this is 1 << (bit % 8). Bit 19, for
        // example, is in byte 2 with the mask 1 << 3 = 8.
        damaged.getLpbyte()[bit / 8] ^= 1 << bit % 8;
        AttributeBytesNameSpaces const read(damaged);
        EXPECT_TRUE(read.IsDamaged()) << bit;
        int others = 0;
        // Counts the lists that are gone or damaged, out of the three that were set.
        for (std::int32_t const id : {23004, 23002, 0})
            others += !read.Exists(id) || read.GetNameSpaceAttributes(id).IsDamaged();
        EXPECT_LE(others, 1) << bit;
        // 0 and 1 differ in a single bit, so one flip could otherwise pass the list of 0 off as
        // one of 1.
        EXPECT_FALSE(read.Exists(1)) << bit;
    }

    ByteBuffer old;  // as earlier versions have written it
    // The earlier form is just the identifier and the list, each written as an item of its own. It
    // must still be read, and must not count as damaged.
    ByteBuffer::createFromIntValue(23002).persistToByteStream(old);
    MakeList().GetAttributeBytesRawListState().persistToByteStream(old);
    EXPECT_EQ(Describe(AttributeBytesNameSpaces(old).GetNameSpaceAttributes(23002)), kText);
    EXPECT_FALSE(AttributeBytesNameSpaces(old).IsDamaged());

    AttributeBytesNameSpaces two;
    two.SetNameSpaceAttributes(1, kind);
    two.SetNameSpaceAttributes(2, {});
    ByteBuffer const whole = two.GetAttributeBytesNameSpacesState();
    std::string damaged(reinterpret_cast<char const*>(whole.getLpbyte()), whole.size());
    for (int length = 0; length < 256; ++length) {
        // Tries each value of the first byte while the rest stays as stored. A wrong length there
        // could make the reader skip the first list and land on the empty second one; name space 1
        // must then be gone or still have its attribute.
        damaged[0] = static_cast<char>(length);
        AttributeBytesNameSpaces const read(ByteBuffer(damaged.data(), damaged.size()));
        EXPECT_TRUE(!read.Exists(1) || !read.GetNameSpaceAttributes(1).IsEmpty())
            << length << " takes the empty list of the second for that of the first";
    }
}

}  // namespace drv

// Messages of SNMP version 1 and what request objects make of them, without a network.
#include <gtest/gtest.h>

#include "communications/commdll/snmp/codec.h"
#include "communications/commdll/snmp/requests.h"
#include "drvlink/support/lasterror.h"
#include "drvlink/support/snmpdevice.h"

namespace drv {

namespace {

std::string Bytes(std::string_view hex) {  // two digits and a blank for each byte
    std::string bytes;
    for (std::size_t i = 0; i < hex.size(); i += 3)
        bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

// Builds the request and decodes it again, so that tests can compare fields and not bytes.
SnmpMessage Built(CUtilBase& request) {
    std::uint8_t buffer[1734];
    auto const length = request.BuildRequest(buffer, sizeof buffer);
    EXPECT_GT(length, 0);
    // A failed build gives a negative length, and EXPECT_GT goes on after it; max keeps that from
    // becoming a huge size.
    return SnmpMessage::Decode(
        {reinterpret_cast<char*>(buffer), static_cast<std::size_t>(std::max(length, 0))});
}

// Hands the request a reply with these items, and the id of the request.
std::int32_t Answer(CUtilBase& request, std::vector<std::pair<std::string, SnmpValue>> items) {
    // A build gives the request a new id, the only one it then takes, so the reply is made from
    // this very build.
    SnmpMessage reply = Built(request);
    reply.kind = 0xa2;
    reply.items = std::move(items);
    return request.ParseResponse(reply.Encode());
}

constexpr char kObjectId[] = "1.3.6.1.2.1.1.2.0";

}  // namespace

TEST(SnmpCodec, WritesAGetRequestWhereThereIsRoom) {
    std::uint8_t out[40];
    auto const get = [&out](std::size_t room) {
        return CSNMPWrapper::BuildGetRequest({out, room}, "public", kObjectId, 1);
    };
    ASSERT_EQ(get(40), 40);
    // 0x26 = 38 bytes follow the first two: 3 of version, 8 of community and 27 of the request
    // itself, which is 0x19 = 25 behind two bytes of its own.
    EXPECT_EQ(std::string(out, out + 40),
              Bytes("30 26 02 01 00 04 06 70 75 62 6c 69 63 a0 19 02 01 01 02 01 "
                    "00 02 01 00 30 0e 30 0c 06 08 2b 06 01 02 01 01 02 00 05 00"));
    for (std::size_t room = 0; room < 40; ++room) EXPECT_EQ(get(room), -1) << room;
}

TEST(SnmpCodec, WritesEachValueInAsFewBytesAsItNeeds) {
    struct Case {
        std::uint8_t type;
        std::intptr_t number;
        char const* text;
        char const* encoded;
    };
    // 200 is c8, whose top bit would make it negative, so a 00 goes before it; -129 needs two
    // bytes, ff 7f. The first two numbers of an identifier share one value: 1.3 is 1 * 40 + 3 =
    // 2b, and 2.999 is 2 * 40 + 999 = 1079 = 8 * 128 + 55, which gives 88 37 with seven bits to a
    // byte.
    for (auto const& c : {
             Case{2, 0, nullptr, "02 01 00"},
             Case{2, 200, nullptr, "02 02 00 c8"},
             Case{2, -1, nullptr, "02 01 ff"},
             Case{2, -129, nullptr, "02 02 ff 7f"},
             Case{2, INT32_MIN, nullptr, "02 04 80 00 00 00"},
             Case{4, 0, "ab", "04 02 61 62"},
             Case{5, 0, nullptr, "05 00"},
             Case{6, 0, "1.3.4294967295.0.128", "06 09 2b 8f ff ff ff 7f 00 81 00"},
             Case{6, 0, "2.999", "06 02 88 37"},
         }) {
        std::uint8_t out[100];
        // A number travels in the pointer itself, not behind it.
        void const* const value = c.text ? c.text : reinterpret_cast<void const*>(c.number);
        auto const length = CSNMPWrapper::BuildSetRequest(out, "private", "1.3.6", c.type, value, -1, 1);
        auto const encoded = Bytes(c.encoded);
        ASSERT_GT(length, 0);
        EXPECT_TRUE(std::string(out, out + length).ends_with(encoded)) << c.encoded;
    }
    std::uint8_t out[100];
    EXPECT_EQ(CSNMPWrapper::BuildSetRequest(out, "private", "1.3.6", 0x40, nullptr, 0, 1), -1);
}

TEST(SnmpCodec, ReadsValuesOfAnyLength) {
    SnmpMessage reply;
    reply.kind = 0xa2;
    reply.requestId = 77;
    std::string const text(300, 'x');  // its length and those around it take two bytes
    reply.items = {{"1.3.6.1", SnmpValue::Text(text)},
                   {"2.999.4294967295.7", SnmpValue::Integer(4294967295, 0x41)}};
    auto const message = reply.Encode();

    std::int32_t id = 0;
    char name[512], bytes[512];
    EXPECT_EQ(CSNMPWrapper::ResponseType(message, 0, &id, name, sizeof name), 4);
    EXPECT_EQ(id, 77);
    EXPECT_STREQ(name, "1.3.6.1");
    EXPECT_EQ(CSNMPWrapper::ResponseData(message, 0, bytes, sizeof bytes), 300);
    EXPECT_EQ(bytes, text);
    EXPECT_EQ(CSNMPWrapper::ResponseData(message, 0, bytes, 10), 9);
    EXPECT_EQ(CSNMPWrapper::ResponseType(message, 1, nullptr, name, sizeof name), 0x41);
    EXPECT_STREQ(name, "2.999.4294967295.7");
    EXPECT_EQ(CSNMPWrapper::ResponseType(message, 1, nullptr, name, 10), 0x41);
    // The name has room for 9 characters. Adding .4294967295 would make 16, so it ends at 2.999,
    // though .7 would still fit.
    EXPECT_STREQ(name, "2.999") << "only whole numbers, and none behind one left out";
    // Starts at 0 so that the -1 below proves a store; the -1 returned isn't a failure here.
    std::int32_t number = 0;
    EXPECT_EQ(CSNMPWrapper::ResponseData(message, 1, &number, sizeof number), -1);
    EXPECT_EQ(number, -1) << "all 32 bits of a counter";
    // There are two items; asking behind the last gives 0, where a bad message gives -1.
    EXPECT_EQ(CSNMPWrapper::ResponseType(message, 2, nullptr, nullptr, 0), 0);
}

TEST(SnmpCodec, RefusesWhatIsNoReply) {
    SnmpMessage const good{.kind = 0xa2, .items = {{kObjectId, SnmpValue::Identifier("1.3.6.1.4.1")}}};
    auto const type = [](std::string const& message) {
        return CSNMPWrapper::ResponseType(message, 0, nullptr, nullptr, 0);
    };
    EXPECT_EQ(type(good.Encode()), 6);
    SnmpMessage request = good, error = good, version2 = good;
    request.kind = 0xa0;
    error.errorStatus = 2;
    version2.version = 1;
    for (auto const& bad : {request, error, version2}) EXPECT_EQ(type(bad.Encode()), -1);
    for (std::size_t length = 0; length < good.Encode().size(); ++length)
        EXPECT_EQ(type(good.Encode().substr(0, length)), -1) << "cut after " << length;
    EXPECT_EQ(CSNMPWrapper::RequestId(error.Encode()), 0) << "an error has an id too";
}

TEST(SnmpRequest, StoresEachKindOfValue) {
    struct Case {
        SnmpValue value;
        std::int32_t result, number, length;
        std::u16string text;
    };
    std::u16string const longText(255, u'x');
    // Length counts UTF-16 units and not bytes: Büro has 5 bytes in UTF-8 but length 4. The
    // closing zero is dropped from 42 c3 bc 00, but 40 00 and c0 00 keep theirs and have length 2.
    // Of 300 characters 255 stay. A null and an IpAddress give -1, though their tag is still
    // stored as the type.
    for (auto const& c : {
             Case{SnmpValue::Integer(-1), 2, -1, -1, u""},  // a toner level: "other"
             Case{SnmpValue::Integer(4294967295, 0x42), 0x42, -1, -1, u""},
             Case{SnmpValue::Text(""), 4, 0, 0, u""}, Case{SnmpValue::Text("Büro"), 4, 0, 4, u"Büro"},
             Case{SnmpValue::Text("B\xfcro"), 4, 0, 4, u"Büro"},                  // not UTF-8: byte by byte
             Case{SnmpValue::Text({'B', '\xc3', '\xbc', '\0'}), 4, 0, 2, u"Bü"},  // a closed text
             Case{SnmpValue::Text({'\x40', '\0'}), 4, 0, 2, {u'\x40', u'\0'}},
             Case{SnmpValue::Text({'\xc0', '\0'}), 4, 0, 2, {u'\xc0', u'\0'}},
             Case{SnmpValue::Text(std::string(300, 'x')), 4, 0, 255, longText},
             Case{SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3"), 6, 0, 21, u"1.3.6.1.4.1.32473.2.3"},
             Case{SnmpValue(), -1, 0, 0, u""},
             Case{SnmpValue::Integer(0x7f000001, 0x40), -1, 0, 0, u""},  // an IpAddress
         }) {
        CSimpleOIDList list;
        SimpleOID const& item = *list.AddOID(u"1.3.6.1.2.1.1.2.0");
        CSimpleSNMP request(&list);
        // Drops what an earlier test or pass has left, so that the check below sees this request
        // alone.
        TakeLastError();
        EXPECT_EQ(Answer(request, {{kObjectId, c.value}}), c.result);
        EXPECT_EQ(TakeLastError(), c.result < 0 ? 14000u : 0u);
        EXPECT_EQ(item.type, c.value.tag);
        EXPECT_EQ(item.number, c.number);
        EXPECT_EQ(item.length, c.length);
        EXPECT_EQ(std::u16string(item.text, c.text.size() + 1), c.text + u'\0');
    }
}

TEST(SnmpRequest, KeepsAHardwareAddressByteByByte) {
    CSimpleOIDList list;
    SimpleOID const& item = *list.AddOID(u"1.3.6.1.2.1.2.2.1.6.1");
    CSimpleSNMP request(&list);
    // c3 a9 would be one letter, é, in UTF-8; here six bytes must give six units, so that no byte
    // of the address is lost.
    EXPECT_EQ(Answer(request, {{"1.3.6.1.2.1.2.2.1.6.1", SnmpValue::Text(Bytes("c3 a9 aa 0f 12 80 "))}}), 4);
    EXPECT_EQ(std::u16string(item.text, 7), std::u16string(u"\xc3\xa9\xaa\x0f\x12\x80\0", 7));
}

TEST(SnmpRequest, TakesOnlyTheAnswerToItsLastQuestion) {
    CSimpleOIDList list;
    SimpleOID const& item = *list.AddOID(u"1.3.6.1.2.1.1.2.0");
    CSimpleSNMP request(&list);
    // Building again replaces the id, so this reply is stale by the time it is parsed: it gives 0
    // and leaves the item alone.
    SnmpMessage late = Built(request);
    late.kind = 0xa2;
    late.items[0].second = SnmpValue::Integer(1);
    SnmpMessage const next = Built(request);
    EXPECT_NE(next.requestId, late.requestId);
    EXPECT_EQ(request.ParseResponse(late.Encode()), 0);
    EXPECT_EQ(item.type, kSnmpUnanswered);

    std::int32_t id = 0;
    // Asking for the id switches the comparison off; the caller then has to match it to the
    // request himself.
    EXPECT_EQ(request.ParseResponse(late.Encode(), &id), 2) << "a caller who looks at the id himself";
    EXPECT_EQ(id, late.requestId);

    TakeLastError();
    EXPECT_EQ(Answer(request, {{"1.3.6.1.2.1.1.3.0", SnmpValue::Integer(1)}}), -1) << "another object";
    EXPECT_EQ(TakeLastError(), 14000u);
}

TEST(SnmpRequest, GetNextMovesTheItemOn) {
    CSimpleOIDList list;
    SimpleOID& item = *list.AddOID(u"");
    CSimpleGetNextSNMP request(u"1.3.6.1.2.1.43", &list);
    // An older text must not survive an answer that is a number.
    item.SetText(u"old");
    EXPECT_EQ(Built(request).items[0].first, "1.3.6.1.2.1.43");
    EXPECT_EQ(Answer(request, {{"1.3.6.1.2.1.43.5", SnmpValue::Integer(3)}}), 2);
    EXPECT_EQ(item.identifier, std::u16string(u"1.3.6.1.2.1.43.5"));
    EXPECT_EQ(item.text[0], 0);
    EXPECT_EQ(item.number, 3);
    // The next request starts where the answer ended, which is what makes a walk possible.
    EXPECT_EQ(Built(request).items[0].first, "1.3.6.1.2.1.43.5");

    CSimpleOIDList empty;
    std::uint8_t buffer[100];
    EXPECT_EQ(CSimpleGetNextSNMP(nullptr, &empty).BuildRequest(buffer, sizeof buffer), 0);
    EXPECT_EQ(TakeLastError(), 14002u);
}

TEST(SnmpRequest, SetSendsTheValueOfEachItem) {
    struct Case {
        std::int32_t type, number, length;
        std::u16string_view text;
        SnmpValue sent;
    };
    // A length of 1 sends the low byte, 0x34, of 0x1234; a length of -1 sends the whole text. When
    // the text is empty, an octet string takes its bytes from number, lowest first, so 7 becomes
    // 07 00 00 00, and a length of 1000 is cut to these 4.
    for (auto const& c : {
             Case{2, 0x1234, 4, u"", SnmpValue::Integer(0x1234)},
             Case{2, 0x1234, 1, u"", SnmpValue::Integer(0x34)},
             Case{4, 0, 3, u"tray", SnmpValue::Text("tra")},
             Case{4, 0, -1, u"Büro", SnmpValue::Text("Büro")},
             Case{4, 0, 3, {u"\x07\0\xe8", 3}, SnmpValue::Text({'\x07', '\0', '\xe8'})},
             Case{4, 7, 1, u"", SnmpValue::Text("\x07")},
             Case{4, 7, 1000, u"", SnmpValue::Text({'\x07', '\0', '\0', '\0'})},  // no more than there is
             Case{6, 0, 7, u"1.3.6.1", SnmpValue::Identifier("1.3.6.1")},
         }) {
        CSimpleOIDList list;
        SimpleOID& item = *list.AddOID(u"1.3.6.1.2.1.1.5.0");
        item.SetText(c.text);
        item.type = c.type;
        item.number = c.number;
        item.length = c.length;
        CSetMultiSNMP request(&list);
        auto const sent = Built(request);
        EXPECT_EQ(sent.community, "private");
        EXPECT_EQ(sent.items[0].second.tag, c.type);
        EXPECT_EQ(sent.items[0].second.contents, c.sent.contents);
        // A reply with the items that were sent gives 1; one that names another object gives 0.
        EXPECT_EQ(Answer(request, sent.items), 1);
        EXPECT_EQ(Answer(request, {{"1.3.6.1.2.1.1.4.0", c.sent}}), 0);
    }
}

TEST(SnmpRequest, AListTooLongForThePacketIsNotBuilt) {
    CSimpleOIDList list;
    // An item takes 18 bytes, 12 of identifier, 2 of null and 2 each for the headers of the
    // identifier and of the pair, so 40 need 720 and 500 are too few.
    for (int i = 0; i < 40; ++i) list.AddOID(u"1.3.6.1.2.1.43.11.1.1.9.1.1");
    // One byte more than is offered, to catch a write behind the end.
    std::uint8_t buffer[501] = {};
    CSimpleMultiSNMP request(&list);
    EXPECT_EQ(request.BuildRequest(buffer, 500), -1);
    EXPECT_EQ(TakeLastError(), 14002u);
    EXPECT_EQ(buffer[500], 0);
}

TEST(SimpleOidList, FreesOnlyWhatItHasMade) {
    SimpleOID own(u"1.3.6.1"), other(u"1.3.6.2");
    // A list made with false keeps pointers to the caller's items and frees only those made by
    // AddOID; the default one copies what it is given. own and other are on the stack, so neither
    // list may delete them.
    CSimpleOIDList lent(false), copied;
    lent.AddItem(&own);
    lent.AddOID(u"1.3.6.3");
    lent.InsertItem(&other, 0);
    EXPECT_EQ(lent[0], &other);
    EXPECT_EQ(lent.RemoveItem(3), 0xffffffff);
    EXPECT_EQ(lent.RemoveItem(1), 1u);
    lent.RemoveAll();
    copied.AddItem(&own);
    EXPECT_NE(copied[0], &own);
    EXPECT_EQ(copied[0]->identifier, std::u16string(u"1.3.6.1"));
}

TEST(Identifiers, AreOrderedNumberByNumber) {
    // As text, 10 would come before 9.
    EXPECT_LT(CompareIdentifiers(u"1.3.6.9", u"1.3.6.10"), 0);
    EXPECT_GT(CompareIdentifiers(u"1.3.6.1.0", u"1.3.6.1"), 0);
    EXPECT_EQ(CompareIdentifiers(u"1.3", u"1.3"), 0);
    EXPECT_TRUE(IsBelow(u"1.3.6.1", u"1.3.6.1.5"));
    // A common beginning isn't enough: 10 is another number than 1.
    EXPECT_FALSE(IsBelow(u"1.3.6.1", u"1.3.6.10"));
}

}  // namespace drv

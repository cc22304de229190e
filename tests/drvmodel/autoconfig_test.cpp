// Which options a printer has: what its answers mean, and what becomes of them.
#include "deviceinterface/autoconfigmapping.h"

#include <gtest/gtest.h>

#include "communications/commdll/snmp/simpleoid.h"

namespace drv {

namespace {

SimpleOID Answer(std::string_view text, std::u16string_view identifier = u"1.3.6") {
    SimpleOID answer(identifier);
    answer.type = kSnmpOctetString;
    answer.SetTextFromBytes(text);
    return answer;
}

SimpleOID Answer(std::int32_t number) {
    SimpleOID answer(u"1.3.6");
    answer.type = kSnmpInteger;
    answer.number = number;
    return answer;
}

}  // namespace

TEST(AutoConfigMapping, TellsWhatAnswersMean) {
    struct Case {
        char const *type, *lines;
        std::vector<SimpleOID> answers;
        char const* result;
    };
    using namespace std::string_view_literals;
    for (auto const& c : {
             Case{"ACF_VALUE_EQUALS_MAP",
                  "default;none\n9;nine\n15;fifteen\n5;five\n",
                  {Answer(15)},
                  "fifteen"},
             {"ACF_VALUE_CONTAINS_MAP", "default;none\n9;nine\n", {Answer(15)}, "none"},
             {"ACF_VALUE_CONTAINS_MAP", "default;none\nStapler;\nStap;two\n", {Answer("a Stapler")}, "none"},
             {"ACF_VALUE_CONTAINS_MAP", "41 00 FF;bytes\n", {Answer("A\0\xff"sv)}, "bytes"},
             {"ACF_SEQUENCE_CONTAINS", "a;one\nb;two\n", {Answer("a"), Answer("b"), Answer("c")}, "two"},
             {"ACF_SEQUENCE_CONTAINS_PRIORITY_MATCH",
              "a;one\nb;two\nc;three\n",
              {Answer("b"), Answer("c"), Answer("a")},
              "one"},
             {"ACF_SEQUENCE_CONTAINS_OID",
              "6.7;seven\n",
              {Answer("6.7", u"1.3.6.8"), Answer("", u"1.3.6.7")},
              "seven"},
             {"ACF_SEQUENCE_EQUALS",
              "here;ACF_GET_INDEX\n",
              {Answer("there"), Answer("x here", u"1.3.6.41")},
              "41"},
         }) {
        auto records = ReadAutoConfigMapping("comment;of the file\n\nACF_UNKNOWN;1;2;\n" +
                                                 std::string(c.type) + ";1.3.6 ;f ;\n" + c.lines + "end\n",
                                             "");
        ASSERT_EQ(records.size(), 1u);
        EXPECT_EQ(records[0].identifier, "1.3.6");
        EXPECT_EQ(records[0].feature, "f");
        for (auto const& answer : c.answers) records[0].Match(answer);
        EXPECT_EQ(records[0].result, c.result) << c.type;
    }
}

TEST(AutoConfigMapping, HasDefaultsForSingleModels) {
    std::string const text =
        "ACF_VALUE_EQUALS_MAP;1;f;\ndefault;any\nmodel-default;C20;ours\nmodel-default;C30;theirs\nend\n"
        "ACF_VALUE_EQUALS_MAP;1;g;\ndefault;never ends\n";
    EXPECT_EQ(ReadAutoConfigMapping(text, "C20").at(0).result, "ours");
    EXPECT_EQ(ReadAutoConfigMapping(text, "").at(0).result, "any");
    EXPECT_EQ(ReadAutoConfigMapping(text, "").size(), 1u);
}

}  // namespace drv

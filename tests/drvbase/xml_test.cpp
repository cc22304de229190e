// XML documents: what is read is written again, and what can't be read does no harm.
#include <sys/resource.h>

#include <fstream>

#include <gtest/gtest.h>

#include "base/exception.h"
#include "base/xml.h"

namespace drv {

namespace {

class Text : public XmlOutputCallback {
public:
    void Write(char const* bytes, std::size_t length) override { text.append(bytes, length); }
    void DoProcessingAtEndOfXmlOutput() override { text += "(end)"; }
    std::string text;
};

struct Document {
    explicit Document(std::string const& text) { parser.parse(text.data(), text.size()); }
    XmlDomDocument Dom() { return parser.getDocument(); }
    XmlDomElement Root() { return Dom().GetDocumentElement(); }
    std::string Written() const {
        Text output;
        parser.convertToXmlStream(output);
        EXPECT_TRUE(output.text.ends_with("(end)"));
        return output.text.substr(0, output.text.size() - 5);
    }
    MicrosoftXmlParser parser{"test", false};
};

}  // namespace

TEST(Xml, WritesWhatItRead) {
    for (char const* text : {
             "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<!DOCTYPE job SYSTEM \"job.dtd\">\r\n"
             "<job version=\"1.0\" xml:lang=\"en-US\"> </job>\r\n",
             "<a>\r\n  <b c=\"&quot;&#10;&lt;\">  </b>\r\n\t<!-- note "
             "-->one\n<![CDATA[<two>]]>&amp;&lt;&gt;</a>",
             "<größe>漢字 \xf0\x9f\x96\xa8</größe>",
         })
        EXPECT_EQ(Document(text).Written(), text);
    EXPECT_EQ(Document("<?xml version=\"1.0\" encoding=\"iso-8859-1\"?><a>\xe4</a>").Written(),
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?><a>ä</a>");
}

TEST(Xml, FindsNodes) {
    Document document("<!--first--><r x=\"1\">t<a>7 <b>x</b>8</a><!--c--><b>y</b><b/></r>");
    XmlDomElement const root = document.Root();
    CKString value = "kept";
    EXPECT_FALSE(root.GetAttribute("X", value));
    EXPECT_EQ(value, "kept");
    EXPECT_TRUE(root.GetAttribute("x", value));
    EXPECT_EQ(value, "1");

    std::vector<CKString> names;
    for (auto node = root.GetFirstChild(); node.Exists(); node = node.GetNextSibling())
        names.push_back(node.GetName());
    EXPECT_EQ(names, (std::vector<CKString>{"#text", "a", "#comment", "b", "b"}));
    EXPECT_EQ(root.GetNumberOfChildNodes(), 5);
    EXPECT_EQ(root.GetNumberOfElementNodes("b"), 2);
    EXPECT_EQ(root.FindNamedChildElementNode("b").GetTextValue(), "y");
    EXPECT_EQ(root.FindNamedChildElementNodeRecursive("b", 0).GetTextValue(), "x");
    EXPECT_EQ(root.FindNamedChildElementNodeRecursive("b", 1).GetTextValue(), "y");
    EXPECT_EQ(root.FindNamedChildElementNode("a").GetTextValue(), "7 8");
    EXPECT_EQ(root.FindNamedChildElementNode("a").GetLongValue(), 7);

    XmlDomNode const missing = root.FindNamedChildElementNodeRecursive("b", 3);
    EXPECT_FALSE(missing.Exists());
    EXPECT_FALSE(missing.IsElement());
    EXPECT_FALSE(missing.GetFirstChild().GetNextSibling().Exists());
    EXPECT_EQ(missing.GetName() + missing.GetValue() + missing.GetTextValue(), "");
}

TEST(Xml, BuildsADocument) {
    Document document("<r/>");
    XmlDomElement root = document.Root();
    XmlDomElement list = document.Dom().CreateElement("list");
    list.SetAttribute("syntax", "old");
    list.SetAttribute("syntax", "1setOf");
    list.AppendChildElement("value").AppendTextNode("a < b");
    EXPECT_EQ(document.Written(), "<r/>") << "not appended yet";
    root.AppendChild(document.Dom().CreateTextNode("\r\n "));
    root.AppendChild(list);
    XmlDomNode copy = list.Clone();
    document.Dom().CreateElement("other");
    EXPECT_FALSE(copy.GetNextSibling().Exists()) << "it stands nowhere yet";
    list.GetFirstChild().GetFirstChild().SetValue("c");
    root.AppendChild(copy);
    EXPECT_EQ(document.Written(),
              "<r>\r\n <list syntax=\"1setOf\"><value>c</value></list>"
              "<list syntax=\"1setOf\"><value>a &lt; b</value></list></r>");
}

TEST(Xml, LeavesOutCharactersThatNoDocumentMayHave) {
    Document document("<r/>");
    document.Root().SetAttribute("a", u"b\x1 c\xffff");
    document.Root().AppendTextNode(u"title\xb, line\r\n\ttwo");
    document.Root().AppendChild(document.Dom().CreateTextNode(u"\x1b."));
    EXPECT_EQ(document.Written(), "<r a=\"b c\">title, line\r\n\ttwo.</r>");

    Document read("<r a='&#7;b'>&#27;%c</r>");
    CKString value;
    EXPECT_TRUE(read.Root().GetAttribute("a", value));
    EXPECT_EQ(value + read.Root().GetTextValue() + read.Root().GetFirstChild().GetValue(), "b%c%c");
}

TEST(Xml, PutsANodeBetweenAParentAndItsChildren) {
    Document document("<r>t<a/><b>x</b></r>");
    document.Root().insertNodeBetweenThisAndItsChildren(document.Dom().CreateElement("value"));
    EXPECT_EQ(document.Written(), "<r><value>t<a/><b>x</b></value></r>");
    document.Root().GetFirstChild().FindNamedChildElementNode("a").insertNodeBetweenThisAndItsChildren(
        document.Dom().CreateElement("c"));
    EXPECT_EQ(document.Written(), "<r><value>t<a><c/></a><b>x</b></value></r>");
}

TEST(Xml, RefusesWhatWouldBreakTheDocument) {
    Document document("<r><a/></r>");
    Document other("<r/>");
    for (char const* name : {"", "a b", "1a", "a><b", "-"}) {
        EXPECT_THROW(document.Dom().CreateElement(name), ExceptionXml) << name;
        EXPECT_THROW(document.Root().SetAttribute(name, "x"), ExceptionXml) << name;
    }
    XmlDomNode a = document.Root().GetFirstChild();
    EXPECT_THROW(a.AppendChild(document.Root()), ExceptionXml) << "a node in itself";
    EXPECT_THROW(a.AppendChild(other.Root()), ExceptionXml) << "a node of another document";
    EXPECT_THROW(a.AppendChild(XmlDomNode()), ExceptionXml);
    EXPECT_THROW(XmlDomNode().AppendChild(a), ExceptionXml);
    EXPECT_EQ(document.Written(), "<r><a/></r>");
}

TEST(Xml, RefusesWhatIsNoDocumentAndKeepsTheOneItHas) {
    std::string nested;
    for (int i = 0; i < 100'000; ++i) nested += "<a>";
    for (int i = 0; i < 100'000; ++i) nested += "</a>";
    MicrosoftXmlParser parser("reply", false);
    parser.parse("<kept/>", 7);
    for (std::string const& bad :
         {std::string("text"), std::string("<a>"), std::string("<a></b>"), std::string("<a/><b/>"),
          std::string("<a/>text"), std::string("<a b=c/>"), nested, std::string(100 << 20, ' ')})
        EXPECT_THROW(parser.parse(bad.data(), bad.size()), ExceptionXml) << bad.substr(0, 20);
    EXPECT_EQ(parser.getDocument().GetDocumentElement().GetName(), "kept");
    try {
        parser.parse("<a></b>", 7);
    } catch (ExceptionXml const& caught) {
        EXPECT_EQ(caught.GetMessage(), "reply: Start-end tags mismatch at byte 5");
    }
    parser.parse("", 0);
    EXPECT_FALSE(parser.getDocument().GetDocumentElement().Exists());
}

#ifndef DRV_SANITIZED  // which ends a program that has no memory
TEST(Xml, TakesNoDocumentForDamagedForWantOfMemory) {
    std::string const good = "<a>" + std::string(12 << 20, 'x') + "</a>";
    MicrosoftXmlParser parser("test", false);
    rlim_t pages = 0;  // that this process has
    std::ifstream("/proc/self/statm") >> pages;
    rlimit usual{};
    getrlimit(RLIMIT_AS, &usual);
    rlimit const few{pages * 4096 + (4 << 20), usual.rlim_max};
    setrlimit(RLIMIT_AS, &few);
    EXPECT_THROW(parser.parse(good.data(), good.size()), std::bad_alloc);
    setrlimit(RLIMIT_AS, &usual);
    parser.parse(good.data(), good.size());
}
#endif

TEST(Xml, IsReadFromAFileAndSavedToOne) {
    CKString const folder = getenv("DRV_ROOT");
    EXPECT_TRUE(Document("<r>1</r>").parser.SaveXmlToFile(folder + "\\r.xml"));
    Document document("<kept/>");
    EXPECT_FALSE(document.parser.parse(folder + "\\missing.xml"));
    EXPECT_EQ(document.Written(), "<kept/>");
    EXPECT_TRUE(document.parser.parse(folder + "\\r.xml"));
    EXPECT_EQ(document.Written(), "<r>1</r>");
    EXPECT_FALSE(document.parser.SaveXmlToFile(folder + "\\missing\\r.xml"));
}

}  // namespace drv

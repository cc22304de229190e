#include "datamodel/namedpaper/papermerge.h"

#include <map>

#include "base/xml.h"
#include "datamodel/translators/xml/xmloutputcallbacks.h"
#include "datamodel/translators/xml/xmlvocabulary.h"

namespace drv {

namespace {

// All that is said in an element, whatever its layout.
CKString GetContent(XmlDomNode const& element) {
    CKString content = element.GetName() + "(" + element.GetTextValue().Trim();
    for (auto child = element.GetFirstChild(); child.Exists(); child = child.GetNextSibling())
        if (child.IsElement()) content += GetContent(child);
    return content + ")";
}

class PaperDocument {
public:
    explicit PaperDocument(ByteBuffer const& text) {
        if (text.empty()) return;
        parser_.parse(text.getLpbyte(), text.size());
        list_ = GetDocument()
                    .GetDocumentElement()
                    .FindNamedChildElementNodeRecursive("kdrv-user-paper-col", 0)
                    .FindNamedChildElementNode("media-col-database");
        std::map<CKString, int> namesakes;
        for (auto child = list_.GetFirstChild(); child.Exists(); child = child.GetNextSibling()) {
            if (child.GetName() != XmlVocabulary::kItem) continue;
            CKString const name = child.FindNamedChildElementNode("media-key").GetTextValue();
            papers_.emplace(Key(name, namesakes[name]++), Paper{child, GetContent(child)});
        }
    }

    struct Paper {
        XmlDomNode element;
        CKString content;
    };
    using Key = std::pair<CKString, int>;  // a name, and a number among those of that name
    std::map<Key, Paper> const& GetPapers() const noexcept { return papers_; }
    Paper const* Find(Key const& key) const {
        auto const found = papers_.find(key);
        return found == papers_.end() ? nullptr : &found->second;
    }

    void Add(Paper const& paper) { list_.AppendChild(Copy(paper.element)); }
    // To an element that is no part of the document.
    void Remove(Paper const& paper) { GetDocument().CreateElement("removed").AppendChild(paper.element); }

    ByteBuffer GetText() const {
        ByteBuffer text;
        XmlOutputBufferCallback output(text);
        parser_.convertToXmlStream(output);
        return text;
    }

private:
    XmlDomDocument GetDocument() { return parser_.getDocument(); }
    XmlDomNode Copy(XmlDomNode const& element) {  // from another document
        XmlDomElement copy = GetDocument().CreateElement(element.GetName());
        for (auto const& [name, value] : element.GetAttributes()) copy.SetAttribute(name, value);
        for (auto child = element.GetFirstChild(); child.Exists(); child = child.GetNextSibling())
            if (child.IsElement())
                copy.AppendChild(Copy(child));
            else if (child.IsTextNode())
                copy.AppendTextNode(child.GetValue());
        return copy;
    }

    MicrosoftXmlParser parser_{"papers", false};
    XmlDomNode list_;
    std::map<Key, Paper> papers_;
};

}  // namespace

ByteBuffer MergePapers(ByteBuffer const& before, ByteBuffer const& ours, ByteBuffer const& theirs) {
    PaperDocument const old(before), other(theirs);
    PaperDocument merged(ours);
    for (auto const& [key, paper] : other.GetPapers()) {
        auto const *const previous = old.Find(key), *const own = merged.Find(key);
        if (own && own->content == paper.content) continue;
        bool const isOnlyTheirs = previous && own && own->content == previous->content;
        if (isOnlyTheirs) merged.Remove(*own);
        if (isOnlyTheirs || !previous) merged.Add(paper);
    }
    for (auto const& [key, paper] : merged.GetPapers())
        if (auto const* const previous = old.Find(key);
            previous && previous->content == paper.content && !other.Find(key))
            merged.Remove(paper);
    return merged.GetText();
}

}  // namespace drv

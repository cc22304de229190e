/*
 * Merges two versions of the user's papers, ours and theirs, that both go back to an earlier text.
 * Each text is parsed into a document with a list of its papers, which are the same when their
 * content is, and belong together when their names match. The result is our document with their
 * changes put in; where both sides changed one paper, ours stays.
 */
#include "datamodel/namedpaper/papermerge.h"

#include <algorithm>
#include <vector>

#include "base/xml.h"
#include "datamodel/translators/xml/xmloutputcallbacks.h"
#include "datamodel/translators/xml/xmlvocabulary.h"

namespace drv {

namespace {

// All that is said in an element, whatever its layout.
CKString GetContent(XmlDomNode const& element) {
    // The brackets keep the nesting apart: a(b()c()) has two children, a(b(c())) a child and a
    // grandchild. The order of children counts.
    CKString content = element.GetName() + "(" + element.GetTextValue().Trim();
    for (auto child = element.GetFirstChild(); child.Exists(); child = child.GetNextSibling())
        if (child.IsElement()) content += GetContent(child);
    return content + ")";
}

// The list of papers is taken when parsing. Add changes only the tree, so Has and Remove don't
// know of added papers.
class PaperDocument {
public:
    explicit PaperDocument(ByteBuffer const& text) {
        if (text.empty()) return;
        parser_.parse(text.getLpbyte(), text.size());
        list_ = GetDocument()
                    .GetDocumentElement()
                    .FindNamedChildElementNodeRecursive("kdrv-user-paper-col", 0)
                    .FindNamedChildElementNode("media-col-database");
        for (auto child = list_.GetFirstChild(); child.Exists(); child = child.GetNextSibling())
            if (child.GetName() == XmlVocabulary::kItem)
                papers_.push_back(
                    {child, child.FindNamedChildElementNode("media-key").GetTextValue(), GetContent(child)});
    }

    struct Paper {
        XmlDomNode element;
        CKString name, content;
    };
    std::vector<Paper> const& GetPapers() const noexcept { return papers_; }
    bool Has(Paper const& paper) const { return std::ranges::count(papers_, paper.content, &Paper::content); }

    void Add(Paper const& paper) { list_.AppendChild(Copy(paper.element)); }
    // Whether there was one that is the same. It goes to an element that is no part of the document.
    bool Remove(Paper const& paper) {
        auto const found = std::ranges::find(papers_, paper.content, &Paper::content);
        if (found == papers_.end()) return false;
        // A node has one parent, so appending it elsewhere takes it out of the list.
        GetDocument().CreateElement("removed").AppendChild(found->element);
        papers_.erase(found);
        return true;
    }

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

    // Stands first so that it is destroyed last, after the nodes that point into its document.
    MicrosoftXmlParser parser_{"papers", false};
    XmlDomNode list_;
    std::vector<Paper> papers_;
};

}  // namespace

// Before A1 B1, ours A2 B1, theirs A1 B2 C1: A1 is passed over as unchanged by them, B2 replaces
// B1, C1 is added, and the result holds A2, B2 and C1.
ByteBuffer MergePapers(ByteBuffer const& before, ByteBuffer const& ours, ByteBuffer const& theirs) {
    PaperDocument const old(before), other(theirs);
    PaperDocument merged(ours);
    auto gone = old.GetPapers();  // those that they have changed or deleted
    std::erase_if(gone, [&](auto const& paper) { return other.Has(paper); });
    for (auto const& paper : other.GetPapers()) {
        if (old.Has(paper)) continue;
        bool isNew = !merged.Has(paper);
        auto const previous = std::ranges::find(gone, paper.name, &PaperDocument::Paper::name);
        if (previous != gone.end()) {  // which it replaces, unless we have changed or deleted that, too
            // Remove stands on the left so that it runs even when we have the new paper already.
            isNew = merged.Remove(*previous) && isNew;
            gone.erase(previous);
        }
        if (isNew) merged.Add(paper);
    }
    // What is left has no successor of its name: they deleted it. Remove passes over those that we
    // have changed.
    for (auto const& paper : gone) merged.Remove(paper);
    return merged.GetText();
}

}  // namespace drv

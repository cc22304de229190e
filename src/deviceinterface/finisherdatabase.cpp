#include "deviceinterface/finisherdatabase.h"

#include "base/product.h"
#include "datamodel/attributes/attributeid.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "platform/files.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kFinisher = FeatureNamed("installable-output-delivery-unit-actual");
constexpr tagFeatureEnum kPuncher = FeatureNamed("installable-hole-punch-unit-actual");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
constexpr tagValueEnum kPunchOn = ValueNamed(kFinishings, "5");

using Entry = FinisherDBEntry;

// What the finishings from one to another, by their numbers, tell about a unit. Any other tells nothing.
struct Row {
    int first, last;
    int abilities;
};
constexpr Row kRows[] = {
    {6252, 6252, Entry::kBookletMaker},
    {6254, 6257, Entry::kOneStaple | Entry::kStaple},
    {6258, 6261, Entry::kTwoStaples | Entry::kStaple},
    {6262, 6265, Entry::kCentreStaple},
    {6270, 6272, Entry::kPunch},
    {6273, 6274, Entry::kZFold},
    {6275, 6276, Entry::kBind},
    {6277, 6278, Entry::kBooklet},
    {6279, 6284, Entry::kFold},
    {6285, 6285, Entry::kStaple},
    {6287, 6290, Entry::kCoilPunch},
    {6291, 6294, Entry::kFourStaples | Entry::kStaple},
    {6295, 6298, Entry::kStaple},
    {6299, 6299, Entry::kPunch},
};

bool Contains(std::vector<tagValueEnum> const& values, tagValueEnum value) {
    return std::ranges::find(values, value) != values.end();
}

// Adds the unit that an element describes. A unit without a name says nothing.
template <class Unit>
void Add(XmlDomNode const& element, tagFeatureEnum feature, std::map<tagValueEnum, Unit>& units) {
    auto const name = element.FindNamedChildElementNode("name");
    if (!name.Exists()) return;
    Unit unit(ValueId::GetValueIdForStringValue(feature, name.GetTextValue()).GetValueEnum());
    auto const finishings = element.FindNamedChildElementNode("finishings");
    for (auto node = finishings.GetFirstChild(); node.Exists(); node = node.GetNextSibling())
        if (node.IsElement() && node.GetName() == "value")
            unit.addFinishingValue(
                ValueId::GetValueIdForStringValue(kFinishings, node.GetTextValue()).GetValueEnum());
    if constexpr (std::is_same_v<Unit, FinisherDBEntry>)
        if (element.FindNamedChildElementNode("finishing-template").Exists())
            unit.setSupportForCustomFinishing();
    units.emplace(unit.getUnit(), std::move(unit));
}

template <class Unit>
Unit const* Find(std::map<tagValueEnum, Unit> const& units, tagValueEnum unit) {
    auto const found = units.find(unit);
    return found == units.end() ? nullptr : &found->second;
}

}  // namespace

void FinisherDBEntry::addFinishingValue(tagValueEnum finishing) {
    finishings_.push_back(finishing);
    for (auto const& row : kRows)
        if (finishing >= row.first && finishing <= row.last)
            abilities_ |= static_cast<std::uint16_t>(row.abilities);
}

bool FinisherDBEntry::doesSupportValue(tagValueEnum finishing) const {
    return Contains(finishings_, finishing);
}

bool FinisherDBEntry::isStaplingValue(tagValueEnum finishing) noexcept {
    constexpr tagValueEnum kStapledBooklet = ValueNamed(kFinishings, "110");
    if (finishing == kStapledBooklet) return true;
    return std::ranges::any_of(kRows, [finishing](Row const& row) {
        return finishing >= row.first && finishing <= row.last &&
               row.abilities & (Entry::kStaple | Entry::kCentreStaple);
    });
}

void FinisherDBEntry::getSupportedStaplingValues(std::vector<tagValueEnum>& finishings) const {
    std::ranges::copy_if(finishings_, std::back_inserter(finishings), isStaplingValue);
}

bool FinisherDBPunchEntry::doesSupportPunchOn() const { return doesSupportValue(kPunchOn); }
bool FinisherDBPunchEntry::doesSupportValue(tagValueEnum finishing) const {
    return Contains(finishings_, finishing);
}

bool FinisherDatabase::initialize(ProductData const& product) try {
    ByteBuffer document;
    if (!product.LoadFile(kFinishersFile, document)) {
        auto const installed = platform::ReadFile(platform::LibraryFolder() / "finishers.xml");
        if (!installed) return false;
        document.append(*installed);
    }
    MicrosoftXmlParser parser("finishers.xml", false);
    parser.parse(document.getLpbyte(), document.size());
    buildFinisherDBEntries(parser.getDocument().GetDocumentElement());
    return true;
} catch (std::exception const&) {
    return false;
}

void FinisherDatabase::buildFinisherDBEntries(XmlDomNode const& root) {
    for (auto node = root.GetFirstChild(); node.Exists(); node = node.GetNextSibling()) {
        if (node.GetName() == "installable-output-delivery-unit-actual") Add(node, kFinisher, finishers_);
        if (node.GetName() == "installable-hole-punch-unit-actual") Add(node, kPuncher, punchers_);
    }
}

FinisherDBEntry const* FinisherDatabase::getFinisher(tagValueEnum unit) const {
    return Find(finishers_, unit);
}
FinisherDBPunchEntry const* FinisherDatabase::getPuncher(tagValueEnum unit) const {
    return Find(punchers_, unit);
}

}  // namespace drv

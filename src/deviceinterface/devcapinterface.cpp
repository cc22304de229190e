/*
 * Turns the text of a settings file into the document of capabilities and defaults in which a
 * printer would report them. ReadDescribedSettings takes the lines in order; Description::Add
 * resolves the path in front of the equals sign, has a StatementReader make elements from the
 * values, and files these in a tree of Collections that starts at the job. Finish writes the whole
 * tree once the last line is in. A refusal travels as a thrown Mistake and costs one choice or one
 * line, while the rest still counts. Order matters for page sizes: a line can lean on sides only
 * if an earlier line stated them. DevCapInterface keeps the result and hands out copies.
 */
#include "deviceinterface/devcapinterface.h"

#include <charconv>
#include <span>

#include "base/product.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/pagesizetable.h"
#include "datamodel/dictionaries/valuetable.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/xml/kpifcategories.h"

namespace drv {

namespace {

// Thrown by Refuse and caught in two places: around a single choice in ReadOptions, where the line
// goes on without it, and around a whole line in ReadDescribedSettings.
struct Mistake {
    CKString text;
};

template <class... Arguments>
[[noreturn]] void Refuse(char const* format, Arguments const&... arguments) {
    throw Mistake{KelvoUtilities::SafeFormatString(format, arguments...)};
}

// Serves for pairs that aren't ranges, too: width and length of a page size, or the two directions
// of a resolution. So nothing here demands that lower is the smaller one; ReadNumbers checks that
// itself.
struct Range {
    std::int32_t lower, upper;
};

// The number must fill the whole text. An empty text, "12a", " 12" and "+5" yield nothing, and
// neither does a number that 32 bits can't hold; "-5" is read.
std::optional<std::int32_t> ReadInteger(std::string_view text) {
    std::int32_t number;
    char const* const end = text.data() + text.size();
    auto const result = std::from_chars(text.data(), end, number);
    // from_chars stops without an error at the first character that it can't use, so the end has
    // to be compared as well. The number is read only on success; before that it has no value.
    return result.ec == std::errc() && result.ptr == end ? std::optional(number) : std::nullopt;
}

// Two whole numbers with something between them.
std::optional<Range> ReadPair(std::string_view text, std::string_view between) {
    // Divides at the first place where the separator stands: "1..999" becomes 1 and 999. Blanks
    // around it aren't skipped, so "1 .. 999" yields nothing.
    auto const at = text.find(between);
    if (at == text.npos) return {};
    auto const lower = ReadInteger(text.substr(0, at));
    auto const upper = ReadInteger(text.substr(at + between.size()));
    return lower && upper ? std::optional(Range{*lower, *upper}) : std::nullopt;
}

// The parts, without the blanks around them. There is at least one, which may be empty. What stands in
// quotation marks stays together.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    // The parts are views into the text and last only as long as the caller's text does.
    std::vector<std::string_view> parts;
    bool isQuoted = false;
    // Runs one step past the last character, so that the end of the text closes the last part,
    // even inside a quotation mark that was left open. ", standard" thus gives an empty part and
    // "standard".
    for (std::size_t start = 0, end = 0; end <= text.size(); ++end) {
        if (end < text.size() && text[end] == '"') isQuoted = !isQuoted;
        if (end < text.size() && (text[end] != separator || isQuoted)) continue;
        std::string_view part = text.substr(start, end - start);
        // For a part of blanks only, both searches find nothing: the first is cut down to the size
        // of the part, and the second wraps around to 0 when 1 is added. Either way an empty part
        // remains.
        part.remove_prefix(std::min(part.find_first_not_of(" \t"), part.size()));
        parts.push_back(part.substr(0, part.find_last_not_of(" \t") + 1));
        start = end + 1;
    }
    return parts;
}

// An element of the document, as text. Its name comes from the vocabulary, and so is one that elements may
// have.
using Element = std::string;

constexpr std::string_view kItem = "value";
constexpr tagFeatureEnum kPaperNames[] = {FeatureNamed("media"), FeatureNamed("media-key")};
constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kPageSize = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kSides = FeatureNamed("media-size");

// The content goes in as markup, unchanged. Text from the file therefore has to pass through
// MakeText, which escapes it; numbers and nested elements can come here directly.
Element Make(std::string_view name, VraxSyntax const& syntax, std::string_view content) {
    Element element;
    element.reserve(2 * name.size() + content.size() + 60);
    element.append("<").append(name).append(" syntax=\"").append(syntax.GetKeyword());
    element.append(syntax.RequiresVraxSpacePreserve() ? "\" xml:space=\"preserve\">" : "\">");
    element.append(content).append("</").append(name).append(">");
    return element;
}
// Characters that no document may have are left out.
Element MakeText(std::string_view name, VraxSyntax const& syntax, std::string_view text) {
    std::string content;
    // The unit is compared as unsigned, because bytes of UTF-8 from 0x80 on may be negative as a
    // char and would be dropped with the control characters. Line breaks are dropped, a tab stays.
    for (char const unit : text) {
        if (unit == '&')
            content += "&amp;";
        else if (unit == '<')
            content += "&lt;";
        else if (unit == '>')
            content += "&gt;";
        else if (static_cast<unsigned char>(unit) >= ' ' || unit == '\t')
            content += unit;
    }
    return Make(name, syntax, content);
}
Element MakeInteger(std::string_view name, std::int32_t number) {
    return Make(name, EVRAX_INTEGER, std::to_string(number));
}
Element MakeRange(std::string_view name, Range const& range) {
    return Make(name, EVRAX_RANGE,
                MakeInteger("lower-bound", range.lower) + MakeInteger("upper-bound", range.upper));
}
// The first number is the one across the feed: 600x1200 has 600 for cross-feed and 1200 for
// feed-direction.
Element MakeResolution(std::string_view name, Range const& dots) {
    constexpr std::int32_t kDotsPerInch = 3;
    return Make(name, EVRAX_RESOLUTION,
                MakeInteger("cross-feed", dots.lower) + MakeInteger("feed-direction", dots.upper) +
                    MakeInteger("units", kDotsPerInch));
}
// Writes the element even when there are no features; a caller that wants none then has to check
// first, as WriteCapabilities does for the settings that users define.
Element MakeFeatureList(tagFeatureEnum collection, CapabilityTypeEnum type,
                        std::vector<FeatureId> const& features) {
    std::string items;
    for (auto const& feature : features)
        items += Make(kItem, EVRAX_KEYWORD, feature.GetUniqueName().ToUtf8());
    return Make(CapabilityId(collection, type).GetUniqueName().ToUtf8(), EVRAX_1SETOF, items);
}

// What one line states.
struct Statement {
    Element capability;                             // empty when there is nothing to choose
    Element defaultValue;                           // empty when a job begins without one
    std::vector<CKString> mistakes = {};            // which cost single choices
    std::vector<DescribedPageSize> pageSizes = {};  // whose sides it states
    bool isUserDefinable = false;                   // users name the choices
};

// Reads the values of one setting, as the kind of the setting asks.
class StatementReader {
public:
    // The page sizes are those whose sides stand in the lines before.
    StatementReader(FeatureId const& feature, std::string_view text,
                    std::vector<DescribedPageSize> const& pageSizes)
        : feature_(feature),
          name_(feature.GetUniqueName().ToUtf8()),
          text_(text),
          values_(Split(text, ',')),
          hasDefault_(values_.size() == 1 || !values_[0].empty()),
          pageSizes_(pageSizes) {}

    // Only the kind of a single value is asked here. Whether the setting takes a list of them
    // shows up later, in GetDefaultName and MakeDefault, so each case can build its default as if
    // there were one value.
    Statement Read() {
        switch (feature_.GetSyntax()) {
            case AVTE_OPTION:
                return ReadOptions();
            case AVTE_INTEGER:
            case AVTE_DIMENSION:
                return ReadNumbers();
            case AVTE_BOOLEAN:
                if (text_ != "true" && text_ != "false")
                    Refuse("%s is %s, but must be true or false", name_, text_);
                // The capability stays empty, as there is nothing to choose from, and only the
                // default reaches the document.
                return {{}, MakeDefault(MakeText(GetDefaultName(), EVRAX_BOOLEAN, text_))};
            case AVTE_STRING:
                // Converted, so that the document stays one when the file isn't in UTF-8.
                return {{}, MakeDefault(MakeText(GetDefaultName(), GetSyntax(), CKString(text_).ToUtf8()))};
            case AVTE_RESOLUTION:
                return ReadResolutions();
            // A collection has no value of its own. Its members each have a line with a path, from
            // which Description::Add builds it.
            case AVTE_LISTOFATTRIBUTES:
                Refuse("%s is a collection: write %s/... = ...", name_, name_);
            default:
                Refuse("%s can't be described here", name_);
        }
    }

private:
    bool IsList() const { return feature_.GetUniqueSyntax() == AVTE_LISTOFVALUES; }
    VraxSyntax GetSyntax() const { return feature_.GetVraxSyntax().GetSimpleSyntax(false); }
    // In a list the default is an item, which MakeDefault wraps in an element with the setting's
    // name. Otherwise the element bears that name itself.
    std::string_view GetDefaultName() const { return IsList() ? kItem : name_; }
    std::string GetCapabilityName(CapabilityTypeEnum type) const {
        return CapabilityId(feature_.GetFeatureEnum(), type).GetUniqueName().ToUtf8();
    }
    // Defaults pass through here, so a line that begins with a comma loses its default in this one
    // place, and callers may build a value without asking first.
    Element MakeDefault(Element const& value) const {
        if (!hasDefault_) return {};
        return IsList() ? Make(name_, EVRAX_1SETOF, value) : value;
    }
    // An empty result means that the setting has no capability of this type. MakeRangeCapability
    // relies on that to choose its form.
    Element MakeCapability(CapabilityTypeEnum type, std::string const& items) const {
        if (!CapabilityId::DoesCapabilityIdExist(feature_, type)) return {};
        return Make(GetCapabilityName(type), EVRAX_1SETOF, items);
    }

    // Drops the empty first part of a line such as ", standard", which leaves "standard". At least
    // one choice remains in any case, since hasDefault_ is false only when there are two parts or
    // more.
    std::span<std::string_view const> GetChoices() const {
        return std::span(values_).subspan(hasDefault_ ? 0 : 1);
    }

    // True for the two names of paper, whether or not the vocabulary has values for them, and for
    // settings without any rows of values.
    bool IsNamedByUsers() const {
        return std::ranges::count(kPaperNames, feature_.GetFeatureEnum()) != 0 ||
               ValueRowsOf(feature_.GetFeatureEnum()).empty();
    }
    // One in quotation marks is the printer's own: the vocabulary gets it, too.
    ValueId ReadChoice(std::string_view text) const {
        // The length must exceed 2, so an empty pair of quotation marks doesn't become a value of
        // the printer's own; it is looked up like an unquoted name.
        bool const isOwn = text.size() > 2 && text.starts_with('"') && text.ends_with('"');
        if (isOwn)
            return ValueId::GetValueIdForStringValue(feature_, CKString(text.substr(1, text.size() - 2)));
        auto const value = ValueId::Find(feature_, text);
        if (!value) Refuse("%s has no value %s", name_, text);
        return *value;
    }
    // The sides behind the name are left out where they are known.
    ValueId ReadPageSize(std::string_view text, Statement& statement) const {
        // In "prc-32k" 9700x15100 the last blank separates the name from the sides 9700 and 15100.
        // When no such pair follows it, as in a quoted name that contains a blank, the whole text
        // is the name.
        auto const blank = text.find_last_of(" \t");
        auto const sides = blank == text.npos ? std::nullopt : ReadPair(text.substr(blank + 1), "x");
        // Split serves here only to trim the blanks between name and sides.
        std::string_view const name = sides ? Split(text.substr(0, blank), ',')[0] : text;
        ValueId const size = ReadChoice(name);
        // Decided by the table and not by the quotation marks: a value without a row is the
        // printer's own, so nothing but the file can tell its sides.
        bool const isOwn = !FindValueRow(size.GetValueEnum());
        if (!sides) {
            // The sides must come from a line before this one that was accepted; those stated
            // earlier in the same line are still in the statement and don't count yet.
            if (isOwn && !std::ranges::count(pageSizes_, size, &DescribedPageSize::value))
                Refuse("%s has no sides: write %s 21000x29700", name, name);
            return size;
        }
        // Sides fit only a name that stands for a single size: the printer's own, or one with a
        // row among the page sizes. Other values are refused when sides follow them, as are sides
        // below 1.
        bool const isOneSize =
            isOwn || std::ranges::count(PageSizeRows(), size.GetValueEnum(), &PageSizeRow::value);
        if (!isOneSize || sides->lower < 1 || sides->upper < 1)
            Refuse("%s can't have the sides %s", name, text.substr(blank + 1));
        // Kept in the statement for now. Add passes them on to the following lines only once it
        // has accepted this one. 9700x15100 means 97 by 151 millimetres.
        statement.pageSizes.push_back({size, Dimension(sides->lower, kHundredthMillimetre),
                                       Dimension(sides->upper, kHundredthMillimetre)});
        return size;
    }
    Statement ReadOptions() {
        Statement result;
        // Nothing stands behind the equals sign and users name the values, so there is neither a
        // choice nor a default. For other settings an empty text goes on as one empty choice.
        result.isUserDefinable = text_.empty() && IsNamedByUsers();
        if (result.isUserDefinable) return result;
        std::string items;
        bool const isPageSize = feature_.GetFeatureEnum() == kPageSize;
        for (std::string_view const text : GetChoices()) {
            try {
                ValueId const choice = isPageSize ? ReadPageSize(text, result) : ReadChoice(text);
                std::string const value = choice.GetValueName().ToUtf8();
                // No item yet means that this is the first accepted choice, and it becomes the
                // default. If the first one of a line is refused, the second takes its place.
                if (items.empty())
                    result.defaultValue = MakeDefault(MakeText(GetDefaultName(), GetSyntax(), value));
                items += MakeText(kItem, GetSyntax(), value);
            } catch (Mistake const& mistake) {
                // Only this choice is lost; the message goes back through Add to the list of
                // mistakes.
                result.mistakes.push_back(mistake.text);
            }
        }
        // Each choice has ended up either in the items or among the mistakes, and there is at
        // least one choice, so a first mistake exists here. It then refuses the whole line.
        if (items.empty()) throw Mistake{result.mistakes.front()};
        result.capability = MakeCapability(CAPTYPE_SUPPORTED_VALUES, items);
        return result;
    }

    // The default and the ranges; without one it can't be changed.
    Statement ReadNumbers() {
        // "1, 1..999" has the default 1 and one range. ", 1..999" has an empty first part, hence
        // no number and no default, but still the range.
        auto const value = ReadInteger(values_[0]);
        if (hasDefault_ && !value) Refuse("%s is %s, but must begin with a whole number", name_, values_[0]);
        std::vector<Range> ranges;
        for (std::size_t i = 1; i < values_.size(); ++i) {
            auto const range = ReadPair(values_[i], "..");
            if (!range || range->lower > range->upper)
                Refuse("%s has the range %s, but must have one as 1..999", name_, values_[i]);
            ranges.push_back(*range);
        }
        // Without a range the line has a single part, which counts as the default and was checked
        // above, so the value is there. "5" becomes the range 5..5.
        if (ranges.empty()) ranges.push_back({*value, *value});
        // The default has to lie in at least one of the ranges, with both ends included: 1000 is
        // refused for 1..999.
        if (value && std::ranges::none_of(
                         ranges, [&](Range const& r) { return r.lower <= *value && *value <= r.upper; }))
            Refuse("%s is %d, which is outside of its range", name_, *value);
        // The 0 doesn't reach the document: the value is missing only when the line has no
        // default, and then MakeDefault returns nothing.
        return {MakeRangeCapability(ranges), MakeDefault(MakeInteger(GetDefaultName(), value.value_or(0)))};
    }
    // Tries the list of ranges first. A setting without that capability gets a single range, which
    // is an element of its own under the capability's name and has no room for a second one.
    Element MakeRangeCapability(std::vector<Range> const& ranges) {
        std::string items;
        for (auto const& range : ranges) items += MakeRange(kItem, range);
        if (Element const list = MakeCapability(CAPTYPE_LIST_OF_RANGES, items); !list.empty()) return list;
        if (ranges.size() > 1) Refuse("%s can have one range only", name_);
        auto const type =
            feature_.GetSyntax() == AVTE_DIMENSION ? CAPTYPE_DIMENSION_RANGE : CAPTYPE_INT_RANGE;
        return MakeRange(GetCapabilityName(type), ranges[0]);
    }

    // Unlike in ReadOptions, one bad resolution refuses the whole line.
    Statement ReadResolutions() {
        std::string items;
        for (auto const& value : GetChoices()) {
            auto const dots = ReadPair(value, "x");
            if (!dots || dots->lower < 1 || dots->upper < 1)
                Refuse("%s is %s, but must be a resolution as 600x600", name_, value);
            items += MakeResolution(kItem, *dots);
        }
        // The first choice exists and has passed the check in the loop, so reading it again yields
        // a pair.
        return {MakeCapability(CAPTYPE_SUPPORTED_VALUES, items),
                MakeDefault(MakeResolution(GetDefaultName(), *ReadPair(GetChoices()[0], "x")))};
    }

    // Held by reference, as are the page sizes, and the text is a view: a reader must not outlive
    // what it was given. Add uses it as a temporary for one line.
    FeatureId const& feature_;
    std::string const name_;
    std::string_view const text_;
    std::vector<std::string_view> const values_;
    // False only when the line begins with a comma and more follows. An empty line has one part
    // and counts as having a default. Declared after the values, because it is computed from them.
    bool const hasDefault_;
    std::vector<DescribedPageSize> const& pageSizes_;
};

// A collection of the printer's settings, first of all the job, with what is described of it.
struct Collection {
    FeatureId feature;
    std::string capabilities = {};  // of its members, as the next
    std::string defaults = {};
    std::vector<FeatureId> members = {};
    std::vector<FeatureId> required = {};
    std::vector<FeatureId> userDefinable = {};
    std::vector<Collection> inner = {};

    bool HasMember(FeatureId const& member) const { return std::ranges::count(members, member) != 0; }
    // Several lines pass through the same collection, so repeated calls must add it only once.
    // Being required sticks: one line that demands the member is enough, and a later optional one
    // doesn't take it back.
    void AddMember(FeatureId const& member, bool isRequired) {
        if (!HasMember(member)) members.push_back(member);
        if (isRequired && std::ranges::count(required, member) == 0) required.push_back(member);
    }
    // The reference holds until another collection is added to the same list, which may move the
    // elements. Add avoids that by only ever stepping downwards.
    Collection& GetInner(FeatureId const& member) {
        auto const found = std::ranges::find(inner, member, &Collection::feature);
        return found != inner.end() ? *found : inner.emplace_back(Collection{member});
    }

    // Job tickets have the sides of a size, and dialogs show its name.
    void CompleteSizes() {
        // Either of the two brings in the other along with both dimensions, none of them required.
        // Must run before anything is written, as the lists of members would lack them otherwise.
        if (HasMember(kPageSize) || HasMember(kSides)) {
            for (tagFeatureEnum const size : {kPageSize, kSides}) AddMember(size, false);
            for (tagFeatureEnum const side : FeaturesNamed("x-dimension", "y-dimension"))
                GetInner(kSides).AddMember(side, false);
        }
        // Starts only after GetInner may have enlarged the list; the calls within add to the inner
        // lists, not to this one.
        for (Collection& each : inner) each.CompleteSizes();
    }

    // The collection's members are listed beside it. Inside it stand those that must have a value, and those
    // that take what users name.
    void WriteCapabilities(ByteBuffer& document) const {
        document.append(capabilities);
        for (Collection const& each : inner) {
            // Here it stands under the name of its companion.
            auto const context = each.feature.TryToGetCorrespondingContextFeature();
            std::string const tag = (context ? *context : each.feature).GetUniqueName().ToUtf8();
            document.append("<" + tag + " syntax=\"collection\">");
            each.WriteCapabilities(document);
            document.append("</" + tag + ">");
        }
        // Named after the job at any depth; which collection is meant follows from the element
        // around it.
        document.append(MakeFeatureList(kJobFeature, CAPTYPE_REQUIRED_FEATURES, required));
        if (!userDefinable.empty())
            document.append(MakeFeatureList(kJobFeature, CAPTYPE_USER_DEFINABLE, userDefinable));
        // Each level lists the members of the collections in it. The job has no level above, so
        // Finish writes its members.
        for (Collection const& each : inner) each.WriteMembers(document);
    }
    void WriteMembers(ByteBuffer& document) const {
        document.append(MakeFeatureList(feature.GetFeatureEnum(), CAPTYPE_SUPPORTED_FEATURES, members));
    }
    // Collections are written even when no default stands in them, apart from the two cases that
    // are skipped. One is the collection of sides, which CompleteSizes may have added although no
    // line stated any.
    void WriteDefaults(ByteBuffer& document) const {
        document.append(defaults);
        for (Collection const& each : inner) {
            if (each.feature.GetUniqueSyntax() != AVTE_LISTOFATTRIBUTES) continue;  // such lists begin empty
            if (each.feature == kSides && each.defaults.empty()) continue;          // no sides are no size
            std::string const tag = each.feature.GetUniqueName().ToUtf8();
            document.append("<" + tag + " syntax=\"collection\">");
            each.WriteDefaults(document);
            document.append("</" + tag + ">");
        }
    }
};

// Job tickets leave out a setting for which they have no place.
bool CanStandInJobs(FeatureId const& feature) {
    constexpr tagFeatureEnum kKeptByThePrinter = FeatureNamed("image-overlay-database");
    // ReadPath asks this only of the first part of a path. Inside a collection the setting may
    // stand without a category.
    return feature.GetKpifParticipationEnum() == E_KPIF_NO_PARTICIPATION ||
           feature.GetFeatureEnum() == kKeptByThePrinter ||
           FindKpifCategory(feature.GetUniqueName().ToUtf8());
}

// Gathers the accepted lines. Add is called for each in the order of the file, then Finish once:
// it completes the sizes in the tree, after which a further line for such a member would count as
// a repetition.
class Description {
public:
    // Changes nothing when it refuses the line. The mistakes that it answers cost single choices.
    std::vector<CKString> Add(std::string_view name, std::string_view values) {
        auto collections = ReadPath(name);
        // A copy, so it survives the removal from the path that follows. What remains there are
        // the collections around the setting.
        auto const [feature, isRequired] = collections.back();
        collections.pop_back();
        // Read before the tree is touched, so a refusal here leaves the job as it was.
        Statement statement = StatementReader(feature, values, pageSizes_).Read();
        // Pages are on the size of the job until somebody gives them another, if they can have several.
        bool const isOpenSize =
            !collections.empty() && IsOfPages(FeatureIdWithContext(collections[0].feature)) &&
            (feature == kPageSize || collections.back().feature == kSides) && Split(values, ',').size() > 1;
        // For a cover with "iso-a4, iso-a3" the choices stay in the capability, but no default is
        // written. The empty default also keeps the setting from being required below.
        if (isOpenSize) statement.defaultValue.clear();

        Collection* collection = &job_;
        for (auto const& next : collections) {
            // A question mark at the setting makes the collections around it optional for this
            // line as well, while one at a collection affects that collection alone: in
            // cover-front?/media-col/media-color a cover may be missing, but if there is one, it
            // needs the media-col.
            collection->AddMember(next.feature,
                                  isRequired && next.isRequired && !(isOpenSize && next.feature == kSides));
            collection = &collection->GetInner(next.feature);
        }
        // The first line for a setting counts. Elements are only appended, so a second line would
        // put another default beside the first.
        if (collection->HasMember(feature)) Refuse("%s stands there twice", name);
        // Something can be demanded only when a job begins with it, so a line without a default,
        // such as ", standard", leaves the setting optional.
        collection->AddMember(feature, isRequired && !statement.defaultValue.empty());
        if (statement.isUserDefinable) collection->userDefinable.push_back(feature);
        collection->capabilities += statement.capability;
        collection->defaults += statement.defaultValue;
        // From here on, later lines can name these sizes without sides.
        pageSizes_.insert(pageSizes_.end(), statement.pageSizes.begin(), statement.pageSizes.end());
        return std::move(statement.mistakes);
    }

    std::vector<DescribedPageSize> const& GetPageSizes() const { return pageSizes_; }
    ByteBuffer Finish() {
        // Each accepted line adds at least one member to the job, so no members means that nothing
        // is described, and the document stays empty instead of being a frame without content.
        if (job_.members.empty()) return {};
        job_.CompleteSizes();
        ByteBuffer document;
        document.append(
            R"(<kcap vrax-version="2.07" version="3.0" xml:lang="en-US"><capabilities-attributes>)");
        job_.WriteCapabilities(document);
        job_.WriteMembers(document);
        document.append("</capabilities-attributes><default-settings-attributes>");
        job_.WriteDefaults(document);
        document.append("</default-settings-attributes></kcap>");
        return document;
    }

private:
    struct Part {
        FeatureId feature;
        bool isRequired;
    };

    // Checks each part against the one before it. The result has at least one part, because Split
    // returns one and an unknown name is refused, so Add can take the last without asking.
    static std::vector<Part> ReadPath(std::string_view name) {
        constexpr std::size_t kDeepest = 10;
        std::vector<Part> path;
        for (std::string_view part : Split(name, '/')) {
            // Such pages print as the job does in all that they don't state themselves.
            bool const isForPages = !path.empty() && path[0].feature.GetFeatureEnum() == kExceptions;
            bool const isOptional = part.ends_with('?');
            if (isOptional) part.remove_suffix(1);
            auto const feature = FeatureId::Find(part);
            if (!feature) Refuse("there is no setting %s", part);
            if (!path.empty() &&
                !CapabilityId::DoesCapabilityIdExist(path.back().feature, CAPTYPE_SUPPORTED_FEATURES))
                Refuse("%s is no collection", path.back().feature.GetUniqueName());
            // Members of the media collection are refused anywhere but directly inside it, and the
            // message shows the path to write.
            bool const isInMedia = !path.empty() && path.back().feature.GetFeatureEnum() == kMediaCollection;
            if (!isInMedia && IsMemberOfMediaCollection(feature->GetFeatureEnum()))
                Refuse("%s stands in a media-col: write media-col/%s = ...", part, part);
            if (feature->GetCapabilitySourceEnum() != E_CAPSOURCE_DEVICE)
                Refuse("%s is a setting of the driver, not of the printer", part);
            if (path.empty() && !CanStandInJobs(*feature))
                Refuse("job tickets have %s only in a collection: write .../%s = ...", part, part);
            path.push_back({*feature, !isOptional && !isForPages});
            // Ten parts pass, the setting included, and the eleventh is refused. This bounds how
            // deep the lines can make CompleteSizes and the writing methods recurse.
            if (path.size() > kDeepest) Refuse("%s is nested too deeply", name);
        }
        return path;
    }

    Collection job_{kJobFeature};
    std::vector<DescribedPageSize> pageSizes_;
};

}  // namespace

DescribedSettings ReadDescribedSettings(std::string_view text, std::string const& fileName) {
    DescribedSettings result;
    Description description;
    for (auto const& line : platform::ReadIniLines(text)) {
        auto const tell = [&](CKString const& mistake) {
            result.mistakes.push_back(fileName + ":" + std::to_string(line.number) + ": " + mistake.ToUtf8());
        };
        try {
            // Only a missing value is refused here. An empty one goes on to Add, since it has a
            // meaning for settings whose values users name.
            if (!line.value) Refuse("%s has no value: write %s = ...", line.name, line.name);
            for (CKString const& mistake : description.Add(line.name, *line.value)) tell(mistake);
        } catch (Mistake const& mistake) {
            tell(mistake.text);
        }
    }
    // Written only now, since any line may add to a collection that an earlier one began.
    result.document = description.Finish();
    result.pageSizes = description.GetPageSizes();
    return result;
}

// Replaces all that an earlier call has read. If the text stays empty, there are no lines, and the
// reply is empty too.
void DevCapInterface::Initialize(ProductData const& product) {
    ByteBuffer text;
    product.LoadFile(kSettingsFile, text);
    auto settings = ReadDescribedSettings(text.View(), product.GetPath(kSettingsFile).ToUtf8());
    reply_ = std::move(settings.document);
    pageSizes_ = std::move(settings.pageSizes);
    // Cleared first, as the loop only appends.
    mistakes_ = {};
    for (auto const& mistake : settings.mistakes) mistakes_ += mistake + "\n";
}

// Overwrites both arguments with copies, which callers may change. Whether anything was described
// shows in an empty reply, not in the result.
bool DevCapInterface::GetCapabilitiesReply(ByteBuffer& reply, CKString& mistakes) const {
    reply = reply_;
    mistakes = mistakes_;
    return true;
}

}  // namespace drv

// Page sizes: the built-in table, sizes added by users, forms and devices, and what the registry keeps.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>

#include "base/exception.h"
#include "base/user.h"
#include "datamodel/dictionaries/pagesizedictionary.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagValueEnum kLetter = ValueNamed(kMediaSizeOption, "na-letter");
constexpr tagValueEnum kA4 = ValueNamed(kMediaSizeOption, "iso-a4");

Dimension Millimetres(double value) { return Dimension(value, kMillimetre); }

// Writes a size in the shape in which the dictionary reads it: a key of its own below "Kelvo
// Custom Paper Sizes", with sides in thousandths of a millimetre, so 100000 is 100 mm. Call it
// before making a dictionary, which reads the sizes in its constructor.
void StoreCustomSize(CKString const& name, int width, int length, bool isMetric) {
    User user("PrinterDriver");
    // A name can't serve as key as it stands: "a\b" contains the separator of registry keys and
    // still has to come back whole.
    CKString const key = "Kelvo Custom Paper Sizes\\" + PageSizeDictionary::GetRegistryNameOfCustomSize(name);
    user.StoreUserDataLongInRegistry(key, "WidthInThousandthsOfAMillimeter", width);
    user.StoreUserDataLongInRegistry(key, "LengthInThousandthsOfAMillimeter", length);
    user.StoreUserDataBooleanInRegistry(key, "IsMetricUnits", isMetric);
}

}  // namespace

TEST(PageSizeDictionary, HoldsTwoSizesOrAll) {
    PageSizeDictionary const small(nullptr, false);
    EXPECT_TRUE(small.Exists(kLetter));
    EXPECT_TRUE(small.Exists(kA4));
    EXPECT_FALSE(small.AnyExist(PAGE_SIZE_TYPE_KELVO_ENVELOPE));
    PageSizeDictionary const all(nullptr, true);
    // The two types together make up the built-in table, so a row of a third type would fail here.
    EXPECT_EQ(all.GetPageSizeEntryRefs(PAGE_SIZE_TYPE_KELVO_STANDARD).size() +
                  all.GetPageSizeEntryRefs(PAGE_SIZE_TYPE_KELVO_ENVELOPE).size(),
              PageSizeRows().size());
    EXPECT_EQ(all.GetPageSizeEntryRefs(9).front()->GetValueId(), ValueId(kA4));
    EXPECT_FALSE(all.AnyExist(0)) << "many sizes have no form, but that is no number to look for";
}

TEST(PageSizeDictionary, AnswersLetterForWhatIsNoSize) {
    PageSizeDictionary const sizes(nullptr, false);
    EXPECT_EQ(sizes.GetPageSizeEntryRef(kUnspecified).GetValueId(), ValueId(kLetter));
    // The type shows that this is an entry of its own, held by the small dictionary too, and not
    // the letter that stands in for unknown values.
    EXPECT_EQ(sizes.GetPageSizeEntryRef(tagValueEnum{6730}).GetType(), PAGE_SIZE_TYPE_PRIVATE);
}

TEST(PageSizeDictionary, TheCustomSizeKeepsItsAddressWhenItsUnitsChange) {
    PageSizeDictionary sizes(nullptr, false);
    // The reference is taken before the units change and read afterwards, so the entry has to be
    // changed in place and not replaced.
    auto const& custom = sizes.GetPageSizeEntryRef(tagValueEnum{6730});
    sizes.DefaultCustomSizeUnitsChanged(kMillimetres);
    EXPECT_EQ(custom.GetLength(), Millimetres(297));
    sizes.DefaultCustomSizeUnitsChanged(kInches);
    EXPECT_EQ(custom.GetLength(), Dimension(11, kInch));
}

TEST(PageSizeDictionary, FindsSizesThatAreEqualInWholeMillimetresInTableOrder) {
    PageSizeDictionary const sizes(nullptr, true);
    std::vector<int> found;
    // The longer side is given first, yet sizes of 176 x 250 mm are found: the order of the sides
    // doesn't matter.
    for (auto const* entry : sizes.GetPageSizeEntryRefs(Millimetres(250), Millimetres(176)))
        found.push_back(entry->GetValueId().GetValueEnum());
    EXPECT_EQ(found, (std::vector{6446, 6455}));
    // Compared in whole millimetres this is 305 x 457, so a side may be some tenths off.
    EXPECT_EQ(sizes.GetPageSizeEntryRefs(Millimetres(304.8), Millimetres(456.9)).size(), 2u);
    // 1e15 mm doesn't fit a 32-bit integer. Such a side has to find nothing instead of wrapping
    // round to some real size.
    EXPECT_FALSE(sizes.AnyExist(Dimension(1e15, kMillimetre), Millimetres(1)));
}

TEST(PageSizeDictionary, NamesAStandardSizeThatIsThere) {
    PageSizeDictionary sizes(nullptr, true);
    // The dimensions are those of A4, so no entry is added: A4 itself takes the name and the form
    // number 77, and is no longer found under its old number 9.
    auto const& named = sizes.AddNewEntry(Millimetres(210), Millimetres(297), kMillimetres,
                                          PAGE_SIZE_TYPE_MS_STANDARD, "House paper", 77, "");
    EXPECT_EQ(named.GetValueId(), ValueId(kA4));
    EXPECT_EQ(PageSize(sizes, &named).GetDisplayString(), "House paper");
    EXPECT_TRUE(sizes.AnyExist(77));
    EXPECT_FALSE(sizes.AnyExist(9));
}

TEST(PageSizeDictionary, MakesAStandardSizeWhereOnlyCustomOnesHaveTheDimensions) {
    PageSizeDictionary sizes(nullptr, false);
    auto const add = [&](PageSizeTypeEnum type, char const* name) {
        return sizes.AddNewEntry(Millimetres(50), Millimetres(60), kMillimetres, type, name, 0, "")
            .GetValueId();
    };
    ValueId const custom = add(PAGE_SIZE_TYPE_MS_CUSTOM, "Label");
    // A name that is taken gets a number behind it, so both labels stay apart although their sides
    // are equal too.
    ValueId const second = add(PAGE_SIZE_TYPE_MS_CUSTOM, "Label");
    EXPECT_EQ(custom.GetValueName(), "Label");
    EXPECT_EQ(second.GetValueName(), "Label 2");
    // Unlike A4 above, the two labels aren't renamed: custom sizes with the same sides don't count
    // as a match for a standard one.
    EXPECT_EQ(add(PAGE_SIZE_TYPE_MS_STANDARD, "Ticket").GetValueName(), "Ticket");
}

TEST(PageSizeDictionary, ReplacedEntriesAreFoundUnderTheirNewKeysOnly) {
    PageSizeDictionary sizes(nullptr, false);
    auto const& letter = sizes.GetPageSizeEntryRef(kLetter);
    EXPECT_TRUE(sizes.AnyExist(letter.GetDefaultDisplayString()));
    // The entry keeps its address, which is why "letter" can still be used below, while the lookup
    // by name moves from the default text to "Brief".
    EXPECT_EQ(&sizes.SetOverrideDisplayString(letter, "Brief"), &letter);
    EXPECT_TRUE(sizes.AnyExist(CKString("Brief")));
    EXPECT_FALSE(sizes.AnyExist(letter.GetDefaultDisplayString()));
    PageSizeDictionary const other(nullptr, true);
    // The entry comes from the full dictionary and the small one doesn't hold its value, so the
    // change is refused.
    EXPECT_THROW(sizes.SetMsId(other.GetPageSizeEntryRef(tagValueEnum{6431}), 5), ExceptionUnknownKeyRequest);
}

TEST(PageSize, UnsetMarginsAreTheDictionarys) {
    PageSizeDictionary sizes(nullptr, false);
    PageSize a4(sizes, &sizes.GetPageSizeEntryRef(kA4));
    PageMargins const defaults = {Millimetres(1), Millimetres(2), Millimetres(3), Millimetres(4)};
    sizes.SetDefaultMargins(defaults);
    // The page size was made before the defaults were set: unset margins are looked up when asked
    // for, not copied at the start.
    EXPECT_EQ(a4.GetMargins(), defaults);
    // The initial value marks a margin as unset. Margins fall back one by one, so only the second
    // becomes the default of 2 mm.
    a4.SetMargins({Millimetres(9), sizes.GetInitialMarginValue(), Millimetres(9), Millimetres(9)});
    EXPECT_EQ(a4.GetMargins(), (PageMargins{Millimetres(9), Millimetres(2), Millimetres(9), Millimetres(9)}));
}

TEST(PageSizeName, GivesTheShorterSideFirst) {
    struct Case {
        Dimension one, other;
        tagValueEnum units;
        char const* name;
    };
    // Inches close to a whole number are written as that number: 3.981 and 6.019 are 0.019 off and
    // give "4 x 6", but 3.98 and 6.02 are 0.02 off and stay.
    for (auto const& c : {Case{Millimetres(297), Millimetres(210), kMillimetres, "210 x 297 mm"},
                          Case{Dimension(8.27, kInch), Dimension(5.83, kInch), kInches, "5.83 x 8.27"},
                          Case{Dimension(3.981, kInch), Dimension(6.019, kInch), kInches, "4 x 6"},
                          Case{Dimension(3.98, kInch), Dimension(6.02, kInch), kInches, "3.98 x 6.02"}})
        EXPECT_EQ(PageSizeDictionaryEntry::GetPageSizeStringFromDimensions(c.one, c.other, c.units, false),
                  c.name);
}

TEST(CustomSizes, AreReadWithTheirFormNumbers) {
    StoreCustomSize("Postcard", 100000, 150000, true);
    // Apart from the case of one letter this is the name under which the counter of form numbers
    // is stored. The size has to be read as a size all the same.
    StoreCustomSize("Next Custom Form ID", 200000, 100000, false);
    StoreCustomSize("a\\b", 300000, 300000, true);
    PageSizeDictionary const sizes(nullptr, false);
    std::map<CKString, int> numbers;
    for (auto const* entry : sizes.GetPageSizeEntryRefs(PAGE_SIZE_TYPE_KELVO_CUSTOM))
        numbers[entry->GetOverrideDisplayString()] = entry->GetMsId();
    EXPECT_EQ(numbers, (std::map<CKString, int>{
                           {"Next Custom Form ID", 10001}, {"Postcard", 10002}, {"a\\b", 10000}}));
    EXPECT_TRUE(ValueId::DoesValueIdExist(kMediaSizeOption, "custom_size[Postcard]"));
    EXPECT_EQ(sizes.GetPageSizeEntryRefs(Millimetres(100), Millimetres(150)).size(), 1u);
    EXPECT_EQ(PageSizeDictionary::GetCustomSizeMsId("Postcard"), 10002) << "a name keeps its number";
    // A name without a stored size gets the next free number as well.
    EXPECT_EQ(PageSizeDictionary::GetCustomSizeMsId("another"), 10003);
}

TEST(CustomSizes, GetNumbersOfTheirOwnWhenManyProcessesStartAtOnce) {
    constexpr int kSizes = 40, kProcesses = 4;
    for (int size = 0; size < kSizes; ++size)
        StoreCustomSize(KelvoUtilities::SafeFormatString("%.2d", size), 100000, 150000, true);
    std::vector<pid_t> children;
    for (int process = 0; process < kProcesses; ++process) {
        // The sizes are stored without numbers, so the children compete to number the same forty
        // names.
        children.push_back(fork());
        if (children.back() != 0) continue;
        PageSizeDictionary(nullptr, false);
        // Leaves without the exit handlers and buffered output that the child has inherited from
        // the test program.
        _exit(0);
    }
    for (pid_t const child : children) {
        // Starts as a failure, so that a child that can't be waited for isn't taken for a success.
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    std::set<int> numbers;
    for (int size = 0; size < kSizes; ++size)
        numbers.insert(PageSizeDictionary::GetCustomSizeMsId(KelvoUtilities::SafeFormatString("%.2d", size)));
    EXPECT_EQ(numbers.size(), kSizes + 0u);
    EXPECT_EQ(*numbers.rbegin(), 10000 + kSizes - 1) << "no number is given in vain";
}

TEST(CustomSizes, FormNumbersBelowTenThousandCountAsNone) {
    User("PrinterDriver")
        .StoreUserDataLongInRegistry("Generated Custom Form Ids", "Next Custom Form Id", 500);
    EXPECT_EQ(PageSizeDictionary::GetCustomSizeMsId("first"), 10000);
}

TEST(CustomSizes, AreUsedWithoutANumberThatCantBeStored) {
    StoreCustomSize("Postcard", 100000, 150000, true);
    // Otherwise the signal for a file that grows beyond the limit would end the process; ignored,
    // it lets the write fail with an error.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit becomes 0. The hard one is kept, so that the usual limit can be set
    // again below.
    rlimit const full{0, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);  // as on a disk without space
    EXPECT_ANY_THROW(PageSizeDictionary::GetCustomSizeMsId("Postcard"));
    // Asking for a number fails, but the constructor has to get over that and keep the size.
    EXPECT_NO_THROW(EXPECT_EQ(PageSizeDictionary(nullptr, false).GetCustomSizes().size(), 1u));
    setrlimit(RLIMIT_FSIZE, &usual);
}

TEST(CustomSizes, AreNotReadInThePrintSpooler) {
    StoreCustomSize("Postcard", 100000, 150000, true);
    // The temporary stream is closed at the end of this statement, so the setting is on disk
    // before the dictionary is made.
    std::ofstream(std::string(std::getenv("DRV_ROOT")) + "/session.ini") << "print-spooler=yes\n";
    EXPECT_FALSE(PageSizeDictionary(nullptr, false).AnyExist(PAGE_SIZE_TYPE_KELVO_CUSTOM));
}

}  // namespace drv

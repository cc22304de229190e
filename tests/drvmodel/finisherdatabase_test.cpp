// What finishers can do: the installed document, and one that a product brings.
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "base/product.h"
#include "datamodel/attributes/attributeid.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/finisherdatabase.h"
#include "platform/files.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kFinisher = FeatureNamed("installable-output-delivery-unit-actual");
constexpr tagFeatureEnum kPuncher = FeatureNamed("installable-hole-punch-unit-actual");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");

// The name is looked up through ValueId at run time, so tables of plain strings such as the one in
// the second test can use it.
tagValueEnum Finishing(char const* name) { return ValueId(kFinishings, name).GetValueEnum(); }

// The temporary stream is closed at the end of its statement, so the text is on disk before
// ProductData gets the folder. Each call overwrites the same finishers.xml, so only the latest
// document is there to be read.
ProductData ProductWith(std::string const& finishers) {
    auto const folder = platform::StateFolder() / "products" / "EC20";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "finishers.xml") << finishers;
    return ProductData(folder);
}

}  // namespace

TEST(FinisherDatabase, KnowsTheInstalledUnits) {
    FinisherDatabase database;
    ASSERT_TRUE(database.initialize({}));
    int units = 0, withTemplates = 0;
    // Not every value in this range is a finisher. For the others getFinisher returns null, which
    // adds nothing to either count.
    for (int value = 5001; value < kFirstDynamicValue; ++value) {
        auto const* const unit = database.getFinisher(tagValueEnum{value});
        units += unit != nullptr;
        withTemplates += unit && unit->doesSupportCustomFinishing();
    }
    // Both counts depend on the installed document, so they have to be changed together with it.
    EXPECT_EQ(units, 95);
    EXPECT_EQ(withTemplates, 33);

    auto const* const booklets = database.getFinisher(ValueNamed(kFinisher, "br-finisher-booklet-maker"));
    ASSERT_TRUE(booklets);
    std::vector<tagValueEnum> staples;
    booklets->getSupportedStaplingValues(staples);
    // The vectors are compared item by item, so the order counts too, and it is not by number:
    // 2000 comes before 110.
    EXPECT_EQ(staples, (std::vector{Finishing("20"), Finishing("28"), Finishing("2000"), Finishing("110")}));
    EXPECT_TRUE(booklets->doesSupportValue(Finishing("113")));
    EXPECT_TRUE(booklets->doesSupport1Staple() && booklets->doesSupport2Staple() &&
                booklets->doesSupportFold());
    EXPECT_FALSE(booklets->doesSupport4Staple() || booklets->doesSupportBookletMaker());

    // "not-installed" has an entry of its own rather than a null pointer, and it is the entry that
    // says there is no punching.
    auto const* const noPunch = database.getPuncher(ValueNamed(kPuncher, "not-installed"));
    ASSERT_TRUE(noPunch);
    EXPECT_FALSE(noPunch->doesSupportPunch());
    EXPECT_TRUE(database.getPuncher(ValueNamed(kPuncher, "punch-unknown"))->doesSupportPunchOn());
    EXPECT_TRUE(
        database.getFinisher(ValueNamed(kFinisher, "not-installed"))->doesSupportValue(Finishing("3")));
    // A puncher's value is no key for finishers, so the two lookups do not answer for each other.
    EXPECT_EQ(database.getFinisher(ValueNamed(kPuncher, "punch-unknown")), nullptr);
}

TEST(FinisherDatabase, TellsWhatEachFinishingStandsFor) {
    struct Case {
        char const* finishing;
        bool (FinisherDBEntry::*isSupported)() const noexcept;
        // Compared with doesSupportStaple for each finishing, also where another question is the
        // main one. The centre staple "32" therefore must not count as an ordinary staple.
        bool isStaple;
    };
    using Entry = FinisherDBEntry;
    for (auto const& c : {Case{"13", &Entry::doesSupportBookletMaker, false},
                          {"23", &Entry::doesSupport1Staple, true},
                          {"31", &Entry::doesSupport2Staple, true},
                          {"32", &Entry::doesSupportCenterStaple, false},
                          {"43", &Entry::doesSupport4Staple, true},
                          {"44", &Entry::doesSupportStaple, true},
                          {"2000", &Entry::doesSupportStaple, true},
                          {"92", &Entry::doesSupportPunch, false},
                          {"5", &Entry::doesSupportPunch, false},
                          {"254", &Entry::doesSupportCoilPunch, false},
                          {"1011", &Entry::doesSupportZFold, false},
                          {"1012", &Entry::doesSupportFold, false},
                          {"52", &Entry::doesSupportBind, false},
                          {"111", &Entry::doesSupportBooklet, false}}) {
        // A new entry for each case holds one finishing only, so no earlier case can make the
        // answer true.
        FinisherDBEntry entry(ValueNamed(kFinisher, "bfm"));
        entry.addFinishingValue(Finishing(c.finishing));
        EXPECT_TRUE((entry.*c.isSupported)()) << c.finishing;
        EXPECT_EQ(entry.doesSupportStaple(), c.isStaple) << c.finishing;
    }
}

TEST(FinisherDatabase, TakesTheProductsUnitsInPlaceOfTheInstalledOnes) {
    FinisherDatabase database;
    // The first unit has no name and is passed over without failing the whole document. The second
    // has stray text and an <other> element among its finishings, and the third repeats the
    // second's name with no finishings at all.
    EXPECT_TRUE(database.initialize(ProductWith(
        "<any><installable-output-delivery-unit-actual><finishings/></"
        "installable-output-delivery-unit-actual>"
        "<installable-output-delivery-unit-actual><name>folding-robot</name><finishings>"
        "<value>1000</value>text<other>20</other></finishings></installable-output-delivery-unit-actual>"
        "<installable-output-delivery-unit-actual><name>folding-robot</name>"
        "</installable-output-delivery-unit-actual></any>")));
    auto const* const robot = database.getFinisher(ValueId(kFinisher, "folding-robot").GetValueEnum());
    ASSERT_TRUE(robot);
    EXPECT_TRUE(robot->doesSupportFold()) << "the first definition counts";
    // 20 is among the stapling values of the booklet maker above, but here it stands in <other>
    // instead of <value>, so it is not taken.
    EXPECT_FALSE(robot->doesSupportStaple());
    // The product's document replaces the installed one and is not merged with it, so a unit that
    // only the installed one has is gone.
    EXPECT_EQ(database.getFinisher(ValueNamed(kFinisher, "bfm")), nullptr);

    FinisherDatabase none;
    // The document breaks off inside a tag. The database then stays without units and does not
    // fall back on the installed ones.
    EXPECT_FALSE(none.initialize(ProductWith("<any><installable")));
    EXPECT_EQ(none.getFinisher(ValueNamed(kFinisher, "bfm")), nullptr);
}

}  // namespace drv

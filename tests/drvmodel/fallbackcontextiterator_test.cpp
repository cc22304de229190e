#include "datamodel/datamodeldll/capabilities/fallbackcontextiterator.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

// Collections as capital letters, their companions for contexts as small ones, then two that aren't
// collections for contexts, and what stands in them.
std::map<char, tagFeatureEnum> const kFeatures = {
    {'A', FeatureNamed("cover-front")},    {'a', FeatureNamed("cover-front-context")},
    {'B', FeatureNamed("media-col")},      {'b', FeatureNamed("media-col-context")},
    {'C', FeatureNamed("media-size")},     {'c', FeatureNamed("media-size-context")},
    {'D', FeatureNamed("job-sheets-col")}, {'d', FeatureNamed("job-sheets-col-context")},
    {'E', FeatureNamed("insert-sheet")},   {'e', FeatureNamed("insert-sheet-context")},
    {'x', FeatureNamed("copies")},
};

FeatureIdWithContext FromText(std::string const& text) {
    FeatureIdWithContext path;
    for (char const letter : text)
        if (letter == '#')
            path.PushListOfValuesItemId(ListOfValuesItemId(3));
        else
            path.PushFeature(kFeatures.at(letter));
    return path;
}

std::string ToLetters(SettingIdWithContext const& path) {
    std::string text;
    for (auto const& element : path.GetElements()) {
        if (element->GetAttributeIdType() == AttributeId::kListOfValuesItem) {
            text += '#';
            continue;
        }
        for (auto const& [letter, feature] : kFeatures)
            if (static_cast<SettingId const&>(*element).GetFeatureEnum() == feature) text += letter;
    }
    return text.empty() ? "-" : text;
}

std::string GetCandidates(SettingIdWithContext const& setting, bool offersPlainCollection) {
    std::string text;
    FallbackContextIterator places(setting, offersPlainCollection);
    while (places.MoreContexts()) {
        if (!text.empty()) text += ' ';
        text += ToLetters(places.GetNext());
        if (!places.IsUnchangedCandidate()) text += '\'';
    }
    EXPECT_EQ(places.GetNext(), setting) << "after the end";
    return text;
}

}  // namespace

TEST(FallbackContexts, ComeFromTheNearestToThePlainSetting) {
    struct Case {
        char const* setting;
        bool offersPlainCollection;
        char const* candidates;
    };
    for (auto const& c : {
             Case{"x", true, ""},
             Case{"", true, ""},
             Case{"Ax", true, "ax' x"},
             Case{"Ax", false, "ax' x"},
             Case{"ax", true, "Ax' x"},
             Case{"E#x", true, "ex' x"},
             Case{"E#Bx", true, "E#bx' eBx' E#x ex' Bx bx' x"},
             Case{"ABCx", true,
                  "ABcx' AbCx' aBCx' ABx Abx' aBx' ACx Acx' aCx' Ax ax' BCx Bcx' bCx' Bx bx' Cx cx' x"},
             // A companion stands in no variant.
             Case{"aBCx", true,
                  "ABcx' AbCx' ABCx' aBx Abx' ABx' aCx Acx' ACx' ax Ax' BCx Bcx' bCx' Bx bx' Cx cx' x"},
             // A collection is its own last level, and what remains of it is the job.
             Case{"A", true, "a' -"},
             Case{"A", false, "a'"},
             Case{"AB", true, "Ab' aB' A a' B b' -"},
             Case{"AB", false, "Ab' aB' A a' B"},
         })
        EXPECT_EQ(GetCandidates(FromText(c.setting), c.offersPlainCollection), c.candidates) << c.setting;
}

TEST(FallbackContexts, AreLeftOutOneByOneInDeepPaths) {
    // Of each combination of levels, only the form in which it stands as it is.
    auto const getCombinations = [](char const* setting) {
        std::string text;
        FallbackContextIterator places(FromText(setting), true);
        std::size_t count = 0;
        while (places.MoreContexts()) {
            ++count;
            std::string const place = ToLetters(places.GetNext());
            if (places.IsUnchangedCandidate()) text += place + ' ';
        }
        return text + std::to_string(count);
    };
    EXPECT_EQ(getCombinations("ABCDx"), "ABCx ABDx ACDx ABx ACx ADx Ax BCDx BCx BDx Bx CDx Cx Dx x 47");
    EXPECT_EQ(getCombinations("ABCDEx"),
              "ABCDx ABCEx ABDEx ACDEx ABCx ABDx ACDx ABEx ACEx ADEx ABx ACx ADx AEx Ax "
              "BCDEx BCDx BCEx BDEx BCx BDx BEx Bx CDEx CDx CEx Cx DEx Dx Ex x 111");
}

TEST(FallbackContexts, OfCapabilitiesAreCapabilities) {
    CapabilityIdWithContext const setting(FromText("Ax"), CAPTYPE_INT_RANGE);
    FallbackContextIterator places(setting, false);
    EXPECT_EQ(places.GetNext(), CapabilityIdWithContext(FromText("ax"), CAPTYPE_INT_RANGE));
    EXPECT_EQ(places.GetNext(), CapabilityIdWithContext(FromText("x"), CAPTYPE_INT_RANGE));
    EXPECT_FALSE(places.MoreContexts());
}

}  // namespace drv

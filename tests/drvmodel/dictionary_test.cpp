// The template behind the vocabularies, with entries that have every kind of key.
#include <gtest/gtest.h>

#include "utilities/dictionary/dictionaryindexwithduplicate.h"
#include "utilities/dictionary/dictionaryindexwithunique.h"

namespace drv {

namespace {

// The entry of these tests: a number and names that must be unique, and a country that cities may
// share, so both kinds of index have a key to work with. Equality compares all members, which lets
// a test tell whether a failed replacement has touched the content.
struct City {
    int number;
    std::vector<CKString> names;
    int country;

    friend bool operator==(City const&, City const&) = default;
};

struct ByNumber : DictionaryIndexWithUnique<int, City> {
    int GetKey(City const& city, int, bool& more) const override {
        more = false;
        return city.number;
    }
};
struct ByName : DictionaryIndexWithUnique<CKString, City, CKStringHashTraits> {
    // Gives one name per call, counted from 0, and tells through more whether a further number is
    // left. With {"Köln", "Cologne"}, number 0 gives 1 < 2, so more is true; number 1 gives 2 < 2,
    // so it ends. The name is read without a check of the range, so a city without names must not
    // be asked for one.
    CKString GetKey(City const& city, int keyNumber, bool& more) const override {
        auto const index = static_cast<std::size_t>(keyNumber);
        more = index + 1 < city.names.size();
        return city.names[index];
    }
};
struct ByCountry : DictionaryIndexWithDuplicate<int, City> {
    int GetKey(City const& city, int, bool& more) const override {
        more = false;
        return city.country;
    }
};

struct Cities : testing::Test {
    // Declared before the pointers, because members are initialized in this order and AddIndex
    // needs the dictionary. The indexes are handed over to it and the pointers just borrow them.
    // ByNumber goes in first, and samples below that have a number but no names are found through
    // it.
    Dictionary<City> cities;
    ByNumber* byNumber = cities.AddIndex(std::make_unique<ByNumber>());
    ByName* byName = cities.AddIndex(std::make_unique<ByName>());
    ByCountry* byCountry = cities.AddIndex(std::make_unique<ByCountry>());

    City* Add(City city) { return cities.AddNewEntry(std::make_unique<City>(std::move(city))); }
    // The false makes an unknown country an empty list rather than an exception, so a test can
    // also expect that nobody is there.
    std::vector<int> NumbersIn(int country) const {
        std::vector<int> numbers;
        for (auto const* city : byCountry->GetEntryRefs(country, false)) numbers.push_back(city->number);
        return numbers;
    }
};

}  // namespace

TEST_F(Cities, AreFoundUnderEachOfTheirKeys) {
    City* const cologne = Add({1, {"Köln", "Cologne"}, 49});
    City* const bonn = Add({2, {"Bonn"}, 49});
    EXPECT_EQ(byNumber->GetEntryRef(2), bonn);
    EXPECT_EQ(byName->GetEntryRef(CKString("Köln")), cologne);
    EXPECT_EQ(byName->GetEntryRef(std::u16string_view(u"Cologne")), cologne);
    EXPECT_EQ(NumbersIn(49), (std::vector{1, 2}));

    EXPECT_FALSE(byName->Exists(CKString("cologne")));
    EXPECT_THROW(byName->GetEntryRef(CKString("cologne")), ExceptionUnknownKeyRequest);
    EXPECT_FALSE(byCountry->Exists(33));
    EXPECT_EQ(NumbersIn(33), std::vector<int>());
    EXPECT_THROW(byCountry->GetEntryRefs(33, true), ExceptionUnknownKeyRequest);
}

TEST_F(Cities, ADuplicateKeyAddsNothing) {
    Add({1, {"Bonn"}, 49});
    EXPECT_THROW(Add({1, {"Paris"}, 33}), ExceptionDuplicateDictionaryIndexEntry);
    // Number 2 and the first name are free here; the clash comes with the second name. None of the
    // free keys may be found afterwards.
    EXPECT_THROW(Add({2, {"Paris", "Bonn"}, 33}), ExceptionDuplicateDictionaryIndexEntry);
    EXPECT_EQ(byNumber->GetEntryRef(1)->country, 49);
    EXPECT_FALSE(byNumber->Exists(2));
    EXPECT_FALSE(byName->Exists(CKString("Paris")));
    EXPECT_FALSE(byCountry->Exists(33));
}

TEST_F(Cities, ALaterIndexKnowsWhatIsThereInTheOrderOfAdding) {
    // The numbers are unsorted, so a list ordered by key would begin with 3 and 8 and be told
    // apart from the order of adding.
    for (int number : {907, 3, 500, 12, 8}) Add({number, {CKString(std::to_string(number))}, 49});
    auto* const later = cities.AddIndex(std::make_unique<ByCountry>());
    Add({1, {"last"}, 49});
    std::vector<int> numbers;
    for (auto const* city : later->GetEntryRefs(49, true)) numbers.push_back(city->number);
    EXPECT_EQ(numbers, (std::vector{907, 3, 500, 12, 8, 1}));
}

TEST_F(Cities, ReplacingAnEntryMovesItToItsNewKeys) {
    City* const city = Add({1, {"Constantinople", "Byzantium"}, 39});
    Add({2, {"Ankara"}, 90});
    Add({3, {"Rome"}, 39});
    // The entry keeps its address while its content changes, so pointers handed out earlier still
    // lead to it. Its old keys go, the second name included.
    EXPECT_EQ(cities.ReplaceEntry(*city, {4, {"Istanbul"}, 90}), city);
    EXPECT_EQ(byNumber->GetEntryRef(4), city);
    EXPECT_EQ(byName->GetEntryRef(CKString("Istanbul")), city);
    EXPECT_EQ(NumbersIn(90), (std::vector{2, 4})) << "behind those that were there";
    EXPECT_EQ(NumbersIn(39), std::vector{3});
    EXPECT_FALSE(byNumber->Exists(1));
    EXPECT_FALSE(byName->Exists(CKString("Byzantium")));
    EXPECT_THROW(cities.ReplaceEntry({1, {}, 0}, {5, {"Izmir"}, 90}), ExceptionUnknownKeyRequest);
}

TEST_F(Cities, ReplacingWithTheKeyOfAnotherEntryChangesNothing) {
    City* const bonn = Add({1, {"Bonn"}, 49});
    Add({2, {"Paris"}, 33});
    // The first content takes the number of Paris, the second its name, there as the last of two
    // keys.
    for (City const& content : {City{2, {"Bonn"}, 49}, City{1, {"Bonn", "Paris"}, 49}})
        EXPECT_THROW(cities.ReplaceEntry(*bonn, content), ExceptionDuplicateDictionaryIndexEntry);
    EXPECT_EQ(*bonn, (City{1, {"Bonn"}, 49}));
    EXPECT_EQ(byName->GetEntryRef(CKString("Bonn")), bonn);
    EXPECT_EQ(NumbersIn(49), std::vector{1});
}

TEST_F(Cities, UpdatingAnEntryLeavesTheIndexesAlone) {
    City* const city = Add({1, {"Saigon"}, 84});
    // The sample needs just the number. The content is overwritten but the indexes keep the old
    // keys, so a change of keys calls for ReplaceEntry instead.
    EXPECT_EQ(cities.UpdateEntry({1, {}, 0}, {1, {"Ho Chi Minh City"}, 84}), city);
    EXPECT_EQ(city->names.front(), "Ho Chi Minh City");
    EXPECT_EQ(byName->GetEntryRef(CKString("Saigon")), city);
    EXPECT_FALSE(byName->Exists(CKString("Ho Chi Minh City")));
}

TEST_F(Cities, AreFoundThroughASampleWithTheSameKey) {
    City* const cologne = Add({1, {"Köln", "Cologne"}, 49});
    City* const bonn = Add({2, {"Bonn"}, 49});
    // Not an entry itself. Its two names belong to two different cities, so the key number decides
    // which one is found.
    City const sample{2, {"Bonn", "Cologne"}, 49};
    bool more = false;
    EXPECT_EQ(byNumber->GetNonConstEntryRefForEntry(sample), bonn);
    EXPECT_EQ(byName->GetNonConstEntryRefsForEntry(sample, 0, more), std::vector{bonn});
    EXPECT_TRUE(more);
    EXPECT_EQ(byName->GetNonConstEntryRefsForEntry(sample, 1, more), std::vector{cologne});
    EXPECT_FALSE(more);
    EXPECT_EQ(byCountry->GetNonConstEntryRefsForEntry(sample, 0, more), (std::vector{cologne, bonn}));
    EXPECT_TRUE(byCountry->HaveSameKeys(*cologne, *bonn));
    EXPECT_FALSE(byName->HaveSameKeys(sample, *bonn));
}

TEST_F(Cities, IndexesCanBeLeftAlone) {
    City* const secret = cities.AddNewEntry(std::make_unique<City>(City{1, {"Secret"}, 7}), {byName});
    EXPECT_EQ(byNumber->GetEntryRef(1), secret);
    EXPECT_FALSE(byName->Exists(CKString("Secret")));

    // Without the primary index the entry found there stays, and enters the others.
    auto* const second =
        cities.AddNewEntry(std::make_unique<City>(City{1, {"Other"}, 8}), {byNumber, byCountry});
    // Number 1 is taken, yet nothing is thrown, since that index was left out. The caller gets the
    // existing entry, not the one passed in.
    EXPECT_EQ(second, secret);
    EXPECT_EQ(byName->GetEntryRef(CKString("Secret")), secret);

    EXPECT_EQ(cities.ReplaceEntry(*secret, {1, {"Known"}, 7}, {byNumber}), secret);
    EXPECT_EQ(byName->GetEntryRef(CKString("Known")), secret);
    EXPECT_EQ(byNumber->GetEntryRef(1), secret);
}

}  // namespace drv

#include "drvmodel/support/settingstree.h"

inline namespace drv {

class SettingsCopies : public SettingsTree {
protected:
    SettingsCopies() {
        for (std::uint32_t item : {0, 1}) {
            tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), 3);
            tree.SetIntegerValue(Path(kInserts, Item{item}, kCopies), 1 + static_cast<std::int32_t>(item));
        }
        tree.SetStringValue(Path(kInserts, Item{0}, kJobName), "first");
        tree.SetIntegerValue(Path(kInserts, Item{1}, kMediaCollection, kMediaWeight), 80);
        tree.SetIntegerValue(Path(kInserts, Item{1}, kMediaCollection, kCopies), 9);
        tree.SetIsSpecified(Path(kInserts, Item{1}, kMediaCollection, kCopies), false);
    }
    Settings::SettingIds const pages{FeatureId(kAfterPage).Clone()};
    FeatureIdWithContext const first = Path(kInserts, Item{0}), second = Path(kInserts, Item{1}),
                               next = Path(kInserts, Item{2});
};

TEST_F(SettingsCopies, MakeACollectionLikeAnother) {
    tree.CopyListOfAttributes(first, second, pages);
    tree.CopyListOfAttributes(first, next, pages);
    EXPECT_EQ(Text(),
              "{200=[{43=1 78=first 189=3} {43=1 78=first 189=3 210=({43=(9) 179=(80)})} {43=1 78=first}]}");
    tree.CopyListOfAttributes(Path(kMediaCollection), first, pages);
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)), "{43=(1) 78=(first) 189=3}") << "without a source";
    std::string const text = Text();
    tree.CopyListOfAttributes(Path(kInserts), second);
    tree.CopyListOfAttributes(first, Path(kCopies));
    EXPECT_EQ(Text(), text) << "these are no collections";
}

TEST_F(SettingsCopies, LaySpecifiedSettingsOverOthers) {
    tree.CopyAttributeValue(second, first, pages);
    tree.CopyAttributeValue(second, next, pages);
    EXPECT_EQ(
        Text(),
        "{200=[{43=2 78=first 189=3 210={179=80}} {43=2 189=3 210={43=(9) 179=80}} {43=2 210={179=80}}]}");
    tree.CopyAttributeValue(Path(kInserts, Item{0}, kCopies), Path(kCopies));
    tree.CopyAttributeValue(Path(kInserts, Item{1}, kMediaCollection, kCopies), Path(kCopies));
    tree.CopyAttributeValue(Path(kSides), Path(kCopies));
    std::int32_t copies = 0;
    EXPECT_EQ(tree.GetIntegerValue(Path(kCopies), copies), kReadSpecified);
    EXPECT_EQ(copies, 2);
}

TEST_F(SettingsCopies, KeepWhatTwoCollectionsHaveInCommon) {
    tree.SetRangeOfIntegerValue(Path(kInserts, Item{0}, kPages), 1, 2);
    tree.SetRangeOfIntegerValue(Path(kInserts, Item{0}, kPages, Item{1}), 5, 6);
    tree.SetRangeOfIntegerValue(Path(kInserts, Item{1}, kPages), 5, 6);
    tree.SetIntegerValue(Path(kInserts, Item{0}, kMediaCollection, kMediaWeight), 80);
    tree.SetIntegerValue(Path(kInserts, Item{0}, kMediaCollection, kCopies), 9);
    Notify();
    Notify();
    tree.IntersectSettingValues(second, first);
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)),
              "{43=(1) 78=(first) 188=[5x6] 189=3 210={43=(9) 179=80}}");
    EXPECT_EQ(Notify(), Told{"[200/#0/188 200/#0/210/43 200/#0/43 200/#0/78]"});

    tree.SetIntegerValue(Path(kCopies), 2);
    tree.IntersectSettingValues(Path(kInserts, Item{1}, kCopies), Path(kCopies));
    EXPECT_TRUE(tree.IsSpecified(Path(kCopies)));
    tree.IntersectSettingValues(Path(kSides), Path(kCopies));
    EXPECT_FALSE(tree.IsSpecified(Path(kCopies)));
    tree.IntersectSettingValues(Path(kMediaCollection), first);
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)),
              "{43=(1) 78=(first) 188=([5x6]) 189=(3) 210=({43=(9) 179=80})}")
        << "without a reference";
    tree.IntersectSettingValues(Path(kPages), Path(kInserts));
    EXPECT_EQ(tree.GetNumberOfListItems(Path(kInserts)), 0u);
}

}  // namespace drv

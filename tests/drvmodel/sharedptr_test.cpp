// Handles, with identifiers and with objects that count themselves.
#include <gtest/gtest.h>

#include "datamodel/attributes/attributeid.h"

namespace drv {

namespace {

// Each Node raises the counter when it is made and lowers it when it goes, so the counter gives
// the number of live objects. It is held by reference and must outlive every Node that uses it.
struct Node {
    explicit Node(int& alive) : alive(alive) { ++alive; }
    ~Node() { --alive; }
    int& alive;
    SharedPtr<Node> next;
};

}  // namespace

TEST(SharedPtr, ComparesWhatItHolds) {
    // Two allocations with equal content: the handles compare equal although neither shares its
    // object with the other.
    SharedPtr<FeatureId const> const five(new FeatureId(tagFeatureEnum{5}));
    SharedPtr<FeatureId const> const alsoFive(new FeatureId(tagFeatureEnum{5}));
    SharedPtr<FeatureId const> const six(new FeatureId(tagFeatureEnum{6}));
    EXPECT_EQ(five, alsoFive);
    EXPECT_TRUE(five.IsUnshared() && alsoFive.IsUnshared());
    EXPECT_TRUE(five < six && !(six < five) && !(five < alsoFive));

    // Both identifiers are made from 5 but differ in kind, so the comparison must tell kinds apart
    // before numbers.
    SharedPtr<AttributeId, AttributeIdCompare> const item(new ListOfValuesItemId(5));
    SharedPtr<AttributeId, AttributeIdCompare> const feature(new FeatureId(tagFeatureEnum{5}));
    EXPECT_FALSE(item == feature);
    EXPECT_LT(feature, item);
}

TEST(SharedPtr, DeletesItsObjectWithTheLastHandleUnlessItIsNotTheOwner) {
    int alive = 0;
    {
        SharedPtr<Node> const first(new Node(alive));
        SharedPtr<Node> const second = first;
        EXPECT_FALSE(first.IsUnshared());
    }
    EXPECT_EQ(alive, 0);

    Node local(alive);
    {
        // The false makes this handle a borrower. Deleting here would destroy a stack object that
        // is destroyed again at the end of the test.
        SharedPtr<Node> const loan(&local, false);
    }
    std::unique_ptr<Node> released;
    {
        SharedPtr<Node> const handle(new Node(alive));
        SharedPtr<Node> copy = handle;
        // Releasing through one handle also binds the other, which must not delete the object when
        // it ends. The 2 below are local and released.
        released.reset(copy.ReleaseOwnership());
    }
    EXPECT_EQ(alive, 2);
}

TEST(SharedPtr, ResetToTheSameObjectChangesNothing) {
    int alive = 0;
    SharedPtr<Node> handle(new Node(alive));
    SharedPtr<Node> const copy = handle;
    handle.Reset(handle.Get(), false);
    EXPECT_FALSE(copy.IsUnshared());
    handle.Reset();
    EXPECT_FALSE(handle);
    EXPECT_TRUE(handle.IsUnshared() && copy.IsUnshared());
    EXPECT_EQ(alive, 1);
}

TEST(SharedPtr, MayHoldNothing) {
    int alive = 0;
    SharedPtr<Node> handle(new Node(alive));
    SharedPtr<Node> const taken = std::move(handle);
    for (SharedPtr<Node> const& empty : {SharedPtr<Node>(), handle}) {
        EXPECT_TRUE(empty == nullptr && !empty && !empty.Get());
        // Empty handles count their copies too, so neither is unshared here.
        SharedPtr<Node> const copy = empty;
        EXPECT_TRUE(copy == nullptr);
        EXPECT_FALSE(empty.IsUnshared() || copy.IsUnshared());
    }
    EXPECT_TRUE(SharedPtr<Node>().IsUnshared());
    EXPECT_EQ(SharedPtr<Node>().ReleaseOwnership(), nullptr);
    EXPECT_TRUE(taken != nullptr);

    handle.Reset(new Node(alive));
    EXPECT_EQ(alive, 2) << "a handle can be used again after it was moved from";
}

TEST(SharedPtr, CanTakeOverAHandleThatLivesInTheObjectItReleases) {
    int alive = 0;
    SharedPtr<Node> chain(new Node(alive));
    chain->next = SharedPtr<Node>(new Node(alive));
    chain->next->next = SharedPtr<Node>(new Node(alive));
    // The right side lives in the Node that this assignment releases, so the new object must be
    // secured before the old one goes. The counter runs from 3 to 2 to 1.
    chain = chain->next;
    EXPECT_EQ(alive, 2);
    chain = chain->next;
    EXPECT_EQ(alive, 1);
}

}  // namespace drv

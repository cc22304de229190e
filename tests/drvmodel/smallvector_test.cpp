/*
 * Puts a small vector and a std::vector through the same random operations and demands equal
 * content after each of them. Two such pairs exist, so that copies, moves and swaps have a
 * partner. With room for three strings inside, the contents keep crossing the border between inner
 * and outer storage.
 */
#include "utilities/smallvector.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

namespace drv {

// Strings that are too long to stand in themselves tell every double release and every leak.
TEST(SmallVector, DoesWhatAVectorDoesWithinAndBeyondItsOwnPlace) {
    using Small = SmallVector<std::string, 3>;
    struct Pair {
        Small small;
        std::vector<std::string> reference;
    } pairs[2];
    // The fixed seed makes every run take the same steps, so the step printed on a failure can be
    // reached again.
    std::mt19937 random(1);
    for (int step = 0; step < 3000; ++step) {
        auto& [small, reference] = pairs[random() % 2];
        // Both draws may give the same pair, which makes self-assignment and self-swap part of the
        // test.
        auto& [otherSmall, otherReference] = pairs[random() % 2];
        std::string const text(20 + step % 5, static_cast<char>('a' + step % 26));
        // The position may equal the size: inserting there appends, and erasing from there removes
        // nothing.
        std::size_t const at = random() % (reference.size() + 1);
        switch (random() % 9) {
            case 0:
            case 1:
                small.push_back(text);
                reference.push_back(text);
                break;
            case 2:
                EXPECT_EQ(*small.insert(small.begin() + at, text), text);
                reference.insert(reference.begin() + at, text);
                break;
            case 3:
                small.erase(small.begin() + at, small.end());
                reference.erase(reference.begin() + at, reference.end());
                break;
            case 4:
                if (reference.empty()) break;
                small.pop_back();
                reference.pop_back();
                break;
            case 5:
                small = otherSmall;
                reference = otherReference;
                break;
            case 6:
                if (&small == &otherSmall) break;
                small = std::move(otherSmall);
                reference = std::move(otherReference);
                // A std::vector that was assigned from by move has unspecified content. Clearing
                // it states what is expected of the small one: to be empty.
                otherReference.clear();
                break;
            case 7:
                small.swap(otherSmall);
                reference.swap(otherReference);
                break;
            case 8: {
                std::string const more[] = {text, "short", text};
                small.Append(more, more + 3);
                reference.insert(reference.end(), more, more + 3);
            }
        }
        // Both pairs are compared, since a move or swap changes the partner as well.
        for (auto const& [held, expected] : pairs)
            ASSERT_TRUE(std::equal(held.begin(), held.end(), expected.begin(), expected.end())) << step;
        EXPECT_EQ(pairs[0].small < pairs[1].small, pairs[0].reference < pairs[1].reference);
        EXPECT_EQ(pairs[0].small == pairs[1].small, pairs[0].reference == pairs[1].reference);
    }
}

}  // namespace drv

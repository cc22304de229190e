// Tests that make random changes make all of them in the optimised build, and a tenth under the sanitizers,
// where each takes ten times as long. LONG_RUN=5 makes five times all, in both:
//   LONG_RUN=5 build/sanitize/bin/drvmodel_tests --gtest_filter='Settling.*:Random*.*:*.Undo*'
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <vector>

namespace drv {

inline int ChangesToTry(int all) {
    if (char const* const factor = std::getenv("LONG_RUN")) return all * std::max(std::atoi(factor), 1);
#ifdef DRV_SANITIZED
    return all / 10;
#else
    return all;
#endif
}

// As few of the steps as still fail, in their order.
template <class Step, class Fails>
std::vector<Step> FindFewest(std::vector<Step> steps, Fails fails) {
    for (std::size_t before = steps.size() + 1; steps.size() < before;) {
        before = steps.size();
        for (std::size_t count = std::max<std::size_t>(before / 2, 1); count > 0; count /= 2)
            for (std::size_t first = 0; first < steps.size();) {
                std::vector<Step> fewer = steps;
                auto const begin = fewer.begin() + std::ptrdiff_t(first);
                fewer.erase(begin, begin + std::ptrdiff_t(std::min(count, steps.size() - first)));
                if (fails(fewer))
                    steps = fewer;
                else
                    first += count;
            }
    }
    return steps;
}

}  // namespace drv

// Tests that make random changes make all of them in the optimised build, and a tenth under the sanitizers,
// where each takes ten times as long. LONG_RUN=5 makes five times all, in both:
//   LONG_RUN=5 build/sanitize/bin/drvmodel_tests --gtest_filter='Settling.*:Random*.*:*.Undo*'
#pragma once

#include <algorithm>
#include <cstdlib>

namespace drv {

inline int ChangesToTry(int all) {
    if (char const* const factor = std::getenv("LONG_RUN")) return all * std::max(std::atoi(factor), 1);
#ifdef DRV_SANITIZED
    return all / 10;
#else
    return all;
#endif
}

}  // namespace drv

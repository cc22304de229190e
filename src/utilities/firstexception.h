// For steps of which each must be done, whatever becomes of the others: the first exception goes on when all
// are. What isn't a std::exception ends the steps and goes on at once.
#pragma once

#include <exception>
#include <utility>

namespace drv {

class FirstException {
public:
    template <class Step>
    void Try(Step const& step) {
        try {
            step();
        } catch (std::exception const&) {
            if (!first_) first_ = std::current_exception();
        }
    }
    void Close() {
        if (first_) std::rethrow_exception(std::exchange(first_, nullptr));
    }

private:
    std::exception_ptr first_;
};

}  // namespace drv

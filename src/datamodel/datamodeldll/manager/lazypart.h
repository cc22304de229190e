// A part of the data model that is made when it is first asked for, and goes with the model.
#pragma once

#include <memory>

#include "base/exception.h"

namespace drv {

template <class Part>
class LazyPart {
public:
    // `make` gives a unique_ptr, and may ask for other parts. When it throws, the next call tries again.
    template <class Make>
    Part& Get(Make make) {
        return part_ ? *part_ : MakePart(make);
    }
    Part* Find() const noexcept { return part_.get(); }  // null before it is made

private:
    template <class Make>
    [[gnu::noinline]] Part& MakePart(Make& make) {
        if (isBeingMade_) Throw<ExceptionUnknownKeyRequest>("LazyPart::MakePart", "a part needs itself");
        struct Mark {
            bool& mark;
            ~Mark() { mark = false; }
        } const mark{isBeingMade_ = true};
        part_ = make();
        return *part_;
    }

    std::unique_ptr<Part> part_;
    bool isBeingMade_ = false;
};

}  // namespace drv

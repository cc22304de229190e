// How failing tests print our classes: as people read them, not as bytes. GoogleTest includes this file in
// its own headers, so all tests print them alike.
#pragma once

#include <exception>
#include <ostream>

namespace drv {

template <class Value>
    requires requires(Value const& value) { value.GetDumpDisplayString(true); }
void PrintTo(Value const& value, std::ostream* out) try {
    *out << value.GetDumpDisplayString(true).ToUtf8();
} catch (std::exception const& failure) {
    *out << failure.what();  // a number that nothing has
}

template <class Text>
    requires requires(Text const& text) { text.ToUtf8(); }
void PrintTo(Text const& text, std::ostream* out) {
    *out << '"' << text.ToUtf8() << '"';
}

template <class Bytes>
    requires requires(Bytes const& bytes) { bytes.getLpbyte(); }
void PrintTo(Bytes const& bytes, std::ostream* out) {
    *out << testing::PrintToString(std::string(bytes.View()));
}

}  // namespace drv

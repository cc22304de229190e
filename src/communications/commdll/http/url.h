// The parts of a URL.
#pragma once

#include "base/ckstring.h"

namespace drv {

struct Url {
    bool isSecure;  // https
    CKString host;
    CKString path;  // with the query; without its first slash
};

Url SplitUrl(CKString const& text);  // one without a scheme begins with the host

// What may stand as it is in a path between two slashes, beside letters and digits (see EncodeURI).
inline constexpr std::string_view kPathCharacters = "!$&'()*+,-.:;=@_~";

}  // namespace drv

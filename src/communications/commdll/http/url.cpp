#include "communications/commdll/http/url.h"

namespace drv {

Url SplitUrl(CKString const& text) {
    constexpr std::u16string_view kHttp = u"http://", kHttps = u"https://";
    CKString const start = text.Left(static_cast<int>(kHttps.size())).MakeLower();
    bool const isSecure = start.StartsWith(kHttps);
    auto const scheme = isSecure ? kHttps.size() : start.StartsWith(kHttp) ? kHttp.size() : 0;
    CKString const rest = text.Mid(static_cast<int>(scheme));
    int const slash = rest.Find(u'/');
    if (slash == CKString::kNotFound) return {isSecure, rest, {}};
    return {isSecure, rest.Left(slash), rest.Mid(slash + 1)};
}

}  // namespace drv

// Codes of products (see base/product.h) that are treated apart in several places.
#pragma once

namespace drv {

inline constexpr char const* kUniversalDriver = "YRAL";  // prints on devices of all models
inline constexpr char const* kFallbackProduct = "ZC90";  // describes the device when it knows no better

}  // namespace drv

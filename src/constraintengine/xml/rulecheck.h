// Finds what a constraint file has that does nothing, for the one who writes it. Reading passes over all of
// this: another version may know the names, and another printer may need the rule.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace drv {

class FeatureServices;
class ProductStringLoader;

// Names and reasons that don't exist or are never shown, and rules that lack a part, never or always act, act
// only while a list has one value, or say things of which the last counts. Each as "12: ...".
std::vector<std::string> FindIdleConstraints(std::string_view document, ProductStringLoader const& texts);

// Rules on settings that this printer lacks. They do nothing unless the host adds the settings.
std::vector<std::string> FindConstraintsWithoutSettings(std::string_view document, FeatureServices& services);

}  // namespace drv

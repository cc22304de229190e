#include "deviceinterface/compatibilitypack.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <functional>
#include <random>

#include "base/cabinet.h"
#include "base/product.h"
#include "platform/files.h"

namespace drv {

namespace {

// Of a file in the folder that it is put in, wherever that is.
bool IsPlain(std::string_view name) {
    return !name.empty() && !name.starts_with('.') && name.find_first_of("/\\") == name.npos;
}

std::filesystem::path GetWorkFolder() { return platform::StateFolder() / "packs"; }

std::string_view TakeUntil(char separator, std::string_view& text) {
    auto const end = std::min(text.find(separator), text.size());
    auto const piece = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return piece;
}

std::array<unsigned, 4> NumbersOf(std::string_view version) {
    std::array<unsigned, 4> numbers{};
    for (unsigned& number : numbers) {
        auto const text = TakeUntil('.', version);
        std::from_chars(text.data(), text.data() + text.size(), number);
    }
    return numbers;
}

}  // namespace

PackName::PackName(std::string_view location) {
    constexpr std::string_view kEnd = ".cab";
    auto name = location.substr(location.find_last_of("/\\") + 1);
    auto const end = name.substr(name.size() - std::min(name.size(), kEnd.size()));
    if (!IsPlain(name) || !std::ranges::equal(end, kEnd, {}, [](char c) { return c | 0x20; })) return;
    name.remove_suffix(kEnd.size());
    product = TakeUntil('_', name);
    platform = TakeUntil('_', name);
    version = TakeUntil('_', name);
}

bool IsVersionNewer(std::string_view version, std::string_view than) {
    if (version.empty() || than.empty()) return false;
    auto const numbers = NumbersOf(version), others = NumbersOf(than);
    return numbers != others && std::ranges::equal(numbers, others, std::greater_equal());
}

bool InstallPack(std::string const& product, std::string_view cabinet) {
    auto const files = ReadCabinet(cabinet);
    if (!files || !IsPlain(product) ||
        !std::ranges::all_of(*files, [](auto const& file) { return IsPlain(file.name); }) ||
        !std::ranges::all_of(kNeededFiles, [&](std::string_view needed) {
            auto const file = std::ranges::find(*files, needed, &PackedFile::name);
            return file != files->end() && !file->bytes.empty();
        }))
        return false;

    auto const unfinished =
        GetWorkFolder() / (product + '-' + std::to_string(std::random_device()()) + platform::kUnfinished);
    auto const products = platform::StateFolder() / "products";
    bool const isInstalled =
        platform::MakeFolder(unfinished) && platform::MakeFolder(products) &&
        std::ranges::all_of(
            *files,
            [&](auto const& file) { return platform::WriteFile(unfinished / file.name, file.bytes); }) &&
        platform::ReplaceFolder(unfinished, products / product);
    std::error_code ignored;
    if (!isInstalled) std::filesystem::remove_all(unfinished, ignored);
    return isInstalled;
}

void DeleteUnfinishedPacks() { platform::DeleteUnfinished(GetWorkFolder()); }

}  // namespace drv

// Files of named papers, as the model keeps them.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "platform/files.h"

namespace drv {

inline std::filesystem::path GetPaperFile(std::string const& name) {
    return platform::StateFolder() / "papers" / name;
}
inline std::filesystem::path GetUserPaperFile() { return GetPaperFile("KlvUserStocks.kcp"); }

struct PaperInFile {
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes;  // keywords and whole numbers
};

enum class PaperOwner { kPrinter, kUser };
// Builds one collection per paper, in the given order. The name becomes the media key, and the
// attributes follow as elements of their own.
inline std::string MakePaperDocument(PaperOwner owner, std::vector<PaperInFile> const& papers) {
    std::string list = "<media-col-database syntax='1setOf'>";
    for (auto const& [name, attributes] : papers) {
        list += "<value syntax='collection'><media-key syntax='name'>" + name + "</media-key>";
        // Dimensions are gathered apart from the rest, because they belong inside media-size. They
        // may therefore stand anywhere among the attributes.
        std::string size;
        for (auto const& [attribute, value] : attributes) {
            // A value of digits alone is written as an integer, such as 21000; one with any other
            // character, even a minus sign, is written as a keyword. An empty value counts as an
            // integer.
            bool const isNumber = value.find_first_not_of("0123456789") == value.npos;
            (attribute.ends_with("-dimension") ? size : list) += "<" + attribute + " syntax='" +
                                                                 (isNumber ? "integer" : "keyword") + "'>" +
                                                                 value + "</" + attribute + ">";
        }
        // A paper without dimensions gets no media-size at all, rather than an empty one.
        if (!size.empty()) list += "<media-size syntax='collection'>" + size + "</media-size>";
        list += "</value>";
    }
    list += "</media-col-database>";
    // The user's papers have one more collection around the same list.
    if (owner == PaperOwner::kUser)
        list = "<kdrv-user-paper-col syntax='collection'>" + list + "</kdrv-user-paper-col>";
    return "<kcap><current-settings>" + list + "</current-settings></kcap>";
}

inline void WritePaperFile(std::filesystem::path const& file, std::string const& document) {
    platform::MakeFolder(file.parent_path());
    platform::WriteFile(file, document);
}

}  // namespace drv

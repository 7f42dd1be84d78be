#include "Copyright.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <set>
#include <vector>

#include "engine/base/Text.h"

using namespace Engine;

namespace {

/// Fields with their values, whose further lines begin with a blank in the file.
using Paragraph = std::map<std::string, std::string, std::less<>>;

std::vector<Paragraph> ReadParagraphs(std::string_view file) {
    std::vector<Paragraph> paragraphs(1);
    std::string* field = nullptr;
    for (std::string_view line : Split(file, "\n")) {
        if (Trim(line).empty()) {
            if (!paragraphs.back().empty()) paragraphs.emplace_back();
            field = nullptr;
        } else if (line[0] != ' ' && line[0] != '\t') {
            std::size_t colon = std::min(line.find(':'), line.size() - 1);
            field = &(paragraphs.back()[std::string(line.substr(0, colon))] = Trim(line.substr(colon + 1)));
        } else if (field) {
            line.remove_prefix(1);
            *field += '\n';
            if (Trim(line) != ".") *field += line;
        }
    }
    return paragraphs;
}

std::string_view Get(const Paragraph& paragraph, std::string_view field) {
    auto found = paragraph.find(field);
    return found == paragraph.end() ? std::string_view() : found->second;
}

/// Of the packages' sources.
constexpr std::string_view foldersInProgram[] = {
    "src", "include", "lib", "simd", "libavcodec", "libavformat", "libavutil", "libswresample", "libswscale",
};

bool IsInProgram(std::string files) {
    std::ranges::replace(files, '\n', ' ');
    return std::ranges::any_of(Split(files, " "), [](std::string_view file) {
        if (file.empty() || file.find("test") != file.npos) return false;
        std::size_t slash = file.find('/');
        if (slash == file.npos) return file == "*" || file.ends_with(".c") || file.ends_with(".h");
        return std::ranges::find(foldersInProgram, file.substr(0, slash)) != std::end(foldersInProgram);
    });
}

class Writer {
public:
    explicit Writer(const std::vector<Paragraph>& paragraphs) {
        for (const Paragraph& paragraph : paragraphs)
            if (!paragraph.contains("Files")) AddText(Get(paragraph, "License"));
    }

    void Add(const Paragraph& files) {
        for (std::string_view line : Split(Get(files, "Copyright"), "\n")) {
            // Without addresses, and each once, whatever years are told.
            std::string owner(Trim(line.substr(0, line.find('<'))));
            std::string name = owner;
            std::erase_if(name, [](unsigned char c) { return c < 128 && !std::isalpha(c); });
            if (!name.empty() && names.insert(name).second) owners.push_back(owner);
        }
        std::string wanted = AddText(Get(files, "License"));
        if (texts.contains(ToLower(wanted))) return AddLicence(wanted);
        // Of several to choose from, the first.
        for (std::string_view each : Split(wanted, " and "))
            AddLicence(std::string(Trim(each.substr(0, std::min(each.find(" or "), each.find(','))))));
    }

    std::string Write() const {
        std::string text = owners.empty() ? "" : "Copyright\n" + Join(owners, "\n");
        for (const std::string& licence : licences) {
            text += "\n\n<b>" + licence + "</b>";
            if (auto found = texts.find(ToLower(licence)); found != texts.end()) text += "\n" + found->second;
        }
        return text;
    }

private:
    static std::string ToLower(std::string text) {
        std::ranges::transform(text, text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
        return text;
    }
    void AddLicence(const std::string& name) {
        if (std::ranges::find(licences, name) == licences.end()) licences.push_back(name);
    }
    /// Returns the licence's name, which is the first line.
    std::string AddText(std::string_view licence) {
        std::size_t end = std::min(licence.find('\n'), licence.size());
        std::string name(Trim(licence.substr(0, end)));
        std::vector<std::string> pieces;
        // Licences that Debian has once for all packages have texts of their own in the game, too.
        for (std::string_view piece : Split(licence.substr(end), "\n\n"))
            if (!Trim(piece).empty() && piece.find("On Debian") == piece.npos) pieces.emplace_back(piece);
        if (!pieces.empty()) texts.emplace(ToLower(name), Trim(Join(pieces, "\n\n")));
        return name;
    }

    std::vector<std::string> owners;
    std::set<std::string> names;  // Of the owners.
    std::vector<std::string> licences;
    std::map<std::string, std::string> texts;  // By their names in small letters.
};

}  // namespace

std::string CopyrightText(std::string_view name, std::string_view file) {
    std::vector<Paragraph> paragraphs = ReadParagraphs(file);
    Writer writer(paragraphs);
    for (const Paragraph& paragraph : paragraphs)
        if (IsInProgram(std::string(Get(paragraph, "Files")))) writer.Add(paragraph);
    std::string source(Get(paragraphs.front(), "Source"));
    return Format("<size=48>{0}</size>\n{1}\n\n", name, source) + writer.Write();
}

std::string CopyrightTextAfter(std::string_view heading, std::string_view name, std::string_view file) {
    std::size_t begin = file.find(heading);
    if (begin == file.npos) return {};
    std::string_view text = file.substr(begin + heading.size());
    return Format("<size=48>{0}</size>\n\n", name) + std::string(Trim(text.substr(0, text.find("\n\n\n"))));
}

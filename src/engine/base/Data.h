#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// One value of a data file, whatever the file's format: nothing, a text, a list or named entries, with the
/// line where it stands. Numbers and flags stay texts until they are read as a certain type.
///
/// Whatever is wrong in a file is reported by Fail, with file and line.
class Data {
public:
    enum class Kind : std::uint8_t { None, Text, List, Map };

    Data() = default;
    static Data Text(std::string text, bool isQuoted = false);
    static Data List();
    static Data Map();

    Kind GetKind() const { return kind; }
    bool IsNone() const { return kind == Kind::None; }
    bool IsText() const { return kind == Kind::Text; }
    bool IsList() const { return kind == Kind::List; }
    bool IsMap() const { return kind == Kind::Map; }
    /// Written in quotes: never a number, a flag or nothing.
    bool IsQuoted() const { return isQuoted; }

    /// The entry's name, when this is an entry of a map.
    const std::string& Name() const { return name; }
    bool HasQuotedName() const { return hasQuotedName; }
    const std::vector<Data>& Items() const { return items; }
    std::size_t Count() const { return items.size(); }
    /// Null when there is no such entry. The last of equally named entries counts.
    const Data* TryFind(std::string_view entry) const;
    /// A map's entry; fails when it is missing.
    const Data& Get(std::string_view entry) const;

    // Each fails when the value is something else.
    const std::string& AsText() const;
    bool AsBool() const;
    std::int64_t AsInteger() const;
    double AsNumber() const;

    Data& Add(Data item);
    Data& Add(std::string entryName, Data item, bool hasQuotedName = false);

    /// Throws a FormatError that begins with the place.
    [[noreturn]] void Fail(std::string_view what) const;
    /// "Layout.yaml:6", or as much of it as is known.
    std::string Place() const;
    int Line() const { return line; }
    /// For readers: where the value stands. The file's name is kept for ever.
    void SetPlace(std::string_view file, int newLine);
    /// In the same file as another value.
    void SetPlace(const Data& neighbour, int newLine) {
        file = neighbour.file;
        line = newLine;
    }

private:
    std::string name;
    std::string text;
    std::vector<Data> items;
    const std::string* file = nullptr;
    int line = 0;
    Kind kind = Kind::None;
    bool isQuoted = false;
    bool hasQuotedName = false;
};

/// Reads YAML: one document, no anchors or tags. Equal names in one map are an error.
/// `file` is the name that errors show.
Data ReadYaml(std::string_view text, std::string_view file);

/// Reads JSON. Accepts a byte-order mark; of equal names the last counts. Nesting is limited.
Data ReadJson(std::string_view text, std::string_view file = {});
/// Numbers and flags are unquoted texts.
std::string WriteJson(const Data& data);

/// Reads back as the same number, with as few digits as that takes, whatever the language of the machine. As
/// people write it: 100000, and not 1e+05. Only what would have many zeros has an exponent.
std::string NumberText(float number);
std::string NumberText(double number);
std::string NumberText(std::int64_t number);
/// False when the text is no number or does not fit; nothing may follow the number.
bool ParseNumber(std::string_view text, double& number);
bool ParseNumber(std::string_view text, float& number);
bool ParseNumber(std::string_view text, std::int64_t& number);

}  // namespace Engine

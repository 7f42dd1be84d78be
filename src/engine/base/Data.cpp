#include "engine/base/Data.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <mutex>
#include <set>

#include "engine/base/Errors.h"

namespace Engine {

Data Data::Text(std::string text, bool isQuoted) {
    Data data;
    data.kind = Kind::Text;
    data.text = std::move(text);
    data.isQuoted = isQuoted;
    return data;
}

Data Data::List() {
    Data data;
    data.kind = Kind::List;
    return data;
}

Data Data::Map() {
    Data data;
    data.kind = Kind::Map;
    return data;
}

const Data* Data::TryFind(std::string_view entry) const {
    if (kind != Kind::Map) return nullptr;
    for (std::size_t i = items.size(); i-- > 0;)
        if (items[i].name == entry) return &items[i];
    return nullptr;
}

const Data& Data::Get(std::string_view entry) const {
    if (const Data* found = TryFind(entry)) return *found;
    Fail("'" + std::string(entry) + "' is missing here");
}

const std::string& Data::AsText() const {
    if (kind != Kind::Text) Fail("a text is wanted here");
    return text;
}

bool Data::AsBool() const {
    if (!isQuoted && text == "true") return true;
    if (!isQuoted && text == "false") return false;
    Fail("true or false is wanted here");
}

std::int64_t Data::AsInteger() const {
    std::int64_t number = 0;
    if (isQuoted || !ParseNumber(text, number)) Fail("a whole number is wanted here");
    return number;
}

double Data::AsNumber() const {
    double number = 0;
    if (isQuoted || !ParseNumber(text, number)) Fail("a number is wanted here");
    return number;
}

Data& Data::Add(Data item) {
    items.push_back(std::move(item));
    return items.back();
}

Data& Data::Add(std::string entryName, Data item, bool isNameQuoted) {
    item.name = std::move(entryName);
    item.hasQuotedName = isNameQuoted;
    return Add(std::move(item));
}

std::string Data::Place() const {
    std::string place = file ? *file : "";
    if (line > 0) place += (place.empty() ? "line " : ":") + std::to_string(line);
    return place;
}

void Data::Fail(std::string_view what) const {
    std::string place = Place();
    throw FormatError(place + (place.empty() ? "" : ": ") + std::string(what));
}

void Data::SetPlace(std::string_view fileName, int newLine) {
    static std::mutex lock;
    static std::set<std::string, std::less<>> names;
    if (!file || *file != fileName) {
        std::lock_guard guard(lock);
        auto known = names.find(fileName);
        file = known != names.end() ? &*known : &*names.emplace(fileName).first;
    }
    line = newLine;
}

namespace {

template <class Number>
std::string ToText(Number number) {
    char text[40];
    char* end = std::to_chars(text, std::end(text), number).ptr;
    if constexpr (std::floating_point<Number>) {
        Number size = std::abs(number);
        if (size >= Number(1e-4) && size < Number(1e15) && std::find(text, end, 'e') != end) {
            // The digits stay: a float itself would show others in place of the zeros.
            double sameDigits = 0;
            std::from_chars(text, end, sameDigits);
            end = std::to_chars(text, std::end(text), sameDigits, std::chars_format::fixed).ptr;
        }
    }
    return {text, end};
}

template <class Number>
bool Parse(std::string_view text, Number& number) {
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Number parsed = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
    bool isWhole = error == std::errc() && end == text.data() + text.size();
    // "nan" and "inf" would spoil whatever is reckoned with them.
    if (!isWhole || !std::isfinite(double(parsed))) return false;
    number = parsed;
    return true;
}

}  // namespace

std::string NumberText(float number) { return ToText(number); }
std::string NumberText(double number) { return ToText(number); }
std::string NumberText(std::int64_t number) { return ToText(number); }
bool ParseNumber(std::string_view text, double& number) { return Parse(text, number); }
bool ParseNumber(std::string_view text, float& number) { return Parse(text, number); }
bool ParseNumber(std::string_view text, std::int64_t& number) { return Parse(text, number); }

}  // namespace Engine

#include "zelk/json_datamap/json/JsonBuilder.h"

#include <charconv>
#include <limits>

#include "engine/base/Errors.h"
#include "zelk/json_datamap/json/detail/JsonText.h"

namespace Zelk {
namespace {

/// Whatever is infinite or no number at all.
constexpr std::string_view infinite = "1e+1000";

template <class Number>
void WriteWhole(std::string& out, Number value) {
    char digits[std::numeric_limits<double>::max_exponent10 + 3];
    std::to_chars_result end{};
    if constexpr (std::floating_point<Number>)
        end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, 0);
    else
        end = std::to_chars(digits, std::end(digits), value);
    out.append(digits, std::size_t(end.ptr - digits));
}

/// Digits behind the point are cut off, not rounded, and reckoned as exactly as the number's own type can.
template <class Number>
void WriteNumber(std::string& out, Number value, int presition) {
    constexpr auto wholeLimit = Number(0x1p63);
    Number magnitude = std::abs(value);
    if (!(magnitude < wholeLimit)) {
        if (std::isfinite(value))
            WriteWhole(out, value);
        else
            out += infinite;
        return;
    }
    if (presition <= 0 || value == Number(std::int64_t(value))) return WriteWhole(out, std::int64_t(value));
    presition = std::min(presition, std::numeric_limits<std::int64_t>::digits10);
    std::uint64_t scale = 1;
    for (int i = 0; i < presition; i++) scale *= 10;
    std::uint64_t whole = 0, fraction = 0;
    Number scaled = magnitude * Number(scale);
    if (scaled < wholeLimit) {
        // What was read from so many digits is written with the same ones again.
        if (std::nextafter(scaled, wholeLimit) == std::ceil(scaled)) scaled = std::ceil(scaled);
        whole = std::uint64_t(scaled) / scale;
        fraction = std::uint64_t(scaled) % scale;
    }
    // A number that is large for its type has lost digits by that, and may be another one now.
    constexpr auto exactLimit = Number(std::uint64_t(1) << std::numeric_limits<Number>::digits);
    auto written = Number((long double)(whole) + (long double)(fraction) / (long double)(scale));
    if (scaled >= exactLimit && written != magnitude) {
        whole = std::uint64_t(magnitude);
        fraction = std::uint64_t((magnitude - Number(whole)) * Number(scale));
    }

    if (value < 0) out += '-';
    WriteWhole(out, whole);
    out += '.';
    std::size_t begin = out.size();
    out.append(std::size_t(presition), '0');
    for (std::size_t i = out.size(); fraction > 0; fraction /= 10) out[--i] = char('0' + fraction % 10);
    while (out.size() > begin + 1 && out.back() == '0') out.pop_back();
}

/// The letter behind the backslash; 0 for whatever stands as it is.
constexpr std::array<char, 256> escapes = [] {
    std::array<char, 256> letters{};
    letters['\b'] = 'b';
    letters['\t'] = 't';
    letters['\n'] = 'n';
    letters['\f'] = 'f';
    letters['\r'] = 'r';
    letters['"'] = '"';
    letters['\\'] = '\\';
    return letters;
}();

}  // namespace

/// How described objects are written: with all that they tell, behind pointers and references, too, and with
/// the digits that a number has here.
class JsonBuilder::MemberContext final : public WriteContext {
    Data WriteObject(const TypeInfo& type, const void* instance) override {
        std::pair object(&type, instance);
        if (std::ranges::find(open, object) != open.end())
            throw InvalidOperationError("JsonBuilder: a " + type.Name() + " leads back to itself.");
        open.push_back(object);
        type.RunBeforeSave(const_cast<void*>(instance));
        Data map = Data::Map();
        for (const Member* member : type.AllMembers())
            if (!member->IsMethod()) map.Add(member->Name(), member->Write(instance, *this));
        open.pop_back();
        return map;
    }
    Data WriteNamedObject(const TypeInfo& type, const void* instance) override {
        return WriteObject(type, instance);
    }
    Data WriteReference(const Ref<Object>& object) override {
        return object ? WriteObject(object->GetType(), object.Get()) : Data();
    }
    Data WriteNumber(float number) override { return Text(number, floatDigits); }
    Data WriteNumber(double number) override { return Text(number, doubleDigits); }
    template <class Number>
    static Data Text(Number number, int presition) {
        std::string text;
        Zelk::WriteNumber(text, number, presition);
        return Data::Text(std::move(text));
    }

    std::vector<std::pair<const TypeInfo*, const void*>> open;  // The innermost last.
};

void JsonRaw::Serialize(JsonBuilder& builder) const { builder.AppendJson(json); }

JsonBuilder& JsonBuilder::SetPrittyPrint(bool enable) {
    prittyprint = enable;
    return *this;
}

void JsonBuilder::Clear() {
    values.clear();
    modes.assign(1, Mode::Root);
}

void JsonBuilder::Element() {
    if (modes.empty()) throw InvalidOperationError("JsonBuilder: nothing can follow here.");
    switch (Mode& mode = modes.back()) {
        case Mode::Root:
            return;
        case Mode::Object3:
            mode = Mode::Object2;
            return;
        case Mode::Array:
            values += '[';
            mode = Mode::Array2;
            break;
        case Mode::Object:
            values += '{';
            mode = Mode::Object2;
            break;
        default:
            values += ',';
            break;
    }
    PutIndent();
}

void JsonBuilder::PutIndent(int change) {
    if (!prittyprint) return;
    values += '\n';
    values.append(2 * std::size_t(std::max(change + int(modes.size()) - 1, 0)), ' ');
}

JsonBuilder::Scope JsonBuilder::BeginArray() {
    Element();
    modes.push_back(Mode::Array);
    return Scope(*this);
}

JsonBuilder::Scope JsonBuilder::BeginObject() {
    Element();
    modes.push_back(Mode::Object);
    return Scope(*this);
}

void JsonBuilder::EndScope() {
    if (modes.empty()) throw InvalidOperationError("JsonBuilder: there is nothing to end.");
    Mode mode = modes.back();
    if (mode == Mode::Array2 || mode == Mode::Object2) PutIndent(-1);
    if (mode == Mode::Array)
        values += "[]";
    else if (mode == Mode::Array2)
        values += ']';
    else if (mode == Mode::Object)
        values += "{}";
    else if (mode == Mode::Object2)
        values += '}';
    modes.pop_back();
    PutIndent();
}

JsonBuilder& JsonBuilder::AppendLabel(std::string_view name) {
    if (modes.empty() || (modes.back() != Mode::Object && modes.back() != Mode::Object2))
        throw InvalidOperationError("JsonBuilder: no member can begin here.");
    Element();
    WriteString(name);
    values += prittyprint ? ": " : ":";
    modes.back() = Mode::Object3;
    return *this;
}

void JsonBuilder::AppendWord(std::string_view word) {
    Element();
    values += word;
}

void JsonBuilder::AppendString(std::string_view value) {
    Element();
    WriteString(value);
}

void JsonBuilder::AppendStringAndCache(std::string_view value) {
    Element();
    auto known = cache.find(value);
    if (known == cache.end()) {
        std::size_t begin = values.size();
        WriteString(value);
        cache.emplace(value, values.substr(begin));
    } else {
        values += known->second;
    }
}

void JsonBuilder::WriteString(std::string_view text) {
    std::string mended;
    text = Detail::ValidText(text, mended);
    values += '"';
    std::size_t written = 0;
    for (std::size_t i = 0; i < text.size(); i++) {
        char letter = escapes[static_cast<unsigned char>(text[i])];
        if (!letter) continue;
        values.append(text, written, i - written);
        values += '\\';
        values += letter;
        written = i + 1;
    }
    values.append(text, written);
    values += '"';
}

void JsonBuilder::AppendLong(std::int64_t value) {
    Element();
    WriteWhole(values, value);
}

void JsonBuilder::AppendULong(std::uint64_t value) {
    Element();
    WriteWhole(values, value);
}

void JsonBuilder::AppendFloat(float value, int presition) {
    Element();
    WriteNumber(values, value, presition);
}

void JsonBuilder::AppendDouble(double value, int presition) {
    Element();
    WriteNumber(values, value, presition);
}

void JsonBuilder::AppendMember(const ValueType& type, const void* value) {
    MemberContext context;
    AppendData(type.write(value, context));
}

void JsonBuilder::AppendMembers(const TypeInfo& type, const void* instance) {
    MemberContext context;
    AppendData(WriteMembers(type, instance, context));
}

void JsonBuilder::AppendData(const Data& data) {
    if (data.IsNone()) {
        AppendNull();
    } else if (data.IsList()) {
        Scope array = BeginArray();
        for (const Data& item : data.Items()) AppendData(item);
    } else if (data.IsMap()) {
        Scope object = BeginObject();
        for (const Data& item : data.Items()) AppendLabel(item.Name()).AppendData(item);
    } else {
        const std::string& text = data.AsText();
        // Names of enumerations and of objects are no JSON without quotes.
        double number = 0;
        bool isWord = text == "true" || text == "false" || text == infinite || ParseNumber(text, number);
        if (data.IsQuoted() || !isWord)
            AppendString(text);
        else
            AppendWord(text);
    }
}

}  // namespace Zelk

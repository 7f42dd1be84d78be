#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/base/Data.h"
#include "engine/base/Text.h"

namespace Engine {
namespace {

constexpr std::size_t deepest = 200;

/// Builds Data from the parser's events. Numbers keep their exact text.
class JsonBuilder : public nlohmann::json_sax<nlohmann::json> {
public:
    JsonBuilder(std::string_view text, std::string_view file) : text(text), file(file) {}

    bool null() override { return Add(Data()); }
    bool boolean(bool value) override { return Add(Data::Text(value ? "true" : "false")); }
    bool number_integer(number_integer_t value) override { return Add(Data::Text(NumberText(value))); }
    bool number_unsigned(number_unsigned_t value) override { return Add(Data::Text(std::to_string(value))); }
    bool number_float(number_float_t, const string_t& exact) override { return Add(Data::Text(exact)); }
    bool string(string_t& value) override { return Add(Data::Text(std::move(value), true)); }
    bool binary(binary_t&) override { return false; }
    bool key(string_t& value) override {
        names.back() = std::move(value);
        return true;
    }
    bool start_object(std::size_t) override { return Open(Data::Map()); }
    bool start_array(std::size_t) override { return Open(Data::List()); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool parse_error(std::size_t position, const std::string&,
                     const nlohmann::detail::exception& error) override {
        auto end = text.begin() + std::ptrdiff_t(std::min(position, text.size()));
        std::string_view what = error.what();
        Fail(1 + int(std::count(text.begin(), end, '\n')),
             what.substr(std::min(what.find("] ") + 2, what.size())));
    }

    Data root;

private:
    [[noreturn]] void Fail(int line, std::string_view what) const {
        Data place;
        place.SetPlace(file, line);
        place.Fail(what);
    }
    bool Add(Data value) {
        if (open.empty())
            root = std::move(value);
        else if (open.back().IsMap())
            open.back().Add(std::move(names.back()), std::move(value));
        else
            open.back().Add(std::move(value));
        return true;
    }
    bool Open(Data container) {
        if (open.size() >= deepest) Fail(0, "the values are nested too deeply");
        open.push_back(std::move(container));
        names.emplace_back();
        return true;
    }
    bool Close() {
        Data done = std::move(open.back());
        open.pop_back();
        names.pop_back();
        return Add(std::move(done));
    }

    std::string_view text;
    std::string_view file;
    std::vector<Data> open;
    std::vector<std::string> names;  // Of the entry that comes next, for each open map.
};

void WriteText(std::string& out, std::string_view text) {
    out += '"';
    while (!text.empty()) {
        char c = text.front();
        if (static_cast<unsigned char>(c) >= 0x80) {
            // Invalid bytes are replaced, or the whole text could not be read again.
            AppendCodePoint(out, TakeCodePoint(text));
            continue;
        }
        text.remove_prefix(1);
        constexpr std::string_view special = "\"\\\n\r\t";
        constexpr char letters[] = "\"\\nrt";
        if (std::size_t place = special.find(c); place != std::string_view::npos) {
            out += '\\';
            out += letters[place];
        } else if (c < 0x20) {
            constexpr char digits[] = "0123456789abcdef";
            out += "\\u00";
            out += digits[c >> 4];
            out += digits[c & 15];
        } else {
            out += c;
        }
    }
    out += '"';
}

void Write(std::string& out, const Data& data) {
    switch (data.GetKind()) {
        case Data::Kind::None:
            out += "null";
            return;
        case Data::Kind::Text:
            if (data.IsQuoted())
                WriteText(out, data.AsText());
            else
                out += data.AsText();
            return;
        default:
            break;
    }
    out += data.IsMap() ? '{' : '[';
    bool isFirst = true;
    for (const Data& item : data.Items()) {
        if (!std::exchange(isFirst, false)) out += ',';
        if (data.IsMap()) {
            WriteText(out, item.Name());
            out += ':';
        }
        Write(out, item);
    }
    out += data.IsMap() ? '}' : ']';
}

}  // namespace

Data ReadJson(std::string_view text, std::string_view file) {
    JsonBuilder builder(text, file);
    nlohmann::json::sax_parse(text, &builder);
    return std::move(builder.root);
}

std::string WriteJson(const Data& data) {
    std::string text;
    Write(text, data);
    return text;
}

}  // namespace Engine

#include <yaml.h>

#include "engine/base/Data.h"
#include "engine/base/Errors.h"

namespace Engine {
namespace {

constexpr int deepest = 100;

class YamlReader {
public:
    YamlReader(std::string_view text, std::string_view file) : file(file) {
        yaml_parser_initialize(&parser);
        yaml_parser_set_input_string(&parser, reinterpret_cast<const unsigned char*>(text.data()),
                                     text.size());
    }
    ~YamlReader() {
        yaml_event_delete(&event);
        yaml_parser_delete(&parser);
    }

    Data ReadDocument() {
        Next();  // Start of the stream.
        Next();
        if (event.type == YAML_STREAM_END_EVENT) return Data();
        Next();
        Data document = ReadValue(0);
        Next();  // End of the document.
        Next();
        if (event.type != YAML_STREAM_END_EVENT) Fail("a second document cannot follow");
        return document;
    }

private:
    void Next() {
        yaml_event_delete(&event);
        if (yaml_parser_parse(&parser, &event)) return;
        int line = int(parser.problem_mark.line) + 1;
        throw FormatError(std::string(file) + ":" + std::to_string(line) + ": " +
                          (parser.problem ? parser.problem : "this is no YAML"));
    }

    [[noreturn]] void Fail(const std::string& what) const { Placed(Data()).Fail(what); }

    Data Placed(Data data) const {
        data.SetPlace(file, int(event.start_mark.line) + 1);
        return data;
    }

    /// Reads the value that begins with the present event.
    Data ReadValue(int depth) {
        if (depth > deepest) Fail("the values are nested too deeply");
        switch (event.type) {
            case YAML_SCALAR_EVENT:
                return ReadScalar();
            case YAML_SEQUENCE_START_EVENT:
                return ReadList(depth);
            case YAML_MAPPING_START_EVENT:
                return ReadMap(depth);
            default:
                Fail("anchors and references are not used in these files");
        }
    }

    Data ReadScalar() const {
        const auto& scalar = event.data.scalar;
        if (scalar.tag || scalar.anchor) Fail("tags and anchors are not used in these files");
        std::string text(reinterpret_cast<const char*>(scalar.value), scalar.length);
        bool isQuoted = scalar.style != YAML_PLAIN_SCALAR_STYLE;
        if (!isQuoted && (text.empty() || text == "~" || text == "null")) return Placed(Data());
        return Placed(Data::Text(std::move(text), isQuoted));
    }

    Data ReadList(int depth) {
        Data list = Placed(Data::List());
        for (Next(); event.type != YAML_SEQUENCE_END_EVENT; Next()) list.Add(ReadValue(depth + 1));
        return list;
    }

    Data ReadMap(int depth) {
        Data map = Placed(Data::Map());
        for (Next(); event.type != YAML_MAPPING_END_EVENT; Next()) {
            if (event.type != YAML_SCALAR_EVENT) Fail("a name is wanted here");
            Data name = ReadScalar();
            std::string text = name.IsNone() ? std::string() : name.AsText();
            if (map.TryFind(text)) Fail("'" + text + "' stands here twice");
            Next();
            // An entry stands where its name stands.
            Data value = ReadValue(depth + 1);
            if (value.IsNone()) value.SetPlace(file, name.Line());
            map.Add(std::move(text), std::move(value), name.IsQuoted());
        }
        return map;
    }

    std::string_view file;
    yaml_parser_t parser{};
    yaml_event_t event{};
};

}  // namespace

Data ReadYaml(std::string_view text, std::string_view file) { return YamlReader(text, file).ReadDocument(); }

}  // namespace Engine

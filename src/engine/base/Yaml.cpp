/*
 * Turns the events of libyaml into one tree of Data values that know their file and line.
 * ReadDocument steps over the events around the document, and ReadValue, ReadList and ReadMap call
 * each other for what lies within. ReadValue is entered with the value's first event in `event`
 * and returns with its last one still there, so going on with Next is left to the caller.
 */
#include <yaml.h>

#include <algorithm>
#include <unordered_set>

#include "engine/base/Data.h"

namespace Engine {
namespace {

constexpr int deepest = 100;

class YamlReader {
public:
    YamlReader(std::string_view text, std::string_view file) : text(text) {
        start.SetPlace(file, 1);
        yaml_parser_initialize(&parser);
        // libyaml reads the text where it lies, so the characters must outlive this reader.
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
        if (event.type == YAML_STREAM_END_EVENT) return start;
        Next();
        Data document = ReadValue(0);
        Next();  // End of the document.
        Next();
        if (event.type != YAML_STREAM_END_EVENT) Fail("a second document cannot follow");
        return document;
    }

private:
    void Next() {
        // The strings of the last event die here, so TakeText has to copy them before the next
        // step. Deleting the zeroed first event does nothing.
        yaml_event_delete(&event);
        if (yaml_parser_parse(&parser, &event)) return;
        int line = int(parser.problem_mark.line) + 1;
        if (parser.error == YAML_READER_ERROR) {
            std::string_view before = text.substr(0, parser.problem_offset);
            line = int(std::ranges::count(before, '\n')) + 1;
        }
        start.SetPlace(start, line);
        start.Fail(parser.problem ? parser.problem : "this is no YAML");
    }

    [[noreturn]] void Fail(const std::string& what) const { Placed(Data()).Fail(what); }

    Data Placed(Data data) const {
        data.SetPlace(start, int(event.start_mark.line) + 1);
        return data;
    }

    /// Reads the value that begins with the present event.
    Data ReadValue(int depth) {
        // Bounds the recursion, and so the stack: the document's own value has depth 0, so 100
        // levels below it pass and the next one fails.
        if (depth > deepest) Fail("the values are nested too deeply");
        switch (event.type) {
            case YAML_SCALAR_EVENT:
                return ReadScalar();
            case YAML_SEQUENCE_START_EVENT:
                RefuseMarks(event.data.sequence_start);
                return ReadList(depth);
            case YAML_MAPPING_START_EVENT:
                RefuseMarks(event.data.mapping_start);
                return ReadMap(depth);
            default:
                Fail(noMarks);
        }
    }

    template <class Value>
    void RefuseMarks(const Value& value) const {
        if (value.tag || value.anchor) Fail(noMarks);
    }

    std::string TakeText() const {
        const auto& scalar = event.data.scalar;
        RefuseMarks(scalar);
        return std::string(reinterpret_cast<const char*>(scalar.value), scalar.length);
    }
    bool IsQuoted() const { return event.data.scalar.style != YAML_PLAIN_SCALAR_STYLE; }

    Data ReadScalar() const {
        std::string value = TakeText();
        // A plain `null`, `~` or nothing at all gives an empty value, while the same characters in
        // quotes stay text.
        if (!IsQuoted() && (value.empty() || value == "~" || value == "null")) return Placed(Data());
        return Placed(Data::Text(std::move(value), IsQuoted()));
    }

    Data ReadList(int depth) {
        Data list = Placed(Data::List());
        for (Next(); event.type != YAML_SEQUENCE_END_EVENT; Next()) list.Add(ReadValue(depth + 1));
        return list;
    }

    Data ReadMap(int depth) {
        Data map = Placed(Data::Map());
        std::unordered_set<std::size_t> hashes;
        for (Next(); event.type != YAML_MAPPING_END_EVENT; Next()) {
            if (event.type != YAML_SCALAR_EVENT) Fail("a name is wanted here");
            std::string name = TakeText();
            if (IsTaken(name, map, hashes)) Fail("'" + name + "' stands here twice");
            bool isNameQuoted = IsQuoted();
            int line = int(event.start_mark.line) + 1;
            Next();
            Data value = ReadValue(depth + 1);
            // Nothing stands where its name stands.
            if (value.IsNone()) value.SetPlace(start, line);
            map.Add(std::move(name), std::move(value), isNameQuoted);
        }
        return map;
    }

    /// Long maps are searched by the hashes of their names.
    static bool IsTaken(const std::string& name, const Data& map, std::unordered_set<std::size_t>& hashes) {
        constexpr std::size_t few = 16;
        std::hash<std::string> hash;
        // With fewer than 16 entries the map itself is searched. The 17th name finds 16 there, so
        // their hashes enter the set once, and from then on a name with a new hash needs no
        // search. A known hash may be a mere collision, so TryFind still decides.
        if (map.Count() == few)
            for (const Data& entry : map.Items()) hashes.insert(hash(entry.Name()));
        return (map.Count() < few || !hashes.insert(hash(name)).second) && map.TryFind(name);
    }

    static constexpr const char* noMarks = "tags and anchors are not used in these files";
    std::string_view text;
    Data start;
    yaml_parser_t parser{};
    yaml_event_t event{};
};

}  // namespace

Data ReadYaml(std::string_view text, std::string_view file) { return YamlReader(text, file).ReadDocument(); }

}  // namespace Engine

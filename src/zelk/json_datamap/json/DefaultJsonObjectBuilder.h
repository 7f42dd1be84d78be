#pragma once

#include "zelk/json_datamap/json/IJsonObjectBuilder.h"
#include "zelk/json_datamap/json/JsonValue.h"

namespace Zelk {

/// Makes a JsonValue of the whole text. A member that stands twice in one object throws a FormatError.
class DefaultJsonObjectBuilder final : public IJsonObjectBuilder {
public:
    /// Null before anything was read.
    JsonValue GetResult() { return std::move(root); }

    void BeginArray() override { open.push_back({JsonList(), {}}); }
    void EndArray() override { Close(); }
    void EmptyArray() override { Add(JsonList()); }
    void BeginObject() override { open.push_back({JsonDictionary(), {}}); }
    void EndObject() override { Close(); }
    void EmptyObject() override { Add(JsonDictionary()); }
    void Label(std::string name) override { open.back().label = std::move(name); }
    void String(std::string value) override { Add(std::move(value)); }
    void Number(double value, std::string_view) override { Add(value); }
    void Bool(bool value) override { Add(value); }
    void Null() override { Add(nullptr); }

private:
    struct Container {
        std::variant<JsonList, JsonDictionary> values;
        std::string label;  // Of the member that comes next.
    };

    void Add(JsonValue value);
    void Close();

    JsonValue root;
    std::vector<Container> open;  // The innermost last.
};

}  // namespace Zelk

#include "zelk/json_datamap/json/JsonValue.h"

namespace Engine {

using Zelk::JsonDictionary;
using Zelk::JsonList;
using Zelk::JsonValue;

void ValueRules<JsonValue>::Read(JsonValue& value, const Data& data, ReadContext& context) {
    double number = 0;
    if (data.IsList()) {
        JsonList list(data.Count());
        for (std::size_t i = 0; i < list.size(); i++) Read(list[i], data.Items()[i], context);
        value = std::move(list);
    } else if (data.IsMap()) {
        JsonDictionary dictionary;
        for (const Data& item : data.Items()) Read(dictionary[item.Name()], item, context);
        value = std::move(dictionary);
    } else if (data.IsNone()) {
        value = nullptr;
    } else if (!data.IsQuoted() && (data.AsText() == "true" || data.AsText() == "false")) {
        value = data.AsText() == "true";
    } else if (!data.IsQuoted() && ParseNumber(data.AsText(), number)) {
        value = number;
    } else {
        value = data.AsText();
    }
}

Data ValueRules<JsonValue>::Write(const JsonValue& value, WriteContext& context) {
    struct Writer {
        Data operator()(std::nullptr_t) const { return {}; }
        Data operator()(bool flag) const { return WritePlain(flag); }
        Data operator()(double number) const { return context.WriteNumber(number); }
        Data operator()(const std::string& text) const { return WritePlain(text); }
        Data operator()(const JsonList& list) const {
            Data data = Data::List();
            for (const JsonValue& item : list) data.Add(Write(item, context));
            return data;
        }
        Data operator()(const JsonDictionary& dictionary) const {
            Data data = Data::Map();
            for (const auto& [name, item] : dictionary) data.Add(name, Write(item, context));
            return data;
        }
        WriteContext& context;
    };
    return std::visit(Writer{context}, static_cast<const JsonValue::variant&>(value));
}

}  // namespace Engine

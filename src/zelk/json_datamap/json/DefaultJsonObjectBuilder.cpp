#include "zelk/json_datamap/json/DefaultJsonObjectBuilder.h"

#include "engine/base/Errors.h"

namespace Zelk {

void DefaultJsonObjectBuilder::Add(JsonValue value) {
    if (open.empty()) {
        root = std::move(value);
    } else if (auto* list = std::get_if<JsonList>(&open.back().values)) {
        list->push_back(std::move(value));
    } else {
        auto& members = std::get<JsonDictionary>(open.back().values);
        auto [member, isNew] = members.try_emplace(std::move(open.back().label), std::move(value));
        if (!isNew)
            throw Engine::FormatError("The member '" + member->first + "' stands twice in one object.");
    }
}

void DefaultJsonObjectBuilder::Close() {
    JsonValue done =
        std::visit([](auto& values) { return JsonValue(std::move(values)); }, open.back().values);
    open.pop_back();
    Add(std::move(done));
}

}  // namespace Zelk

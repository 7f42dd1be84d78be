#include "engine/base/Saved.h"

namespace Engine {

std::string ToJson(const TypeInfo& type, void* instance) {
    WriteContext context;
    context.enumerationsAsNumbers = true;
    return WriteJson(WriteMembers(type, instance, context));
}

bool FromJsonOverwrite(std::string_view text, const TypeInfo& type, void* instance) {
    if (text.find_first_not_of(" \t\r\n") == std::string_view::npos) return false;
    Data data = ReadJson(text, type.Name());
    if (data.IsNone()) return false;
    ReadContext context;
    context.ignoresUnknownMembers = true;
    context.goesOnAfterMistakes = true;
    ReadMembers(type, instance, data, context);
    return true;
}

}  // namespace Engine

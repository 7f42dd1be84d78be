/*
 * Turns instances into JSON text and back, with the members read and written by functions that
 * TypeInfo drives; both directions mark their context as a saved record.
 */
#include "engine/base/Saved.h"

#include "engine/base/Text.h"

namespace Engine {

std::string ToJson(const TypeInfo& type, void* instance) {
    WriteContext context;
    context.isSavedRecord = true;
    return WriteJson(WriteMembers(type, instance, context));
}

bool FromJsonOverwrite(std::string_view text, const TypeInfo& type, void* instance) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    // The mark goes first, so that a text of nothing else counts as empty below.
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());
    if (Trim(text).empty()) return false;
    Data data = ReadJson(text, type.Name());
    if (data.IsNone()) return false;
    ReadContext context;
    context.isSavedRecord = true;
    context.ignoresUnknownMembers = true;
    context.goesOnAfterMistakes = true;
    ReadMembers(type, instance, data, context);
    return true;
}

std::shared_ptr<void> FromJson(std::string_view text, const TypeInfo& type) {
    std::shared_ptr<void> instance = type.CreateShared();
    // The new instance is dropped when there was nothing to read.
    return FromJsonOverwrite(text, type, instance.get()) ? instance : nullptr;
}

}  // namespace Engine

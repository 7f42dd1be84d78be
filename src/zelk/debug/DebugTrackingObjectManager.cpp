/*
 * Keeps notes in one map, from a weak reference to an object to its Info. The setters pass over
 * null and make an entry with the first note, while GetInfo only looks. Entries of objects that
 * are gone stay until Clean is called; ForEach, on which Extract is built, skips them.
 */
#include "zelk/debug/DebugTrackingObjectManager.h"

#include "zelk/core/collections/ObjectEqualityWeakReference.h"

namespace Zelk {
namespace {

using Info = DebugTrackingObjectManager::Info;

std::unordered_map<ObjectEqualityWeakReference, Info>& ReferenceDict() {
    static std::unordered_map<ObjectEqualityWeakReference, Info> referenceDict;
    return referenceDict;
}

// Searches with a temporary key and makes a lasting one only for a new object. The reference stays
// good while others are added, as an unordered_map does not move its values; erasing the entry
// ends it.
Info& GetOrNew(const Ref<Object>& object) {
    auto found = ReferenceDict().find(ObjectEqualityWeakReference::Temp(object));
    if (found != ReferenceDict().end()) return found->second;
    return ReferenceDict()[ObjectEqualityWeakReference(object)];
}

}  // namespace

// The pointer holds until Clean removes the entry.
const Info* DebugTrackingObjectManager::GetInfo(const Ref<Object>& object) {
    if (!object) return nullptr;
    auto found = ReferenceDict().find(ObjectEqualityWeakReference::Temp(object));
    return found == ReferenceDict().end() ? nullptr : &found->second;
}

void DebugTrackingObjectManager::Clean() {
    std::erase_if(ReferenceDict(), [](const auto& entry) { return !entry.first.Target(); });
}

void DebugTrackingObjectManager::ForEach(const Function<void(Object&, const Info&)>& visit) {
    // The visitor must not add notes: a new entry may rehash the map and break this loop.
    for (const auto& [key, info] : ReferenceDict())
        if (const void* target = key.Target()) visit(*static_cast<Object*>(const_cast<void*>(target)), info);
}

// Must remain a frame of its own, which skip + 1 counts on. Inlined, it would make the list begin
// one caller too late.
[[gnu::noinline]] void DebugTrackingObjectManager::SetGenerateCallerStackFrame(const Ref<Object>& object,
                                                                               int skip) {
    if (object) GetOrNew(object).GeneratedCallerStackFrame = SourceCodeInfo::CallStack(skip + 1);
}

void DebugTrackingObjectManager::SetContext(const Ref<Object>& object, const Ref<Object>& context) {
    if (object) GetOrNew(object).Context = context;
}

[[gnu::noinline]] void DebugTrackingObjectManager::GuessName(const Ref<Object>& object) {
    std::vector<SourceCodeInfo> caller = SourceCodeInfo::CallStack(1, 1);
    std::string maker = caller.empty() ? "" : caller[0].DeclaringTypeName();
    // Without a type name for the caller, an earlier name stays.
    if (object && !maker.empty()) GetOrNew(object).Name = "in " + maker;
}

void DebugTrackingObjectManager::SetName(const Ref<Object>& object, std::string_view name) {
    if (object) GetOrNew(object).Name = name;
}

void DebugTrackingObjectManager::SetMessage(const Ref<Object>& object, std::string_view message) {
    if (object) GetOrNew(object).Message = message;
}

}  // namespace Zelk

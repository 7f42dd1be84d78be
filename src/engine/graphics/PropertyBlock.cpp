/*
 * Turns names into numbers through one table for the whole process, and keeps a block's values in
 * a vector sorted by those numbers. Reads go through TryFind, a binary search. Whatever alters a
 * block goes through Change, which draws a new version from a counter shared by all blocks;
 * SetVector and SetTexture return before that when the value is already there.
 */
#include "engine/graphics/PropertyBlock.h"

#include <deque>
#include <mutex>

#include "engine/graphics/Texture.h"

namespace Engine {
namespace {

/// Kept until the very end, because static constants elsewhere use it before and after main.
struct NameTable {
    std::mutex mutex;
    std::deque<std::string> names{""};  // Never moves its texts.
    // The keys are views of the texts in `names`, so a text must stay in place as long as its
    // entry does.
    std::unordered_map<std::string_view, int> numbers{{"", 0}};

    static NameTable& Get() {
        static NameTable* table = new NameTable;
        return *table;
    }
};

bool IsBefore(const PropertyBlock::Value& value, PropertyId id) { return value.id < id; }

}  // namespace

PropertyId::PropertyId(std::string_view name) {
    NameTable& table = NameTable::Get();
    std::lock_guard lock(table.mutex);
    auto found = table.numbers.find(name);
    // Both containers start with one entry and grow together, so the size of `numbers` before the
    // insertion is the index of the new text: the first new name gets 1.
    if (found == table.numbers.end())
        found = table.numbers.emplace(table.names.emplace_back(name), int(table.numbers.size())).first;
    number = found->second;
}

const std::string& PropertyId::Name() const {
    NameTable& table = NameTable::Get();
    std::lock_guard lock(table.mutex);
    // A number outside the table, such as -1, yields entry 0. The reference outlives the lock
    // because the deque grows without moving its texts.
    return table.names[number >= 0 && number < int(table.names.size()) ? number : 0];
}

// The reference holds only until the next insertion or removal, which may move the entries.
PropertyBlock::Value& PropertyBlock::Change(PropertyId id) {
    static std::uint64_t lastVersion = 0;
    version = ++lastVersion;
    auto place = std::lower_bound(values.begin(), values.end(), id, IsBefore);
    if (place == values.end() || place->id != id) {
        place = values.emplace(place);
        place->id = id;
    }
    return *place;
}

void PropertyBlock::SetFloat(PropertyId id, float value) { SetVector(id, {value, 0, 0, 0}); }

void PropertyBlock::SetVector(PropertyId id, Vector4 value) {
    const Value* present = TryFind(id);
    // A present list counts as a difference even when the vector is equal, since setting a vector
    // also drops the list.
    if (present && present->vector == value && present->list.empty()) return;
    Value& changed = Change(id);
    changed.vector = value;
    changed.list.clear();
}

void PropertyBlock::SetMatrix(PropertyId id, const Matrix4x4& value) { SetFloats(id, {value.Data(), 16}); }

void PropertyBlock::SetTexture(PropertyId id, const Ref<Texture>& value) {
    const Value* present = TryFind(id);
    if (value == nullptr) {
        if (present) Unset(id);
    } else if (!present || present->texture != value) {
        Change(id).texture = value;
    }
}

void PropertyBlock::SetFloats(PropertyId id, std::span<const float> numbers) {
    Change(id).list.assign(numbers.begin(), numbers.end());
}

void PropertyBlock::SetVectors(PropertyId id, std::span<const Vector4> vectors) {
    SetFloats(id, {reinterpret_cast<const float*>(vectors.data()), vectors.size() * 4});
}

void PropertyBlock::Unset(PropertyId id) {
    if (!TryFind(id)) return;
    // Called for the new version and for the place of the entry, which is known to exist, so
    // nothing is inserted.
    Value& value = Change(id);
    values.erase(values.begin() + (&value - values.data()));
}

void PropertyBlock::Clear() {
    if (values.empty()) return;
    // Only the new version is wanted here; an id that is already present adds no entry.
    Change(values.front().id);
    values.clear();
}

const PropertyBlock::Value* PropertyBlock::TryFind(PropertyId id) const {
    auto place = std::lower_bound(values.begin(), values.end(), id, IsBefore);
    return place != values.end() && place->id == id ? &*place : nullptr;
}

Vector4 PropertyBlock::GetVector(PropertyId id) const {
    const Value* value = TryFind(id);
    return value ? value->vector : Vector4();
}

Ref<Texture> PropertyBlock::GetTexture(PropertyId id) const {
    const Value* value = TryFind(id);
    return value ? value->texture : nullptr;
}

}  // namespace Engine

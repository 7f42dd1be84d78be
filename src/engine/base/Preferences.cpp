/*
 * Holds a map of texts in memory, read once from a JSON file at construction and written back as a
 * whole by Save. Set and Delete touch only the map and raise isChanged when something really
 * differs. While that flag is down, Save does nothing.
 */
#include "engine/base/Preferences.h"

#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace Engine {

Preferences::Preferences(std::string path) : file(std::move(path)) {
    try {
        Load();
    } catch (const Error& error) {
        // Load adds entries one at a time, so a failure at the third would leave two behind.
        values.clear();
        std::string aside = file + ".damaged";
        Log::Error("The preferences begin empty; the old file is kept as '" + aside + "'. " + error.what());
        try {
            Files::Rename(file, aside);
        } catch (const IoError& second) {
            Log::Error(second.what());
        }
    }
}

void Preferences::Load() {
    std::optional<std::string> text = Files::TryRead(file);
    if (!text) return;
    Data data = ReadJson(*text, file);
    if (!data.IsMap()) data.Fail("named texts are wanted here");
    for (const Data& entry : data.Items()) values[entry.Name()] = entry.AsText();
}

bool Preferences::Has(std::string_view key) const { return values.contains(key); }

std::string Preferences::Get(std::string_view key) const {
    auto found = values.find(key);
    return found == values.end() ? std::string() : found->second;
}

void Preferences::Set(std::string_view key, std::string_view value) {
    auto [entry, isNew] = values.try_emplace(std::string(key));
    // A new key starts with an empty text, so setting "" on it would look like no change; isNew
    // makes Save write it all the same.
    isChanged |= isNew || entry->second != value;
    entry->second = value;
}

void Preferences::Delete(std::string_view key) { isChanged |= values.erase(std::string(key)) > 0; }

bool Preferences::Save() {
    if (!isChanged) return true;
    Data data = Data::Map();
    for (const auto& [key, value] : values) data.Add(key, Data::Text(value, true));
    try {
        Files::Replace(file, WriteJson(data));
    } catch (const IoError& error) {
        Log::Error(error.what());
        // The flag stays raised, so the next Save tries again.
        return false;
    }
    isChanged = false;
    return true;
}

}  // namespace Engine

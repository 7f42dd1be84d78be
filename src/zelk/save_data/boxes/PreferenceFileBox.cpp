/*
 * Keeps each entry under a preference key of its own, and all names as a JSON list under another.
 * Reading and listing go by the names in memory, which are loaded once, in the constructor. Write
 * and Remove change the values in the store at once, but the list gets there only with Flush.
 */
#include "zelk/save_data/boxes/PreferenceFileBox.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"

namespace Zelk {

// The slot "game" has its list at "PPFB.game" and the entry "hero" at "PPFB.game.hero".
PreferenceFileBox::PreferenceFileBox(std::shared_ptr<Preferences> store, const std::string& slot)
    : store(std::move(store)), fileListPath("PPFB." + slot), prefixePath(fileListPath + ".") {
    try {
        FromJsonOverwrite(this->store->Get(fileListPath), entryNames);
    } catch (const FormatError& error) {
        Log::Error("The list of entries in '" + fileListPath + "' is damaged. " + error.what());
    }
}

std::vector<FileBoxKey> PreferenceFileBox::GetFiles() {
    std::vector<FileBoxKey> names;
    for (const std::string& name : entryNames) names.emplace_back(name);
    return names;
}

void PreferenceFileBox::Write(const FileBoxKey& name, SaveRawData data) {
    if (data.IsEmpty()) return;
    // Set comes before the name is added, so a failure here does not list a new name without its
    // value.
    store->Set(prefixePath + name.Value(), data.BinaryToString());
    entryNames.Add(name.Value());
    data.Dispose();
}

SaveRawData PreferenceFileBox::Read(const FileBoxKey& name) {
    // An unknown name is no error: it gives empty data and no log entry.
    if (!entryNames.Contains(name.Value())) return {};
    try {
        return SaveRawData::StringToBinary(store->Get(prefixePath + name.Value()));
    } catch (...) {
        Log::Exception(std::current_exception(), "Reading '" + prefixePath + name.Value() + "'");
        return {};
    }
}

void PreferenceFileBox::Remove(const FileBoxKey& name) {
    entryNames.Remove(name.Value());
    store->Delete(prefixePath + name.Value());
}

void PreferenceFileBox::Flush() {
    std::lock_guard guard(Monitor());
    // Set before Save, so that names and values go out together.
    store->Set(fileListPath, ToJson(entryNames));
    if (!store->Save()) throw IoError("The preferences could not be saved.");
}

std::int64_t PreferenceFileBox::UsedSize() {
    std::size_t size = 0;
    for (const std::string& name : entryNames) size += prefixePath.size() + name.size();
    return std::int64_t(size);
}

void PreferenceFileBox::Delete() {
    // GetFiles returns a copy, which is needed because Remove changes entryNames during the loop.
    for (const FileBoxKey& name : GetFiles()) Remove(name);
    store->Delete(fileListPath);
}

}  // namespace Zelk

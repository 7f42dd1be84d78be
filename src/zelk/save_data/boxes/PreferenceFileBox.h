#pragma once

#include "zelk/save_data/boxes/IFileBox.h"
#include "zelk/save_data/values/SerializableHashSet.h"

namespace Engine {
class Preferences;
}

namespace Zelk {

/// Keeps entries as texts in the preferences, where there are no files. They last from the next flush on.
class PreferenceFileBox final : public ITerminalFileBox {
public:
    PreferenceFileBox(std::shared_ptr<Preferences> store, const std::string& slot);

    std::vector<FileBoxKey> GetFiles() override;
    std::vector<FileBoxKey> GetRawFiles() override { return GetFiles(); }
    std::vector<ITerminalFileBox*> GetTerminals() override { return {this}; }
    void Write(const FileBoxKey& name, SaveRawData data) override;
    /// Damaged entries are logged and read as empty.
    SaveRawData Read(const FileBoxKey& name) override;
    void Remove(const FileBoxKey& name) override;
    void RemoveBackups(const FileBoxKey&) override {}
    void Flush() override;
    void Close() override { Flush(); }
    std::int64_t GetSaveDataSize(const FileBoxKey& name) override {
        return Read(name).DataLength().BufferLength();
    }
    void UpdateOnMainThread() override {}
    std::shared_ptr<ByteStream> GetStream() override { return nullptr; }

    /// Only of the names.
    std::int64_t UsedSize() override;
    std::int64_t TotalSize() override { return UsedSize(); }
    int GetEntryCount() const { return entryNames.Count(); }
    /// Removes everything, also the list of names.
    void Delete();

private:
    std::shared_ptr<Preferences> store;
    SerializableHashSet<std::string> entryNames;
    std::string fileListPath;
    std::string prefixePath;
};

class PreferenceFileBoxCreator final : public IFileBoxCreator {
public:
    PreferenceFileBoxCreator(std::shared_ptr<Preferences> store, std::string slot)
        : store(std::move(store)), slot(std::move(slot)) {}
    std::shared_ptr<IFileBox> Create() override { return std::make_shared<PreferenceFileBox>(store, slot); }
    void Delete() override { PreferenceFileBox(store, slot).Delete(); }

private:
    std::shared_ptr<Preferences> store;
    std::string slot;
};

}  // namespace Zelk

#pragma once

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// Keeps a copy of each entry in a second box, for when the main one has lost it. Both may be the same box:
/// copies have "#" behind their names.
class MultipleFileBox final : public FileBoxLayer {
public:
    MultipleFileBox(std::shared_ptr<IFileBox> main, std::shared_ptr<IFileBox> backup)
        : FileBoxLayer(std::move(main)), backup(std::move(backup)) {}

    std::vector<FileBoxKey> GetFiles() override;
    std::vector<ITerminalFileBox*> GetTerminals() override;
    void Write(const FileBoxKey& name, SaveRawData data) override;
    SaveRawData Read(const FileBoxKey& name) override;
    void Remove(const FileBoxKey& name) override;
    void RemoveBackups(const FileBoxKey& name) override;
    void Flush() override;
    void Close() override;
    std::int64_t GetSaveDataSize(const FileBoxKey& name) override;
    void UpdateOnMainThread() override {}
    void Dispose() override { Close(); }

private:
    static FileBoxKey GetDupName(const FileBoxKey& name) { return {name.Value() + "#", name.Original()}; }

    const std::shared_ptr<IFileBox> backup;
};

}  // namespace Zelk

/*
 * Stands between a caller and another box: names are scrambled on the way down and restored when
 * files are listed, while the data passes through as it is. The original name travels along in the
 * key. A store must be opened with the code it was written with, or its files are not found.
 */
#pragma once

#include <unordered_map>

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// Scrambles the names of the entries in the box below.
class ShuffleKeyFileBox final : public FileBoxLayer {
public:
    ShuffleKeyFileBox(std::int32_t code, std::shared_ptr<IFileBox> filebox)
        : FileBoxLayer(std::move(filebox)), code(code) {}

    std::vector<FileBoxKey> GetFiles() override;
    void Write(const FileBoxKey& name, SaveRawData data) override {
        filebox->Write(ShuffleName(name), std::move(data));
    }
    SaveRawData Read(const FileBoxKey& name) override { return filebox->Read(ShuffleName(name)); }
    void Remove(const FileBoxKey& name) override { filebox->Remove(ShuffleName(name)); }
    void RemoveBackups(const FileBoxKey& name) override { filebox->RemoveBackups(ShuffleName(name)); }
    std::int64_t GetSaveDataSize(const FileBoxKey& name) override {
        return filebox->GetSaveDataSize(ShuffleName(name));
    }

private:
    FileBoxKey ShuffleName(const FileBoxKey& name) { return {CacheShuffle(name.Value()), name.Original()}; }
    const std::string& CacheShuffle(const std::string& str);

    std::int32_t code;
    // Gains an entry for each new name, even one that is only read, and keeps it as long as the
    // box lives.
    std::unordered_map<std::string, std::string> shuffled;
};

}  // namespace Zelk

/*
 * A terminal box that accepts every call and holds nothing. It has no state, so calls need no
 * order, and it can serve as a base for boxes that override only what should differ.
 */
#pragma once

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// Keeps nothing.
class NullFileBox : public ITerminalFileBox {
public:
    std::vector<FileBoxKey> GetFiles() override { return {}; }
    std::vector<FileBoxKey> GetRawFiles() override { return {}; }
    std::vector<ITerminalFileBox*> GetTerminals() override { return {this}; }
    // The caller gets no sign that the data is dropped; a subclass that must report it overrides
    // this.
    void Write(const FileBoxKey&, SaveRawData) override {}
    SaveRawData Read(const FileBoxKey&) override { return {}; }
    void Remove(const FileBoxKey&) override {}
    void RemoveBackups(const FileBoxKey&) override {}
    void Flush() override {}
    void Close() override {}
    std::int64_t GetSaveDataSize(const FileBoxKey&) override { return 0; }
    void UpdateOnMainThread() override {}
    std::shared_ptr<ByteStream> GetStream() override { return nullptr; }

    std::int64_t UsedSize() override { return 0; }
    std::int64_t TotalSize() override { return 10'000'000; }
    int GetEntryCount() const { return 0; }
    void Delete() {}
};

}  // namespace Zelk

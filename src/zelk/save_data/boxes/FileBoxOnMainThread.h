#pragma once

#include <deque>

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// For a box that may only be changed on the main thread: keeps changes until its turn in the next frame.
class FileBoxOnMainThread final : public FileBoxLayer {
public:
    using FileBoxLayer::FileBoxLayer;

    void Write(const FileBoxKey& name, SaveRawData data) override {
        queue.push_back({Command::WRITE, name, data});
    }
    void Remove(const FileBoxKey& name) override { queue.push_back({Command::REMOVE, name, {}}); }
    void Flush() override {
        std::lock_guard guard(Monitor());
        queue.push_back({Command::FLUSH, noEntry, {}});
    }
    void Close() override { queue.push_back({Command::CLOSE, noEntry, {}}); }
    /// Removes all entries.
    void Delete() { queue.push_back({Command::DELETE, noEntry, {}}); }
    void UpdateOnMainThread() override;
    void Dispose() override {}

private:
    enum class Command { WRITE, REMOVE, FLUSH, CLOSE, DELETE };
    struct CommandData {
        Command cmd;
        FileBoxKey name;
        SaveRawData data;
    };
    static inline const FileBoxKey noEntry{""};

    std::deque<CommandData> queue;
};

}  // namespace Zelk

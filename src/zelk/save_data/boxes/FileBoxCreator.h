#pragma once

#include "zelk/save_data/boxes/HandlerList.h"
#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// Makes the box that the game saves in: a container file with compressed entries.
class FileBoxCreator final : public IFileBoxCreator {
public:
    /// The slot names the kind of saved data.
    FileBoxCreator(std::string internalPersistentDataPath, std::string slot, int capacity, int maxEntry);

    /// When the file can't be opened, a box that reads as empty and refuses to write.
    std::shared_ptr<IFileBox> Create() override;
    void Delete() override;

    /// Entry and stored size, from every box that a Logger listens to. On the thread that reads or writes.
    using Handlers = HandlerList<const FileBoxKey&, std::int64_t>;
    static Handlers& OnRead();
    static Handlers& OnWrite();

    /// For a FileBoxLogger: tells OnRead and OnWrite.
    class Logger final : public IFileBoxLogger {
    public:
        void Write(const FileBoxKey& key, std::int64_t size) override { OnWrite().Call(key, size); }
        void Read(const FileBoxKey& key, std::int64_t size) override { OnRead().Call(key, size); }
    };

private:
    std::string internalPersistentDataPath;
    std::string slot;
    int capacity;
    int maxEntry;
};

}  // namespace Zelk

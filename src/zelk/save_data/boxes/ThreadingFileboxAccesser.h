#pragma once

#include <condition_variable>
#include <deque>
#include <optional>
#include <thread>

#include "zelk/save_data/boxes/IThreadingFileboxAccesser.h"

namespace Zelk {

/// Has a worker thread change the boxes, slowly, so that saving costs the game little: one change of a box
/// every 3 seconds, a flush after its last one, then 8 seconds of rest. But when a change has waited for the
/// disk for 10 seconds, all go there without rests. What the disk has refused is tried again every 10 seconds
/// while nothing else is to do. Reads run at once.
///
/// Locks: the queue's own is taken before a box's monitor, never the other way round.
class ThreadingFileboxAccesser : public IThreadingFileboxAccesser {
public:
    ~ThreadingFileboxAccesser() override;

    bool Join(int millisecondsTimeout) override;
    SaveRawData LoadFile(const Box& fbox, const FileBoxKey& file) override;
    void RemoveBackupFile(const Box& fbox, const FileBoxKey& file) override;
    void RemoveFile(const Box& fbox, const FileBoxKey& file) override;
    void SaveFile(const Box& fbox, const FileBoxKey& file, SaveRawData data) override;
    void Start() override;
    std::int64_t GetSaveDataSize(const Box& fbox, const FileBoxKey& file) override;
    void UpdateOnMainThread(const Box& fbox) override;
    bool IsProcessing() override;
    std::vector<FileBoxKey> GetFiles(const Box& fbox) override;
    std::vector<ITerminalFileBox*> GetTerminals(const Box& fbox) override;
    void FileboxDispose(const Box& fbox) override;
    bool Commit(int millisecondsTimeout) override;
    bool Flush(const Box& fbox) override;

protected:
    /// The worker's pauses. Cut short when the main thread waits for the worker.
    virtual void Sleep(int msec);
    /// What rests are measured with, in milliseconds. The player's clock does not matter.
    virtual std::int64_t Now() const;

private:
    enum class CommandKind { Save, Remove, RemoveBackup };
    struct Command {
        Command(CommandKind kind, const Box& fbox, const FileBoxKey& file, const SaveRawData& data);
        void Perform() const;

        CommandKind kind;
        Box fbox;
        FileBoxKey file;
        // Shared with readers, so the worker hands the box another object with the same bytes.
        ByteRange content;
        SaveDataVersion version;
        bool isUnchanged;
    };

    struct Hurry;

    void Enqueue(Command command);
    void Run();
    void PerformNext(std::unique_lock<std::mutex>& guard);
    void FlushNow(std::unique_lock<std::mutex>& guard, const Box& fbox);
    void Rest(std::unique_lock<std::mutex>& guard, int msec);
    bool IsQueued(const Box& fbox) const;
    bool IsInUse(const Box& fbox) const { return (inHand && inHand->fbox == fbox) || IsQueued(fbox); }

    std::thread thread;
    std::mutex lock;
    std::condition_variable changed;  // Of anything below.
    std::deque<Command> commands;
    std::optional<Command> inHand;  // What the worker is writing.
    struct Change {
        const IFileBox* fbox;
        std::int64_t since;
    };
    std::vector<Change> unflushed;  // The oldest of each box that is not on the disk, the oldest first.
    std::vector<Box> refused;       // By the disk, when they were last flushed.
    bool isFlushing = false;
    bool processingNow = false;
    bool isRunning = false;
    bool finish = false;
    int waiting = 0;
    /// Somebody has waited in vain for all that is left.
    bool isHurried = false;
};

}  // namespace Zelk

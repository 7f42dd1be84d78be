#pragma once

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// Decides when and on which thread the operations of file boxes run. Boxes stay alive until all that was
/// asked for has been done. Main thread only.
class IThreadingFileboxAccesser {
public:
    using Box = std::shared_ptr<IFileBox>;
    virtual ~IThreadingFileboxAccesser() = default;

    /// Performs all that is left, without pauses. False when the time is over before that.
    virtual bool Join(int millisecondsTimeout) = 0;
    /// What was saved last, on the disk or not yet. Empty data, with a logged error, when it can't be read.
    virtual SaveRawData LoadFile(const Box& fbox, const FileBoxKey& file) = 0;
    // These may be done later, in this order. Failures are logged.
    virtual void RemoveBackupFile(const Box& fbox, const FileBoxKey& file) = 0;
    virtual void RemoveFile(const Box& fbox, const FileBoxKey& file) = 0;
    virtual void SaveFile(const Box& fbox, const FileBoxKey& file, SaveRawData data) = 0;
    virtual void Start() = 0;
    virtual std::int64_t GetSaveDataSize(const Box& fbox, const FileBoxKey& file) = 0;
    /// For every frame. Never waits: a box that is being written has its turn in a later one.
    virtual void UpdateOnMainThread(const Box& fbox) = 0;
    /// Something is not on the disk yet, also because that has refused it, or has been for less than two
    /// seconds.
    virtual bool IsProcessing() = 0;
    virtual std::vector<FileBoxKey> GetFiles(const Box& fbox) = 0;
    virtual std::vector<ITerminalFileBox*> GetTerminals(const Box& fbox) = 0;
    /// Disposes a box once all that was asked for it has been done.
    virtual void FileboxDispose(const Box& fbox) = 0;

    /// Brings everything to the disk now, for a program that may not live much longer. False when the time is
    /// over before that.
    virtual bool Commit(int millisecondsTimeout) = 0;
    /// Has the box bring to the disk what that has refused before. On the caller's thread, when nothing else
    /// is left to do. False, with a logged error, when it is refused again.
    virtual bool Flush(const Box& fbox) = 0;
};

/// Does everything at once, on the caller's thread.
class SingleThreadingFileboxAccesser final : public IThreadingFileboxAccesser {
public:
    bool Join(int) override { return true; }
    SaveRawData LoadFile(const Box& fbox, const FileBoxKey& file) override;
    void RemoveBackupFile(const Box& fbox, const FileBoxKey& file) override;
    void RemoveFile(const Box& fbox, const FileBoxKey& file) override;
    void SaveFile(const Box& fbox, const FileBoxKey& file, SaveRawData data) override;
    void Start() override {}
    std::int64_t GetSaveDataSize(const Box& fbox, const FileBoxKey& file) override {
        return fbox->GetSaveDataSize(file);
    }
    void UpdateOnMainThread(const Box& fbox) override { fbox->UpdateOnMainThread(); }
    bool IsProcessing() override { return false; }
    std::vector<FileBoxKey> GetFiles(const Box& fbox) override { return fbox->GetFiles(); }
    std::vector<ITerminalFileBox*> GetTerminals(const Box& fbox) override { return fbox->GetTerminals(); }
    void FileboxDispose(const Box& fbox) override;
    bool Commit(int) override { return true; }
    bool Flush(const Box& fbox) override;
};

}  // namespace Zelk

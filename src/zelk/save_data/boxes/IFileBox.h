#pragma once

#include <mutex>
#include <vector>

#include "zelk/save_data/boxes/SaveRawData.h"

namespace Zelk {

/// An entry's name. Layers may change the value on its way down; the original stays as the caller gave it.
/// Only the value counts when names are compared.
class FileBoxKey {
public:
    FileBoxKey(std::string name) : value(std::move(name)), original(value) {}
    FileBoxKey(const char* name) : FileBoxKey(std::string(name)) {}
    FileBoxKey(std::string name, std::string original)
        : value(std::move(name)), original(std::move(original)) {}

    const std::string& Value() const { return value; }
    const std::string& Original() const { return original; }
    bool operator==(const FileBoxKey& other) const { return value == other.value; }

private:
    std::string value;
    std::string original;
};

class ITerminalFileBox;

/// A flat store of named entries, each some bytes with a version. Terminal boxes keep the bytes; others stand
/// around a box and change names or bytes on the way: compressed, encrypted, doubled.
///
/// An accessor runs the operations of a box one at a time, on two threads, under the monitor of the outermost
/// box. Only a flush runs without it, so that reading does not wait for the disk. Failures throw.
class IFileBox {
public:
    IFileBox() = default;
    IFileBox(const IFileBox&) = delete;
    virtual ~IFileBox() = default;

    /// The entries as callers know them.
    virtual std::vector<FileBoxKey> GetFiles() = 0;
    /// The entries as they are stored: with changed names, and copies.
    virtual std::vector<FileBoxKey> GetRawFiles() = 0;
    virtual std::vector<ITerminalFileBox*> GetTerminals() = 0;
    /// In place of an entry of that name. Takes the data over and disposes it. Empty data changes nothing.
    virtual void Write(const FileBoxKey& name, SaveRawData data) = 0;
    /// What was written last, which then belongs to the caller; empty data when there is no such entry.
    virtual SaveRawData Read(const FileBoxKey& name) = 0;
    virtual void Remove(const FileBoxKey& name) = 0;
    virtual void RemoveBackups(const FileBoxKey& name) = 0;
    /// Returns when everything is on the disk. Others may read meanwhile.
    virtual void Flush() = 0;
    virtual void Close() = 0;
    /// The bytes that are stored for the entry; 0 without one.
    virtual std::int64_t GetSaveDataSize(const FileBoxKey& name) = 0;
    /// For boxes that can only work on the main thread; called there in every frame.
    virtual void UpdateOnMainThread() = 0;
    /// All that is stored, as one stream to read; null when the box has no such stream.
    virtual std::shared_ptr<ByteStream> GetStream() = 0;
    /// It stands in for a file that cannot be read now, but may be whole: reads as empty, and writes nothing.
    virtual bool IsMissing() const { return false; }
    virtual void Dispose() { Close(); }

    std::recursive_mutex& Monitor() { return monitor; }

private:
    std::recursive_mutex monitor;
};

class ITerminalFileBox : public IFileBox {
public:
    virtual std::int64_t UsedSize() = 0;
    virtual std::int64_t TotalSize() = 0;
};

/// Makes the box of one kind of saved data, or deletes all that it holds.
class IFileBoxCreator {
public:
    virtual ~IFileBoxCreator() = default;
    virtual std::shared_ptr<IFileBox> Create() = 0;
    virtual void Delete() = 0;
};

/// Is told the stored size of what is written and read.
class IFileBoxLogger {
public:
    virtual ~IFileBoxLogger() = default;
    virtual void Write(const FileBoxKey& key, std::int64_t size) = 0;
    virtual void Read(const FileBoxKey& key, std::int64_t size) = 0;
};

/// Base of boxes that stand around another one, which they own: passes everything on.
class FileBoxLayer : public IFileBox {
public:
    explicit FileBoxLayer(std::shared_ptr<IFileBox> filebox) : filebox(std::move(filebox)) {}

    std::vector<FileBoxKey> GetFiles() override { return filebox->GetFiles(); }
    std::vector<FileBoxKey> GetRawFiles() override { return filebox->GetRawFiles(); }
    std::vector<ITerminalFileBox*> GetTerminals() override { return filebox->GetTerminals(); }
    void Write(const FileBoxKey& name, SaveRawData data) override { filebox->Write(name, std::move(data)); }
    SaveRawData Read(const FileBoxKey& name) override { return filebox->Read(name); }
    void Remove(const FileBoxKey& name) override { filebox->Remove(name); }
    void RemoveBackups(const FileBoxKey& name) override { filebox->RemoveBackups(name); }
    void Flush() override { filebox->Flush(); }
    void Close() override { filebox->Close(); }
    std::int64_t GetSaveDataSize(const FileBoxKey& name) override { return filebox->GetSaveDataSize(name); }
    void UpdateOnMainThread() override { filebox->UpdateOnMainThread(); }
    std::shared_ptr<ByteStream> GetStream() override { return filebox->GetStream(); }
    bool IsMissing() const override { return filebox->IsMissing(); }
    void Dispose() override { filebox->Dispose(); }

protected:
    const std::shared_ptr<IFileBox> filebox;
};

namespace IFileBoxExt {
/// Removes all entries in whose names the regular expression is found.
void RemovePattern(IFileBox& box, std::string_view pattern);
/// Removes all entries whose names begin with the group and go on after it.
void RemoveGroup(IFileBox& box, std::string_view group);
}  // namespace IFileBoxExt

}  // namespace Zelk

template <>
struct std::hash<Zelk::FileBoxKey> {
    std::size_t operator()(const Zelk::FileBoxKey& key) const {
        return std::hash<std::string>()(key.Value());
    }
};

#include "zelk/save_data/boxes/FileBoxCreator.h"

#include "engine/base/Errors.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/boxes/GZipCompressedFileBox.h"
#include "zelk/save_data/boxes/NullFileBox.h"

namespace Zelk {
namespace {

/// Stands in for a file that cannot be opened now: the game goes on, and each save says that it fails.
class MissingFileBox final : public NullFileBox {
public:
    explicit MissingFileBox(std::string slot) : slot(std::move(slot)) {}
    bool IsMissing() const override { return true; }
    // Goes through Flush, so a write fails with the same IoError; the base class would drop the
    // data without a word.
    void Write(const FileBoxKey&, SaveRawData) override { Flush(); }
    void Flush() override {
        throw IoError("Nothing is saved, since the file box '" + slot + "' cannot be opened.");
    }

private:
    std::string slot;
};

}  // namespace

FileBoxCreator::FileBoxCreator(std::string internalPersistentDataPath, std::string slot, int capacity,
                               int maxEntry)
    : internalPersistentDataPath(std::move(internalPersistentDataPath)),
      slot(std::move(slot)),
      capacity(capacity),
      maxEntry(maxEntry) {}

std::shared_ptr<IFileBox> FileBoxCreator::Create() {
    std::shared_ptr<IFileBox> box = FileBox::Create(internalPersistentDataPath, slot, capacity, maxEntry);
    if (!box) box = std::make_shared<MissingFileBox>(slot);
    return std::make_shared<GZipCompressedFileBox>(box);
}

void FileBoxCreator::Delete() { FileBox::Delete(internalPersistentDataPath, slot); }

FileBoxCreator::Handlers& FileBoxCreator::OnRead() {
    // Made on the first call, so handlers can be added even while other globals are still being
    // set up.
    static Handlers handlers;
    return handlers;
}

FileBoxCreator::Handlers& FileBoxCreator::OnWrite() {
    static Handlers handlers;
    return handlers;
}

}  // namespace Zelk

/*
 * Writes each entry to the main box and then, under its marked name, to the backup. Reading asks
 * the backup when the main box throws or has nothing; an error from the backup itself reaches the
 * caller.
 */
#include "zelk/save_data/boxes/MultipleFileBox.h"

#include <algorithm>

#include "engine/base/FirstError.h"

namespace Zelk {

std::vector<FileBoxKey> MultipleFileBox::GetFiles() {
    std::vector<FileBoxKey> names = filebox->GetFiles();
    // Hides the copies when both boxes are one. Names that callers choose must do without '#', or
    // they are not listed either.
    std::erase_if(names, [](const FileBoxKey& name) { return name.Value().find('#') != std::string::npos; });
    return names;
}

std::vector<ITerminalFileBox*> MultipleFileBox::GetTerminals() {
    std::vector<ITerminalFileBox*> terminals = filebox->GetTerminals();
    // With one box in both roles, its terminals would be listed twice without this test.
    for (ITerminalFileBox* terminal : backup->GetTerminals())
        if (std::ranges::find(terminals, terminal) == terminals.end()) terminals.push_back(terminal);
    return terminals;
}

void MultipleFileBox::Write(const FileBoxKey& name, SaveRawData data) {
    if (data.IsEmpty()) return;
    // The second box still needs the data.
    filebox->Write(name, data.With(std::make_shared<NotDisposeSaveRawData>(data.RawData())));
    // Not reached when the main box throws, so the copy then keeps its earlier content.
    backup->Write(GetDupName(name), data);
}

SaveRawData MultipleFileBox::Read(const FileBoxKey& name) {
    try {
        SaveRawData data = filebox->Read(name);
        if (!data.IsEmpty()) return data;
    } catch (const std::exception&) {
        // The copy answers.
    }
    return backup->Read(GetDupName(name));
}

void MultipleFileBox::Remove(const FileBoxKey& name) {
    filebox->Remove(name);
    RemoveBackups(name);
}

void MultipleFileBox::RemoveBackups(const FileBoxKey& name) { backup->Remove(GetDupName(name)); }

// Copies are for the case that the main box fails.

void MultipleFileBox::Flush() {
    FirstError errors;
    errors.Try([this] { filebox->Flush(); });
    errors.Try([this] { backup->Flush(); });
    // Comes last, so that a failure of the main box does not keep the copies from being flushed.
    errors.Rethrow();
}

void MultipleFileBox::Close() {
    FirstError errors;
    errors.Try([this] { filebox->Close(); });
    errors.Try([this] { backup->Close(); });
    errors.Rethrow();
}

std::int64_t MultipleFileBox::GetSaveDataSize(const FileBoxKey& name) {
    // 300 bytes in each box give 600.
    return filebox->GetSaveDataSize(name) + backup->GetSaveDataSize(GetDupName(name));
}

}  // namespace Zelk

/*
 * Carries out loads, saves and removals on file boxes, either at once on the caller's thread or
 * through a queue that a worker empties. Queued changes are turned into bytes by the caller,
 * performed in order under the box's monitor, and flushed when no more are queued for that box.
 * Reads look into the queue first, so they see changes that are not written yet. One lock guards
 * the queue and its flags, and one condition variable announces their changes. Without a running
 * worker, the caller performs its change itself.
 */
#include "zelk/save_data/boxes/ThreadingFileboxAccesser.h"

#include <algorithm>
#include <ranges>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Zelk {
namespace {

// In milliseconds: the age at which an unflushed change ends the rests, and the pause before
// refused boxes are tried again.
constexpr std::int64_t longestWait = 10'000;

/// What fails is logged, and the rest goes on.
template <class Step>
void Try(std::string_view doing, std::string_view file, Step step) {
    try {
        step();
    } catch (...) {
        Log::Exception(std::current_exception(), Format("{0} '{1}'", doing, file));
    }
}

// Tells its caller of the failure, which decides whether the box is tried again.
bool TryFlush(IFileBox& fbox) {
    try {
        fbox.Flush();
        return true;
    } catch (...) {
        Log::Exception(std::current_exception(), "Bringing saved data to the disk");
        return false;
    }
}

}  // namespace

SaveRawData SingleThreadingFileboxAccesser::LoadFile(const Box& fbox, const FileBoxKey& file) {
    // Remains empty when the read throws, so the caller gets empty data and no exception.
    SaveRawData data;
    Try("Loading", file.Original(), [&] { data = fbox->Read(file); });
    return data;
}

void SingleThreadingFileboxAccesser::RemoveBackupFile(const Box& fbox, const FileBoxKey& file) {
    Try("Removing copies of", file.Original(), [&] {
        fbox->RemoveBackups(file);
        fbox->Flush();
    });
}

void SingleThreadingFileboxAccesser::RemoveFile(const Box& fbox, const FileBoxKey& file) {
    Try("Removing", file.Original(), [&] {
        fbox->Remove(file);
        fbox->Flush();
    });
}

void SingleThreadingFileboxAccesser::SaveFile(const Box& fbox, const FileBoxKey& file, SaveRawData data) {
    Try("Saving", file.Original(), [&] {
        // When this throws, the flush is left out as well.
        fbox->Write(file, std::move(data));
        fbox->Flush();
    });
}

void SingleThreadingFileboxAccesser::FileboxDispose(const Box& fbox) {
    Try("Closing", "a file box", [&] { fbox->Dispose(); });
}

bool SingleThreadingFileboxAccesser::Flush(const Box& fbox) { return TryFlush(*fbox); }

ThreadingFileboxAccesser::Command::Command(CommandKind kind, const Box& fbox, const FileBoxKey& file,
                                           const SaveRawData& data)
    : kind(kind), fbox(fbox), file(file), version(data.Version()), isUnchanged(data.IsUnchanged()) {
    // In the order of CommandKind, whose value is the index.
    constexpr const char* names[] = {"Save", "Remove", "RemoveBackup"};
    Log::Information(Format("SaveDataCommand {0} {1}, {2}", names[int(kind)], file.Original(),
                            data.DataLength().BufferLength()));
    // Done on the caller's thread: data that cannot give its bytes throws here, before anything is
    // queued. Disposing then empties the caller's copies too, while content keeps the bytes.
    if (!data.IsEmpty()) content = data.GetBinaryData();
    data.Dispose();
}

void ThreadingFileboxAccesser::Command::Perform() const {
    // The queue's lock is not held here, so others can go on queueing during a slow write.
    std::lock_guard guard(fbox->Monitor());
    switch (kind) {
        case CommandKind::Save:
            return fbox->Write(file, SaveRawData(content, version).AsUnchanged(isUnchanged));
        case CommandKind::Remove:
            return fbox->Remove(file);
        case CommandKind::RemoveBackup:
            return fbox->RemoveBackups(file);
    }
}

/// While one of these exists, the main thread waits for the worker, which does not rest. Made and ended under
/// the lock.
struct ThreadingFileboxAccesser::Hurry {
    explicit Hurry(ThreadingFileboxAccesser& owner) : owner(owner) {
        owner.waiting++;
        // Wakes a resting worker, as the condition in Sleep looks at the count.
        owner.changed.notify_all();
    }
    ~Hurry() { owner.waiting--; }
    ThreadingFileboxAccesser& owner;
};

ThreadingFileboxAccesser::~ThreadingFileboxAccesser() {
    // A thread must not be destroyed while joinable, so this goes on until the worker has emptied
    // the queue and ended.
    while (!Join(1000)) {
    }
}

void ThreadingFileboxAccesser::Start() {
    std::lock_guard guard(lock);
    if (isRunning) return;
    // A worker that has ended must still be joined before another thread can be assigned. It has
    // let go of the lock by then, so this cannot block on it.
    if (thread.joinable()) thread.join();
    finish = false;
    isRunning = true;
    thread = std::thread([this] { Run(); });
}

bool ThreadingFileboxAccesser::Join(int millisecondsTimeout) {
    std::unique_lock guard(lock);
    // Does not drop what is queued: the worker ends once the queue is empty. On a timeout it keeps
    // working towards that, and Join can be called again.
    finish = true;
    changed.notify_all();
    if (!changed.wait_for(guard, std::chrono::milliseconds(millisecondsTimeout), [&] { return !isRunning; }))
        return false;
    guard.unlock();
    if (thread.joinable()) thread.join();
    return true;
}

void ThreadingFileboxAccesser::SaveFile(const Box& fbox, const FileBoxKey& file, SaveRawData data) {
    Try("Saving", file.Original(), [&] {
        // Only missing content is turned away; content of zero length is saved.
        if (!data.RawData()) throw ArgumentError("there is no data, so what is stored stays.");
        // Damaged data only shows itself when it is asked for its bytes.
        Enqueue({CommandKind::Save, fbox, file, data});
    });
}

void ThreadingFileboxAccesser::RemoveFile(const Box& fbox, const FileBoxKey& file) {
    Enqueue({CommandKind::Remove, fbox, file, {}});
}

void ThreadingFileboxAccesser::RemoveBackupFile(const Box& fbox, const FileBoxKey& file) {
    Enqueue({CommandKind::RemoveBackup, fbox, file, {}});
}

void ThreadingFileboxAccesser::Enqueue(Command command) {
    std::unique_lock guard(lock);
    const IFileBox* fbox = command.fbox.get();
    // Later changes of a box do not renew its time. Entries are appended under the lock, so the
    // first one is the oldest.
    if (std::ranges::find(unflushed, fbox, &Change::fbox) == unflushed.end())
        unflushed.push_back({fbox, Now()});
    commands.push_back(std::move(command));
    changed.notify_all();
    // The last managers to go may still save when the worker has gone.
    if (!isRunning) PerformNext(guard);
}

void ThreadingFileboxAccesser::Run() {
    std::unique_lock guard(lock);
    for (;;) {
        changed.wait(guard, [&] { return finish || !commands.empty() || !refused.empty(); });
        // Comes before the check of finish, so that queued changes are still performed at the end.
        if (!commands.empty()) {
            PerformNext(guard);
        } else if (finish) {
            break;
        } else {
            Rest(guard, longestWait);
            // Goes over a copy, because flushing releases the lock and changes the list.
            for (const Box& fbox : std::vector(refused)) FlushNow(guard, fbox);
        }
    }
    // Set under the same lock that saw the queue empty, so a change queued later finds no worker
    // and is performed by its caller.
    isRunning = false;
    changed.notify_all();
}

void ThreadingFileboxAccesser::PerformNext(std::unique_lock<std::mutex>& guard) {
    // Kept where LoadFile can see it until the write is over, so the change is not overlooked
    // between queue and box.
    inHand = std::move(commands.front());
    commands.pop_front();
    processingNow = true;
    const Box fbox = inHand->fbox;
    const FileBoxKey file = inHand->file;
    guard.unlock();
    Try("Saving", file.Original(), [&] { inHand->Perform(); });
    guard.lock();
    inHand.reset();
    changed.notify_all();

    // One flush serves all queued changes of a box, so it waits for the last of them.
    if (IsQueued(fbox)) {
        processingNow = false;
        return Rest(guard, 3000);
    }
    // Before the flush, so that a change arriving during it gets an entry and a time of its own.
    std::erase_if(unflushed, [&](const Change& change) { return change.fbox == fbox.get(); });
    FlushNow(guard, fbox);
    Rest(guard, 2000);
    // IsProcessing thus stays true through the first rest after a flush, but not through the
    // second.
    processingNow = false;
    Rest(guard, 6000);
}

void ThreadingFileboxAccesser::FlushNow(std::unique_lock<std::mutex>& guard, const Box& fbox) {
    isFlushing = true;
    // Flush takes the lock itself, and the mutex cannot be taken twice by one thread.
    guard.unlock();
    Flush(fbox);
    guard.lock();
    isFlushing = false;
    // The hurry left behind by an expired Commit ends when a flush leaves nothing queued.
    isHurried &= !commands.empty();
    changed.notify_all();
}

bool ThreadingFileboxAccesser::Flush(const Box& fbox) {
    bool isWritten = TryFlush(*fbox);
    std::lock_guard guard(lock);
    // Removed first, so a box that fails again is listed once, and at the end.
    std::erase(refused, fbox);
    // What a missing file would get is lost, and does not wait.
    if (!isWritten && !fbox->IsMissing()) refused.push_back(fbox);
    return isWritten;
}

/// Until the next change has waited long enough.
void ThreadingFileboxAccesser::Rest(std::unique_lock<std::mutex>& guard, int msec) {
    std::int64_t time = msec;
    // A change queued at 50000 may wait until 60000: at 58500 a rest of 3000 becomes 1500, and
    // from 60000 on there is none until its box is flushed.
    if (!unflushed.empty()) time = std::min(time, unflushed.front().since + longestWait - Now());
    if (time <= 0) return;
    guard.unlock();
    Sleep(int(time));
    guard.lock();
}

std::int64_t ThreadingFileboxAccesser::Now() const {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void ThreadingFileboxAccesser::Sleep(int msec) {
    std::unique_lock guard(lock);
    // New changes also notify, but do not meet this condition, so they do not shorten a pause.
    changed.wait_for(guard, std::chrono::milliseconds(msec),
                     [&] { return finish || waiting > 0 || isHurried || !isRunning; });
}

bool ThreadingFileboxAccesser::IsQueued(const Box& fbox) const {
    return std::ranges::any_of(commands, [&](const Command& command) { return command.fbox == fbox; });
}

SaveRawData ThreadingFileboxAccesser::LoadFile(const Box& fbox, const FileBoxKey& file) {
    {
        std::lock_guard guard(lock);
        auto isOfFile = [&](const Command& command) {
            return command.fbox == fbox && command.file == file && command.kind != CommandKind::RemoveBackup;
        };
        // The change in hand is older than anything queued, so a queued one for the same file
        // replaces it below.
        const Command* latest = inHand && isOfFile(*inHand) ? &*inHand : nullptr;
        // Searched from the newest: after a save and a removal the file reads as empty, and after
        // another save it has the new bytes.
        auto queued = std::ranges::find_if(commands | std::views::reverse, isOfFile);
        if (queued != commands.rend()) latest = &*queued;
        if (latest && latest->kind == CommandKind::Remove) return {};
        if (latest) return SaveRawData(latest->content, latest->version);
    }
    SaveRawData data;
    Try("Loading", file.Original(), [&] {
        // Taken after the queue's lock has been released, so a slow read does not hold up the
        // queue.
        std::lock_guard monitor(fbox->Monitor());
        data = fbox->Read(file);
    });
    return data;
}

std::int64_t ThreadingFileboxAccesser::GetSaveDataSize(const Box& fbox, const FileBoxKey& file) {
    // Waits for a write to this box to end. The box alone is asked, so changes still queued are
    // not counted.
    std::lock_guard monitor(fbox->Monitor());
    return fbox->GetSaveDataSize(file);
}

void ThreadingFileboxAccesser::UpdateOnMainThread(const Box& fbox) {
    // Skips this turn when the box is busy, so the main thread does not wait for a write.
    std::unique_lock monitor(fbox->Monitor(), std::try_to_lock);
    if (monitor) fbox->UpdateOnMainThread();
}

bool ThreadingFileboxAccesser::IsProcessing() {
    std::lock_guard guard(lock);
    return processingNow || !commands.empty() || !refused.empty();
}

std::vector<FileBoxKey> ThreadingFileboxAccesser::GetFiles(const Box& fbox) {
    std::lock_guard monitor(fbox->Monitor());
    return fbox->GetFiles();
}

std::vector<ITerminalFileBox*> ThreadingFileboxAccesser::GetTerminals(const Box& fbox) {
    std::lock_guard monitor(fbox->Monitor());
    return fbox->GetTerminals();
}

void ThreadingFileboxAccesser::FileboxDispose(const Box& fbox) {
    std::unique_lock guard(lock);
    Hurry hurry(*this);
    // With the hurry above, the worker goes through the queue without rests, including the changes
    // of other boxes ahead of this one.
    while (IsInUse(fbox)) {
        // The worker may be waiting for a box that only works here.
        guard.unlock();
        UpdateOnMainThread(fbox);
        guard.lock();
        changed.wait_for(guard, std::chrono::milliseconds(1));
    }
    Try("Closing", "a file box", [&] {
        std::lock_guard monitor(fbox->Monitor());
        fbox->UpdateOnMainThread();
        fbox->Dispose();
    });
    // Otherwise the worker would go on flushing a closed box.
    std::erase(refused, fbox);
}

bool ThreadingFileboxAccesser::Commit(int millisecondsTimeout) {
    // True when nothing is queued, in hand or being flushed; boxes in the refused list are not
    // waited for. On a timeout isHurried stays set, so the worker goes on without rests after the
    // caller has left.
    std::unique_lock guard(lock);
    Hurry hurry(*this);
    // Who has no time to wait for the end may come back for it.
    isHurried = !changed.wait_for(guard, std::chrono::milliseconds(millisecondsTimeout),
                                  [&] { return commands.empty() && !inHand && !isFlushing; });
    return !isHurried;
}

}  // namespace Zelk

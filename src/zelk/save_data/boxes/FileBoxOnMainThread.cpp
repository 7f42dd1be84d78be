/*
 * Plays queued changes back on the box below, oldest first, until the queue is empty.
 */
#include "zelk/save_data/boxes/FileBoxOnMainThread.h"

namespace Zelk {

void FileBoxOnMainThread::UpdateOnMainThread() {
    std::lock_guard guard(Monitor());
    while (!queue.empty()) {
        // Leaves the queue before it runs: if it throws, it is not tried again, and those behind
        // it wait for the next call.
        CommandData next = std::move(queue.front());
        queue.pop_front();
        switch (next.cmd) {
            case Command::WRITE:
                filebox->Write(next.name, std::move(next.data));
                break;
            case Command::REMOVE:
                filebox->Remove(next.name);
                break;
            case Command::FLUSH:
                filebox->Flush();
                break;
            case Command::CLOSE:
                filebox->Close();
                break;
            case Command::DELETE:
                for (const FileBoxKey& name : filebox->GetFiles()) filebox->Remove(name);
                break;
        }
    }
}

}  // namespace Zelk

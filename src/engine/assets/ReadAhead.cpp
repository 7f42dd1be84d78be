#include "engine/assets/ReadAhead.h"

#include <atomic>
#include <chrono>
#include <set>
#include <thread>

#include "engine/base/Jobs.h"
#include "engine/base/Time.h"

namespace Engine {

struct ReadAhead::Job {
    struct Item {
        const AssetLoader* loader;
        AssetFile file;
        AssetContent content;
    };

    Function<Data()> readDescription;
    Data description;
    std::exception_ptr error;
    /// Each behind those that it names.
    std::vector<Item> items;
    std::set<std::string, std::less<>> names;
    std::atomic<bool> isDone = false;
    std::atomic<bool> isDropped = false;

    void Run() {
        try {
            description = readDescription();
            ReadAllNamedIn(description);
        } catch (...) {
            error = std::current_exception();
        }
        // What is made of descriptions may need any of the others.
        std::ranges::stable_partition(items, [](const Item& item) { return !item.content.description; });
        isDone = true;
    }

    /// Any text may be the name of assets; most are of none.
    void ReadAllNamedIn(const Data& data) {
        if (data.IsText()) ReadNamed(data.AsText());
        for (const Data& item : data.Items()) ReadAllNamedIn(item);
    }

    void ReadNamed(const std::string& name) {
        if (isDropped || !names.insert(name).second) return;
        // The part of a picture needs the whole.
        std::size_t part = name.find('@');
        if (part != std::string::npos) ReadNamed(name.substr(0, part));
        for (const AssetLoader* loader : AssetLoader::All()) {
            if (!loader->read) continue;
            AssetFile file = loader->FindFile(name);
            if (file.path.empty() || Assets::IsPresent(*loader, file)) continue;
            if (!file.part.empty() && !file.path.ends_with(".yaml")) continue;
            try {
                AssetContent content = loader->read(file);
                if (content.description) ReadAllNamedIn(*content.description);
                items.push_back({loader, std::move(file), std::move(content)});
            } catch (const std::exception&) {
                // The one who asks for it is told.
            }
        }
    }
};

ReadAhead::ReadAhead(Function<Data()> readDescription) : job(std::make_shared<Job>()) {
    job->readDescription = std::move(readDescription);
    RunOnLoadingThread([job = job] { job->Run(); });
}

ReadAhead::~ReadAhead() { job->isDropped = true; }

bool ReadAhead::IsReady(double end) {
    // Small files are read in that time, and a frame can spare it. A clock that stands still gives all the
    // time that it takes.
    constexpr double patience = 0.002;
    double latest = std::min(Clock::Current().Seconds() + patience, end);
    while (!job->isDone) {
        if (Clock::Current().Seconds() >= latest) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
    for (; next < job->items.size(); next++) {
        Job::Item& item = job->items[next];
        made.push_back(Assets::Obtain(*item.loader, item.file, std::exchange(item.content, {})));
        if (Clock::Current().Seconds() >= end) return false;
    }
    return true;
}

const Data& ReadAhead::Description() const {
    if (job->error) std::rethrow_exception(job->error);
    return job->description;
}

}  // namespace Engine

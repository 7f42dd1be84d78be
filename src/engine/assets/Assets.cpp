/*
 * Finds content files by name, has the enlisted loaders make assets of them, and remembers each
 * asset until it ends. An index maps file names to paths; TryLoad asks the loaders in turn for a
 * file and passes it to Obtain, which returns the present asset or makes a new one. Load only
 * queues a request, and FinishLoads works through the queue within a time limit, ending in the
 * same TryLoad. The index and the list of present assets have a lock each, because other threads
 * read them too.
 */
#include "engine/assets/Assets.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>
#include <shared_mutex>

#include "engine/assets/ContentFolder.h"
#include "engine/assets/ReadAhead.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace Engine {
namespace {

// A static inside a function exists from the first call on, so loaders that are static objects in
// other source files can enlist in whatever order they are constructed.
std::vector<const AssetLoader*>& Loaders() {
    static std::vector<const AssetLoader*> loaders;
    return loaders;
}

/// `content/sounds/BGM/b_home.ogg` is {"BGM/b_home.ogg", "sounds"}, so that files of the same name in
/// different folders are neighbours.
using FileAndFolder = std::pair<std::string, std::string>;
std::map<FileAndFolder, std::string> files;  // Paths.
std::shared_mutex filesLock;

struct Place {
    explicit Place(std::string_view text)
        : folder(text.substr(0, text.find_first_of("/*"))), ending(text.substr(text.find('*') + 1)) {}
    std::string_view folder;  // Empty for all folders.
    std::string_view ending;
};

using LoaderAndName = std::pair<const AssetLoader*, std::string>;
// The pointers do not keep the assets alive; Obtain has each entry removed when its asset ends.
std::map<LoaderAndName, Object*> present;  // Others read it under the lock, and only the main thread writes.
std::mutex presentLock;
// What Obtain is making right now, outermost first, as making one asset can ask for others.
std::vector<LoaderAndName> underway;

struct Waiting {
    std::shared_ptr<AssetLoad> load;
    int priority;
    std::shared_ptr<ReadAhead> reading;
};
// Sorted by falling priority, and by time of request among equals.
std::vector<Waiting> waiting;

LoadingPriority loadingPriority = LoadingPriority::BelowNormal;

}  // namespace

std::string AssetFile::ReadText() const { return Files::Read(path); }

// For loaders with a single step: `read` stays empty, so Obtain passes empty content, which the
// wrapper ignores.
AssetLoader::AssetLoader(const TypeInfo& type, std::vector<std::string> places,
                         Function<Ref<Object>(const AssetFile&)> load, AssetExtras extras)
    : type(type),
      places(std::move(places)),
      make([load = std::move(load)](const AssetFile& file, const AssetContent&) { return load(file); }),
      extras(std::move(extras)) {
    Enlist();
}

const std::vector<const AssetLoader*>& AssetLoader::All() { return Loaders(); }
// Keeps the address, and nothing takes it off the list, so a loader must neither move nor end
// while assets are in use.
void AssetLoader::Enlist() { Loaders().push_back(this); }

AssetFile AssetLoader::FindFile(std::string_view name) const {
    for (const std::string& place : places)
        if (AssetFile file = Assets::FindFile(place, name); !file.path.empty()) return file;
    return {};
}

std::string Assets::FolderOfProgram() {
    // The link leads to the running program, so the result does not depend on the working
    // directory.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
}

/// Files of the same name that are there already hide them.
static void AddFiles(const std::string& folder) {
    namespace fs = std::filesystem;
    for (const auto& entry :
         fs::recursive_directory_iterator(folder, fs::directory_options::follow_directory_symlink)) {
        if (!entry.is_regular_file()) continue;
        fs::path relative = entry.path().lexically_relative(folder);
        // A file needs a folder that tells its kind: "sounds/a.ogg" has two parts and is taken,
        // "a.ogg" directly in the content folder is skipped.
        if (std::distance(relative.begin(), relative.end()) < 2) continue;
        fs::path kind = *relative.begin();
        files.emplace(FileAndFolder(relative.lexically_relative(kind).generic_string(), kind.string()),
                      entry.path().string());
    }
}

void Assets::SetFolders(std::vector<std::string> folders) {
    std::unique_lock guard(filesLock);
    files.clear();
    for (const std::string& folder : folders) AddFiles(folder);
}

ContentFolder::ContentFolder(std::string path) : path(std::move(path)) {
    std::unique_lock guard(filesLock);
    AddFiles(this->path);
}

ContentFolder::~ContentFolder() {
    // The slash keeps apart folders whose names begin alike, such as "bundle7-1" and "bundle7-12".
    auto isHere = [this](const std::string& file) { return file.starts_with(path + "/"); };
    // Collected first, because destroying an asset erases its entry from `present` and would upset
    // the loop. The references keep the later ones alive until their turn.
    std::vector<Ref<Object>> loaded;
    for (const auto& [key, asset] : present)
        if (isHere(key.first->FindFile(key.second).path)) loaded.push_back(asset);
    for (const Ref<Object>& asset : loaded) DestroyNow(asset);
    // Locked only now: FindFile above takes the same lock, and it needs the paths still in the
    // index to tell which assets come from here.
    std::unique_lock guard(filesLock);
    std::erase_if(files, [&](const auto& entry) { return isHere(entry.second); });
}

AssetFile Assets::FindFile(std::string_view place, std::string_view name) {
    auto [folder, ending] = Place(place);
    std::size_t at = name.find('@');
    std::string fileName(name.substr(0, at));
    FileAndFolder key(fileName + std::string(ending), folder);
    std::shared_lock guard(filesLock);
    // An empty folder sorts before all others, so {"a.txt", ""} leads to the first entry for
    // "a.txt" in whichever folder. The next line rejects a neighbour with another name.
    auto found = folder.empty() ? files.lower_bound(key) : files.find(key);
    if (found == files.end() || found->first.first != key.first) return {};
    return {fileName, found->second, at == std::string_view::npos ? "" : std::string(name.substr(at + 1))};
}

Ref<Object> Assets::TryLoad(const TypeInfo& type, std::string_view name) {
    // The loader of a class serves its bases, too.
    for (const AssetLoader* loader : Loaders())
        if (loader->type.Is(type))
            if (AssetFile file = loader->FindFile(name); !file.path.empty()) return Obtain(*loader, file);
    return nullptr;
}

Ref<Object> Assets::Obtain(const AssetLoader& loader, const AssetFile& file, AssetContent content) {
    LoaderAndName key(&loader, file.NameWithPart());
    if (auto known = present.find(key); known != present.end()) return known->second;
    std::string nameInLog = loader.type.Name() + " '" + key.second + "'";
    // An asset that needs itself, directly or through others, would otherwise recurse without end.
    if (std::ranges::find(underway, key) != underway.end()) {
        Log::Error(file.path + ": the " + nameInLog + " is made of itself");
        return nullptr;
    }
    underway.push_back(key);
    // Noted before `content` may be filled below. A failure with content read ahead stays silent
    // and returns null; as nothing is registered, a later request tries again and reports it.
    bool isAhead = bool(content.value);
    Ref<Object> asset;
    try {
        if (loader.read && !content.value) content = loader.read(file);
        asset = loader.make(file, content);
    } catch (...) {
        // Whoever asks for it is told, and gets the stand-in.
        if (!isAhead) {
            Log::Exception(std::current_exception(), "The " + nameInLog + " cannot be loaded");
            if (loader.extras.makeStandIn) asset = loader.extras.makeStandIn();
        }
    }
    underway.pop_back();
    if (!asset) return nullptr;
    {
        std::lock_guard guard(presentLock);
        present[key] = asset.Get();
    }
    // Takes the entry away together with the asset, so that `present` holds no pointer to
    // something that has ended. The key is copied, since this runs long after Obtain has returned.
    asset->GetLifetime().OnEnd([key] {
        std::lock_guard guard(presentLock);
        present.erase(key);
    });
    return asset;
}

bool Assets::IsPresent(const AssetLoader& loader, const AssetFile& file) {
    std::lock_guard guard(presentLock);
    return present.contains({&loader, file.NameWithPart()});
}

std::shared_ptr<AssetLoad> Assets::Load(const TypeInfo& type, std::string_view name, int priority) {
    std::shared_ptr<AssetLoad> load(new AssetLoad(type, name));
    // The new one goes before the first of lower priority: with 5, 3 and 0 waiting, another 3
    // lands between 3 and 0.
    auto place = std::ranges::find_if(waiting, [&](const Waiting& each) { return each.priority < priority; });
    auto reading = std::make_shared<ReadAhead>([name = load->Name()] { return Data::Text(name); });
    waiting.insert(place, {load, priority, reading});
    return load;
}

LoadingPriority Assets::GetLoadingPriority() { return loadingPriority; }
void Assets::SetLoadingPriority(LoadingPriority priority) { loadingPriority = priority; }

void Assets::UnloadUnused() {
    // The end of one takes it off the list, and perhaps others.
    std::vector<std::pair<const AssetLoader*, Object*>> all;
    for (const auto& [key, asset] : present)
        if (key.first->extras.isInUse) all.emplace_back(key.first, asset);
    for (auto [loader, asset] : all)
        if (asset->Exists() && !loader->extras.isInUse(*asset)) DestroyNow(asset);
}

void AssetLoad::FinishNow() {
    // Marked as done before loading, so a second call, even from within the load, returns at once.
    // Observers are told last, when the result is in place.
    if (std::exchange(isDone, true)) return;
    result = Assets::TryLoad(type, name);
    completed.Complete();
}

double Assets::SecondsPerFrame() {
    switch (loadingPriority) {
        case LoadingPriority::Low:
            return 0.002;
        case LoadingPriority::BelowNormal:
            return 0.004;
        case LoadingPriority::Normal:
            return 0.008;
        case LoadingPriority::High:
            return 0.012;
    }
    // Reached by a number that the enumeration does not name, such as 3.
    return 0;
}

void Assets::FinishLoads(double end) {
    while (!waiting.empty()) {
        // Taken out of the list before it is finished, because whoever is told of it may call Load
        // and change the list.
        Waiting next = std::move(waiting.front());
        waiting.erase(waiting.begin());
        // Left out when no caller waits for it any more.
        if (next.load.use_count() == 1 || next.load->IsDone()) continue;
        if (!next.reading->IsReady(end)) {
            // Goes back to the front and keeps its turn. Those behind it wait as well, but a new
            // load of higher priority can still pass it.
            waiting.insert(waiting.begin(), std::move(next));
            return;
        }
        Log::Guard("Who waited for an asset", [&] { next.load->FinishNow(); });
        // The clock is read after the work, so a load that is ready gets finished even when the
        // time is already up.
        if (Clock::Current().Seconds() >= end) return;
    }
}

// Drops the waiting loads unfinished; for a caller who still holds one, IsDone stays false unless
// it calls FinishNow.
void Assets::Shutdown() { waiting.clear(); }

}  // namespace Engine

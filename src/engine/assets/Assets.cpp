#include "engine/assets/Assets.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace Engine {
namespace {

std::vector<const AssetLoader*>& Loaders() {
    static std::vector<const AssetLoader*> loaders;
    return loaders;
}

/// `content/sounds/BGM/b_home.ogg` is {"BGM/b_home.ogg", "sounds"}, so that files of the same name in
/// different folders are neighbours.
using FileAndFolder = std::pair<std::string, std::string>;
std::map<FileAndFolder, std::string> files;  // Paths.

struct Place {
    explicit Place(std::string_view text)
        : folder(text.substr(0, text.find_first_of("/*"))), ending(text.substr(text.find('*') + 1)) {}
    std::string_view folder;  // Empty for all folders.
    std::string_view ending;
};

struct Found {
    const AssetLoader* loader = nullptr;
    AssetFile file;
};

/// The loader of a class serves its bases, too.
Found Find(const TypeInfo& type, std::string_view name) {
    for (const AssetLoader* loader : Loaders())
        if (loader->type.Is(type))
            for (const std::string& place : loader->places)
                if (AssetFile file = Assets::FindFile(place, name); !file.path.empty()) return {loader, file};
    return {};
}

using LoaderAndName = std::pair<const AssetLoader*, std::string>;
std::map<LoaderAndName, Object*> present;
std::vector<LoaderAndName> underway;

struct Waiting {
    std::shared_ptr<AssetLoad> load;
    int priority;
};
std::vector<Waiting> waiting;

LoadingPriority loadingPriority = LoadingPriority::BelowNormal;

double SecondsPerFrame() {
    switch (loadingPriority) {
        case LoadingPriority::Low:
            return 0.002;
        case LoadingPriority::BelowNormal:
            return 0.004;
        case LoadingPriority::Normal:
            return 0.01;
        case LoadingPriority::High:
            return 0.05;
    }
    return 0;
}

}  // namespace

std::string AssetFile::ReadText() const { return Files::Read(path); }

AssetLoader::AssetLoader(const TypeInfo& type, std::vector<std::string> places,
                         Function<Ref<Object>(const AssetFile&)> load, Extras extras)
    : type(type), places(std::move(places)), load(std::move(load)), extras(std::move(extras)) {
    Loaders().push_back(this);
}

std::string Assets::FolderOfProgram() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
}

void Assets::SetFolders(std::vector<std::string> folders) {
    namespace fs = std::filesystem;
    files.clear();
    for (const std::string& folder : folders) {
        for (const auto& entry :
             fs::recursive_directory_iterator(folder, fs::directory_options::follow_directory_symlink)) {
            if (!entry.is_regular_file()) continue;
            fs::path relative = entry.path().lexically_relative(folder);
            if (std::distance(relative.begin(), relative.end()) < 2) continue;
            fs::path kind = *relative.begin();
            files.emplace(FileAndFolder(relative.lexically_relative(kind).generic_string(), kind.string()),
                          entry.path().string());
        }
    }
}

AssetFile Assets::FindFile(std::string_view place, std::string_view name) {
    auto [folder, ending] = Place(place);
    std::size_t at = name.find('@');
    std::string fileName(name.substr(0, at));
    FileAndFolder key(fileName + std::string(ending), folder);
    auto found = folder.empty() ? files.lower_bound(key) : files.find(key);
    if (found == files.end() || found->first.first != key.first) return {};
    return {fileName, found->second, at == std::string_view::npos ? "" : std::string(name.substr(at + 1))};
}

Ref<Object> Assets::TryLoad(const TypeInfo& type, std::string_view name) {
    auto [loader, file] = Find(type, name);
    if (!loader) return nullptr;
    LoaderAndName key(loader, name);
    if (auto known = present.find(key); known != present.end()) return known->second;
    if (std::ranges::find(underway, key) != underway.end()) {
        Log::Error(file.path + ": the " + type.Name() + " '" + std::string(name) + "' is made of itself");
        return nullptr;
    }
    underway.push_back(key);
    Ref<Object> asset;
    try {
        asset = loader->load(file);
    } catch (...) {
        Log::Exception(std::current_exception(),
                       "The " + type.Name() + " '" + std::string(name) + "' cannot be loaded");
        if (loader->extras.makeStandIn) asset = loader->extras.makeStandIn();
    }
    underway.pop_back();
    if (!asset) return nullptr;
    present[key] = asset.Get();
    asset->GetLifetime().OnEnd([key] { present.erase(key); });
    return asset;
}

std::shared_ptr<AssetLoad> Assets::Load(const TypeInfo& type, std::string_view name, int priority) {
    std::shared_ptr<AssetLoad> load(new AssetLoad(type, name));
    auto place = std::ranges::find_if(waiting, [&](const Waiting& each) { return each.priority < priority; });
    waiting.insert(place, {load, priority});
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
    if (std::exchange(isDone, true)) return;
    result = Assets::TryLoad(type, name);
    completed.Complete();
}

void Assets::FinishLoads() {
    double end = Clock::Current().Seconds() + SecondsPerFrame();
    while (!waiting.empty()) {
        std::shared_ptr<AssetLoad> load = std::move(waiting.front().load);
        waiting.erase(waiting.begin());
        if (load->IsDone()) continue;
        // Left out when no caller waits for it any more.
        if (load.use_count() > 1) Log::Guard("Who waited for an asset", [&] { load->FinishNow(); });
        if (Clock::Current().Seconds() >= end) return;
    }
}

}  // namespace Engine

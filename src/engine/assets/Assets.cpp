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

/// The loader of a class serves its bases, too.
const AssetLoader* FindLoader(const TypeInfo& type) {
    for (const AssetLoader* loader : Loaders())
        if (loader->type.Is(type)) return loader;
    return nullptr;
}

using NameAndEnding = std::pair<std::string, std::string>;
std::map<NameAndEnding, std::string> files;  // Paths.

using LoaderAndName = std::pair<const AssetLoader*, std::string>;
std::map<LoaderAndName, Object*> present;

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

AssetLoader::AssetLoader(const TypeInfo& type, std::initializer_list<std::string_view> endings,
                         Function<Ref<Object>(const AssetFile&)> load, Function<bool(Object&)> isInUse)
    : type(type),
      endings(endings.begin(), endings.end()),
      load(std::move(load)),
      isInUse(std::move(isInUse)) {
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
            fs::path name = relative.lexically_relative(*relative.begin());
            std::string ending = name.extension().string();
            files.emplace(NameAndEnding(name.replace_extension().generic_string(), ending),
                          entry.path().string());
        }
    }
}

AssetFile Assets::FindFile(const TypeInfo& type, std::string_view name) {
    const AssetLoader* loader = FindLoader(type);
    if (!loader) return {};
    std::size_t at = name.find('@');
    std::string fileName(name.substr(0, at));
    for (const std::string& ending : loader->endings) {
        auto found = files.find(NameAndEnding(fileName, ending));
        if (found == files.end()) continue;
        return {fileName, found->second,
                at == std::string_view::npos ? "" : std::string(name.substr(at + 1))};
    }
    return {};
}

bool Assets::Has(const TypeInfo& type, std::string_view name) { return !FindFile(type, name).path.empty(); }

std::vector<std::string> Assets::Names(const TypeInfo& type) {
    std::vector<std::string> names;
    if (const AssetLoader* loader = FindLoader(type))
        for (const auto& [key, path] : files)
            if (std::ranges::find(loader->endings, key.second) != loader->endings.end())
                names.push_back(key.first);
    return names;
}

Ref<Object> Assets::TryLoad(const TypeInfo& type, std::string_view name) {
    const AssetLoader* loader = FindLoader(type);
    LoaderAndName key(loader, name);
    if (auto known = present.find(key); known != present.end()) return known->second;
    AssetFile file = FindFile(type, name);
    if (file.path.empty()) return nullptr;
    try {
        Ref<Object> asset = loader->load(file);
        if (!asset) return nullptr;
        present[key] = asset.Get();
        asset->GetLifetime().OnEnd([key] { present.erase(key); });
        return asset;
    } catch (...) {
        Log::Exception(std::current_exception(),
                       "The " + type.Name() + " '" + std::string(name) + "' cannot be loaded");
        return nullptr;
    }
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
        if (key.first->isInUse) all.emplace_back(key.first, asset);
    for (auto [loader, asset] : all)
        if (asset->Exists() && !loader->isInUse(*asset)) DestroyNow(asset);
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
        // Nobody waits for it any more.
        if (load.use_count() > 1) load->FinishNow();
        if (Clock::Current().Seconds() >= end) return;
    }
}

}  // namespace Engine

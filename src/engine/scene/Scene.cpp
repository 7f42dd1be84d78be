/*
 * Keeps the open scenes and brings in new ones over several frames. Load only queues a request.
 * FinishLoads, called with a deadline, lets Continue read and build each scene apart from the
 * others, and Open then lists the finished scene, runs it and announces it. The active scene is
 * chosen from `loaded`; the persistent scene and the one for templates are made on first demand
 * and stay outside that list.
 */
#include "engine/scene/Scene.h"

#include <algorithm>

#include "engine/assets/Description.h"
#include "engine/assets/ReadAhead.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/detail/DestroyAll.h"
#include "engine/scene/detail/SceneBuilder.h"

namespace Engine {
namespace {

std::vector<Ref<Scene>> loaded;
Ref<Scene> active;
Ref<Scene> persistent;
Ref<Scene> templates;
// Highest priority first, equal ones in the order they were asked for, until FinishLoads puts
// waiting ones back in front.
std::vector<std::shared_ptr<SceneLoad>> loads;
std::vector<std::string> buildOrder;

Subject<Scenes::LoadedEvent>& LoadedEvents() {
    static Subject<Scenes::LoadedEvent> events;
    return events;
}

Data ReadSceneFile(const AssetFile& file) {
    if (file.path.empty()) throw IoError("there is no such file");
    return ReadDescription(file);
}

}  // namespace

/// A scene that is being read and built, while others are played.
struct SceneLoad::Arrival {
    // The file is captured by value, since the reader may run when the argument is gone.
    explicit Arrival(const AssetFile& file) : reading([file] { return ReadSceneFile(file); }) {}
    Arrival(const Arrival&) = delete;
    // Destroys a scene that was left half built. A finished one has been taken out by Continue
    // before.
    ~Arrival() { DestroyNow(scene); }

    ReadAhead reading;
    Ref<Scene> scene;
    std::optional<SceneFile::Builder> builder;
};

std::vector<Ref<SceneObject>> Scene::Roots() const {
    std::vector<Ref<SceneObject>> objects;
    // The list is a copy, so callers may add or destroy roots while they walk it.
    for (Transform* root : roots) objects.push_back(root->GetSceneObject());
    return objects;
}

void Scene::Take(const Ref<SceneObject>& object) { object->GetTransform()->MoveTo(nullptr, this, true); }

void Scene::OnEnd() {
    Detail::DestroyAll(roots);
    std::erase(loaded, Ref<Scene>(this));
    // The scene opened longest ago takes over. If none is left, Scenes::Active makes a new one on
    // demand.
    if (active == this) active = loaded.empty() ? nullptr : loaded.front();
}

void Scene::Run() {
    isRunning = true;
    // Callbacks may add, move and destroy roots. What is settled answers at once when asked again.
    for (std::size_t i = 0; i < roots.size();) {
        Transform* root = roots[i];
        root->GetSceneObject()->SettleActivity();
        // Goes on only if the root is still at its index, otherwise starts again. If B in A, B, C
        // destroys A, C stands at index 1, and the walk returns to 0 so that nothing is skipped.
        i = i < roots.size() && roots[i] == root ? i + 1 : 0;
    }
}

const std::vector<Ref<Scene>>& Scenes::Loaded() { return loaded; }

Ref<Scene> Scenes::Active() {
    if (!active) active = Create("");
    return active;
}

void Scenes::SetActive(const Ref<Scene>& scene) {
    if (std::ranges::find(loaded, scene) == loaded.end())
        throw ArgumentError("Scenes::SetActive: only a loaded scene can be the active one.");
    active = scene;
}

Ref<Scene> Scenes::TryFind(std::string_view name) {
    auto found = std::ranges::find_if(loaded, [&](const Ref<Scene>& scene) { return scene->Name() == name; });
    return found == loaded.end() ? nullptr : *found;
}

Ref<Scene> Scenes::Persistent() {
    if (!persistent) persistent = new Scene("Persistent", true);
    return persistent;
}

Ref<Scene> Scenes::Templates() {
    // Gets false, as a scene still being built does, and Run is not called for it here.
    if (!templates) templates = new Scene("Templates", false);
    return templates;
}

Ref<Scene> Scenes::Create(std::string_view name) {
    loaded.push_back(new Scene(name, true));
    return loaded.back();
}

std::shared_ptr<SceneLoad> Scenes::Load(std::string_view name, SceneLoadOptions options) {
    auto load = std::make_shared<SceneLoad>();
    load->name = name;
    load->options = options;
    load->arrival = std::make_shared<SceneLoad::Arrival>(Assets::FindFile("scenes/*.yaml", name));
    // Finds the first load of lower priority: a new 3 among 5, 3, 1 goes before the 1.
    auto place = std::ranges::find_if(
        loads, [&](const auto& each) { return each->options.priority < options.priority; });
    loads.insert(place, load);
    return load;
}

bool Scenes::Unload(const Ref<Scene>& scene) {
    // The last open scene is not unloaded, nor one that is not in the list, such as the persistent
    // scene.
    if (loaded.size() <= 1 || std::ranges::find(loaded, scene) == loaded.end()) return false;
    Destroy(scene);
    return true;
}

const std::vector<std::string>& Scenes::BuildOrder() { return buildOrder; }
void Scenes::SetBuildOrder(std::vector<std::string> names) { buildOrder = std::move(names); }
Observable<Scenes::LoadedEvent> Scenes::OnLoaded() { return LoadedEvents(); }

void Scenes::FinishLoads(double end) {
    // Completion handlers may ask for more scenes, which come in the next frame.
    std::vector<std::shared_ptr<SceneLoad>> batch;
    batch.swap(loads);
    std::vector<std::shared_ptr<SceneLoad>> later;
    // Whether a finished load may open now. It turns false behind a load that is still busy, which
    // keeps the order, and once time is up.
    bool isNext = true;
    for (const auto& load : batch) {
        Continue(*load, end);
        bool isHeldBack = load->options.isHeldBack;
        if (!load->hasFailed && (!load->isReady || isHeldBack || !isNext)) {
            later.push_back(load);
            // A load held back on purpose does not block those behind it; one that is merely
            // unfinished does.
            isNext &= isHeldBack;
            continue;
        }
        if (!load->hasFailed) Open(*load);
        // Failed loads get here too, so that whoever waits for them goes on.
        load->isDone = true;
        Log::Guard("Who waited for a scene", [&] { load->completed.Complete(); });
        // Checked only after a scene was handled, so a ready one at the front opens even when the
        // time has run out.
        isNext &= Clock::Current().Seconds() < end;
    }
    // Waiting loads go before those that handlers have asked for meanwhile.
    loads.insert(loads.begin(), later.begin(), later.end());
}

void Scenes::Continue(SceneLoad& load, double end) {
    if (load.isCancelled) {
        // With its scene gone, a cancelled load counts as failed below and is completed.
        load.arrival = nullptr;
        DestroyNow(load.scene);
    } else if (load.arrival) {
        try {
            SceneLoad::Arrival& arrival = *load.arrival;
            // Returning early keeps `arrival`, and the next frame goes on from there.
            if (!arrival.reading.IsReady(end)) return;
            if (!arrival.builder) {
                const Data& file = arrival.reading.Description();
                arrival.scene = new Scene(load.name, false);
                arrival.builder.emplace(file, *arrival.scene);
            }
            // The clock is read after a step, so building advances by at least one step a frame
            // however little time is left.
            while (arrival.builder->Step())
                if (Clock::Current().Seconds() >= end) return;
            // Taken out of the arrival, whose destructor would otherwise destroy the finished
            // scene.
            load.scene = std::exchange(arrival.scene, nullptr);
            load.isReady = true;
        } catch (...) {
            Log::Exception(std::current_exception(), "The scene '" + load.name + "' cannot be loaded");
        }
        // After an error this also destroys what was built so far, and `load.scene` is still
        // empty.
        load.arrival = nullptr;
    }
    // A scene that is held back may have been destroyed by its caller.
    load.hasFailed = !load.scene;
}

void Scenes::Open(SceneLoad& load) {
    bool isAdditive = load.options.isAdditive;
    // The loop below ends because OnEnd takes each destroyed scene out of `loaded`. The persistent
    // scene is not in that list and survives.
    if (!isAdditive) {
        while (!loaded.empty()) DestroyNow(loaded.front());
        Time::MarkSceneLoad();
    }
    // Listed, and active if it is to be, before Run, so that callbacks already find it there.
    loaded.push_back(load.scene);
    if (!isAdditive || !active) active = load.scene;
    load.scene->Run();
    Log::Guard("Who heard of a loaded scene", [&] { LoadedEvents().Push({load.scene, isAdditive}); });
}

void Scenes::Shutdown() {
    // The queue is emptied first, then each load gives up its arrival and its scene. The
    // persistent and template scenes go after the open ones, whose objects may still need them
    // while ending.
    for (const auto& load : std::exchange(loads, {})) {
        load->arrival = nullptr;
        DestroyNow(load->scene);
    }
    while (!loaded.empty()) DestroyNow(loaded.back());
    DestroyNow(persistent);
    DestroyNow(templates);
}

Scene* Scenes::placeOfFile = nullptr;
// While `placeOfFile` is set it comes before the active scene.
Scene& Scenes::CreationPlace() { return placeOfFile ? *placeOfFile : *Active(); }

void Scenes::ForEachRoot(const Function<bool(SceneObject&)>& function) {
    // Walks a copy, as the function may open or close scenes. It ends the walk by returning true;
    // the templates are not visited.
    std::vector<Ref<Scene>> all = loaded;
    if (persistent) all.push_back(persistent);
    for (const Ref<Scene>& scene : all)
        for (const Ref<SceneObject>& root : scene->Roots())
            if (root && function(*root)) return;
}

}  // namespace Engine

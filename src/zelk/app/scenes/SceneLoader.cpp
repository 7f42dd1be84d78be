#include "zelk/app/scenes/SceneLoader.h"

#include <algorithm>

#include "engine/assets/Assets.h"
#include "engine/audio/AudioListener.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/physics/flat/Joints2D.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/app/loading/BackgroundLoadingPriority.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/scenes/EventSystemManager.h"
#include "zelk/app/scenes/SceneDontUnloadManager.h"
#include "zelk/app/sound/AudioListenerManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

std::shared_ptr<SceneLoader> current;

/// The second function is called at the end in any case, unless the target is gone.
template <class Target>
Task<> RunWithout(Ref<Target> target, void (*switchOff)(const Ref<Target>&),
                  void (*switchOn)(const Ref<Target>&), SceneLoader::Step step, CancellationToken token) {
    switchOff(target);
    std::exception_ptr error;
    try {
        co_await step(std::move(token));
    } catch (...) {
        error = std::current_exception();
    }
    if (target) switchOn(target);
    if (error) std::rethrow_exception(error);
}

}  // namespace

const Type<SceneLoadingActiveObjectFlag> SceneLoadingActiveObjectFlag::type{
    "Zelk::SceneLoadingActiveObjectFlag", Component::type};

SceneLoader::SceneLoader(std::string_view sceneList) {
    while (!sceneList.empty()) {
        std::string_view name = sceneList.substr(0, sceneList.find(':'));
        sceneList.remove_prefix(std::min(name.size() + 1, sceneList.size()));
        std::size_t marks = std::min(name.find_first_not_of('@'), name.size());
        entries.push_back({std::string(name.substr(marks)), marks > 0, nullptr});
    }
    isSceneChange = !entries.empty() && !entries.front().name.empty();
}

const std::shared_ptr<SceneLoader>& SceneLoader::Current() { return current; }

void SceneLoader::PreStartLoading() { current = shared_from_this(); }

void SceneLoader::StartLoading() {
    current = shared_from_this();
    isStarted = true;
    bool areScenesKept = SceneDontUnloadManager::Instance()->IsRegistered();
    for (Entry& entry : entries) {
        if (entry.name.empty()) continue;
        if (SceneDontUnloadManager::Instance()->Contains(entry.name))
            entry.kept = Scenes::TryFind(entry.name);
        if (entry.kept) continue;
        bool replaces = &entry == &entries.front() && !areScenesKept;
        entry.load = Scenes::Load(entry.name, {.isAdditive = !replaces, .isHeldBack = true, .priority = 100});
        entry.load->Completed()
            .Subscribe([] {}, [self = shared_from_this(), &entry] { self->OnEntryLoaded(entry); })
            .Detach();
    }
    if (IsSceneLoad()) {
        BoostLoading();
        frames = ApplicationUtil::OnEarlyUpdate().Subscribe([this] { OnFrame(); });
    } else {
        HoldAllRoots();
    }
    EventSystemManager::Instance()->Activate();
}

void SceneLoader::OnFrame() {
    bool areReady = true;
    for (const Entry& entry : entries) {
        if (!entry.load) continue;
        if (entry.load->HasFailed()) {
            Log::Error("Not found '" + entry.name + "' scene");
            hasFailed = true;
        }
        areReady &= entry.load->IsReady();
    }
    if (!hasFailed && !areReady) return;
    frames.End();
    if (hasFailed) return Cancel();
    SceneDontUnloadManager& kept = *SceneDontUnloadManager::Instance();
    if (isSceneChange && kept.IsRegistered())
        for (const Ref<Scene>& scene : std::vector(Scenes::Loaded()))
            if (!kept.Contains(scene)) DestroyNow(scene);
    for (const Entry& entry : entries)
        if (entry.load) entry.load->Activate();
}

void SceneLoader::OnEntryLoaded(const Entry& entry) {
    if (entry.load->HasFailed()) return;
    loadedCount++;
    Log::Guard("Who heard of a loaded scene", [&] { sceneLoaded.Push(entry.load->GetScene()); });
    HoldRoots(*entry.load->GetScene(), false);
}

void SceneLoader::Cancel() {
    frames.End();
    for (const Entry& entry : entries)
        if (entry.load) entry.load->Cancel();
}

bool SceneLoader::IsAllExists() const {
    return std::ranges::all_of(
        entries, [](const Entry& entry) { return entry.name.empty() || Scenes::TryFind(entry.name); });
}

bool SceneLoader::IsDone() const {
    if (hasFailed) return true;
    if (!IsSceneLoad()) return !pauseList.Enabled();
    return isStarted && frames.HasEnded() && !pauseList.Enabled() &&
           loadedCount == std::size_t(std::ranges::count_if(
                              entries, [](const Entry& entry) { return bool(entry.load); }));
}

void SceneLoader::HoldRoots(const Scene& scene, bool marks) {
    for (const Ref<SceneObject>& root : scene.Roots())
        if (root && root->IsActive()) Hold(root, marks);
}

void SceneLoader::Hold(const Ref<SceneObject>& root, bool marks) {
    held.push_back({root, TransformState::MakeFromLocal(root->GetTransform())});
    if (marks) RequireComponent<SceneLoadingActiveObjectFlag>(root);
    root->SetActive(false);
}

void SceneLoader::HoldAllRoots() {
    for (const Ref<Scene>& scene : std::vector(Scenes::Loaded())) HoldRoots(*scene, true);
}

void SceneLoader::SwitchOn(const Ref<SceneObject>& object) {
    object->SetActive(true);
    if (!current) return;
    // What is below it is created now, and may have steps of its own.
    Ref<SceneObject> root = object->GetTransform()->Root().GetSceneObject();
    if (root == object) return current->Hold(root, !current->IsSceneLoad());
    if (std::ranges::find(current->held, root, &Held::object) == current->held.end()) return;
    root->SetActive(true);
    root->SetActive(false);
}

void SceneLoader::ReleaseRoots() {
    for (const Held& each : std::exchange(held, {})) {
        if (!each.object) continue;
        RemoveComponentImmediate<SceneLoadingActiveObjectFlag>(each.object);
        each.state.ToLocal(each.object->GetTransform());
        each.object->SetActive(true);
    }
    // Joints were tied while the objects at their ends came back one by one.
    for (const Ref<AnchoredJoint2D>& joint : Scenes::FindAll<AnchoredJoint2D>(true)) {
        if (!joint->IsEnabled()) continue;
        joint->SetEnabled(false);
        joint->SetEnabled(true);
    }
}

void SceneLoader::FinishLoading() {
    auto marked = std::ranges::find_if(entries, &Entry::isActive);
    if (marked == entries.end() && isSceneChange) marked = entries.begin();
    if (!hasFailed && marked != entries.end() && marked->GetScene()) Scenes::SetActive(marked->GetScene());
    for (const Entry& entry : entries)
        if (entry.kept && !hasFailed) SceneDontUnloadManager::Instance()->Activate(entry.kept);
    FinishBoostLoading();
    ReleaseRoots();
    if (current.get() != this) return;
    EventSystemManager::Instance()->Deactivate();
    current = nullptr;
}

bool SceneLoader::IsActiveObject(const Ref<SceneObject>& object) {
    return object->IsActiveInHierarchy() ||
           object->TryGetComponentInParents<SceneLoadingActiveObjectFlag>(true);
}

void SceneLoader::TemporaryActivateRootGameObjects(bool on) {
    if (!current) return;
    for (const Held& each : std::vector(current->held)) {
        if (!each.object) continue;
        each.object->SetActive(on);
        each.state.ToLocal(each.object->GetTransform());
    }
}

void SceneLoader::BoostLoading() {
    if (!boost) boost = BackgroundLoadingPriority::Instance()->Register(LoadingPriority::High, true);
}

void SceneLoader::FinishBoostLoading() {
    if (auto ended = std::exchange(boost, nullptr)) ended->Dispose();
}

std::string_view SceneLoader::GetSceneNameFromScenePath(std::string_view path) {
    path.remove_prefix(path.rfind('/') + 1);
    return path.substr(0, path.rfind('.'));
}

const std::string& SceneLoader::GetSceneNameByBuildIndex(int index) {
    const std::vector<std::string>& order = Scenes::BuildOrder();
    if (index < 0 || std::size_t(index) >= order.size())
        throw ArgumentOutOfRangeError("GetSceneNameByBuildIndex: there is no scene " + std::to_string(index) +
                                      ".");
    return order[std::size_t(index)];
}

bool SceneLoader::ContainBuildScenes(std::string_view name) {
    return std::ranges::find(Scenes::BuildOrder(), name) != Scenes::BuildOrder().end();
}

void SceneLoader::PluginProcess(Step step) {
    if (current)
        HoldFor(current, std::move(step)).Forget();
    else if (Engine::Time::SinceSceneLoad() <= 0)
        HoldAllFor(std::move(step)).Forget();
    else
        Log::Error("Can't PluginProcess");
}

void SceneLoader::PluginProcess(const Ref<SceneObject>& object, Step step) {
    PluginProcess([=](CancellationToken token) {
        return RunWithout<SceneObject>(
            object, [](const Ref<SceneObject>& each) { each->SetActive(false); }, SwitchOn, step, token);
    });
}

void SceneLoader::PluginProcess(const Ref<Component>& component, Step step) {
    PluginProcess([=](CancellationToken token) {
        return RunWithout<Component>(
            component, [](const Ref<Component>& each) { each->SetEnabled(false); },
            [](const Ref<Component>& each) { each->SetEnabled(true); }, step, token);
    });
}

Task<> SceneLoader::HoldFor(std::shared_ptr<SceneLoader> loader, Step step) {
    std::shared_ptr<ControlToken<>> pause = loader->RegisterPause(true);
    loader->isBroken |= !co_await InvokeCallback(std::move(step), {});
    pause->Dispose();
}

Task<> SceneLoader::HoldAllFor(Step step) {
    Ref<Scene> active = Scenes::Active();
    auto loader = std::make_shared<SceneLoader>("");
    loader->StartLoading();
    HoldFor(loader, std::move(step)).Forget();
    while (true) {
        while (!loader->IsDone()) co_await WaitFrames(1);
        loader->ReleaseRoots();
        if (loader->IsDone()) break;
        // What was created only now has steps of its own.
        loader->HoldAllRoots();
    }
    loader->FinishLoading();
    if (active) Scenes::SetActive(active);
}

Task<bool> SceneLoader::InvokeCallback(Step step, CancellationToken token) {
    ObjectDestroyer helpers;
    bool isFine = false;
    try {
        if (!EventSystem::Current()) {
            Ref<SceneObject> events = Instantiate(Assets::TryLoad<SceneObject>("EventSystem"));
            events->Persist();
            helpers.AddDestroy(events);
        }
        helpers.AddDispose(AudioListenerManager::Instance()->OnAudioListener().Subscribe(
            [&](const Ref<AudioListener>& listener) {
                if (listener) return;
                Ref<SceneObject> ears = SceneObject::Create("TemporaryAudioListener");
                ears->Persist();
                ears->AddComponent<AudioListener>();
                helpers.AddDestroy(ears);
            }));
        co_await step(std::move(token));
        isFine = true;
    } catch (...) {
        Log::Exception(std::current_exception(), "Setting up a scene");
    }
    helpers.DestroyAllResources();
    co_return isFine;
}

}  // namespace Zelk

#include "zelk/app/scenes/SceneLoader.h"

#include <algorithm>

#include "engine/assets/Assets.h"
#include "engine/audio/AudioListener.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/physics/flat/Joints2D.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/scenes/EventSystemManager.h"
#include "zelk/app/scenes/SceneDontUnloadManager.h"
#include "zelk/app/sound/AudioListenerManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

std::shared_ptr<SceneLoader> current;

template <class Target>
Task<> RunWithout(Ref<Target> target, void (Target::*turn)(bool), SceneLoader::Step step,
                  CancellationToken token) {
    (target.Get()->*turn)(false);
    std::exception_ptr error;
    try {
        co_await step(std::move(token));
    } catch (...) {
        error = std::current_exception();
    }
    if (target) (target.Get()->*turn)(true);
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
        bool replaces = &entry == &entries.front() && !areScenesKept;
        entry.load = Scenes::Load(entry.name, {.isAdditive = !replaces, .isHeldBack = true, .priority = 100});
        entry.load->Completed()
            .Subscribe([] {}, [self = shared_from_this(), &entry] { self->OnEntryLoaded(entry); })
            .Detach();
    }
    if (IsSceneLoad())
        frames = ApplicationUtil::OnEarlyUpdate().Subscribe([this] { OnFrame(); });
    else
        for (const Ref<Scene>& scene : std::vector(Scenes::Loaded())) HoldRoots(*scene, true);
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
    if (hasFailed || !IsSceneLoad()) return true;
    return isStarted && !pauseList.Enabled() &&
           loadedCount == std::size_t(std::ranges::count_if(
                              entries, [](const Entry& entry) { return bool(entry.load); }));
}

void SceneLoader::HoldRoots(const Scene& scene, bool marks) {
    for (const Ref<SceneObject>& root : scene.Roots()) {
        if (!root || !root->IsActive()) continue;
        held.push_back({root, TransformState::MakeFromLocal(root->GetTransform())});
        if (marks) RequireComponent<SceneLoadingActiveObjectFlag>(root);
        root->SetActive(false);
    }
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
    if (!hasFailed && marked != entries.end() && marked->load && marked->load->GetScene())
        Scenes::SetActive(marked->load->GetScene());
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

void SceneLoader::PluginProcess(Step step) {
    if (current)
        HoldFor(current, std::move(step)).Forget();
    else if (Engine::Time::SinceSceneLoad() <= 0)
        HoldAllFor(std::move(step)).Forget();
    else
        Log::Error("Can't PluginProcess");
}

void SceneLoader::PluginProcess(const Ref<SceneObject>& object, Step step) {
    PluginProcess(
        [=](CancellationToken token) { return RunWithout(object, &SceneObject::SetActive, step, token); });
}

void SceneLoader::PluginProcess(const Ref<Component>& component, Step step) {
    PluginProcess(
        [=](CancellationToken token) { return RunWithout(component, &Component::SetEnabled, step, token); });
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
    co_await InvokeCallback(std::move(step), {});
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

#include "zelk/core/objects/SingletonUtil.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/FirstError.h"
#include "engine/base/Log.h"
#include "engine/base/Stream.h"
#include "engine/device/Application.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/objects/DontDestroyDefaultRoot.h"

namespace Zelk {
namespace {

struct Singleton {
    const TypeInfo& type;
    std::string key;
    Pin<Object> object;  // A component is asked to finish when its scene object is gone.
    bool hasOwnHome;     // False for a component on an object of the caller's.
    bool isInitialized = false;
};

// In the order in which they were made.
std::vector<std::shared_ptr<Singleton>> singletons;

enum class Releasing { None, Most, All } releasing = Releasing::None;

Subscription quitting;
Subscription firstScene;

std::shared_ptr<Singleton> TryFind(const TypeInfo& type, std::string_view key) {
    auto found = std::ranges::find_if(
        singletons, [&](const auto& each) { return &each->type == &type && each->key == key; });
    return found == singletons.end() ? nullptr : *found;
}

bool OutlivesQuit(const TypeInfo& type) { return type.OutlivesQuit() && !type.Is(TypeOf<Component>()); }

/// A component does not run before it is switched on.
Ref<Object> Make(const TypeInfo& type) {
    if (type.Is(TypeOf<Object>())) return static_cast<Object*>(type.CreateInstance());
    if (!type.Is(TypeOf<Component>()))
        throw ArgumentError("SingletonUtil: a " + type.Name() + " is no engine object.");
    bool isRoot = &type == &TypeOf<DontDestroyDefaultRoot>();
    Ref<SceneObject> home = SceneObject::Create(
        type.Name(), isRoot ? nullptr : DontDestroyDefaultRoot::Instance()->GetTransform());
    home->SetActive(false);
    if (isRoot) home->Persist();
    return home->AddComponent(type);
}

void Release(const std::shared_ptr<Singleton>& singleton) {
    Object* object = singleton->object.Get();
    FirstError errors;
    if (auto* component = dynamic_cast<Component*>(object); component && singleton->hasOwnHome)
        DestroyNow(component->GetSceneObject());
    // Only once, even when the instance asks for itself on its way out.
    if (std::exchange(singleton->isInitialized, false))
        if (auto* finalizable = dynamic_cast<ISingletonFinalizable*>(object))
            errors.Try([&] { finalizable->FinalizeInstance(); });
    DestroyNow(object);
    std::erase(singletons, singleton);
    errors.Rethrow();
}

/// Scenes end after most managers have: those stay away until the last one has gone.
void ReleaseAll(Releasing which) {
    releasing = which;
    for (const auto& singleton : std::vector(singletons)) {
        if (which == Releasing::Most && OutlivesQuit(singleton->type)) continue;
        Log::Guard("Releasing " + singleton->type.Name(), [&] { Release(singleton); });
    }
}

}  // namespace

Ref<Object> SingletonUtil::TryGet(const TypeInfo& type, std::string_view key) {
    std::shared_ptr<Singleton> found = TryFind(type, key);
    return found ? Ref<Object>(found->object.Get()) : nullptr;
}

Ref<Object> SingletonUtil::Require(const TypeInfo& type, std::string_view key,
                                   const Function<Ref<Object>()>& generator) {
    std::shared_ptr<Singleton> singleton = TryFind(type, key);
    if (singleton && singleton->object->Exists()) return singleton->object.Get();
    if (releasing == Releasing::All || (releasing == Releasing::Most && !OutlivesQuit(type))) return nullptr;
    // It was destroyed by other code.
    if (singleton) Release(singleton);

    Ref<Object> object = generator ? generator() : Make(type);
    if (!object) return nullptr;
    singleton = std::make_shared<Singleton>(type, std::string(key), Pin<Object>(object.Get()), !generator);
    singletons.push_back(singleton);
    // From here on `Instance` answers, also to the instance itself.
    if (auto* component = dynamic_cast<Component*>(object.Get()); component && !generator)
        component->GetSceneObject()->SetActive(true);
    if (auto* initializable = dynamic_cast<ISingletonInitializable*>(object.Get()))
        initializable->InitializeInstance();
    if (auto* byKey = dynamic_cast<ISingletonByKeyInitializer*>(object.Get()); byKey && !key.empty())
        byKey->InitializeMultipleInstance(key);
    singleton->isInitialized = true;
    return object;
}

void SingletonUtil::Delete(const Object& instance) {
    auto found = std::ranges::find_if(
        singletons, [&](const auto& singleton) { return singleton->object.Get() == &instance; });
    if (found != singletons.end() && releasing == Releasing::None) Release(std::shared_ptr(*found));
}

void SingletonUtil::Initialize() {
    std::vector<const TypeInfo*> marked;
    std::ranges::copy_if(TypeInfo::All(), std::back_inserter(marked),
                         [](const TypeInfo* type) { return type->StartUp().has_value(); });
    std::ranges::stable_sort(marked, {}, [](const TypeInfo* type) { return *type->StartUp(); });
    for (const TypeInfo* type : marked)
        if (!type->TryCallInstance()) Require(*type, {});
}

bool SingletonUtil::CreatableSingletonOnPlayMode() { return releasing == Releasing::None; }

void SingletonUtil::InitPlayMode() {
    if (!quitting.HasEnded()) return;
    quitting = Application::OnQuit().Subscribe(FinishPlayMode);
    firstScene = Scenes::OnLoaded().First().Subscribe([](const Scenes::LoadedEvent&) {
        const std::string& scene = Scenes::Active()->Name();
        if (scene == "InitializeScene" || scene == "Logo") return;
        Log::Guard("Making the managers", Initialize);
    });
}

void SingletonUtil::FinishPlayMode() { ReleaseAll(Releasing::Most); }

void SingletonUtil::FinishAll() {
    ReleaseAll(Releasing::All);
    releasing = Releasing::None;
    quitting = {};
    firstScene = {};
}

}  // namespace Zelk

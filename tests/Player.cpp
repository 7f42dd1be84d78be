#include "Player.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/device/Application.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Text.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/SendEvent.h"
#include "game/common/tutorials/TutorialButton.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/ProjectSettings.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/objects/SingletonUtil.h"

using namespace Engine;

namespace {

constexpr double frameLength = 1 / 60.0;

/// The first one below an object whose path ends like that.
Ref<SceneObject> FindBelow(const Ref<SceneObject>& object, const std::string& first,
                           const std::string& rest) {
    if (!object->IsActiveInHierarchy()) return nullptr;
    if (object->Name() == first) {
        if (rest.empty()) return object;
        Ref<Transform> found = object->GetTransform()->TryFindChild(rest);
        if (found && found->GetSceneObject()->IsActiveInHierarchy()) return found->GetSceneObject();
    }
    for (int i = 0; i < object->GetTransform()->ChildCount(); i++)
        if (Ref<SceneObject> found =
                FindBelow(object->GetTransform()->Child(i)->GetSceneObject(), first, rest))
            return found;
    return nullptr;
}

void SendTouch(InputEvent::Kind kind, Vector2 position) {
    Input::Send({kind, 0, 0, {position.x, position.y, 0}});
}

void SendMouse(InputEvent::Kind kind, Vector2 position) {
    Input::Send({kind, 0, int(MouseButton::Left), {position.x, position.y, 0}});
}

}  // namespace

Player::Player(const std::string& scene, PixelSize screen) {
    Clock::Replace(&clock);
    FrameLoop::Shutdown();  // Time begins anew, with this clock.
    std::string content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
    Assets::SetFolders({content});
    Shader::SetFolder(content + "/shaders");
    Zelk::ProjectSettings::Apply(content + "/settings/Project.yaml");
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    Device::Current().SetResolution(screen, false);

    Zelk::ApplicationUtil::Start();
    std::shared_ptr<SceneLoad> load = Scenes::Load(scene);
    WaitUntil("the scene " + scene, [&] { return load->IsDone() || load->HasFailed(); });
    if (load->HasFailed()) throw IoError("The scene '" + scene + "' cannot be loaded.");
    Zelk::ApplicationUtil::Initialize();
    TutorialButton::SetOpensByItself(false);
    Wait(3);
}

Player::~Player() {
    Application::Quit();
    FrameLoop::Shutdown();
    Zelk::SingletonUtil::FinishAll();
    Input::Reset();
    Application::Reset();
    FrameLoop::Shutdown();
    Assets::SetFolders({});
    Layers::SetNames({});
    Physics::SetTouchingLayers({});
    Scenes::SetBuildOrder({});
    Device::Current().SetResolution({1280, 720}, false);
    if (!ownContent.empty()) Files::Delete(ownContent);
}

void Player::DrawSeldom() {
    const Ref<Zelk::FramerateManager>& manager = Zelk::FramerateManager::Instance();
    manager->RegisterLowerLimitUpdateFramerate(60, true)->BindTo(manager);
    manager->SetTargetFramerate(10);
}

void Player::Wait(int frames) {
    for (int i = 0; i < frames; i++) {
        clock.Advance(frameLength);
        FrameLoop::Step();
    }
}

void Player::WaitSeconds(double seconds) { Wait(int(std::ceil(seconds / frameLength))); }

void Player::WaitUntil(const std::string& what, const std::function<bool()>& isThere) {
    for (int i = 0; i < 600; i++) {
        if (isThere()) return;
        Wait();
    }
    ADD_FAILURE() << "Waited in vain: " << what;
}

void Player::WaitForTransition() {
    WaitUntil("the end of a transition",
              [] { return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow(); });
}

void Player::WaitForScene(const std::string& scene) {
    WaitUntil(scene, [&] {
        // The list of scenes ends with the one that the player is in.
        Zelk::SceneTransitionManager& manager = *Zelk::SceneTransitionManager::Instance();
        return manager.GetCurrentSceneInfo()->sceneName.ends_with(scene) && !manager.IsTransitionNow();
    });
}

Ref<SceneObject> Player::TryFind(const std::string& name) const {
    std::size_t slash = name.find('/');
    std::string first = name.substr(0, slash);
    std::string rest = slash == std::string::npos ? "" : name.substr(slash + 1);
    std::vector<Ref<Scene>> scenes = Scenes::Loaded();
    scenes.push_back(Scenes::Persistent());
    for (const Ref<Scene>& scene : scenes)
        for (const Ref<SceneObject>& root : scene->Roots())
            if (Ref<SceneObject> found = FindBelow(root, first, rest)) return found;
    return nullptr;
}

Ref<SceneObject> Player::Find(const std::string& name) const {
    if (Ref<SceneObject> found = TryFind(name)) return found;
    throw KeyNotFoundError("There is no '" + name + "' to be seen.");
}

bool Player::Sees(const std::string& name) const {
    Ref<SceneObject> object = TryFind(name);
    if (!object) return false;
    PointerHit hit = EventSystem::Raycast(PlaceOf(name));
    if (!hit.object) return false;
    // Parts of a control show no interest themselves.
    return hit.object->GetTransform()->IsChildOf(*object->GetTransform()) ||
           (object->GetTransform()->IsChildOf(*hit.object->GetTransform()) &&
            FindHandler<PressHandler>(object) == FindHandler<PressHandler>(hit.object));
}

Vector2 Player::PlaceOf(const std::string& name) const {
    Ref<SceneObject> object = Find(name);
    Ref<Canvas> canvas = object->TryGetComponentInParents<Canvas>();
    Ref<Camera> camera = canvas ? canvas->EventCamera() : Camera::Main();
    auto* rect = dynamic_cast<RectTransform*>(object->GetTransform().Get());
    Vector2 center = rect ? rect->Rect().Center() : Vector2();
    return WorldToScreen(object->GetTransform()->LocalToWorld().Point({center.x, center.y, 0}), camera);
}

std::string Player::TextOf(const std::string& name) const {
    Ref<Text> text = Find(name)->TryGetComponentInChildren<Text>();
    return text ? text->GetText() : "";
}

Vector2 Player::Reach(const std::string& name) const {
    if (!Sees(name)) {
        PointerHit hit = EventSystem::Raycast(PlaceOf(name));
        ADD_FAILURE() << "'" << name << "' cannot be reached: "
                      << (hit.object ? "'" + hit.object->Name() + "' lies over it"
                                     : "it takes no touches there");
    }
    return PlaceOf(name);
}

void Player::Tap(const std::string& name) { Do(InputPlayer::Tap(Reach(name), 3)); }

void Player::Drag(const std::string& name, Vector2 by, int frames) {
    Vector2 from = Reach(name);
    Do(InputPlayer::Drag(from, from + by, frames));
}

void Player::PutFinger(Vector2 point) {
    SendTouch(InputEvent::Kind::TouchDown, finger = point);
    Wait();
}

void Player::MoveFinger(Vector2 to, int frames) {
    Vector2 from = finger;
    for (int i = 1; i <= frames; i++) {
        SendTouch(InputEvent::Kind::TouchMove, finger = Mix(from, to, float(i) / float(frames)));
        Wait();
    }
}

void Player::LiftFinger() {
    SendTouch(InputEvent::Kind::TouchUp, finger);
    Wait();
}

void Player::PointAt(const std::string& name) {
    SendMouse(InputEvent::Kind::MouseMove, Reach(name));
    Wait(2);
}

void Player::Click(const std::string& name) { DragWithMouse(name, {}, 1); }

void Player::DragWithMouse(const std::string& name, Vector2 by, int frames) {
    PointAt(name);
    Vector2 from = PlaceOf(name);
    SendMouse(InputEvent::Kind::MouseDown, from);
    for (int i = 1; i <= frames; i++) {
        Wait();
        if (by != Vector2())
            SendMouse(InputEvent::Kind::MouseMove, Mix(from, from + by, float(i) / float(frames)));
    }
    Wait();
    SendMouse(InputEvent::Kind::MouseUp, from + by);
    Wait(2);
}

void Player::TurnWheel(const std::string& name, float notches) {
    PointAt(name);
    Input::Send({InputEvent::Kind::Wheel, 0, 0, {0, notches, 0}});
    Wait(2);
}

void Player::Press(GamepadButton button) { Do(InputPlayer::Press(button, 2)); }
void Player::Press(Key key) { Do(InputPlayer::Press(key, 2)); }
void Player::Type(const std::string& text) { Do(InputPlayer::Type(text)); }

void Player::Do(Task<> action) {
    WaitUntil("the end of an action", [&] { return action.IsDone(); });
}

Image Player::Look(const std::string& name) const {
    Image picture = Graphics::ReadFrame();
    if (const char* folder = std::getenv("PICTURES")) {
        Files::CreateFolder(folder);
        picture.Converted(PixelFormat::Rgb8).SavePng(std::string(folder) + "/" + name + ".png");
    }
    return picture;
}

void Player::AddContent(const std::string& file, std::string_view text) {
    ownContent = testing::TempDir() + "OwnContent" + std::to_string(getpid());
    Files::CreateFolder(ownContent + "/" + file.substr(0, file.rfind('/')));
    Files::Write(ownContent + "/" + file, text);
    Assets::SetFolders({ownContent, Assets::FolderOfProgram()});
}

#pragma once

#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Base of what hands the gamepad to a way of moving the camera: sticks and triggers as streams, in each
/// frame in which they are moved. Only while it is switched on.
class GamepadCameraAssist : public Component {
public:
    static const Type<GamepadCameraAssist> type;

    void SetEnable(bool enable) { isOn = enable; }

    Observable<Vector2> OnRotation() const { return rotation; }
    Observable<Vector2> OnTranslation() const { return translation; }
    /// Below 0 to come nearer, above 0 to see more; -1 to 1.
    Observable<float> OnZoom() const { return zoom; }

protected:
    enum class Sticks { Rotation = 1, Translation = 2, Both = 3 };
    explicit GamepadCameraAssist(Sticks sticks) : sticks(sticks) {}

    void OnCreate() override;
    void OnUpdate() override;
    virtual Ref<InputActionWithHelp> AddTranslate();
    Ref<InputActionWithHelp> AddAction(std::string_view key, std::string_view text);

    void TellRotation();
    /// With 0, also that the stick rests.
    void TellTranslation(float least);
    void TellZoom();

    bool isOn = true;

private:
    Sticks sticks;
    Ref<InputActionWithHelp> rotate;
    Ref<InputActionWithHelp> translate;
    Ref<InputActionWithHelp> zoomIn;
    Ref<InputActionWithHelp> zoomOut;
    Subject<Vector2> rotation;
    Subject<Vector2> translation;
    Subject<float> zoom;
};

/// For a flat view, which one stick moves.
class GamepadTranslateScaleCameraAssist final : public GamepadCameraAssist {
public:
    static const Type<GamepadTranslateScaleCameraAssist> type;
    GamepadTranslateScaleCameraAssist() : GamepadCameraAssist(Sticks::Translation) {}
    Observable<Vector2> OnMove() const { return OnTranslation(); }

private:
    Ref<InputActionWithHelp> AddTranslate() override;
};

/// For a view of the whole from above or around.
class GamepadMapCameraAssist final : public GamepadCameraAssist {
public:
    static const Type<GamepadMapCameraAssist> type;
    GamepadMapCameraAssist() : GamepadCameraAssist(Sticks::Both) {}
};

/// For one that looks around.
class GamepadLookAroundCameraAssist final : public GamepadCameraAssist {
public:
    static const Type<GamepadLookAroundCameraAssist> type;
    GamepadLookAroundCameraAssist() : GamepadCameraAssist(Sticks::Rotation) {}
};

/// For one that walks, also with the keyboard: tells in each frame where to.
class GamepadLookAroundMoveCameraAssist final : public GamepadCameraAssist {
public:
    static const Type<GamepadLookAroundMoveCameraAssist> type;
    GamepadLookAroundMoveCameraAssist() : GamepadCameraAssist(Sticks::Both) {}

    Observable<> OnJump() const { return sjump; }
    void SetJumpEnable(bool enable) { jumpEnabled = enable; }

private:
    void OnCreate() override;
    void OnUpdate() override;
    Ref<InputActionWithHelp> AddTranslate() override;

    Ref<InputActionWithHelp> jump;
    Subject<> sjump;
    bool jumpEnabled = true;
};

}  // namespace Zelk

#pragma once

#include "engine/base/Tween.h"
#include "engine/ui/Fwd.h"
#include "zelk/app/program/LocalizeTextBase.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/ui/images/ColorPalette.h"

// What scene files put on pieces of UI, and needs no code there.

/// What is on and below its object can be used only while the player is at work in its layer: in the screen
/// or in its dialogs.
class ActiveUI final : public Engine::Component {
public:
    static const Engine::Type<ActiveUI> type;

private:
    void OnCreate() override;
    Zelk::InputMonitor::ActiveType activeType = Zelk::InputMonitor::ActiveType::Default;  // Saved.
};

/// Beckons to one side, for ever.
class ArrowAnim final : public Engine::Component {
public:
    static const Engine::Type<ArrowAnim> type;

private:
    void OnStart() override;
    bool left = true;  // Saved. Begins to the right, as an arrow does that stands on the left.
};

/// On a canvas: fits what is on it to the shape of the screen, whatever its scaler is set to.
class CanvasMatcher final : public Engine::Component {
public:
    static const Engine::Type<CanvasMatcher> type;

private:
    void OnStart() override;
};

/// Gives the image on its object the sprite for the player's language.
class LocalizeImage final : public Zelk::LocalizeTextBase {
public:
    static const Engine::Type<LocalizeImage> type;

    const Engine::Ref<Engine::Sprite>& Image() const;
    void OnChangedLanguage() override;

private:
    void OnEnable() override { OnChangedLanguage(); }

    // Saved. Where one is null, the image stays as it is.
    Engine::Ref<Engine::Sprite> japanese;
    Engine::Ref<Engine::Sprite> english;
};

/// Shows the one of two objects that is for the player's language.
class LocalizeObject final : public Zelk::LocalizeTextBase {
public:
    static const Engine::Type<LocalizeObject> type;

    void OnChangedLanguage() override;

private:
    void OnEnable() override { OnChangedLanguage(); }

    // Saved.
    Engine::Ref<Engine::SceneObject> japanese;
    Engine::Ref<Engine::SceneObject> english;
};

/// Colours the picture on its object with the main colour of a set of the game's palette.
class PaletteImage final : public Engine::Component {
public:
    static const Engine::Type<PaletteImage> type;

private:
    void OnCreate() override;
    Zelk::ColorPaletteSelector colorPaletteSelector;  // Saved.
};

/// Keeps its object under the pointer. For overlay canvases.
class MouseChase final : public Engine::Component {
public:
    static const Engine::Type<MouseChase> type;

private:
    void OnUpdate() override;
};

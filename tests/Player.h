#pragma once

#include <functional>
#include <string>

#include "engine/base/Task.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Image.h"
#include "engine/input/Controls.h"
#include "engine/scene/SceneObject.h"

/// Plays the game for tests, like somebody who looks, taps and waits: starts it with a scene, and ends it
/// when it goes. Runs frames of 1/60 of a second, and no others. What cannot be found or does not happen
/// fails the test and is told with its name. No tutorial opens by itself.
///
///     Player player("Home");
///     player.Tap("PuzzleButton");
///     player.WaitUntil("the list is there", [&] { return player.Sees("PuzzleList"); });
///
/// It is in English, whatever LANG says. LanguageSetting::Instance()->SetLanguage changes that, and is saved:
/// have a TemporaryDataFolder (engine/device) before the player then.
///
/// Things go by their name, or by a path that ends with it: "Panel/OkButton". Only what is active counts, and
/// of several the first. Distances and points are in pixels of the screen, from the lower left corner.
class Player {
public:
    explicit Player(const std::string& scene, Engine::PixelSize screen = {1280, 720});
    ~Player();
    Player(const Player&) = delete;

    /// From now on only ten pictures a second: they take most of the time of a long play.
    void DrawSeldom();

    void Wait(int frames = 1);
    void WaitSeconds(double seconds);
    /// At most ten seconds.
    void WaitUntil(const std::string& what, const std::function<bool()>& isThere);
    void WaitForTransition();  // To end.
    /// Until the player is in that scene, and no transition plays any more.
    void WaitForScene(const std::string& scene);

    /// None when there is no such thing.
    Engine::Ref<Engine::SceneObject> TryFind(const std::string& name) const;
    /// Throws when there is none, which ends the test.
    Engine::Ref<Engine::SceneObject> Find(const std::string& name) const;
    template <class T>
    T& Get(const std::string& name) const {
        return Find(name)->GetComponent<T>();
    }
    /// It is there, on the screen, and nothing lies over its middle. A dialog is there as soon as it begins
    /// to appear: wait half a second before you look at it.
    bool Sees(const std::string& name) const;
    /// The middle of it.
    Engine::Vector2 PlaceOf(const std::string& name) const;
    /// What is written on it.
    std::string TextOf(const std::string& name) const;

    // With a finger. What something else covers cannot be touched.
    void Tap(const std::string& name);
    void Drag(const std::string& name, Engine::Vector2 by, int frames = 10);
    // The same step by step, for whoever wants to see something meanwhile.
    void PutFinger(Engine::Vector2 point);
    void MoveFinger(Engine::Vector2 to, int frames = 10);
    void LiftFinger();
    Engine::Vector2 Finger() const { return finger; }

    // With the mouse's left button.
    void PointAt(const std::string& name);
    void Click(const std::string& name);
    void DragWithMouse(const std::string& name, Engine::Vector2 by, int frames = 10);
    /// Notches, away from the player.
    void TurnWheel(const std::string& name, float notches);

    /// Shortly. People need some six frames before they press the next one.
    /// After a touch, the first button of a gamepad only tells the game that there is one.
    void Press(Engine::GamepadButton button);
    void Press(Engine::Key key);
    void Type(const std::string& text);
    /// Any other action of an InputPlayer, to its end.
    void Do(Engine::Task<> action);

    /// What is on the screen. With the environment variable PICTURES, every look is also saved in that
    /// folder, under this name.
    Engine::Image Look(const std::string& name) const;

    /// Adds a file such as "scenes/Siding.yaml" to the game's content, or has it take the place of one, until
    /// the player goes.
    void AddContent(const std::string& file, std::string_view text);

private:
    Engine::Vector2 Reach(const std::string& name) const;

    Engine::ManualClock clock;
    Engine::Vector2 finger;
    std::string ownContent;  // A folder. Empty without such files.
};

#pragma once

#include "engine/physics/Fwd.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/building/CarryingHand.h"
#include "zelk/input/Fwd.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/lists/UIFrame.h"

/// Building: the player takes what stands on the layout, moves, turns or deletes it, and goes on to the
/// palettes and the time of day. Leaving it saves the layout.
///
/// A finger takes a model with a tap, and then moves it, with all that stands on it. With a gamepad it is the
/// one in the middle of the view, and goes along when the player slides that. Whatever ends that puts the
/// model down where it is, or back where it was if a track is in its way.
class LayoutMode::EditState final : public State {
private:
    /// How a model stood when the player took it.
    struct Stand {
        Zelk::TransformState pose;
        float rotation;
        Engine::Vector3 normal;
        std::int64_t onUniqueId;

        static Stand Of(const Engine::Ref<PlacedModel>& model);
        void GiveBack(const Engine::Ref<PlacedModel>& model) const;
    };
    struct Rider {
        Engine::Ref<PlacedModel> model;
        Stand before;
    };

    void OnInitialize() override;
    void ListenToButtons();
    void ListenToTouches();
    void Begin();
    void End();
    void Update();
    void UpdateGamepad();

    // Taking a model.
    void StartSelect(Engine::Ray ray);
    void EndSelect(Engine::Ray ray);
    void Select(Engine::Ref<PlacedModel> model);
    /// Shines while a press would take it. May be null.
    void SetSelectable(const Engine::Ref<PlacedModel>& model);
    void SetSelectedUI(const Engine::Ref<Engine::SceneObject>& target);
    /// Puts down what the player has.
    void CancelSelectedUI();

    // What can be done with it.
    void DragTranslate(Engine::Ray ray);
    Engine::Ray RayOf(Engine::Vector2 finger) const;
    /// The map's view, with that place in its middle. It does not turn: what is far away would be seen from
    /// too low.
    void SlideTo(Engine::Vector3 place);
    void Rotate(float degrees);
    /// What stands on it stays there.
    void TakeRidersAlong();
    /// From a toy that is too near to be moved.
    void StepBack();
    /// The player has moved or turned it, or it goes along with the view.
    bool IsCarried() const;
    /// A track is in the way of the model, or of what stands on it.
    bool IsBlocked() const;
    void PutBack();
    void DeleteSelected();
    void ZoomUp();
    void WalkWithPhotographer();

    void Return();
    Engine::Task<> Leave();
    Engine::Task<> AskAndClear();

    Engine::Ref<PlacedModel> downSelected;  // Touched, and not yet taken.
    Engine::Ref<PlacedModel> selected;
    Engine::Ref<PlacedModel> selectable;
    Engine::Ref<Zelk::UIFrame> uiFrame;
    Engine::Ref<Zelk::InputActionWithHelp> selectAction;
    Engine::Ref<Zelk::InputActionWithHelp> placeAction;

    // Of the selected model.
    Stand moveTransform;
    /// On it, from the lowest to the highest.
    std::vector<Rider> riders;
    CarryingHand hand;
    /// From where it stands to the finger that holds it, in heights of the screen.
    Engine::Vector2 selectedItemOffset;
    bool isBelowFinger = false;
    bool followsView = false;
    std::shared_ptr<Zelk::IControlToken> thresholdEnabler;
};

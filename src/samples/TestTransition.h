#pragma once

#include <vector>

#include "engine/base/Task.h"
#include "zelk/app/transitions/TransitionCanvasParams.h"
#include "zelk/debug/SimpleMenuDialog.h"

/// A sample: a menu with every transition of the screen. Behind each, day and night change places. Shows how
/// SimpleMenuDialog is filled with rows of all kinds, and how a transition is played without a change of
/// scene.
class TestTransition final : public Engine::Component {
public:
    static const Engine::Type<TestTransition> type;

    /// Plays all of them for 1, one for each number from 2 on, and nothing for 0.
    void Click(int index);

private:
    void OnStart() override;
    void FillMenu();
    Engine::Task<> PlayAll();
    Engine::Task<> PlayOne(int index);
    Engine::Task<> Play(int index, bool hidesDialog);
    void ChangeImage();

    // Saved.
    Engine::Ref<Engine::SceneObject> image1;
    Engine::Ref<Engine::SceneObject> image2;
    bool changeImage = true;
    std::vector<Zelk::MaterialOrShader> transitionList;
    /// Times and whatever else all have in common.
    Zelk::TransitionCanvasParams transition;
    Engine::Ref<Zelk::SimpleMenuDialog> dialog;

    // What the menu changes.
    Engine::ObservableValue<bool> changes;
    Engine::ObservableValue<int> tenths;  // Of a second, for each half.
};

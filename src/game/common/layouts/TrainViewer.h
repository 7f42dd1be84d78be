#pragma once

#include <string>
#include <string_view>

#include "zelk/app/scenes/SceneTransitionTrigger.h"

/// On a picture of any screen: shows a train that runs on a layout, filmed live.
///
///     viewer->ShowTrain("Layout06_pA", "8,9");
///
/// The screen may have no camera of its own that shows the world. The layout goes with the screen.
class TrainViewer final : public Zelk::SceneTransitionTrigger {
public:
    static const Engine::Type<TrainViewer> type;

    /// The name of a layout base's scene, and ids of MTrain with commas between them, the head first.
    void ShowTrain(std::string layoutName, std::string trainNumbers);
    /// Both with a colon between them: "Layout06_pA:8,9". An empty text puts the train away; any other is
    /// ignored.
    void ShowTrain(std::string_view layoutNameAndTrainNumbers);

private:
    Engine::Task<> OnSceneChange() override;
};

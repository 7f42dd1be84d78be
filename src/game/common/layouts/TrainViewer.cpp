/*
 * Turns requests for a train picture into calls of TrainViewerManager, which loads and films, and
 * gives up the viewer's claim when the scene changes.
 */
#include "game/common/layouts/TrainViewer.h"

#include "engine/base/Text.h"
#include "engine/ui/RawImage.h"
#include "game/common/layouts/TrainViewerManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"

using namespace Engine;

const Type<TrainViewer> TrainViewer::type{
    "TrainViewer", SceneTransitionTrigger::type, {}, {.needs = &RawImage::type}};

void TrainViewer::ShowTrain(std::string layoutName, std::string trainNumbers) {
    // Goes on without the viewer, to put away what it has begun.
    Zelk::AsyncForget([viewer = Ref<TrainViewer>(this), layoutName, trainNumbers] {
        return TrainViewerManager::Instance()->ShowTrain(viewer, layoutName, trainNumbers);
    });
}

void TrainViewer::ShowTrain(std::string_view layoutNameAndTrainNumbers) {
    if (layoutNameAndTrainNumbers.empty()) return ShowTrain("", "");
    // "Layout06_pA:8,9" gives two pieces, the layout and the list 8,9; a text without a colon
    // gives one and is dropped.
    std::vector<std::string_view> pieces = Split(layoutNameAndTrainNumbers, ":");
    if (pieces.size() == 2) ShowTrain(std::string(pieces[0]), std::string(pieces[1]));
}

Task<> TrainViewer::OnSceneChange() {
    co_await SceneTransitionTrigger::OnSceneChange();
    // If this viewer is still the current one, the task ends only after its layout was put away.
    co_await TrainViewerManager::Instance()->Release(Ref<TrainViewer>(this));
}

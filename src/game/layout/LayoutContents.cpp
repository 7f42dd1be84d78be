#include "game/layout/LayoutContents.h"

#include <algorithm>

#include "engine/scene/Scene.h"
#include "game/layout/PlacedModel.h"
#include "game/master_data/MTrain.h"
#include "game/railway/Rail.h"
#include "game/railway/RailSelector.h"
#include "game/railway/TrainController.h"

using namespace Engine;

bool LayoutContents::IsValidCoachs(const std::vector<std::int32_t>& coachs) {
    if (coachs.size() > MaxCoachNum) return false;
    if (coachs.size() < 2) return true;
    int series = MTrain::FromId(coachs[0]).TrainSeriesId;
    return std::ranges::all_of(coachs, [&](int id) { return MTrain::FromId(id).TrainSeriesId == series; });
}

void LayoutContents::ReadyLayout(const Ref<Scene>& layoutScene) {
    scene = layoutScene;
    rails.clear();
    std::vector<Ref<Rail>> found = Scenes::FindAll<Rail>();
    std::ranges::stable_sort(found, {}, [](const Ref<Rail>& rail) { return rail->number; });
    for (const Ref<Rail>& rail : found) {
        rails.push_back(std::make_shared<RailSelector>(rail, 0));
        if (rail->IsDubleTruck) rails.push_back(std::make_shared<RailSelector>(rail, 1));
    }
}

void LayoutContents::SetScene(const Ref<SceneObject>& object) { scene->Take(object); }

void LayoutContents::AddStructure(const Ref<PlacedModel>& model) {
    placedList2.push_back(model);
    SetScene(model->GetSceneObject());
    // Those of a loaded layout bring their ids along.
    uniqueIdCounter = std::max(uniqueIdCounter, model->uniqueId + 1);
}

void LayoutContents::RemoveStructure(const Ref<PlacedModel>& model) { std::erase(placedList2, model); }

Ref<TrainController> LayoutContents::AddTrainController() {
    Ref<SceneObject> object = SceneObject::Create("TrainController");
    SetScene(object);
    return object->AddComponent<TrainController>();
}

std::vector<Ref<TrainController>> LayoutContents::GetTrains() const {
    std::vector<Ref<TrainController>> trains;
    for (const std::shared_ptr<IRail>& rail : rails)
        if (Ref<TrainController> train = rail->Train()) trains.push_back(train);
    return trains;
}

bool LayoutContents::IsPlacedTrains() const {
    // Asked in each frame while the game films, so without a list.
    return std::ranges::any_of(rails, [](const std::shared_ptr<IRail>& rail) {
        Ref<TrainController> train = rail->Train();
        return train && train->GetCount() > 0;
    });
}

void LayoutContents::AllDelete() {
    for (const Ref<PlacedModel>& model : placedList2)
        if (model) Destroy(model->GetSceneObject());
    placedList2.clear();
    uniqueIdCounter = 0;
    for (const Ref<TrainController>& train : GetTrains())
        if (train->GetCount() > 0) train->RemoveCoach(train->GetTrainCoachs().front(), true);
}

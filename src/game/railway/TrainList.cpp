#include "game/railway/TrainList.h"

#include "engine/physics/BoxCollider.h"
#include "engine/scene/Instantiate.h"
#include "game/common/MirokLoadManager.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainSeries.h"
#include "game/railway/TrainCoach.h"

using namespace Engine;
using namespace Zelk;

const Type<TrainList> TrainList::type{"TrainList", Object::type};

namespace {

Ref<SceneObject> SetId(const Ref<SceneObject>& car, int id) {
    car->GetComponent<TrainCoach>().Id = id;
    return car;
}

Ref<SceneObject> TurnAround(const Ref<SceneObject>& car, int id) {
    Ref<TrainCoach> inner = &car->GetComponent<TrainCoach>();
    Ref<SceneObject> holder = SceneObject::Create(car->Name());
    car->GetTransform()->SetParent(holder->GetTransform(), false);
    car->GetTransform()->SetLocalPose({0, 0, inner->Length}, Quaternion::Euler({0, 180, 0}));
    Ref<TrainCoach> outer = holder->AddComponent<TrainCoach>();
    outer->Id = id;
    outer->Length = inner->Length;
    DestroyNow(inner);
    return holder;
}

std::string CategoryOf(const MTrain& car) {
    return std::string(MTrainSeries::FromId(car.TrainSeriesId).GetName());
}

}  // namespace

TrainList::TrainList() {
    for (const MTrain* car : MTrain::All())
        if (car->ModelName.View().starts_with("train_")) cars.push_back(car);
    dummy = SceneObject::Create("Dummy");
    dummy->SetActive(false);
    dummy->Persist();
    dummy->AddComponent<TrainCoach>()->Length = 5;
    dummy->AddComponent<BoxCollider>()->SetSize({5, 5, 5});
}

void TrainList::OnEnd() { Destroy(dummy); }

const MTrain* TrainList::TryFind(int id) const {
    auto found = std::ranges::find(cars, id, &MTrain::TrainId);
    return found == cars.end() ? nullptr : *found;
}

Task<Ref<SceneObject>> TrainList::Instatiate(int id) { return Make(id, SetId); }
Task<Ref<SceneObject>> TrainList::InstatiateReversed(int id) { return Make(id, TurnAround); }

Task<Ref<SceneObject>> TrainList::Make(int id, Finishing finish) {
    const MTrain* info = TryFind(id);
    if (!info) throw KeyNotFoundError("There is no car " + std::to_string(id) + " in the catalogue.");
    std::string model(info->ModelName);
    auto pattern = std::make_shared<ReplaySubject<Ref<SceneObject>>>();
    MirokLoadManager::Holder holder =
        MirokLoadManager::Instance()->LoadTrain(model, [=, dummy = dummy](const auto& operation) {
            if (operation.state == DataCacheState::Cached) pattern->Push(operation.value);
            if (operation.state != DataCacheState::Failed) return;
            Log::Error("TrainLoadError! " + model);
            pattern->Push(dummy);
        });
    try {
        Ref<SceneObject> car = finish(Instantiate(co_await First(pattern->Stream())), id);
        holder->EndWith(car);
        co_return car;
    } catch (...) {
        holder->Dispose();
        throw;
    }
}

std::string TrainList::GetName(int id) const { return std::string(MTrain::FromId(id).GetSymbol()); }

std::string TrainList::GetCategory(int id) const {
    const MTrain* car = TryFind(id);
    return car ? CategoryOf(*car) : "";
}

std::string TrainList::GetInformation(int id) const {
    const MTrain* car = TryFind(id);
    return car ? std::string(car->GetName()) : "";
}

std::vector<int> TrainList::GetList() const {
    std::vector<const MTrain*> ordered = cars;
    std::ranges::stable_sort(ordered, {}, &MTrain::Priority);
    std::vector<int> ids;
    for (const MTrain* car : ordered) ids.push_back(car->TrainId);
    return ids;
}

std::vector<std::string> TrainList::GetCategories() const {
    std::vector<std::string> categories;
    for (const MTrain* car : cars) {
        std::string category = CategoryOf(*car);
        if (std::ranges::find(categories, category) == categories.end()) categories.push_back(category);
    }
    return categories;
}

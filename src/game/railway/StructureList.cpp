#include "game/railway/StructureList.h"

#include "engine/physics/BoxCollider.h"
#include "engine/scene/Instantiate.h"
#include "game/common/MirokLoadManager.h"
#include "game/master_data/MStructure.h"
#include "game/master_data/MStructureCategory.h"
#include "game/railway/Structure.h"
#include "zelk/app/loading/BackgroundLoadingPriority.h"
#include "zelk/core/objects/ObjectDestroyer.h"

using namespace Engine;
using namespace Zelk;

const Type<StructureList> StructureList::type{"StructureList", Object::type};

namespace {

constexpr int maxPreloads = 4;  // At the same time.
constexpr int framesBetweenLooks = 10;

const MStructureCategory& CategoryOf(const MStructure& structure) {
    return MStructureCategory::FromId(structure.StructureCategoryId);
}

}  // namespace

StructureList::StructureList() : structures(MStructure::All()), preloadingStructures(structures) {
    dummy = SceneObject::Create("Dummy");
    dummy->SetActive(false);
    dummy->Persist();
    dummy->AddComponent<Structure>();
    dummy->AddComponent<BoxCollider>()->SetSize({5, 5, 5});
}

void StructureList::OnEnd() {
    finish = true;
    FinishBoostLoading();
    for (const Holder& holder : chached) holder->Dispose();
    Destroy(dummy);
}

const MStructure* StructureList::TryFind(int id) const {
    auto found = std::ranges::find(structures, id, &MStructure::StructureId);
    return found == structures.end() ? nullptr : *found;
}

StructureList::Holder StructureList::Load(const MStructure& structure, Callback callback) {
    std::string model(structure.ModelName);
    return MirokLoadManager::Instance()->LoadStructure(model, [=, dummy = dummy](const auto& operation) {
        if (operation.state == DataCacheState::Cached) callback(operation.value);
        if (operation.state != DataCacheState::Failed) return;
        Log::Error("StructureLoadError! " + model);
        callback(dummy);
    });
}

Task<Ref<SceneObject>> StructureList::Instatiate(int id) {
    const MStructure* info = TryFind(id);
    if (!info) throw KeyNotFoundError("There is no structure " + std::to_string(id) + " in the catalogue.");
    ObjectDestroyer atArrival;  // Or when the task is cancelled.
    loadingCount++;
    atArrival.AddPostProcess([this] { loadingCount--; });
    auto arrival = std::make_shared<ReplaySubject<Ref<SceneObject>>>();
    Holder holder = Load(*info, [arrival](const Ref<SceneObject>& model) { arrival->Push(model); });
    try {
        Ref<SceneObject> model = co_await First(arrival->Stream());
        atArrival.Dispose();
        Ref<SceneObject> structure = Instantiate(model, nullptr, true);
        holder->EndWith(structure);
        co_return structure;
    } catch (...) {
        holder->Dispose();
        throw;
    }
}

std::string StructureList::GetCategory(int id) const {
    const MStructure* structure = TryFind(id);
    return structure ? std::string(CategoryOf(*structure).GetName()) : "";
}

std::string StructureList::GetInformation(int id) const {
    const MStructure* structure = TryFind(id);
    return structure ? std::string(structure->GetDescription()) : "";
}

std::vector<int> StructureList::GetList() const {
    std::vector<int> ids;
    for (const MStructure* structure : structures) ids.push_back(structure->StructureId);
    return ids;
}

std::vector<std::string> StructureList::GetCategories() const {
    std::vector<const MStructureCategory*> categories;
    for (const MStructure* structure : structures)
        if (const MStructureCategory* category = &CategoryOf(*structure);
            std::ranges::find(categories, category) == categories.end())
            categories.push_back(category);
    std::ranges::stable_sort(categories, {}, &MStructureCategory::Priority);
    std::vector<std::string> names;
    for (const MStructureCategory* category : categories) names.emplace_back(category->GetName());
    return names;
}

Task<> StructureList::Loading() {
    ObjectDestroyer atEnd;
    atEnd.AddDispose(BackgroundLoadingPriority::Instance()->Register(LoadingPriority::High, true));
    finishLoading = false;
    auto pending = std::make_shared<int>(0);
    while (!preloadingStructures.empty() && !finish && !finishLoading) {
        if (loadingCount > 0) {
            Log::Information("Wait StructureLoading");
            co_await WaitFrames(framesBetweenLooks);
            continue;
        }
        const MStructure* next = preloadingStructures.back();
        preloadingStructures.pop_back();
        ++*pending;
        chached.push_back(Load(*next, [pending, isDone = false](const Ref<SceneObject>&) mutable {
            if (!std::exchange(isDone, true)) --*pending;
        }));
        while (*pending >= maxPreloads && !finish) co_await WaitFrames(framesBetweenLooks);
    }
    while (*pending > 0 && !finish) co_await WaitFrames(framesBetweenLooks);
    Log::Information(preloadingStructures.empty() ? "Finished Loading" : "Stopped Loading");
}

void StructureList::BoostLoading() {
    if (!boost) boost = BackgroundLoadingPriority::Instance()->Register(LoadingPriority::High);
    boost->SetEnabled();
}

void StructureList::FinishBoostLoading() {
    if (boost) boost->SetEnabled(false);
}

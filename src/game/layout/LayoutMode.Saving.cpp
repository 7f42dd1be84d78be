// How the layout is kept, and comes back.
#include "game/layout/LayoutMode.h"
#include "engine/base/Errors.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/graphics/Image.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/layout/LayoutKeeper.h"
#include "game/layout/PlacedModel.h"
#include "game/master_data/MLayoutBase.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/Tables.h"
#include "game/railway/IRail.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/Structure.h"
#include "game/railway/StructureList.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "game/railway/TrainList.h"
#include "zelk/app/program/AchievementsManager.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

using Structures = LayoutModeSaveDataManager::Structures;

namespace {

/// Leaves of the first picture what looks different before another background, and makes the second one show
/// where that is.
void CutOut(Image& overRed, Image& overGreen) {
    auto isLow = [](std::uint8_t value) { return value <= 14; };
    auto isHigh = [](std::uint8_t value) { return value >= 241; };
    std::span<std::uint8_t> a = overRed.Bytes(), b = overGreen.Bytes();
    for (std::size_t i = 0; i + 3 < a.size(); i += 4) {
        bool isBackground = isHigh(a[i]) && isLow(a[i + 1]) && isLow(a[i + 2]) && isLow(b[i]) &&
                            isHigh(b[i + 1]) && isLow(b[i + 2]);
        if (isBackground) a[i] = a[i + 1] = a[i + 2] = 0;
        b[i] = b[i + 1] = b[i + 2] = 0;
        a[i + 3] = b[i + 3] = isBackground ? 0 : 255;
    }
}

void TellHowManyAreEdited() {
    int count = 0;
    for (const MLayoutBase* base : MLayoutBase::All())
        count += LayoutModeSaveDataManager::GetInstance(base->LayoutBaseId)->IsEdited();
    AchievementsManager::Instance()->SetStats("EditLayoutCount", count);
}

}  // namespace

Task<> LayoutMode::Save() {
    while (isSaving) co_await WaitWhile([this] { return isSaving; });
    // What changes while the picture is taken is for the next time.
    if (!std::exchange(changed, false)) co_return;
    bool isKept = false, isSaved = false;
    // Also while the player is told: who closes the window then has to know it first.
    TemporaryChange untilTold(false, [this](bool value) { isSaving = value; });
    isSaving = true;
    ObjectDestroyer untilSaved;
    untilSaved.AddPostProcess([&] { changed |= !isKept; });
    untilSaved.AddDispose(SavingMark::Instance()->Register(true));
    untilSaved.AddDispose(ScreenCover::Instance()->Register(0.65f, true));
    try {
        std::shared_ptr<SaveData> layout = Describe();
        co_await AddThumbnail(layout);
        Keep(std::move(layout));
        // From here on it is there when the player comes back, and goes to the disk as soon as that has room.
        isKept = true;
        isSaved = co_await LayoutKeeper::Instance()->BringToDisk();
    } catch (const Error&) {
        Log::Exception(std::current_exception(), "Saving a layout");
    }
    untilSaved.Dispose();
    // The player was told when the layout opened.
    if (LayoutKeeper::IsMissing(parameters.layoutModeId)) co_return;
    if (isSaved) co_return TellHowManyAreEdited();
    // Who quits is asked instead.
    if (LayoutKeeper::Instance()->IsQuitting()) co_return;
    co_await MirokDialogManager::ShowMessageDialog(TextUtil::Localized("text/ほぞんできませんでした"));
}

void LayoutMode::Keep(std::shared_ptr<SaveData> layout) {
    LayoutKeeper::Instance()->Keep(parameters.layoutModeId, std::move(layout));
}

LayoutMode::Toy LayoutMode::Describe(const PlacedModel& model) {
    return {.id = model.itemId,
            .uniqueId = model.uniqueId,
            .onUniqueId = model.onUniqueId,
            .position = model.GetTransform()->Position(),
            .rotation = model.rotation,
            .normal = model.normal};
}

Ref<PlacedModel> LayoutMode::PlaceToy(const Ref<SceneObject>& object, const Toy& toy) {
    Ref<PlacedModel> model = RequirePlacedModel(object);
    model->itemId = toy.id;
    model->uniqueId = toy.uniqueId;
    model->onUniqueId = toy.onUniqueId;
    model->rotation = toy.rotation;
    model->normal = toy.normal;
    object->GetTransform()->SetPosition(toy.position);
    AdjustRotation(object->GetTransform(), toy.rotation, toy.normal);
    model->structure->ShowBaseModel();
    AddStructure(model);
    return model;
}

std::shared_ptr<LayoutMode::SaveData> LayoutMode::Describe() const {
    auto layout = std::make_shared<SaveData>();
    Structures structures;
    for (const Ref<PlacedModel>& model : PlacedModels()) structures.items.push_back(Describe(*model));
    Log::Information(Format("structures.items.Count {0}", structures.items.size()));
    layout->SetStructures(structures);
    layout->time = NowTimeSettings::Instance()->Value().Get();
    for (const std::shared_ptr<IRail>& rail : Rails()) {
        SaveData::TrainInfo train{rail->Number(), {}};
        if (rail->Train())
            for (const Ref<TrainCoach>& coach : rail->Train()->GetTrainCoachsSaving())
                train.coachs.push_back(coach->Id);
        if (!train.coachs.empty()) layout->trains.push_back(std::move(train));
    }
    return layout;
}

Task<> LayoutMode::AddThumbnail(std::shared_ptr<SaveData> layout) {
    Log::Information(Format("gene thumbnail {0}", parameters.layoutModeId));
    auto [picture, other] = Capture();
    if (!picture.IsEmpty())
        co_await RunInBackground([layout, picture = std::move(picture), alpha = std::move(other)]() mutable {
            CutOut(picture, alpha);
            layout->SetThumbnail(picture, alpha);
        });
}

Task<> LayoutMode::Load() {
    co_await RunCovered([this] { return Rebuild(); });
}

Task<> LayoutMode::Reload() {
    co_await WaitFrames(1);
    co_await RunCovered([this] { return RebuildWhileWatching(); });
}

Task<> LayoutMode::Rebuild() {
    AllDelete();
    std::shared_ptr<SaveData> saved;
    Log::Guard("Reading a layout", [&] {
        saved =
            LayoutModeSaveDataManager::GetInstance(parameters.layoutModeId)->Load(parameters.layoutModeId);
    });
    if (!saved) saved = std::make_shared<SaveData>();
    co_await PlaceStructures(saved);

    std::vector<int> badTrains;  // By the places of their tracks, from 1 on.
    for (std::size_t i = 0; i < Rails().size(); i++) {
        std::shared_ptr<IRail> rail = Rails()[i];
        auto train = std::ranges::find(saved->trains, rail->Number(), &SaveData::TrainInfo::railId);
        if (train == saved->trains.end() || train->coachs.empty()) continue;
        std::vector<std::int32_t> coachs = train->coachs;
        bool isTrain = IsTrain(coachs);
        saved->isShownInPart |= coachs.size() < train->coachs.size();
        if (isTrain)
            co_await PutTrain(rail, std::move(coachs));
        else
            badTrains.push_back(int(i) + 1);
    }
    for (const SaveData::TrainInfo& train : saved->trains) {
        if (std::ranges::find(Rails(), train.railId, &IRail::Number) != Rails().end()) continue;
        Log::Error(Format("A layout has a train on the unknown track {0}, which is left out.", train.railId));
        saved->isShownInPart = true;
    }
    if (!viewOnlyMode) AsyncForget(this, [this, badTrains] { return TellWhatIsMissing(badTrains); });
    co_await ChangeTime(saved->time);
}

Task<> LayoutMode::PlaceStructures(std::shared_ptr<SaveData> saved) {
    const std::vector<Structures::Item> items = saved->StructuresDecoded().items;
    // Models that are not there yet come together.
    std::vector<Task<Ref<SceneObject>>> making;
    for (const Structures::Item& item : items)
        making.push_back(StructureList::Instance()->Instatiate(item.id));
    for (std::size_t i = 0; i < items.size(); i++) {
        try {
            PlaceToy(co_await making[i], items[i]);
        } catch (const OperationCancelled&) {
            throw;
        } catch (...) {
            Log::Exception(std::current_exception(), Format("Placing the structure {0}", items[i].id));
        }
    }
}

bool LayoutMode::IsTrain(std::vector<std::int32_t>& coachs) {
    std::erase_if(coachs, [](std::int32_t id) {
        if (MTrain::Table().TryFindByTrainId(id)) return false;
        Log::Error(Format("A layout has the unknown car {0}, which is left out.", id));
        return true;
    });
    return !coachs.empty() && MTrain::FromId(coachs.front()).IsHead && IsValidCoachs(coachs);
}

Task<Ref<TrainController>> LayoutMode::PutTrain(std::shared_ptr<IRail> rail,
                                                std::vector<std::int32_t> coachs) {
    if (Ref<TrainController> former = rail->Train()) DestroyNow(former->GetSceneObject());
    Ref<TrainController> train = AddTrainController();
    train->Init(rail);
    rail->SetTrain(train);
    for (std::int32_t id : coachs) {
        try {
            Ref<SceneObject> car = co_await TrainList::Instance()->Instatiate(id);
            car->GetTransform()->SetParent(train->GetTransform());
            co_await train->AddCoach(car->TryGetComponent<TrainCoach>());
        } catch (const Error&) {
            Log::Exception(std::current_exception(), Format("The car {0} is left out", id));
        }
    }
    train->SetRunning(true);
    co_return train;
}

Task<> LayoutMode::TellWhatIsMissing(std::vector<int> badTrains) {
    // Nobody would see it behind a transition.
    co_await WaitWhile([] { return SceneTransitionManager::Instance()->IsTransitionNow(); });
    if (LayoutKeeper::IsMissing(parameters.layoutModeId))
        co_await MirokDialogManager::ShowMessageDialog(TextUtil::Localized("text/いまはひらけません"));
    std::string text = TextUtil::Localized("{0}番目の編成が無効な編成のため編成をリセットします");
    for (int number : badTrains)
        co_await MirokDialogManager::ShowMessageDialog(TextUtil::Format(text, number));
}

#include "game/screens/gallery/Gallary.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Text.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/MirokLoadManagerExt.h"
#include "game/common/elements/SlideScrollController.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/master_data/MTrainSeries.h"
#include "game/screens/gallery/GallaryTrainViewState.h"
#include "game/screens/gallery/TrainInnerViewState.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<Gallary> Gallary::type{"Gallary", StateQuorvelBase::type};

/// The cabinet.
class Gallary::SelectTrainCategory final : public State {
public:
    static const Type<SelectTrainCategory> type;

    /// A showcase with a series.
    class Item final : public PrototypeElement {
    public:
        static const Type<Item> type;
        // NOLINTBEGIN(readability-identifier-naming): the names of the screen's objects.
        Ref<Text> SeriesName;
        Ref<Picture> TrainImage;
        // NOLINTEND(readability-identifier-naming)
    };

private:
    void OnInitialize() override;
    void Fill();
    void Choose(int index);

    // Bound.
    // NOLINTBEGIN(readability-identifier-naming): the names of the screen's objects.
    Ref<SlideScrollController> ScenesScroll;
    Ref<SceneObject> BackButton;
    Ref<SceneObject> TutorialButtonGallarySelectTrain;
    // NOLINTEND(readability-identifier-naming)
};

const Type<Gallary::SelectTrainCategory> Gallary::SelectTrainCategory::type{
    "Gallary.SelectTrainCategory",
    Zelk::State::type,
    {{"ScenesScroll", &SelectTrainCategory::ScenesScroll, Bind{"%SelectCategory"}},
     {"BackButton", &SelectTrainCategory::BackButton, Bind{"%BackButton"}},
     {"TutorialButtonGallarySelectTrain", &SelectTrainCategory::TutorialButtonGallarySelectTrain,
      Bind{"%TutorialButtonGallarySelectTrain"}}}};
const Type<Gallary::SelectTrainCategory::Item> Gallary::SelectTrainCategory::Item::type{
    "Gallary.SelectTrainCategory.Item",
    PrototypeElement::type,
    {{"SeriesName", &Item::SeriesName, Bind{"%SeriesName"}},
     {"TrainImage", &Item::TrainImage, Bind{"%TrainImage"}}}};

void Gallary::SelectTrainCategory::OnInitialize() {
    BindProperties(this, Parent()->GetSceneObject(), {.nestCall = true});
    BindActive(ScenesScroll->GetSceneObject());
    BindActive(BackButton);
    BindActive(TutorialButtonGallarySelectTrain);
    OnEnter().Subscribe(this, [this] {
        Fill();
        if (const Ref<EventSystem>& events = EventSystem::Current()) events->SetSelected(nullptr);
    });
    OnEnable().Subscribe(this, [] { VirtualCameraManager::Instance()->StartNormalCamera(); });
    Wrap(UISimpleButtonExt::OnClick(BackButton)).Subscribe(this, [] {
        SceneTransitionManager::Instance()->PopScene();
    });
}

void Gallary::SelectTrainCategory::Fill() {
    ScenesScroll->Create<Item>([this](int index, const Ref<Item>& item) {
        const MTrainSeries& series = *Parent()->trainSeriesTable[std::size_t(index)];
        item->GetSceneObject()->SetName(Format("Item{0}", index));
        TextUtil::SetText(item->SeriesName, series.GetName());
        MirokLoadManagerExt::LoadImage(item->TrainImage, std::string(series.Thumbnail));
        Wrap(UISimpleButtonExt::OnClick(item), OnLeave()).Subscribe(item, [this, index] { Choose(index); });
    });
    ScenesScroll->SetCount(int(Parent()->trainSeriesTable.size()));
}

void Gallary::SelectTrainCategory::Choose(int index) {
    if (!CurrentStateIs<SelectTrainCategory>()) return;
    GetState<TrainViewState>().current = index;
    PushState<TrainViewState>();
    Log::Information("TrainViewState");
}

// The screen.

void Gallary::OnCreate() { MirokSceneInitializer::Awake(); }

void Gallary::OnStart() {
    StateQuorvel::OnStart();
    AsyncForget(this, [this] { return StartUp(); });
}

Task<> Gallary::StartUp() {
    ObjectDestroyer untilReady;
    untilReady.AddDispose(SceneTransitionManager::Instance()->RegisterPauseAfter(true));
    trainSeriesTable = MTrainSeries::All();
    Graphics::Globals().SetColor("_GlassBright", {0, 0, 0, 1});
    // The carousel starts, too.
    co_await WaitFrames(1);
    RegisterState<SelectTrainCategory>();
    RegisterState<TrainViewState>();
    RegisterState<TrainInnerViewState>();
    RegisterFieldStates();
    co_await InitializeAsync();
    ReplaceState<SelectTrainCategory>();
    co_await WaitFrames(2);
}

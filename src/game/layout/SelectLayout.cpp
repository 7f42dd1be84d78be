#include "game/layout/SelectLayout.h"

#include "engine/ui/Picture.h"
#include "engine/ui/Plate.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/MirokLoadManagerExt.h"
#include "game/common/elements/SlideScrollController.h"
#include "game/common/elements/ToggleButtonElement.h"
#include "game/common/layouts/MyFavoriteLayoutSaveData.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PrevSelectLayoutSaveData.h"
#include "game/master_data/MLayoutBase.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

const Type<PrevSelectLayoutSaveData> PrevSelectLayoutSaveData::type{
    "PrevSelectLayoutSaveData",
    SavedRecord::type,
    {{"currentLayout", &PrevSelectLayoutSaveData::currentLayout}}};
const Type<SelectLayout::Item> SelectLayout::Item::type{"SelectLayout.Item",
                                                        PrototypeElement::type,
                                                        {{"LevelName", &Item::LevelName, Bind{"%Text"}},
                                                         {"Image", &Item::Image, Bind{"%Image"}},
                                                         {"Backdrop", &Item::Backdrop, Bind{"%Backdrop"}}}};
const Type<SelectLayout> SelectLayout::type{"SelectLayout",
                                            Component::type,
                                            {{"mainScroll", &SelectLayout::mainScroll, Bind{"%MainScroll"}},
                                             {"myFavorite", &SelectLayout::myFavorite, Bind{"%MyFavorite"}}}};

/// Of the photo of a layout, which shows the board alone, as light or dark as it was there.
static Color BackdropAt(LayoutTime time) {
    switch (time) {
        case LayoutTime::Evening:
            return Color::Hex(0xE0A98C);
        case LayoutTime::Night:
            return Color::Hex(0x35456F);
        default:
            return Color::Hex(0xE9D2AC);
    }
}

void SelectLayout::OnCreate() { MirokSceneInitializer::Awake(); }

void SelectLayout::OnStart() {
    ObjectDestroyer untilFilled;
    untilFilled.AddDispose(SceneTransitionManager::Instance()->RegisterPauseAfter(true));
    BindProperties(this, {.nestCall = true});
    MirokAudioManager::Instance()->Play("b_home");
    ShowLayouts();
    PrepareGamepad();
    // Its present state comes at once, and is no choice of the player's.
    myFavorite->OnChanged().Skip(1).Subscribe(this, [this](bool) { MakeFavorite(); });
}

void SelectLayout::ShowLayouts() {
    layouts = MLayoutBase::All();
    mainScroll->Create<Item>(
        [this](int index, const Ref<Item>& item) { Fill(item, *layouts[std::size_t(index)]); });
    mainScroll->SetCount(int(layouts.size()));
    int last = PrevSelectLayoutSaveData::Instance()->GetLayoutId();
    auto found = std::ranges::find(layouts, last, &MLayoutBase::LayoutBaseId);
    if (found != layouts.end()) mainScroll->SelectCell(int(found - layouts.begin()), 0);
    mainScroll->OnSelection().Subscribe(this, [this](const auto& item) { ShowFavorite(item.index); });
    mainScroll->OnNearSelection().Subscribe(this, [this](const auto& item) { ShowFavorite(item.index); });
}

void SelectLayout::PrepareGamepad() {
    InputMonitor& monitor = *InputMonitor::Instance();
    monitor.RegisterPrioritySelectable(true, mainScroll->GetSceneObject());
    if (monitor.IsGamePadMode()) EventSystem::Current()->SetSelected(mainScroll->SelectedObject());
}

void SelectLayout::Fill(const Ref<Item>& item, const MLayoutBase& base) {
    item->LayoutBaseId = base.LayoutBaseId;
    item->GetSceneObject()->SetName(base.ModelName);
    TextUtil::SetText(item->LevelName, base.GetName());
    auto saved = LayoutModeSaveDataManager::GetInstance(base.LayoutBaseId)->Load(base.LayoutBaseId);
    Ref<Sprite> photo = saved ? saved->ThumbnailSprite() : nullptr;
    item->Backdrop->SetColor(BackdropAt(saved ? saved->time : LayoutTime::Daytime));
    if (photo)
        item->Image->SetSprite(photo);
    else
        MirokLoadManagerExt::LoadImage(item->Image, std::string(base.Thumbnail));
    UISimpleButtonExt::OnClick(item).Subscribe(this, [this, id = base.LayoutBaseId] { Enter(id); });
}

void SelectLayout::Enter(int layoutBaseId) {
    PrevSelectLayoutSaveData::Instance()->SetLayoutId(layoutBaseId);
    LayoutMode::CreateParameters(layoutBaseId)->PushScene();
}

void SelectLayout::MakeFavorite() {
    int index = mainScroll->SelectedIndex();
    if (index < 0 || index >= int(layouts.size())) return;
    MyFavoriteLayoutSaveData::Instance()->SetId(layouts[std::size_t(index)]->LayoutBaseId);
    // There is always one.
    myFavorite->SetOn(true, false);
}

void SelectLayout::ShowFavorite(int index) {
    if (index < 0 || index >= int(layouts.size())) return;
    bool isFavorite = layouts[std::size_t(index)]->LayoutBaseId == MyFavoriteLayoutSaveData::Instance()->Id();
    if (isFavorite != myFavorite->IsOn()) myFavorite->SetOn(isFavorite, false);
}

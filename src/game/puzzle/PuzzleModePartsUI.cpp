#include "game/puzzle/PuzzleModePartsUI.h"

#include "engine/base/Text.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/MirokAudioManager.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "game/puzzle/PuzzlePartsUI.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/gamepad/NextSelectable.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/ZelkTextExt.h"

using namespace Engine;
using namespace Zelk;

const Type<PuzzleModePartsUI> PuzzleModePartsUI::type{
    "PuzzleModePartsUI",
    UiComponent::type,
    {{"TabBar", &PuzzleModePartsUI::TabBar, Bind{"%Tabs"}},
     {"TabScroll", &PuzzleModePartsUI::TabScroll, Bind{"%Tabs%Scroll"}},
     {"PartsScroll", &PuzzleModePartsUI::PartsScroll, Bind{"%Parts%Scroll"}},
     {"PartsUIBG", &PuzzleModePartsUI::PartsUIBG, Bind{"%Parts%PartsUIBG"}},
     {"NextTab", &PuzzleModePartsUI::NextTab, Bind{.path = "%Tabs%NextTab", .optional = true}},
     {"PrevTab", &PuzzleModePartsUI::PrevTab, Bind{.path = "%Tabs%PrevTab", .optional = true}}}};

void PuzzleModePartsUI::PushBack(const Ref<SceneObject>& object) {
    constexpr float depth = 1000;
    const Ref<Transform>& pose = object->GetTransform();
    pose->SetLocalPosition(pose->LocalPosition() + Vector3{0, 0, depth});
}

void PuzzleModePartsUI::Init(const Ref<Camera>& mainCamera) {
    cam = mainCamera;
    canvas = GetCanvas();
    uicam = canvas->WorldCamera();
    PushBack(TabBar);
    PushBack(PartsUIBG);
    if (NextTab) UISimpleButtonExt::OnClick(NextTab).Subscribe(this, [this] { StepTab(1); });
    if (PrevTab) UISimpleButtonExt::OnClick(PrevTab).Subscribe(this, [this] { StepTab(-1); });
}

bool PuzzleModePartsUI::Add(const Ref<ModelParts>& part, const Ref<VirtualCamera>& cam2d,
                            PlaceCallback callback) {
    constexpr float tooMuch = 0.95f;
    PartsUI::Photo photo;
    float transparency = 0;
    if (cam2d) {
        photo.sprite = capture.Capture(cam, part->GetSceneObject(), photo.area, transparency);
        photo.screen = ScreenResolutionManager::GameSize().ToVector();
        photo.outline = capture.CreateOutline(photo.sprite);
    }
    Ref<PartsUI> card = PartsScroll->AddItem()->GetSceneObject()->AddComponent<PartsUI>();
    BindProperties(card.Get());
    card->GetSceneObject()->SetName(Format("Parts-{0}-{1}", part->PartsName(), uiList.size()));
    card->Init(this, part, photo, std::move(callback));
    uiList.push_back(card);
    return transparency <= tooMuch;
}

// Tabs.

void PuzzleModePartsUI::AddTab(const Ref<ModelPartsBase>& base, Function<void()> tabClickedCallback) {
    Ref<TabUI> element = TabScroll->AddItem();
    element->Init(ZelkTextExt::Localized(base->modelBaseName, "parts/"));
    element->GetSceneObject()->SetName("Tab-" + base->GetSceneObject()->Name());
    auto open = [this, tabClickedCallback] {
        if (!hand.IsHolding()) tabClickedCallback();
    };
    UISimpleButtonExt::OnClick(element).Subscribe(this, open);
    tabs.push_back({base, element, open});
}

void PuzzleModePartsUI::FinishAddTab() {
    if (!HasTabs()) TabBar->SetActive(false);
    OnUpdate();
}

void PuzzleModePartsUI::FollowRowHeight() {
    float height = PartsScroll->GetContent()->GetComponent<RectTransform>().Size().y;
    if (std::exchange(rowHeight, height) != height) RefreshUI();
}

void PuzzleModePartsUI::OnUpdate() {
    hand.Update();
    SelectNext();
    FollowRowHeight();
    auto isLeft = [](const Tab& tab) { return tab.element->GetSceneObject()->IsActive(); };
    bool hasWay = !hand.IsHolding() && std::ranges::count_if(tabs, isLeft) > 1;
    for (const Ref<SceneObject>& button : {NextTab, PrevTab})
        if (button && button->IsActive() != hasWay) UIAnimUtil::UIAnim(button, hasWay);
}

void PuzzleModePartsUI::StepTab(int direction) {
    int at = int(std::ranges::find(tabs, currentBase, &Tab::partsBase) - tabs.begin()) + direction;
    for (; at >= 0 && at < int(tabs.size()); at += direction) {
        const Tab& tab = tabs[std::size_t(at)];
        if (!tab.element->GetSceneObject()->IsActive()) continue;
        MirokAudioManager::Instance()->Play("s_push");
        return tab.open();
    }
}

Ref<ModelPartsBase> PuzzleModePartsUI::GetShowingTab(const Ref<ModelPartsBase>& without) const {
    for (const Tab& tab : tabs)
        if (tab.partsBase != without && tab.element->GetSceneObject()->IsActive()) return tab.partsBase;
    return nullptr;
}

void PuzzleModePartsUI::HideTab(const Ref<ModelPartsBase>& base) {
    for (const Tab& tab : tabs)
        if (tab.partsBase == base) tab.element->GetSceneObject()->SetActive(false);
}

void PuzzleModePartsUI::ChangeTab(const Ref<ModelPartsBase>& base) {
    hand.Cancel(true);
    FitToScreen();
    currentBase = base;
    for (const Tab& tab : tabs) tab.element->SetSelected(tab.partsBase == base);
    const Ref<PuzzleModeModelPlacedManager>& registry = PuzzleModeModelPlacedManager::Instance();
    currentList.clear();
    emptyParts.clear();
    for (const Ref<PartsUI>& card : uiList) {
        const Ref<ModelParts>& part = card->Parts();
        bool isHere = part->ParentModelBase() == base;
        if (isHere) currentList.push_back(card);  // What is placed may come back.
        bool isLeft = isHere && !registry->IsPlaced(part);
        if (isLeft && part->IsEmptyParts(true)) {
            emptyParts.push_back(part);
            isLeft = false;
        }
        if (isLeft)
            card->Show(!registry->IsCompleted(part));
        else
            card->Hide();
    }
    // The finished model is made of all parts.
    if (!base->ParentModelBase()) currentList = uiList;
    next = currentList.empty() ? nullptr : FindNext(currentList.front());
    SetFirstSelectableObject();
    CheckHint();
}

// Cards.

Ref<PuzzleModePartsUI::PartsUI> PuzzleModePartsUI::Find(const Ref<ModelParts>& part) const {
    auto found = std::ranges::find_if(uiList, [&](const auto& card) { return card->Parts() == part; });
    return found == uiList.end() ? nullptr : *found;
}

void PuzzleModePartsUI::Hide(const Ref<ModelParts>& part) {
    if (Ref<PartsUI> card = Find(part)) card->Hide();
    CheckHint();
}

void PuzzleModePartsUI::Show(const Ref<ModelParts>& part) {
    if (Ref<PartsUI> card = Find(part)) card->Show(false);
    SetFirstSelectableObject();
    CheckHint();
}

void PuzzleModePartsUI::RefreshUI() {
    // A card that has just come gets its height with the others, and parts are as high as their cards.
    const Ref<Transform>& row = PartsScroll->GetContent()->GetTransform();
    Layout::Rebuild(row);
    for (const Ref<PartsUI>& card : uiList) card->Refresh();
    Layout::Mark(row);  // Higher cards are wider, too.
}

void PuzzleModePartsUI::ResetScroll() { PartsScroll->ResetScroll(); }

void PuzzleModePartsUI::FitToScreen() const {
    AdjustCamera();
    canvas->FitToScreen();
}

void PuzzleModePartsUI::AdjustCamera() const {
    if (!cam || !uicam) return;
    uicam->orthographicSize = cam->orthographicSize;
    uicam->GetTransform()->SetPose(cam->GetTransform()->Position(), cam->GetTransform()->Rotation());
}

float PuzzleModePartsUI::PixelsPerUnit() const { return uicam->TargetSize().y / canvas->GetRect().Size().y; }

// Hints and the gamepad.

Ref<PuzzleModePartsUI::PartsUI> PuzzleModePartsUI::FindHintCard() const {
    Ref<PartsUI> first;
    for (const Ref<PartsUI>& card : currentList) {
        if (!card->GetSceneObject()->IsActive()) continue;
        if (card->HasPlace()) return card;
        if (!first) first = card;
    }
    return first;
}

void PuzzleModePartsUI::CheckHint() {
    Ref<PartsUI> card = FindHintCard();
    showableHintSubject.Set(card && !card->Parts()->IsShowedHint());
}

void PuzzleModePartsUI::ShowHint() {
    HideHint();
    hinted = FindHintCard();
    if (!hinted) return;
    hinted->Parts()->ShowHint(true);
    hinted->UpdateHintState();
    next = hinted;  // The key for hints goes, and whoever has pressed it wants this part.
    CheckHint();
}

void PuzzleModePartsUI::HideHint() {
    if (Ref<PartsUI> card = std::exchange(hinted, nullptr)) card->Parts()->ShowHint(false);
    CheckHint();
}

void PuzzleModePartsUI::UpdateHintState() {
    for (const Ref<PartsUI>& card : currentList) card->UpdateHintState();
}

void PuzzleModePartsUI::SetFirstSelectableObject() {
    NextSelectable::Refresh();
    Ref<SceneObject> first;
    auto offer = [&first](const Ref<SceneObject>& object) {
        if (!first && object->IsActiveInHierarchy()) first = object;
    };
    for (const Ref<PartsUI>& card : currentList) offer(card->GetSceneObject());
    for (const Tab& tab : tabs) offer(tab.element->GetSceneObject());
    if (first)
        InputMonitor::Instance()->RegisterPrioritySelectable(true, first, 1)->AssignTo(prioritySelectable);
    else if (prioritySelectable)
        prioritySelectable->Dispose();
}

Ref<PuzzleModePartsUI::PartsUI> PuzzleModePartsUI::FindNext(const Ref<PartsUI>& card) const {
    auto isThere = [](const Ref<PartsUI>& each) { return each->GetSceneObject()->IsActiveInHierarchy(); };
    auto place = std::ranges::find(currentList, card);
    auto after = std::find_if(place, currentList.end(), isThere);
    if (after != currentList.end()) return *after;
    auto before = std::find_if(std::make_reverse_iterator(place), currentList.rend(), isThere);
    return before == currentList.rend() ? nullptr : *before;
}

void PuzzleModePartsUI::SelectNext() {
    // Not behind a transition: there the cards only get their places.
    bool isLive = InputMonitor::Instance()->CurrentActiveType() == InputMonitor::ActiveType::Default;
    if (!next || hand.IsHolding() || !isLive) return;
    Ref<SceneObject> card = std::exchange(next, nullptr)->GetSceneObject();
    if (card->IsActiveInHierarchy()) EventSystem::Current()->SetSelected(card);
}

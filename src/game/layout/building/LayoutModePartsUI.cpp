#include "game/layout/building/LayoutModePartsUI.h"

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/EventSystem.h"
#include "game/railway/IPartsList.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/gamepad/NextSelectable.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Zelk;

const Type<LayoutModePartsUI> LayoutModePartsUI::type{
    "LayoutModePartsUI",
    Component::type,
    {{"Tab", &LayoutModePartsUI::Tab, Bind{"%Tabs"}},
     {"TabScroll", &LayoutModePartsUI::TabScroll, Bind{"%Tabs%Scroll"}},
     {"PartsScroll", &LayoutModePartsUI::PartsScroll, Bind{"%Parts%Scroll"}},
     {"PartsUIBG", &LayoutModePartsUI::PartsUIBG, Bind{"%Parts%PartsUIBG"}},
     {"Hide", &LayoutModePartsUI::Hide, Bind{"%Hide"}}}};

Task<> LayoutModePartsUI::InitializeAsync(IPartsList* partsList, Ref<Camera> cam, Ref<Canvas> canvas,
                                          float yaw, Callbacks calls) {
    BindProperties(this, {.nestCall = true});
    layoutPartsList = partsList;
    uicam = cam;
    uiCanvas = canvas;
    rotation = yaw;
    callbacks = std::move(calls);
    // The toys have a depth of their own: board and tabs lie behind them, the cover before them.
    auto push = [](const Ref<SceneObject>& object, float depth) {
        const Ref<Transform>& pose = object->GetTransform();
        pose->SetLocalPosition(pose->LocalPosition() + Vector3{0, 0, depth});
    };
    push(PartsUIBG, 300);
    push(Tab, 300);
    push(Hide, -300);
    categories = partsList->GetCategories();
    for (const std::string& name : categories) AddTab(name);
    co_return;
}

void LayoutModePartsUI::AddTab(const std::string& name) {
    Ref<TabUI> tab = TabScroll->AddItem();
    tab->Init(name);
    UISimpleButtonExt::OnClick(tab).Subscribe(this, [this, name] {
        if (!IsDragingParts()) callbacks.changedCategory(name);
    });
}

Task<> LayoutModePartsUI::SetCategory(std::string key) {
    if (key.empty()) key = currentCategory;
    if (key.empty() && !categories.empty()) key = categories.front();
    currentCategory = key;
    for (const Ref<TabUI>& tab : TabScroll->GetValues()) tab->SetSelected(tab->Category() == key);
    ObjectDestroyer atEnd;
    // Until the new toys are there, the old ones stay in sight. Another tab may have been chosen meanwhile.
    atEnd.AddPostProcess([this, key] {
        if (Exists() && currentCategory == key) Show(built[key]);
    });
    atEnd.AddDispose(ScreenCover::Instance()->Register(0, true));
    if (built[key].isBeingBuilt) co_await WaitWhile([this, key] { return built[key].isBeingBuilt; });
    if (!built[key].isBuilt) co_await StartTaskEndingWith(this, [this, key] { return Build(key); });
}

Task<> LayoutModePartsUI::Build(std::string key) {
    Category& category = built[key];
    category.isBeingBuilt = true;
    std::vector<Ref<PartsUI>> cells;
    ObjectDestroyer atEnd;
    atEnd.AddDispose(LoadingMark::Instance()->Register(true));
    atEnd.AddPostProcess([&] {
        category.isBeingBuilt = false;
        if (!category.isBuilt)
            for (const Ref<PartsUI>& cell : cells) Destroy(cell ? cell->GetSceneObject() : nullptr);
    });
    for (int id : layoutPartsList->GetList()) {
        if (layoutPartsList->GetCategory(id) != key) continue;
        Ref<SceneObject> toy = co_await layoutPartsList->Instatiate(id);
        cells.push_back(PartsScroll->AddItem());
        cells.back()->Init(this, id, toy);
        cells.back()->GetSceneObject()->SetActive(false);
    }
    category.cells = cells;
    category.isBuilt = true;
}

void LayoutModePartsUI::Show(const Category& category) {
    for (const Ref<PartsUI>& cell : currentItems) cell->GetSceneObject()->SetActive(false);
    currentItems = category.cells;
    firstSelectable = nullptr;
    Hide->SetActive(category.isHidden);
    ResetScroll();
}

void LayoutModePartsUI::ResetScroll() {
    RefreshCurrentItems();
    PartsScroll->ResetScroll();
}

void LayoutModePartsUI::RefreshCurrentItems() {
    for (const Ref<PartsUI>& cell : currentItems)
        cell->GetSceneObject()->SetActive(callbacks.showPartsUI(*cell));
    LinkCards();
    SetFirstSelectableObject();
}

void LayoutModePartsUI::LinkCards() {
    Ref<Selectable> before;
    for (const Ref<PartsUI>& cell : currentItems) {
        if (!cell->GetSceneObject()->IsActive()) continue;
        Ref<Selectable> card = cell->GetSceneObject()->TryGetComponent<Selectable>();
        Navigation links = card->GetNavigation();
        links.left = before ? before : card;
        links.right = card;
        card->SetNavigation(links);
        if (before) {
            links = before->GetNavigation();
            links.right = card;
            before->SetNavigation(links);
        }
        before = card;
    }
}

void LayoutModePartsUI::ShowUI() {
    selectsFirst = true;
    RefreshCurrentItems();
    Slide(true);
}

void LayoutModePartsUI::Slide(bool isIn) {
    isOut = !isIn;
    slide.Kill();
    Ref<RectTransform> rect = GetSceneObject()->TryGetComponent<RectTransform>();
    slide = Tween::To(rect, &RectTransform::SizeDelta, &RectTransform::SetSizeDelta,
                      {0, isIn ? 500.f : -100.f}, 0.15f)
                .SetEase(Ease::OutCubic)
                .SetUnscaled()
                .EndWith(this);
}

bool LayoutModePartsUI::IsOver(Vector2 screenPoint) const {
    constexpr float edge = 40;  // Of the screen: there the palette comes back.
    const auto& tray = dynamic_cast<const RectTransform&>(*PartsScroll->GetTransform()->Parent());
    return screenPoint.y < (isOut ? edge : tray.Size().y) * uiCanvas->ScaleFactor();
}

void LayoutModePartsUI::OnEnable() {
    if (layoutPartsList) SetFirstSelectableObject();
}

void LayoutModePartsUI::OnUpdate() {
    hand.Update();
    SelectFirst();
}

void LayoutModePartsUI::SelectFirst() {
    // While something is made or carried, it is too early.
    bool isLive = InputMonitor::Instance()->CurrentActiveType() == InputMonitor::ActiveType::Default;
    if (!selectsFirst || isOut || hand.IsHolding() || !isLive || !firstSelectable) return;
    selectsFirst = false;
    EventSystem::Current()->SetSelected(firstSelectable);
}

void LayoutModePartsUI::SetFirstSelectableObject(const Ref<SceneObject>& preferred) {
    NextSelectable::Refresh();
    // What was taken last stays the first choice.
    Ref<SceneObject> first;
    for (const Ref<SceneObject>& choice : {preferred, firstSelectable})
        if (!first && choice && choice->IsActiveInHierarchy()) first = choice;
    for (const Ref<PartsUI>& cell : currentItems)
        if (!first && cell->GetSceneObject()->IsActive()) first = cell->GetSceneObject();
    for (const Ref<TabUI>& tab : TabScroll->GetValues())
        if (!first && tab->Category() == currentCategory) first = tab->GetSceneObject();
    firstSelectable = first;
    if (first)
        InputMonitor::Instance()->RegisterPrioritySelectable(true, first)->AssignTo(prioritySelectable);
    else if (prioritySelectable)
        prioritySelectable->Dispose();
}

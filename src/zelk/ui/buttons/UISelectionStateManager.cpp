#include "zelk/ui/buttons/UISelectionStateManager.h"

#include "engine/graphics/Graphics.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/core/numbers/UtilFun.h"
#include "zelk/input/touch/LastTouchPoint.h"

namespace Zelk {

const Type<UISelectionStateManager> UISelectionStateManager::type{"Zelk::UISelectionStateManager",
                                                                  Component::type};

const Ref<UISelectionStateManager>& UISelectionStateManager::Instance() {
    return SingletonUtil::Require<UISelectionStateManager>();
}

void UISelectionStateManager::Click(int panelIndex) {
    if (panelIndex <= 0) return;
    Item& item = Require(panelIndex);
    item.click = true;
    item.clickingValue = 0;
}

void UISelectionStateManager::ChangeSelectionState(int panelIndex, SelectionState state) {
    if (panelIndex <= 0) return;
    if (state != SelectionState::Pressed && state != SelectionState::Selected) state = SelectionState::Normal;
    // What is not here is as usual already.
    if (state != SelectionState::Normal || TryFind(panelIndex)) Require(panelIndex).state = state;
}

void UISelectionStateManager::ChangePaletteIndex(int panelIndex, float from) {
    if (panelIndex <= 0) return;
    Item& item = Require(panelIndex);
    item.translatePaletteIndex = true;
    item.translatingValue = 1;
    item.translatingFrom = from;
}

void UISelectionStateManager::Delete(int panelIndex) {
    Item* item = TryFind(panelIndex);
    if (!item) return;
    Remove(std::size_t(item - list.data()));
    changed = true;
}

UISelectionStateManager::Item* UISelectionStateManager::TryFind(int panelIndex) {
    auto found = std::ranges::find(list, panelIndex, &Item::index);
    return found == list.end() ? nullptr : &*found;
}

UISelectionStateManager::Item& UISelectionStateManager::Require(int panelIndex) {
    if (Item* item = TryFind(panelIndex)) return *item;
    Item& item = list.emplace_back();
    item.index = panelIndex;
    return item;
}

void UISelectionStateManager::Remove(std::size_t place) {
    list[place] = list.back();
    list.pop_back();
}

void UISelectionStateManager::OnLateUpdate() {
    if (!std::exchange(changed, false) && list.empty()) return;
    float step = TimeManager::SmoothUnscaledDeltaTimef() * 8;
    std::array<Vector4, 8> values;
    for (std::size_t k = 0; k < values.size() && k < list.size();) {
        if (list[k].IsAtRest()) {
            Remove(k);
            continue;
        }
        list[k].Move(step);
        values[k] = list[k].ToVector();
        k++;
    }
    // Whoever must wait has his new colours by then.
    for (std::size_t k = values.size(); k < list.size(); k++) list[k].EndTranslation();
    // A screen on which nothing changes need not be drawn again.
    if (values == pressingValues) return;
    pressingValues = values;
    Graphics::Globals().SetVectors("_Zelk_UIPressing", pressingValues);
}

bool UISelectionStateManager::Item::IsAtRest() const {
    return state == SelectionState::Normal && pressingValue == 0 && !click && !translatePaletteIndex;
}

void UISelectionStateManager::Item::Move(float step) {
    if (state == SelectionState::Pressed || click) {
        if (pressingValue < 0.1f) {
            Vector2 size = ScreenResolutionManager::RawSize().ToVector();
            lastTouchPos = LastTouchPoint::point ? *LastTouchPoint::point / size : Vector2();
        }
        if (click) clickingValue += step;
        if (clickingValue > 2) {
            click = false;
            clickingValue = 0;
        }
        pressingValue += step;
    } else {
        pressingValue -= step * 1.5f;
    }
    if (translatePaletteIndex) translatingValue -= step;
    if (translatingValue < 0) EndTranslation();
    pressingValue = Clamp01(pressingValue);
}

Vector4 UISelectionStateManager::Item::ToVector() const {
    return {float(index) / 512, UtilFun::PackUV(pressingValue, 0),
            UtilFun::PackUV(translatingFrom, translatingValue), UtilFun::PackUV(lastTouchPos)};
}

}  // namespace Zelk

/*
 * Lays out a scroll view's cells as a carousel and lets a stick, arrow keys or a row of dots
 * choose among them. OnStart binds the fields, hooks up the dots and, without a pattern, takes the
 * content's own children as cells. In each frame, after the base class has updated, Welcome moves
 * the selection to a cell when someone arrives, and Steer turns input into steps. Both compare the
 * present with flags from the frame before, so OnUpdate stores those last.
 */
#include "game/common/elements/SlideScrollController.h"

#include <cmath>

#include "engine/input/InputBinding.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Text.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ClickableUtil.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<SlideScrollController> SlideScrollController::type{
    "SlideScrollController",
    ScrollController::type,
    {{"Indicator", &SlideScrollController::Indicator, Bind{.path = "%Indicator", .optional = true}},
     {"Item", &SlideScrollController::Item, Bind{.path = "%Viewport%Content%Item", .optional = true}},
     {"Spacing", &SlideScrollController::Spacing},
     {"Gathering", &SlideScrollController::Gathering},
     {"ScaleDown", &SlideScrollController::ScaleDown},
     {"ScaleDownLeftSlideY", &SlideScrollController::ScaleDownLeftSlideY},
     {"ScaleDownRightSlideY", &SlideScrollController::ScaleDownRightSlideY}}};

namespace {

constexpr float slowestStep = 0.35f, fastestStep = 0.05f;
constexpr float still = 0.3f;  // A stick that is pushed less.

float StickX() {
    static const InputBinding controls[] = {InputBinding("Gamepad/LeftStick"),
                                            InputBinding("Gamepad/Directions")};
    static const InputBinding left("Keyboard/Left"), right("Keyboard/Right");
    float x = right.Read().x - left.Read().x;
    for (const InputBinding& control : controls) x += control.Read().x;
    return x;
}

}  // namespace

SlideScrollController::SlideScrollController() {
    // It follows the finger closely, and a flick glides to its goal without a jerk.
    fingerGrip = 25;
    snap = {.VelocityThreshold = 2.5f, .Duration = 0.5f, .Easing = Ease::OutQuad};
}

/// Where it would run out, so that it never turns round on the way.
int SlideScrollController::RestingIndex() const {
    // The formula below needs a rate between 0 and 1, both excluded: the logarithm of 1 would make
    // it divide by zero.
    if (snap.OneStop || decelerationRate <= 0 || decelerationRate >= 1)
        return ScrollController::RestingIndex();
    // A speed that shrinks to the rate's share each second covers -v / ln(rate) in all. With a
    // rate of 0.135, whose logarithm is about -2, position 3 and a speed of 4 end at 5.
    return int(std::nearbyint(Position() - Velocity() / std::log(decelerationRate)));
}

const Ref<SceneObject>& SlideScrollController::Pattern() {
    BindProperties(this, {.overwrite = false});
    RequireComponent<PrototypeElement>(Item);
    Item->SetActive(false);
    return Item;
}

void SlideScrollController::OnStart() {
    BindProperties(this, {.overwrite = false});
    move = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup("Move", "移動");
    submit = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup("Submit", "決定");
    // Subscribes before TakeChildren sets the count, so that the dots can hear of it.
    if (Indicator) BuildIndicator();
    if (!Item) TakeChildren();
    ScrollController::OnStart();
}

void SlideScrollController::OnDisable() {
    ScrollController::OnDisable();
    // After the next enabling, a gamepad counts as newly taken up, and Welcome selects a cell
    // again.
    hadGamepad = false;
}

void SlideScrollController::TakeChildren() {
    children = ChildrenListPool(Find(this, "%Viewport%Content")).ToList();
    for (const Ref<SceneObject>& child : children) child->SetActive(false);
    SetOnCellCreate([this](int index, const Ref<Transform>&) { return children[std::size_t(index)]; });
    // Only hidden, not destroyed, because the same object is handed out again when its index comes
    // back.
    SetOnCellRelease([](int, const Ref<SceneObject>& cell) { cell->SetActive(false); });
    SetCount(int(children.size()));
}

void SlideScrollController::PlaceCell(const Ref<SceneObject>& cell, float position,
                                      const RectTransform& view) const {
    // 1 in the middle, 0 at the edges. At 0.25 it is 0.5, squared 0.25; with a ScaleDown of 0.5
    // the scale becomes 0.625, and the cell gets three quarters of the slide.
    float nearness = 1 - 2 * std::abs(position - 0.5f);
    nearness *= nearness;
    float scale = Mix(ScaleDown, 1.f, std::min(nearness, 1.f));
    float more = Spacing * float(showCount - 1) / 2,
          slide = position < 0.5f ? ScaleDownLeftSlideY : ScaleDownRightSlideY;
    Rect area = view.Rect();
    float x = Mix(area.x - more, area.x + area.width + more, Clamp01(position));
    bool areFew = !IsLoop() && 2 * (GetCount() - 1) <= showCount;
    float fromMiddle = Position() - float(GetCount() - 1) / 2;
    // Three cells where five fit have their middle at index 1. At position 0, with a Gathering of
    // 0.5 and a widened row of 500, each cell shifts 50 to the left, so the row stays nearer the
    // middle.
    if (areFew) x += Gathering * fromMiddle * (area.width + 2 * more) / float(showCount);
    auto& rect = cell->GetComponent<RectTransform>();
    rect.SetLocalScale(Vector3::One() * scale);
    rect.SetAnchoredPosition({x, area.Center().y + (1 - nearness) * slide});
}

void SlideScrollController::OnUpdate() {
    ScrollController::OnUpdate();
    Welcome();
    Steer();
    Ref<EventSystem> events = EventSystem::Current();
    // Stored after Welcome and Steer, so that a selection they made themselves does not look like
    // an arrival in the next frame.
    hadSelection = events && events->Selected();
    wasHere = IsHere();
}

bool SlideScrollController::IsHere() const {
    Ref<EventSystem> events = EventSystem::Current();
    return events && events->Selected() && events->Selected()->GetTransform()->IsChildOf(*GetTransform());
}

void SlideScrollController::Welcome() {
    bool hasGamepad = InputMonitor::Instance()->IsGamePadMode();
    Ref<SceneObject> cell = SelectedObject();
    // Leaves hadGamepad as it was, so the welcome is tried again once there is a cell.
    if (hasGamepad && !cell) return;
    Ref<EventSystem> events = EventSystem::Current();
    // Whoever comes from elsewhere may have got another cell: the nearest one, or the one that was selected
    // before fingers have moved the others.
    bool hasCome = !wasHere && IsHere();
    if (events && cell && (hasCome || (hasGamepad && !hadGamepad))) events->SetSelected(cell);
    hadGamepad = hasGamepad;
}

void SlideScrollController::Steer() {
    Ref<EventSystem> events = EventSystem::Current();
    Ref<SceneObject> cell = SelectedObject();
    if (!events || !cell) return;
    // The same push of the stick may already have led away from here, or to here.
    const Ref<SceneObject>& selected = events->Selected();
    // Unlike in IsHere, no selection at all counts as here, so keys can start from nothing.
    bool isHere = !selected || selected->GetTransform()->IsChildOf(*GetTransform());
    float x = StickX();
    // Becomes true only while the stick rests, then holds while it is pushed. A push that brought
    // the selection here from elsewhere therefore moves nothing until the stick is let go. The old
    // value decides for this frame, since the same push may have moved the selection already.
    bool wasSteered = std::exchange(isSteered, isHere && (isSteered || std::abs(x) <= still));
    // Arrow keys count whether there is a gamepad or not.
    const Ref<InputMonitor>& monitor = InputMonitor::Instance();
    bool isLive = monitor->CurrentActiveTypeRaw() == InputMonitor::ActiveType::Default;
    bool isAsked = std::abs(x) > still || monitor->IsGamePadMode();
    bool isUsable = wasSteered && isLive && isAsked && ClickableUtil::IsClickable(cell);
    if (isUsable) {
        x += move->ReadValue2().x;
        // What is selected hears of a submit by itself. Otherwise that only selects something.
        if (submit->WasPressedThisFrame() && !hadSelection) return UISimpleButtonExt::Click(cell);
    }
    if (std::abs(x) <= still) {
        repeat = slowestStep;
        return;
    }
    int next = SelectedIndex() + (x < 0 ? -1 : 1);
    if (IsLoop()) next = CircularIndex(next, GetCount());
    // A running glide blocks the next step, so the duration given to SelectCell sets the pace.
    if (!isUsable || IsScrolling() || next < 0 || next >= GetCount()) return;
    SelectCell(next, repeat);
    // Held down, each step is 5 percent quicker: 0.35, 0.3325, 0.316 and so on, until the 38th
    // change reaches 0.05. Letting go starts again at 0.35.
    repeat = std::max(repeat * 0.95f, fastestStep);
    // There a press opens it.
    if (Ref<SceneObject> chosen = SelectedObject()) events->SetSelected(chosen);
    // Where the push had already led elsewhere, the exchange above has cleared this. The selection
    // is back now, so a held stick goes on.
    isSteered = true;
}

/// On an indicator that shows a carousel, and until its end.
class SlideScrollController::InitIndicatorHolder final : public Component {
public:
    static const Type<InitIndicatorHolder> type;
};
const Type<SlideScrollController::InitIndicatorHolder> SlideScrollController::InitIndicatorHolder::type{
    "SlideScrollController.InitIndicatorHolder", Component::type};

void SlideScrollController::BuildIndicator() {
    Ref<InitIndicatorHolder> holder;
    if (!RequireComponent(Indicator, holder)) return;
    Ref<SceneObject> pattern = Find(Indicator, "%Item"), content = Find(Indicator, "%Content");
    // MakeDots looks for the pattern below the content, so it must stand there.
    if (Parent(pattern) != content) pattern->GetTransform()->SetParent(content->GetTransform(), false);
    RequireComponent<PrototypeElement>(pattern);
    pattern->SetActive(false);
    OnCountChanged().Subscribe(holder, [this](int count) { MakeDots(count); });
    OnSelection().Subscribe(holder, [this](const auto& item) { LightDot(item.index); });
    OnNearSelection().Subscribe(holder, [this](const auto& item) { LightDot(item.index); });
}

void SlideScrollController::MakeDots(int count) {
    Ref<SceneObject> content = Find(Indicator, "%Content");
    Ref<PrototypeElement> pattern = Find<PrototypeElement>(content, "Item");
    DestroyChildrenWithoutPrototypeElement(content);
    // Cleared together with litDot, which is an index into this list.
    dots.clear();
    litDot = -1;
    for (int i = 0; count > 1 && i < count; i++) {
        Ref<SceneObject> dot = InstantiatePrototype(pattern, content)->GetSceneObject();
        dots.push_back(dot);
        Find(dot, "%On")->SetActive(false);
        if (Ref<SceneObject> text = Child(dot, "Text"))
            if (Ref<Text> number = text->TryGetComponent<Text>()) number->SetText(std::to_string(i + 1));
        UISimpleButtonExt::OnClick(dot).Subscribe(this, [this, i] { SelectCell(i, slowestStep); });
    }
    LightDot(SelectedIndex());
}

void SlideScrollController::LightDot(int index) {
    // Selection and near selection may both report the same index; the second is ignored, so the
    // animation does not start over. The range check also covers a carousel without dots.
    if (index == litDot || index < 0 || index >= int(dots.size())) return;
    if (litDot >= 0) UIAnimUtil::UIAnimOut(Find(dots[std::size_t(litDot)], "%On"));
    UIAnimUtil::UIAnimIn(Find(dots[std::size_t(index)], "%On"));
    litDot = index;
}

#include "zelk/ui/back/EdgeSlideDetector.h"

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/SendEvent.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/scenes/ChangeSceneAction.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/layers/UIScreenOverlayHiddenManager.h"

namespace Zelk {

/// Along an edge of the screen.
class EdgeStrip final : public Component, public DragHandler, public ClickHandler {
public:
    static const Type<EdgeStrip> type;

    void OnBeginDrag(PointerEvent& event) override {
        event.mayClick = true;  // It may only wobble.
        parent->Begin(kind, event.position);
    }
    void OnDrag(PointerEvent& event) override {
        parent->Slide(kind, event.position);
        // What has led somewhere, or was given up, is no tap any more.
        if (parent->current && !parent->IsSliding()) event.mayClick = false;
    }
    /// Comes before the end of a drag.
    void OnPointerClick(PointerEvent& event) override {
        if (!parent->current) return Click(event);
        if (!event.isDragging || !parent->IsSliding()) return;
        parent->Cancel();
        AsyncForget(this, [this, event] { return ClickInTheEnd(event); });
    }
    void OnEndDrag(PointerEvent& event) override {
        if (event.mayClick) return parent->Release(kind);
        parent->Cancel();  // The system has taken the finger away.
    }

    EdgeSlideDetector* parent = nullptr;
    EdgeSlideDetector::Kind kind = EdgeSlideDetector::LeftToRight;

private:
    /// Until then the slide that was none still moves something.
    Task<> ClickInTheEnd(PointerEvent event) {
        co_await WaitWhile(
            [this] { return parent->current || SceneTransitionManager::Instance()->KeepsPlayerWaiting(); });
        Click(event);
    }
    static void Click(PointerEvent& event) {
        Ref<SceneObject> below = FindBelow(event.position);
        if (below == FindBelow(event.pressPosition)) SendEvent(below, &ClickHandler::OnPointerClick, event);
    }
    /// What a click there is for. Null when it is for nothing.
    static Ref<SceneObject> FindBelow(Vector2 position) {
        std::vector<PointerHit> hits;
        EventSystem::RaycastAll(position, hits);
        for (const PointerHit& hit : hits)
            if (!hit.object->TryGetComponent<EdgeStrip>()) return FindHandler<ClickHandler>(hit.object);
        return nullptr;
    }
};
const Type<EdgeStrip> EdgeStrip::type{"Zelk::EdgeSlideDetector.DragHandler", Component::type};

const Type<EdgeSlideDetector> EdgeSlideDetector::type{"Zelk::EdgeSlideDetector", Component::type};
const Type<BackGestureDetector> BackGestureDetector::type{
    "Zelk::BackGestureDetector", Component::type, {}, {.startUp = 0}};

const Ref<EdgeSlideDetector>& EdgeSlideDetector::Instance() {
    return SingletonUtil::Require<EdgeSlideDetector>();
}

std::shared_ptr<IControlToken> EdgeSlideDetector::Register(int acceptkind, int acceptkind2,
                                                           const Ref<IEdgeSlideDetectable>& handler,
                                                           double priority, bool enable) {
    return table.Register({priority, acceptkind, acceptkind2, handler}, enable);
}

void EdgeSlideDetector::OnCreate() {
    Ref<SceneObject> edges = SceneObject::CreateRect("Edges", GetTransform());
    constexpr int nearlyTopmost = 32765;
    edges->AddComponent<Canvas>()->SetSortingOrder(nearlyTopmost);
    edges->AddComponent<NoUIScreenOverlayHidden>();
    left = AddStrip(edges, "Left", 0);
    right = AddStrip(edges, "Right", 1);
}

Ref<RectTransform> EdgeSlideDetector::AddStrip(const Ref<SceneObject>& edges, const char* name, float side) {
    Ref<SceneObject> object = SceneObject::CreateRect(name, edges->GetTransform());
    object->AddComponent<TouchArea>();
    Ref<EdgeStrip> strip = object->AddComponent<EdgeStrip>();
    strip->parent = this;
    strip->kind = side == 0 ? LeftToRight : RightToLeft;
    RectTransform& rect = strip->GetSceneObject()->GetComponent<TouchArea>().GetRect();
    rect.SetPivot({side, 0.5f});
    rect.SetAnchorMin({side, 0});
    rect.SetAnchorMax({side, 1});
    rect.SetAnchoredPosition({});
    return &rect;
}

void EdgeSlideDetector::OnUpdate() {
    // Without a scaler, a unit of the canvas is a pixel.
    constexpr float centimetres = 0.2f, mostOfScreen = 0.05f;
    float width = std::floor(std::min(ScreenResolutionManager::CMToScreen(centimetres),
                                      float(ScreenResolutionManager::RawSize().width) * mostOfScreen));
    for (const Ref<RectTransform>& strip : {left, right})
        if (strip->SizeDelta() != Vector2{width, 0}) strip->SetSizeDelta({width, 0});

    if (!current || state == State::Swipe) return;
    bool isDetected = state == State::Detected;
    if (prevRate > 0 && prevRate < 1) current->OnSliding(kind, kind2, prevRate);
    constexpr float perSecond = 3;
    prevRate += Time::UnscaledDelta() * (isDetected ? perSecond : -perSecond);
    if (prevRate > 0 && prevRate < 1) return;
    Ref<IEdgeSlideDetectable> handler = std::exchange(current, nullptr);
    state = State::None;
    if (isDetected)
        handler->OnEndSliding(kind, kind2);
    else
        handler->OnCancelSliding(kind, kind2);
}

void EdgeSlideDetector::Begin(Kind from, Vector2 position) {
    if (current) return Slide(from, position);
    Size2D screen = ScreenResolutionManager::RawSize();
    float height = position.y / float(screen.height);
    kind = from;
    kind2 = height > 0.65f ? Top : height < 0.35f ? Bottom : Middle;
    for (const auto& token : table.OrderByPriorityDescendingEnabledTokens()) {
        const Params& params = token->Params();
        if (!(params.acceptkind & kind) || !(params.acceptkind2 & kind2)) continue;
        current = params.handler;
        break;
    }
    if (!current) return;
    state = State::Swipe;
    current->OnBeginSliding(kind, kind2);
    prevRate = RateOf(position);
    Slide(from, position);
}

float EdgeSlideDetector::RateOf(Vector2 position) const {
    // A pointer may leave the window.
    float rate = Clamp01(position.x / float(ScreenResolutionManager::RawSize().width));
    return kind == LeftToRight ? rate : 1 - rate;
}

void EdgeSlideDetector::Slide(Kind from, Vector2 position) {
    if (state != State::Swipe || !current) return;
    if (from != kind) return Cancel();
    float rate = RateOf(position);
    velRate = rate - std::exchange(prevRate, rate);
    lastSlide = Time::UnscaledNow();
    current->OnSliding(kind, kind2, rate);
    if (rate > 0.5f) Execute();
}

void EdgeSlideDetector::Release(Kind from) {
    constexpr float quick = 0.3f;  // Screens a second.
    constexpr double rest = 0.1;
    float seconds = Time::UnscaledDelta();
    bool isMoving = Time::UnscaledNow() - lastSlide < rest;
    bool isQuick = isMoving && from == kind && seconds > 0 && velRate / seconds > quick;
    End(isQuick ? State::Detected : State::Cancel);
}

void EdgeSlideDetector::End(State how) {
    if (state != State::Swipe || !current) return;
    state = how;
    if (how == State::Detected) current->OnSubmitSliding(kind, kind2);
}

const Ref<BackGestureDetector>& BackGestureDetector::Instance() {
    return SingletonUtil::Require<BackGestureDetector>();
}

void BackGestureDetector::OnCreate() {
    using Detector = EdgeSlideDetector;
    auto listen = [this](const Ref<IEdgeSlideDetectable>& handler, double priority, bool enable) {
        return Detector::Instance()
            ->Register(Detector::LeftToRight, Detector::AnyHeight, handler, priority, enable)
            ->BindTo(GetSceneObject());
    };
    listen(this, 0, true);
    stop = listen(nullptr, 1, false);
}

void BackGestureDetector::OnBeginSliding(Kind, Kind2) {
    Ref<ChangeSceneAction> action = BackButtonManager::Instance()->GetNextBackTransition();
    canvas = action ? SceneTransitionManager::Instance()->Execute(*action, true) : nullptr;
    if (canvas) canvas->Pause();
}

void BackGestureDetector::OnSliding(Kind, Kind2, float rate) {
    if (canvas && !canvas->IsEndedFadeout()) canvas->SetFadeoutRate(rate);
}

void BackGestureDetector::OnSubmitSliding(Kind, Kind2) {
    // With a canvas, the button only sounds: the change is on its way.
    BackButtonManager::Instance()->Exectute(bool(canvas));
    if (!canvas) return;
    canvas->Resume();
    AsyncForget(this, [this] { return LetEnd(canvas); });
}

void BackGestureDetector::OnCancelSliding(Kind, Kind2) {
    if (!canvas) return;
    canvas->Cancel();
    AsyncForget(this, [this] { return LetEnd(std::exchange(canvas, nullptr)); });
}

Task<> BackGestureDetector::LetEnd(Ref<TransitionCanvas> transition) {
    stop->SetEnabled();
    co_await WaitWhile([transition] { return transition && transition->IsTransitionNow(); });
    stop->SetEnabled(false);
}

}  // namespace Zelk

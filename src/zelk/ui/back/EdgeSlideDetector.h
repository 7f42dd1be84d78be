#pragma once

#include "engine/base/Task.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

class IEdgeSlideDetectable;
class TransitionCanvas;

/// Recognises slides that begin at the left or right edge of the screen: one counts when the finger passes
/// the middle, or leaves the screen in a quick movement. Thin strips along the edges catch them; a tap there,
/// which may wobble, goes on to what lies below.
class EdgeSlideDetector final : public Component {
public:
    static const Type<EdgeSlideDetector> type;
    static const Ref<EdgeSlideDetector>& Instance();

    /// Where a slide begins: from which edge, and how high. Both may be combined.
    enum Kind { LeftToRight = 1, RightToLeft = 2, AnyEdge = 3 };
    enum Kind2 { Top = 1, Middle = 2, Bottom = 4, AnyHeight = 7 };

    /// Each slide goes to the first that accepts it, by priority. Without a handler it goes nowhere.
    std::shared_ptr<IControlToken> Register(int acceptkind, int acceptkind2,
                                            const Ref<IEdgeSlideDetectable>& handler, double priority = 0,
                                            bool enable = false);
    // For handlers that know better: the slide counts from now on, or never will.
    void Execute() { End(State::Detected); }
    void Cancel() { End(State::Cancel); }

private:
    friend class EdgeStrip;
    enum class State { None, Swipe, Detected, Cancel };
    struct Params {
        double priority = 0;
        int acceptkind = 0;
        int acceptkind2 = 0;
        Ref<IEdgeSlideDetectable> handler;
        bool operator==(const Params&) const = default;
    };

    void OnCreate() override;
    void OnUpdate() override;
    Ref<RectTransform> AddStrip(const Ref<SceneObject>& edges, const char* name, float side);
    void Begin(Kind from, Vector2 position);
    void Slide(Kind from, Vector2 position);
    void Release(Kind from);
    bool IsSliding() const { return current && state == State::Swipe; }
    void End(State how);
    float RateOf(Vector2 position) const;

    ControlTokenTable<Params> table{[](const Params& params) { return params.priority; }};
    State state = State::None;
    Kind kind = LeftToRight;
    Kind2 kind2 = Middle;
    Ref<IEdgeSlideDetectable> current;  // Null between slides.
    float prevRate = 0;
    float velRate = 0;
    double lastSlide = 0;  // When the finger moved last.
    Ref<RectTransform> left, right;
};

/// What hears of slides. The rate goes from 0 at the edge where the slide began to 1 at the other one.
class IEdgeSlideDetectable {
public:
    using Kind = EdgeSlideDetector::Kind;
    using Kind2 = EdgeSlideDetector::Kind2;

    virtual void OnBeginSliding(Kind, Kind2) {}
    virtual void OnSliding(Kind, Kind2, float /*rate*/) {}
    /// It counts. The rate runs on to 1, and OnEndSliding follows.
    virtual void OnSubmitSliding(Kind, Kind2) {}
    virtual void OnEndSliding(Kind, Kind2) {}
    /// It does not count, and the rate has run back to 0.
    virtual void OnCancelSliding(Kind, Kind2) {}

protected:
    ~IEdgeSlideDetectable() = default;
};

/// A slide from the left edge means back. When that leads to another scene, the transition follows the
/// finger.
class BackGestureDetector final : public Component, public IEdgeSlideDetectable {
public:
    static const Type<BackGestureDetector> type;
    static const Ref<BackGestureDetector>& Instance();

private:
    void OnCreate() override;
    void OnBeginSliding(Kind, Kind2) override;
    void OnSliding(Kind, Kind2, float rate) override;
    void OnSubmitSliding(Kind, Kind2) override;
    void OnEndSliding(Kind, Kind2) override { canvas = nullptr; }
    void OnCancelSliding(Kind, Kind2) override;
    /// Until the transition that the finger has left is over, no other slide begins.
    Task<> LetEnd(Ref<TransitionCanvas> transition);

    Ref<TransitionCanvas> canvas;  // Null when the slide moves nothing.
    std::shared_ptr<IControlToken> stop;
};

}  // namespace Zelk

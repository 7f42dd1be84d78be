#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/ui/lists/ScrollDirectionOp.h"

namespace Zelk {

/// Base of the layouts for long lists. Stands on the content of a scroll view, works out the place of every
/// child, and shows only those in view: the others hear of it through their IScrollElement. Children that
/// get another place glide there.
///
/// The content can be seen once its layout has settled, after two or three frames. Its first children are
/// at the top or on the left.
class ScrollContentCore : public LayoutGroup {
public:
    static const Type<ScrollContentCore> type;

    /// How children come into view.
    enum class Anim : unsigned char {
        None,
        Slide,       // Along the way of the list.
        CrossSlide,  // From its side.
        Random
    };
    /// On each child; the layout adds it.
    class Item;

    /// Runs the action now, and again after all late updates of so many frames.
    static Task<> UpdateFrames(int frames, Function<void()> action);
    /// For a list that is just being filled: 1 is at the top, 0 at the bottom.
    static void SetVerticalScrollForce(const Ref<ScrollView>& view, float position);

    bool IsVerticalScroll() const { return scrollAxis == Axis::Vertical; }
    bool IsScrolling() const { return prevScrollVel != 0; }
    float GetContentSize() const { return contentSize; }
    int Count() const { return int(contents.size()); }
    ListPool<Ref<SceneObject>>::Handle VisibleChildren() const;
    /// Where the last of the shown children begins and the first one ends.
    std::pair<float, float> Range2(float size) const;

    /// Shows the content again when it has settled.
    void Relayout();
    /// Hides all children, and begins anew with those that are there in the next frame.
    void RemoveContents();

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

protected:
    ScrollContentCore() = default;
    ScrollDirectionOp Direction() const { return {scrollAxis}; }
    /// Calls PlaceAt for each of the Children, in order, and answers how long all are together.
    virtual float PlaceChildren() = 0;
    /// Keeps what lies there already as it is.
    static void SetTopLeftSize(RectTransform& child, Vector2 size);
    /// From the start of the content, without the padding along the list, but with that across. The
    /// shift moves what is seen, not what counts as its place in the list.
    void PlaceAt(RectTransform& child, float lower, float across, float upper, float shift = 0);

    void OnCreate() override;
    void OnDestroy() override;
    void OnLateUpdate() override;

private:
    struct Entry {
        Ref<Item> item;
        float lower = 0;
        float upper = 0;
        Vector2 position;
        float lowest = 0;  // Where it or any entry after it begins first: tiles may lie above earlier ones.
    };

    void Start();
    void Clear();
    void SetContentSize(float size);
    void Step();
    void UpdateFramerate();
    void UpdateCounter();
    void UpdateScroll();
    void UpdateVisibleChildren();
    void SetVisibleChildren(int first, float offset);
    bool IsInView(int index, float offset) const;
    Vector2 EntryOffset() const;
    float ViewLength() const;

    // Saved.
    Axis scrollAxis = Axis::Vertical;
    Anim anim = Anim::None;

    // This run only.
    std::vector<Entry> contents;
    std::vector<Ref<Item>> visibles;
    std::vector<Ref<Item>> addedContents;       // By the last layout, for the first time.
    std::shared_ptr<ControlToken<float>> move;  // Asks for all frames while something moves.
    Ref<ScrollView> scrollRect;
    double lastTransitionTime = 0;
    int childCount = 0;  // At the last layout.
    float contentSize = 0;
    float viewLength = 0;
    float prevScrollPos = 0;
    float prevScrollVel = 0;
    int updateCounter = 0;
    int willRedraw = 3;
    bool isPositionKnown = false;
    bool isPlacingAll = false;
    bool isShowing = false;  // Those who come and go are being told.
    bool visibleCheck = false;
    bool scrollCheck = false;
};

/// One list: a column or a row.
class ScrollListLayoutGroup final : public ScrollContentCore {
public:
    static const Type<ScrollListLayoutGroup> type;

    float Spacing() const { return spacing; }
    void SetSpacing(float newSpacing);

private:
    float PlaceChildren() override;

    // Saved.
    bool expand = false;  // Children are as wide as the list.
    float spacing = 0;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::ScrollContentCore::Anim>
    Engine::enumerationNames<Zelk::ScrollContentCore::Anim>{
        {{"None", Zelk::ScrollContentCore::Anim::None},
         {"Slide", Zelk::ScrollContentCore::Anim::Slide},
         {"CrossSlide", Zelk::ScrollContentCore::Anim::CrossSlide},
         {"Random", Zelk::ScrollContentCore::Anim::Random}}};

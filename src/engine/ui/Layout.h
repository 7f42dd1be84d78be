#pragma once

#include <vector>

#include "engine/base/Object.h"
#include "engine/scene/Fwd.h"
#include "engine/ui/Fwd.h"

namespace Engine {

enum class Axis : unsigned char { Horizontal, Vertical };

/// How large something wants to be, in units; negative says nothing about it.
struct SizeWish {
    float minimum = -1;
    float preferred = -1;
    /// Share of what is left over.
    float flexible = -1;
};

/// A component that knows how large it wants to be: texts, pictures, groups.
class LayoutItem {
public:
    /// Called before all wishes are asked for, children before their parents: for what takes effort to find
    /// out.
    virtual void Measure(Axis /*axis*/) {}
    virtual SizeWish Wish(Axis axis) const = 0;
    /// Of several items on one object, the one with the highest priority that has a wish decides; of equal
    /// ones, the larger wish.
    virtual int LayoutPriority() const { return 0; }

protected:
    ~LayoutItem() = default;
};

/// A component that gives rectangles their place or size.
class LayoutController {
public:
    /// Called when all objects below have been measured, parents before their children; first horizontally.
    virtual void Arrange(Axis axis) = 0;
    /// True when it arranges its children, false when it only changes its own rectangle. The latter come
    /// first.
    virtual bool ArrangesChildren() const { return true; }

protected:
    ~LayoutController() = default;
};

/// Works out the layout of what was marked, once a frame, before canvases are drawn. A mark that is set
/// meanwhile waits for the next frame, so nothing goes round in circles.
class Layout {
public:
    /// The object's wishes have changed, or its children. Cheap; may be repeated.
    static void Mark(const Ref<Transform>& rect);
    /// One of its children has gone, which counts only where they are arranged.
    static void MarkWithoutChild(const Ref<Transform>& rect);
    static bool IsAnyMarked();
    /// To be called when there is no canvas any more.
    static void ForgetMarks();
    /// The whole tree below, now.
    static void Rebuild(const Ref<Transform>& rect);
    /// Everything that is marked, now.
    static void RebuildMarked();

    /// The combined wish of the object's components. Nothing below 0.
    static SizeWish WishOf(const SceneObject& object, Axis axis);
};

}  // namespace Engine

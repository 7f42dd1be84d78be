#pragma once

#include "engine/base/Tween.h"
#include "engine/base/Type.h"
#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// How a piece of UI comes and goes. One object may move many pieces, each of which may be destroyed on the
/// way.
class IUIAnimType {
public:
    static const Type<IUIAnimType> type;
    virtual ~IUIAnimType() = default;

    using Target = Ref<RectTransform>;
    /// Before it comes: hidden, where its way begins.
    virtual void PreIn(const Target& target) const = 0;
    /// Null when it is simply there.
    virtual Tween In(const Target& target, float seconds, Ease ease) const = 0;
    /// After it has gone: as it was before, for the next time.
    virtual void PostOut(const Target& target) const = 0;
    virtual Tween Out(const Target& target, float seconds, Ease ease) const = 0;
};

class NoneUIAnim final : public IUIAnimType {
public:
    static const Type<NoneUIAnim> type;
    void PreIn(const Target& target) const override;
    Tween In(const Target&, float, Ease) const override { return {}; }
    void PostOut(const Target& target) const override { PreIn(target); }
    Tween Out(const Target&, float, Ease) const override { return {}; }
};

class FadeUIAnim final : public IUIAnimType {
public:
    static const Type<FadeUIAnim> type;
    void PreIn(const Target& target) const override;
    Tween In(const Target& target, float seconds, Ease ease) const override;
    void PostOut(const Target& target) const override;
    Tween Out(const Target& target, float seconds, Ease ease) const override;
};

/// Base of those that fade and move.
class MovingUIAnim : public IUIAnimType {
public:
    static const Type<MovingUIAnim> type;
    void PreIn(const Target& target) const override;
    Tween In(const Target& target, float seconds, Ease ease) const override;
    void PostOut(const Target& target) const override;
    Tween Out(const Target& target, float seconds, Ease ease) const override;

    Vector3 paramValue;  // Saved.

protected:
    explicit MovingUIAnim(Vector3 paramValue) : paramValue(paramValue) {}

private:
    virtual void Place(const Target& target, bool isAway) const = 0;
    virtual Tween Move(const Target& target, bool isAway, float seconds) const = 0;
};

/// Angles in degrees.
class RotateUIAnim final : public MovingUIAnim {
public:
    static const Type<RotateUIAnim> type;
    RotateUIAnim() : MovingUIAnim({0, 0, 180}) {}

private:
    void Place(const Target& target, bool isAway) const override;
    Tween Move(const Target& target, bool isAway, float seconds) const override;
};

/// From a smaller or larger size.
class ZoomUIAnim final : public MovingUIAnim {
public:
    static const Type<ZoomUIAnim> type;
    explicit ZoomUIAnim(float scale = 0) : MovingUIAnim({scale, scale, scale}) {}

private:
    void Place(const Target& target, bool isAway) const override;
    Tween Move(const Target& target, bool isAway, float seconds) const override;
};

/// From some way off. Comes to rest where it stood before its first slide.
class SlideUIAnim : public MovingUIAnim {
public:
    static const Type<SlideUIAnim> type;
    SlideUIAnim() : SlideUIAnim(200, 0, 0) {}
    SlideUIAnim(float x, float y, float z) : MovingUIAnim({x, y, z}) {}

private:
    virtual Vector2 OffsetOf(const Target& target) const;
    void Place(const Target& target, bool isAway) const override;
    Tween Move(const Target& target, bool isAway, float seconds) const override;
};

/// From the side to which it is anchored. What is anchored to the middle does not move.
class AnchorSlideUIAnim final : public SlideUIAnim {
public:
    static const Type<AnchorSlideUIAnim> type;

private:
    Vector2 OffsetOf(const Target& target) const override;
};

}  // namespace Zelk

#pragma once

#include <vector>

#include "engine/base/Tween.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// A part of the plane z = 0 that a FitCamera can go to, around its object.
class FitCameraTarget final : public Component {
public:
    static const Type<FitCameraTarget> type;

    Rect Range() const;

    // Saved.
    float width = 32;
    float height = 32;

private:
    void DrawGizmos();
};

/// Has the camera on its object show a rectangle of the plane z = 0, around itself, on screens of any shape.
class FitCamera final : public Component {
public:
    static const Type<FitCamera> type;

    const Rect& Range() const { return rect; }
    /// A square, at once.
    void SetWH(float size);
    /// Glides there in real time; at once with 0 seconds.
    void MoveToTarget(const Ref<FitCameraTarget>& target, float seconds);
    void MoveToTarget(Vector3 position, float newWidth, float newHeight, float seconds);
    /// Remembers what is shown, for Pop to go back to.
    void Push();
    void Pop(float seconds);

    /// Half the height of what has to be seen, in metres.
    float AdjustedSize() const;
    void SetSize(float size);
    float GetAspect() const;

    // Saved.
    /// The picture lies inside the rectangle, rather than around it.
    bool inner = false;
    float width = 32;
    float height = 32;

private:
    struct Area {
        Vector3 pos;
        float width;
        float height;
    };
    void OnCreate() override;
    void OnLateUpdate() override;
    void DrawGizmos();
    Ref<Camera> Cam() const;

    // This run only.
    Rect rect;
    std::vector<Area> stack;
    Tween move;
};

}  // namespace Zelk

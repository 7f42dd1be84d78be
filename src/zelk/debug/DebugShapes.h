#pragma once

#include "engine/scene/Component.h"
#include "zelk/debug/GizmosDraw.h"

namespace Zelk {

// Components that show, over the picture, where something is. Put one beside what you are looking for; the
// scene "Shapes" has them all.

/// Base of those: draws as long as it is enabled.
class DebugShape : public Component {
public:
    static const Type<DebugShape> type;

protected:
    virtual void Draw() = 0;
    GizmosDraw debugDraw{Color::Hex(0xFF0000)};

private:
    void OnLateUpdate() final { Draw(); }
};

/// The box around the colliders of its object, which nobody would see.
class DebugInvisibleWall final : public DebugShape {
public:
    static const Type<DebugInvisibleWall> type;

private:
    void Draw() override;
};

/// Three grids of one metre through the place of its parent, each in the colour of the axis that it faces:
/// red for x, green for y, blue for z.
class DebugParentCoordinate final : public DebugShape {
public:
    static const Type<DebugParentCoordinate> type;

private:
    void Draw() override;

    float size = 5;  // Saved. In metres, to each side.
    GizmosDraw debugDrawX{Color::Hex(0xFF0000)};
    GizmosDraw debugDrawY{Color::Hex(0x00FF00)};
    GizmosDraw debugDrawZ{Color::Hex(0x0000FF)};
};

/// The rectangle of its parent, where that has one.
class DebugParentRect final : public DebugShape {
public:
    static const Type<DebugParentRect> type;

private:
    void Draw() override;
};

/// A post with an arrow that points forward.
class DebugPosition final : public DebugShape {
public:
    static const Type<DebugPosition> type;

private:
    void Draw() override;
};

// These turn with their object.

class DebugWireArrow final : public DebugShape {
public:
    static const Type<DebugWireArrow> type;

private:
    void Draw() override;

    Vector3 direction = Vector3::Forward();  // Saved.
};

class DebugWireCone final : public DebugShape {
public:
    static const Type<DebugWireCone> type;

private:
    void Draw() override;

    // Saved.
    Vector3 direction = Vector3::Up();
    float angle = 15;
};

/// It has the scale of its object, too.
class DebugWireCube final : public DebugShape {
public:
    static const Type<DebugWireCube> type;

private:
    void Draw() override;

    Vector3 size = Vector3::One();  // Saved.
};

/// What the components of all running scenes have to show of themselves: rails, cars, the limits of cameras
/// and whatever else has a method with the mark OnDrawGizmos.
class DebugGizmos final : public DebugShape {
public:
    static const Type<DebugGizmos> type;

private:
    void Draw() override;
};

/// Lines from everything below its object to what it hangs on.
class HierarchyLine final : public Component {
public:
    static const Type<HierarchyLine> type;

private:
    void OnStart() override { AddLines(*GetTransform()); }
    static void AddLines(const Transform& parent);
};

/// One of those: from its object to the parent.
class HierarchyLineParts final : public Component {
public:
    static const Type<HierarchyLineParts> type;

private:
    void OnStart() override;
    void OnUpdate() override;
};

}  // namespace Zelk

#include "zelk/debug/DebugDrawExt.h"

#include "engine/math/Quaternion.h"

namespace Zelk::DebugDrawExt {
namespace {

/// Two directions at right angles to an axis and to each other.
struct Frame {
    explicit Frame(Vector3 axis) {
        Quaternion turn = Quaternion::FromTo(Vector3::Up(), Normalized(axis));
        right = turn * Vector3::Right();
        forward = turn * Vector3::Forward();
    }
    Vector3 right;
    Vector3 forward;
};

/// A quarter of a circle.
void DrawArc(IDebugDrawable& self, Vector3 center, Vector3 from, Vector3 to) {
    constexpr int steps = 25;
    Vector3 last = center + from;
    for (int i = 1; i <= steps; i++) {
        float angle = pi / 2 * float(i) / steps;
        Vector3 next = center + from * std::cos(angle) + to * std::sin(angle);
        self.DrawLine(last, next);
        last = next;
    }
}

}  // namespace

void DrawWireBounds(IDebugDrawable& self, const Bounds& bounds) {
    DrawWireCube(self, bounds.center, bounds.Size());
}

void DrawWireCube(IDebugDrawable& self, Vector3 center, Vector3 size) {
    auto corner = [&](int number) {
        constexpr Vector2 around[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
        Vector2 side = around[number % 4];
        return center + size * Vector3{side.x, number < 4 ? -1.f : 1.f, side.y} / 2;
    };
    for (int i = 0; i < 4; i++) {
        self.DrawLine(corner(i), corner((i + 1) % 4));
        self.DrawLine(corner(4 + i), corner(4 + (i + 1) % 4));
        self.DrawLine(corner(i), corner(4 + i));
    }
}

void DrawWireCircle(IDebugDrawable& self, Vector3 position, Vector3 up, float radius) {
    Frame frame(AreClose(up, {}) ? Vector3::Up() : up);
    Vector3 last = position + frame.right * radius;
    for (int degrees = 0; degrees <= 360; degrees += 4) {
        float angle = Radians(float(degrees));
        Vector3 next = position + (frame.right * std::cos(angle) + frame.forward * std::sin(angle)) * radius;
        self.DrawLine(last, next);
        last = next;
    }
}

void DrawWireCircle(IDebugDrawable& self, Vector3 position, float radius) {
    DrawWireCircle(self, position, Vector3::Up(), radius);
}

void DrawWirePlane(IDebugDrawable& self, Vector3 position, Vector3 forword, Vector3 cross, Vector2 size) {
    constexpr int cells = 16;
    Vector3 up = Normalized(Cross(forword, cross)), right = Normalized(Cross(forword, up));
    auto place = [&](float x, float y) { return position + right * (x * size.x) + up * (y * size.y); };
    for (int i = 0; i <= cells; i++) {
        float share = float(i) / cells - 0.5f;
        self.DrawLine(place(-0.5f, share), place(0.5f, share));
        self.DrawLine(place(share, -0.5f), place(share, 0.5f));
    }
}

void DrawWirePlane(IDebugDrawable& self, Vector3 position, Vector2 size) {
    DrawWirePlane(self, position, Vector3::Up(), Vector3::Right(), size);
}

void DrawWireCylinder(IDebugDrawable& self, Vector3 start, Vector3 end, float radius) {
    Vector3 axis = end - start;
    for (Vector3 place : {start, end, (start + end) / 2}) DrawWireCircle(self, place, axis, radius);
    Frame frame(axis);
    for (Vector3 side : {frame.right * radius, frame.forward * radius}) {
        self.DrawLine(start + side, end + side);
        self.DrawLine(start - side, end - side);
        self.DrawLine(start - side, start + side);
        self.DrawLine(end - side, end + side);
    }
    self.DrawLine(start, end);
}

void DrawWireCone(IDebugDrawable& self, Vector3 position, Vector3 direction, float angle) {
    // At 90 degrees it would be endlessly wide.
    float radius = Length(direction) * std::tan(Radians(std::min(angle, 89.f)));
    Frame frame(direction);
    for (Vector3 side : {frame.right, -frame.right, frame.forward, -frame.forward})
        self.DrawRay(position, direction + side * radius);
    DrawWireCircle(self, position + direction, direction, radius);
    DrawWireCircle(self, position + direction / 2, direction, radius / 2);
}

void DrawWireCone(IDebugDrawable& self, Vector3 position, float angle) {
    DrawWireCone(self, position, Vector3::Up(), angle);
}

void DrawWireArrow(IDebugDrawable& self, Vector3 position, Vector3 direction) {
    self.DrawRay(position, direction);
    DrawWireCone(self, position + direction, direction * -0.333f, 15);
}

void DrawWireCapsule(IDebugDrawable& self, Vector3 start, Vector3 end, float radius) {
    Vector3 middle = (start + end) / 2, up = Normalized(end - start);
    float side = std::max(0.f, Distance(start, end) / 2 - radius);
    Vector3 low = middle - up * side, high = middle + up * side;
    DrawWireCircle(self, low, up, radius);
    DrawWireCircle(self, high, up, radius);
    Frame frame(up);
    for (Vector3 around : {frame.right, -frame.right, frame.forward, -frame.forward}) {
        self.DrawLine(low + around * radius, high + around * radius);
        DrawArc(self, low, around * radius, -up * radius);
        DrawArc(self, high, around * radius, up * radius);
    }
}

void DrawWireCapsule(IDebugDrawable& self, Vector3 start, Vector3 end, Color /*color*/, float radius) {
    DrawWireCapsule(self, start, end, radius);
}

void DrawRect(IDebugDrawable& self, const Rect& rect) {
    Vector2 min = rect.Min(), max = rect.Max();
    const Vector3 corners[] = {{min.x, min.y, 0}, {max.x, min.y, 0}, {max.x, max.y, 0}, {min.x, max.y, 0}};
    for (std::size_t i = 0; i < 4; i++) self.DrawLine(corners[i], corners[(i + 1) % 4]);
}

}  // namespace Zelk::DebugDrawExt

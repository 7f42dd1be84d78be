// The heavier half of the vector types, over GLM.
#define GLM_ENABLE_EXPERIMENTAL
#include <glm/glm.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/gtx/norm.hpp>

#include <bit>
#include <charconv>

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/math/Shapes.h"

namespace Engine {
namespace {

glm::vec3 Glm(Vector3 v) { return {v.x, v.y, v.z}; }
// GLM's constructor takes w first, whereas ours is stored last.
glm::quat Glm(Quaternion q) { return {q.w, q.x, q.y, q.z}; }
// Copies the bits as they are, which works because both types hold sixteen floats column by
// column.
glm::mat4 Glm(const Matrix4x4& m) { return std::bit_cast<glm::mat4>(m); }
Quaternion Own(const glm::quat& q) { return {q.x, q.y, q.z, q.w}; }
Matrix4x4 Own(const glm::mat4& m) { return std::bit_cast<Matrix4x4>(m); }

// fmod keeps the sign of its input, so -90 degrees stays negative there and becomes 270 here.
float PositiveDegrees(float radians) {
    float degrees = std::fmod(Degrees(radians), 360.f);
    return degrees < 0 ? degrees + 360 : degrees;
}

}  // namespace

// A quaternion holds half the angle: 90 degrees about up gives (0, 0.707, 0, 0.707).
Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    Vector3 unit = Normalized(axis);
    float half = Radians(degrees) / 2;
    float sine = std::sin(half);
    return {unit.x * sine, unit.y * sine, unit.z * sine, std::cos(half)};
}

// The rightmost factor acts first: roll about z, then pitch about x, then yaw about y. ToEuler
// undoes exactly this order.
Quaternion Quaternion::Euler(Vector3 degrees) {
    return AngleAxis(degrees.y, Vector3::Up()) * AngleAxis(degrees.x, Vector3::Right()) *
           AngleAxis(degrees.z, Vector3::Forward());
}

// No forward gives the identity. When up runs along forward, their cross product vanishes and the
// shortest turn is used instead. Otherwise y is worked out again from z and x, so up need not be
// perpendicular.
Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    Vector3 z = Normalized(forward);
    if (z == Vector3()) return {};
    Vector3 x = Normalized(Cross(up, z));
    if (x == Vector3()) return FromTo(Vector3::Forward(), z);
    Vector3 y = Cross(z, x);
    return Own(glm::quat_cast(glm::mat3(Glm(x), Glm(y), Glm(z))));
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to) {
    Vector3 a = Normalized(from);
    Vector3 b = Normalized(to);
    float cosine = Dot(a, b);
    // For opposite directions both the cross product and 1 + cosine go to zero, leaving nothing to
    // normalize. Half a turn about any perpendicular axis will do; the helper axis is chosen so
    // that it isn't parallel to a.
    if (cosine < -0.99999f) {
        Vector3 side = Cross(a, std::abs(a.x) < 0.9f ? Vector3::Right() : Vector3::Up());
        return AngleAxis(180, side);
    }
    Vector3 axis = Cross(a, b);
    // The sine on the axis and 1 + cosine as w are in the ratio of the half angle's sine and
    // cosine, so normalizing halves the angle.
    return Normalized(Quaternion{axis.x, axis.y, axis.z, 1 + cosine});
}

Vector3 Quaternion::ToEuler() const {
    // The third column of the matrix is where forward goes: sin(pitch) = -forward.y.
    Vector3 forward = *this * Vector3::Forward();
    // Rounding can carry the value just past 1, where asin would give NaN.
    float pitch = std::asin(std::fmin(std::fmax(-forward.y, -1.f), 1.f));
    if (std::abs(forward.y) > 0.99999f) {  // Straight down or up: all of the turn is yaw.
        Vector3 right = *this * Vector3::Right();
        return {PositiveDegrees(pitch), PositiveDegrees(std::atan2(-right.z, right.x)), 0};
    }
    Vector3 up = *this * Vector3::Up();
    Vector3 right = *this * Vector3::Right();
    // Both right.y and up.y carry the cosine of the pitch as a factor, which cancels in atan2 and
    // leaves the roll. A pitch of -30 comes out as 330.
    return {PositiveDegrees(pitch), PositiveDegrees(std::atan2(forward.x, forward.z)),
            PositiveDegrees(std::atan2(right.y, up.y))};
}

Quaternion Quaternion::Inverse() const { return Own(glm::inverse(Glm(*this))); }

Quaternion operator*(Quaternion a, Quaternion b) { return Own(Glm(a) * Glm(b)); }

// Rotates without building a matrix; right only for quaternions of length 1.
Vector3 operator*(Quaternion rotation, Vector3 point) {
    Vector3 axis{rotation.x, rotation.y, rotation.z};
    Vector3 side = Cross(axis, point) * 2;
    return point + side * rotation.w + Cross(axis, side);
}

Quaternion Normalized(Quaternion rotation) { return Own(glm::normalize(Glm(rotation))); }
float Dot(Quaternion a, Quaternion b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

float Angle(Quaternion a, Quaternion b) {
    // A quaternion and its negative are the same rotation, hence the absolute value. The limit
    // keeps rounding from sending acos out of range.
    float cosine = std::fmin(std::abs(Dot(a, b)), 1.f);
    return cosine > 0.999999f ? 0 : Degrees(2 * std::acos(cosine));
}

Quaternion Slerp(Quaternion a, Quaternion b, float t) { return Own(glm::slerp(Glm(a), Glm(b), Clamp01(t))); }

Quaternion RotateTowards(Quaternion a, Quaternion b, float degrees) {
    float angle = Angle(a, b);
    // Angle answers 0 below about 0.16 degrees, so this avoids the division and lands exactly on
    // b. Slerp clamps its share: 30 of 90 degrees goes a third of the way, 120 stops at b.
    return angle == 0 ? b : Slerp(a, b, degrees / angle);
}

Matrix4x4 Matrix4x4::Translate(Vector3 offset) {
    Matrix4x4 result;
    result.columns[3] = {offset.x, offset.y, offset.z, 1};
    return result;
}

Matrix4x4 Matrix4x4::Scale(Vector3 scale) { return Compose({}, {}, scale); }

// Scales first, then rotates, then moves; each column is a rotated axis times its scale. The
// quaternion must have length 1. For 90 degrees about up, yy and wy are 1, so the third column is
// (1, 0, 0): forward goes to the right.
Matrix4x4 Matrix4x4::Compose(Vector3 position, Quaternion q, Vector3 scale) {
    float x2 = q.x + q.x, y2 = q.y + q.y, z2 = q.z + q.z;
    float xx = q.x * x2, xy = q.x * y2, xz = q.x * z2, yy = q.y * y2, yz = q.y * z2, zz = q.z * z2;
    float wx = q.w * x2, wy = q.w * y2, wz = q.w * z2;
    Matrix4x4 result;
    result.columns[0] = Vector4{1 - yy - zz, xy + wz, xz - wy, 0} * scale.x;
    result.columns[1] = Vector4{xy - wz, 1 - xx - zz, yz + wx, 0} * scale.y;
    result.columns[2] = Vector4{xz + wy, yz - wx, 1 - xx - yy, 0} * scale.z;
    result.columns[3] = {position.x, position.y, position.z, 1};
    return result;
}

Matrix4x4 Matrix4x4::LookAt(Vector3 eye, Vector3 target, Vector3 up) {
    return Own(glm::lookAtLH(Glm(eye), Glm(target), Glm(up)));
}

Matrix4x4 Matrix4x4::Perspective(float fieldOfView, float aspect, float near, float far) {
    return Own(glm::perspectiveLH_NO(Radians(fieldOfView), aspect, near, far));
}

Matrix4x4 Matrix4x4::Orthographic(float left, float right, float bottom, float top, float near, float far) {
    return Own(glm::orthoLH_NO(left, right, bottom, top, near, far));
}

Matrix4x4 Matrix4x4::Inverse() const { return Own(glm::inverse(Glm(*this))); }
Matrix4x4 Matrix4x4::Transposed() const { return Own(glm::transpose(Glm(*this))); }

Vector3 Matrix4x4::Point(Vector3 p) const {
    return (columns[0] * p.x + columns[1] * p.y + columns[2] * p.z + columns[3]).Xyz();
}

Vector3 Matrix4x4::Direction(Vector3 d) const {
    return (columns[0] * d.x + columns[1] * d.y + columns[2] * d.z).Xyz();
}

Vector3 Matrix4x4::ProjectedPoint(Vector3 p) const {
    Vector4 result = *this * Vector4{p.x, p.y, p.z, 1};
    return result.Xyz() / result.w;
}

Vector3 Matrix4x4::LossyScale() const {
    Vector3 x = columns[0].Xyz(), y = columns[1].Xyz(), z = columns[2].Xyz();
    // Lengths lose the sign, so a mirrored matrix shows only in the handedness of its axes. A
    // scale of (1, -1, 1) therefore comes back as (-1, 1, 1).
    float mirror = Dot(Cross(x, y), z) < 0 ? -1.f : 1.f;
    return {Length(x) * mirror, Length(y), Length(z)};
}

Quaternion Matrix4x4::Rotation() const {
    return Quaternion::LookRotation(columns[2].Xyz(), columns[1].Xyz());
}

// The centre moves like any point, and the extents go through the absolute values of the axes,
// which spares trying eight corners. A box with extents of 1, turned 45 degrees about y, gets
// 0.707 + 0.707 = 1.414 in x and z.
Bounds Matrix4x4::Box(const Bounds& box) const {
    Bounds result{Point(box.center), {}};
    for (int axis = 0; axis < 3; axis++)
        for (int side = 0; side < 3; side++)
            result.extents[axis] += std::abs(columns[side].Xyz()[axis]) * box.extents[side];
    return result;
}

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) {
    Matrix4x4 result;
    for (int column = 0; column < 4; column++) result.columns[column] = a * b.columns[column];
    return result;
}

Vector4 operator*(const Matrix4x4& m, Vector4 v) {
    return m.columns[0] * v.x + m.columns[1] * v.y + m.columns[2] * v.z + m.columns[3] * v.w;
}

Color32::Color32(Color color) {
    auto byte = [](float value) { return std::uint8_t(std::nearbyint(Clamp01(value) * 255)); };
    *this = {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

bool ParseColor(std::string_view text, Color& color) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
    const char* last = text.data() + text.size();
    std::uint32_t bits = 0;
    // Parsing stops at the first character that is no hex digit, so "#12G456" is refused before
    // the colour is touched.
    if (std::from_chars(text.data() + 1, last, bits, 16).ptr != last) return false;
    // Alpha sits in the lowest byte: "#FF000080" gives red with 128 / 255.
    color = text.size() == 7 ? Color::Hex(bits) : Color::Hex(bits >> 8).WithAlpha(float(bits & 255) / 255);
    return true;
}

Color ToLinear(Color encoded) {
    // The straight piece near black also takes negative values, which pow could not. An encoded
    // 0.5 is about 0.214 of the light.
    auto channel = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
    return {channel(encoded.r), channel(encoded.g), channel(encoded.b), encoded.a};
}

Color ToEncoded(Color linear) {
    auto channel = [](float v) {
        return v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1 / 2.4f) - 0.055f;
    };
    return {channel(linear.r), channel(linear.g), channel(linear.b), linear.a};
}

void Bounds::Encapsulate(Vector3 point) { Encapsulate(Bounds{point, {}}); }

// A box without size still counts as a point, so its centre stays inside the result.
void Bounds::Encapsulate(const Bounds& other) {
    Vector3 min = Min(), max = Max(), otherMin = other.Min(), otherMax = other.Max();
    for (int axis = 0; axis < 3; axis++) {
        min[axis] = std::fmin(min[axis], otherMin[axis]);
        max[axis] = std::fmax(max[axis], otherMax[axis]);
    }
    *this = FromCorners(min, max);
}

bool Bounds::Contains(Vector3 point) const { return SquaredDistance(point) == 0; }

float Bounds::SquaredDistance(Vector3 point) const {
    float sum = 0;
    for (int axis = 0; axis < 3; axis++) {
        // Negative within the box on this axis, which then adds nothing. With extents of 1, a
        // point (4, 5, 0) from the centre is 3 and 4 outside: 25 in all.
        float outside = std::abs(point[axis] - center[axis]) - extents[axis];
        if (outside > 0) sum += outside * outside;
    }
    return sum;
}

// Hits from either side of the plane. A ray along the plane leaves the distance untouched; one
// that points away, or starts on it, also fails but has written it. The distance counts in lengths
// of the direction: from 10 above, straight down at length 1, it is -10 / -1 = 10.
bool Plane::Raycast(const Ray& ray, float& distanceAlongRay) const {
    float slope = Dot(normal, ray.direction);
    if (std::abs(slope) < 1e-9f) return false;
    distanceAlongRay = -SignedDistance(ray.origin) / slope;
    return distanceAlongRay > 0;
}

}  // namespace Engine

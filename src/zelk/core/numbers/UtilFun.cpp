/*
 * Finds where a line meets a plane, and computes simplex noise. The two share no state. The noise
 * hashes the corners of a triangle grid by arithmetic alone, so it needs no table and no seed.
 */
#include "zelk/core/numbers/UtilFun.h"

namespace Zelk::UtilFun {

bool CollidePlaneWithLine(Vector3 planeNormal, float planeD, Vector3 lineBegin, Vector3 lineEnd,
                          Vector3& ret) {
    Vector3 direction = lineEnd - lineBegin;
    float approach = Dot(planeNormal, direction);
    ret = {};
    if (approach == 0) return false;
    // The factor is not held between 0 and 1, so the point may lie beyond either end: from y = 4
    // to y = 2, the plane y = 0 is met at -4 / -2 = 2.
    ret = lineBegin + direction * ((planeD - Dot(planeNormal, lineBegin)) / approach);
    return true;
}

namespace {

float Mod289(float x) { return x - std::floor(x * 0.0034602077f) * 289; }
// Even for x = 288 + 288 + 1 = 577 the product is 11320163, below 2^24, so a float still holds it
// exactly.
float Permute(float x) { return Mod289((34 * x + 1) * x); }

}  // namespace

// After Ashima Arts and Stefan Gustavson: the corners of the triangle around the point, each with a slope
// that a permutation polynomial picks.
float SNoise(Vector2 v) {
    constexpr float skew = 0.36602542f;    // (sqrt(3) - 1) / 2
    constexpr float unskew = 0.21132487f;  // (3 - sqrt(3)) / 6

    float skewed = (v.x + v.y) * skew;
    Vector2 cell{std::floor(v.x + skewed), std::floor(v.y + skewed)};
    float unskewed = (cell.x + cell.y) * unskew;
    Vector2 first{v.x - cell.x + unskewed, v.y - cell.y + unskewed};
    Vector2 side = first.x > first.y ? Vector2{1, 0} : Vector2{0, 1};
    struct {
        Vector2 fromPoint;
        Vector2 place;
    } corners[] = {{first, {0, 0}},
                   {{first.x + unskew - side.x, first.y + unskew - side.y}, side},
                   {{first.x - 0.57735026f, first.y - 0.57735026f}, {1, 1}}};

    cell = {Mod289(cell.x), Mod289(cell.y)};
    float sum = 0;
    for (const auto& [distance, place] : corners) {
        // Hashes the corner's own grid position, so neighbouring triangles get the same slope at a
        // corner they share.
        float picked = Permute(Permute(cell.y + place.y) + cell.x + place.x);
        float x = 2 * std::fmod(picked * 0.024390243f, 1.f) - 1;  // 41 slopes
        float h = std::abs(x) - 0.5f;
        float a = x - std::floor(x + 0.5f);
        float reach = std::max(0.5f - SquaredLength(distance), 0.f);
        // The fourth power fades a corner out smoothly at squared distance 0.5, which avoids
        // seams. The last factor approximates one over the slope's length.
        float weight = reach * reach * reach * reach * (1.7928429f - 0.85373473f * (a * a + h * h));
        sum += weight * (a * distance.x + h * distance.y);
    }
    return 130 * sum;
}

}  // namespace Zelk::UtilFun

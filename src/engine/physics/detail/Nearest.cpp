#include "engine/physics/detail/Nearest.h"

#include <algorithm>

namespace Engine::Detail {
namespace {

// The search of Gilbert, Johnson and Keerthi. All differences between points of the two cores form one convex
// body, and its point nearest to the origin is wanted. A simplex of one to four of its corners is moved
// toward the origin until no corner lies nearer. In double precision, because it decides between almost equal
// ways.

struct Double3 {
    double x = 0, y = 0, z = 0;
};
Double3 operator-(Double3 a, Double3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
Double3 operator+(Double3 a, Double3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
Double3 operator*(Double3 a, double k) { return {a.x * k, a.y * k, a.z * k}; }
double Dot(Double3 a, Double3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
Double3 Cross(Double3 a, Double3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
Double3 ToDouble(Vector3 v) { return {v.x, v.y, v.z}; }
Vector3 ToFloat(Double3 v) { return {float(v.x), float(v.y), float(v.z)}; }

struct Corner {
    Double3 ofOther;
    Double3 difference;
    double weight = 1;  // Its part in the nearest point.
};

struct Simplex {
    Corner corners[4];
    int count = 0;

    Double3 Nearest() const {
        Double3 sum;
        for (int i = 0; i < count; i++) sum = sum + corners[i].difference * corners[i].weight;
        return sum;
    }
};

Simplex OfPoint(const Corner& a) {
    Simplex simplex{{a}, 1};
    simplex.corners[0].weight = 1;
    return simplex;
}

Simplex OfLine(const Corner& a, const Corner& b) {
    Double3 way = b.difference - a.difference;
    double along = -Dot(a.difference, way), length = Dot(way, way);
    if (along <= 0) return OfPoint(a);
    if (along >= length) return OfPoint(b);
    Simplex simplex{{a, b}, 2};
    simplex.corners[1].weight = along / length;
    simplex.corners[0].weight = 1 - along / length;
    return simplex;
}

Simplex NearerOf(const Simplex& a, const Simplex& b) {
    Double3 ofA = a.Nearest(), ofB = b.Nearest();
    return Dot(ofB, ofB) < Dot(ofA, ofA) ? b : a;
}

Simplex OfTriangle(const Corner& a, const Corner& b, const Corner& c) {
    Double3 normal = Cross(b.difference - a.difference, c.difference - a.difference);
    double square = Dot(normal, normal);
    // How much of the triangle lies opposite each corner, seen from where the origin stands above it.
    double ofA = Dot(Cross(b.difference, c.difference), normal);
    double ofB = Dot(Cross(c.difference, a.difference), normal);
    double ofC = Dot(Cross(a.difference, b.difference), normal);
    if (square > 0 && ofA > 0 && ofB > 0 && ofC > 0) {
        Simplex simplex{{a, b, c}, 3};
        simplex.corners[0].weight = ofA / square;
        simplex.corners[1].weight = ofB / square;
        simplex.corners[2].weight = ofC / square;
        return simplex;
    }
    // Only beyond a side can the nearest point be on it.
    Simplex nearest = OfPoint(a);
    if (ofA <= 0) nearest = NearerOf(nearest, OfLine(b, c));
    if (ofB <= 0) nearest = NearerOf(nearest, OfLine(c, a));
    if (ofC <= 0) nearest = NearerOf(nearest, OfLine(a, b));
    return nearest;
}

/// Empty when the origin is inside. The nearest point is never on the side opposite the newest corner.
Simplex OfTetrahedron(const Corner& newest, const Corner& a, const Corner& b, const Corner& c) {
    Simplex nearest;
    const Corner* sides[3][3] = {{&a, &b, &c}, {&b, &c, &a}, {&c, &a, &b}};
    for (auto [first, second, opposite] : sides) {
        Double3 normal = Cross(first->difference - newest.difference, second->difference - newest.difference);
        double inside = Dot(normal, opposite->difference - newest.difference);
        double origin = -Dot(normal, newest.difference);
        if (inside * origin > 0) continue;
        Simplex side = OfTriangle(newest, *first, *second);
        nearest = nearest.count == 0 ? side : NearerOf(nearest, side);
    }
    return nearest;
}

}  // namespace

Vector3 FarthestCorner(const Solid& solid, Vector3 direction) {
    float along[3];
    for (int i = 0; i < 3; i++) along[i] = Engine::Dot(solid.axes[i], direction);
    if (solid.core == Solid::Core::Triangle) {
        int corner = along[0] > along[1] ? 0 : 1;
        return along[corner] > 0 ? solid.axes[corner] : Vector3();
    }
    Vector3 farthest;
    for (int i = 0; i < 3; i++) farthest += along[i] < 0 ? -solid.axes[i] : solid.axes[i];
    return farthest;
}

bool FindNearest(const Solid& solid, const Solid& other, Vector3& point, Vector3& way) {
    // Near the origin numbers are finer.
    Vector3 center = other.center - solid.center;
    auto cornerToward = [&](Vector3 direction) {
        Corner corner;
        corner.ofOther = ToDouble(center) + ToDouble(FarthestCorner(other, -direction));
        corner.difference = ToDouble(FarthestCorner(solid, direction)) - corner.ofOther;
        return corner;
    };
    Simplex simplex = OfPoint(cornerToward(center));
    for (int i = 0; i < 64; i++) {
        Double3 nearest = simplex.Nearest();
        double square = Dot(nearest, nearest);
        if (square < 1e-14) return false;
        Corner next = cornerToward(-ToFloat(nearest));
        if (square - Dot(nearest, next.difference) <= 1e-7 * square) break;

        const Corner* c = simplex.corners;
        Simplex moved = simplex.count == 1   ? OfLine(next, c[0])
                        : simplex.count == 2 ? OfTriangle(next, c[0], c[1])
                                             : OfTetrahedron(next, c[0], c[1], c[2]);
        if (moved.count == 0) return false;
        Double3 nearer = moved.Nearest();
        if (Dot(nearer, nearer) >= square) break;
        simplex = moved;
    }
    Double3 ofOther;
    for (int i = 0; i < simplex.count; i++)
        ofOther = ofOther + simplex.corners[i].ofOther * simplex.corners[i].weight;
    point = solid.center + ToFloat(ofOther);
    way = ToFloat(simplex.Nearest());
    return true;
}

}  // namespace Engine::Detail

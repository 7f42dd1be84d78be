#pragma once

#include <string_view>

#include "Path.h"
#include "Shape.h"

namespace ModelTool {

/// A line of a cross-section: x to the right, y up, seen along the way.
struct Edge {
    Vector2 from;
    Vector2 to;
    Paint paint;
};

/// A hull along z through growing and shrinking cross-sections: bodies of cars and boats.
struct Hull {
    struct Section {
        float z = 0;
        /// Of the whole profile. Heights are measured from its bottom.
        float width = 1;
        float height = 1;
    };

    /// The right half, from the bottom centre to the top centre.
    std::vector<Vector2> profile;
    std::vector<Section> sections;
    /// One for each line of the profile; and that again for each stretch between two sections. The last one
    /// goes on in both.
    std::vector<std::vector<Paint>> paints;
    Paint rear;
    Paint front;
};

/// The solid shapes that everything is made of, for one level of detail: seen from afar they have no
/// bevels and fewer sides. Also knows the paints.
class Kit {
public:
    Kit(const Paints& paints, bool isFar) : isFar(isFar), paints(paints) {}

    /// A paint that code needs by name. Fails when the list of paints lacks it.
    const Paint& operator[](const std::string& name) const;
    const Paints& GetPaints() const { return paints; }

    /// Stands on the ground. A bevel of one step, whose normals belong to the faces, looks round.
    Shape Box(Vector3 size, float bevel, const Paint& paint) const;
    /// A flat rectangle that faces +z; its lower edge is centred on the origin.
    Shape Panel(float width, float height, const Paint& paint) const;
    /// A pane of the same form. It mirrors a little of the sky, most at its upper left.
    Shape Glass(float width, float height) const;
    /// An outline pushed along z, half of `depth` to either side. It is convex, or begins at its only notch
    /// and runs counterclockwise.
    Shape Prism(std::vector<Vector2> outline, float depth, float bevel, const Paint& paint) const;
    /// Turned on a lathe: radius and height of each ring, from the bottom up. Ends are closed.
    Shape Lathe(const std::vector<Vector2>& rings, int sides, const Paint& paint, float crease = 40) const;
    /// A lumpy ball around the origin: leaves, bushes, rocks, clouds. 20, 80 or 320 triangles.
    Shape Blob(Vector3 radii, int detail, float lumps, float seed, const Paint& paint) const;
    /// A cross-section drawn along part of a path.
    Shape Sweep(const Path& path, const std::vector<Edge>& section, int from, int to) const;
    Shape Sweep(const Path& path, const std::vector<Edge>& section) const;
    Shape Loft(const Hull& hull, float crease = 42) const;

    const bool isFar;

private:
    const Paints& paints;
};

}  // namespace ModelTool

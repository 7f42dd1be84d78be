#include <tbb/parallel_for.h>

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <tuple>

#include "Model.h"
#include "RayTree.h"

namespace ModelTool {
namespace {

constexpr float reach = 3;
constexpr int rayCount = 16;
/// Of the places on a triangle at which the light is measured.
constexpr float spacing = 0.4f;
/// What a hidden place counts, and what it counts that neighbours are alike.
constexpr float faintWeight = 0.02f;
constexpr float hiddenOpenness = 0.5f;
// A triangle is divided where its corners cannot show how the light changes on it.
constexpr float shortestDivided = 1.2f;
constexpr float thinnestDivided = 0.6f;
constexpr float visibleDifference = 0.1f;

/// The same for corners that lie on one another.
using Place = std::tuple<int, int, int>;
Place PlaceOf(Vector3 at) {
    // To two millimetres. Corners on whole millimetres would be rounded either way without the offset.
    auto round = [](float along) { return int(std::lround(along * 500 + 0.3f)); };
    return {round(at.x), round(at.y), round(at.z)};
}

/// The openness that a mixture of three corners should have.
struct Sample {
    std::array<std::uint32_t, 3> corners;
    std::array<float, 3> shares;
    float openness;
    float weight;

    float Mix(const std::vector<float>& of) const {
        return shares[0] * of[corners[0]] + shares[1] * of[corners[1]] + shares[2] * of[corners[2]];
    }
};

/// A triangle and what is measured on it.
struct Face {
    float area = 0;
    /// How far its corners' openness is from the samples, on average.
    float error = 0;
    std::vector<Sample> samples;
};

/// The openness of corners that fits the samples best, in the sense of least squares: conjugate gradients.
/// Leaves in the samples what they differ by.
std::vector<float> Fit(std::vector<Sample>& samples, std::size_t cornerCount) {
    std::vector<float> found(cornerCount), direction(cornerCount), slope(cornerCount);
    std::vector<float> weights(cornerCount, 1e-12f);
    for (const Sample& sample : samples)
        for (std::size_t k = 0; k < 3; k++)
            weights[sample.corners[k]] += sample.weight * sample.shares[k] * sample.shares[k];
    float steepness = 1;
    for (int round = 0; round < 200; round++) {
        std::ranges::fill(slope, 0.f);
        for (const Sample& sample : samples)
            for (std::size_t k = 0; k < 3; k++)
                slope[sample.corners[k]] += sample.weight * sample.shares[k] * sample.openness;
        float before = std::exchange(steepness, 0.f);
        for (std::size_t i = 0; i < cornerCount; i++) steepness += slope[i] * slope[i] / weights[i];
        if (steepness < 1e-9f) break;
        for (std::size_t i = 0; i < cornerCount; i++)
            direction[i] = slope[i] / weights[i] + steepness / before * direction[i];
        float bend = 0;
        for (const Sample& sample : samples) {
            float change = sample.Mix(direction);
            bend += sample.weight * change * change;
        }
        float step = steepness / bend;
        for (std::size_t i = 0; i < cornerCount; i++) found[i] += step * direction[i];
        for (Sample& sample : samples) sample.openness -= step * sample.Mix(direction);
    }
    return found;
}

/// One level of a whole model, in the model's space.
class Baker {
public:
    Baker(std::vector<Shape*> shapes, const std::vector<Matrix4x4>& places, bool isOnGround)
        : shapes(std::move(shapes)) {
        for (std::size_t i = 0; i < places.size(); i++) *this->shapes[i] = this->shapes[i]->Placed(places[i]);
        std::vector<Vector3> corners;
        for (const Shape* shape : this->shapes) AddCorners(*shape, corners);
        ground = corners.empty() ? 0 : std::ranges::min(corners, {}, &Vector3::y).y;
        // What reaches below the ground floats, or brings its own ground.
        if (ground < -0.05f || !isOnGround) ground = -1e6f;
        whole = std::make_unique<RayTree>(std::move(corners));
    }

    /// Faces count as hidden when one sees them only through a gap narrower than this, beside or below what
    /// covers them.
    void LeaveOutHidden(float narrowGap) {
        for (Shape* shape : shapes) {
            // Parts with a name may move or vanish, so each hides only what is its own.
            std::vector<Vector3> corners;
            AddCorners(*shape, corners);
            RayTree own(std::move(corners));
            std::vector<char> isHidden(shape->triangles.size() / 3);
            tbb::parallel_for(std::size_t(0), isHidden.size(),
                              [&](std::size_t i) { isHidden[i] = IsHidden(own, *shape, i * 3, narrowGap); });
            std::vector<std::uint32_t> left;
            std::size_t piece = 0;
            for (std::size_t i = 0; i < isHidden.size(); i++) {
                for (; piece < shape->pieceStarts.size() && shape->pieceStarts[piece] == i * 3; piece++)
                    shape->pieceStarts[piece] = std::uint32_t(left.size());
                if (!isHidden[i])
                    left.insert(left.end(), &shape->triangles[i * 3], &shape->triangles[i * 3] + 3);
            }
            for (; piece < shape->pieceStarts.size(); piece++)
                shape->pieceStarts[piece] = std::uint32_t(left.size());
            shape->triangles = std::move(left);
        }
    }

    void MeasureOpenness(bool divides) {
        for (Shape* shape : shapes) {
            std::vector<Face> faces(shape->triangles.size() / 3);
            FitCorners(*shape, faces);
            // Ground has corners enough, and its pieces must go on fitting together.
            if (divides && shape->pieceStarts.empty())
                for (int round = 0; round < 2 && Divide(*shape, faces); round++) FitCorners(*shape, faces);
        }
    }

private:
    static void AddCorners(const Shape& shape, std::vector<Vector3>& corners) {
        for (std::uint32_t corner : shape.triangles) corners.push_back(shape.corners[corner].position);
    }

    /// Rays spread evenly over the half sphere round a normal, more of them near it. Another turn gives
    /// others.
    template <class Use>
    void Spread(Vector3 normal, int count, const Use& use, float turn = 0) const {
        Vector3 across =
            Normalized(Cross(std::abs(normal.y) < 0.9f ? Vector3::Up() : Vector3::Right(), normal));
        Vector3 third = Cross(normal, across);
        for (int i = 0; i < count; i++) {
            float height = std::sqrt(1 - (float(i) + 0.5f) / float(count));
            float width = std::sqrt(1 - height * height);
            float angle = turn + float(i) * 2.39996f;
            if (!use(across * (width * std::cos(angle)) + third * (width * std::sin(angle)) +
                     normal * height))
                return;
        }
    }

    bool IsInside(const RayTree& tree, Vector3 place, Vector3 normal) const {
        bool isInside = true;
        Spread(normal, 12,
               [&](Vector3 direction) { return isInside = tree.CountAround({place, direction}) > 0; });
        return isInside;
    }

    /// Negative for a place inside something solid.
    float Openness(Vector3 place, Vector3 normal, float turn) const {
        Vector3 from = place + normal * 0.03f;
        if (IsInside(*whole, from, normal)) return -1;
        float sum = 0;
        auto look = [&](Vector3 direction) {
            float distance = whole->Cast({from, direction}, reach);
            if (direction.y < 0)
                distance = std::min(distance, std::max((ground - from.y) / direction.y, 0.f));
            float share = distance / reach;
            sum += share * share * 0.4f + share * 0.6f;
            return true;
        };
        Spread(normal, rayCount, look, turn);
        return sum / rayCount;
    }

    /// Looks at places spread evenly over a triangle; at a small one's corners only.
    Face Measure(const Corner& a, const Corner& b, const Corner& c,
                 const std::array<std::uint32_t, 3>& corners) const {
        Face face;
        face.area = Length(Cross(b.position - a.position, c.position - a.position)) / 2;
        int steps = std::clamp(int(std::sqrt(face.area) / spacing), 1, 12);
        float part = 2 * face.area / float((steps + 1) * (steps + 2));
        for (int i = 0; i <= steps; i++)
            for (int k = 0; i + k <= steps; k++) {
                float v = float(i) / float(steps), w = float(k) / float(steps), u = 1 - v - w;
                float openness = Openness(a.position * u + b.position * v + c.position * w,
                                          Normalized(a.normal * u + b.normal * v + c.normal * w),
                                          float(face.samples.size()));
                // The less open a place, the fewer see it. What lies behind a window or inside a wall's foot
                // would draw its dark far over the wall.
                float weight = part * std::clamp(2 * openness, faintWeight, 1.f);
                if (openness < 0) openness = hiddenOpenness;
                face.samples.push_back({corners, {u, v, w}, openness, weight});
            }
        // Corners that nobody sees follow their neighbours.
        for (std::array<float, 3> shares : {std::array{1.f, -1.f, 0.f}, {0, 1, -1}, {-1, 0, 1}})
            face.samples.push_back({corners, shares, 0, face.area * faintWeight});
        return face;
    }

    /// Gives the corners the openness with which the faces look most like what is measured on them. Measures
    /// only faces without samples: the corners of the others keep their numbers when more are added.
    void FitCorners(Shape& shape, std::vector<Face>& faces) const {
        std::map<std::pair<Place, Place>, std::uint32_t> known;
        std::vector<std::uint32_t> same;
        for (const Corner& corner : shape.corners) {
            std::pair key(PlaceOf(corner.position), PlaceOf(corner.normal / 25));
            same.push_back(known.try_emplace(key, std::uint32_t(known.size())).first->second);
        }
        tbb::parallel_for(std::size_t(0), faces.size(), [&](std::size_t i) {
            std::uint32_t a = shape.triangles[3 * i], b = shape.triangles[3 * i + 1],
                          c = shape.triangles[3 * i + 2];
            if (faces[i].samples.empty())
                faces[i] = Measure(shape.corners[a], shape.corners[b], shape.corners[c],
                                   {same[a], same[b], same[c]});
        });
        std::vector<Sample> samples;
        for (const Face& face : faces)
            samples.insert(samples.end(), face.samples.begin(), face.samples.end());
        std::vector<float> openness = Fit(samples, known.size());
        for (std::size_t i = 0; i < same.size(); i++) shape.corners[i].openness = Clamp01(openness[same[i]]);

        auto sample = samples.begin();
        for (Face& face : faces) {
            float sum = 0;
            for (std::size_t i = 0; i < face.samples.size(); i++, ++sample)
                sum += sample->weight * sample->openness * sample->openness;
            face.error = std::sqrt(sum / face.area);
        }
    }

    /// Inside something solid, just below a face that covers it, or lying on the ground.
    bool IsHidden(const RayTree& tree, const Shape& shape, std::size_t triangle, float narrowGap) const {
        Vector3 corners[3];
        for (std::size_t i = 0; i < 3; i++)
            corners[i] = shape.corners[shape.triangles[triangle + i]].position;
        Vector3 normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]) * 1e3f);
        if (normal.y < -0.99f && corners[0].y < ground + 0.02f) return true;
        // Without its rim: each corner comes nearer to the middle, which is equally far from all sides.
        float across[3] = {Distance(corners[1], corners[2]), Distance(corners[2], corners[0]),
                           Distance(corners[0], corners[1])};
        float around = across[0] + across[1] + across[2];
        Vector3 middle = (corners[0] * across[0] + corners[1] * across[1] + corners[2] * across[2]) / around;
        float toSide = Length(Cross(corners[1] - corners[0], corners[2] - corners[0])) / around;
        for (Vector3& corner : corners) corner = Mix(corner, middle, std::min(narrowGap / toSide, 0.1f));
        // A look at every 30 cm: something small may cover all of it but a gap.
        int steps = std::clamp(int(std::ranges::max(across) / 0.3f), 3, 30);
        for (int i = 0; i <= steps; i++)
            for (int k = 0; k + i <= steps; k++) {
                Vector3 place = corners[0] + (corners[1] - corners[0]) * (float(i) / float(steps)) +
                                (corners[2] - corners[0]) * (float(k) / float(steps)) + normal * 0.002f;
                bool isJustBelow = tree.CountAround({place, normal}, narrowGap) > 0;
                if (!isJustBelow && !IsInside(tree, place, normal)) return false;
            }
        return true;
    }

    /// Halves the longest edges of faces that are too far off, on both sides at once, or there would be gaps.
    /// False when there are none.
    static bool Divide(Shape& shape, std::vector<Face>& faces) {
        std::vector<std::uint32_t>& triangles = shape.triangles;
        auto next = [](std::size_t i) { return i % 3 == 2 ? i - 2 : i + 1; };
        auto placeOf = [&](std::size_t i) { return shape.corners[triangles[i]].position; };
        auto lengthOf = [&](std::size_t i) { return Distance(placeOf(i), placeOf(next(i))); };
        auto edgeOf = [&](std::size_t i) {
            return std::pair<Place, Place>(std::minmax(PlaceOf(placeOf(i)), PlaceOf(placeOf(next(i)))));
        };
        std::set<std::pair<Place, Place>> divided;
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            std::size_t longest = std::ranges::max({i, i + 1, i + 2}, {}, lengthOf);
            float length = lengthOf(longest);
            if (faces[i / 3].error > visibleDifference && length > shortestDivided &&
                2 * faces[i / 3].area / length > thinnestDivided)
                divided.insert(edgeOf(longest));
        }
        for (std::size_t i = 0; i < triangles.size();) {
            if (!divided.contains(edgeOf(i))) {
                i++;
                continue;
            }
            std::uint32_t a = triangles[i], b = triangles[next(i)], c = triangles[next(next(i))];
            Corner middle = shape.corners[a];
            const Corner& other = shape.corners[b];
            middle.position = (middle.position + other.position) / 2;
            middle.normal = Normalized(middle.normal + other.normal);
            middle.paint.color = Mix(middle.paint.color, other.paint.color, 0.5f);
            std::uint32_t between = std::uint32_t(shape.corners.size());
            shape.corners.push_back(middle);
            // Its halves may have further edges to divide.
            i = i / 3 * 3;
            triangles[i] = a, triangles[i + 1] = between, triangles[i + 2] = c;
            triangles.insert(triangles.end(), {between, b, c});
            faces[i / 3] = Face();
            faces.emplace_back();
        }
        return !divided.empty();
    }

    std::vector<Shape*> shapes;
    std::unique_ptr<RayTree> whole;
    /// The height of the ground that the model stands on.
    float ground = 0;
};

/// Pieces of a ground or a track may stand beside others of the other level. Corners that both levels have
/// get the same light, or a line would show where they meet.
void MatchLevels(const Shape& near, Shape& far) {
    std::multimap<Place, const Corner*> known;
    for (const Corner& corner : near.corners) known.emplace(PlaceOf(corner.position), &corner);
    for (Corner& corner : far.corners) {
        auto [first, last] = known.equal_range(PlaceOf(corner.position));
        float likeness = 0.95f;
        for (auto same = first; same != last; ++same) {
            float dot = Dot(same->second->normal, corner.normal);
            if (dot <= likeness) continue;
            likeness = dot;
            corner.openness = same->second->openness;
        }
    }
}

}  // namespace

void Bake(Model& model) {
    std::vector<std::vector<ModelPart*>> groups(1);
    for (ModelPart& part : model)
        if (part.isPiece)
            groups.push_back({&part});
        else
            groups[0].push_back(&part);
    for (const std::vector<ModelPart*>& group : groups) {
        std::vector<Matrix4x4> places;
        for (const ModelPart* part : group) places.push_back(part->Place());
        for (bool isFar : {false, true}) {
            std::vector<Shape*> shapes;
            for (ModelPart* part : group) shapes.push_back(isFar ? &part->far : &part->near);
            Baker baker(shapes, places, &group == &groups[0]);
            // Labels are 5 mm thick. Paving and roofs lie some centimetres above what is below them, which
            // would flicker through from afar.
            baker.LeaveOutHidden(isFar ? 0.05f : 0.006f);
            baker.MeasureOpenness(!isFar);
            for (std::size_t i = 0; i < shapes.size(); i++)
                *shapes[i] = shapes[i]->Placed(places[i].Inverse());
        }
        for (ModelPart* part : group)
            if (!part->near.pieceStarts.empty()) MatchLevels(part->near, part->far);
    }
}

}  // namespace ModelTool

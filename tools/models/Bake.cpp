#include <tbb/parallel_for.h>

#include <algorithm>
#include <map>
#include <tuple>

#include "Model.h"
#include "RayTree.h"

namespace ModelTool {
namespace {

constexpr float reach = 3;
constexpr int rayCount = 64;
// A long edge is divided where the light changes on its way, so that shade stays in its corner.
constexpr float shortestDivided = 1.2f;
constexpr float thinnestDivided = 0.6f;
constexpr float visibleDifference = 0.15f;

/// The same for corners that lie on one another.
using Place = std::tuple<int, int, int>;
Place PlaceOf(Vector3 at) {
    return {int(std::lround(at.x * 500)), int(std::lround(at.y * 500)), int(std::lround(at.z * 500))};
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
            tbb::parallel_for(std::size_t(0), shape->corners.size(), [&](std::size_t i) {
                Corner& corner = shape->corners[i];
                corner.openness = Openness(corner.position, corner.normal);
            });
            GuessBuried(*shape);
            // Ground has corners enough, and its pieces must go on fitting together.
            if (divides && shape->pieceStarts.empty())
                for (int round = 0; round < 2; round++) Divide(*shape);
        }
    }

private:
    static void AddCorners(const Shape& shape, std::vector<Vector3>& corners) {
        for (std::uint32_t corner : shape.triangles) corners.push_back(shape.corners[corner].position);
    }

    /// Rays spread evenly over the half sphere round a normal, more of them near it.
    template <class Use>
    void Spread(Vector3 normal, int count, const Use& use) const {
        Vector3 across =
            Normalized(Cross(std::abs(normal.y) < 0.9f ? Vector3::Up() : Vector3::Right(), normal));
        Vector3 third = Cross(normal, across);
        for (int i = 0; i < count; i++) {
            float height = std::sqrt(1 - (float(i) + 0.5f) / float(count));
            float width = std::sqrt(1 - height * height);
            float angle = float(i) * 2.39996f;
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
    float Openness(Vector3 place, Vector3 normal) const {
        Vector3 from = place + normal * 0.03f;
        if (IsInside(*whole, from, normal)) return -1;
        float sum = 0;
        Spread(normal, rayCount, [&](Vector3 direction) {
            float distance = whole->Cast({from, direction}, reach);
            if (direction.y < 0)
                distance = std::min(distance, std::max((ground - from.y) / direction.y, 0.f));
            float share = distance / reach;
            sum += share * share * 0.4f + share * 0.6f;
            return true;
        });
        return sum / rayCount;
    }

    /// Where a wall goes on inside its foot, its corners take the light of those that can be seen. Left dark,
    /// they would draw their shade far up the wall.
    static void GuessBuried(Shape& shape) {
        for (int round = 0; round < 3; round++) {
            std::vector<std::pair<float, int>> light(shape.corners.size());
            for (std::size_t i = 0; i < shape.triangles.size(); i++)
                for (std::size_t other : {i / 3 * 3, i / 3 * 3 + 1, i / 3 * 3 + 2}) {
                    float openness = shape.corners[shape.triangles[other]].openness;
                    if (openness < 0) continue;
                    light[shape.triangles[i]].first += openness;
                    light[shape.triangles[i]].second++;
                }
            for (std::size_t i = 0; i < light.size(); i++)
                if (shape.corners[i].openness < 0 && light[i].second > 0)
                    shape.corners[i].openness = 0.85f * light[i].first / float(light[i].second);
        }
        for (Corner& corner : shape.corners)
            if (corner.openness < 0) corner.openness = 0.5f;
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
        for (Vector3& corner : corners) corner = Mix(corner, middle, std::min(narrowGap / toSide, 0.5f));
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

    /// Divides edges on both sides at once, or there would be gaps.
    void Divide(Shape& shape) const {
        using Edge = std::pair<Place, Place>;
        auto edgeOf = [&](std::uint32_t a, std::uint32_t b) {
            return Edge(std::minmax(PlaceOf(shape.corners[a].position), PlaceOf(shape.corners[b].position)));
        };
        std::vector<std::uint32_t> old = shape.triangles;
        std::vector<float> middles(old.size(), -1);
        tbb::parallel_for(std::size_t(0), old.size(), [&](std::size_t i) {
            const Corner& a = shape.corners[old[i]];
            const Corner& b = shape.corners[old[i % 3 == 2 ? i - 2 : i + 1]];
            const Corner& c = shape.corners[old[i / 3 * 3 + (i + 2) % 3]];
            Vector3 side = b.position - a.position;
            float length = Length(side);
            if (length < shortestDivided ||
                Length(Cross(side, c.position - a.position)) / length < thinnestDivided)
                return;
            float middle = Openness((a.position + b.position) / 2, Normalized(a.normal + b.normal));
            if (middle >= 0 && std::abs(middle - (a.openness + b.openness) / 2) > visibleDifference)
                middles[i] = middle;
        });
        std::map<Edge, bool> divided;
        for (std::size_t i = 0; i < old.size(); i++)
            if (middles[i] >= 0) divided[edgeOf(old[i], old[i % 3 == 2 ? i - 2 : i + 1])] = true;
        if (divided.empty()) return;

        std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> known;
        auto middleOf = [&](std::uint32_t a, std::uint32_t b) {
            auto [entry, isNew] = known.try_emplace(std::minmax(a, b), std::uint32_t(shape.corners.size()));
            if (isNew) {
                Corner middle = shape.corners[a];
                const Corner& other = shape.corners[b];
                middle.position = (middle.position + other.position) / 2;
                middle.normal = Normalized(middle.normal + other.normal);
                middle.paint.color = Mix(middle.paint.color, other.paint.color, 0.5f);
                float openness = Openness(middle.position, middle.normal);
                middle.openness = openness < 0 ? (middle.openness + other.openness) / 2 : openness;
                shape.corners.push_back(middle);
            }
            return entry->second;
        };
        shape.triangles.clear();
        auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
            shape.triangles.insert(shape.triangles.end(), {a, b, c});
        };
        for (std::size_t i = 0; i < old.size(); i += 3) {
            std::uint32_t corner[3];
            bool isDivided[3];
            int count = 0;
            for (std::size_t k = 0; k < 3; k++) {
                corner[k] = old[i + k];
                isDivided[k] = divided.contains(edgeOf(old[i + k], old[i + (k + 1) % 3]));
                count += isDivided[k];
            }
            // Turned so that the first edge is divided and, of two, the last one is not.
            int first = 0;
            while (count > 0 && count < 3 &&
                   !(isDivided[first] && (count == 1 || isDivided[(first + 1) % 3])))
                first++;
            std::uint32_t a = corner[first % 3], b = corner[(first + 1) % 3], c = corner[(first + 2) % 3];
            if (count == 0) {
                add(a, b, c);
                continue;
            }
            std::uint32_t ab = middleOf(a, b);
            if (count == 1) {
                add(a, ab, c);
                add(ab, b, c);
                continue;
            }
            std::uint32_t bc = middleOf(b, c);
            add(ab, b, bc);
            if (count == 2) {
                add(a, ab, bc);
                add(a, bc, c);
                continue;
            }
            std::uint32_t ca = middleOf(c, a);
            add(a, ab, ca);
            add(ca, bc, c);
            add(ab, bc, ca);
        }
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
        for (auto same = first; same != last; ++same)
            if (Dot(same->second->normal, corner.normal) > 0.95f) corner.openness = same->second->openness;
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

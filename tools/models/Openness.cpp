#include "Openness.h"

#include <tbb/parallel_for.h>

#include <algorithm>
#include <array>
#include <map>
#include <tuple>

namespace ModelTool {
namespace {

constexpr float reach = 3;
constexpr int rayCount = 16;
/// Of the looks at a face.
constexpr float spacing = 0.4f;
/// What is darker than this is seen through a gap only, and counts less.
constexpr float gapOpenness = 0.2f;
/// What nobody sees counts only where nothing else is known.
constexpr float hiddenWeight = 0.02f;

/// The openness of one place on a triangle, whose corners have these shares in it.
struct Look {
    std::array<float, 3> shares;
    float openness;
    float weight;
};

/// The same for corners that lie on one another.
using Spot = std::tuple<int, int, int>;
Spot SpotOf(Vector3 at) {
    // To two millimetres. Corners on whole millimetres would be rounded either way without the offset.
    auto round = [](float along) { return int(std::lround(along * 500 + 0.3f)); };
    return {round(at.x), round(at.y), round(at.z)};
}

/// Negative for a place inside something solid, also where a ray slips out between two triangles of that.
float MeasureOpenness(const RayTree& whole, float ground, Vector3 place, Vector3 normal, float turn) {
    Vector3 from = place + normal * 0.03f;
    if (IsInside(whole, from, normal)) return -1;
    float sum = 0;
    auto look = [&](Vector3 direction) {
        float distance = whole.Cast({from, direction}, reach);
        if (direction.y < 0) distance = std::min(distance, std::max((ground - from.y) / direction.y, 0.f));
        float share = distance / reach;
        sum += share * share * 0.4f + share * 0.6f;
        return true;
    };
    Spread(normal, rayCount, look, turn);
    constexpr float closed = 0.02f;
    return sum < closed * rayCount ? -1 : sum / rayCount;
}

/// Looks at places spread evenly over a triangle, with so many steps along each side; with one, at its
/// corners. None where nobody can see it.
std::vector<Look> LookAt(const RayTree& whole, float ground, const Corner& a, const Corner& b,
                         const Corner& c, int steps) {
    float area = Length(Cross(b.position - a.position, c.position - a.position)) / 2;
    std::vector<Look> looks;
    // Those at the rim stay away from it by this share of a step.
    auto look = [&](int i, int k, float inward) {
        float v = (float(i) + inward) / (float(steps) + 3 * inward);
        float w = (float(k) + inward) / (float(steps) + 3 * inward);
        float u = 1 - v - w;
        // Each goes along other rays, or all would miss the same things.
        float openness =
            MeasureOpenness(whole, ground, a.position * u + b.position * v + c.position * w,
                            Normalized(a.normal * u + b.normal * v + c.normal * w), float(looks.size()));
        return Look{{u, v, w}, openness, 0};
    };
    float sum = 0;
    int seen = 0;
    for (int i = 0; i <= steps; i++)
        for (int k = 0; i + k <= steps; k++) {
            Look found = look(i, k, steps > 1 ? 1 / 3.f : 0);
            // Beams end in gaps, which do not darken all of them.
            if (steps == 1 && found.openness >= 0 && found.openness < gapOpenness) found = look(i, k, 0.2f);
            looks.push_back(found);
            if (found.openness < 0) continue;
            sum += found.openness;
            seen++;
        }
    if (seen == 0) return {};
    for (Look& each : looks) {
        each.weight = std::clamp(each.openness / gapOpenness, hiddenWeight, 1.f) * area / float(looks.size());
        // Where a face goes on inside another, it gets a little darker.
        if (each.openness < 0) each.openness = 0.85f * sum / float(seen);
    }
    return looks;
}

/// For a small or thin one, its corners are enough. They are also all that may look out of something.
std::vector<Look> LookAt(const RayTree& whole, float ground, const Corner& a, const Corner& b,
                         const Corner& c) {
    float twiceArea = Length(Cross(b.position - a.position, c.position - a.position));
    float longest = std::max({Distance(a.position, b.position), Distance(b.position, c.position),
                              Distance(c.position, a.position)});
    int steps = std::clamp(int(twiceArea / longest / spacing), 1, 12);
    std::vector<Look> looks = LookAt(whole, ground, a, b, c, steps);
    return looks.empty() && steps > 1 ? LookAt(whole, ground, a, b, c, 1) : looks;
}

}  // namespace

void BakeOpenness(Shape& shape, const RayTree& whole, float ground) {
    std::vector<std::vector<Look>> faces(shape.triangles.size() / 3);
    tbb::parallel_for(std::size_t(0), faces.size(), [&](std::size_t i) {
        const std::uint32_t* triangle = &shape.triangles[3 * i];
        faces[i] = LookAt(whole, ground, shape.corners[triangle[0]], shape.corners[triangle[1]],
                          shape.corners[triangle[2]]);
    });

    // Corners that lie on one another and face the same way are one.
    struct Fit {
        float openness = 0.5f;
        float off = 0;
        float weight = 0;
    };
    std::map<std::pair<Spot, Spot>, Fit> fits;
    std::vector<Fit*> fitOf;
    for (const Corner& corner : shape.corners)
        fitOf.push_back(&fits[{SpotOf(corner.position), SpotOf(corner.normal / 25)}]);
    // Each moves by what the looks round it are off on average: the faces come nearer to them in every round.
    for (int round = 0; round < 30; round++) {
        for (std::size_t i = 0; i < faces.size(); i++)
            for (const Look& look : faces[i]) {
                float off = look.openness;
                for (std::size_t k = 0; k < 3; k++)
                    off -= look.shares[k] * fitOf[shape.triangles[3 * i + k]]->openness;
                for (std::size_t k = 0; k < 3; k++) {
                    Fit& fit = *fitOf[shape.triangles[3 * i + k]];
                    fit.off += look.weight * look.shares[k] * off;
                    fit.weight += look.weight * look.shares[k];
                }
            }
        for (auto& [spot, fit] : fits)
            if (fit.weight > 0) fit = {Clamp01(fit.openness + fit.off / fit.weight)};
    }
    for (std::size_t i = 0; i < fitOf.size(); i++) shape.corners[i].openness = fitOf[i]->openness;
}

void MatchOpenness(const Shape& near, Shape& far) {
    std::multimap<Spot, const Corner*> known;
    for (const Corner& corner : near.corners) known.emplace(SpotOf(corner.position), &corner);
    for (Corner& corner : far.corners) {
        auto [first, last] = known.equal_range(SpotOf(corner.position));
        float likeness = 0.95f;
        for (auto same = first; same != last; ++same) {
            float dot = Dot(same->second->normal, corner.normal);
            if (dot <= likeness) continue;
            likeness = dot;
            corner.openness = same->second->openness;
        }
    }
}

}  // namespace ModelTool

/*
 * Drives the cars round a closed track that is worked out once and kept as a line of points.
 * OnCreate builds the middle line, shifts it sideways by offset and notes how far along the track
 * each point lies. OnUpdate then moves one number, rear, and places the cars from it through
 * PlaceAt, which turns metres along the track into a position. points and distances must stay in
 * step, since PlaceAt uses one index for both.
 */
#include "samples/ToyTrainLoop.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

constexpr float railHeight = 0.84f, carLength = 20.3f, rearAxle = 3.6f, frontAxle = 16.4f;

/// The middle between both tracks: two straights, joined by two curves.
std::vector<Vector3> MakeOval() {
    std::vector<Vector3> points;
    for (float side : {1.f, -1.f}) {
        Vector3 from{40 * side, 0, -30 * side}, to{40 * side, 0, 30 * side};
        // The controls lie 40 further out than the ends, so halfway round the curve x is 40 * 2/8
        // + 80 * 6/8 = 70.
        Vector3 control{80 * side, 0, -30 * side}, control2{80 * side, 0, 30 * side};
        // The end of each piece is left out because the next one begins there; a doubled point
        // would give PlaceAt a stretch of length zero to divide by.
        for (int i = 0; i < 40; i++) points.push_back(Mix(Vector3{-from.x, 0, from.z}, from, float(i) / 40));
        for (int i = 0; i < 64; i++) {
            float t = float(i) / 64, u = 1 - t;
            points.push_back(from * (u * u * u) + control * (3 * u * u * t) + control2 * (3 * u * t * t) +
                             to * (t * t * t));
        }
    }
    return points;
}

}  // namespace

const Type<ToyTrainLoop> ToyTrainLoop::type{"ToyTrainLoop",
                                            Component::type,
                                            {
                                                {"offset", &ToyTrainLoop::offset},
                                                {"isReversed", &ToyTrainLoop::isReversed},
                                                {"start", &ToyTrainLoop::start},
                                                {"metresPerSecond", &ToyTrainLoop::metresPerSecond},
                                            }};

void ToyTrainLoop::OnCreate() {
    std::vector<Vector3> middle = MakeOval();
    if (isReversed) std::ranges::reverse(middle);
    std::size_t count = middle.size();
    // Goes one step beyond the last point and repeats the first: 208 points become 209, and the
    // last distance is the length of the whole loop.
    for (std::size_t i = 0; i <= count; i++) {
        // Taken from the neighbours on both sides. Reversed points turn it round, so the same
        // offset then falls on the other side of the middle.
        Vector3 along = Normalized(middle[(i + 1) % count] - middle[(i + count - 1) % count]);
        points.push_back(middle[i % count] + Cross(along, Vector3::Up()) * offset);
        distances.push_back(i == 0 ? 0 : distances.back() + Distance(points[i], points[i - 1]));
    }
    rear = start;
    OnUpdate();
}

void ToyTrainLoop::OnUpdate() {
    rear = std::fmod(rear + metresPerSecond * Time::Delta(), Length());
    float carRear = rear;
    for (Transform* car : GetTransform()->Children()) {
        Vector3 back = PlaceAt(carRear + rearAxle), front = PlaceAt(carRear + frontAxle);
        Vector3 forward = Normalized(front - back);
        // A car's origin is its rear end, so it lies 3.6 behind the rear axle on the line through
        // both axles.
        car->SetLocalPose(back - forward * rearAxle, Quaternion::LookRotation(forward));
        carRear += carLength;
    }
}

Vector3 ToyTrainLoop::PlaceAt(float along) const {
    along = std::fmod(along, Length());
    // Finds the first point beyond along, which must not be negative. Between distances 10 and 12,
    // an along of 10.5 gives a share of 0.25.
    std::size_t next = std::size_t(std::ranges::upper_bound(distances, along) - distances.begin());
    next = std::min(next, points.size() - 1);
    float share = (along - distances[next - 1]) / (distances[next] - distances[next - 1]);
    return Mix(points[next - 1], points[next], share) + Vector3::Up() * railHeight;
}

/*
 * Puts the flat points at z = 0 and takes them through the object's transform into a new list, in
 * their order; line and loop do not change it.
 */
#include "zelk/geometry/PointsBuilder.h"

#include "engine/scene/Transform.h"

namespace Zelk {

const Type<PointsBuilder> PointsBuilder::type{
    "Zelk::PointsBuilder",
    Component::type,
    {{"line", &PointsBuilder::line}, {"loop", &PointsBuilder::loop}, {"points", &PointsBuilder::points}}};

std::vector<Vector3> PointsBuilder::GetWorldPoints() const {
    std::vector<Vector3> world;
    for (Vector2 point : points) world.push_back(GetTransform()->LocalToWorld().Point({point.x, point.y, 0}));
    return world;
}

}  // namespace Zelk

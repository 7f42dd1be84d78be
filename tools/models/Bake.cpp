#include <tbb/parallel_for.h>

#include <algorithm>

#include "Model.h"
#include "Openness.h"
#include "RayTree.h"

namespace ModelTool {
namespace {

/// One level of a whole model, in the model's space.
class Baker {
public:
    Baker(std::vector<Shape*> shapes, const std::vector<Matrix4x4>& places, bool isOnGround, bool isFar)
        : shapes(std::move(shapes)) {
        for (std::size_t i = 0; i < places.size(); i++) *this->shapes[i] = this->shapes[i]->Placed(places[i]);
        std::vector<Vector3> corners;
        for (const Shape* shape : this->shapes) AddCorners(*shape, corners);
        ground = corners.empty() ? 0 : std::ranges::min(corners, {}, &Vector3::y).y;
        // What reaches below the ground floats, or brings its own ground.
        if (ground < -0.05f || !isOnGround) ground = -1e6f;
        // From afar, panes lie on their frames, and would shade those.
        if (isFar) {
            corners.clear();
            for (const Shape* shape : this->shapes) AddCorners(*shape, corners, false);
        }
        whole = std::make_unique<RayTree>(std::move(corners));
    }

    /// Faces also count as hidden when one sees no more of them than a rim narrower than this.
    void LeaveOutHidden(float narrowRim) {
        for (Shape* shape : shapes) {
            // Parts with a name may move or vanish, so each hides only what is its own.
            std::vector<Vector3> corners;
            AddCorners(*shape, corners);
            RayTree own(std::move(corners));
            std::vector<char> isHidden(shape->triangles.size() / 3);
            tbb::parallel_for(std::size_t(0), isHidden.size(),
                              [&](std::size_t i) { isHidden[i] = IsHidden(own, *shape, i * 3, narrowRim); });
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

    void MeasureOpenness() {
        for (Shape* shape : shapes) BakeOpenness(*shape, *whole, ground);
    }

private:
    static void AddCorners(const Shape& shape, std::vector<Vector3>& corners, bool withPanes = true) {
        for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
            if (!withPanes && shape.corners[shape.triangles[i]].paint.window > 0) continue;
            for (std::size_t k = 0; k < 3; k++)
                corners.push_back(shape.corners[shape.triangles[i + k]].position);
        }
    }

    /// Inside something solid, or lying on the ground.
    bool IsHidden(const RayTree& tree, const Shape& shape, std::size_t triangle, float narrowRim) const {
        Vector3 corners[3];
        for (std::size_t i = 0; i < 3; i++)
            corners[i] = shape.corners[shape.triangles[triangle + i]].position;
        Vector3 outward = Cross(corners[1] - corners[0], corners[2] - corners[0]);
        Vector3 normal = Normalized(outward * 1e3f);
        if (normal.y < -0.99f && corners[0].y < ground + 0.02f) return true;
        // Without its rim: each corner comes nearer to the middle, which is equally far from all sides.
        float across[3] = {Distance(corners[1], corners[2]), Distance(corners[2], corners[0]),
                           Distance(corners[0], corners[1])};
        float around = across[0] + across[1] + across[2];
        Vector3 middle = (corners[0] * across[0] + corners[1] * across[1] + corners[2] * across[2]) / around;
        float toSide = Length(outward) / around;
        for (Vector3& corner : corners) corner = Mix(corner, middle, std::min(narrowRim / toSide, 0.1f));
        // A look at every 30 cm: something small may cover all of it but a gap.
        float longest = std::ranges::max(across);
        int steps = std::clamp(int(longest / 0.3f), 3, 30);
        for (int i = 0; i <= steps; i++)
            for (int k = 0; k + i <= steps; k++) {
                Vector3 place = corners[0] + (corners[1] - corners[0]) * (float(i) / float(steps)) +
                                (corners[2] - corners[0]) * (float(k) / float(steps)) + normal * 0.002f;
                // A ray may slip out between two triangles, but hardly a second one right beside it.
                if (!IsInside(tree, place, normal) &&
                    !IsInside(tree, place + (middle - place) * (0.001f / longest), normal))
                    return false;
            }
        return true;
    }

    std::vector<Shape*> shapes;
    std::unique_ptr<RayTree> whole;
    /// The height of the ground that the model stands on.
    float ground = 0;
};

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
            Baker baker(shapes, places, &group == &groups[0], isFar);
            // From afar, what lies right below something would flicker through it.
            baker.LeaveOutHidden(isFar ? 0.02f : 0.006f);
            baker.MeasureOpenness();
            for (std::size_t i = 0; i < shapes.size(); i++)
                *shapes[i] = shapes[i]->Placed(places[i].Inverse());
        }
        for (ModelPart* part : group)
            if (!part->near.pieceStarts.empty()) MatchOpenness(part->near, part->far);
    }
}

}  // namespace ModelTool

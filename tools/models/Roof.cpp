#include "Roof.h"

#include <algorithm>

#include "Parts.h"

namespace ModelTool {
namespace {

/// One slope of overlapping rows, between its eave and the ridge; left and right as seen from outside.
void AddSlope(Shape& shape, const Kit& kit, Vector3 eaveLeft, Vector3 eaveRight, Vector3 ridgeRight,
              Vector3 ridgeLeft, const Paint& tiles, float seed) {
    constexpr float thick = 0.15f, covered = 0.03f;  // Of the tiles at their lower and upper end.
    Vector3 up = Normalized((ridgeLeft + ridgeRight) / 2 - (eaveLeft + eaveRight) / 2);
    Vector3 across = Normalized(eaveRight - eaveLeft);
    Vector3 outward = Cross(up, across);
    if (outward.y < 0) outward = -outward;
    auto at = [&](float height, float side, float raised) {
        return Mix(Mix(eaveLeft, ridgeLeft, height), Mix(eaveRight, ridgeRight, height), side) +
               outward * raised;
    };
    float length = Distance(eaveLeft, eaveRight);
    float height = Distance((eaveLeft + eaveRight) / 2, (ridgeLeft + ridgeRight) / 2);
    int rows = std::max(2, int(std::lround(height / 1.05f)));
    if (kit.isFar) {
        // Rows are only painted: light at their lower edge, dark where the next one covers them.
        for (int row = 0; row < rows; row++) {
            float low = float(row) / float(rows);
            float high = float(row + 1) / float(rows);
            shape.AddQuad(shape.AddCorner(at(low, 0, thick), outward, tiles),
                          shape.AddCorner(at(low, 1, thick), outward, tiles),
                          shape.AddCorner(at(high, 1, thick), outward, tiles * 0.78f),
                          shape.AddCorner(at(high, 0, thick), outward, tiles * 0.78f));
        }
        return;
    }
    int columns = std::max(2, int(std::lround(length / 1.6f)));
    for (int row = 0; row < rows; row++) {
        float low = float(row) / float(rows);
        float high = float(row + 1) / float(rows);
        // Each row begins above the end of the one below; its lower edge looks round. From above it is a line
        // of single pixels, which would be dots if it were darker than the tiles.
        Vector3 round = Normalized(outward - 0.5f * up);
        // It begins below them and ends a little under its own, or background would shine through where
        // corners of tiles meet its long sides.
        float buried = row > 0 ? 0 : covered;
        constexpr float under = 0.05f;
        float end = Mix(low, high, under), raised = Mix(thick, covered, under);
        shape.AddQuad(shape.AddCorner(at(low, 0, buried), round, tiles),
                      shape.AddCorner(at(low, 1, buried), round, tiles),
                      shape.AddCorner(at(end, 1, raised), round, tiles),
                      shape.AddCorner(at(end, 0, raised), round, tiles));
        for (int column = 0; column <= columns; column++) {
            // Every other row is shifted by half a tile.
            float shift = row % 2 ? 0 : 0.5f;
            float left = Clamp01((float(column) - shift) / float(columns));
            float right = Clamp01((float(column) + 1 - shift) / float(columns));
            if (right - left < 0.001f) continue;
            Paint tile = tiles * (0.93f + 0.14f * Random(seed + float(row * 37 + column)));
            shape.AddQuad(shape.AddCorner(at(low, left, thick), round, tile),
                          shape.AddCorner(at(low, right, thick), round, tile),
                          shape.AddCorner(at(high, right, covered), outward, tile),
                          shape.AddCorner(at(high, left, covered), outward, tile));
        }
    }
}

}  // namespace

Shape Roof(const Kit& kit, const RoofLook& look) {
    Shape shape;
    float x = look.wide / 2 + look.over;
    float z = look.deep / 2 + look.over;
    float fall = look.rise * look.over / (look.wide / 2);
    float top = look.rise + 0.1f;
    float eave = 0.1f - fall;
    float ridge = look.isHipped ? std::max(0.f, look.deep / 2 - look.wide / 2) : z;
    for (float side : {-1.f, 1.f}) {
        AddSlope(shape, kit, {side * x, eave, side * z}, {side * x, eave, side * -z}, {0, top, side * -ridge},
                 {0, top, side * ridge}, look.tiles, side + 3);
        if (look.isHipped)
            AddSlope(shape, kit, {side * x, eave, side * -z}, {side * -x, eave, side * -z},
                     {0, top, side * -ridge}, {0, top, side * -ridge}, look.tiles, side + 7);
        // What one sees from below.
        shape.AddFace({{0, top - 0.16f, -ridge},
                       {0, top - 0.16f, ridge},
                       {side * x, eave - 0.16f, z},
                       {side * x, eave - 0.16f, -z}},
                      {-side * 0.3f, -1, 0}, look.boards);
        shape.AddFace({{side * x, eave - 0.17f, -z},
                       {side * x, eave + 0.12f, -z},
                       {side * x, eave + 0.12f, z},
                       {side * x, eave - 0.17f, z}},
                      {side, 0, 0}, look.boards);
        for (float end : {-1.f, 1.f}) {
            if (look.isHipped) {
                if (side > 0) continue;
                shape.AddFace({{-x, eave - 0.17f, end * z},
                               {-x, eave + 0.12f, end * z},
                               {x, eave + 0.12f, end * z},
                               {x, eave - 0.17f, end * z}},
                              {0, 0, end}, look.boards);
                shape.AddFace(
                    {{-x, eave - 0.16f, end * z}, {x, eave - 0.16f, end * z}, {0, top - 0.16f, end * ridge}},
                    {0, -1, end * -0.3f}, look.boards);
                continue;
            }
            // Boards along the gable close the rows at their ends.
            Vector3 low{side * x, eave, end * z};
            Vector3 high{0, top, end * z};
            // From afar they end above the rows, or the sky would shine through between them.
            Vector3 up{0, kit.isFar ? 0.22f : 0.2f, 0};
            Vector3 down{0, -0.24f, 0};
            // Far away nothing lies on them, and their shadow must join that of the rows.
            Vector3 out{0, 0, kit.isFar ? 0 : end * 0.12f};
            shape.AddFace({low + down + out, low + up + out, high + up + out, high + down + out}, {0, 0, end},
                          look.boards);
            if (kit.isFar) continue;
            // From high above one looks between the rows and the boards at the far end: on a line of single
            // pixels, which would be dots if it were darker than the tiles.
            Vector3 likeTiles = Normalized(Vector3{side * (top - eave), x, 0}) - Vector3{0, 0, end * 0.2f};
            shape.AddFace({low + down, low + up, high + up, high + down}, likeTiles, look.tiles);
            // Seen across the roof from the other end, a bright edge would be a row of dots.
            shape.AddFace({low + up, low + up + out, high + up + out, high + up}, {side * 0.3f, 1, 0},
                          look.tiles);
            shape.AddFace({low + down, low + down + out, high + down + out, high + down},
                          {side * -0.3f, -1, 0}, look.boards);
            shape.AddFace({low + up, low + up + out, low + down + out, low + down}, {side, 0, 0},
                          look.boards);
        }
    }
    Paint caps = look.tiles * 0.92f;
    if (ridge > 0.1f) {
        // Its sides end below the tiles: an edge of its own there would be a line of single pixels, and so
        // dots. Its lower side follows the slopes, so that only the boards show below it at a gable.
        constexpr float half = 0.32f, below = 0.06f;
        float foot = -half * look.rise / (look.wide / 2) - below;
        shape.Add(kit.Prism({{0, -below}, {half, foot}, {0.16f, 0.23f}, {-0.16f, 0.23f}, {-half, foot}},
                            2 * ridge + 0.3f, 0.05f, caps)
                      .At(0, top, 0));
    }
    if (look.isHipped)
        for (float side : {-1.f, 1.f})
            for (float end : {-1.f, 1.f}) {
                // Closes the gap between the tiles of two slopes. It ends before it would hang over the eave.
                Vector3 corner{side * x, eave - 0.05f, end * z}, peak{0, top - 0.05f, end * ridge};
                shape.Add(MakeBar(kit, corner + Normalized(peak - corner) * 0.35f, peak, 0.34f, caps));
            }
    return shape;
}

RoofLook ReadRoof(const Part& part) {
    return {.rise = part.Number("rise", 2.5f),
            .over = part.Number("over", 0.7f),
            .isHipped = part.Flag("hipped", false),
            .tiles = part.GetPaint("tiles", "brick"),
            .boards = part.GetPaint("boards", "white")};
}

Shape MakeRoof(const Part& part) {
    RoofLook look = ReadRoof(part);
    look.wide = part.Number("wide", look.wide);
    look.deep = part.Number("deep", look.deep);
    return Roof(part.kit, look);
}

}  // namespace ModelTool

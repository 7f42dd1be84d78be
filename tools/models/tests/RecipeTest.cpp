#include "Recipe.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/base/Errors.h"
#include "engine/models/ModelFile.h"

namespace ModelTool {
namespace {

using testing::HasSubstr;
using testing::Pair;

/// A folder of recipes for each test.
class Recipes : public testing::Test {
protected:
    Recipes() {
        std::filesystem::create_directories(folder / "parts");
        Write(
            "paints.yaml",
            "cream: F6E7C8\nbrick: C4573D\nleaf: 6FA03F\nlamp: {colour: FFE7B0, glow: 1, gloss: 0}\n"
            "grass: 8DB255\ngrassDark: 6E9A48\ngrassDry: B9BF68\nearth: A98B62\n"
            "ballast: 9B9087\nsleeper: 6B4F3C\nrail: B8B4AC\n"
            "road: 8C8A8C\npaving: EDE3D0\nstone: CBBBA0\nwhite: FFF9EC\ndark: 3B3440\nglass: {colour: 4D6470, window: 1}\n"
            "pine: 3F7A54\ntrunk: 8A6346\nsteel: 8E959B\n");
    }
    ~Recipes() override { std::filesystem::remove_all(folder); }

    void Write(const std::string& name, const std::string& text) { std::ofstream(folder / name) << text; }
    Model Make(const std::string& text) {
        Write("model.yaml", text);
        return MakeModel(Sources(folder), "model.yaml");
    }
    ModelFile Build(const std::string& text) {
        Model model = Make(text);
        Bake(model);
        return ModelFile::Read(WriteGlb(model, "mark"), "model.glb");
    }

    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("recipes-" + std::to_string(::getpid()));
};

TEST_F(Recipes, MistakesNameFileAndLine) {
    Write("parts/circle.yaml", "- model: {use: parts/circle}\n");
    Write("parts/box.yaml", "- paints: {coat: brick}\n- box: {paint: coat}\n");
    struct Case {
        const char* recipe;
        const char* error;
    };
    const Case cases[] = {
        {"# Bakery\n- box: {size: [1, 1, 1]}\n- box: {paint: crimson}\n",
         "model.yaml:3: no paint \"crimson\""},
        {"- bax: {size: [1, 1, 1]}\n", "model.yaml:1: no part \"bax\""},
        {"- box: {sise: [1, 1, 1]}\n", "model.yaml:1: this part knows no \"sise\""},
        {"- box:\n    size: [1, 1]\n", "model.yaml:2: a list of 3 numbers"},
        {"- box: {size: [1, 1, 1e9]}\n", "model.yaml:1: this number is out of range"},
        {"- box: {repeat: [0, 2]}\n", "model.yaml:1: \"repeat\" is how many"},
        {"- prism: {outline: [[0, 0], [2, 0], [1, .5], [2, 2], [0, 2]]}\n",
         "model.yaml:1: the outline must be convex"},
        {"- sweep: {path: [[0, 0], [0, 0]], profile: [[0, 0], [1, 0]], paint: brick}\n",
         "model.yaml:1: two points in a row are the same"},
        {"- model: {use: parts/house}\n", "model.yaml:1: no model \"parts/house\""},
        {"- model: {use: parts/box, paints: {cote: brick}}\n",
         "model.yaml:1: parts/box.yaml has no paint \"cote\""},
        {"- model: {use: parts/circle}\n", "parts/circle.yaml:1: these recipes use each other in a circle"},
        {"box: {size: [1, 1, 1]}\n", "model.yaml:1: a recipe is a list of parts"},
    };
    for (const Case& mistake : cases) {
        try {
            Make(mistake.recipe);
            ADD_FAILURE() << mistake.recipe << "was accepted";
        } catch (const FormatError& error) {
            EXPECT_THAT(error.what(), HasSubstr(mistake.error));
        }
    }
}

TEST_F(Recipes, NamedPartsAreFoundWhereTheyStand) {
    Write(
        "parts/lamp.yaml",
        "- lathe: {name: Lens, profile: [[.2, 0], [.2, .1]], paint: lamp, turn: [90, 0, 0], at: [0, 0, 1]}\n");
    ModelFile car = Build(
        "- box: {size: [3, 3, 20], at: [0, .5, 10]}\n"
        "- model: {use: parts/lamp, at: [.6, 1, 19], mirror: x}\n"
        "- box: {name: Bogie, size: [2, .5, 3], at: [0, 0, 4], rows: [2, 12]}\n"
        "- point: {name: Cab, at: [0, 2.5, 19], turn: 90}\n");

    std::map<std::string, std::vector<Vector3>> places;
    for (const ModelNode& node : car.nodes) places[node.name].push_back(car.GetPlace(node).Position());
    EXPECT_EQ(places["Lens"], (std::vector<Vector3>{{0.6f, 1, 20}, {-0.6f, 1, 20}}));
    EXPECT_EQ(places["Bogie"], (std::vector<Vector3>{{0, 0, 4}, {0, 0, 16}}));
    const ModelNode* cab = car.TryFind("Cab");
    ASSERT_TRUE(cab);
    EXPECT_TRUE(AreClose(car.GetPlace(*cab).Direction(Vector3::Forward()), Vector3::Right()));

    // Each lens looks out of the front, the mirrored one too, and shines.
    for (const ModelNode& node : car.nodes) {
        if (node.name != "Lens") continue;
        bool looksForward = false;
        for (const ToyVertex& vertex : node.near.vertices) {
            EXPECT_GT(vertex.glow, 100);
            Vector3 normal = car.GetPlace(node).Direction(ToyVertex::Unpack(vertex.normal));
            looksForward |= normal.z > 0.99f;
        }
        EXPECT_TRUE(looksForward);
    }
}

TEST_F(Recipes, WhoUsesARecipeMayChooseItsPaints) {
    Write("parts/car.yaml", "- paints: {coat: brick}\n- box: {paint: coat}\n");
    auto color = [&](const std::string& recipe) { return Make(recipe)[0].near.corners[0].paint.color; };
    EXPECT_EQ(color("- model: {use: parts/car}\n"), Color::Hex(0xC4573D));
    EXPECT_EQ(color("- model: {use: parts/car, paints: {coat: leaf}}\n"), Color::Hex(0x6FA03F));
    EXPECT_EQ(color("- paints: {mine: cream}\n- model: {use: parts/car, paints: {coat: mine}}\n"),
              Color::Hex(0xF6E7C8));
}

TEST_F(Recipes, FacesLookOutward) {
    const char* parts[] = {
        "- box: {size: [2, 2, 2], bevel: .2, at: [0, -1, 0]}\n",
        "- prism: {outline: [[-1, -1], [1, -1], [0, 1]], deep: 2}\n",
        "- lathe: {profile: [[.5, -1], [1, 0], [.2, 1]]}\n",
        "- blob: {size: [1, 2, 1], detail: 2}\n",
        "- loft: {profile: [[0, -1], [1, -1], [1, 1], [0, 1]], sections: [[-1, 1, 1], [0, 1, 1], [1, .5, .5]]}\n",
        "- box: {size: [2, 2, 2], at: [0, -1, 0], scale: 2, turn: [10, 20, 30]}\n",
    };
    for (const char* recipe : parts) {
        SCOPED_TRACE(recipe);
        Model model = Make(recipe);
        for (const Shape* shape : {&model[0].near, &model[0].far}) {
            EXPECT_FALSE(shape->IsEmpty());
            for (std::size_t i = 0; i < shape->triangles.size(); i += 3) {
                const Corner* corner[3];
                for (std::size_t k = 0; k < 3; k++) corner[k] = &shape->corners[shape->triangles[i + k]];
                Vector3 outward = Cross(corner[1]->position - corner[0]->position,
                                        corner[2]->position - corner[0]->position);
                Vector3 middle = (corner[0]->position + corner[1]->position + corner[2]->position) / 3;
                EXPECT_GT(Dot(outward, middle), 0);
                for (const Corner* each : corner) EXPECT_GT(Dot(outward, each->normal), 0);
            }
        }
    }
}

TEST_F(Recipes, OnlyWhatNobodySeesIsLeftOut) {
    // Boxes cover a wall but for a gap of 20 cm.
    Model model = Make(
        "- box: {size: [10, 3, 1], bevel: 0}\n"
        "- box: {size: [4.9, 3, .5], bevel: 0, at: [2.55, 0, .5], mirror: x, paint: brick}\n"
        "- box: {size: [.5, .5, .5], at: [0, 1, 0], paint: leaf}\n"
        "- box: {name: Door, size: [1, 2, .2], at: [3, 0, .8]}\n"
        "- box: {size: [.4, .4, .1], bevel: 0, at: [3, 1, .75], paint: lamp}\n");
    Bake(model);
    Color wall = Color::Hex(0xF6E7C8), inside = Color::Hex(0x6FA03F);
    bool hasFront = false;
    bool hasLamp = false;
    for (std::uint32_t index : model[0].near.triangles) {
        const Corner& corner = model[0].near.corners[index];
        hasLamp |= corner.paint.glow > 0;
        EXPECT_FALSE(corner.paint.color == inside);
        if (corner.paint.color == wall) EXPECT_GT(corner.normal.y, -0.5f);  // Its bottom lies on the ground.
        hasFront |= corner.paint.color == wall && corner.normal.z > 0.9f;
    }
    EXPECT_TRUE(hasFront);
    // A door may open.
    EXPECT_TRUE(hasLamp);
}

TEST_F(Recipes, CornersAreDarkAndWallsAreNot) {
    // A wall that begins inside its foot, beside an open field.
    Model model = Make(
        "- box: {size: [8, .5, 2], bevel: 0, paint: brick}\n- box: {size: [7.6, 9, 1.6], bevel: 0, at: [0, .2, 0]}\n");
    Bake(model);
    float top = 0;
    for (const Corner& corner : model[0].near.corners) {
        if (corner.normal.z < 0.9f || corner.paint.color == Color::Hex(0xC4573D)) continue;
        EXPECT_GT(corner.openness, 0.5f) << "at height " << corner.position.y;
        if (corner.position.y > 9) top = corner.openness;
    }
    EXPECT_GT(top, 0.95f);
}

/// Corners of walls and beams lie in the dark below a roof. It must not run over all of them, at no level:
/// one sees them change.
TEST_F(Recipes, AGableIsOnlyDarkBelowItsRoof) {
    Model model = Make(
        "- prism: {outline: [[-4, 0], [4, 0], [0, 3]], deep: 4, bevel: 0}\n"
        "- box: {size: [7, .2, 5.2], at: [2, 1.5, 0], turn: [0, 0, -37], mirror: x, paint: brick}\n"
        "- box: {size: [8, .2, .16], at: [0, 0, 2], bevel: .04, paint: leaf}\n");
    Bake(model);
    for (const Shape* shape : {&model[0].near, &model[0].far}) {
        SCOPED_TRACE(shape == &model[0].near ? "near" : "far");
        float ridge = 1;
        for (std::uint32_t index : shape->triangles) {
            const Corner& corner = shape->corners[index];
            if (corner.normal.z < 0.9f || corner.paint.color == Color::Hex(0xC4573D)) continue;
            EXPECT_GT(corner.openness, 0.4f) << corner.position.x << " " << corner.position.y;
            if (corner.position.y > 2.9f) ridge = corner.openness;
        }
        EXPECT_LT(ridge, 0.8f);
    }
}

/// One sees a house change to its far level: its windows must not get dark frames.
TEST_F(Recipes, FramesOfWindowsAreLightFromAfar) {
    Model model = Make("- box: {size: [6, 9, .2], bevel: 0}\n- window: {frames: leaf, at: [0, 4, .1]}\n");
    Bake(model);
    int seen = 0;
    for (std::uint32_t index : model[0].far.triangles) {
        const Corner& corner = model[0].far.corners[index];
        if (!(corner.paint.color == Color::Hex(0x6FA03F))) continue;
        seen++;
        EXPECT_GT(corner.openness, 0.9f) << corner.position.x << " " << corner.position.y;
    }
    EXPECT_GT(seen, 0);
}

TEST_F(Recipes, SawnPiecesAreSolid) {
    struct Case {
        const char* recipe;
        float volume;
    };
    const Case cases[] = {
        {"- piece: {name: P, inside: brick, from: [0, .5, -9], to: [9, 9, .5], of: [{box: {size: [2, 2, 2], bevel: 0}}]}\n",
         1 * 1.5f * 1.5f},
        // A bowl, through its hollow.
        {"- piece: {name: P, inside: brick, from: [0, -9, -9], of: [{lathe: {profile: [[1, 0], [1, 1], [.5, 1], [.5, .5]], sides: 4}}]}\n",
         (2 - .5f * .5f) / 2},
    };
    for (const Case& sawn : cases) {
        SCOPED_TRACE(sawn.recipe);
        Model model = Make(sawn.recipe);
        ASSERT_EQ(model.size(), 2u);
        const Shape& shape = model[1].near;
        float volume = 0;
        bool showsInside = false;
        for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
            const Corner* corner[3];
            for (std::size_t k = 0; k < 3; k++) corner[k] = &shape.corners[shape.triangles[i + k]];
            volume += Dot(corner[0]->position, Cross(corner[1]->position, corner[2]->position)) / 6;
            showsInside |= corner[0]->paint.color == Color::Hex(0xC4573D) && corner[0]->normal.x == -1;
        }
        EXPECT_NEAR(volume, sawn.volume, 1e-3f);
        EXPECT_TRUE(showsInside);
    }
}

TEST_F(Recipes, PiecesAreLitByThemselves) {
    Model model = Make(
        "- piece: {name: Plate, at: [-2, 0, 0], repeat: [2, 4], of: [{box: {size: [3, .2, 3], bevel: 0}}]}\n"
        "- piece: {name: Lid, at: [0, .3, 0], of: [{box: {size: [9, .2, 5], bevel: 0}}]}\n");
    Bake(model);
    EXPECT_EQ(model[1].name, "Plate1");
    EXPECT_EQ(model[2].name, "Plate2");
    for (const Corner& corner : model[1].near.corners)
        if (corner.normal.y > 0.9f) EXPECT_GT(corner.openness, 0.95f);
}

TEST_F(Recipes, PiecesOfGroundFitTogetherAtEveryLevel) {
    Model model = Make(
        "- ground: {outline: [[-40, -30], [40, -30], [40, 30], [-40, 30]], corner: 7, hills: [{at: [-20, 0], radius: 25}]}\n");
    ASSERT_EQ(model[0].near.pieceStarts.size(), model[0].far.pieceStarts.size());
    EXPECT_GT(model[0].near.pieceStarts.size(), 6u);
    EXPECT_LT(model[0].far.triangles.size(), model[0].near.triangles.size() * 4 / 5);

    // The places on the rim of a piece are those that lie on an edge of one triangle only.
    using Place = std::pair<long, long>;
    auto rim = [](const Shape& shape, std::size_t piece) {
        std::map<std::pair<Place, Place>, int> edges;
        for (std::size_t i = shape.pieceStarts[piece]; i < shape.pieceStarts[piece + 1]; i++) {
            auto placeOf = [&](std::size_t index) {
                Vector3 at = shape.corners[shape.triangles[index]].position;
                return Place(std::lround(at.x * 100), std::lround(at.z * 100));
            };
            edges[std::minmax(placeOf(i), placeOf(i % 3 == 2 ? i - 2 : i + 1))]++;
        }
        std::set<Place> places;
        for (auto& [edge, count] : edges)
            if (count == 1) places.insert({edge.first, edge.second});
        return places;
    };
    // Behind these come those of the rim, whose far level has fewer corners.
    constexpr std::size_t grass = 4 * 3;
    for (std::size_t piece = 0; piece < grass; piece++)
        EXPECT_EQ(rim(model[0].near, piece), rim(model[0].far, piece)) << "piece " << piece;
}

/// No train shows through the meadow above it, and the far level, which the sun sees, shades no near one.
TEST_F(Recipes, AHillIsClosedBehindATunnelsWallAndLooksTheSameToTheSun) {
    Model model = Make(
        "- ground: {outline: [[-40, -30], [40, -30], [40, 30], [-40, 30]], cell: 2.4, "
        "hills: [{at: [-30, -11], radius: 30, height: 10}], portals: [[0, 0, 70]]}\n");
    // The highest of what lies there.
    auto heightAt = [](const Shape& shape, Vector2 place) {
        float height = -1e6f;
        for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
            Vector3 from[3];
            for (std::size_t k = 0; k < 3; k++)
                from[k] = shape.corners[shape.triangles[i + k]].position - Vector3{place.x, 0, place.y};
            auto area = [&](std::size_t a, std::size_t b) {
                return from[a].x * from[b].z - from[a].z * from[b].x;
            };
            float shares[3] = {area(1, 2), area(2, 0), area(0, 1)};
            float whole = shares[0] + shares[1] + shares[2];
            if (std::abs(whole) < 1e-4f) continue;
            float y = 0;
            bool isWithin = true;
            for (std::size_t k = 0; k < 3; k++) {
                isWithin &= shares[k] / whole > -1e-4f;
                y += from[k].y * shares[k] / whole;
            }
            if (isWithin) height = std::max(height, y);
        }
        return height;
    };
    Vector2 facing{std::sin(Radians(70)), std::cos(Radians(70))}, aside{facing.y, -facing.x};
    for (float ahead = -12; ahead <= 6; ahead += 0.37f)
        for (float right = -12; right <= 12; right += 0.41f) {
            Vector2 place = facing * ahead + aside * right;
            float near = heightAt(model[0].near, place);
            if (ahead < -0.7f && std::abs(right) < 5) EXPECT_GT(near, 8) << ahead << " " << right;
            if (ahead > -0.5f) EXPECT_NEAR(near, 0, 0.05f) << ahead << " " << right;
        }
    for (float x = -38; x < 38; x += 1.7f)
        for (float z = -28; z < 28; z += 1.9f)
            EXPECT_LT(heightAt(model[0].far, {x, z}) - heightAt(model[0].near, {x, z}), 0.15f)
                << x << " " << z;
}

TEST_F(Recipes, AFaceStaysWhenSomethingLeavesARimOfItFree) {
    struct Case {
        const char* cover;
        bool isNear;
        bool isFar;
    };
    const Case cases[] = {
        {"- box: {size: [7.4, 2, 15.4], bevel: 0, paint: brick, at: [0, .4, 0]}\n", true, true},
        {"- box: {size: [7.9, 2, 15.9], bevel: 0, paint: brick, at: [0, .4, 0]}\n", true, true},
        // From afar, one would not see the rim, but what lies right below the cover flickers through it.
        {"- box: {size: [7.98, .04, 15.98], bevel: 0, paint: brick, at: [0, .49, 0]}\n", true, false},
        {"- box: {size: [8, 2, 16], bevel: 0, paint: brick, at: [0, .5, 0]}\n", false, false},
        // Something open that stands further away does not matter.
        {"- box: {size: [8, 2, 16], bevel: 0, paint: brick, at: [0, .5, 0]}\n"
         "- planks: {size: [30, 30], plank: [3, 3], paint: brick, joint: brick, turn: [180, 0, 0], at: [0, 9, 0]}\n",
         false, false},
    };
    for (const Case& covered : cases) {
        SCOPED_TRACE(covered.cover);
        Model model = Make(std::string("- box: {size: [8, .5, 16], bevel: 0}\n") + covered.cover);
        Bake(model);
        auto hasTop = [](const Shape& shape) {
            return std::ranges::any_of(shape.triangles, [&](std::uint32_t index) {
                const Corner& corner = shape.corners[index];
                return corner.normal.y > 0.9f && corner.paint.color == Color::Hex(0xF6E7C8);
            });
        };
        EXPECT_EQ(hasTop(model[0].near), covered.isNear);
        EXPECT_EQ(hasTop(model[0].far), covered.isFar);
    }
}

TEST_F(Recipes, PavementsEndWhereASideRoadBegins) {
    Model model = Make("- road: {path: [[0, 0], [0, 40]], wide: 5, rightOpenings: [20, 4]}\n");
    std::set<std::pair<int, int>> ends;
    for (const Corner& corner : model[0].near.corners)
        if (std::abs(corner.normal.z) > 0.9f)
            ends.insert({int(std::lround(corner.position.z)) * (corner.position.x < 0 ? -1 : 1),
                         int(std::lround(corner.normal.z))});
    EXPECT_THAT(ends, testing::UnorderedElementsAre(Pair(0, -1), Pair(-40, 1), Pair(18, 1), Pair(22, -1),
                                                    Pair(40, 1)));
}

TEST_F(Recipes, HairEndsInTheBrimOfAHat) {
    Model model = Make("- person: {hat: brick, hair: leaf, coat: cream, trousers: cream, skin: cream}\n");
    for (const Corner& corner : model[0].near.corners)
        if (corner.paint.color == Color::Hex(0x6FA03F)) EXPECT_LT(corner.position.y, 1.7f);
}

/// From this side, every 4 cm of a figure 2 m tall. Nothing is transparent.
std::vector<Color> PictureOf(const Shape& shape, float turn) {
    constexpr int wide = 40, high = 50;
    std::vector<Color> picture(wide * high);
    std::vector<float> nearest(picture.size(), 1e6f);
    Shape turned = shape.Turned(0, turn, 0);
    for (std::size_t i = 0; i < turned.triangles.size(); i += 3) {
        const Corner* corners[3];
        for (std::size_t k = 0; k < 3; k++) corners[k] = &turned.corners[turned.triangles[i + k]];
        for (std::size_t cell = 0; cell < picture.size(); cell++) {
            float x = (float(cell % wide) + 0.51f) * 0.04f - 0.8f, y = (float(cell / wide) + 0.51f) * 0.04f;
            float shares[3];
            for (std::size_t k = 0; k < 3; k++) {
                Vector3 a = corners[(k + 1) % 3]->position, b = corners[(k + 2) % 3]->position;
                shares[k] = (a.x - x) * (b.y - y) - (a.y - y) * (b.x - x);
            }
            float whole = shares[0] + shares[1] + shares[2];
            // Turned away.
            if (whole > -1e-7f || std::ranges::any_of(shares, [](float share) { return share > 0; }))
                continue;
            float z = 0;
            for (std::size_t k = 0; k < 3; k++) z += corners[k]->position.z * shares[k] / whole;
            if (z >= nearest[cell]) continue;
            nearest[cell] = z;
            picture[cell] = corners[0]->paint.color;
        }
    }
    return picture;
}

TEST_F(Recipes, ShapesKeepTheirOutlineFromAfar) {
    /// From the middle to the outermost place at that height; less than 0 where there is nothing.
    auto reachAt = [](const Shape& shape, float y) {
        float reach = -1;
        for (std::size_t i = 0; i < shape.triangles.size(); i++) {
            Vector3 a = shape.corners[shape.triangles[i]].position;
            Vector3 b = shape.corners[shape.triangles[i % 3 == 2 ? i - 2 : i + 1]].position;
            if ((a.y < y) == (b.y < y)) continue;
            Vector3 at = Mix(a, b, (y - a.y) / (b.y - a.y));
            reach = std::max(reach, std::hypot(at.x, at.z));
        }
        return reach;
    };
    for (const char* recipe :
         {"- pine: {high: 10, seed: 4}\n", "- block: {wide: 8, deep: 7, floors: 2}\n",
          "- lathe: {profile: [[2.5, 0], [2.5, 2.6], [2.2, 3.8], [1.3, 4.8], [0, 5.2]], sides: 32}\n"}) {
        SCOPED_TRACE(recipe);
        Model model = Make(recipe);
        float sum = 0;
        int count = 0;
        for (float y = 0.05f; y < 11; y += 0.1f) {
            float near = reachAt(model[0].near, y), far = reachAt(model[0].far, y);
            if (near < 0 && far < 0) continue;
            sum += std::abs(near - far);
            count++;
        }
        EXPECT_LT(sum / float(count), 0.1f);
    }
}

/// They change to their far level where they are still 60 pixels high.
TEST_F(Recipes, PeopleKeepTheirClothesFromAfar) {
    for (const char* clothes : {"", ", hat: brick", ", skirt: true", ", hat: brick, skirt: true"}) {
        Model model = Make(std::string("- person: {coat: leaf, trousers: road, skin: cream, hair: earth") +
                           clothes + "}\n");
        Bake(model);
        EXPECT_LT(model[0].far.triangles.size() / 3, 160u) << clothes;
        for (float turn : {0.f, 90.f, 180.f, 225.f}) {
            std::vector<Color> near = PictureOf(model[0].near, turn), far = PictureOf(model[0].far, turn);
            int covered = 0, different = 0;
            for (std::size_t i = 0; i < near.size(); i++) {
                covered += !(near[i] == Color());
                different += !(near[i] == far[i]);
            }
            EXPECT_GT(covered, 300);
            EXPECT_LT(different, covered / 4) << clothes << " turned by " << turn;
        }
    }
}

/// Neighbours on a long track change to their far level at different moments.
TEST_F(Recipes, BothLevelsOfATrackLookTheSame) {
    Model model = Make("- track: {path: [[-40, 0], [40, 0]], tracks: 2}\n");
    Bake(model);
    const Shape &near = model[0].near, &far = model[0].far;
    EXPECT_LT(far.triangles.size(), near.triangles.size());
    int seen = 0;
    for (const Corner& corner : far.corners) {
        if (corner.normal.y < 0.5f) continue;
        seen++;
        bool isSame = std::ranges::any_of(near.corners, [&](const Corner& other) {
            return Distance(other.position, corner.position) < 0.01f &&
                   Dot(other.normal, corner.normal) > 0.9f && other.paint.color == corner.paint.color &&
                   std::abs(other.openness - corner.openness) < 0.02f;
        });
        EXPECT_TRUE(isSame) << corner.position.x << " " << corner.position.y << " " << corner.position.z;
    }
    EXPECT_GT(seen, 100);

    // Nothing is missing that one sees from above or from the side.
    auto visibleArea = [](const Shape& shape) {
        float area = 0;
        for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
            auto at = [&](std::size_t corner) { return shape.corners[shape.triangles[i + corner]].position; };
            Vector3 twice = Cross(at(1) - at(0), at(2) - at(0));
            if (twice.y > -0.5f * Length(twice)) area += Length(twice) / 2;
        }
        return area;
    };
    EXPECT_NEAR(visibleArea(far) / visibleArea(near), 1, 0.001f);
}

TEST_F(Recipes, SleepersOfAClosedTrackDoNotTouch) {
    // Whatever is left when its length is divided into sleepers.
    for (float side : {40.f, 40.1f, 40.2f, 40.3f}) {
        std::string far = std::to_string(side);
        Model model = Make("- track: {closed: true, path: [[0, 0], [" + far + ", 0], [" + far + ", " + far +
                           "], [0, " + far + "]]}\n");
        // Each has four corners above; their middle is where it lies.
        std::vector<Vector3> sleepers;
        int corners = 0;
        for (const Corner& corner : model[0].near.corners) {
            if (corner.normal.y < 0.9f || std::abs(corner.position.y - 0.66f) > 0.001f) continue;
            if (corners++ % 4 == 0) sleepers.push_back({});
            sleepers.back() += corner.position / 4;
        }
        EXPECT_NEAR(float(sleepers.size()), 4 * side / 1.25f, 1);
        for (std::size_t i = 0; i < sleepers.size(); i++)
            EXPECT_GT(Distance(sleepers[i], sleepers[(i + 1) % sleepers.size()]), 0.8f) << side << " " << i;
    }
}

TEST_F(Recipes, MarksChangeWithEveryFileThatAModelUses) {
    Write("parts/inner.yaml", "- box:\n");
    Write("parts/outer.yaml", "- model: {use: parts/inner}\n");
    Write("model.yaml", "- model: {use: parts/outer}\n");
    Write("other.yaml", "- box:\n");
    std::string model = Sources(folder).GetMark("model.yaml");
    std::string other = Sources(folder).GetMark("other.yaml");
    EXPECT_EQ(Sources(folder).GetMark("model.yaml"), model);
    Write("parts/inner.yaml", "- box: {size: [2, 2, 2]}\n");
    EXPECT_NE(Sources(folder).GetMark("model.yaml"), model);
    EXPECT_EQ(Sources(folder).GetMark("other.yaml"), other);
    Write("paints.yaml", "cream: 000000\n");
    EXPECT_NE(Sources(folder).GetMark("other.yaml"), other);

    Write("tower.gltf", R"({"images": [{"uri": "paint.png"}], "buffers": [{"uri": "data:,"}]})");
    Write("paint.png", "red");
    std::string tower = Sources(folder).GetMark("tower.gltf");
    Write("paint.png", "blue");
    EXPECT_NE(Sources(folder).GetMark("tower.gltf"), tower);

    std::string file = WriteGlb(Make("- box:\n"), "0123");
    EXPECT_TRUE(HasMark(file, "0123"));
    EXPECT_FALSE(HasMark(file, "4567"));
}

TEST_F(Recipes, TheSameRecipeGivesTheSameBytes) {
    auto bytes = [&] {
        Model model = Make(
            "- blob: {size: [3, 3, 3], detail: 3}\n- box: {size: [9, 1, 9], repeat: [2, 5], tint: .1}\n");
        Bake(model);
        return WriteGlb(model, "mark");
    };
    EXPECT_TRUE(bytes() == bytes());
}

TEST_F(Recipes, ModelsOfOtherProgramsAreReducedAndKeepNamedParts) {
    // A finely divided ball on a mast, written by ourselves as if by another program.
    Model source = Make(
        "- blob: {size: [3, 3, 3], detail: 3, lumps: 0, at: [0, 5, 0]}\n"
        "- box: {name: Sails, size: [4, .2, .2], at: [0, 5, 3]}\n"
        "- box: {name: Door, at: [2, 0, 0]}\n"
        "- point: {name: Light, at: [0, 9, 0]}\n");
    std::ofstream(folder / "parts/ball.glb", std::ios::binary) << WriteGlb(source, "");

    Model model = Make("- model: {use: parts/ball, keep: [Sails], at: [10, 0, 0]}\n");
    std::vector<std::string> names;
    for (const ModelPart& part : model) names.push_back(part.name);
    EXPECT_THAT(names, testing::UnorderedElementsAre("", "Sails", "Light"));
    EXPECT_TRUE(AreClose(model[1].position, Vector3{10, 5, 3}));
    std::size_t near = model[0].near.triangles.size();
    EXPECT_GT(near, 1280u * 3);
    EXPECT_LT(model[0].far.triangles.size(), near / 4);
    for (const Corner& corner : model[0].far.corners) {
        float away = Distance(corner.position, Vector3{10, 5, 0});
        if (corner.position.x < 11.5f) EXPECT_NEAR(away, 3, 0.4f);
    }
}

TEST_F(Recipes, ReducedModelsKeepTheirFieldsOfColour) {
    // A finely divided wall with a sign of a metre and a thin stripe, painted corner by corner.
    Model source(1);
    Shape& wall = source[0].near;
    constexpr int count = 61;
    for (int y = 0; y < count; y++)
        for (int x = 0; x < count; x++) {
            bool isSign = x >= 20 && x <= 26 && y >= 30 && y <= 36;
            bool isStripe = y >= 10 && y <= 11 && x >= 10 && x <= 50;
            wall.AddCorner({float(x) / 6, float(y) / 6, std::sin(float(x) / 20)}, Vector3::Forward(),
                           {Color::Hex(isSign     ? 0xFF0000
                                       : isStripe ? 0x0000FF
                                                  : 0xFFFFFF)});
            std::uint32_t corner = std::uint32_t(y * count + x);
            if (x > 0 && y > 0) wall.AddQuad(corner, corner - 1, corner - count - 1, corner - count);
        }
    std::ofstream(folder / "wall.glb", std::ios::binary) << WriteGlb(source, "");

    testing::internal::CaptureStdout();
    Model model = MakeModel(Sources(folder), "wall.glb");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "wall.glb: reduced from 7200 to 4000 triangles\n");
    // The mean colour: how much of the wall the sign and the stripe cover.
    auto meanOf = [](const Shape& shape) {
        Vector3 sum;
        float whole = 0;
        for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
            const Corner* corner[3];
            for (std::size_t k = 0; k < 3; k++) corner[k] = &shape.corners[shape.triangles[i + k]];
            float area = Length(
                Cross(corner[1]->position - corner[0]->position, corner[2]->position - corner[0]->position));
            for (const Corner* each : corner) sum += each->paint.color.ToVector().Xyz() * area / 3;
            whole += area;
        }
        return sum / whole;
    };
    Vector3 mean = meanOf(wall);
    for (const Shape* shape : {&model[0].near, &model[0].far})
        EXPECT_LT(Distance(meanOf(*shape), mean), 0.002f) << shape->triangles.size() / 3 << " triangles";
    EXPECT_LT(model[0].far.triangles.size() / 3, 700u);
}

}  // namespace
}  // namespace ModelTool

/*
 * Opens the scene of each puzzle row in turn and checks its kit: that it can be finished from
 * either end of the tray, that parts which look the same are listed as exchangeable, and that a
 * part is accepted wherever it would look right. Load comes first in each round, since it fills
 * kit. The two tests about looks then call Build on each part before they read ExchangableItems.
 * Looks are compared coarsely by LookOf, through size and mean corner, and finely by Likeness,
 * through coloured dots on the surface.
 */
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "game/master_data/MPlamoMode.h"
#include "game/puzzle/tests/KitTest.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/ui/texts/TextManager.h"

using namespace Engine;

namespace {

/// The kits of the game.
class KitsTest : public KitTest {
protected:
    // Alone, without the puzzle that they would bring.
    KitsTest() { loader->PreStartLoading(); }
    // Pairs with PreStartLoading in the constructor, so that the two calls enclose the whole test,
    // SetUp and TearDown included.
    ~KitsTest() override { loader->FinishLoading(); }

    /// False when the player cannot go on. Parts are taken from the end of the tray as well as from its
    /// beginning.
    bool Finish(const Ref<ModelPartsBase>& base, bool fromTheEnd) {
        // Works on a copy of the parts, so that reversing the tray leaves the base as it is.
        registry->SetCurrentBase(base);
        std::vector<Ref<ModelParts>> tray = base->Parts();
        if (fromTheEnd) std::ranges::reverse(tray);
        auto fits = [this](const auto& part) {
            return registry->IsPlacable(part) && registry->IsCompleted(part);
        };
        // The search starts from the front again after each placement, because a part may fit only
        // once a later one of the tray is in. Placed parts stay in the tray, so the loop ends only
        // if fits turns false for them.
        for (auto next = std::ranges::find_if(tray, fits); next != tray.end();
             next = std::ranges::find_if(tray, fits)) {
            (*next)->AdjustDummyTransform();
            registry->AddPlaced(*next);
        }
        // Also reached when no part fits any more; parts left over then make this false.
        return registry->IsCompleted(base);
    }

    void CheckPart(const Ref<ModelParts>& part) {
        const std::string& name = part->GetSceneObject()->Name();
        EXPECT_FALSE(part->IsEmptyParts()) << name;
        EXPECT_LT(Distance(part->GetTransform()->LocalScale(), Vector3::One()), 1e-5f) << name;
        EXPECT_EQ(registry->Find(part->Id()), part) << name;
        EXPECT_TRUE(Zelk::TextManager::Instance()->ContainsKey("parts/" + part->PartsName()))
            << part->PartsName();
        // What lies turned in the tray fits only when the model can be turned.
        const Ref<ModelPartsBase>& base = part->ParentModelBase();
        // The base is dereferenced below. The assertion leaves only this function, so the caller
        // goes on with the next part.
        ASSERT_TRUE(base) << name;
        EXPECT_TRUE(part->GetRotation() == ModelParts::Rot::Rot0 ||
                    (!base->NoRotation && !base->FixedViewCamera))
            << name;
    }

    // Calls Step at most 100 times, so that a load without end fails instead of hanging. A fatal
    // assertion returns from here only, which is why callers wrap the call in
    // ASSERT_NO_FATAL_FAILURE; kit is replaced only after a good load.
    void Load(const std::string& scene) {
        std::shared_ptr<SceneLoad> load = Scenes::Load(scene);
        for (int i = 0; i < 100 && !load->IsDone(); i++) Step();
        ASSERT_TRUE(load->IsDone() && !load->HasFailed());
        kit = PuzzleKit::Open();
    }

    /// As a part lies in the tray.
    static Quaternion TurnOf(const ModelParts& part) {
        // The rotation counts quarter turns, so a value of 1 adds 90 degrees. It stands on the
        // left and is thus applied after the part's own rotation, about the vertical axis of the
        // world.
        return Quaternion::Euler({0, 90 * float(part.GetRotation()), 0}) * part.GetTransform()->Rotation();
    }
    /// How large it is there, and where in this room most of its corners are.
    static std::array<Vector3, 2> LookOf(const ModelParts& part) {
        // Corners go into the part's own space and then through its turn, so where the part stands
        // no longer matters, only how it lies.
        Matrix4x4 toPart = part.GetTransform()->WorldToLocal();
        Quaternion turn = TurnOf(part);
        Bounds seen;
        Vector3 sum;
        int count = 0;
        part.GetSceneObject()->ForEachComponentInChildren<MeshRenderer>([&](MeshRenderer& renderer) {
            if (!renderer.GetMesh()) return;
            Matrix4x4 toWorld = renderer.GetTransform()->LocalToWorld();
            for (Vector3 corner : renderer.GetMesh()->Positions()) {
                Vector3 point = turn * toPart.Point(toWorld.Point(corner));
                // The box begins at the first corner, so that nothing a default Bounds holds gets
                // into the size.
                if (count++ == 0) seen = {point, {}};
                seen.Encapsulate(point);
                sum += point;
            }
        });
        // The mean is taken relative to the middle of the box, which tells apart parts of equal
        // size with their corners on different sides: x of 0, 0, 0 and 4 gives 1 - 2 = -1, while
        // 0, 4, 4 and 4 gives 3 - 2 = 1. The max avoids a division by zero when there is no mesh.
        return {seen.Size(), sum / float(std::max(count, 1)) - seen.center};
    }

    /// The model was turned until the place lies like that.
    static void ExpectFit(const ModelParts& part, const Ref<ModelParts>& place, Quaternion turn) {
        SCOPED_TRACE(part.GetSceneObject()->Name() + " at the place of " + place->GetSceneObject()->Name());
        // A part need not list itself for its own place.
        if (place != &part) EXPECT_THAT(part.ExchangableItems, testing::Contains(place));
        // The turn that the part still lacks, as an angle about y, rounded to quarters and brought
        // into 0 to 3. For -90 degrees that is -1 + 4 = 3, which tests bit 2 of GetAcceptRot; 180
        // degrees gives 2 and tests bit 1. No turn at all needs no bit.
        float way = (turn * TurnOf(part).Inverse()).ToEuler().y;
        int quarters = (int(std::lround(way / 90)) + 4) % 4;
        EXPECT_TRUE(quarters == 0 || int(place->GetAcceptRot()) & 1 << (quarters - 1)) << quarters;
    }

    std::shared_ptr<Zelk::SceneLoader> loader = std::make_shared<Zelk::SceneLoader>("");
};

TEST_F(KitsTest, EachCanBeFinishedInAnyOrder) {
    for (const MPlamoMode* puzzle : MPlamoMode::All()) {
        std::string scene(puzzle->SceneName);
        SCOPED_TRACE(scene);
        for (bool fromTheEnd : {false, true}) {
            // Loaded anew for each direction, because Finish leaves its parts placed.
            ASSERT_NO_FATAL_FAILURE(Load(scene));
            for (const auto& part : kit.partsList) CheckPart(part);
            for (const auto& base : kit.baseList) {
                EXPECT_TRUE(Finish(base, fromTheEnd)) << base->modelBaseName;
                EXPECT_TRUE(Zelk::TextManager::Instance()->ContainsKey("parts/" + base->modelBaseName));
            }
            // Bases were finished in the order of the list, so this also makes sure that the root
            // came after the others.
            EXPECT_EQ(kit.baseList.back(), kit.root);
            EXPECT_TRUE(registry->IsCompletedAll());
        }
    }
}

/// Nobody can tell them apart in the tray.
TEST_F(KitsTest, PartsThatLookTheSameMayStandInForEachOther) {
    // Limits the sum of both distances: 0.02 in size and 0.02 in the middle are already too much.
    constexpr float tolerance = 0.03f;
    for (const MPlamoMode* puzzle : MPlamoMode::All()) {
        std::string scene(puzzle->SceneName);
        SCOPED_TRACE(scene);
        ASSERT_NO_FATAL_FAILURE(Load(scene));
        // Build has run for each part, with the complete list, before the first ExchangableItems
        // is read.
        for (const auto& part : kit.partsList) part->Build(kit.partsList);
        for (const auto& part : kit.partsList)
            for (const auto& other : kit.partsList) {
                // Only parts of the same base are compared. Each pair comes up in both orders, so
                // the parts must list each other.
                if (part == other || part->ParentModelBase() != other->ParentModelBase()) continue;
                auto [size, middle] = LookOf(*part);
                auto [otherSize, otherMiddle] = LookOf(*other);
                if (Distance(size, otherSize) + Distance(middle, otherMiddle) > tolerance) continue;
                SCOPED_TRACE(part->GetSceneObject()->Name() + " and " + other->GetSceneObject()->Name());
                EXPECT_THAT(part->ExchangableItems, testing::Contains(other));
                // Looking alike is not enough: they must also lie the same way round, within a
                // degree.
                EXPECT_LT(Angle(TurnOf(*part), TurnOf(*other)), 1);
            }
    }
}

/// What somebody sees of a part from all sides: dots all over it, each in the colour of its paint.
class Likeness {
public:
    // The corners are written out by index, three for each triangle, so shared ones are repeated;
    // Draw counts on that. Each position needs a colour at the same index.
    Likeness(const ModelParts& part, Quaternion turn) {
        Matrix4x4 toPart = part.GetTransform()->WorldToLocal();
        part.GetSceneObject()->ForEachComponentInChildren<MeshRenderer>([&](MeshRenderer& renderer) {
            const Ref<Mesh>& mesh = renderer.GetMesh();
            if (!mesh) return;
            Matrix4x4 toSeen = toPart * renderer.GetTransform()->LocalToWorld();
            std::vector<Vector3> places = mesh->Positions();
            std::vector<Vector4> paints = mesh->Get(VertexAttribute::Color);
            for (int index : mesh->Indices()) {
                auto i = std::size_t(index);
                corners.push_back({turn * toSeen.Point(places[i]), {paints[i].x, paints[i].y, paints[i].z}});
            }
        });
        if (!corners.empty()) bounds = {corners.front().place, {}};
        for (const Dot& corner : corners) bounds.Encapsulate(corner.place);
    }

    // Compares the cheap sizes first and draws dots only for pairs that pass. The count goes one
    // way: dots of this one without a counterpart in the other. The limit is strict, so of 1000
    // dots 4 may be strange but not 5, and a likeness without dots is like nothing.
    bool IsLike(Likeness& other) {
        if (Distance(bounds.Size(), other.bounds.Size()) > Nearby()) return false;
        Draw();
        other.Draw();
        constexpr float share = 0.005f;
        auto strange = std::ranges::count_if(dots, [&](const Dot& dot) { return !other.Has(dot); });
        return float(strange) < share * float(dots.size());
    }

private:
    struct Dot {
        Vector3 place;
        Vector3 paint;
    };
    using Cell = std::array<int, 3>;

    // Is the spacing of the dots, the edge of a cell and the distance at which dots match, all in
    // one. A box of 3 by 4 by 0 has a diagonal of 5 and gives 0.125. The box must have some size,
    // since others divide by this.
    float Nearby() const { return 0.025f * Length(bounds.Size()); }
    /// Only once somebody wants to see them: most differ in size.
    void Draw() {
        for (std::size_t i = 0; i < corners.size(); i += 3) Cover(&corners[i]);
        // With no corners left a second call does nothing, so the dots of a held part are drawn
        // once and serve all later comparisons.
        corners.clear();
    }
    void Cover(const Dot* triangle) {
        // Places are taken from the middle of the box, so that two likenesses can be laid over
        // each other wherever they stand.
        Vector3 corner = triangle->place - bounds.center;
        Vector3 sides[] = {triangle[1].place - triangle->place, triangle[2].place - triangle->place};
        // One step more than fits into the longer of the two sides, so that dots along them are
        // closer than Nearby. A side of 1 with Nearby at 0.3 gives 1 + 3 = 4 steps of 0.25. The
        // inner loop stops at count - i to stay within the triangle, which makes 15 dots here.
        int count = 1 + int(std::max(Length(sides[0]), Length(sides[1])) / Nearby());
        for (int i = 0; i <= count; i++)
            for (int j = 0; j <= count - i; j++) {
                Vector3 place = corner + (sides[0] * float(i) + sides[1] * float(j)) / float(count);
                dots.push_back({place, triangle->paint});
                cells[CellOf(place)].push_back(dots.back());
            }
    }
    Cell CellOf(Vector3 place) const {
        // Rounding down rather than towards zero keeps the cells equally wide on both sides of the
        // middle: -0.5 goes to -1 and 0.5 to 0.
        Vector3 cell = place / Nearby();
        return {int(std::floor(cell.x)), int(std::floor(cell.y)), int(std::floor(cell.z))};
    }
    bool Has(const Dot& dot) const {
        constexpr float shade = 0.2f;
        Cell middle = CellOf(dot.place);
        // Reads i as three digits of base 3, each shifted to -1, 0 or 1, to visit the cell and its
        // neighbours; 13 is the cell itself. A cell is as wide as the matching distance, so a near
        // dot cannot lie further out.
        for (int i = 0; i < 27; i++) {
            auto cell = cells.find({middle[0] + i % 3 - 1, middle[1] + i / 3 % 3 - 1, middle[2] + i / 9 - 1});
            if (cell == cells.end()) continue;
            for (const Dot& other : cell->second)
                if (Distance(other.place, dot.place) < Nearby() && Distance(other.paint, dot.paint) < shade)
                    return true;
        }
        return false;
    }

    std::vector<Dot> corners;  // Three for each triangle, until the dots are drawn.
    std::vector<Dot> dots;
    // Copies of the dots by their cell, so that Has searches only the neighbourhood.
    std::map<Cell, std::vector<Dot>> cells;
    Bounds bounds;
};

/// Also into the place of another part, and after the model was turned.
TEST_F(KitsTest, APartFitsWhereverItLooksAsIfItDid) {
    for (const MPlamoMode* puzzle : MPlamoMode::All()) {
        std::string scene(puzzle->SceneName);
        SCOPED_TRACE(scene);
        ASSERT_NO_FATAL_FAILURE(Load(scene));
        // Takes the root's rotation off both sides of the comparison, so that boxes are measured
        // along the axes of the kit and not of the world.
        Quaternion toKit = kit.root->GetTransform()->Rotation().Inverse();
        for (const auto& part : kit.partsList) part->Build(kit.partsList);
        for (const auto& base : kit.baseList) {
            // The model cannot be turned here, so there are no turned places to try.
            if (base->FixedViewCamera || base->NoRotation) continue;
            std::vector<Likeness> held;
            // Keeps the order of Parts, because the index into held is used for Parts again below.
            for (const auto& part : base->Parts()) held.emplace_back(*part, toKit * TurnOf(*part));
            for (int turns = 0; turns < 4; turns++)
                for (const auto& place : base->Parts()) {
                    // How the place lies once the model has been turned by that many quarters.
                    // Unlike in TurnOf, the turn that its own part has in the tray is left out.
                    Quaternion turn =
                        Quaternion::Euler({0, 90 * float(turns), 0}) * place->GetTransform()->Rotation();
                    Likeness wanted(*place, toKit * turn);
                    for (std::size_t i = 0; i < held.size(); i++)
                        if (held[i].IsLike(wanted)) ExpectFit(*base->Parts()[i], place, turn);
                }
        }
    }
}

}  // namespace

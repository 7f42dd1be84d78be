/*
 * Checks that masks cut both what is drawn and what can be touched, by probing single pixels of a
 * screen of 64 x 32. The scenes place their rectangles so that a pixel lies inside one mask and
 * outside another. Hole goes the other way: it clears the masks' stencil bits where its graphic
 * lies, so that later graphics under the same masks leave that place free.
 */
#include "engine/ui/Mask.h"

#include "engine/graphics/Material.h"
#include "engine/ui/Modifiers.h"
#include "engine/ui/Picture.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

constexpr Color32 red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, nothing{0, 0, 0, 0};

/// Takes its graphic's shape out of the masks above, for all that comes later.
class Hole : public UiComponent, public MaterialModifier {
public:
    static const Type<Hole> type;
    Ref<Material> ModifyMaterial(const Ref<Material>&) override {
        // The bits that the masks above this object have set, which are the ones to be cleared.
        int bits = Mask::Bits(Mask::DepthOf(*GetSceneObject()));
        Ref<Material> material = New<Material>(Shader::TryFind("Zelk/UI/Default"));
        material->SetStencil({bits, Comparison::Always, Stencil::Operation::Zero, 0, bits});
        // Only the stencil may change; with colour the graphic would cover what is to be seen
        // through the hole.
        material->SetWritesColor(false);
        return material;
    }
};
const Type<Hole> Hole::type{"TestHole", UiComponent::type};

class MaskTest : public UiTest {};

TEST_F(MaskTest, MasksCutWhatLiesBelowThem) {
    Read(R"(
UI:
  +Canvas:
  Outer:
    rect: bottom-left 10 0 20 32
    +RectMask:
    Inner:
      rect: bottom-left 0 10 40 10
      +Picture: {color: "#FF000000"}
      +Mask: {showsGraphic: false}
      Content: {rect: bottom-left -100 -100 300 300, +Picture: {color: "#0000FF"}}
    After: {rect: bottom-left 0 25 60 7, +Picture: {color: "#00FF00"}}
  Free: {rect: bottom-left 0 0 64 5, +Picture: {color: "#FF0000"}}
)");
    Step();
    // Inside both masks. The inner one cuts by its picture's shape, although that picture is fully
    // transparent.
    EXPECT_EQ(Shown(15, 15), blue);
    EXPECT_EQ(Shown(15, 22), nothing);  // Beyond the inner mask.
    EXPECT_EQ(Shown(5, 15), nothing);   // Beyond the outer one.
    // Within the inner mask, which reaches from x = 10 to 50, but right of the outer one, which
    // ends at 30.
    EXPECT_EQ(Shown(35, 15), nothing);
    // A sibling of the inner mask, so only the outer one cuts it.
    EXPECT_EQ(Shown(15, 28), green);
    EXPECT_EQ(Shown(35, 28), nothing);
    EXPECT_EQ(Shown(60, 2), red);
    // Touches go where something is seen.
    EXPECT_TRUE(Get<Picture>("Outer/Inner/Content").Contains({15, 15}));
    EXPECT_FALSE(Get<Picture>("Outer/Inner/Content").Contains({15, 22}));
    EXPECT_FALSE(Get<Picture>("Outer/Inner/Content").Contains({35, 15}));

    // Now only the inner mask is left, and x = 35 lies within it.
    Get<Mask>("Outer").SetEnabled(false);
    Get<Mask>("Outer/Inner").SetShowsGraphic(true);
    Step();
    EXPECT_EQ(Shown(35, 15), blue);
    EXPECT_EQ(Shown(15, 22), nothing);
}

TEST_F(MaskTest, RoundMasksAreRound) {
    Read(R"(
UI:
  +Canvas:
  Round:
    rect: bottom-left 0 10 32 20
    +Plate: {style: {radius: 10}}
    +Mask: {showsGraphic: false}
    Content: {rect: fill -20, +Picture: {color: "#FF0000"}}
)");
    Step();
    EXPECT_EQ(Shown(16, 20), red);
    EXPECT_EQ(Shown(1, 20), red);
    // The corner's circle has its centre at (10, 20) and a radius of 10; this pixel is about 12
    // away, while (1, 20) is within reach.
    EXPECT_EQ(Shown(1, 11), nothing);
    EXPECT_EQ(Shown(16, 8), nothing);  // Where the plate's shadow would be.
}

TEST_F(MaskTest, HolesLetTheRestBeSeen) {
    Read(R"(
UI:
  +Canvas:
  Button: {rect: bottom-left 8 8 16 16, +Picture: {color: "#00FF00"}}
  Top:
    rect: fill
    +RectMask:
    Hole: {rect: bottom-left 8 8 16 16, +Picture: {raycastTarget: false}, +TestHole: }
    Cover: {rect: fill, +Picture: {color: "#FF0000"}}
)");
    Step();
    EXPECT_EQ(Shown(4, 4), red);
    // The hole comes before the cover in the scene, so the cover is kept out here and the button
    // beneath is seen.
    EXPECT_EQ(Shown(12, 12), green);
    Get<Hole>("Top/Hole").SetEnabled(false);
    // Has the material asked for again, this time without the hole's change.
    Get<Picture>("Top/Hole").MarkDirty(GraphicPart::Material);
    Step();
    EXPECT_EQ(Shown(12, 12), red);
}

}  // namespace
}  // namespace Engine

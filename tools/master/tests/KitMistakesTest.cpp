/*
 * Writes small kits into a temporary content folder and compares the mistakes found in them, with
 * their lines and their order. One kit is in order, and the others each break some rules. The
 * texts and the model of the house serve all of them, while the scene is written anew each time.
 * As ElementsAre wants the whole list, a mistake too many fails as well as one too few.
 */
#include <gmock/gmock.h>

#include "Kits.h"
#include "engine/base/Files.h"

namespace {

using Engine::Files;
using testing::ElementsAre;

TEST(KitMistakesTest, EachHasItsPlace) {
    std::string folder = testing::TempDir() + "kits" + std::to_string(getpid());
    for (const char* each : {"/models", "/scenes", "/texts"}) Files::CreateFolder(folder + each);
    // The last kit names 'car' and 'hub', which are left out here.
    Files::Write(folder + "/texts/Kits.yaml",
                 "{parts/house: , parts/wall: , parts/cart: , parts/wheel: , parts/lamp: }");
    Files::Write(folder + "/models/paints.yaml", "white: FFFFFF");
    // The model has the parts Wall1 and Wall2, but no Wall3.
    Files::Write(folder + "/models/house.yaml",
                 "- piece: {name: Wall, repeat: [2, 3], of: [{box: {size: [1, 1, 1], paint: white}}]}");
    auto find = [&](const std::string& parts) {
        Files::Write(folder + "/scenes/House.yaml",
                     "Kit:\n  +ModelPartsBase: {modelBaseName: house}\n  model: house\n" + parts);
        return FindKitMistakes(folder, "House");
    };

    // Wall1 is a part only through 'each', and so is Cart. Wheel may name Cart without a circle,
    // as Cart lies above it. There are no files for the models 'wheel' and 'lamp', and none is
    // asked for, since a part with a model of its own is not compared with that of its parent.
    EXPECT_THAT(find(R"(
  each: {+ModelParts: {partsName: wall}}
  Wall1:
  Wall2: {+ModelParts: {partsName: wall, dependentList: [Wall1]}}
  Cart:
    +ModelPartsBase: {modelBaseName: cart}
    use: cart
    Wheel: {model: wheel, +ModelParts: {partsName: wheel, dependentList: [Cart, Wall1]}}
    Lamp: {model: lamp, +ModelParts: {partsName: lamp}, Tab: {+ModelPartsGlue: {target: Wheel/Spot}}}
)"),
                ElementsAre());
    // Wall2 has two mistakes in one list, and both are told. The one about waiting comes last, as
    // circles are sought after all other checks.
    EXPECT_THAT(find(R"(
  Wall1: {+ModelParts: }
  Wall3: {+ModelParts: {partsName: wall}}
  Wall2: {+ModelParts: {partsName: wall, dependentList: [Wal1, Wall2]}}
)"),
                ElementsAre("scenes/House.yaml:5: 'Wall1' needs a partsName, which the player reads",
                            "scenes/House.yaml:6: the model 'house' has no part 'Wall3'",
                            "scenes/House.yaml:7: there is no part 'Wal1'",
                            "scenes/House.yaml:7: 'Wall2' waits for itself"));
    // One waits for a list, one for glue, and a sub-assembly for what belongs to it.
    EXPECT_THAT(find(R"(
  Wall1: {+ModelParts: {partsName: wall, obstacleList: [Wall2]}}
  Wall2: {+ModelParts: {partsName: wall}, Tab: {+ModelPartsGlue: {target: Cart}}}
  Cart:
    +ModelParts: {partsName: cart}
    +ModelPartsBase: {modelBaseName: cart}
    Wheel:
      model: wheel
      +ModelParts:
        partsName: wheel
        dependentList: [Wall2]
)"),
                ElementsAre("scenes/House.yaml:14: 'Wall2', 'Cart' and 'Wheel' wait for one another"));
    // Lamp and Wheel both depend on this broken model, yet its mistake is expected once.
    Files::Write(folder + "/models/cart.yaml", "- bax: {}");
    EXPECT_THAT(find(R"(
  Wall1: {+ModelParts: {partsName: wall}}
  Cart:
    +ModelPartsBase: {modelBaseName: cart}
    model: cart
    Lamp: {+ModelParts: {partsName: lamp}}
    Wheel: {+ModelParts: {partsName: wheel}}
)"),
                ElementsAre("models/cart.yaml:1: no part \"bax\""));
    // What can be put together, but not finished or read.
    EXPECT_THAT(find(R"(
  Wall1:
    +ModelParts: {partsName: wall}
    Lamp: {model: lamp, +ModelParts: {partsName: lamp}}
  Cart:
    +ModelPartsBase: {modelBaseName: car, NoRotation: true}
    Wheel: {model: wheel, +ModelParts: {partsName: wheel, rot: Rot90}}
    Hub: {model: wheel, +ModelParts: {partsName: hub}}
Lamp: {model: lamp, +ModelParts: {partsName: lamp}}
)"),
                ElementsAre("scenes/House.yaml:9: there is no text 'parts/car' in texts/Kits.yaml",
                            "scenes/House.yaml:7: 'Wall1' needs a ModelPartsBase, as 'Lamp' is a part of it",
                            "scenes/House.yaml:10: 'Wheel' would never fit, as 'Cart' cannot be turned",
                            "scenes/House.yaml:11: there is no text 'parts/hub' in texts/Kits.yaml",
                            "scenes/House.yaml:12: 'Lamp' needs an object with a ModelPartsBase above it"));
    // A failed EXPECT does not end the test, so the folder is deleted after one too.
    Files::Delete(folder);
}

}  // namespace

#include <gmock/gmock.h>

#include "Kits.h"
#include "engine/base/Files.h"

namespace {

using Engine::Files;
using testing::ElementsAre;

TEST(KitMistakesTest, EachHasItsPlace) {
    std::string folder = testing::TempDir() + "kits" + std::to_string(getpid());
    for (const char* each : {"/models", "/scenes"}) Files::CreateFolder(folder + each);
    Files::Write(folder + "/models/paints.yaml", "white: FFFFFF");
    Files::Write(folder + "/models/house.yaml",
                 "- piece: {name: Wall, repeat: [2, 3], of: [{box: {size: [1, 1, 1], paint: white}}]}");
    auto find = [&](const std::string& parts) {
        Files::Write(folder + "/scenes/House.yaml", "Kit:\n  +ModelPartsBase:\n  model: house\n" + parts);
        return FindKitMistakes(folder, "House");
    };

    EXPECT_THAT(find(R"(
  each: {+ModelParts: {partsName: wall}}
  Wall1:
  Wall2: {+ModelParts: {partsName: wall, dependentList: [Wall1]}}
  Cart:
    +ModelPartsBase:
    use: cart
    Wheel: {model: wheel, +ModelParts: {partsName: wheel, dependentList: [Cart, Wall1]}}
    Lamp: {model: lamp, +ModelParts: {partsName: lamp}, Tab: {+ModelPartsGlue: {target: Wheel/Spot}}}
)"),
                ElementsAre());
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
    +ModelPartsBase:
    Wheel:
      model: wheel
      +ModelParts:
        partsName: wheel
        dependentList: [Wall2]
)"),
                ElementsAre("scenes/House.yaml:14: 'Wall2', 'Cart' and 'Wheel' wait for one another"));
    Files::Delete(folder);
}

}  // namespace

#include "zelk/rendering/materials/SpecShaderManager.h"

#include <gtest/gtest.h>

#include "engine/graphics/Graphics.h"

namespace Zelk {
namespace {

TEST(SpecShaderManager, ShadersSeeExactlyOneLevel) {
    const Ref<SpecShaderManager>& manager = SpecShaderManager::Instance();
    auto keywords = [] {
        std::string on;
        for (const char* name : {"ZELK_SPEC_LOW", "ZELK_SPEC_MEDIUM", "ZELK_SPEC_HIGH"})
            on += Graphics::Globals().IsKeywordOn(name) ? '1' : '0';
        return on;
    };
    EXPECT_EQ(manager->Spec(), SpecShaderManager::LOW);
    EXPECT_EQ(keywords(), "000");
    manager->SetSpec(SpecShaderManager::MEDIUM);
    EXPECT_EQ(keywords(), "010");
    manager->SetSpec(SpecShaderManager::HIGH);
    EXPECT_EQ(keywords(), "001");
    EXPECT_EQ(manager->GetSpec0to1Value(0, 4), 0.5f);
    EXPECT_EQ(manager->GetSpec0to1Value(0, 1), 1);
    EXPECT_EQ(manager->GetSpec0to1Value(3, 4), 0);
    manager->SetSpec(SpecShaderManager::SpecKind(7));
    EXPECT_EQ(keywords(), "001");
    EXPECT_EQ(manager->GetSpec0to1Value(SpecShaderManager::LOW, SpecShaderManager::HIGH), 1);
}

}  // namespace
}  // namespace Zelk

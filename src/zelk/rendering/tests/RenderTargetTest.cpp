#include "zelk/rendering/targets/RenderTarget.h"

#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

using RenderTargetTest = CaptureFixture;

TEST_F(RenderTargetTest, KeepsItsTexturesUntilSomethingElseIsWanted) {
    RenderTarget target("Target");
    RenderTextureDescription wanted{.width = 8, .height = 4};
    EXPECT_TRUE(target.Create(wanted));
    Ref<RenderTexture> texture = target.Raw();
    EXPECT_EQ(texture->Name(), "Target");
    EXPECT_FALSE(target.Create(wanted));
    EXPECT_EQ(target.Raw(), texture);

    const std::pair<const char*, RenderTextureDescription> others[] = {
        {"size", {.width = 9, .height = 4}},
        {"depth", {.width = 8, .height = 4, .depthBits = 24}},
        {"mips", {.width = 8, .height = 4, .mipCount = 3}},
        {"format", {.width = 8, .height = 4, .format = RenderFormat::R8}}};
    for (const auto& [name, other] : others) {
        EXPECT_TRUE(target.Create(other)) << name;
        EXPECT_TRUE(target.Create(wanted)) << name;
    }
    EXPECT_EQ(texture, nullptr);

    EXPECT_TRUE(target.Create({.width = 0, .height = -5}));
    EXPECT_EQ(target.Size(), Size2D(1, 1));
    EXPECT_FALSE(target.Create({.width = 0, .height = -5}));

    DestroyNow(target.Raw());
    EXPECT_TRUE(target.Create({.width = 1, .height = 1}));
}

TEST_F(RenderTargetTest, FlipsADoubleBuffer) {
    RenderTarget target("Target");
    target.Create({.width = 2, .height = 2}, true);
    Ref<RenderTexture> first = target.Raw(), second = target.Raw2();
    EXPECT_EQ(second->Name(), "Target_2");
    target.Flip();
    EXPECT_EQ(target.Raw(), second);
    EXPECT_EQ(target.Identifier(), TargetId(second));
    EXPECT_EQ(target.Raw2(), first);
}

TEST_F(RenderTargetTest, ReleasesWhateverItHolds) {
    RenderTarget target("Target");
    target.Create({.width = 2, .height = 2}, true);
    Ref<RenderTexture> own = target.Raw(), behind = target.Raw2();
    RenderTexture::SetActive(own);
    CommandBuffer commands;
    target.GetTemporaryRT(commands, {.width = 4, .height = 4});
    EXPECT_EQ(own, nullptr);
    EXPECT_EQ(behind, nullptr);
    EXPECT_EQ(RenderTexture::Active(), nullptr);
    EXPECT_EQ(target.GetKind(), RenderTarget::Kind::TempCmd);
    target.Release();  // Only commands can do that.
    EXPECT_FALSE(target.IsEmpty());
    target.ReleaseTemporaryRT(commands);
    EXPECT_TRUE(target.IsEmpty());

    target.GetTemporary({.width = 3, .height = 3});
    Ref<RenderTexture> lent = target.Raw();
    target.GetTemporary({.width = 3, .height = 3});
    EXPECT_EQ(target.Raw(), lent);
    target.Release();
    EXPECT_EQ(RenderTexture::GetTemporary({.width = 3, .height = 3}), lent);

    target.Create({.width = 2, .height = 2});
    own = target.Raw();
    target.ReleaseTemporaryRT(commands);
    EXPECT_TRUE(target.IsEmpty());
    EXPECT_TRUE(own) << "earlier commands may want to read it";
}

}  // namespace
}  // namespace Zelk

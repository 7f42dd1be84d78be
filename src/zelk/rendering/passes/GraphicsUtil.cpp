/*
 * Finds out by experiment what the frame buffer does with alpha, and offers helpers for
 * full-screen draws. CheckSupport draws a ramp of alpha into the frame buffer, reads it back
 * directly and through a copy, and stores the answers in the variables below, which the getters
 * return. The picture that was on screen is saved before the test and put back after it.
 */
#include "zelk/rendering/passes/GraphicsUtil.h"

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/pools/CommandBufferPool.h"

namespace Zelk {
namespace {

bool supportedVTF = true;
bool supportedFramebufferAlpha = true;
bool supportedDirectCopyFramebuffer = true;

/// Whether alpha still rises, or falls, from row to row.
bool HasSlope(const Texture2D& texture) {
    auto alpha = [&](int row) { return int(texture.Pixels().Pixel(0, row).a); };
    // The rows next to the border are used, not the border itself. Either direction counts, so a
    // picture that arrives upside down passes too; constant alpha does not.
    int first = alpha(1), middle = alpha(texture.Height() / 2), last = alpha(texture.Height() - 2);
    return (first < middle && middle < last) || (first > middle && middle > last);
}

std::string YesOrNo(bool answer) { return answer ? "True" : "False"; }

}  // namespace

bool GraphicsUtil::IsSupportedVTF() { return supportedVTF; }
bool GraphicsUtil::IsSupportedFramebufferAlpha() { return supportedFramebufferAlpha; }
bool GraphicsUtil::IsSupportedDirectCopyFramebuffer() { return supportedDirectCopyFramebuffer; }

Task<> GraphicsUtil::CheckSupport() {
    Ref<Shader> shader = Shader::TryFind("Zelk/Util/CheckSupportedVTF");
    supportedVTF = shader && shader->IsSupported();

    Ref<Texture2D> test = New<Texture2D>(16, 16);
    // Alpha grows by 16 from row to row: column 0, which HasSlope reads, runs from 0 to 240. The
    // colour stays black.
    for (int i = 0; i < 256; i++) test->SetPixel(i % 16, i / 16, {0, 0, 0, std::uint8_t(i)});
    test->Apply();

    co_await WaitEndOfFrame();
    Size2D size = ScreenResolutionManager::RawSize();
    // At height 4 the rows compared would be 1, 2 and 2, which can never form a slope; at 5 they
    // are 1, 2 and 3.
    if (size.height < 5) co_return;  // No slope can be seen there.
    Ref<RenderTexture> shown = New<RenderTexture>(size.width, size.height);
    Ref<RenderTexture> copy = New<RenderTexture>(size.width, size.height);
    {
        auto commands = CommandBufferPool::Rent();
        // The order matters: the picture is saved before the ramp covers it, and the copy is taken
        // once the ramp is there.
        commands->Blit(TargetId::FrameBuffer(), shown);
        commands->Blit(test, TargetId::FrameBuffer());
        commands->Blit(TargetId::FrameBuffer(), copy);
        Graphics::Execute(*commands);
    }

    GraphicsScope restore;
    auto survives = [&](const Ref<RenderTexture>& source) {
        RenderTexture::SetActive(source);
        // The ramp has been drawn by now, so its texture can serve as the buffer for reading back.
        test->Resize(size.width, size.height);
        test->ReadPixels({0, 0, float(size.width), float(size.height)});
        return HasSlope(*test);
    };
    // Null stands for the frame buffer itself.
    supportedFramebufferAlpha = survives(nullptr);
    supportedDirectCopyFramebuffer = survives(copy);
    // A still picture is not drawn again.
    static CachedMaterial turn{"Zelk/InvertBlit"};
    Graphics::Blit(shown, TargetId::FrameBuffer(), turn.Value());
    Log::Information("supportedFramebufferAlpha " + YesOrNo(supportedFramebufferAlpha));
    Log::Information("supportedDirectCopyFramebuffer " + YesOrNo(supportedDirectCopyFramebuffer));
}

void GraphicsUtil::SetPartialBlitRange(Rect range) {
    static const PropertyId partialVert("_Zelk_PartialVert");
    // Stored as margins: the low ends of x and y, then the high ends. A range of {0.25, 0, 0.5, 1}
    // gives (0.25, 0, 0.25, 0), and the full range gives four zeros.
    Graphics::Globals().SetVector(partialVert,
                                  {Clamp01(range.x), Clamp01(range.y), Clamp01(1 - range.x - range.width),
                                   Clamp01(1 - range.y - range.height)});
}

Ref<Mesh> GraphicsUtil::CreateSimpleScreenMesh() {
    Ref<Mesh> mesh = New<Mesh>("ScreenMesh");
    mesh->Set(VertexAttribute::Position,
              std::array<Vector3, 4>{{{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {1, 1, 0}}});
    // Both triangles run the same way round, so culling treats them alike.
    mesh->SetTriangles(std::array{0, 1, 2, 1, 3, 2});
    mesh->SetBounds({{}, Vector3(1e20f)});
    return mesh;
}

}  // namespace Zelk

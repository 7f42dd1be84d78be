/*
 * Records a chain of two blurs and copies their results into levels 1 and 2 of the given texture.
 * For 1024 x 512, soft is 512 x 256 and strong, blurred again from soft, is 256 x 128.
 */
#include "zelk/rendering/passes/BluredMipsGenerator.h"

#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<BluredMipsGenerator> BluredMipsGenerator::type{"Zelk::BluredMipsGenerator", Object::type};

const Ref<BluredMipsGenerator>& BluredMipsGenerator::Instance() {
    return SingletonUtil::Require<BluredMipsGenerator>();
}

void BluredMipsGenerator::Generate(const TargetId& texture, Size2D size, RenderFormat format,
                                   CommandBuffer& commands) {
    // Must come first: it fills all the smaller levels, and would overwrite the blurred ones if it
    // ran later.
    commands.GenerateMips(texture);
    Render(soft, texture, size / 2, format, 1, commands);
    Render(strong, soft, size / 4, format, 4, commands);
    commands.CopyTexture(soft, 0, 0, texture, 0, 1);
    commands.CopyTexture(strong, 0, 0, texture, 0, 2);
    soft.ReleaseTemporaryRT(commands);
    strong.ReleaseTemporaryRT(commands);
}

void BluredMipsGenerator::Render(RenderTarget& result, const TargetId& source, Size2D size,
                                 RenderFormat format, float blurScale, CommandBuffer& commands) {
    result.GetTemporaryRT(
        commands,
        {.width = size.width, .height = size.height, .format = format, .colorSpace = ColorSpace::Linear});
    gaussianBlur.Ready(commands, size, source, blurScale);
    // The copy is needed because Finish gives up the blur's own texture, which the next Render
    // uses again.
    commands.Blit(gaussianBlur.GetTexture(), result);
    gaussianBlur.Finish(commands);
}

}  // namespace Zelk

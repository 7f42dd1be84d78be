#pragma once

#include <string_view>

#include "engine/graphics/CommandBuffer.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

/// Steps that passes record again and again.
class CommandBufferExt {
public:
    /// Draws a material over the whole present target.
    static void DrawBlit(CommandBuffer& commands, const Ref<Material>& material) { commands.Fill(material); }
    /// Draws a material over the whole of another target. Its shader reads the global `_MainTex`, if any.
    static void Blit(CommandBuffer& commands, const TargetId& target, const Ref<Material>& material,
                     int pass = 0) {
        commands.Blit({}, target, material, pass);
    }

    /// What follows is seen as the camera sees it.
    static void SetView(CommandBuffer& commands, const Camera& camera);
    /// The same, drawn into a texture. The camera takes over the texture's shape, for good.
    static void SetView(CommandBuffer& commands, Camera& camera, const Ref<RenderTexture>& target);
    static void SetView(CommandBuffer& commands, Camera& camera, const RenderTarget& target);

    /// Times what is recorded until the end of the scope.
    class [[nodiscard]] SampleScope {
    public:
        SampleScope(CommandBuffer& commands, std::string_view name) : commands(commands) {
            commands.BeginSample(name);
        }
        SampleScope(const SampleScope&) = delete;
        ~SampleScope() { commands.EndSample(); }

    private:
        CommandBuffer& commands;
    };
    static SampleScope BeginSampleScope(CommandBuffer& commands, std::string_view name) {
        return {commands, name};
    }
};

}  // namespace Zelk

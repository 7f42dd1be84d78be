#pragma once

#include <string>
#include <string_view>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/math/Color.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Small things around pictures: plain ones, and those that the UI shows in place of others. Main thread
/// only.
class LoaderUtility {
public:
    /// 4 by 4 pixels of a colour.
    static Ref<Texture2D> CreateTex(Color color);
    /// All of the texture.
    static Ref<Sprite> CreateSprite(const Ref<Texture>& texture);

    // Made once and shared.
    static Ref<Sprite> TransparentSprite();
    static Ref<Sprite> BlackSprite();
    static Ref<Texture> TransparentTexture();
    static Ref<Texture> BlackTexture();

    /// "Transparent" or nothing, "Black", or a sprite's name, such as "Icons@Star". Loads it inside this call
    /// and keeps it until Clean. Null when there is no such sprite.
    static Ref<Sprite> GetSprite(std::string_view text);
    static void Clean();

    /// As PNG, whatever the name says.
    static std::string TextureToBase64Jpeg(const Ref<Texture>& texture);
};

}  // namespace Zelk

/*
 * Makes plain textures and sprites, and finds sprites by name. One SharedPictures object holds
 * what is shared: the two plain sprites, and a map that GetSprite fills as names are asked for.
 * Clean empties the map and leaves the plain sprites.
 */
#include "zelk/app/loading/LoaderUtility.h"

#include <unordered_map>

#include "engine/assets/Assets.h"
#include "engine/ui/Sprite.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {
namespace {

/// What is kept for the whole run.
class SharedPictures final : public Object {
public:
    static const Type<SharedPictures> type;

    // These two may use CreateTex and CreateSprite, which need no shared state. TransparentSprite
    // or BlackSprite would ask for this very object while it is still being built.
    Ref<Sprite> transparent = LoaderUtility::CreateSprite(LoaderUtility::CreateTex(Color::Clear()));
    Ref<Sprite> black = LoaderUtility::CreateSprite(LoaderUtility::CreateTex(Color::Black()));
    std::unordered_map<std::string, Ref<Sprite>> sprites;
};
const Type<SharedPictures> SharedPictures::type{"Zelk::SharedPictures", Object::type};

SharedPictures& Shared() { return *SingletonUtil::Require<SharedPictures>(); }

}  // namespace

Ref<Texture2D> LoaderUtility::CreateTex(Color color) {
    constexpr int size = 4;
    Ref<Texture2D> texture = New<Texture2D>(size, size);
    texture->SetPixels(std::vector(size * size, Color32(color)));
    texture->Apply();
    return texture;
}

// Changes the wrap mode of the given texture itself, so its other users get it too.
Ref<Sprite> LoaderUtility::CreateSprite(const Ref<Texture>& texture) {
    // Stretched pictures must not show their other end at the edge.
    texture->SetWrap(WrapMode::Clamp);
    return New<Sprite>(texture);
}

Ref<Sprite> LoaderUtility::TransparentSprite() { return Shared().transparent; }
Ref<Sprite> LoaderUtility::BlackSprite() { return Shared().black; }
Ref<Texture> LoaderUtility::TransparentTexture() { return TransparentSprite()->GetTexture(); }
Ref<Texture> LoaderUtility::BlackTexture() { return BlackSprite()->GetTexture(); }

Ref<Sprite> LoaderUtility::GetSprite(std::string_view text) {
    if (text.empty() || text == "Transparent") return TransparentSprite();
    if (text == "Black") return BlackSprite();
    // A new name enters the map as null. If loading fails it stays null, so the next call with
    // that name tries again.
    Ref<Sprite>& sprite = Shared().sprites[std::string(text)];
    if (!sprite) sprite = Assets::TryLoad<Sprite>(text);
    return sprite;
}

void LoaderUtility::Clean() { Shared().sprites.clear(); }

std::string LoaderUtility::TextureToBase64Jpeg(const Ref<Texture>& texture) {
    Ref<Texture2D> copy = RenderTextureUtil::Convert(texture, RenderFormat::Argb32, PixelFormat::Rgba8);
    std::vector<std::byte> file = copy->Pixels().EncodePng();
    // The copy belongs to this function and can go now: the encoded file is a separate vector.
    DestroyNow(copy);
    return HashExt::ToBase64String({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
}

}  // namespace Zelk

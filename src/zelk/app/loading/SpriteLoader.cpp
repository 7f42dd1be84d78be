#include "zelk/app/loading/SpriteLoader.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "zelk/app/loading/LoaderUtility.h"
#include "zelk/core/lookups/CargonUtil.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/ui/covers/UIOverlayLoadingMarkManager.h"
#include "zelk/ui/images/UISimpleImageBase.h"

namespace Zelk {
namespace {

// A null texture gives a null sprite, which LoadingCache counts as a failed load.
Ref<Sprite> MakeSprite(const Ref<Texture2D>& texture) {
    return texture ? LoaderUtility::CreateSprite(texture) : nullptr;
}

Task<Ref<Sprite>> ReadSprite(Task<Ref<Texture2D>> texture) { co_return MakeSprite(co_await texture); }

// Text that is no Base64 ends as null, just like bytes that are no picture. Nothing in here waits.
Task<Ref<Sprite>> DecodeSprite(std::string data) {
    std::vector<std::uint8_t> bytes;
    try {
        bytes = HashExt::FromBase64String(data);
    } catch (const FormatError&) {
        co_return nullptr;
    }
    co_return MakeSprite(
        Texture2DLoader::CreateTexture({reinterpret_cast<const char*>(bytes.data()), bytes.size()}));
}

/// One picture on its way onto one object.
struct Showing {
    Ref<SceneObject> object;
    Ref<Sprite> standIn;
    std::shared_ptr<ControlToken<>> mark = {};

    void Show(const SpriteLoader::Operation& operation) {
        if (!object) return;
        bool isThere = operation.state == DataCacheState::Cached;
        SpriteLoader::SetImage(object, isThere ? operation.value : standIn, !isThere);
        EndMark();
        if (operation.state == DataCacheState::Preparation)
            mark = UIOverlayLoadingMarkManager::Instance()->Register(object, true);
    }
    void EndMark() {
        // The field is emptied before Dispose, so a second call finds nothing to end.
        if (auto ended = std::exchange(mark, nullptr)) ended->Dispose();
    }
};

}  // namespace

SpriteLoader::SpriteLoader(int cacheMin, int cacheMax)
    : texLoader(cacheMin, cacheMax), cache(std::make_shared<LoadingCache<Sprite>>(cacheMin, cacheMax)) {}

SpriteLoader::Holder SpriteLoader::LoadFromFile(const std::string& path, Callback callback) {
    // The sprite keeps its texture alive.
    return cache->Load("file " + texLoader.GetFullPath(path), std::move(callback),
                       [this, path] { return ReadSprite(texLoader.ReadTex(path)); });
}

SpriteLoader::Holder SpriteLoader::LoadFromCargon(const std::string& address, Callback callback) {
    // The words before the keys keep the sources apart: a file path and an address with the same
    // text are two entries.
    return cache->Load("address " + address, std::move(callback),
                       [address] { return CargonUtil::LoadAsset<Sprite>(address); });
}

SpriteLoader::Holder SpriteLoader::LoadFromBase64String(const std::string& data, Callback callback) {
    // The whole text is part of the key, so equal data shares one sprite while it is cached.
    return cache->Load("data " + data, std::move(callback), [data] { return DecodeSprite(data); });
}

SpriteLoader::LoadFunction SpriteLoader::GetFunc(ImageLoadType type) {
    // The function holds a pointer to this loader and must not be called after the loader is gone.
    return [this, type](const std::string& path, Callback callback) -> Holder {
        switch (type) {
            case ImageLoadType::FromFile:
                return LoadFromFile(path, callback);
            case ImageLoadType::FromBase64String:
                return LoadFromBase64String(path, callback);
            default:
                return LoadFromCargon(path, callback);
        }
    };
}

// Works on a Picture if the object has one, otherwise on the material of its Graphic. A null
// sprite empties a Picture but leaves a material as it was.
void SpriteLoader::SetImage(const Ref<SceneObject>& object, const Ref<Sprite>& sprite, bool nothingCase) {
    if (Ref<Picture> picture = object->TryGetComponent<Picture>()) {
        picture->SetSprite(sprite);
        if (!sprite) return;
        picture->SetMode(Picture::Mode::Simple);
        picture->SetKeepsAspect(true);
        if (Ref<IThumbnailExpandViewer> viewer = object->TryGetComponent<IThumbnailExpandViewer>())
            viewer->SetEnable(!nothingCase);
        return;
    }
    // Graphics that show a picture through their material.
    if (!sprite) return;
    Ref<Graphic> graphic = object->TryGetComponent<Graphic>();
    Ref<Material> material;
    if (auto* image = dynamic_cast<UISimpleImageBase*>(graphic.Get()))
        material = image->RequireImageMaterial();
    else if (graphic)
        material = graphic->GetMaterial();
    if (!material || !material->HasProperty("_ImageTex")) return;
    material->SetTexture("_ImageTex", sprite->GetTexture());
    // A sprite may be just a part of its texture, so the rectangle has to go along with it.
    material->SetTextureRect("_ImageTex", sprite->Coordinates());
}

void SpriteLoader::LoadAndSetUI(ImageLoadType type, const std::string& path, const Ref<SceneObject>& object,
                                std::string_view nothingCase) {
    if (!object) return;
    // What comes late must not replace what is wanted now.
    if (Holder before = shown.Get(object)) before->Dispose();
    auto showing = std::make_shared<Showing>(object, LoaderUtility::GetSprite(nothingCase));
    if (path.empty()) return SetImage(object, showing->standIn, true);
    Holder holder = GetFunc(type)(path, [showing](const Operation& operation) { showing->Show(operation); });
    shown.Add(object, holder);
    // This takes out whatever entry the object has. The earlier holder is therefore disposed at
    // the top, before the new one is added; later, its end would remove the new entry. The
    // callback and this share one Showing, so a mark made by the first is ended here.
    holder->GetLifetime().OnEnd([this, showing] {
        showing->EndMark();
        shown.Remove(showing->object);
    });
    holder->BindTo(object);
}

}  // namespace Zelk

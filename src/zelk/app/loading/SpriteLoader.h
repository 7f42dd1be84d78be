#pragma once

#include "engine/ui/Fwd.h"
#include "zelk/app/loading/Texture2DLoader.h"
#include "zelk/core/collections/VantorObjectDictionary.h"

namespace Zelk {

/// For components on the object of a picture that need to know whether it is the right one or a stand-in,
/// such as one that shows it larger when it is clicked.
struct IThumbnailExpandViewer {
    virtual ~IThumbnailExpandViewer() = default;
    virtual void SetEnable(bool enable) = 0;
};

/// Puts pictures on the UI: thumbnails, icons, and what players have made. Each is loaded once, and stays
/// loaded as long as in a Texture2DLoader; while it is on its way, its object shows a stand-in and a loading
/// mark.
///
///     loader.LoadAndSetUI(ImageLoadType::FromCargon, "Trains@Scarlet", entry, "Transparent");
class SpriteLoader {
public:
    using Operation = DataCacheOperation<Ref<Sprite>>;
    using Callback = LoadingCache<Sprite>::Callback;
    using Holder = std::shared_ptr<IControlToken>;
    using LoadFunction = Function<Holder(const std::string& path, Callback callback)>;

    SpriteLoader(int cacheMin, int cacheMax);
    SpriteLoader(const SpriteLoader&) = delete;
    ~SpriteLoader() { Dispose(); }

    void SetBasePath(std::string path) { texLoader.SetBasePath(std::move(path)); }
    void SetBaseStreamingAssetsPath(const std::string& path) { texLoader.SetBaseStreamingAssetsPath(path); }

    Holder LoadFromFile(const std::string& path, Callback callback);
    /// "Icons@Star" is one of several in a picture.
    Holder LoadFromCargon(const std::string& address, Callback callback);
    /// The callback has the picture before this returns.
    Holder LoadFromBase64String(const std::string& data, Callback callback);
    LoadFunction GetFunc(ImageLoadType type);

    /// `nothingCase` says that it is a stand-in.
    static void SetImage(const Ref<SceneObject>& object, const Ref<Sprite>& sprite, bool nothingCase);
    /// Replaces what the object shows or waits for. The stand-in is a name for LoaderUtility::GetSprite; it
    /// stays when the path is empty and when the picture cannot be loaded.
    void LoadAndSetUI(ImageLoadType type, const std::string& path, const Ref<SceneObject>& object,
                      std::string_view nothingCase);

    bool Clean() { return cache->Clean(); }
    void Dispose() { cache->Dispose(); }

private:
    Texture2DLoader texLoader;
    std::shared_ptr<LoadingCache<Sprite>> cache;
    VantorObjectDictionary<SceneObject, Holder> shown;
};

}  // namespace Zelk

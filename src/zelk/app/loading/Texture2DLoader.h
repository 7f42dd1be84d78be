#pragma once

#include <optional>

#include "engine/graphics/Fwd.h"
#include "engine/ui/Fwd.h"
#include "zelk/app/loading/detail/LoadingCache.h"

namespace Zelk {

/// Where a picture comes from: from the content by its address, from a file or link, or out of a text.
enum class ImageLoadType { FromCargon, FromFile, FromBase64String };

/// Loads pictures, each one once for all callers, while the game goes on. The callback is told the state of
/// the load, at once and at every change, until the returned holder is disposed. Pictures without a holder
/// stay until there are too many. Main thread only.
class Texture2DLoader {
public:
    using Operation = DataCacheOperation<Ref<Texture2D>>;
    using Callback = LoadingCache<Texture2D>::Callback;
    using Holder = std::shared_ptr<IControlToken>;
    using LoadFunction = Function<Holder(const std::string& path, Callback callback)>;

    /// When more than `cacheMax` are loaded, those without a holder are released until `cacheMin` are left.
    Texture2DLoader(int cacheMin, int cacheMax);
    Texture2DLoader(const Texture2DLoader&) = delete;
    ~Texture2DLoader() { Dispose(); }

    /// Stands before the path of each file.
    void SetBasePath(std::string path) { basePath = std::move(path); }
    /// Below the content that came with the game.
    void SetBaseStreamingAssetsPath(const std::string& path);
    std::string GetFullPath(const std::string& path) const;

    /// A path with "://" in it is a link.
    Holder LoadFromFile(const std::string& path, Callback callback);
    Holder LoadFromCargon(const std::string& address, Callback callback);
    /// Null for texts.
    LoadFunction GetFunc(ImageLoadType type);
    /// Fades it in.
    Holder LoadAndSetUI(const std::string& path, const Ref<RawImage>& image);

    // These keep nothing. Empty or null when there is no such file, or when it is no picture.
    Task<std::optional<std::string>> ReadFile(const std::string& path) const;
    Task<Ref<Texture2D>> ReadTex(const std::string& path) const;
    /// Of a PNG or JPEG file.
    static Ref<Texture2D> CreateTexture(std::string_view bytes);

    /// Releases all pictures without a holder. True when nothing is left.
    bool Clean() { return cache->Clean(); }
    void Dispose() { cache->Dispose(); }

private:
    std::shared_ptr<LoadingCache<Texture2D>> cache;
    std::string basePath;
};

}  // namespace Zelk

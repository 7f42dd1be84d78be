/*
 * Reads pictures from files or links in a background job and decodes them when the bytes are back.
 * LoadFromFile and LoadFromCargon share results through the cache, under a key made of source and
 * full path or address; ReadFile and ReadTex use the same reading without it. Failed reading and
 * decoding give empty or null instead of an exception, and the cache takes null as a failed load.
 */
#include "zelk/app/loading/Texture2DLoader.h"

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Jobs.h"
#include "engine/base/Tween.h"
#include "engine/graphics/Texture2D.h"
#include "engine/ui/RawImage.h"
#include "engine/web/Web.h"
#include "zelk/core/lookups/CargonUtil.h"

namespace Zelk {
namespace {

// Blocks until all is read, so it is called from a background job.
std::string ReadNow(const std::string& path) {
    return path.find("://") == std::string::npos ? Files::Read(path) : Web::Get(path);
}

// Takes the path by value, since the caller's string may be gone before the read ends. Errors
// other than IoError pass through.
Task<std::optional<std::string>> TryRead(std::string path) {
    try {
        co_return co_await RunInBackground([path] { return ReadNow(path); });
    } catch (const IoError&) {
        co_return std::nullopt;
    }
}

Task<Ref<Texture2D>> TryReadTexture(std::string path) {
    std::optional<std::string> bytes = co_await TryRead(path);
    co_return bytes ? Texture2DLoader::CreateTexture(*bytes) : nullptr;
}

// Reads the colour anew at each step and replaces its alpha alone, so a tint set meanwhile is
// kept.
Tween FadeTo(const Ref<RawImage>& image, float alpha) {
    return Tween::To([image] { return image->GetColor().a; },
                     [image](float value) { image->SetColor(image->GetColor().WithAlpha(value)); }, alpha,
                     0.1f);
}

}  // namespace

Texture2DLoader::Texture2DLoader(int cacheMin, int cacheMax)
    : cache(std::make_shared<LoadingCache<Texture2D>>(cacheMin, cacheMax)) {}

void Texture2DLoader::SetBaseStreamingAssetsPath(const std::string& path) {
    // Set first because GetFullPath builds on it: "Pictures" becomes that folder below the
    // program's, and an empty path leaves the program's folder itself.
    basePath = Assets::FolderOfProgram();
    if (!path.empty()) basePath = GetFullPath(path);
}

std::string Texture2DLoader::GetFullPath(const std::string& path) const {
    // With base "/data" the path "a.png" gives "/data/a.png", but an absolute path such as
    // "/tmp/a.png" drops the base.
    return std::filesystem::path(basePath) / path;
}

Texture2DLoader::Holder Texture2DLoader::LoadFromFile(const std::string& path, Callback callback) {
    // Worked out once for both key and load, so a later change of the base path does not touch a
    // load under way.
    std::string fullPath = GetFullPath(path);
    return cache->Load("file " + fullPath, std::move(callback),
                       [fullPath] { return TryReadTexture(fullPath); });
}

Texture2DLoader::Holder Texture2DLoader::LoadFromCargon(const std::string& address, Callback callback) {
    return cache->Load("address " + address, std::move(callback),
                       [address] { return CargonUtil::LoadAsset<Texture2D>(address); });
}

// For FromBase64String the function returned is empty and must not be called.
Texture2DLoader::LoadFunction Texture2DLoader::GetFunc(ImageLoadType type) {
    if (type == ImageLoadType::FromFile)
        return [this](const std::string& path, Callback callback) { return LoadFromFile(path, callback); };
    if (type == ImageLoadType::FromCargon)
        return [this](const std::string& path, Callback callback) { return LoadFromCargon(path, callback); };
    return nullptr;
}

Texture2DLoader::Holder Texture2DLoader::LoadAndSetUI(const std::string& path, const Ref<RawImage>& image) {
    return LoadFromFile(path, [image](const Operation& operation) {
        if (!image) return;
        // A removed picture is taken off at once. While one is being prepared, the image keeps
        // what it shows.
        if (operation.state == DataCacheState::Reomved) image->SetTexture(nullptr);
        if (operation.state != DataCacheState::Cached) return;
        TweenSequence change;
        // The texture is exchanged at alpha 0, between the two fades, so the change itself is not
        // seen.
        change.Append(FadeTo(image, 0))
            .AppendCallback([image, texture = operation.value] { image->SetTexture(texture); })
            .Append(FadeTo(image, 1));
        change.SetUnscaled().EndWith(image);
    });
}

Task<std::optional<std::string>> Texture2DLoader::ReadFile(const std::string& path) const {
    return TryRead(GetFullPath(path));
}

Task<Ref<Texture2D>> Texture2DLoader::ReadTex(const std::string& path) const {
    return TryReadTexture(GetFullPath(path));
}

// Bytes that cannot be decoded are logged as information and give null, so callers have to test
// the result.
Ref<Texture2D> Texture2DLoader::CreateTexture(std::string_view bytes) {
    try {
        Image image = Image::Decode(std::as_bytes(std::span(bytes)), "A picture");
        Ref<Texture2D> texture = New<Texture2D>(std::move(image), Texture2D::Mips::None);
        texture->ApplyAndForget();
        return texture;
    } catch (const FormatError& error) {
        Log::Information(error.what());
        return nullptr;
    }
}

}  // namespace Zelk

#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "engine/assets/AssetBundle.h"
#include "engine/base/Task.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Where a bundle lies, and how it is fetched.
struct AssetBundleLocation {
    std::string link;
    /// 32 hexadecimal digits that name this version: with them it is downloaded once and then kept.
    std::string hash = {};
    /// CRC-32 of the file; 0 checks nothing.
    std::uint32_t checksum = 0;
    /// Of one attempt, in seconds; 0 is the usual one. So is the other limit.
    int timeout = 0;
    int redirectLimit = 0;
    /// After the first attempt.
    int retryCount = 0;
};

/// A bundle on its way, or there. Main thread only.
class CustomAssetBundleResource final : public std::enable_shared_from_this<CustomAssetBundleResource> {
public:
    explicit CustomAssetBundleResource(AssetBundleLocation location) : location(std::move(location)) {}

    /// Throws an IoError when all attempts have failed, and a FormatError when what comes is no bundle.
    Task<> Fetch();
    /// How much has been downloaded, from 0 to 1.
    float GetProgress() const { return *progress; }
    /// Null when it is not there.
    const Ref<AssetBundle>& GetAssetBundle() const { return bundle; }
    /// With all that was loaded from it. One that is still on its way is dropped when it comes.
    void Unload();

private:
    AssetBundleLocation location;
    std::shared_ptr<std::atomic<float>> progress = std::make_shared<std::atomic<float>>(0.f);
    bool isWanted = false;
    Ref<AssetBundle> bundle;
};

/// Brings content that is no part of the program:
///
///     auto winter = co_await CustomAssetBundleProvider::Provide({.link = address, .retryCount = 2});
///     Ref<Model> sleigh = Assets::TryLoad<Model>("sleigh");
///     CustomAssetBundleProvider::Release(address, winter);
struct CustomAssetBundleProvider {
    using Resource = std::shared_ptr<CustomAssetBundleResource>;

    static Task<Resource> Provide(AssetBundleLocation location);
    /// Null is logged: the bundle did not come.
    static void Release(std::string_view link, const Resource& resource);
};

}  // namespace Zelk

/*
 * Fetches a bundle's bytes from disk or server in a background job and turns them into an
 * AssetBundle once the job is done. Provide creates a resource and waits for its Fetch, which
 * calls Get again after a failed attempt. Unload may run while a download is under way: it clears
 * isWanted, and Fetch looks at that flag after each wait before it goes on.
 */
#include "zelk/app/loading/CustomAssetBundleProvider.h"

#include <optional>

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/web/Web.h"

namespace Zelk {
namespace {

/// Empty when the bundle is not kept.
std::string PlaceOnDisk(const std::string& hash) {
    constexpr std::string_view digits = "0123456789abcdefABCDEF";
    // The hash becomes a file name, so nothing but 32 hexadecimal digits may pass: a separator or
    // a dot could lead out of the folder.
    if (hash.size() != 32 || hash.find_first_not_of(digits) != hash.npos) return "";
    std::string folder = Device::Current().CacheFolder() + "/bundles";
    Files::CreateFolder(folder);
    return folder + "/" + hash;
}

// Bit by bit, lowest bit first. The text "123456789" gives 0xCBF43926, and empty input gives 0.
std::uint32_t Crc32(std::string_view bytes) {
    std::uint32_t sum = ~0u;
    for (unsigned char byte : bytes) {
        sum ^= byte;
        for (int bit = 0; bit < 8; bit++) sum = sum >> 1 ^ (sum & 1 ? 0xEDB88320 : 0);
    }
    return ~sum;
}

/// From the disk or the server. Waits.
std::string Get(const AssetBundleLocation& from, const std::string& place, std::atomic<float>& progress) {
    auto isWhole = [&](std::string_view archive) {
        return !from.checksum || Crc32(archive) == from.checksum;
    };
    // A kept file that fails the checksum is passed over; the download below then replaces it.
    if (!place.empty())
        if (std::optional<std::string> kept = Files::TryRead(place); kept && isWhole(*kept)) return *kept;
    WebOptions options{.progress = &progress};
    if (from.timeout > 0) options.timeout = from.timeout;
    if (from.redirectLimit > 0) options.redirectLimit = from.redirectLimit;
    std::string archive = Web::Get(from.link, options);
    if (!isWhole(archive)) throw IoError(from.link + ": what has come is damaged");
    // Comes after the check, so with a checksum given, a damaged archive is not kept.
    if (!place.empty()) Log::Guard("Keeping a bundle", [&] { Files::Replace(place, archive); });
    return archive;
}

}  // namespace

Task<> CustomAssetBundleResource::Fetch() {
    isWanted = true;
    std::string place = PlaceOnDisk(location.hash);
    std::optional<std::string> archive;
    // A retryCount of 2 allows attempts 0, 1 and 2, so three in all. Errors other than IoError end
    // the loop at once.
    for (int attempt = 0; !archive; attempt++) {
        try {
            // The job works on copies, since Unload may exchange the progress counter while it
            // runs.
            archive = co_await RunInBackground([location = location, place, progress = progress] {
                return Get(location, place, *progress);
            });
        } catch (const IoError& error) {
            Log::Information(error.what());
            if (!isWanted) co_return;
            if (attempt >= location.retryCount) throw IoError("Download failed : " + location.link);
        }
    }
    // Unloaded during the wait: Fetch ends without an error, and the bundle stays null.
    if (!isWanted) co_return;
    try {
        bundle = New<AssetBundle>(*archive);
    } catch (const FormatError&) {
        // The next attempt asks the server again.
        Files::Delete(place);
        throw;
    }
}

void CustomAssetBundleResource::Unload() {
    isWanted = false;
    progress = std::make_shared<std::atomic<float>>(0);  // A download that still runs keeps the old one.
    DestroyNow(std::exchange(bundle, nullptr));
}

Task<CustomAssetBundleProvider::Resource> CustomAssetBundleProvider::Provide(AssetBundleLocation location) {
    auto resource = std::make_shared<CustomAssetBundleResource>(std::move(location));
    // When this throws, the caller gets no resource, which is how a null can come to Release.
    co_await resource->Fetch();
    co_return resource;
}

void CustomAssetBundleProvider::Release(std::string_view link, const Resource& resource) {
    if (resource) return resource->Unload();
    Log::Error(
        Format("Releasing null asset bundle from location {0}.  This is an indication that the bundle "
               "failed to load.",
               link));
}

}  // namespace Zelk

/*
 * Starts asset loads for the cache, which calls LoadAny through the function given to it.
 */
#include "zelk/app/loading/CargonLoader.h"

namespace Zelk {
namespace {

// The address is taken by value because the coroutine still needs it after the wait. A missing
// asset is logged and returned as null.
Task<Ref<Object>> LoadAny(const TypeInfo* type, std::string address) {
    std::shared_ptr<AssetLoad> load = Assets::Load(*type, address);
    co_await First(load->Completed());
    if (!load->Result()) Log::Error(address + "のCargonのアセットが見つかりません");
    co_return load->Result();
}

}  // namespace

CargonLoader::Holder CargonLoader::Load(const TypeInfo& type, const std::string& address,
                                        LoadingCache<Object>::Callback callback) {
    return cache->Load(address, std::move(callback), [&type, address] { return LoadAny(&type, address); });
}

}  // namespace Zelk

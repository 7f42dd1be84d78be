#pragma once

#include "engine/base/Task.h"
#include "zelk/core/collections/DataCache.h"

namespace Zelk {

/// What loaders are made of: a cache that loads what is asked for and not there yet. Its loads end with it,
/// even when they were started by code that lives on.
template <class T>
class LoadingCache final : public std::enable_shared_from_this<LoadingCache<T>> {
public:
    using Callback = Function<void(const DataCacheOperation<Ref<T>>&)>;

    LoadingCache(int cacheMin, int cacheMax) : cache(cacheMin, cacheMax) {}

    /// The task gives the asset, or null when it cannot be loaded.
    std::shared_ptr<IControlToken> Load(const std::string& key, Callback callback,
                                        Function<Task<Ref<T>>()> load) {
        std::shared_ptr<IControlToken> holder;
        if (!cache.CheckRegistered(key, std::move(callback), holder))
            StartTaskEndingWith(this, [this, key, load] { return Fill(key, load); });
        return holder;
    }
    bool Clean() { return cache.Clean(); }
    void Dispose() {
        lifetime.End();
        cache.Dispose();
    }
    Lifetime& GetLifetime() { return lifetime; }

private:
    Task<> Fill(std::string key, Function<Task<Ref<T>>()> load) {
        Ref<T> asset;
        try {
            asset = co_await load();
        } catch (const Error&) {
            Log::Exception(std::current_exception(), "'" + key + "' cannot be loaded");
        }
        if (asset)
            cache.RegisterData(key, asset);
        else
            cache.Fail(key);
    }

    DataCache<std::string, Ref<T>> cache;
    Lifetime lifetime;
};

}  // namespace Zelk

#pragma once

#include "zelk/app/loading/detail/LoadingCache.h"
#include "zelk/core/lookups/CargonUtil.h"

namespace Zelk {

/// Loads assets by their addresses, each one once for all callers. The callback is told the state of the
/// load, at once and at every change, until the returned holder is disposed. Assets without a holder stay
/// until there are too many. Main thread only.
class CargonLoader {
public:
    using Holder = std::shared_ptr<IControlToken>;

    /// When more than `cacheMax` are loaded, those without a holder are released until `cacheMin` are left.
    CargonLoader(int cacheMin, int cacheMax)
        : cache(std::make_shared<LoadingCache<Object>>(cacheMin, cacheMax)) {}
    CargonLoader(const CargonLoader&) = delete;
    ~CargonLoader() { Dispose(); }

    template <class T>
    Holder Load(const std::string& address, Function<void(const DataCacheOperation<Ref<T>>&)> callback) {
        return Load(TypeOf<T>(), address, [callback](const DataCacheOperation<Ref<Object>>& operation) {
            callback({operation.state, Ref<T>(dynamic_cast<T*>(operation.value.Get()))});
        });
    }
    /// The same with a function for each outcome, any of which may be null.
    template <class T>
    Holder Load(const std::string& address, Function<void(const Ref<T>&)> onSuccess,
                Function<void()> onFailure, Function<void()> onRemoval = nullptr);

    /// Releases all assets without a holder. True when nothing is left.
    bool Clean() { return cache->Clean(); }
    void Dispose() { cache->Dispose(); }

private:
    Holder Load(const TypeInfo& type, const std::string& address, LoadingCache<Object>::Callback callback);

    std::shared_ptr<LoadingCache<Object>> cache;
};

/// Loads small assets, such as texts, inside the call, and keeps them.
class CargonSmallDataLoader {
public:
    /// Null when there is no such asset. Throws when it was loaded as one of another class.
    template <class T>
    Ref<T> Load(const std::string& address) {
        auto [place, isNew] = dict.try_emplace(address);
        if (isNew) place->second = Assets::TryLoad<T>(address);
        Ref<T> asset(dynamic_cast<T*>(place->second.Get()));
        if (place->second && !asset)
            throw InvalidCastError("'" + address + "' is no " + TypeOf<T>().Name() + ".");
        return asset;
    }
    void Dispose() { dict.clear(); }

private:
    std::unordered_map<std::string, Ref<Object>> dict;
};

template <class T>
CargonLoader::Holder CargonLoader::Load(const std::string& address, Function<void(const Ref<T>&)> onSuccess,
                                        Function<void()> onFailure, Function<void()> onRemoval) {
    return Load<T>(address, [=](const DataCacheOperation<Ref<T>>& operation) {
        if (operation.state == DataCacheState::Cached && onSuccess) onSuccess(operation.value);
        if (operation.state == DataCacheState::Failed && onFailure) onFailure();
        if (operation.state == DataCacheState::Reomved && onRemoval) onRemoval();
    });
}

}  // namespace Zelk

#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <unordered_map>

#include "zelk/core/pools/ListPool.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

enum class DataCacheState { Preparation, Cached, Failed, Reomved };

/// What the holders of a key are told. `value` is set only when the data is cached.
template <class Value>
struct DataCacheOperation {
    DataCacheState state = DataCacheState::Preparation;
    Value value{};
};

/// Loaded data by key, shared by its users. A user registers for a key and holds the token that it gets; the
/// loader stores the data, or reports that loading has failed. Each holder is told the state of the data, at
/// once and at every change, while the token is enabled:
///
///     auto show = [this](const auto& operation) { Show(operation.value); };
///     if (!cache.CheckRegistered(path, show, token)) StartLoad(path);
///
/// Data without a holder stays until there is too much of it; then the least recently used goes first. Main
/// thread only.
template <class Key, class Value>
class DataCache {
public:
    using Operation = DataCacheOperation<Value>;
    using Callback = Function<void(const Operation&)>;
    using DestroyFunction = Function<void(const Value&)>;

    /// When there are more than `cacheMax` keys, new data makes room until no more than `cacheMin` are left.
    DataCache(int cacheMin, int cacheMax) : cacheMin(cacheMin), cacheMax(cacheMax) {}
    int CacheMin() const { return cacheMin; }
    int CacheMax() const { return cacheMax; }
    void SetCacheMin(int newMin) { cacheMin = newMin; }
    void SetCacheMax(int newMax) { cacheMax = newMax; }
    DataCache(const DataCache&) = delete;
    ~DataCache();

    /// Loading or loaded.
    bool IsRegistered(const Key& key) const;
    std::shared_ptr<IControlToken> RegisterKey(const Key& key, Callback callback);
    /// The same for code that also loads: when the answer is false, it has to start the load now. Holders who
    /// were told that loading had failed are told that it goes on.
    bool CheckRegistered(const Key& key, Callback callback, std::shared_ptr<IControlToken>& ret);

    /// The function releases the value when it leaves the cache.
    void RegisterData(const Key& key, Value value, DestroyFunction destroyFunction = nullptr);
    void Fail(const Key& key) { Release(key, DataCacheState::Failed); }
    void RemoveData(const Key& key) { Release(key, DataCacheState::Reomved); }

    /// Releases all data without a holder. True when nothing is left.
    bool Clean() {
        ReleaseUnheld(0);
        return entries.empty();
    }
    /// Releases data without a holder, the least recently used first, until `cacheMin` are left; at least one
    /// in any case.
    void CutBack();
    void Dispose();
    bool IsDisposed() const { return disposed; }

private:
    struct DictValue {
        Operation present;
        DestroyFunction destroyFunction;
        ControlTokenTable<Callback> holders;
        std::int64_t lastAccess = 0;
        int changes = 0;

        /// Releases the value that was there, then tells the holders.
        void Change(Operation operation, DestroyFunction destroy = nullptr);
    };
    using Entry = std::shared_ptr<DictValue>;

    Entry& Access(const Key& key);
    void Release(const Key& key, DataCacheState state);
    int ReleaseUnheld(int cacheMin);

    int cacheMin;
    int cacheMax;
    bool disposed = false;
    std::int64_t accessCount = 0;
    std::unordered_map<Key, Entry> entries;
};

template <class Key, class Value>
bool DataCache<Key, Value>::IsRegistered(const Key& key) const {
    auto found = entries.find(key);
    if (found == entries.end()) return false;
    DataCacheState state = found->second->present.state;
    return state == DataCacheState::Preparation || state == DataCacheState::Cached;
}

template <class Key, class Value>
bool DataCache<Key, Value>::CheckRegistered(const Key& key, Callback callback,
                                            std::shared_ptr<IControlToken>& ret) {
    if (disposed || IsRegistered(key)) {
        ret = RegisterKey(key, std::move(callback));
        return true;
    }
    try {
        Entry entry = Access(key);
        if (entry->present.state != DataCacheState::Preparation) entry->Change({});
        ret = RegisterKey(key, std::move(callback));
    } catch (...) {
        Fail(key);  // The caller will not load it now.
        throw;
    }
    return false;
}

template <class Key, class Value>
std::shared_ptr<IControlToken> DataCache<Key, Value>::RegisterKey(const Key& key, Callback callback) {
    if (disposed) return NullControlToken();
    Entry entry = Access(key);
    auto token = entry->holders.Register(callback, true);
    OrDispose(*token, [&] {
        token->OnEnabled().Subscribe(token.get(), [entry = entry.get(), callback](bool enabled) {
            if (enabled) callback(Operation(entry->present));  // A copy, since the entry may go meanwhile.
        });
    });
    return token;
}

template <class Key, class Value>
auto DataCache<Key, Value>::Access(const Key& key) -> Entry& {
    Entry& entry = entries[key];
    if (!entry) entry = std::make_shared<DictValue>();
    entry->lastAccess = accessCount++;
    return entry;
}

template <class Key, class Value>
void DataCache<Key, Value>::RegisterData(const Key& key, Value value, DestroyFunction destroyFunction) {
    if (disposed) {
        if (destroyFunction) destroyFunction(value);
        return;
    }
    if (int(entries.size()) > cacheMax) CutBack();
    Entry entry = Access(key);
    entry->Change({DataCacheState::Cached, std::move(value)}, std::move(destroyFunction));
}

template <class Key, class Value>
void DataCache<Key, Value>::Release(const Key& key, DataCacheState state) {
    auto found = entries.find(key);
    if (found == entries.end()) return;
    Entry entry = found->second;
    entry->Change({state, Value()});
}

template <class Key, class Value>
void DataCache<Key, Value>::DictValue::Change(Operation operation, DestroyFunction destroy) {
    Operation former = std::exchange(present, std::move(operation));
    // The release and the callbacks may let go of the data, or ask for more. Who comes meanwhile hears of it
    // at once.
    Operation told = present;
    int change = ++changes;
    auto listeners = ToListPool(holders.GetTokens());
    // Also when that fails, the former value is gone.
    FirstError errors;
    if (auto release = std::exchange(destroyFunction, std::move(destroy)))
        errors.Try([&] { release(former.value); });
    for (const auto& holder : listeners) {
        if (change != changes) break;  // The holders have been told something newer.
        if (holder->Enabled()) holder->Params()(told);
    }
    errors.Rethrow();
}

template <class Key, class Value>
int DataCache<Key, Value>::ReleaseUnheld(int cacheMin) {
    using Candidate = std::pair<std::int64_t, Key>;
    std::vector<Candidate> candidates;
    for (const auto& [key, entry] : entries)
        if (entry->holders.Count() == 0) candidates.emplace_back(entry->lastAccess, key);
    std::ranges::sort(candidates, {}, &Candidate::first);
    int released = 0;
    for (const auto& [lastAccess, key] : candidates) {
        // The release of one may have had another registered, or released.
        auto found = entries.find(key);
        if (found == entries.end() || found->second->holders.Count() > 0) continue;
        Entry entry = std::move(found->second);
        entries.erase(found);
        released++;
        entry->Change({DataCacheState::Reomved, Value()});
        if (int(entries.size()) <= cacheMin) break;
    }
    return released;
}

template <class Key, class Value>
void DataCache<Key, Value>::CutBack() {
    if (int released = ReleaseUnheld(cacheMin)) Log::Information("CutBack " + std::to_string(released));
}

template <class Key, class Value>
void DataCache<Key, Value>::Dispose() {
    disposed = true;
    if (entries.empty()) return;
    Log::Information("CacheContainer Dispose " + std::to_string(entries.size()));
    FirstError errors;
    for (const auto& [key, entry] : std::exchange(entries, {})) {
        errors.Try([&] { entry->Change({DataCacheState::Reomved, Value()}); });
        errors.Try([&] { entry->holders.Dispose(); });
    }
    errors.Rethrow();
}

template <class Key, class Value>
DataCache<Key, Value>::~DataCache() {
    Log::Guard("The end of a cache", [this] { Dispose(); });
}

}  // namespace Zelk

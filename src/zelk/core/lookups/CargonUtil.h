#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/assets/Assets.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// An asset that was asked for by its address. Reading the result waits for the load if need be. The asset is
/// released with the last copy of this, or earlier by Dispose.
template <class T>
class AsyncOperationHandleDisposable {
public:
    AsyncOperationHandleDisposable() = default;
    explicit AsyncOperationHandleDisposable(std::shared_ptr<AssetLoad> load) : load(std::move(load)) {}
    /// An asset that is there already.
    explicit AsyncOperationHandleDisposable(Ref<T> result) : ready(std::move(result)) {}

    bool IsDone() const { return !load || load->IsDone(); }
    /// Loaded without an error.
    bool Successd() const { return ready || (load && load->Result()); }
    /// Loads inside this call what is not there yet. Null when that fails, and after Dispose.
    Ref<T> Result() const {
        if (ready || !load) return ready;
        load->FinishNow();
        return Ref<T>(static_cast<T*>(load->Result().Get()));
    }
    /// Ends when the asset is there or has failed: `co_await First(handle.Completed())`.
    Observable<> Completed() const { return load ? load->Completed() : Observable<>(); }
    void Dispose() { load = nullptr; }

private:
    std::shared_ptr<AssetLoad> load;
    Ref<T> ready;
};

namespace CargonUtil {

template <class T>
AsyncOperationHandleDisposable<T> LoadAssetAsync(std::string_view address) {
    return AsyncOperationHandleDisposable<T>(Assets::Load(TypeOf<T>(), address));
}

/// Waits for the asset. Null when it cannot be loaded.
template <class T>
Task<Ref<T>> LoadAsset(std::string address) {
    AsyncOperationHandleDisposable<T> handle = LoadAssetAsync<T>(address);
    co_await First(handle.Completed());
    co_return handle.Result();
}

}  // namespace CargonUtil

/// The identifier of an asset as files store it.
struct AssetGUIDRef {
    static const Type<AssetGUIDRef> type;
    std::string value;

    bool IsEmpty() const { return value.empty(); }
};

}  // namespace Zelk

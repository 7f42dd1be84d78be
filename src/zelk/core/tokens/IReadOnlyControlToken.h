#pragma once

#include "engine/base/Stream.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// What a manager sees of a request: whether it counts now. A table of requests is one itself, so that it can
/// be registered in another table.
template <>
class IReadOnlyControlToken<void> {
public:
    IReadOnlyControlToken(const IReadOnlyControlToken&) = delete;
    virtual ~IReadOnlyControlToken() = default;

    bool Enabled() const { return !core.HasEnded() && core.Get(); }
    /// Ends with the token.
    ReadOnlyValue<bool> OnEnabled() const { return core; }
    /// Withdraws the request for good.
    virtual void Dispose() = 0;

protected:
    IReadOnlyControlToken() = default;
    ObservableValue<bool> core;
};

/// The same with a parameter: how dark, how fast, which handler.
template <class T>
class IReadOnlyControlToken : public virtual IReadOnlyControlToken<> {
public:
    const T& Params() const { return params.Get(); }
    ReadOnlyValue<T> OnParams() const { return params; }

protected:
    explicit IReadOnlyControlToken(T params = {}) : params(std::move(params)) {}
    ObservableValue<T> params;
};

}  // namespace Zelk

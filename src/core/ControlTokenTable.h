#pragma once

#include <algorithm>
#include <limits>
#include <optional>

#include "core/ControlToken.h"
#include "core/FirstError.h"

namespace Zelk {

/// What tables with and without parameters have in common.
///
/// A table looks at its tokens whenever one comes, goes or changes: it works everything out and then tells
/// it. Whoever hears of it may change, add and dispose tokens, and even destroy the table. What that causes
/// is told inside the same call, and nothing older is told after it.
template <class Token>
class ControlTokenTableBase {
public:
    using TokenPointer = std::shared_ptr<Token>;
    enum class Mode { Any, All };

    ControlTokenTableBase(const ControlTokenTableBase&) = delete;

    /// Any token is enabled, or all of them are.
    bool Enabled() const { return core.Get(); }
    /// Ends with the table.
    ReadOnlyValue<bool> OnEnabled() const { return core; }
    int Count() const { return int(items.size()); }
    int EnabledCount() const { return enabledCount; }
    /// In the order in which they came. Nobody may come or go while you walk the list.
    const std::vector<TokenPointer>& GetTokens() const { return items; }

    Observable<TokenPointer> OnAdd() const { return MadeWhenAsked(onAdd); }
    Observable<TokenPointer> OnRemove() const { return MadeWhenAsked(onRemove); }
    /// After each look at the tokens.
    Observable<> OnAnyTokenChanged() const { return MadeWhenAsked(anyTokenChanged); }

    /// For a token that was made elsewhere. It ends with the table.
    void Register(TokenPointer token);
    /// Disposes all tokens, and those that come later.
    void Dispose();

protected:
    explicit ControlTokenTableBase(Mode mode) : mode(mode) {}
    ~ControlTokenTableBase() { DisposeQuietly(); }
    void DisposeQuietly() noexcept;
    bool IsDisposed() const { return isDisposed; }

    virtual void Watch(Token& /*newToken*/) {}
    virtual void Choose() {}
    virtual void TellChoice() {}

private:
    template <class T>
    Observable<T> MadeWhenAsked(std::optional<Subject<T>>& subject) const {
        if (isDisposed) return Observable<T>();
        if (!subject) subject.emplace();
        return *subject;
    }
    void Remove(const Token* token);
    void Evaluate();

    Mode mode;
    bool isDisposed = false;
    bool isOn = false;  // What `core` shall tell.
    int enabledCount = 0;
    std::vector<TokenPointer> items;
    ObservableValue<bool> core;
    mutable std::optional<Subject<TokenPointer>> onAdd;
    mutable std::optional<Subject<TokenPointer>> onRemove;
    mutable std::optional<Subject<>> anyTokenChanged;
};

/// The requests made to one owner, who watches whether any of them stands. Where they carry parameters, the
/// table tells that of one token: the enabled one of highest priority, and among equals the one that came
/// first.
///
///     ControlTokenTable<float> covers{[](float alpha) { return alpha; }};    // the darkest wins
///     covers.OnParams().Subscribe(this, [this](float alpha) { SetAlpha(alpha); });
///
/// Disposes its tokens with itself. Main thread only.
template <class T>
class ControlTokenTable final : public ControlTokenTableBase<ControlToken<T>> {
    using Base = ControlTokenTableBase<ControlToken<T>>;

public:
    using typename Base::Mode;
    using typename Base::TokenPointer;

    /// Without a function all priorities are equal.
    explicit ControlTokenTable(Function<double(const T&)> priorityCalc = nullptr, Mode mode = Mode::Any)
        : Base(mode), priorityCalc(std::move(priorityCalc)) {}
    ~ControlTokenTable() { this->DisposeQuietly(); }

    using Base::Register;
    TokenPointer Register(T params = {}, bool enable = false);

    /// That of the chosen token. Stays when no token is enabled any more, and is T's default before. A token
    /// is chosen when one comes, goes or is switched, not when a parameter changes.
    const T& Params() const { return param.Get(); }
    ReadOnlyValue<T> OnParams() const { return param; }
    /// The parameter, whether any token is enabled, or anything about the tokens.
    Observable<> OnAnyChanged() const {
        return Merge(this->OnEnabled().Events(), OnParams().Events(), this->OnAnyTokenChanged());
    }

    /// The list stays as it is until somebody asks again, so you may change tokens while you walk it.
    const std::vector<TokenPointer>& OrderByPriorityDescendingEnabledTokens();

private:
    void Watch(ControlToken<T>& newToken) override;
    void Choose() override;
    void TellChoice() override;
    double PriorityOf(const ControlToken<T>& token) const;

    Function<double(const T&)> priorityCalc;
    ObservableValue<T> param;
    const ControlToken<T>* top = nullptr;
    std::vector<TokenPointer> sortedItems;
    bool isSorted = false;
};

template <>
class ControlTokenTable<void> final : public ControlTokenTableBase<ControlToken<>> {
public:
    explicit ControlTokenTable(Mode mode = Mode::Any) : ControlTokenTableBase(mode) {}

    using ControlTokenTableBase::Register;
    /// OnAdd hears of the token before it is enabled.
    TokenPointer Register(bool enable = false);

    Observable<> OnAnyChanged() const { return OnEnabled().Events(); }
};

}  // namespace Zelk

#include "core/detail/ControlTokenTable.h"

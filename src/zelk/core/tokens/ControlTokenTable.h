#pragma once

#include <algorithm>
#include <limits>
#include <optional>

#include "engine/base/FirstError.h"
#include "zelk/core/tokens/ControlToken.h"

namespace Zelk {

/// The questions that every table answers, whatever its tokens carry. For debug screens.
class IControlTokenTable {
public:
    using TokenList = std::vector<std::shared_ptr<IReadOnlyControlToken<>>>;

    virtual ~IControlTokenTable() = default;
    /// Those that are not enabled, too. Where they have priorities, the highest comes first.
    virtual TokenList GetTokensDebug() const = 0;
    /// The table's own flag or parameter has changed, or anything about its tokens.
    virtual Observable<> OnAnyChanged() const = 0;
};

/// What tables with and without parameters have in common.
///
/// A table looks at its tokens whenever one comes, goes or changes: it works everything out and then tells
/// its subscribers. They may change, add and dispose tokens, and even destroy the table. Subscribers are told
/// of such changes inside the same call, and of nothing older after that.
template <class T>
class ControlTokenTableBase : public IReadOnlyControlToken<T>, public IControlTokenTable {
public:
    using Token = IReadOnlyControlToken<T>;
    using TokenPointer = std::shared_ptr<Token>;
    /// On while any token is enabled, or while all of them are.
    enum class Mode { Any, All };

    int Count() const { return int(items.size()); }
    int EnabledCount() const { return enabledCount; }
    /// In the order in which they came. No token may be added or removed during a loop over the list.
    const std::vector<TokenPointer>& GetTokens() const { return items; }

    Observable<TokenPointer> OnAdd() const { return MadeWhenAsked(onAdd); }
    Observable<TokenPointer> OnRemove() const { return MadeWhenAsked(onRemove); }
    /// After each look at the tokens.
    Observable<> OnAnyTokenChanged() const { return MadeWhenAsked(anyTokenChanged); }

    /// Adds a token that was made elsewhere, or another table. It ends with this table.
    void Register(TokenPointer token);
    /// Disposes all tokens, and those that come later.
    void Dispose() final;

protected:
    explicit ControlTokenTableBase(Mode mode) : mode(mode) {}
    ~ControlTokenTableBase() override { DisposeQuietly(); }
    void DisposeQuietly() noexcept;

    virtual Subscription Watch(Token& /*newToken*/) { return {}; }
    virtual void Choose() {}
    virtual void TellChoice() {}

private:
    template <class Value>
    Observable<Value> MadeWhenAsked(std::optional<Subject<Value>>& subject) const {
        if (isDisposed) return Observable<Value>();
        if (!subject) subject.emplace();
        return *subject;
    }
    void Remove(const Token* token);
    void Evaluate();

    Mode mode;
    bool isDisposed = false;
    bool isOn = false;  // What `core` is to tell.
    int enabledCount = 0;
    std::vector<TokenPointer> items;
    Lifetime listening;  // To the tokens.
    mutable std::optional<Subject<TokenPointer>> onAdd;
    mutable std::optional<Subject<TokenPointer>> onRemove;
    mutable std::optional<Subject<>> anyTokenChanged;
};

/// The requests made to one manager, which watches whether any of them counts. Where they carry parameters,
/// the table gives that of one token: the enabled one of highest priority, and among equals the one that came
/// first.
///
///     ControlTokenTable<float> covers{[](float alpha) { return alpha; }};    // the darkest wins
///     covers.OnParams().Subscribe(this, [this](float alpha) { SetAlpha(alpha); });
///
/// `Params` stays when no token is enabled any more, and is T's default before. A token is chosen when one
/// comes, goes or is switched, not when a parameter changes. Disposes its tokens with itself. Main thread
/// only.
template <class T>
class ControlTokenTable final : public ControlTokenTableBase<T> {
    using Base = ControlTokenTableBase<T>;

public:
    using typename Base::Mode;
    using typename Base::Token;
    using typename Base::TokenPointer;

    /// Without a function all priorities are equal.
    explicit ControlTokenTable(Function<double(const T&)> priorityCalc = nullptr, Mode mode = Mode::Any)
        : Base(mode), priorityCalc(std::move(priorityCalc)) {}
    ~ControlTokenTable() override { this->DisposeQuietly(); }

    using Base::Register;
    std::shared_ptr<ControlToken<T>> Register(T params = {}, bool enable = false);

    /// The list stays as it is until the next call, so you may change tokens during a loop over it.
    const std::vector<TokenPointer>& OrderByPriorityDescendingEnabledTokens();

    IControlTokenTable::TokenList GetTokensDebug() const override;
    Observable<> OnAnyChanged() const override {
        return Merge(this->OnEnabled().Events(), this->OnParams().Events(), this->OnAnyTokenChanged());
    }

private:
    Subscription Watch(Token& newToken) override;
    void Choose() override;
    void TellChoice() override;
    double PriorityOf(const Token& token) const;

    Function<double(const T&)> priorityCalc;
    const Token* top = nullptr;
    std::vector<TokenPointer> sortedItems;
    bool isSorted = false;
};

template <>
class ControlTokenTable<void> final : public ControlTokenTableBase<void> {
public:
    explicit ControlTokenTable(Mode mode = Mode::Any) : ControlTokenTableBase(mode) {}

    using ControlTokenTableBase::Register;
    /// OnAdd is told of the token before it is enabled.
    std::shared_ptr<ControlToken<>> Register(bool enable = false);

    /// For code that sorts tables; the table itself does not use it.
    double Priority() const { return priority.Get(); }
    void SetPriority(double newPriority) { priority.Set(newPriority); }
    ReadOnlyValue<double> OnPriority() const { return priority; }

    TokenList GetTokensDebug() const override { return GetTokens(); }
    Observable<> OnAnyChanged() const override { return OnEnabled().Events(); }

private:
    ObservableValue<double> priority;
};

}  // namespace Zelk

#include "zelk/core/tokens/detail/ControlTokenTable.h"

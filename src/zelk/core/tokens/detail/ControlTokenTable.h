#pragma once

#include "engine/base/Log.h"
#include "zelk/core/tokens/ControlTokenTable.h"

// `table` is a copy of the table's own flag: it outlives the table and tells whether that still exists.

namespace Zelk {

template <class T>
void ControlTokenTableBase<T>::Register(TokenPointer token) {
    if (isDisposed) {
        token->Dispose();
        return;
    }
    ReadOnlyValue<bool> table = this->core;
    if (token->OnEnabled().HasEnded()) {
        // It comes and goes.
        if (onAdd) onAdd->Push(token);
        if (!table.HasEnded() && onRemove) onRemove->Push(token);
        if (!table.HasEnded()) Evaluate();
        return;
    }
    items.push_back(token);
    listening.Keep(token->OnEnabled().SubscribeToChanges([this](bool) { Evaluate(); },
                                                         [this, left = token.get()] { Remove(left); }));
    listening.Keep(Watch(*token));
    OrDispose(*token, [&] {
        if (onAdd) onAdd->Push(token);
        if (!table.HasEnded()) Evaluate();
    });
}

template <class T>
void ControlTokenTableBase<T>::Remove(const Token* token) {
    auto place = std::ranges::find(items, token, &TokenPointer::get);
    if (place == items.end()) return;
    TokenPointer removed = std::move(*place);
    items.erase(place);
    ReadOnlyValue<bool> table = this->core;
    FirstError errors;
    if (onRemove) errors.Try([&] { onRemove->Push(removed); });
    if (!table.HasEnded()) errors.Try([&] { Evaluate(); });
    errors.Rethrow();
}

template <class T>
void ControlTokenTableBase<T>::Evaluate() {
    enabledCount = int(std::ranges::count_if(items, &Token::Enabled, &TokenPointer::operator*));
    isOn = mode == Mode::Any ? enabledCount > 0 : enabledCount == Count();
    Choose();
    ReadOnlyValue<bool> table = this->core;
    FirstError errors;
    errors.Try([&] { TellChoice(); });
    if (!table.HasEnded()) errors.Try([&] { this->core.SetFrom([this] { return isOn; }); });
    if (!table.HasEnded() && anyTokenChanged) errors.Try([&] { anyTokenChanged->Push(); });
    errors.Rethrow();
}

template <class T>
void ControlTokenTableBase<T>::Dispose() {
    if (std::exchange(isDisposed, true)) return;
    enabledCount = 0;
    listening.End();  // What ends with a token may be the table's owner.
    ReadOnlyValue<bool> table = this->core;
    FirstError errors;
    for (const TokenPointer& token : std::exchange(items, {})) errors.Try([&] { token->Dispose(); });
    if (!table.HasEnded() && onAdd) errors.Try([&] { onAdd->Complete(); });
    if (!table.HasEnded() && onRemove) errors.Try([&] { onRemove->Complete(); });
    if (!table.HasEnded()) errors.Try([&] { this->core.Set(false); });
    if (!table.HasEnded()) errors.Try([&] { this->core.Dispose(); });
    errors.Rethrow();
}

template <class T>
void ControlTokenTableBase<T>::DisposeQuietly() noexcept {
    Log::Guard("The end of a token table", [this] { Dispose(); });
}

inline std::shared_ptr<ControlToken<>> ControlTokenTable<>::Register(bool enable) {
    auto token = std::make_shared<ControlToken<>>();
    Register(token);
    OrDispose(*token, [&] { token->SetEnabled(enable); });
    return token;
}

template <class T>
std::shared_ptr<ControlToken<T>> ControlTokenTable<T>::Register(T params, bool enable) {
    auto token = std::make_shared<ControlToken<T>>(std::move(params))->SetEnabled(enable);
    Register(token);
    return token;
}

template <class T>
Subscription ControlTokenTable<T>::Watch(Token& newToken) {
    return newToken.OnParams().SubscribeToChanges([this, &newToken](const T&) {
        if (!newToken.Enabled()) return;
        isSorted = false;
        if (&newToken == top) TellChoice();
    });
}

template <class T>
double ControlTokenTable<T>::PriorityOf(const Token& token) const {
    double priority = priorityCalc ? priorityCalc(token.Params()) : 0;
    // What is not a number is never chosen and stands last.
    return priority == priority ? priority : -std::numeric_limits<double>::infinity();
}

template <class T>
void ControlTokenTable<T>::Choose() {
    isSorted = false;
    top = nullptr;
    double best = std::numeric_limits<double>::lowest();
    for (const TokenPointer& token : this->GetTokens()) {
        if (!token->Enabled()) continue;
        double priority = PriorityOf(*token);
        if (priority <= best) continue;
        best = priority;
        top = token.get();
    }
}

template <class T>
void ControlTokenTable<T>::TellChoice() {
    this->params.SetFrom([this]() -> const T& { return (top ? top : this)->Params(); });
}

template <class T>
auto ControlTokenTable<T>::OrderByPriorityDescendingEnabledTokens() -> const std::vector<TokenPointer>& {
    if (std::exchange(isSorted, true)) return sortedItems;
    sortedItems.clear();
    auto priorityOf = [this](const TokenPointer& token) { return PriorityOf(*token); };
    for (const TokenPointer& token : this->GetTokens()) {
        if (!token->Enabled()) continue;
        auto place = std::ranges::upper_bound(sortedItems, PriorityOf(*token), std::greater(), priorityOf);
        sortedItems.insert(place, token);
    }
    return sortedItems;
}

template <class T>
IControlTokenTable::TokenList ControlTokenTable<T>::GetTokensDebug() const {
    std::vector<TokenPointer> tokens = this->GetTokens();
    auto priorityOf = [this](const TokenPointer& token) { return PriorityOf(*token); };
    std::ranges::stable_sort(tokens, std::greater(), priorityOf);
    return {tokens.begin(), tokens.end()};
}

}  // namespace Zelk

#pragma once

#include <cstdint>
#include <memory>

#include "zelk/core/collections/EqualityComparer.h"

namespace Zelk {

class ChangeChecker;

/// Assigns a value that differs; false when it does not.
template <class U>
bool ChangeValue(U& variable, std::type_identity_t<U> value) {
    if (EqualityComparer::GetDefault<U>().Equals(variable, value)) return false;
    variable = std::move(value);
    return true;
}

/// Counts the changes of something, so that others notice them without comparing it. Copies count together.
///
///     ChangeChecker checker = settings.ChangedCounter().CreateChecker(true);
///     if (checker.IsChangedAndUpdate()) Save(settings);
class ChangeCounter {
public:
    /// Begins at a random number, so that two counters hardly ever agree.
    ChangeCounter();

    void Inc() { ++*counter; }
    std::int64_t Counter() const { return *counter; }
    /// With `firstChanged` its first check reports a change.
    ChangeChecker CreateChecker(bool firstChanged) const;

    /// Assigns and counts a value that differs; false when it does not.
    template <class U>
    bool SetValue(U& variable, std::type_identity_t<U> value) {
        bool isChanged = ChangeValue(variable, std::move(value));
        if (isChanged) Inc();
        return isChanged;
    }

    /// Whether they are the same counter; the count does not matter.
    bool operator==(const ChangeCounter&) const = default;

private:
    std::shared_ptr<std::int64_t> counter;
};

/// Remembers up to where its owner has followed a counter.
class ChangeChecker {
public:
    explicit ChangeChecker(ChangeCounter parent) : parent(std::move(parent)) { Update(); }

    bool IsChanged() const { return counter != parent.Counter(); }
    bool IsChangedAndUpdate() {
        bool isChanged = IsChanged();
        Update();
        return isChanged;
    }
    // Another counter than before is a change, too.
    bool IsChanged(const ChangeCounter& parent2) const { return parent2 != parent || IsChanged(); }
    /// From now on it follows that counter.
    bool IsChangedAndUpdate(const ChangeCounter& parent2) {
        bool isChanged = IsChanged(parent2);
        parent = parent2;
        Update();
        return isChanged;
    }

    void Update() { counter = parent.Counter(); }
    /// The next check reports a change.
    void Invalidate() { counter = parent.Counter() - 1; }

private:
    ChangeCounter parent;
    std::int64_t counter = 0;
};

inline ChangeChecker ChangeCounter::CreateChecker(bool firstChanged) const {
    ChangeChecker checker(*this);
    if (firstChanged) checker.Invalidate();
    return checker;
}

/// The same in four bytes, for values: each copy counts by itself, and checkers are given the counter with
/// each question.
class StructChangeCounter {
public:
    explicit StructChangeCounter(std::int32_t start = 0) : counter(std::uint32_t(start)) {}

    void Inc() { counter++; }
    std::int32_t Counter() const { return std::int32_t(counter); }
    template <class U>
    bool SetValue(U& variable, std::type_identity_t<U> value) {
        bool isChanged = ChangeValue(variable, std::move(value));
        if (isChanged) Inc();
        return isChanged;
    }

private:
    std::uint32_t counter;
};

class StructChangeChecker {
public:
    StructChangeChecker() = default;
    explicit StructChangeChecker(StructChangeCounter parent) : counter(parent.Counter()) {}

    bool IsChanged(StructChangeCounter parent) const { return parent.Counter() != counter; }
    bool IsChangedAndUpdate(StructChangeCounter parent) {
        bool isChanged = IsChanged(parent);
        Update(parent);
        return isChanged;
    }
    void Update(StructChangeCounter parent) { counter = parent.Counter(); }
    void Invalidate() { counter = std::int32_t(std::uint32_t(counter) - 1); }

private:
    std::int32_t counter = 0;
};

}  // namespace Zelk

#pragma once

#include "save_data/records/SavedRecord.h"

namespace Zelk {

/// Base of saved records: settings, progress, everything of the player's that must last. There is one record
/// of each class, or one for each key, and it is loaded when it is first asked for:
///
///     class LanguageSetting final : public SerializableSingleton<LanguageSetting> {
///     public:
///         static const Type<LanguageSetting> type;
///         void Choose(std::string name) { SetValue(language, std::move(name)); }
///     private:
///         std::string language;
///     };
///     const Type<LanguageSetting> LanguageSetting::type{
///         "Zelk::LanguageSetting", SavedRecord::type, {{"language", &LanguageSetting::language}}};
///
/// The members in its table are saved when the manager asks for it, if they have changed. Damaged data costs
/// one version of the history.
template <class T>
class SerializableSingleton : public SavedRecord {
public:
    /// Null when the program quits.
    static const Ref<T>& Instance() {
        if (!present) present = Create({});
        return present;
    }
    static Ref<T> GetInstance(std::string_view key) { return Create(key); }

    /// The record, now and after each change. Ends with it.
    Observable<Ref<T>> OnValue() const {
        Ref<T> self = Self(this);
        return OnChanged().Map([self] { return self; }).Prepend(self);
    }

    struct InterpData {
        Ref<T> a;
        Ref<T> b;
        float t;  // The share of b.
    };
    /// The two states around a date; the record itself for now and later. Empty for a past record.
    std::optional<InterpData> FindPastSaveData(std::int64_t date) {
        std::optional<PastState> state = FindPastState(date);
        if (!state) return {};
        return InterpData{Self(state->a.Get()), Self(state->b.Get()), state->t};
    }
    /// A number of the record as it was then: `conv` takes it from a record.
    template <class Conversion>
    double FindPastSaveDataToDouble(std::int64_t date, Conversion conv, double defaultValue = 0) {
        std::optional<InterpData> state = FindPastSaveData(date);
        return state ? conv(*state->a) * double(1 - state->t) + conv(*state->b) * double(state->t)
                     : defaultValue;
    }
    template <class Conversion>
    std::int64_t FindPastSaveDataToLong(std::int64_t date, Conversion conv, std::int64_t defaultValue = 0) {
        std::optional<InterpData> state = FindPastSaveData(date);
        if (!state) return defaultValue;
        if (state->t == 0) return conv(*state->a);  // Floats would lose its last digits.
        return std::int64_t((1 - state->t) * float(conv(*state->a)) + state->t * float(conv(*state->b)));
    }

private:
    static Ref<T> Self(const SavedRecord* record) {
        return static_cast<T*>(const_cast<SavedRecord*>(record));
    }
    static Ref<T> Create(std::string_view key) {
        // While it loads, calls from inside the loading get it as it is.
        if (Ref<T> record = SingletonUtil::TryGet<T>(key)) return record;
        Ref<T> record = SingletonUtil::RequireByKey<T>(key);
        if (record) record->Init(key);
        return record;
    }

    static inline Ref<T> present;
};

}  // namespace Zelk

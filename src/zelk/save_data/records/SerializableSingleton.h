#pragma once

#include "zelk/save_data/records/SavedRecord.h"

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
        if (const Ref<T>& present = SingletonUtil::Present<T>()) return present;
        Create({});
        return SingletonUtil::Require<T>();
    }
    static Ref<T> GetInstance(std::string_view key) { return Create(key); }

    /// The record, now and after each change. Ends with it.
    Observable<Ref<T>> OnValue() const {
        Ref<T> self = Self(this);
        return OnChanged().Map([self] { return self; }).Prepend(self);
    }

    /// The record as it was before anything was saved. It belongs to this one.
    Ref<T> CreateZeroInstance() { return Self(SavedRecord::CreateZeroInstance().Get()); }

    struct InterpData {
        Ref<T> before;
        Ref<T> after;
        float share;  // Of `after`.
    };
    /// The two states around a date; the record itself for now and later. Empty for a past record.
    std::optional<InterpData> FindPastSaveData(std::int64_t date) {
        std::optional<PastState> state = FindPastState(date);
        if (!state) return {};
        return InterpData{Self(state->before.Get()), Self(state->after.Get()), state->share};
    }
    /// A number of the record as it was then: `conv` takes it from a record.
    template <class Conversion>
    double FindPastSaveDataToDouble(std::int64_t date, Conversion conv, double defaultValue = 0) {
        std::optional<InterpData> state = FindPastSaveData(date);
        return state ? conv(*state->before) * double(1 - state->share) +
                           conv(*state->after) * double(state->share)
                     : defaultValue;
    }
    template <class Conversion>
    std::int64_t FindPastSaveDataToLong(std::int64_t date, Conversion conv, std::int64_t defaultValue = 0) {
        std::optional<InterpData> state = FindPastSaveData(date);
        if (!state) return defaultValue;
        if (state->share == 0) return conv(*state->before);  // Floats would lose its last digits.
        return std::int64_t((1 - state->share) * float(conv(*state->before)) +
                            state->share * float(conv(*state->after)));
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
};

}  // namespace Zelk

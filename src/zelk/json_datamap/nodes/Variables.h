#pragma once

#include <optional>

#include "zelk/core/collections/EqualityComparer.h"
#include "zelk/json_datamap/maps/IDataMapValue.h"
#include "zelk/json_datamap/nodes/TriBoolEnum.h"

namespace Zelk::Flags {

/// Values that change while the game runs. Setting the present value again is no change. What a text does not
/// say as a number or flag becomes 0, false or unknown.
template <class T>
class Variable : public IDataMapWritableValue {
public:
    bool IsPersistent() const override { return persistent; }
    void Deserialize(const std::string& text) override { SetString(text); }
    void Dispose() override { changes.reset(); }

protected:
    AnyValue GetValueImpl(const Target&, int) override { return ToAnyValue(value); }
    Observable<DataMapValue> OnChangedImpl(const Target& target, int) override {
        if (!changes) changes.emplace();
        return AtEach(changes->Stream(), target);
    }
    void SetValue(T newValue) {
        if (EqualityComparer::GetDefault<T>().Equals(value, newValue)) return;
        value = std::move(newValue);
        if (changes) changes->Push();
    }

    // Saved.
    T value{};
    bool persistent = true;

    std::optional<Subject<>> changes;  // Made with the first subscriber.
};

class Bool final : public Variable<bool> {
public:
    static const Type<Bool> type;
    void SetBool(bool newValue) override { SetValue(newValue); }
    void SetInt(std::int32_t newValue) override { SetValue(newValue != 0); }
    void SetString(const std::string& newValue) override;
    std::string Serialize() const override { return value ? "True" : "False"; }
};

class TriBool final : public Variable<TriBoolEnum> {
public:
    static const Type<TriBool> type;
    void SetBool(bool newValue) override { SetValue(newValue ? TriBoolEnum::True : TriBoolEnum::False); }
    void SetInt(std::int32_t newValue) override { SetValue(TriBoolEnum(newValue)); }
    void SetString(const std::string& newValue) override;
    std::string Serialize() const override;
};

class Int final : public Variable<std::int32_t> {
public:
    static const Type<Int> type;
    void SetBool(bool newValue) override { SetValue(newValue); }
    void SetInt(std::int32_t newValue) override { SetValue(newValue); }
    void SetString(const std::string& newValue) override;
    std::string Serialize() const override { return NumberText(std::int64_t(value)); }
};

class Float final : public Variable<float> {
public:
    static const Type<Float> type;
    void SetBool(bool newValue) override { SetValue(newValue); }
    void SetInt(std::int32_t newValue) override { SetValue(float(newValue)); }
    void SetString(const std::string& newValue) override;
    std::string Serialize() const override { return NumberText(value); }
};

class String final : public Variable<std::string> {
public:
    static const Type<String> type;
    void SetBool(bool newValue) override { SetValue(newValue ? "True" : "False"); }
    void SetInt(std::int32_t newValue) override { SetValue(NumberText(std::int64_t(newValue))); }
    void SetString(const std::string& newValue) override { SetValue(newValue); }
    std::string Serialize() const override { return value; }
};

}  // namespace Zelk::Flags

#include "zelk/json_datamap/maps/IDataMapValue.h"

#include "engine/base/Errors.h"

namespace Zelk {
namespace {

constexpr int deepest = 100;

}  // namespace

const Type<IDataMapReadableValue> IDataMapReadableValue::type{"Zelk::IDataMapReadableValue"};
const Type<IDataMapWritableValue> IDataMapWritableValue::type{"Zelk::IDataMapWritableValue",
                                                              IDataMapReadableValue::type};

AnyValue IDataMapReadableValue::GetValue(const Target& target, int depth) {
    if (depth > deepest) throw InvalidOperationError("Error GetValue overflow");
    return GetValueImpl(target, depth + 1);
}

Observable<DataMapValue> IDataMapReadableValue::OnChanged(const Target& target, int depth) {
    if (depth > deepest) throw InvalidOperationError("Error OnChanged overflow");
    return OnChangedImpl(target, depth + 1);
}

Observable<DataMapValue> IDataMapReadableValue::OnChangedImpl(const Target&, int) { return {}; }

AnyValue DataMapValue::GetValue(int depth) const {
    return value ? value->GetValue(target, depth) : AnyValue();
}

Observable<DataMapValue> DataMapValue::OnChanged(int depth) const {
    return value ? value->OnChanged(target, depth) : Observable<DataMapValue>();
}

std::shared_ptr<IDataMapWritableValue> DataMapValue::Writable() const {
    return std::dynamic_pointer_cast<IDataMapWritableValue>(value);
}

bool DataMapValue::IsPersistent() const {
    auto writable = Writable();
    return writable && writable->IsPersistent();
}

void DataMapValue::SetBool(bool newValue) const {
    if (auto writable = Writable()) writable->SetBool(newValue);
}

void DataMapValue::SetInt(std::int32_t newValue) const {
    if (auto writable = Writable()) writable->SetInt(newValue);
}

void DataMapValue::SetString(const std::string& newValue) const {
    if (auto writable = Writable()) writable->SetString(newValue);
}

void DataMapValue::SetValue(const AnyValue& newValue) const {
    switch (newValue.ValueType()) {
        case AnyValueType::Bool:
            return SetBool(newValue.ToBool());
        case AnyValueType::Int:
            return SetInt(newValue.ToInt());
        case AnyValueType::String:
            return SetString(newValue.ToString());
        default:
            break;
    }
}

std::string DataMapValue::Serialize() const {
    auto writable = Writable();
    return writable ? writable->Serialize() : "";
}

void DataMapValue::Deserialize(const std::string& text) const {
    if (auto writable = Writable()) writable->Deserialize(text);
}

}  // namespace Zelk

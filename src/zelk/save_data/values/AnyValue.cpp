#include "zelk/save_data/values/AnyValue.h"

#include <limits>

#include "engine/base/Demangle.h"
#include "engine/base/Errors.h"
#include "engine/base/Saved.h"
#include "engine/base/Text.h"

namespace Zelk {
namespace {

/// Towards zero; what does not fit gives the nearest number that does.
std::int64_t Truncate(double number) {
    if (number != number) return 0;
    if (number >= 0x1p63) return std::numeric_limits<std::int64_t>::max();
    if (number < -0x1p63) return std::numeric_limits<std::int64_t>::min();
    return std::int64_t(number);
}

template <class Number>
Number Parse(std::string_view text) {
    Number number{};
    if (ParseNumber(Trim(text), number)) return number;
    using Limits = std::numeric_limits<Number>;
    if constexpr (Limits::has_infinity)
        for (Number special :
             {Limits::infinity(), -Limits::infinity(), Limits::quiet_NaN(), -Limits::quiet_NaN()})
            if (Trim(text) == NumberText(special)) return special;
    return Number{};
}

}  // namespace

const Type<AnyValue> AnyValue::type{
    "Zelk::AnyValue",
    {{"type", &AnyValue::kind}, {"value", &AnyValue::value}},
    {.beforeSave = &AnyValue::OnBeforeSave, .afterLoad = &AnyValue::OnAfterLoad}};

AnyValue AnyValue::Create(const Member& member, const void* instance) {
    const Engine::ValueType& type = member.GetValueType();
    AnyValue created;
    member.Get(instance, [&](const void* value) {
        auto take = [&]<class T>(const T* exact) {
            if (type.runTimeType == typeid(T)) created = *exact;
            return type.runTimeType == typeid(T);
        };
        if (take(static_cast<const bool*>(value)) || take(static_cast<const std::int32_t*>(value)) ||
            take(static_cast<const std::int64_t*>(value)) || take(static_cast<const float*>(value)) ||
            take(static_cast<const double*>(value)) || take(static_cast<const std::string*>(value)))
            return;
        const TypeInfo* held = type.share ? type.classOf(value) : nullptr;
        if (type.share && !held) held = type.described();
        const std::type_info& runTimeType = held ? held->RunTimeType() : type.runTimeType;
        // Any other pointer stays one, and is not the object that it leads to.
        auto boxed = std::make_shared<Boxed>(held ? type.share(value) : type.box(value), &runTimeType,
                                             TypeInfo::TryFind(runTimeType));
        if (boxed->object) created = AnyValue(AnyValueType::Object, std::move(boxed));
    });
    return created;
}

bool AnyValue::operator==(const AnyValue& other) const {
    if (kind != other.kind) return false;
    const Boxed *mine = TryGetBox(), *others = other.TryGetBox();
    if (mine && others && (mine->object || others->object)) return mine->object == others->object;
    if (mine || std::holds_alternative<std::monostate>(payload)) return value == other.value;
    return payload == other.payload;
}

bool AnyValue::ToBool(bool defaultValue) const {
    const bool* flag = std::get_if<bool>(&payload);
    return flag ? *flag : defaultValue;
}

std::int64_t AnyValue::ToLong(std::int64_t defaultValue) const {
    if (const auto* whole = std::get_if<std::int64_t>(&payload)) return *whole;
    if (const auto* number = std::get_if<double>(&payload)) return Truncate(*number);
    return defaultValue;
}

double AnyValue::ToDouble(double defaultValue) const {
    if (const auto* whole = std::get_if<std::int64_t>(&payload)) return double(*whole);
    if (const auto* number = std::get_if<double>(&payload)) return *number;
    return defaultValue;
}

float AnyValue::ToFloat(float defaultValue) const { return float(ToDouble(defaultValue)); }

std::string AnyValue::ToString(std::string_view defaultValue) const {
    switch (ValueType()) {
        case AnyValueType::Bool:
            return ToBool() ? "true" : "false";
        case AnyValueType::Int:
        case AnyValueType::Long:
            return NumberText(ToLong());
        case AnyValueType::Float:
            return NumberText(ToFloat());
        case AnyValueType::Double:
            return NumberText(ToDouble());
        case AnyValueType::String:
            return std::get<std::string>(payload);
        case AnyValueType::Object:
            return "[object]";
        case AnyValueType::SerializableObject:
            if (const Boxed* boxed = TryGetBox(); boxed && boxed->object && value.empty())
                value = ToJson(*boxed->description, boxed->object.get());
            return value;
        default:
            return std::string(defaultValue);
    }
}

std::shared_ptr<void> AnyValue::GetInnerValue(const Class& wanted, std::shared_ptr<void> defaultValue) const {
    auto box = [&](auto number) -> std::shared_ptr<void> {
        if (wanted.runTimeType == typeid(number))
            return std::make_shared<decltype(number)>(std::move(number));
        throw InvalidCastError("AnyValue: the value is a " + Demangle(typeid(number).name()) + ".");
    };
    switch (ValueType()) {
        case AnyValueType::Bool:
            return box(ToBool());
        case AnyValueType::Int:
            return box(ToInt());
        case AnyValueType::Long:
            return box(ToLong());
        case AnyValueType::Float:
            return box(ToFloat());
        case AnyValueType::Double:
            return box(ToDouble());
        case AnyValueType::String:
            return box(ToString());
        case AnyValueType::Object:
        case AnyValueType::SerializableObject:
            break;
        default:
            return defaultValue;
    }
    Boxed* boxed = TryGetBox();
    if (boxed && !boxed->object && !boxed->runTimeType && wanted.description) {
        std::shared_ptr<void> made = FromJson(value, *wanted.description);
        *boxed = {made, &wanted.runTimeType, wanted.description, made.get(), wanted.throwObject};
    }
    if (!boxed || !boxed->object) return nullptr;
    if (*boxed->runTimeType == wanted.runTimeType) return boxed->object;
    if (void* base = boxed->throwGiven ? wanted.find(*boxed) : nullptr) return {boxed->object, base};
    // Described bases lie at the same address.
    bool fits = wanted.description && boxed->description && boxed->description->Is(*wanted.description);
    if (!fits) throw InvalidCastError("AnyValue: the object is of another class.");
    return boxed->object;
}

void AnyValue::ThrowNotSerializable(const std::type_info& runTimeType) {
    throw ArgumentError("AnyValue: " + Demangle(runTimeType.name()) +
                        " has no description and can't be saved.");
}

void AnyValue::OnBeforeSave() {
    if (kind < 0 || kind > std::int32_t(AnyValueType::SerializableObject)) return;
    // What nobody has made an object of is saved as it was loaded.
    const Boxed* boxed = TryGetBox();
    if (ValueType() == AnyValueType::SerializableObject && (!boxed || !boxed->object)) return;
    value.clear();
    if (ValueType() != AnyValueType::Object) value = ToString();
}

void AnyValue::OnAfterLoad() {
    switch (ValueType()) {
        case AnyValueType::Bool:
            payload = EqualsIgnoringCase(Trim(value), "true");
            break;
        case AnyValueType::Int: {
            auto number = Parse<std::int64_t>(value);
            payload = std::in_range<std::int32_t>(number) ? number : 0;
            break;
        }
        case AnyValueType::Long:
            payload = Parse<std::int64_t>(value);
            break;
        case AnyValueType::Float:
            payload = double(Parse<float>(value));
            break;
        case AnyValueType::Double:
            payload = Parse<double>(value);
            break;
        case AnyValueType::String:
            payload = value;
            break;
        case AnyValueType::SerializableObject:
            payload = std::make_shared<Boxed>();
            break;
        default:
            payload = std::monostate();
            break;
    }
}

}  // namespace Zelk

#pragma once

#include <bit>
#include <variant>

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

enum class AnyValueType : std::int32_t {
    None,
    Bool,
    Int,
    Long,
    Float,
    Double,
    String,
    Object,              // Of this run only.
    SerializableObject,  // Saved as JSON; its class describes itself.
};

/// One value of some kind, or nothing. Every number can be read as any other kind of number; what cannot be
/// read gives the default. Copies share an object.
class AnyValue {
public:
    static const Type<AnyValue> type;

    AnyValue() = default;
    AnyValue(bool v) : AnyValue(AnyValueType::Bool, v) {}
    AnyValue(std::int32_t v) : AnyValue(AnyValueType::Int, std::int64_t(v)) {}
    AnyValue(std::int64_t v) : AnyValue(AnyValueType::Long, v) {}
    AnyValue(float v) : AnyValue(AnyValueType::Float, double(v)) {}
    AnyValue(double v) : AnyValue(AnyValueType::Double, v) {}
    AnyValue(std::string v) : AnyValue(AnyValueType::String, std::move(v)) {}
    AnyValue(const char* v) : AnyValue(std::string(v)) {}
    /// A serializable object needs a described class.
    template <class T>
    AnyValue(std::shared_ptr<T> v, bool serializable)
        : AnyValue(serializable ? AnyValueType::SerializableObject : AnyValueType::Object,
                   Boxed{v, &typeid(T), FindDescription<T>(v.get())}) {
        if (serializable && !std::get<Boxed>(payload).description) ThrowNotSerializable(typeid(T));
    }

    /// The value of a described member. What is neither flag, number nor text becomes an object.
    static AnyValue Create(const Member& member, const void* instance);

    /// Of the same kind with the same value, or with the same object. What was loaded and never asked for is
    /// only a text.
    bool operator==(const AnyValue& other) const {
        return kind == other.kind && payload == other.payload &&
               (!std::holds_alternative<std::monostate>(payload) || value == other.value);
    }

    AnyValueType ValueType() const { return AnyValueType(kind); }
    bool ToBool(bool defaultValue = false) const;
    /// The low 32 bits of ToLong.
    std::int32_t ToInt(std::int32_t defaultValue = 0) const { return std::int32_t(ToLong(defaultValue)); }
    std::int64_t ToLong(std::int64_t defaultValue = 0) const;
    float ToFloat(float defaultValue = 0) const;
    double ToDouble(double defaultValue = 0) const;
    std::string ToString(std::string_view defaultValue = {}) const;
    /// The value as an object: a number or text as a copy in its own type. An object of another class throws
    /// an InvalidCastError. After loading, the first call decides which class the object has.
    template <class T>
    std::shared_ptr<T> GetInnerValue(std::shared_ptr<T> defaultValue = nullptr) const {
        const TypeInfo* wanted = nullptr;
        if constexpr (requires { T::type; }) wanted = &TypeOf<T>();
        return std::static_pointer_cast<T>(GetInnerValue(typeid(T), wanted, std::move(defaultValue)));
    }

private:
    struct Boxed {
        std::shared_ptr<void> object;
        const std::type_info* runTimeType = nullptr;
        const TypeInfo* description = nullptr;  // Null when its class does not describe itself.

        bool operator==(const Boxed& other) const { return object == other.object; }
    };
    using Payload = std::variant<std::monostate, bool, std::int64_t, double, std::string, Boxed>;

    AnyValue(AnyValueType kind, Payload payload) : kind(std::int32_t(kind)), payload(std::move(payload)) {}

    template <class T>
    static const TypeInfo* FindDescription(const T* object) {
        return TypeInfo::TryFind(object ? typeid(*object) : typeid(T));
    }
    [[noreturn]] static void ThrowNotSerializable(const std::type_info& runTimeType);
    std::shared_ptr<void> GetInnerValue(const std::type_info& runTimeType, const TypeInfo* wanted,
                                        std::shared_ptr<void> defaultValue) const;
    void OnBeforeSave();
    void OnAfterLoad();

    // Saved. The text is only up to date right after loading or saving.
    std::int32_t kind = 0;
    mutable std::string value;

    // This run only.
    mutable Payload payload;
};

}  // namespace Zelk

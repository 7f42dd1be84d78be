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
/// read gives the default. Copies share an object, also one that is only made when it is first asked for.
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
        : AnyValue(serializable ? AnyValueType::SerializableObject : AnyValueType::Object, Box(v)) {
        if (serializable && !TryGetBox()->description) ThrowNotSerializable(typeid(T));
    }

    /// The value of a described member. What is neither flag, number nor text becomes an object.
    static AnyValue Create(const Member& member, const void* instance);

    /// Of the same kind with the same value, or with the same object. What was loaded and never asked for is
    /// only a text.
    bool operator==(const AnyValue& other) const;

    AnyValueType ValueType() const { return AnyValueType(kind); }
    bool ToBool(bool defaultValue = false) const;
    /// The low 32 bits of ToLong.
    std::int32_t ToInt(std::int32_t defaultValue = 0) const { return std::int32_t(ToLong(defaultValue)); }
    std::int64_t ToLong(std::int64_t defaultValue = 0) const;
    float ToFloat(float defaultValue = 0) const;
    double ToDouble(double defaultValue = 0) const;
    std::string ToString(std::string_view defaultValue = {}) const;
    /// The value as an object: a number or text as a copy in its own type. An object that is no T throws an
    /// InvalidCastError. After loading, the first call decides which class the object has.
    template <class T>
    std::shared_ptr<T> GetInnerValue(std::shared_ptr<T> defaultValue = nullptr) const {
        Class wanted{typeid(T), nullptr, Throw<T>, Catch<T>};
        if constexpr (requires { T::type; }) wanted.description = &TypeOf<T>();
        return std::static_pointer_cast<T>(GetInnerValue(wanted, std::move(defaultValue)));
    }

private:
    struct Boxed {
        std::shared_ptr<void> object;  // The whole of it. Null when it is still to be made from the text.
        const std::type_info* runTimeType = nullptr;
        const TypeInfo* description = nullptr;  // Null when its class does not describe itself.
        // As it was given: a pointer to a base may lead into the middle of it.
        void* given = nullptr;
        void (*throwGiven)(void*) = nullptr;
    };
    using Payload =
        std::variant<std::monostate, bool, std::int64_t, double, std::string, std::shared_ptr<Boxed>>;

    /// Who catches a thrown pointer gets it as a pointer to any base of its class, without a description.
    template <class T>
    static void Throw(void* object) {
        throw static_cast<T*>(object);
    }
    /// Null when the object has no such base.
    template <class T>
    static void* Catch(const Boxed& boxed) {
        try {
            boxed.throwGiven(boxed.given);
        } catch (T* found) {
            return found;
        } catch (...) {
        }
        return nullptr;
    }
    struct Class {
        const std::type_info& runTimeType;
        const TypeInfo* description;
        void (*throwObject)(void*);
        void* (*find)(const Boxed&);
    };

    AnyValue(AnyValueType kind, Payload payload) : kind(std::int32_t(kind)), payload(std::move(payload)) {}

    template <class T>
    static std::shared_ptr<Boxed> Box(const std::shared_ptr<T>& object) {
        const std::type_info& runTimeType = object ? typeid(*object) : typeid(T);
        void* whole = object.get();
        if constexpr (std::is_polymorphic_v<T>) whole = dynamic_cast<void*>(object.get());
        return std::make_shared<Boxed>(std::shared_ptr<void>(object, whole), &runTimeType,
                                       TypeInfo::TryFind(runTimeType), object.get(), Throw<T>);
    }
    /// Null for all that is no object.
    Boxed* TryGetBox() const {
        auto* box = std::get_if<std::shared_ptr<Boxed>>(&payload);
        return box ? box->get() : nullptr;
    }
    [[noreturn]] static void ThrowNotSerializable(const std::type_info& runTimeType);
    std::shared_ptr<void> GetInnerValue(const Class& wanted, std::shared_ptr<void> defaultValue) const;
    void OnBeforeSave();
    void OnAfterLoad();

    // Saved. The text is only up to date right after loading or saving.
    std::int32_t kind = 0;
    mutable std::string value;

    // This run only.
    Payload payload;
};

}  // namespace Zelk

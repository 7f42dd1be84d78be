/*
 * Chooses at compile time, by the type of a member, how its value is read from Data, written back
 * and copied. ValueTypeOf<T>() packs the matching ValueRules<T> into a table of functions on
 * void*, so code that holds just a ValueType can handle the value without knowing T. Lists, arrays
 * and owned objects hand their contents to the rules of the element or to ReadMembers,
 * WriteMembers and CopyMembers, so nested values are handled by recursion. Reading and writing
 * pass one context down that recursion, copying passes a ReferenceMap.
 */
#pragma once

// How each kind of member value is read, written and copied.

#include <array>
#include <cstdint>
#include <tuple>

#include "engine/base/Value.h"
#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Shapes.h"

namespace Engine {

// Plain values. Vectors and the like are lists of numbers; rotations are three angles; colours also "#RRGGBB"
// or "#RRGGBBAA".
void ReadPlain(bool& value, const Data& data);
void ReadPlain(std::int8_t& value, const Data& data);
void ReadPlain(std::uint8_t& value, const Data& data);
void ReadPlain(std::int16_t& value, const Data& data);
void ReadPlain(std::uint16_t& value, const Data& data);
void ReadPlain(std::int32_t& value, const Data& data);
void ReadPlain(std::uint32_t& value, const Data& data);
void ReadPlain(std::int64_t& value, const Data& data);
void ReadPlain(float& value, const Data& data);
void ReadPlain(double& value, const Data& data);
void ReadPlain(std::string& value, const Data& data);
void ReadPlain(Vector2& value, const Data& data);
void ReadPlain(Vector3& value, const Data& data);
void ReadPlain(Vector4& value, const Data& data);
void ReadPlain(Quaternion& value, const Data& data);
void ReadPlain(Color& value, const Data& data);
void ReadPlain(Rect& value, const Data& data);
void ReadPlain(Bounds& value, const Data& data);
Data WritePlain(bool value);
Data WritePlain(std::int64_t value);
Data WritePlain(float value);
Data WritePlain(double value);
Data WritePlain(const std::string& value);
Data WritePlain(const Vector2& value);
Data WritePlain(const Vector3& value);
Data WritePlain(const Vector4& value);
Data WritePlain(const Quaternion& value);
Data WritePlain(const Color& value);
Data WritePlain(const Rect& value);
Data WritePlain(const Bounds& value);

namespace Detail {

// A class that merely inherits `type` from its base satisfies this too, so a derived class without
// a `type` of its own still counts as described.
template <class T>
concept DescribedClass = std::is_class_v<T> && requires { T::type; };

// The name is a view and owns no text. The lists of these live until the program ends, so the text
// behind the names has to last as long.
struct NamedNumber {
    std::string_view name;
    std::int64_t number;
};
std::int64_t ReadEnumeration(const Data& data, const std::vector<NamedNumber>& names, std::int64_t least,
                             std::int64_t most);
Data WriteEnumeration(std::int64_t number, const std::vector<NamedNumber>& names,
                      const WriteContext& context);

// Callers take ownership and cast the result straight from void* to the member's T, even when
// `type` is a class derived from T. The address must therefore be good for T as well.
void* CreateInstance(const TypeInfo& type);
const TypeInfo* TryFindType(const std::type_info& runTimeType);
const TypeInfo& TypeOfInstance(const std::type_info& runTimeType);
[[noreturn]] void FailReference(const Data& data, const TypeInfo& wanted);

}  // namespace Detail

// ReadPlain takes its value by non-const reference, so number types must match an overload
// exactly. A std::uint64_t has none and is not covered by these rules.
template <class T>
    requires requires(T& value, const Data& data) { ReadPlain(value, data); }
struct ValueRules<T> {
    static void Read(T& value, const Data& data, ReadContext& context) {
        // When the context ignores quotes, a quoted value is rebuilt from its text alone, so
        // ReadPlain judges it by what it says and not by having been quoted.
        if (data.IsQuoted() && context.ignoresQuotes)
            ReadPlain(value, Data::Text(data.AsText()));
        else
            ReadPlain(value, data);
    }
    static Data Write(const T& value, WriteContext& context) {
        // Floating-point numbers go through the context, which decides their form. Other numbers
        // are widened to std::int64_t, since an int would fit several WritePlain overloads equally
        // well and not compile. bool is kept apart so that it does not turn into 0 or 1.
        if constexpr (std::floating_point<T>)
            return context.WriteNumber(value);
        else if constexpr (std::integral<T> && !std::same_as<T, bool>)
            return WritePlain(std::int64_t(value));
        else
            return WritePlain(value);
    }
};

template <class T>
    requires std::is_enum_v<T>
struct ValueRules<T> {
    static void Read(T& value, const Data& data, ReadContext&) {
        using Limits = std::numeric_limits<std::underlying_type_t<T>>;
        // The bounds are those of the underlying type, so an enumeration on std::uint8_t accepts 0
        // to 255. The cap matters for std::uint64_t, whose largest value would become -1 when
        // converted to std::int64_t.
        value = T(Detail::ReadEnumeration(data, Names(), std::int64_t(Limits::min()),
                                          std::int64_t(std::min<std::uint64_t>(Limits::max(), INT64_MAX))));
    }
    static Data Write(const T& value, WriteContext& context) {
        return Detail::WriteEnumeration(std::int64_t(value), Names(), context);
    }

private:
    static const std::vector<Detail::NamedNumber>& Names() {
        // Built on first use and shared by Read and Write from then on. The language makes this
        // first use sound even when several threads arrive at once.
        static const std::vector<Detail::NamedNumber> names = [] {
            std::vector<Detail::NamedNumber> result;
            for (auto [name, value] : enumerationNames<T>.names)
                result.push_back({name, std::int64_t(value)});
            return result;
        }();
        return names;
    }
};

// Classes derived from Object are left out, so these rules do not apply to one held by value;
// links to them go through Ref<T> below.
template <class T>
    requires Detail::DescribedClass<T> && (!std::derived_from<T, Object>)
struct ValueRules<T> {
    static void Read(T& value, const Data& data, ReadContext& context) {
        ReadMembers(TypeOf<T>(), &value, data, context);
    }
    static Data Write(const T& value, WriteContext& context) {
        return WriteMembers(TypeOf<T>(), &value, context);
    }
    static void Copy(T& to, const T& from, const ReferenceMap& references) {
        CopyMembers(TypeOf<T>(), &to, &from, references);
    }
    static const TypeInfo* Described() { return &TypeOf<T>(); }
};

template <class T>
struct ValueRules<std::vector<T>> {
    static void Read(std::vector<T>& value, const Data& data, ReadContext& context) {
        if (!data.IsList()) data.Fail("a list is wanted here");
        // Always new elements, since others may share what the old ones held. They are read where they stay.
        std::vector<T> items(data.Count());
        for (std::size_t i = 0; i < items.size(); i++) {
            // The elements of a std::vector<bool> are packed bits without addresses, so each is
            // read into a real bool first.
            if constexpr (std::is_same_v<T, bool>) {
                bool item = false;
                ValueRules<bool>::Read(item, data.Items()[i], context);
                items[i] = item;
            } else {
                // The old first element serves as the pattern for each new one. If the old list is
                // [A, B] and the data has three items, all three start as copies of A before the
                // data is read over them. This needs the old list intact, so it is replaced only
                // after the loop.
                if (context.followsPattern && !value.empty())
                    ValueTypeOf<T>().copy(&items[i], &value.front(), {});
                ValueRules<T>::Read(items[i], data.Items()[i], context);
            }
        }
        // Reached only when every element could be read; a throw before this leaves the old list
        // as it was.
        value = std::move(items);
    }
    static Data Write(const std::vector<T>& value, WriteContext& context) {
        Data list = Data::List();
        for (const auto& element : value) list.Add(ValueRules<T>::Write(element, context));
        return list;
    }
    // The copy is built aside and moved in whole, so `to` and `from` may even be the same vector.
    // Packed bools are assigned together because the copy function needs an address for each
    // element.
    static void Copy(std::vector<T>& to, const std::vector<T>& from, const ReferenceMap& references) {
        std::vector<T> items(from.size());
        if constexpr (std::is_same_v<T, bool>)
            items = from;
        else
            for (std::size_t i = 0; i < from.size(); i++)
                ValueTypeOf<T>().copy(&items[i], &from[i], references);
        to = std::move(items);
    }
};

template <class T, std::size_t count>
struct ValueRules<std::array<T, count>> {
    // The count must match exactly. Unlike a vector, the array is read in place: if the second of
    // two elements fails, the first has already changed.
    static void Read(std::array<T, count>& value, const Data& data, ReadContext& context) {
        if (!data.IsList() || data.Count() != count)
            data.Fail("a list of " + std::to_string(count) + " is wanted here");
        for (std::size_t i = 0; i < count; i++) ValueRules<T>::Read(value[i], data.Items()[i], context);
    }
    static Data Write(const std::array<T, count>& value, WriteContext& context) {
        Data list = Data::List();
        for (const T& element : value) list.Add(ValueRules<T>::Write(element, context));
        return list;
    }
    static void Copy(std::array<T, count>& to, const std::array<T, count>& from,
                     const ReferenceMap& references) {
        for (std::size_t i = 0; i < count; i++) ValueTypeOf<T>().copy(&to[i], &from[i], references);
    }
};

template <class T>
struct ValueRules<Ref<T>> {
    static void Read(Ref<T>& value, const Data& data, ReadContext& context) {
        Ref<Object> found = context.FindReference(data, TypeOf<T>());
        value = Ref<T>(dynamic_cast<T*>(found.Get()));
        // Finding nothing is accepted and leaves null. Finding an object of another class is an
        // error, and by then value has already been set to null.
        if (found != nullptr && value == nullptr) Detail::FailReference(data, TypeOf<T>());
    }
    static Data Write(const Ref<T>& value, WriteContext& context) { return context.WriteReference(value); }
    static void Copy(Ref<T>& to, const Ref<T>& from, const ReferenceMap& references) {
        // With an empty map the copy refers to the same object as the original. With a map it
        // refers to whatever the map gives, or to null if that is not a T.
        to = references ? Ref<T>(dynamic_cast<T*>(references(from).Get())) : from;
    }
    static const TypeInfo* Described() { return &TypeOf<T>(); }
};

/// Owned objects of described classes. Where T has virtual functions the object may be of a class derived
/// from it, whose name stands before the members.
template <class Pointer>
struct OwnedValueRules {
    using T = typename Pointer::element_type;

    static void Read(Pointer& value, const Data& data, ReadContext& context) {
        Pointer fresh;
        if (!data.IsNone()) {
            const TypeInfo* type = &TypeOf<T>();
            const Data* members = &data;
            // FindClass settles two things at once: the class to create, and the part of the data
            // that holds its members. It is also told the class of the present object, or null if
            // there is none.
            if constexpr (std::is_polymorphic_v<T>)
                std::tie(type, members) = context.FindClass(data, *type, TryFindClass(&value));
            fresh = Pointer(static_cast<T*>(Detail::CreateInstance(*type)));
            // The old object can serve as a pattern only if it has exactly the class being
            // created, because CopyMembers goes through both objects with one description.
            if (context.followsPattern && value && &ClassOf(*value) == type)
                CopyMembers(*type, fresh.get(), value.get(), {});
            ReadMembers(*type, fresh.get(), *members, context);
        }
        // The old object is let go only now, so a failed read leaves it in place. Other holders of
        // a shared_ptr keep the old object unchanged.
        value = std::move(fresh);
    }
    static Data Write(const Pointer& value, WriteContext& context) {
        // An empty pointer gives default Data, the counterpart of the IsNone case in Read.
        if (!value) return {};
        if constexpr (std::is_polymorphic_v<T>)
            return context.WriteNamedObject(ClassOf(*value), value.get());
        else
            return WriteMembers(TypeOf<T>(), value.get(), context);
    }
    // Makes a new object of the actual class of the old one, so a Pointer to a base keeps its
    // derived object whole. This holds for a shared_ptr too: the copy does not share the
    // original's object.
    static void Copy(Pointer& to, const Pointer& from, const ReferenceMap& references) {
        Pointer fresh;
        if (from) {
            const TypeInfo& type = ClassOf(*from);
            fresh = Pointer(static_cast<T*>(Detail::CreateInstance(type)));
            CopyMembers(type, fresh.get(), from.get(), references);
        }
        to = std::move(fresh);
    }
    static const TypeInfo* Described() { return &TypeOf<T>(); }
    // value is the address of the smart pointer, not of the object. The answer is null for an
    // empty pointer, and otherwise follows the object's real class if T has virtual functions.
    static const TypeInfo* TryFindClass(const void* value) {
        const Pointer& pointer = *static_cast<const Pointer*>(value);
        if (!pointer) return nullptr;
        const T& object = *pointer;
        if constexpr (std::is_polymorphic_v<T>)
            return Detail::TryFindType(typeid(object));
        else
            return &TypeOf<T>();
    }

private:
    static const TypeInfo& ClassOf(const T& object) {
        if constexpr (std::is_polymorphic_v<T>)
            return Detail::TypeOfInstance(typeid(object));
        else
            return TypeOf<T>();
    }
};
template <class T>
struct ValueRules<std::unique_ptr<T>> : OwnedValueRules<std::unique_ptr<T>> {};
template <class T>
struct ValueRules<std::shared_ptr<T>> : OwnedValueRules<std::shared_ptr<T>> {
    // Gives a further owner of the same object. The type is erased, but the shared_ptr still knows
    // how to destroy the object properly.
    static std::shared_ptr<void> Share(const void* value) {
        return *static_cast<const std::shared_ptr<T>*>(value);
    }
};

template <class T>
const ValueType& ValueTypeOf() {
    using Rules = ValueRules<T>;
    // There is one constant table for each T, so a reference to it stays good for the whole run.
    static constexpr ValueType valueType{
        .runTimeType = typeid(T),
        .described =
            [] {
                const TypeInfo* type = nullptr;
                // Rules without Described give null. The question is put when the function is
                // called, so building the table does not need the type's description yet.
                if constexpr (requires { Rules::Described(); }) type = Rules::Described();
                return type;
            },
        .classOf =
            [](const void* value) {
                const TypeInfo* type = nullptr;
                if constexpr (requires { Rules::TryFindClass(value); }) type = Rules::TryFindClass(value);
                return type;
            },
        .share =
            [] {
                // This lambda is called on the spot, so the table holds Share itself or null.
                // Callers have to test the pointer before calling it; only the rules for
                // shared_ptr provide one here.
                std::shared_ptr<void> (*share)(const void*) = nullptr;
                if constexpr (requires { Rules::Share; }) share = Rules::Share;
                return share;
            }(),
        .box = [](const void* value) -> std::shared_ptr<void> {
            // Goes through the copy rules instead of T's copy constructor, so it also works for a
            // T such as a vector of unique_ptr. T must be default constructible.
            auto copy = std::make_shared<T>();
            ValueTypeOf<T>().copy(copy.get(), value, {});
            return copy;
        },
        .copy =
            [](void* to, const void* from, const ReferenceMap& references) {
                // Rules without a Copy of their own, such as those for plain values and
                // enumerations, fall back on assignment.
                if constexpr (requires { &Rules::Copy; })
                    Rules::Copy(*static_cast<T*>(to), *static_cast<const T*>(from), references);
                else
                    *static_cast<T*>(to) = *static_cast<const T*>(from);
            },
        .read = [](void* value, const Data& data,
                   ReadContext& context) { Rules::Read(*static_cast<T*>(value), data, context); },
        .write = [](const void* value,
                    WriteContext& context) { return Rules::Write(*static_cast<const T*>(value), context); },
    };
    return valueType;
}

}  // namespace Engine

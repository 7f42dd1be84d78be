#pragma once

#include <map>
#include <optional>
#include <ranges>

#include "engine/base/Type.h"
#include "zelk/json_datamap/Fwd.h"
#include "zelk/json_datamap/json/JsonValue.h"

namespace Zelk {

/// An object that writes itself, as one value.
class IJsonSerializable {
public:
    virtual ~IJsonSerializable() = default;
    virtual void Serialize(JsonBuilder& json) const = 0;
};

/// Finished JSON, written as it stands.
class JsonRaw final : public IJsonSerializable {
public:
    explicit JsonRaw(std::string json) : json(std::move(json)) {}
    void Serialize(JsonBuilder& builder) const override;

private:
    std::string json;
};

/// Writes JSON as UTF-8: a whole value at once, or piece by piece.
///
///     JsonBuilder json;
///     Send(json.Build(layout).RawData());
///
///     json.Clear();
///     auto object = json.BeginObject();
///     json.AppendLabel("trains").AppendAny(trains);
///
/// Can be used again after each value, and then needs no new memory. One thread at a time.
class JsonBuilder {
public:
    /// Ends a list or object with its block, whatever leaves it.
    class [[nodiscard]] Scope {
    public:
        Scope(Scope&& other) noexcept : json(std::exchange(other.json, nullptr)), depth(other.depth) {}
        ~Scope() {
            if (json && json->modes.size() == depth) json->EndScope();
        }

    private:
        friend class JsonBuilder;
        explicit Scope(JsonBuilder& json) : json(&json), depth(json.modes.size()) {}
        JsonBuilder* json;
        std::size_t depth;
    };

    /// In lines and with indents, for people.
    JsonBuilder& SetPrittyPrint(bool enable);
    void Clear();
    template <class T>
    JsonBuilder& Build(const T& value) {
        Clear();
        AppendAny(value);
        return *this;
    }

    /// What has been written. Good until the next change.
    std::string_view RawData() const { return values; }
    std::size_t Length() const { return values.size(); }
    std::string ToString() const { return values; }

    // What can't stand at its place throws an InvalidOperationError.

    Scope BeginArray();
    Scope BeginObject();
    /// Ends a list or object before its block does.
    void EndScope();
    /// The name of the member that comes next.
    JsonBuilder& AppendLabel(std::string_view name);

    void AppendNull() { AppendWord("null"); }
    void AppendBool(bool value) { AppendWord(value ? "true" : "false"); }
    void AppendString(std::string_view value);
    /// For texts that come again and again: each is kept as it is written, for as long as the builder lives.
    void AppendStringAndCache(std::string_view value);
    void AppendInt(std::int32_t value) { AppendLong(value); }
    void AppendLong(std::int64_t value);
    void AppendULong(std::uint64_t value);
    /// With at most so many digits behind the point; those that follow are cut off. Whole numbers are exact.
    void AppendFloat(float value, int presition = floatDigits);
    void AppendDouble(double value, int presition = doubleDigits);
    /// Finished JSON, which is not checked.
    void AppendJson(std::string_view json) { AppendWord(json); }

    /// Null for missing objects; enumerations by name; lists and tables of anything; described objects with
    /// all their members, saved or not, and with the objects that these refer to. One that leads back to
    /// itself throws an InvalidOperationError.
    template <class T>
    void AppendAny(const T& value);
    template <std::ranges::input_range List>
    void AppendArray(const List& list) {
        Scope array = BeginArray();
        for (const auto& item : list) AppendAny(item);
    }
    /// Of names with their values.
    template <std::ranges::input_range Table>
    void AppendObject(const Table& table) {
        Scope object = BeginObject();
        for (const auto& [name, value] : table) AppendLabel(name).AppendAny(value);
    }

private:
    enum class Mode : char {
        Root,
        Array,    // Still empty, and not written yet.
        Array2,   // With elements.
        Object,   // Still empty, and not written yet.
        Object2,  // With members.
        Object3,  // A member's name waits for its value.
    };
    static constexpr int floatDigits = 4;
    static constexpr int doubleDigits = 8;
    class MemberContext;

    /// Whatever stands between the last value and the next.
    void Element();
    void PutIndent(int change = 0);
    void AppendWord(std::string_view word);
    void AppendData(const Data& data);
    void AppendMember(const ValueType& type, const void* value);
    void AppendMembers(const TypeInfo& type, const void* instance);
    void WriteString(std::string_view text);

    std::string values;
    std::vector<Mode> modes{Mode::Root};  // The innermost last.
    std::map<std::string, std::string, std::less<>> cache;
    bool prittyprint = false;
};

namespace Detail {

template <class T>
concept NameWithValue = requires(const T& pair) {
    { pair.first } -> std::convertible_to<std::string_view>;
    pair.second;
};

}  // namespace Detail

template <class T>
void JsonBuilder::AppendAny(const T& value) {
    if constexpr (std::same_as<T, std::nullptr_t>)
        AppendNull();
    else if constexpr (std::derived_from<T, IJsonSerializable>)
        value.Serialize(*this);
    else if constexpr (std::same_as<T, JsonValue>)
        std::visit([this](const auto& held) { this->AppendAny(held); }, value);
    else if constexpr (std::same_as<T, const char*>)
        value ? AppendString(value) : AppendNull();
    else if constexpr (std::convertible_to<const T&, std::string_view>)
        AppendString(value);
    else if constexpr (!std::is_array_v<T> && requires { static_cast<bool>(value), *value; })
        value ? AppendAny(*value) : AppendNull();
    else if constexpr (std::same_as<T, bool>)
        AppendBool(value);
    else if constexpr (std::same_as<T, float>)
        AppendFloat(value);
    else if constexpr (std::floating_point<T>)
        AppendDouble(value);
    else if constexpr (std::unsigned_integral<T>)
        AppendULong(value);
    else if constexpr (std::integral<T>)
        AppendLong(value);
    else if constexpr (std::ranges::input_range<T>) {
        if constexpr (Detail::NameWithValue<std::ranges::range_value_t<T>>)
            AppendObject(value);
        else
            AppendArray(value);
    } else if constexpr (std::is_polymorphic_v<T> && requires { T::type; }) {
        // Behind a pointer to a base there may be an object with members of its own.
        const TypeInfo* type = TypeInfo::TryFind(typeid(value));
        AppendMembers(type ? *type : TypeOf<T>(), dynamic_cast<const void*>(&value));
    } else
        AppendMember(ValueTypeOf<T>(), &value);
}

}  // namespace Zelk

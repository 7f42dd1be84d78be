#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Function.h"
#include "engine/base/Object.h"
#include "zelk/core/numbers/NumberSlots.h"

namespace Engine {
template <class T>
class Observable;
}

namespace Zelk {

class AnyValue;

/// What stands at a place like `{0}` of a text: a number, a text, or something that changes later and takes
/// the text along.
///
///     SetText(label, "{0} / {1}").Format(placed, parts.size());
///     SetText(label, "{0} km/h").Format(TextArg([this] { return speed; }, 1));
///
/// Copies share what changes. Numbers are neither copied nor turned into texts before they are shown.
class TextArg {
public:
    enum class Kind : std::uint8_t {
        None,
        Int,
        Float,
        String,
        Object,
        // A stream tells when the value changes.
        RPInt,
        RPFloat,
        RPString,
        RPObject,
        // A function is asked for the value in each frame.
        CBInt,
        CBFloat,
        CBString,
        CBObject,
    };
    /// Of a number with a fraction: as many digits as it takes to tell it from others.
    static constexpr int anyDigits = -1;

    TextArg() = default;
    template <std::integral T>
    TextArg(T number) : kind(Kind::Int), value(std::int64_t(number)) {
        if constexpr (std::same_as<T, std::uint64_t>)
            if (value.LongValue() < 0) *this = TextArg(std::to_string(number));
    }
    template <std::floating_point T>
    TextArg(T number, int digits = anyDigits)
        : TextArg(Kind::Float, double(number), digits, !std::same_as<T, float>) {}
    template <class T>
        requires std::convertible_to<const T&, std::string_view>
    TextArg(const T& text) : TextArg(std::make_shared<const std::string>(std::string_view(text))) {}
    /// Two arguments with the same text object are known to be equal without a look at the text.
    TextArg(std::shared_ptr<const std::string> text) : kind(Kind::String), svalue(std::move(text)) {}
    /// Shows what the object is called in the log; nothing once it is destroyed.
    TextArg(const Ref<Object>& object);
    TextArg(const AnyValue& any);

    /// The value at present, and the stream of those that follow.
    TextArg(int now, const Observable<int>& changes);
    TextArg(float now, const Observable<float>& changes, int digits = anyDigits);
    TextArg(std::string now, const Observable<std::string>& changes);

    /// A function that gives a number or a text.
    template <class Callback>
        requires std::is_invocable_v<Callback&>
    TextArg(Callback callback, int digits = anyDigits) {
        using Result = std::invoke_result_t<Callback&>;
        if constexpr (std::integral<Result>)
            Ask(Function<std::int64_t()>(std::move(callback)));
        else if constexpr (std::floating_point<Result>)
            Ask(Function<double()>(std::move(callback)), digits, !std::same_as<Result, float>);
        else
            Ask(Function<std::string()>(std::move(callback)));
    }

    /// A number without a fraction, for now or for ever.
    bool IsInt() const { return kind == Kind::Int || kind == Kind::RPInt || kind == Kind::CBInt; }
    bool IsFloat() const { return kind == Kind::Float || kind == Kind::RPFloat || kind == Kind::CBFloat; }
    bool IsStream() const { return kind >= Kind::RPInt && kind <= Kind::RPObject; }
    bool IsCallback() const { return kind >= Kind::CBInt; }
    /// Whether both surely show the same. Never so for what may change.
    bool Eq(const TextArg& other) const;
    /// Whether two numbers look the same with pr - 1 digits behind the point, or with all digits when pr is
    /// 0.
    static bool Eq(float a, float b, int pr);
    static bool Eq(double a, double b, int pr);

    /// Asks a stream or function anew. False when it shows what it has shown since the last time.
    bool Update();
    /// Called at each new value of its stream.
    Observable<void> OnChanged() const;

    /// As a number, without its fraction; 0 for what is none.
    std::int64_t ToInt() const;
    float ToFloat() const { return float(ToDouble()); }
    double ToDouble() const;
    /// What is shown.
    void AppendTo(std::string& builder) const;

private:
    TextArg(Kind kind, double number, int digits, bool isDouble)
        : kind(kind), data0(std::int8_t(digits + 1)), isDouble(isDouble), value(number) {}

    void Ask(Function<std::int64_t()> callback);
    void Ask(Function<double()> callback, int digits, bool givesDouble);
    void Ask(Function<std::string()> callback);

    template <class T>
    const T& As() const {
        return *static_cast<const T*>(svalue.get());
    }
    std::int64_t NowInt() const;
    double NowDouble() const;
    bool LooksLike(double a, double b, int pr) const;

    Kind kind = Kind::None;
    std::int8_t data0 = 0;  // Digits behind the point + 1; 0 for any number of them.
    bool isDouble = false;  // Otherwise a number with a fraction has only the digits of a float.
    LongOrDouble value;     // Of what may change, the one that was shown last.
    /// A text, a Ref<Object>, a live value or a function, as the kind says.
    std::shared_ptr<const void> svalue;
};

}  // namespace Zelk

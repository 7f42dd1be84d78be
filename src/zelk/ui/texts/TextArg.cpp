#include "zelk/ui/texts/TextArg.h"

#include <charconv>

#include "engine/base/Stream.h"
#include "engine/base/Text.h"
#include "zelk/core/numbers/MathUtil.h"
#include "zelk/save_data/values/AnyValue.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {
namespace {

/// What all copies of an argument listen to.
template <class T>
struct Live {
    Live(T now, const Observable<T>& changes)
        : value(std::move(now)), source(changes.Subscribe([this](const T& next) { value.Set(next); })) {}

    ObservableValue<T> value;
    Subscription source;
};

template <class T>
T Parse(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    T number{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : T{};
}

/// Texts leave out what follows the last digit.
template <class T>
bool LooksEqual(T a, T b, int pr) {
    T scale = std::pow(T(10), T(pr - 1));
    return (a < 0) == (b < 0) && std::trunc(a * scale) == std::trunc(b * scale);
}

}  // namespace

TextArg::TextArg(const Ref<Engine::Object>& object)
    : kind(Kind::Object), svalue(std::make_shared<Ref<Engine::Object>>(object)) {}

TextArg::TextArg(const AnyValue& any) {
    if (any.ValueType() == AnyValueType::Int)
        *this = TextArg(any.ToInt());
    else if (any.ValueType() == AnyValueType::Float)
        *this = TextArg(any.ToFloat());
    else if (any.ValueType() == AnyValueType::Double)
        *this = TextArg(any.ToDouble());
    else
        *this = TextArg(any.ToString());
}

TextArg::TextArg(int now, const Observable<int>& changes)
    : kind(Kind::RPInt), value(std::int64_t(now)), svalue(std::make_shared<Live<int>>(now, changes)) {}
TextArg::TextArg(float now, const Observable<float>& changes, int digits)
    : TextArg(Kind::RPFloat, double(now), digits, false) {
    svalue = std::make_shared<Live<float>>(now, changes);
}
TextArg::TextArg(std::string now, const Observable<std::string>& changes)
    : kind(Kind::RPString), svalue(std::make_shared<Live<std::string>>(std::move(now), changes)) {}

void TextArg::Ask(Function<std::int64_t()> callback) {
    kind = Kind::CBInt;
    value = callback();
    svalue = std::make_shared<Function<std::int64_t()>>(std::move(callback));
}
void TextArg::Ask(Function<double()> callback, int digits, bool givesDouble) {
    *this = TextArg(Kind::CBFloat, callback(), digits, givesDouble);
    svalue = std::make_shared<Function<double()>>(std::move(callback));
}
void TextArg::Ask(Function<std::string()> callback) {
    kind = Kind::CBString;
    svalue = std::make_shared<Function<std::string()>>(std::move(callback));
}

bool TextArg::Eq(float a, float b, int pr) {
    if (pr != 0) return LooksEqual(a, b, pr);
    return MathUtil::Approximately(a, b);
}
bool TextArg::Eq(double a, double b, int pr) { return pr != 0 ? LooksEqual(a, b, pr) : a == b; }

bool TextArg::LooksLike(double a, double b, int pr) const {
    return isDouble ? Eq(a, b, pr) : Eq(float(a), float(b), pr);
}

bool TextArg::Eq(const TextArg& other) const {
    if (kind != other.kind) return false;
    switch (kind) {
        case Kind::None:
            return true;
        case Kind::Int:
            return value.LongValue() == other.value.LongValue();
        case Kind::Float:
            return isDouble == other.isDouble &&
                   LooksLike(NowDouble(), other.NowDouble(), data0 == other.data0 ? data0 : 0);
        case Kind::String:
            return svalue == other.svalue;
        case Kind::Object:
            return As<Ref<Engine::Object>>() == other.As<Ref<Engine::Object>>();
        default:
            return false;
    }
}

std::int64_t TextArg::NowInt() const {
    if (kind == Kind::RPInt) return As<Live<int>>().value.Get();
    return kind == Kind::CBInt ? As<Function<std::int64_t()>>()() : value.LongValue();
}
double TextArg::NowDouble() const {
    if (kind == Kind::RPFloat) return double(As<Live<float>>().value.Get());
    return kind == Kind::CBFloat ? As<Function<double()>>()() : value.DoubleValue();
}

bool TextArg::Update() {
    switch (kind) {
        case Kind::RPInt:
        case Kind::CBInt: {
            std::int64_t now = NowInt();
            return std::exchange(value, now).LongValue() != now;
        }
        case Kind::RPFloat:
        case Kind::CBFloat: {
            double now = NowDouble();
            if (LooksLike(now, value.DoubleValue(), data0)) return false;
            value = now;
            return true;
        }
        default:
            return IsStream() || IsCallback();
    }
}

Observable<> TextArg::OnChanged() const {
    switch (kind) {
        case Kind::RPInt:
            return As<Live<int>>().value.Reader().Events();
        case Kind::RPFloat:
            return As<Live<float>>().value.Reader().Events();
        case Kind::RPString:
            return As<Live<std::string>>().value.Reader().Events();
        default:
            return {};
    }
}

std::int64_t TextArg::ToInt() const {
    if (IsInt()) return NowInt();
    if (kind == Kind::String) return Parse<std::int64_t>(As<std::string>());
    double number = ToDouble();
    return std::abs(number) < 0x1p63 ? std::int64_t(number) : std::numeric_limits<std::int64_t>::min();
}
double TextArg::ToDouble() const {
    if (IsInt()) return double(NowInt());
    if (IsFloat()) return NowDouble();
    return kind == Kind::String ? Parse<double>(As<std::string>()) : 0;
}

void TextArg::AppendTo(std::string& builder) const {
    if (IsInt()) {
        TextUtil::AppendLong(builder, NowInt());
    } else if (IsFloat() && data0 < 1) {
        builder += isDouble ? NumberText(NowDouble()) : NumberText(float(NowDouble()));
    } else if (IsFloat() && isDouble) {
        TextUtil::AppendDouble(builder, NowDouble(), data0 - 1);
    } else if (IsFloat()) {
        TextUtil::AppendFloat(builder, float(NowDouble()), data0 - 1);
    } else if (kind == Kind::String) {
        builder += As<std::string>();
    } else if (kind == Kind::RPString) {
        builder += As<Live<std::string>>().value.Get();
    } else if (kind == Kind::CBString) {
        builder += As<Function<std::string()>>()();
    } else if (kind == Kind::Object) {
        if (const Ref<Engine::Object>& object = As<Ref<Engine::Object>>()) builder += object->NameInLog();
    }
}

}  // namespace Zelk

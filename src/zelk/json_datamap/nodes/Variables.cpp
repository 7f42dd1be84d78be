#include "zelk/json_datamap/nodes/Variables.h"

#include "engine/base/Text.h"

namespace Zelk::Flags {
namespace {

/// Null for a text that is no flag.
std::optional<bool> ParseFlag(std::string_view text) {
    text = Trim(text);
    if (EqualsIgnoringCase(text, "true")) return true;
    if (EqualsIgnoringCase(text, "false")) return false;
    return {};
}

}  // namespace

const Type<Bool> Bool::type{"Zelk::Flags::Bool",
                            IDataMapWritableValue::type,
                            {{"value", &Bool::value}, {"persistent", &Bool::persistent}}};
const Type<TriBool> TriBool::type{"Zelk::Flags::TriBool",
                                  IDataMapWritableValue::type,
                                  {{"value", &TriBool::value}, {"persistent", &TriBool::persistent}}};
const Type<Int> Int::type{"Zelk::Flags::Int",
                          IDataMapWritableValue::type,
                          {{"value", &Int::value}, {"persistent", &Int::persistent}}};
const Type<Float> Float::type{"Zelk::Flags::Float",
                              IDataMapWritableValue::type,
                              {{"value", &Float::value}, {"persistent", &Float::persistent}}};
const Type<String> String::type{"Zelk::Flags::String",
                                IDataMapWritableValue::type,
                                {{"value", &String::value}, {"persistent", &String::persistent}}};

void Bool::SetString(const std::string& newValue) { SetValue(ParseFlag(newValue).value_or(false)); }

void TriBool::SetString(const std::string& newValue) {
    std::optional<bool> flag = ParseFlag(newValue);
    SetValue(!flag ? TriBoolEnum::Unknown : *flag ? TriBoolEnum::True : TriBoolEnum::False);
}

std::string TriBool::Serialize() const {
    return value == TriBoolEnum::False ? "false" : value == TriBoolEnum::True ? "true" : "unknown";
}

void Int::SetString(const std::string& newValue) {
    std::int64_t number = 0;
    ParseNumber(Trim(newValue), number);
    SetValue(std::in_range<std::int32_t>(number) ? std::int32_t(number) : 0);
}

void Float::SetString(const std::string& newValue) {
    float number = 0;
    ParseNumber(Trim(newValue), number);
    SetValue(number);
}

}  // namespace Zelk::Flags

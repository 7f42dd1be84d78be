#include "zelk/json_datamap/nodes/Constants.h"

namespace Zelk::Flags {

const Type<ConstBool> ConstBool::type{
    "Zelk::Flags::ConstBool", IDataMapReadableValue::type, {{"value", &ConstBool::value}}};
const Type<ConstTriBool> ConstTriBool::type{
    "Zelk::Flags::ConstTriBool", IDataMapReadableValue::type, {{"value", &ConstTriBool::value}}};
const Type<ConstInt> ConstInt::type{
    "Zelk::Flags::ConstInt", IDataMapReadableValue::type, {{"value", &ConstInt::value}}};
const Type<ConstFloat> ConstFloat::type{
    "Zelk::Flags::ConstFloat", IDataMapReadableValue::type, {{"value", &ConstFloat::value}}};
const Type<ConstString> ConstString::type{
    "Zelk::Flags::ConstString", IDataMapReadableValue::type, {{"value", &ConstString::value}}};

}  // namespace Zelk::Flags

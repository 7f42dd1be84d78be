#include "zelk/json_datamap/nodes/BaseValue.h"

#include "engine/ui/Sprite.h"

namespace Zelk::Flags {

const Type<BaseValue> BaseValue::type{
    "Zelk::Flags::BaseValue", IDataMapWritableValue::type, {{"baseValue", &BaseValue::baseValue}}};
const Type<EscapeGameItem> EscapeGameItem::type{"Zelk::Flags::EscapeGameItem",
                                                BaseValue::type,
                                                {{"name", &EscapeGameItem::name},
                                                 {"sprite", &EscapeGameItem::sprite},
                                                 {"noreactionText", &EscapeGameItem::noreactionText}}};

void BaseValue::GetNodes(const Function<void(IDataMapReadableValue&)>& visit) const {
    if (baseValue) visit(*baseValue);
}

void BaseValue::Dispose() {
    if (baseValue) baseValue->Dispose();
}

}  // namespace Zelk::Flags

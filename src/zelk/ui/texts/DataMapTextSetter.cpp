#include "zelk/ui/texts/DataMapTextSetter.h"

#include "zelk/json_datamap/maps/DynamicDataMap.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

const Type<DataMapTextSetter> DataMapTextSetter::type{
    "Zelk::DataMapTextSetter",
    Component::type,
    {{"format", &DataMapTextSetter::format}, {"keys", &DataMapTextSetter::keys}}};

void DataMapTextSetter::OnCreate() {
    TextUtil::SetText(this, "");
    args.resize(keys.size());
    for (std::size_t i = 0; i < keys.size(); i++)
        DynamicDataMap::OnValue(GetSceneObject(), keys[i]).Subscribe(this, [this, i](const AnyValue& value) {
            args[i] = value;
            isChanged = true;
        });
}

void DataMapTextSetter::OnLateUpdate() {
    if (!std::exchange(isChanged, false)) return;
    TextUtil::SetText(this, format).FormatList(args);
}

}  // namespace Zelk

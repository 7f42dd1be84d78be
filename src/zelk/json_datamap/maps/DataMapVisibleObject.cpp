#include "zelk/json_datamap/maps/DataMapVisibleObject.h"

#include "zelk/json_datamap/maps/IDataMapValue.h"

namespace Zelk {

const Type<DataMapVisibleObject> DataMapVisibleObject::type{
    "Zelk::DataMapVisibleObject", Component::type, {{"value", &DataMapVisibleObject::value}}};

void DataMapVisibleObject::OnStart() {
    if (!value) return;
    auto show = [this] { GetSceneObject()->SetActive(value->GetValue(GetSceneObject()).ToBool()); };
    show();
    value->OnChanged(GetSceneObject()).Subscribe(this, [show](const DataMapValue&) { show(); });
}

}  // namespace Zelk

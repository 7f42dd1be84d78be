#pragma once

#include "engine/scene/Component.h"
#include "zelk/json_datamap/Fwd.h"

namespace Zelk {

/// Shows its object while a condition is true:
///
///     +DataMapVisibleObject: {value: {Ref: {flag: {category: Village, name: Bakery}}}}
class DataMapVisibleObject final : public Component {
public:
    static const Type<DataMapVisibleObject> type;

private:
    void OnStart() override;

    std::shared_ptr<IDataMapReadableValue> value;  // Saved.
};

}  // namespace Zelk

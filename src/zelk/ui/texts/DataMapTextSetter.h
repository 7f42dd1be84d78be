#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "zelk/json_datamap/maps/DataMapKey.h"
#include "zelk/ui/texts/TextArg.h"

namespace Zelk {

/// Writes values of data maps into its object's text, and writes them anew when they change:
///
///     Score: {+Text: , +DataMapTextSetter: {format: "{0} lamps", keys: [{category: Village, name: Lamps}]}}
class DataMapTextSetter final : public Component {
public:
    static const Type<DataMapTextSetter> type;

private:
    void OnCreate() override;
    void OnLateUpdate() override;

    // Saved.
    std::string format;
    std::vector<DataMapKey> keys;

    // This run only.
    std::vector<TextArg> args;
    bool isChanged = false;  // However many have changed, the text is put together once a frame.
};

}  // namespace Zelk

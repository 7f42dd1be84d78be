#pragma once

#include "zelk/save_data/boxes/SaveRawData.h"
#include "zelk/scene_objects/StateMachine.h"

namespace Zelk {

/// What a machine's states have to keep, and which of them were on the stack, from the bottom up. States are
/// known by their keywords.
struct StateMachine::SerializeData {
    struct SerializeStateData {
        std::string keyword;
        SaveRawData data;
    };
    std::vector<SerializeStateData> stateList;
    std::vector<std::string> stateStack;
};

}  // namespace Zelk

#pragma once

#include "zelk/save_data/boxes/SaveRawData.h"
#include "zelk/scene_objects/StateMachine.h"

namespace Zelk {

/// What a machine's states have to keep, and which of them were on the stack, from the bottom up. States are
/// known by their keywords. A saved record may have it as a member.
struct StateMachine::SerializeData {
    static const Type<SerializeData> type;
    struct SerializeStateData {
        static const Type<SerializeStateData> type;
        std::string keyword;
        SaveRawData data;

        // As saved records hold it.
        std::string DataAsText() const { return data.BinaryToString(); }
        void SetDataFromText(std::string_view text) { data = SaveRawData::StringToBinary(text); }
    };
    std::vector<SerializeStateData> stateList;
    std::vector<std::string> stateStack;
};

}  // namespace Zelk

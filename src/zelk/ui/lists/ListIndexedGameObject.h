#pragma once

#include "zelk/scene_objects/ObjectOrComponent.h"

namespace Zelk {

/// On an entry of a list: which of the list's data it shows. Lists add it themselves.
class ListIndexedGameObject final : public Component {
public:
    static const Type<ListIndexedGameObject> type;
    int index = -1;
};

/// -1 for an object that no list has used yet.
int GetListIndex(const ObjectOrComponent& object);
void SetListIndex(const ObjectOrComponent& object, int index);
/// Stores the index. False when it was there already, unless `force` is set.
bool CheckListIndex(const ObjectOrComponent& object, int index, bool force = false);

}  // namespace Zelk

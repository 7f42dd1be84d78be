#include "zelk/core/objects/LODGroupSettings.h"

#include "engine/base/Errors.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<LODGroupSettings> LODGroupSettings::type{
    "Zelk::LODGroupSettings",
    Component::type,
    {{"src", &LODGroupSettings::src}, {"UpdateLOD", &LODGroupSettings::UpdateLOD}},
    {.needs = &TypeOf<DetailGroup>(), .onePerObject = true}};

void LODGroupSettings::UpdateLOD() {
    auto& own = GetSceneObject()->GetComponent<DetailGroup>();
    std::vector<DetailLevel> levels = own.Levels();
    if (levels.size() < src->Levels().size())
        throw InvalidOperationError("UpdateLOD: " + own.NameInLog() + " has fewer levels than " +
                                    src->NameInLog() + ".");
    for (std::size_t i = 0; i < src->Levels().size(); i++) {
        levels[i].height = src->Levels()[i].height;
        levels[i].fadeWidth = src->Levels()[i].fadeWidth;
    }
    own.SetLevels(std::move(levels));
}

}  // namespace Zelk

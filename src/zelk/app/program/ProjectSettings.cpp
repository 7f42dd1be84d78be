#include "zelk/app/program/ProjectSettings.h"

#include "engine/base/Data.h"
#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/SortingLayers.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "zelk/core/Fwd.h"

namespace Zelk {
namespace {

std::vector<std::string> ReadNames(const Data& list) {
    std::vector<std::string> names;
    for (const Data& item : list.Items()) names.push_back(item.AsText());
    return names;
}

}  // namespace

std::string ProjectSettings::Apply(const std::string& path) {
    Data project = ReadYaml(Files::Read(path), path);
    Layers::SetNames(ReadNames(project.Get("layers")));
    SortingLayers::SetNames(ReadNames(project.Get("sortingLayers")));
    std::vector<std::pair<std::string, std::string>> touching;
    for (const Data& layer : project.Get("touching").Items())
        for (const std::string& other : ReadNames(layer)) touching.emplace_back(layer.Name(), other);
    Physics::SetTouchingLayers(touching);
    Scenes::SetBuildOrder(ReadNames(project.Get("scenes")));
    version = project.Get("version").AsText();
    return project.Get("firstScene").AsText();
}

}  // namespace Zelk

#pragma once

#include "game/puzzle/Fwd.h"
#include "zelk/core/collections/VantorObjectDictionary.h"

/// The model kit of the loaded scenes, taken apart: all parts lie loose at the root of the scene, still where
/// they belong, and their anchors and ghosts are left in the model.
struct PuzzleKit {
    /// Takes the active parts and sub-assemblies of all scenes and tells the registry about them. Throws an
    /// InvalidOperationError when there is no kit.
    static PuzzleKit Open();

    std::vector<Engine::Ref<ModelParts>> partsList;
    /// In the order of their tabs.
    std::vector<Engine::Ref<ModelPartsBase>> baseList;
    /// The finished model.
    Engine::Ref<ModelPartsBase> root;
    /// Of each sub-assembly a hidden copy that is complete, for pictures of it.
    Zelk::VantorObjectDictionary<ModelPartsBase, Engine::Ref<Engine::SceneObject>> copiedBaseDict;

private:
    void MakeCopies();
};

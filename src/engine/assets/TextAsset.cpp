/*
 * Registers a loader that keeps whole files as text; its patterns name no folder, so subfolders do
 * not matter.
 */
#include "engine/assets/TextAsset.h"

#include "engine/assets/Assets.h"

namespace Engine {

const Type<TextAsset> TextAsset::type{"TextAsset", Object::type};

static const AssetLoader loader(TypeOf<TextAsset>(), {"*.bytes", "*.json", "*.txt"},
                                [](const AssetFile& file) { return New<TextAsset>(file.ReadText()); });

}  // namespace Engine

/*
 * Keeps one quality level for the program and mirrors it in three shader keywords, of which
 * SetSpec leaves just the chosen one on.
 */
#include "zelk/rendering/materials/SpecShaderManager.h"

#include "engine/math/Vector.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<SpecShaderManager> SpecShaderManager::type{
    "Zelk::SpecShaderManager", Object::type, {}, {.startUp = 0, .outlivesQuit = true}};

const Ref<SpecShaderManager>& SpecShaderManager::Instance() {
    return SingletonUtil::Require<SpecShaderManager>();
}

void SpecShaderManager::SetSpec(SpecKind newSpec) {
    spec = newSpec;
    if (spec < LOW || spec > HIGH) return;
    // The order must match SpecKind, whose values serve as indices.
    static const CachedShaderKeyword keywords[] = {
        {"ZELK_SPEC_LOW"}, {"ZELK_SPEC_MEDIUM"}, {"ZELK_SPEC_HIGH"}};
    for (int kind = LOW; kind <= HIGH; kind++) keywords[kind].Set(kind == spec);
}

float SpecShaderManager::GetSpec0to1Value(int min, int max) const {
    // With min 0 and max 2, MEDIUM gives 0.5. The two must differ.
    return Clamp01(float(spec - min) / float(max - min));
}

}  // namespace Zelk

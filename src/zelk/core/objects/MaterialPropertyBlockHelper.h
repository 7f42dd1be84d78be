#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Values for a renderer's shaders that are prepared first and handed over together:
///
///     helper->materialPropertyBlock.SetColor("_Color", color);
///     helper->SetPropertyBlock();
class MaterialPropertyBlockHelper final : public Component {
public:
    static const Type<MaterialPropertyBlockHelper> type;

    PropertyBlock materialPropertyBlock;
    /// In place of all values that the renderer had.
    void SetPropertyBlock();

private:
    void OnCreate() override;

    Ref<Renderer> _renderer;  // Saved. That of its own object, unless the scene names another one.
};

}  // namespace Zelk

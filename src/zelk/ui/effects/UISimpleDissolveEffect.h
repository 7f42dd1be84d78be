#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Modifiers.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Base of effects that change the mesh of the graphic on the same object, whatever that is: texts are
/// graphics, too.
class UISimpleEffectBase : public Component, public MeshModifier {
public:
    static const Type<UISimpleEffectBase> type;

    /// Null without one.
    const Ref<Graphic>& GetGraphic();

protected:
    void SetVerticesDirty();

    void OnEnable() override { SetVerticesDirty(); }
    void OnDisable() override { SetVerticesDirty(); }

private:
    Ref<Graphic> graphic;
};

/// Lets a graphic go to pieces, which fly away like confetti. It stays gone until StopDissolve.
class UISimpleDissolveEffect final : public UISimpleEffectBase, public MaterialModifier {
public:
    static const Type<UISimpleDissolveEffect> type;

    /// Sides shorter than the threshold are not cut any more, in units. Unless given, it stays as it was.
    void StartDissolve(float threshold);
    void StartDissolve() { StartDissolve(threthold); }
    void StopDissolve();

    void ModifyMesh(MeshBuffer& mesh) override;
    Ref<Material> ModifyMaterial(const Ref<Material>& material) override;

private:
    void Refresh();

    float threthold = 16;  // Saved.

    bool dissolve = false;
    Ref<Material> mat;  // Made at the first use.
};

}  // namespace Zelk

#pragma once

#include "engine/graphics/Fwd.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/core/changes/ChangeCounter.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// Gives the palette to all shaders, as `_Zelk_ColorPalette`, and has the material that the images share.
class UIUpdater final : public Object, public ISingletonInitializable {
public:
    static const Type<UIUpdater> type;
    static const Ref<UIUpdater>& Instance();

    const Ref<Material>& UIPatternMaterial() const { return uiMat; }
    /// In every frame; works only when the palette has changed.
    void Update();
    void UpdateColorPalette();
    /// Everything on all canvases is built anew.
    static void UpdateGraphics();

private:
    void InitializeInstance() override;

    Ref<Texture2D> colorPaletteTexture;
    StructChangeChecker colorPaletteChangeChecker;
    Ref<Material> uiMat;
    bool isMissingKnown = false;
};

/// Keeps a blurred copy of the scene for what lies behind the UI, where the library's settings want that.
class UIScreenSettingUpdater final : public Object, public ISingletonInitializable {
public:
    static const Type<UIScreenSettingUpdater> type;
    static const Ref<UIScreenSettingUpdater>& Instance();

private:
    void InitializeInstance() override;
};

}  // namespace Zelk

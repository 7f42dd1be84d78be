/*
 * Keeps the palette's texture up to date and set for all shaders. UIUpdater makes the shared
 * material when it is created, updates at once and then again in every early update. Update
 * compares the palette's change counter and leaves the building of the texture to
 * UpdateColorPalette. The other singleton registers for a screen copy once, when it is created, if
 * the settings ask for it.
 */
#include "zelk/ui/images/UIUpdater.h"

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/ui/images/ColorPalette.h"

namespace Zelk {

static const PropertyId texture = "_Zelk_ColorPalette";

const Type<UIUpdater> UIUpdater::type{
    "Zelk::UIUpdater", Object::type, {}, {.startUp = 0, .outlivesQuit = true}};
const Type<UIScreenSettingUpdater> UIScreenSettingUpdater::type{
    "Zelk::UIScreenSettingUpdater", Object::type, {}, {.startUp = 0}};

const Ref<UIUpdater>& UIUpdater::Instance() { return SingletonUtil::Require<UIUpdater>(); }
const Ref<UIScreenSettingUpdater>& UIScreenSettingUpdater::Instance() {
    return SingletonUtil::Require<UIScreenSettingUpdater>();
}

void UIUpdater::InitializeInstance() {
    uiMat = New<Material>(Shader::TryFind("Zelk/UI/SimpleUI"));
    Update();
    ApplicationUtil::OnEarlyUpdate().Subscribe(this, [this] { Update(); });
}

void UIUpdater::Update() {
    if (LibrarySettings::IsLoaded()) {
        const Ref<ColorPalette>& palette = LibrarySettings::Instance()->colorPalette;
        // The order matters: the counter can only be read once there is a palette. A missing one
        // leads to UpdateColorPalette too, which reports it.
        if (!palette || !colorPaletteTexture ||
            colorPaletteChangeChecker.IsChanged(palette->ChangedCounter()))
            UpdateColorPalette();
    }
    Graphics::Globals().SetTexture(texture, colorPaletteTexture);
}

void UIUpdater::UpdateColorPalette() {
    const Ref<ColorPalette>& palette = LibrarySettings::Instance()->colorPalette;
    if (!palette) {
        // The flag stays set, so the error is logged once and not in every frame. An earlier
        // texture stays in use.
        if (!std::exchange(isMissingKnown, true)) Log::Error("colors == null");
        return;
    }
    colorPaletteChangeChecker.Update(palette->ChangedCounter());
    // An existing texture is filled again and stays the same object.
    if (colorPaletteTexture)
        palette->CreateTexture(colorPaletteTexture);
    else
        colorPaletteTexture = palette->CreateTexture();
    // Anew, so that a screen at rest is drawn again.
    Graphics::Globals().Unset(texture);
    Graphics::Globals().SetTexture(texture, colorPaletteTexture);
}

void UIUpdater::UpdateGraphics() {
    for (const Ref<Graphic>& graphic : Scenes::FindAll<Graphic>()) graphic->MarkDirty();
}

void UIScreenSettingUpdater::InitializeInstance() {
    if (LibrarySettings::Instance()->uistyle.bluredBG) ScreenCopyManager::Instance()->Register(20, true);
}

}  // namespace Zelk

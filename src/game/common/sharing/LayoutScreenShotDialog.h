#pragma once

#include "engine/base/Task.h"
#include "engine/graphics/Fwd.h"

/// Sends a picture that the player has taken to wherever he wants it; on a desktop a copy goes into his
/// folder of pictures.
class LayoutScreenShotDialog {
public:
    /// Takes the picture as well: a shutter falls, and game time stands still until all is done. The function
    /// hides the keys of the screen, or shows them again. Does nothing while another one is taken.
    static Engine::Task<> TakePicture(Engine::Function<void(bool isHidden)> hideKeys);
    /// Ends when the picture is on its way, or when the player is told that it cannot be kept, whatever he
    /// does then. The caller keeps the picture.
    static Engine::Task<> Show(Engine::Ref<Engine::Texture2D> picture);
};

#pragma once

#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"
#include "game/puzzle/Fwd.h"

/// A sub-assembly of a model kit: the parts below it are put together on a tab of their own. The one without
/// another above it is the finished model.
///
///     Kit:
///       +ModelPartsBase: {modelBaseName: いえ, CameraOrthoSize: 15}
class ModelPartsBase final : public Engine::Component {
public:
    static const Engine::Type<ModelPartsBase> type;
    ModelPartsBase();

    /// 32 hexadecimal digits; what the history knows it by.
    const std::string& Id() const { return id; }
    /// Null for the finished model.
    const Engine::Ref<ModelPartsBase>& ParentModelBase() const { return parentModelBase; }
    /// Its own parts, in the order of the tray.
    const std::vector<Engine::Ref<ModelParts>>& Parts() const { return parts; }
    /// How many metres the picture is wide.
    float GetCameraOrthoSize() const { return CameraOrthoSize * 2; }

    /// Once, when all parts hang where they belong.
    void Setup();

    // Saved.
    std::string modelBaseName;   // Its text is "parts/" and this.
    float CameraOrthoSize = 10;  // Half of what is seen from left to right, in metres.
    bool NoRotation = false;     // The player cannot turn it.
    /// Looks at it from one place, in perspective. Null for most, which are seen without and can be turned.
    Engine::Ref<Engine::VirtualCamera> FixedViewCamera;
    double UIPriority = 0;      // Of its tab, the highest first.
    float ScreenshotScale = 2;  // How much nearer the pictures of the finished sub-assembly are.

private:
    std::string id;  // Saved.

    // This run only.
    Engine::Ref<ModelPartsBase> parentModelBase;
    std::vector<Engine::Ref<ModelParts>> parts;
};

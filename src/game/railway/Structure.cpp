#include "game/railway/Structure.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

const Type<Structure> Structure::type{"Structure",
                                      Component::type,
                                      {{"IsStandStraight", &Structure::IsStandStraight},
                                       {"BaseModel", &Structure::BaseModel},
                                       {"showBaseModel", &Structure::showBaseModel},
                                       {"Camera", &Structure::Camera},
                                       {"LOD0", &Structure::LOD0},
                                       {"LOD1", &Structure::LOD1},
                                       {"LOD2", &Structure::LOD2}}};

void Structure::OnCreate() {
    if (Camera) CameraHeight = Camera->GetTransform()->LocalPosition().y;
    if (BaseModel) BaseModel->GetSceneObject()->SetActive(showBaseModel);
}

void Structure::ResetCameraTransform() {
    if (Camera) Camera->GetTransform()->SetRotation(GetTransform()->Rotation());
}

void Structure::ShowBaseModel() {
    showBaseModel = false;
    if (BaseModel) BaseModel->GetSceneObject()->SetActive(false);
}

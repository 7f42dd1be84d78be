#include "game/screens/options/Staffroll.h"

#include "game/common/layouts/TrainViewer.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "zelk/scene_objects/BindExt.h"

using namespace Zelk;

const Type<Staffroll> Staffroll::type{
    "Staffroll", Component::type, {{"trainViewer", &Staffroll::trainViewer, Bind{"%TrainViewer"}}}};

void Staffroll::OnCreate() { MirokSceneInitializer::Awake(); }

void Staffroll::OnStart() {
    BindProperties(this);
    trainViewer->ShowTrain("Layout06_pA", "10");
}

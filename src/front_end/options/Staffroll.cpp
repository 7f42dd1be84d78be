/*
 * Runs a screen that shows one train in a viewer and has a button back to the scene before.
 * OnCreate calls on the scene initializer; OnStart binds the fields and then uses them.
 */
#include "front_end/options/Staffroll.h"

#include "app/scenes/SceneTransitionManager.h"
#include "front_end/start/MirokSceneInitializer.h"
#include "layout_view/TrainViewer.h"
#include "scene_objects/BindExt.h"
#include "ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<Staffroll> Staffroll::type{"Staffroll",
                                      Component::type,
                                      {{"trainViewer", &Staffroll::trainViewer, Bind{"%TrainViewer"}},
                                       {"backButton", &Staffroll::backButton, Bind{"%BackButton"}}}};

void Staffroll::OnCreate() { MirokSceneInitializer::Awake(); }

void Staffroll::OnStart() {
    // Must come first, as trainViewer and backButton are used right below.
    BindProperties(this);
    trainViewer->ShowTrain("Layout06_pA", "10");
    UISimpleButtonExt::OnClick(backButton).Subscribe(this, [] {
        SceneTransitionManager::Instance()->PopScene();
    });
}

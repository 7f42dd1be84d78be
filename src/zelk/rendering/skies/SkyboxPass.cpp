/*
 * Registers the skybox pass as a kind of component.
 */
#include "zelk/rendering/skies/SkyboxPass.h"

const Engine::Type<Zelk::SkyboxPass> Zelk::SkyboxPass::type{"Zelk::SkyboxPass", Engine::Component::type};

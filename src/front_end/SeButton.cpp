/*
 * Registers the SeButton component, of which an object has at most one.
 */
#include "front_end/SeButton.h"

const Engine::Type<SeButton> SeButton::type{"SeButton", Engine::Component::type, {}, {.onePerObject = true}};

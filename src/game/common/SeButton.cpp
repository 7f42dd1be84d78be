#include "game/common/SeButton.h"

const Engine::Type<SeButton> SeButton::type{"SeButton", Engine::Component::type, {}, {.onePerObject = true}};

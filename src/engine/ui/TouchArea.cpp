/*
 * Registers the type under Graphic, without properties of its own.
 */
#include "engine/ui/TouchArea.h"

namespace Engine {

const Type<TouchArea> TouchArea::type{"TouchArea", Graphic::type};

}  // namespace Engine

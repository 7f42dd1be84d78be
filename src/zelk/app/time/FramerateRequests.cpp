/*
 * Both components register a request that is enabled from the start, and bind it to themselves.
 * The rate is handed over once, in OnCreate, so a later change of the field does not reach the
 * request.
 */
#include "zelk/app/time/FramerateRequests.h"

#include "zelk/app/time/FramerateManager.h"

namespace Zelk {

const Type<FramerateUpper> FramerateUpper::type{
    "Zelk::FramerateUpper", Component::type, {{"framerate", &FramerateUpper::framerate}}};
const Type<FramerateLower> FramerateLower::type{
    "Zelk::FramerateLower", Component::type, {{"framerate", &FramerateLower::framerate}}};

void FramerateUpper::OnCreate() {
    FramerateManager::Instance()->RegisterUpper(framerate, true)->BindTo(this);
}
void FramerateLower::OnCreate() {
    FramerateManager::Instance()->RegisterLower(framerate, true)->BindTo(this);
}

}  // namespace Zelk

/*
 * Registers the label clip and its track as types without further fields.
 */
#include "zelk/app/timeline/LabelTrack.h"

#include "engine/base/Type.h"

namespace Zelk {

const Type<LabelClip> LabelClip::type{"Zelk::LabelClip", TimelineClip::type};
const Type<LabelTrack> LabelTrack::type{"Zelk::LabelTrack", TimelineTrack::type};

}  // namespace Zelk

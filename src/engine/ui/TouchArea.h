#pragma once

#include "engine/ui/Graphic.h"

namespace Engine {

/// Takes touches and shows nothing.
class TouchArea : public Graphic {
public:
    static const Type<TouchArea> type;

protected:
    void Populate(MeshBuffer&) override {}
};

}  // namespace Engine

#include "zelk/rendering/capture/ScreenCopyManager.h"

using namespace Engine;

namespace {

/// Has the scene copied while it is there, for shaders that show the copy.
class ScreenCopyRequest final : public Component {
public:
    static const Type<ScreenCopyRequest> type;

private:
    void OnCreate() override { Zelk::ScreenCopyManager::Instance()->Register(20, true)->BindTo(this); }
};
const Type<ScreenCopyRequest> ScreenCopyRequest::type{"ScreenCopyRequest", Component::type};

}  // namespace

#pragma once

#include <deque>
#include <string>

#include "engine/base/Task.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Short notices at the edge of the screen, each for three seconds, which keep nobody from anything. They are
/// not in pictures of the screen.
class InformationView final : public Component {
public:
    static const Type<InformationView> type;
    static const Ref<InformationView>& Instance();

    /// After those that wait already. What waits is not added again.
    void ShowTopText(std::string_view text);
    void ShowSuccessedMessage();
    void ShowSuccessedMessage(bool successed);
    void ShowFailedMessage();

private:
    void OnCreate() override;
    Task<> ShowTop();

    std::deque<std::string> topTextList;
};

}  // namespace Zelk

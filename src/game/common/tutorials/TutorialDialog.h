#pragma once

#include <string>
#include <vector>

#include "engine/base/Task.h"
#include "engine/scene/SceneObject.h"

/// Explains something, page after page, with the texts and pictures of a row of MTutorial: on the template
/// "TutorialDialog". For a player with a gamepad, the pages of the row with "Gamepad" after its key take the
/// place of the others, where they are not empty.
class TutorialDialog final : public Engine::Component {
public:
    static const Engine::Type<TutorialDialog> type;

    /// Ends when the player has closed it. Without such a row there is only a line in the log.
    static Engine::Task<> Show(std::string key);

private:
    void SetUp(const std::string& key);
    void ShowPage(int page);
    void Close();

    // Bound.
    Engine::Ref<Engine::SceneObject> safeArea;
    Engine::Ref<Engine::SceneObject> tutorialImage;
    Engine::Ref<Engine::SceneObject> tutorialText;
    Engine::Ref<Engine::SceneObject> tutorialProgress;
    Engine::Ref<Engine::SceneObject> nextButton;
    Engine::Ref<Engine::SceneObject> backButton;

    // One for each page. Pages beyond the last picture keep that.
    std::vector<std::string> texts;
    std::vector<std::string> images;
    int index = 0;
};

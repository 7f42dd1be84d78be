#pragma once

#include "engine/base/Task.h"
#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"
#include "game/master_data/Fwd.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/scene_objects/StateQuorvel.h"
#include "zelk/ui/lists/PrototypeElement.h"

class SlideScrollController;

/// The way to a puzzle, in three steps: a group of kits, how hard it shall be, and the puzzle itself with the
/// player's best time. Who comes back from a puzzle is where he left.
class SelectPuzzle final : public Zelk::StateQuorvel<SelectPuzzle> {
public:
    static const Engine::Type<SelectPuzzle> type;

private:
    class SelectTopState;
    class SelectDifficultState;
    class SelectPuzzleState;

    void OnCreate() override;
    void OnStart() override;
    Engine::Task<> StartUp();

    // What the player has chosen last, by the ids of the master data; 0 before that.
    static int Scene();
    static int Difficult();
    static int Puzzle();
    static void SetDifficult(int difficulty);
    static void SetPuzzle(int puzzle);
    /// Those of that group and difficulty, in the order in which they are offered.
    static std::vector<const MPlamoMode*> Puzzles(int scene, int difficulty);

    // Bound.
    Engine::Ref<SlideScrollController> PlamoSceneObject;
    Engine::Ref<SlideScrollController> SelectDifficulty;
    Engine::Ref<ButtonElement> EasyButton;
    Engine::Ref<ButtonElement> NormalButton;
    Engine::Ref<ButtonElement> HardButton;
    Engine::Ref<SlideScrollController> ScenesScroll;
    Engine::Ref<ButtonElement> BackButton;
    Engine::Ref<Engine::Text> Question;

    // This run only.
    std::shared_ptr<Zelk::ControlToken<>> pauseTransition;  // Until the screen is ready.
};

/// The box of a group of kits.
class PlamoSceneScrollItem final : public Zelk::PrototypeElement {
public:
    static const Engine::Type<PlamoSceneScrollItem> type;

    // Bound.
    Engine::Ref<Engine::Text> ListName;
    Engine::Ref<Engine::SceneObject> Thumbnail;
};

/// The box of a puzzle.
class PuzzleItem final : public Zelk::PrototypeElement {
public:
    static const Engine::Type<PuzzleItem> type;

    // Bound.
    Engine::Ref<Engine::Text> LevelName;
    Engine::Ref<Engine::SceneObject> Image;
    Engine::Ref<Engine::Text> TimeText;
};

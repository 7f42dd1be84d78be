#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/Fwd.h"

/// A sample: the scene "Dialogs", where each button opens another dialog, and a sign shows the answer.
class DialogShow final : public Engine::Component {
public:
    static const Engine::Type<DialogShow> type;

private:
    void OnStart() override;

    using Text = Engine::Task<std::string>;

    void Message() { Show(&DialogShow::Tell); }
    void Question() { Show(&DialogShow::Ask); }
    void Sort() { Show(&DialogShow::Choose); }
    void Comment() { Show(&DialogShow::Write); }
    void Name() { Show(&DialogShow::GiveName); }
    void Photo() { Show(&DialogShow::Enlarge); }
    void Licence() { Show(&DialogShow::Read); }
    void Stack() { Show(&DialogShow::AskTwice); }
    void All() { Show(&DialogShow::ShowAll); }
    void Notice();
    /// Everything but two things is dark for a moment, and one of them changes.
    void Hint();
    Engine::Task<> Move(std::shared_ptr<Zelk::ControlToken<Engine::Ref<Engine::SceneObject>>> hole);

    Text Tell();
    Text Ask();
    Text Choose();
    Text Write();
    Text GiveName();
    Text Enlarge();
    Text Read();
    Text AskTwice();
    Text ShowAll();

    /// Opens it and writes its answer onto the sign: the id of a text, or what the player has written.
    void Show(Text (DialogShow::*dialog)());
    Engine::Task<> Run(Text (DialogShow::*dialog)());

    // Saved.
    Engine::Ref<Engine::Picture> photo;
    Engine::Ref<Engine::SceneObject> sign;
    Engine::Ref<Engine::SceneObject> hinted;
};

#pragma once

#include <map>
#include <vector>

#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/Fwd.h"
#include "zelk/ui/texts/TextID.h"

namespace Zelk {

/// A page of the menu.
class PanelInfo final : public Component {
public:
    static const Type<PanelInfo> type;
    TextID text;
    Ref<SceneObject> Content;
};

/// A row of the menu, of any kind; what its kind does not have is null.
class MenuRow final : public Component {
public:
    static const Type<MenuRow> type;
    Ref<SceneObject> MenuIcon;
    Ref<SceneObject> On;
    Ref<SceneObject> OnIcon;
    Ref<SceneObject> Arrow;
    Ref<SceneObject> Text;
    Ref<Engine::Slider> Slider;
};

/// A menu that is made by code, page by page: for tests, and for whatever developers want at hand.
///
///     menu->AddCategoryPanel("top", {"text/でんしゃ", "Trains"});
///     menu->AddMenuButton("top", nullptr, {"", "Whistle"}, [this] { Whistle(); });
///     menu->AddMenuButton("top", nullptr, {"", "Colours"}, "colours");
///     menu->AddMenuToggle("colours", nullptr, {"", "Red"}, ...);
///     menu->ShowPanel("top");
///
/// A page is made when something is first added to it. Rows stand in the order in which they were added, and
/// what they listen to ends with them. The template SimpleMenuDialog has their looks.
class SimpleMenuDialog final : public Component {
public:
    static const Type<SimpleMenuDialog> type;

    struct SliderState {
        int minimum = 0;
        int maximum = 0;
        int value = 0;
    };

    /// A page keeps the first title that is not empty.
    Ref<PanelInfo> AddCategoryPanel(const std::string& category, const TextID& text = {});

    // The icon may be null.

    Ref<MenuRow> AddMenuButton(const std::string& category, const Ref<Sprite>& icon, const TextID& text,
                               Function<void()> action);
    /// Leads to another page.
    Ref<MenuRow> AddMenuButton(const std::string& category, const Ref<Sprite>& icon, const TextID& text,
                               const std::string& panel);
    /// Shows what the stream says, and asks for the opposite of what it gets when it is pressed.
    Ref<MenuRow> AddMenuToggle(const std::string& category, const Ref<Sprite>& icon, const TextID& text,
                               Function<bool()> get, Function<void(bool)> set, const Observable<bool>& state);
    /// Can't be moved when there are at most two values.
    Ref<MenuRow> AddMenuSlider(const std::string& category, const Function<SliderState()>& get,
                               Function<void(int)> set, Function<std::string(int)> format,
                               const Observable<int>& value);
    /// One that is up to the caller.
    Ref<MenuRow> AddMenuSlider(const std::string& category);
    Ref<MenuRow> AddMenuLabel(const std::string& category, const TextID& text);
    Ref<MenuRow> AddMenuTextArea(const std::string& category, const TextID& text);
    Ref<MenuRow> AddMenuLine(const std::string& category);

    // Nothing when there is no such page. With `push`, the way back leads here.

    void ShowPanel(const std::string& category, bool noAnim = false, bool push = true);
    void ShowPanel(const Ref<PanelInfo>& panel, bool noAnim = false, bool push = true);
    /// To the page before. From the first one, the menu closes.
    void Back();
    /// Destroys the menu when it has gone from the screen.
    void CloseDialog();
    /// For menus that stay.
    void VanishCloseButton();

private:
    void OnCreate() override;
    void OnStart() override;
    Ref<MenuRow> AddRow(const std::string& category, const Ref<SceneObject>& prototype);
    Ref<MenuRow> AddTextRow(const std::string& category, const Ref<SceneObject>& prototype,
                            const Ref<Sprite>& icon, const TextID& text);

    // Saved.
    Ref<SceneObject> menuPanelPrototype;
    Ref<SceneObject> menuButtonPrototype;
    Ref<SceneObject> menuTogglePrototype;
    Ref<SceneObject> menuSliderPrototype;
    Ref<SceneObject> menuLinePrototype;
    Ref<SceneObject> menuLabelPrototype;
    Ref<SceneObject> menuTextAreaPrototype;

    // Bound.
    Ref<SceneObject> TitleText;
    Ref<SceneObject> Return;
    Ref<SceneObject> Close;
    Ref<SceneObject> Content;

    // This run only.
    Ref<PanelInfo> currentPanel;
    std::vector<Ref<PanelInfo>> panelStack;  // The way here, with the present page last.
    std::map<std::string, Ref<PanelInfo>> panels;
};

}  // namespace Zelk

/*
 * Builds menu pages and rows from templates and moves between the pages. AddCategoryPanel makes
 * each page once and keeps it in `panels` by name; the functions for rows go through AddRow, which
 * asks for the page first, so a page need not be announced. Input runs the caller's functions,
 * while toggles and sliders follow the streams they were given. ShowPanel swaps the visible page
 * and records it in `panelStack`, from which Back finds the page before and the Return button
 * learns whether to be seen.
 */
#include "zelk/debug/SimpleMenuDialog.h"

#include "engine/scene/Instantiate.h"
#include "engine/ui/Picture.h"
#include "engine/ui/controls/Slider.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

// `text` is not described here: it comes from AddCategoryPanel alone.
const Type<PanelInfo> PanelInfo::type{
    "Zelk::PanelInfo", Component::type, {{"Content", &PanelInfo::Content, Bind{"%Content"}}}};
// One class serves every template of a row, so all parts are optional. Code that uses a part
// without a check relies on the template to have it.
const Type<MenuRow> MenuRow::type{
    "Zelk::MenuRow",
    Component::type,
    {{"MenuIcon", &MenuRow::MenuIcon, Bind{.path = "%MenuIcon", .optional = true}},
     {"On", &MenuRow::On, Bind{.path = "%On", .optional = true}},
     {"OnIcon", &MenuRow::OnIcon, Bind{.path = "%On%Icon", .optional = true}},
     {"Arrow", &MenuRow::Arrow, Bind{.path = "%Arrow", .optional = true}},
     {"Text", &MenuRow::Text, Bind{.path = "%Text", .optional = true}},
     {"Slider", &MenuRow::Slider, Bind{.path = "/Slider", .optional = true}}}};
const Type<SimpleMenuDialog> SimpleMenuDialog::type{
    "Zelk::SimpleMenuDialog",
    Component::type,
    {{"menuPanelPrototype", &SimpleMenuDialog::menuPanelPrototype},
     {"menuButtonPrototype", &SimpleMenuDialog::menuButtonPrototype},
     {"menuTogglePrototype", &SimpleMenuDialog::menuTogglePrototype},
     {"menuSliderPrototype", &SimpleMenuDialog::menuSliderPrototype},
     {"menuLinePrototype", &SimpleMenuDialog::menuLinePrototype},
     {"menuLabelPrototype", &SimpleMenuDialog::menuLabelPrototype},
     {"menuTextAreaPrototype", &SimpleMenuDialog::menuTextAreaPrototype},
     {"TitleText", &SimpleMenuDialog::TitleText, Bind{"%Tabs%Title%Text"}},
     {"Return", &SimpleMenuDialog::Return, Bind{"%Tabs%Return"}},
     {"Close", &SimpleMenuDialog::Close, Bind{"%Tabs%Close"}},
     {"Content", &SimpleMenuDialog::Content, Bind{"%Dialog/Content"}}}};

void SimpleMenuDialog::OnCreate() {
    // Must come before anything that touches Return, Close, TitleText or Content, which are found
    // by their paths here.
    BindProperties(this);
    Return->SetActive(false);
}

void SimpleMenuDialog::OnStart() {
    // Pressed once too often, it does not close the menu.
    auto goBack = [this] {
        if (panelStack.size() > 1) Back();
    };
    UISimpleButtonExt::OnClick(Return).Subscribe(this, goBack);
    UISimpleButtonExt::OnClick(Close).Subscribe(this, [this] { CloseDialog(); });
    // Of the two, the one that can be pressed.
    BackButtonManager::Instance()->Register(goBack, Return, 1);
    BackButtonManager::Instance()->Register([this] { CloseDialog(); }, Close);
}

Ref<PanelInfo> SimpleMenuDialog::AddCategoryPanel(const std::string& category, const TextID& text) {
    // A reference into the map, so that the assignment below stores the new page under its name.
    Ref<PanelInfo>& panel = panels[category];
    if (!panel) {
        Ref<SceneObject> object = Instantiate(menuPanelPrototype, Content->GetTransform());
        object->SetName(category);
        // A new page stays hidden until ShowPanel brings it up.
        object->SetActive(false);
        panel = RequireComponent<PanelInfo>(object);
        BindProperties(panel.Get());
        InputMonitor::Instance()->RegisterPrioritySelectable(true, panel->Content, 1);
    }
    // Rows ask for their page without a title, so it may still be empty here. A later call with a
    // title then fills it in, but does not replace one that is there.
    if (panel->text.IsEmpty()) panel->text = text;
    return panel;
}

Ref<MenuRow> SimpleMenuDialog::AddRow(const std::string& category, const Ref<SceneObject>& prototype) {
    Ref<PanelInfo> panel = AddCategoryPanel(category);
    Ref<MenuRow> row = RequireComponent<MenuRow>(Instantiate(prototype, panel->Content->GetTransform()));
    BindProperties(row.Get());
    return row;
}

Ref<MenuRow> SimpleMenuDialog::AddTextRow(const std::string& category, const Ref<SceneObject>& prototype,
                                          const Ref<Sprite>& icon, const TextID& text) {
    Ref<MenuRow> row = AddRow(category, prototype);
    row->GetSceneObject()->SetActive(true);
    // The object is named after the plain text, or after the key when there is none.
    row->GetSceneObject()->SetName(text.IsEmptyValue() ? text.key : text.value);
    TextUtil::SetText(row->Text, text);
    if (row->MenuIcon) row->MenuIcon->SetActive(bool(icon));
    // A template that is used with an icon must have a MenuIcon; without an icon it may lack one.
    if (icon) row->MenuIcon->GetComponent<Picture>().SetSprite(icon);
    // Both start hidden. Callers that need the arrow or the switch turn it on after this.
    for (const Ref<SceneObject>& each : {row->Arrow, row->On})
        if (each) each->SetActive(false);
    return row;
}

Ref<MenuRow> SimpleMenuDialog::AddMenuButton(const std::string& category, const Ref<Sprite>& icon,
                                             const TextID& text, Function<void()> action) {
    Ref<MenuRow> row = AddTextRow(category, menuButtonPrototype, icon, text);
    UISimpleButtonExt::OnClick(row).Subscribe(row, [action] { action(); });
    return row;
}

Ref<MenuRow> SimpleMenuDialog::AddMenuButton(const std::string& category, const Ref<Sprite>& icon,
                                             const TextID& text, const std::string& panel) {
    // The page is looked up by name at the press, so it may be added after the button. If there is
    // none by then, nothing happens.
    Ref<MenuRow> row = AddMenuButton(category, icon, text, [this, panel] { ShowPanel(panel, true); });
    row->Arrow->SetActive(true);
    return row;
}

Ref<MenuRow> SimpleMenuDialog::AddMenuToggle(const std::string& category, const Ref<Sprite>& icon,
                                             const TextID& text, Function<bool()> get,
                                             Function<void(bool)> set, const Observable<bool>& state) {
    Ref<MenuRow> row = AddTextRow(category, menuTogglePrototype, icon, text);
    row->On->SetActive(true);
    // Set directly, so that the row starts out right without an animation. Later changes come
    // through the stream.
    row->OnIcon->SetActive(get());
    state.Subscribe(row, [mark = row->OnIcon](bool isOn) { UIAnimUtil::UIAnim(mark, isOn); });
    // The press does not touch the mark. If `set` refuses the change, the stream has nothing new
    // to say and the mark stays.
    UISimpleButtonExt::OnClick(row).Subscribe(row, [get, set] { set(!get()); });
    return row;
}

Ref<MenuRow> SimpleMenuDialog::AddMenuSlider(const std::string& category, const Function<SliderState()>& get,
                                             Function<void(int)> set, Function<std::string(int)> format,
                                             const Observable<int>& value) {
    Ref<MenuRow> row = AddMenuSlider(category);
    // Asked only once: the limits stay as they are now, even if `get` would later give others.
    SliderState state = get();
    Ref<Engine::Slider> slider = row->Slider;
    auto write = [text = row->Text, format](int number) { TextUtil::SetText(text, format(number)); };
    slider->SetLimits(float(state.minimum), float(state.maximum));
    // From 0 to 1 the slider is fixed; from 0 to 2 it can be moved.
    slider->SetEnabled(state.maximum - state.minimum > 1);
    write(state.value);
    // The fraction is cut off, so 3.7 counts as 3. The caller and the text get the same number.
    slider->OnChanged().Subscribe(row, [set, write](float number) {
        set(int(number));
        write(int(number));
    });
    value.Subscribe(row, [slider, write](int number) {
        // The number came from the caller's side, so it must not go back there through OnChanged
        // and `set`.
        slider->SetValueQuietly(float(number));
        write(number);
    });
    // Follows SetLimits, so that the slider already has its range when it gets the value.
    slider->SetValue(float(state.value));
    return row;
}

Ref<MenuRow> SimpleMenuDialog::AddMenuSlider(const std::string& category) {
    Ref<MenuRow> row = AddRow(category, menuSliderPrototype);
    row->GetSceneObject()->SetActive(true);
    return row;
}

Ref<MenuRow> SimpleMenuDialog::AddMenuLabel(const std::string& category, const TextID& text) {
    return AddTextRow(category, menuLabelPrototype, nullptr, text);
}
Ref<MenuRow> SimpleMenuDialog::AddMenuTextArea(const std::string& category, const TextID& text) {
    return AddTextRow(category, menuTextAreaPrototype, nullptr, text);
}
Ref<MenuRow> SimpleMenuDialog::AddMenuLine(const std::string& category) {
    return AddRow(category, menuLinePrototype);
}

void SimpleMenuDialog::ShowPanel(const std::string& category, bool noAnim, bool push) {
    // Uses find, because panels[category] would leave an empty entry for an unknown name.
    if (auto panel = panels.find(category); panel != panels.end()) ShowPanel(panel->second, noAnim, push);
}

void SimpleMenuDialog::ShowPanel(const Ref<PanelInfo>& panel, bool noAnim, bool push) {
    if (!panel) return;
    // A page without a title leaves the one before it standing.
    if (!panel->text.IsEmpty()) TextUtil::SetText(TitleText, panel->text);
    // A page that is shown again is not animated out first.
    if (currentPanel && currentPanel != panel) UIAnimUtil::UIAnim(currentPanel, false, noAnim);
    currentPanel = panel;
    UIAnimUtil::UIAnim(panel, true, noAnim);
    if (push) panelStack.push_back(panel);
    // Counts after the push. After "top" the stack holds one page and Return is hidden; after
    // "colours" it holds two and Return appears; Back leaves one and hides it again.
    UIAnimUtil::UIAnim(Return, panelStack.size() > 1, noAnim);
}

void SimpleMenuDialog::Back() {
    if (panelStack.size() <= 1) return CloseDialog();
    panelStack.pop_back();
    // The page is already on the stack, so it is not pushed again; otherwise each step back would
    // make the way longer.
    ShowPanel(Ref<PanelInfo>(panelStack.back()), false, false);
}

void SimpleMenuDialog::CloseDialog() { UIAnimUtil::UIAnimOutAndDestroy(this); }

// Hides the parent of the button, and with it whatever else stands below that parent. CloseDialog
// still works when called.
void SimpleMenuDialog::VanishCloseButton() { Parent(Close)->SetActive(false); }

}  // namespace Zelk

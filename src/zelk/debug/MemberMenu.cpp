/*
 * Turns the described members of live components into rows of a menu and keeps both sides in step.
 * At the start each object gets a page, and each suitable member a Row, which translates between
 * the member's value and the whole number that a slider or switch works with. Input goes through
 * SetStep into the member. OnUpdate goes the other way: it reads the members again and hands their
 * numbers to the listeners of `step`, so that changes made by the game show too. The closures in
 * the menu share the Rows with `rows`.
 */
#include "zelk/debug/MemberMenu.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

const Type<MemberMenu> MemberMenu::type{"Zelk::MemberMenu",
                                        Component::type,
                                        {{"dialog", &MemberMenu::dialog}, {"objects", &MemberMenu::objects}}};

namespace {

/// Null for what is no button.
const CallButton* TryGetButton(const Member& member) {
    // The derived mark is asked for under its own type, and handed on as the CallButton it is
    // built on.
    if (auto* button = member.TryGetMark<CallButton>()) return button;
    return member.TryGetMark<CallButtonPlayingOnly>();
}

// One such member is enough for its whole component to get rows. SwitchedBy or ReadOnlyInInspector
// alone do not count.
bool IsMarked(const Member& member) {
    return member.TryGetMark<Limits>() || TryGetButton(member) || member.TryGetMark<OnValidateEditor>();
}

/// Enumerations have their numbers, and true is 1.
double NumberOf(const Component& component, const Member& member) {
    WriteContext context;
    context.isSavedRecord = true;
    Data written = member.Write(&component, context);
    return member.GetValueType().runTimeType == typeid(bool) ? double(written.AsBool()) : written.AsNumber();
}

}  // namespace

/// A member as the menu counts it: whole numbers as they are, others in hundredths of their range.
struct MemberMenu::Row {
    Row(const Ref<Component>& component, const Member& member) : component(component), member(member) {
        const std::type_info& kind = member.GetValueType().runTimeType;
        isSwitch = kind == typeid(bool);
        isWhole = isSwitch || kind == typeid(std::int32_t);
        if (auto* limits = member.TryGetMark<Limits>()) {
            minimum = limits->minimum;
            maximum = limits->maximum;
        } else if (!isSwitch) {
            // Nobody says how far it may go: to both sides as far as it has come.
            double value = Value();
            // A whole 3 gets 1 to 10, a whole 8 gets 1 to 16, and -7 gets -14 to 14. A fraction of
            // 1.5 gets 0 to 3, and one of 0 gets 0 to 1.
            maximum = std::clamp(2 * std::abs(value), isWhole ? 10 : value == 0 ? 1 : 0.0, 1e9);
            if (value < 0) minimum = -maximum;
            if (isWhole && value > 0) minimum = 1;
        }
        // Comes last, because Step needs the range that was found above.
        step.Set(Step());
    }

    double Value() const { return NumberOf(*component, member); }
    // Between 0.5 and 2.5, number 25 stands for 0.5 + 2 * 25 / 100 = 1. Step is the way back,
    // rounded to the nearest number.
    double ValueAt(int number) const {
        return isWhole ? number : minimum + (maximum - minimum) * number / 100;
    }
    std::string TextAt(int number) const { return FixedText(ValueAt(number), isWhole ? 0 : 2); }
    int Step() const {
        double value = Value();
        return int(std::lround(isWhole ? value : (value - minimum) / (maximum - minimum) * 100));
    }
    void SetStep(int number) const {
        // Protects values that lie between two steps: 0.337 in a range from 0 to 1 counts as 34,
        // and a slider that merely reports 34 must not turn it into 0.34.
        if (number == Step()) return;
        ReadContext context;
        member.Read(component.Get(),
                    Data::Text(isSwitch ? (number ? "true" : "false") : NumberText(ValueAt(number))),
                    context);
        // Called after the write, so that these methods find the new value in place.
        for (const Member* other : component->GetType().AllMembers())
            if (other->TryGetMark<OnValidateEditor>()) other->Call(component.Get());
    }
    void Update() {
        step.Set(Step());
        const SwitchedBy* condition = member.TryGetMark<SwitchedBy>();
        const Member* other =
            condition ? component->GetType().TryFindMember(condition->variableName) : nullptr;
        // Without a condition, or with a name that the type does not know, the rows stay as they
        // are.
        if (!other) return;
        for (const Ref<MenuRow>& row : shown)
            if (row) row->GetSceneObject()->SetActive(NumberOf(*component, *other) == condition->value);
    }

    Ref<Component> component;
    const Member& member;
    bool isSwitch = false;
    bool isWhole = false;
    double minimum = 0;
    double maximum = 1;
    ObservableValue<int> step;
    std::vector<Ref<MenuRow>> shown;
};

void MemberMenu::OnStart() {
    const std::string first = "top";
    dialog->AddCategoryPanel(first, {"text/えらんでね", "Select"});
    for (const Ref<SceneObject>& object : objects) {
        // The name is also the key of the page, so objects with the same name share one page.
        const std::string& name = object->Name();
        dialog->AddCategoryPanel(name, {"", name});
        dialog->AddMenuButton(first, nullptr, {"", name}, name);
        for (const Ref<Component>& component : GetComponentsListPool<Component>(object)) {
            const std::vector<const Member*>& members = component->GetType().AllMembers();
            if (std::ranges::any_of(members, [](const Member* member) { return IsMarked(*member); }))
                AddRows(name, component);
        }
    }
    dialog->ShowPanel(first);
}

void MemberMenu::AddRows(const std::string& category, const Ref<Component>& component) {
    for (const Member* member : component->GetType().AllMembers()) {
        TextID name{"", member->Name()};
        if (const CallButton* button = TryGetButton(*member)) {
            if (!button->buttonText.empty()) name.value = button->buttonText;
            dialog->AddMenuButton(category, nullptr, name,
                                  [component, member] { member->Call(&*component); });
        }
        // Buttons are dealt with above, so a method gets its button whether or not it counts as
        // saved.
        if (!member->IsSaved()) continue;
        const std::type_info& kind = member->GetValueType().runTimeType;
        // Enumerations end here, since their type is not std::int32_t itself. They get no row, but
        // can still decide through SwitchedBy whether others are seen.
        if (kind != typeid(bool) && kind != typeid(std::int32_t) && kind != typeid(float)) continue;
        std::shared_ptr<Row> row = rows.emplace_back(std::make_shared<Row>(component, *member));
        if (member->TryGetMark<ReadOnlyInInspector>()) {
            Ref<MenuRow> label = dialog->AddMenuLabel(category, name);
            row->step.Subscribe(label, [label, row, name](int step) {
                TextUtil::SetText(label->Text, name.value + "  " + row->TextAt(step));
            });
            row->shown = {label};
        } else if (row->isSwitch) {
            row->shown = {dialog->AddMenuToggle(
                category, nullptr, name, [row] { return row->step.Get() != 0; },
                [row](bool isOn) { row->SetStep(isOn); },
                row->step.Reader().Map([](int step) { return step != 0; }))};
        } else {
            auto state = [row] {
                return SimpleMenuDialog::SliderState{row->isWhole ? int(row->minimum) : 0,
                                                     row->isWhole ? int(row->maximum) : 100, row->step.Get()};
            };
            row->shown = {dialog->AddMenuLabel(category, name),
                          dialog->AddMenuSlider(
                              category, state, [row](int step) { row->SetStep(step); },
                              [row](int step) { return row->TextAt(step); }, row->step.Reader())};
        }
    }
}

void MemberMenu::OnUpdate() {
    // A component may be destroyed before the menu is; its Row stays in the list and is passed
    // over.
    for (const std::shared_ptr<Row>& row : rows)
        if (row->component) row->Update();
}

}  // namespace Zelk

/*
 * Makes one copy of a template when the component is created, at the component's own position and
 * rotation, then gives it its parent, name and tag as the saved fields ask.
 */
#include "zelk/scene_objects/TemplateTarget.h"

#include "engine/scene/Instantiate.h"

namespace Zelk {

const Type<TemplateTarget> TemplateTarget::type{"Zelk::TemplateTarget",
                                                Component::type,
                                                {{"template", &TemplateTarget::templateObject},
                                                 {"place", &TemplateTarget::place},
                                                 {"name", &TemplateTarget::name},
                                                 {"tag", &TemplateTarget::tag}}};

void TemplateTarget::OnCreate() {
    if (!templateObject) return;
    const Ref<Transform>& own = GetTransform();
    Ref<SceneObject> copy = Instantiate(templateObject, own->Position(), own->Rotation());
    if (place == GeneratePlaceType::CHILD) copy->GetTransform()->SetParent(own);
    // Without a parent of its own there is nothing to share, and the copy stays where Instantiate
    // has put it, as with ROOT.
    if (place == GeneratePlaceType::SIBLING && own->Parent()) {
        copy->GetTransform()->SetParent(own->Parent());
        copy->GetTransform()->SetSiblingIndex(own->SiblingIndex());
    }
    if (!name.empty()) copy->SetName(name);
    if (!tag.empty()) copy->SetTag(tag);
}

}  // namespace Zelk

#include "zelk/ui/texts/SmallTexts.h"

#include "zelk/app/program/ProjectSettings.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

const Type<VersionText> VersionText::type{"Zelk::VersionText", Component::type};
const Type<UseDefaultTextMaterial> UseDefaultTextMaterial::type{"Zelk::UseDefaultTextMaterial",
                                                                Component::type};

void VersionText::OnStart() { TextUtil::SetText(this, "Ver {0}").Format(ProjectSettings::Version()); }

void UseDefaultTextMaterial::OnStart() { TextUtil::SetDefaultTextMaterial(this); }

}  // namespace Zelk

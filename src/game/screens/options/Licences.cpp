#include "game/screens/options/Licences.h"

#include "engine/base/Text.h"
#include "engine/scene/Instantiate.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

const Type<Licences> Licences::type{
    "Licences",
    Component::type,
    {{"scroll", &Licences::scroll, Bind{"%Scroll View"}}, {"item", &Licences::item, Bind{"%LicenceText"}}}};

void Licences::OnCreate() { MirokSceneInitializer::Awake(); }

void Licences::OnStart() {
    BindProperties(this);
    // Numbers may be left out.
    for (int number = 0; number < 1000; number++) {
        std::string text = TextUtil::Localized(Engine::Format("license/{0}", number), "");
        if (text.empty()) continue;
        TextUtil::SetText(number == 0 ? item : Instantiate(item, item->GetTransform()->Parent()), text);
    }
}

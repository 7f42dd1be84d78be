#include "zelk/ui/texts/TextDatasheet.h"

#include "engine/assets/Assets.h"
#include "engine/base/Saved.h"

namespace Zelk {

const Type<TextDatasheet::Entity> TextDatasheet::Entity::type{
    "Zelk::TextDatasheet::Entity",
    {{"i", &Entity::i}, {"l", &Entity::l}, {"c", &Entity::c}, {"v", &Entity::v}}};
const Type<TextDatasheet> TextDatasheet::type{"Zelk::TextDatasheet",
                                              Object::type,
                                              {{"ids", &TextDatasheet::ids},
                                               {"languages", &TextDatasheet::languages},
                                               {"countries", &TextDatasheet::countries},
                                               {"values", &TextDatasheet::values}}};

static const AssetLoader loader(TypeOf<TextDatasheet>(), {"texts/*.json"}, [](const AssetFile& file) {
    Ref<TextDatasheet> sheet = New<TextDatasheet>();
    FromJsonOverwrite(file.ReadText(), *sheet);
    return sheet;
});

}  // namespace Zelk

/*
 * Reads each YAML file of texts into a sheet, with one row for each id and locale.
 */
#include "ui/texts/TextDatasheet.h"

#include "engine/assets/Assets.h"
#include "engine/base/Data.h"

namespace Zelk {

const Type<TextDatasheet> TextDatasheet::type{"Zelk::TextDatasheet", Object::type};

static const AssetLoader loader(TypeOf<TextDatasheet>(), {"texts/*.yaml"}, [](const AssetFile& file) {
    Ref<TextDatasheet> sheet = New<TextDatasheet>();
    const Data data = ReadYaml(file.ReadText(), file.path);
    for (const Data& id : data.Items())
        for (const Data& text : id.Items()) {
            // Without an underscore, find gives npos, which is cut to the length: "en_AU" becomes
            // "en" and "AU", while "ja" keeps an empty country.
            std::size_t end = std::min(text.Name().find('_'), text.Name().size());
            std::string country = end < text.Name().size() ? text.Name().substr(end + 1) : "";
            sheet->values.push_back({id.Name(), text.Name().substr(0, end), country, text.AsText()});
        }
    return sheet;
});

}  // namespace Zelk

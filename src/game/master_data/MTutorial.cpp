/*
 * Binds the columns of a tutorial to its members, chooses text and pictures by language and finds
 * tutorials by their key. Unlike the tables with numeric ids, this one is searched by text.
 */
#include "game/master_data/MTutorial.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

const Engine::Type<MTutorial> MTutorial::type{"MTutorial",
                                              {{"Key", &MTutorial::Key},
                                               {"Text_ja", &MTutorial::Text_ja},
                                               {"Text_en", &MTutorial::Text_en},
                                               {"Image_ja", &MTutorial::Image_ja},
                                               {"Image_en", &MTutorial::Image_en},
                                               {"Tips", &MTutorial::Tips}}};

const RowText& MTutorial::GetText() const { return ChoiceLanguage(Text_ja, Text_en); }
const RowText& MTutorial::GetImage() const { return ChoiceLanguage(Image_ja, Image_en); }

const Tables::MTutorialTable& MTutorial::Table() { return GameTable<MTutorial>(); }
const MTutorial& MTutorial::FromId(std::string_view id) { return Table().FindByKey(id); }

// There is no edition or Priority to go by, so the order is that of the table, which is sorted by
// Key.
std::vector<const MTutorial*> MTutorial::All() {
    std::vector<const MTutorial*> rows;
    // The loop variable must stay a reference: the address of a copy would be invalid after each
    // round.
    for (const MTutorial& row : Table().All()) rows.push_back(&row);
    return rows;
}

/*
 * Tells the engine the name of the dummy row and its one column.
 */
#include "game/master_data/TabuloDummyTable.h"

namespace Zelk {

const Engine::Type<TabuloDummyTable> TabuloDummyTable::type{"Zelk::TabuloDummyTable",
                                                            {{"Dummy", &TabuloDummyTable::Dummy}}};

}  // namespace Zelk

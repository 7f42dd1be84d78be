#include "game/master_data/ImmutableBuilder.h"

#include "engine/base/Errors.h"

namespace MasterData {

void ImmutableBuilder::FailTwice(const Engine::TypeInfo& rowType, const std::string& key) {
    throw Engine::ArgumentError("Two rows of the type " + rowType.FullName() + " have the key " + key + ".");
}

}  // namespace MasterData

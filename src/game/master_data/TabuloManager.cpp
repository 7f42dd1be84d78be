/*
 * Sets up how master data is read and loads it from the "DataSheet" asset when the singleton is
 * initialized. Without that asset the manager still exists, but RequireDatabase throws and Wait
 * goes on waiting.
 */
#include "game/master_data/TabuloManager.h"

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/base/Errors.h"
#include "game/master_data/MemoryDatabase.h"
#include "game/master_data/format/Resolvers.h"
#include "game/master_data/format/Serializer.h"

namespace Zelk {

using namespace MasterData;

const Type<TabuloManager> TabuloManager::type{
    "Zelk::TabuloManager", Object::type, {}, {.outlivesQuit = true}};

const Ref<TabuloManager>& TabuloManager::Instance() { return SingletonUtil::Require<TabuloManager>(); }

void TabuloManager::InitializeInstance() {
    // The first resolver that knows a type wins, so the standard one answers only for what the
    // others leave.
    std::vector<ResolverPointer> members{Resolvers::TabuloResolver::Instance(),
                                         Resolvers::GeneratedResolver::Instance(),
                                         StandardResolver::Instance()};
    SerializerOptions::Default() = {std::make_shared<CompositeResolver>(std::move(members))};
    // A second call keeps the database, and with it the rows that others point to.
    if (database) return;
    if (Ref<TextAsset> sheet = Assets::TryLoad<TextAsset>("DataSheet"))
        database = std::make_shared<MemoryDatabase>(sheet->Content());
}

const MemoryDatabase& TabuloManager::RequireDatabase() const {
    if (!database)
        throw InvalidOperationError("There is no master data: the content has no good \"DataSheet\".");
    return *database;
}

Task<> TabuloManager::Wait(CancellationToken token) const {
    token.ThrowIfCancelled();
    co_await WaitWhile([this] { return !database; }, token);
}

}  // namespace Zelk

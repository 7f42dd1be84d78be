#pragma once

#include "engine/base/Task.h"
#include "game/master_data/Fwd.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// Owns the master data: what the game knows about its trains, structures, puzzles and tutorials. It is
/// loaded inside the first call of Instance. To get a row, ask its class: MTrain::FromId(10).
class TabuloManager final : public Object, public ISingletonInitializable {
public:
    static const Type<TabuloManager> type;
    static const Ref<TabuloManager>& Instance();

    /// Null when the content has no "DataSheet", or a damaged one.
    const std::shared_ptr<const MasterData::MemoryDatabase>& Database() const { return database; }
    /// Throws an InvalidOperationError when there is no database.
    const MasterData::MemoryDatabase& RequireDatabase() const;
    /// Ends when the master data is there, at the next frame at the earliest. Without any it waits until it
    /// is cancelled.
    Task<> Wait(CancellationToken token = {}) const;

    void InitializeInstance() override;

private:
    std::shared_ptr<const MasterData::MemoryDatabase> database;
};

}  // namespace Zelk

#pragma once

#include <vector>

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

/// The edition of the game that runs. Rows are made for one edition, or for all.
class MiniVersion final : public Engine::Object {
public:
    static const Engine::Type<MiniVersion> type;
    static const Engine::Ref<MiniVersion>& Instance();

    int Version() const { return 1; }
    /// Edition 0 stands for all.
    bool IsMatch(int version) const { return version == Version() || version == 0; }
};

struct MiniVersionExt {
    /// The rows of this edition, in their order. `func` gives a row's edition.
    template <class Row, class Function>
    static std::vector<const Row*> MiniVersionWhare(std::vector<const Row*> e, const Function& func) {
        const Engine::Ref<MiniVersion>& edition = MiniVersion::Instance();
        std::erase_if(e, [&](const Row* row) { return !edition->IsMatch(func(*row)); });
        return e;
    }
};

#pragma once

#include "game/master_data/format/Formatter.h"

namespace MasterData::Resolvers {

/// Serves the tables: arrays of each kind of row.
class TabuloResolver final : public ListResolver {
public:
    static const ResolverPointer& Instance();

private:
    TabuloResolver();
};

/// Serves the rows themselves.
class GeneratedResolver final : public ListResolver {
public:
    static const ResolverPointer& Instance();

private:
    GeneratedResolver();
};

}  // namespace MasterData::Resolvers

/*
 * Fills two lists of formatters by going through the row types at compile time, one for whole
 * tables and one for single rows. A table's formatter asks the options for the row's formatter, so
 * a resolver for tables must be joined with one for rows.
 */
#include "game/master_data/format/Resolvers.h"

#include "game/master_data/Tables.h"
#include "game/master_data/format/RowFormatter.h"

namespace MasterData::Resolvers {

const ResolverPointer& TabuloResolver::Instance() {
    static const ResolverPointer instance(new TabuloResolver);
    return instance;
}

TabuloResolver::TabuloResolver() {
    ForEachRowType([this]<class Row>() { Add<RowArray<Row>>(std::make_unique<RowArrayFormatter<Row>>()); });
}

const ResolverPointer& GeneratedResolver::Instance() {
    static const ResolverPointer instance(new GeneratedResolver);
    return instance;
}

GeneratedResolver::GeneratedResolver() {
    ForEachRowType([this]<class Row>() { Add<Row>(std::make_unique<RowFormatter<Row>>()); });
}

}  // namespace MasterData::Resolvers

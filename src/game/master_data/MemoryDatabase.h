#pragma once

#include <tuple>

#include "game/master_data/Tables.h"
#include "game/master_data/format/Formatter.h"

namespace MasterData {

/// Describes all tables, in their order.
struct MetaDatabase {
    std::vector<MetaTable> tables;
    const MetaTable* TryFind(std::string_view tableName) const;
};

/// All tables of the master data. It never changes, so any thread may read it. Databases share tables and
/// rows.
class MemoryDatabase : public std::enable_shared_from_this<MemoryDatabase> {
public:
    template <class Table>
    using Pointer = std::shared_ptr<const Table>;
    template <class... Row>
    static std::tuple<Pointer<TableOf<Row>>...> TablesFor(RowTypes<Row...>);
    using AllTables = decltype(TablesFor(AllRowTypes()));

    /// Reads a packed sheet; tables that it lacks are empty. Throws a FormatError when something in it is
    /// wrong, and an ArgumentOutOfRangeError when a table would lie outside of it. `internString` keeps equal
    /// texts only once. Without a resolver that of the default options serves.
    explicit MemoryDatabase(std::string_view databaseBinary, bool internString = true,
                            const ResolverPointer& formatterResolver = nullptr);
    /// Takes one table of each class as it is.
    explicit MemoryDatabase(AllTables tables) : tables(std::move(tables)) {}

    template <class Row>
    const Pointer<TableOf<Row>>& Get() const {
        return std::get<Pointer<TableOf<Row>>>(tables);
    }
    const Tables::MLayoutBaseTable& MLayoutBaseTable() const { return *Get<MLayoutBase>(); }
    const Tables::MPlamoModeTable& MPlamoModeTable() const { return *Get<MPlamoMode>(); }
    const Tables::MPlamoModeSceneTable& MPlamoModeSceneTable() const { return *Get<MPlamoModeScene>(); }
    const Tables::MStructureTable& MStructureTable() const { return *Get<MStructure>(); }
    const Tables::MStructureCategoryTable& MStructureCategoryTable() const {
        return *Get<MStructureCategory>();
    }
    const Tables::MTrainTable& MTrainTable() const { return *Get<MTrain>(); }
    const Tables::MTrainCompanyTable& MTrainCompanyTable() const { return *Get<MTrainCompany>(); }
    const Tables::MTrainSeriesTable& MTrainSeriesTable() const { return *Get<MTrainSeries>(); }
    const Tables::MTutorialTable& MTutorialTable() const { return *Get<MTutorial>(); }
    const Tables::TabuloDummyTableTable& TabuloDummyTableTable() const {
        return *Get<Zelk::TabuloDummyTable>();
    }

    /// Looks for keys that several rows of a table have.
    ValidateResult Validate() const;
    /// Null when no table has exactly this name.
    static const ITable* GetTable(const MemoryDatabase& db, std::string_view tableName);
    static const MetaDatabase& GetMetaDatabase();

    /// For changed copies. The database must be held by a shared_ptr.
    ImmutableBuilder ToImmutableBuilder() const;
    /// For a packed sheet; holds all tables.
    DatabaseBuilder ToDatabaseBuilder(const ResolverPointer& resolver = nullptr) const;

    const AllTables& All() const { return tables; }

private:
    AllTables tables;
};

}  // namespace MasterData

#include "Sheet.h"

#include "Kits.h"
#include "game/master_data/DatabaseBuilder.h"
#include "game/master_data/Tables.h"
#include "game/master_data/format/Resolvers.h"

using namespace Engine;
using namespace MasterData;

namespace {

/// A column that names a row of some table by its key.
struct Link {
    std::string_view table;
    std::string_view column;
    std::string_view target;
    bool mayBeNone = false;
};
constexpr Link links[] = {
    {"MTrain", "TrainSeriesId", "MTrainSeries"},
    {"MTrain", "AutoSetId", "MTrain", true},
    {"MTrainSeries", "TrainCompanyId", "MTrainCompany"},
    {"MStructure", "StructureCategoryId", "MStructureCategory"},
    {"MPlamoMode", "PlamoModeSceneId", "MPlamoModeScene"},
    {"MPlamoMode", "NextPlamoModeId", "MPlamoMode", true},
    {"MPlamoModeScene", "TrainSeriesId", "MTrainSeries", true},
};

class SheetMaker : SheetMakerBase {
public:
    explicit SheetMaker(const std::string& contentFolder) : folder(contentFolder) {}

    Sheet Make() {
        ReadTables();
        CheckLinks();
        CheckModels();
        CheckKits();
        CheckLanguages();
        if (mistakes.empty()) return {BuildSheet(), {}};
        return {{}, mistakes};
    }

private:
    void ReadTables() {
        std::vector<std::string> unknown = Files::List(folder + "/master");
        ForEachRowType([&]<class Row>() {
            std::string file = std::string(Row::tableName) + ".yaml";
            if (std::erase(unknown, file) == 0) return;
            Try([&] {
                Data& table = tables[Row::tableName] =
                    ReadYaml(Files::Read(folder + "/master/" + file), "master/" + file);
                if (!table.IsMap()) table.Fail("rows behind their keys are wanted here");
                for (const Data& row : table.Items()) Try([&] { ReadRow<Row>(row); });
            });
        });
        for (const std::string& file : unknown)
            mistakes.push_back("master/" + file + ": there is no such table");
    }

    template <class Row>
    void ReadRow(const Data& data) {
        auto row = std::make_shared<Row>();
        const std::string& keyName = Row::type.Members()[0].Name();
        if (const Data* key = data.TryFind(keyName)) key->Fail(keyName + " stands before the row");
        ReadContext context;
        ReadMembers(Row::type, row.get(), data, context);
        if constexpr (std::is_same_v<typename MasterTable<Row>::Key, std::int32_t>) {
            std::int64_t key = 0;
            if (!ParseNumber(data.Name(), key) || !std::in_range<std::int32_t>(key) ||
                NumberText(key) != data.Name())
                data.Fail("'" + data.Name() + "' is no " + keyName);
            (*row).*Row::primaryKey = std::int32_t(key);
        } else {
            (*row).*Row::primaryKey = data.Name();
        }
        std::get<RowArray<Row>>(rows).push_back(std::move(row));
    }

    /// All rows but 0, which stands for "none".
    template <class Function>
    void ForEachRow(std::string_view table, const Function& function) {
        for (const Data& row : tables[table].Items())
            if (row.Name() != "0") Try([&] { function(row); });
    }

    void CheckLinks() {
        for (const Link& link : links) {
            ForEachRow(link.table, [&](const Data& row) {
                const Data* column = row.TryFind(link.column);
                std::string key = column ? column->AsText() : "0";
                if (key == "0" && link.mayBeNone) return;
                if (key == "0") row.Fail("this row needs a " + std::string(link.column));
                if (!tables[link.target].TryFind(key))
                    column->Fail("there is no row " + key + " in " + std::string(link.target));
            });
        }
    }

    void CheckModels() {
        for (std::string_view table : {"MTrain", "MStructure"}) {
            ForEachRow(table, [&](const Data& row) {
                const Data& model = row.Get("ModelName");
                std::string path = folder + "/models/" + model.AsText();
                for (const char* ending : {".yaml", ".glb", ".gltf"})
                    if (Files::Exists(path + ending)) return;
                model.Fail("there is no model '" + model.AsText() + "'");
            });
        }
    }

    void CheckKits() {
        ForEachRow("MPlamoMode", [&](const Data& row) {
            const Data* scene = row.TryFind("SceneName");
            if (!scene || !Files::Exists(folder + "/scenes/" + scene->AsText() + ".yaml")) return;
            std::ranges::move(FindKitMistakes(folder, scene->AsText()), std::back_inserter(mistakes));
        });
    }

    /// Players see nothing where their language is missing.
    void CheckLanguages() {
        for (const auto& [name, table] : tables) {
            ForEachRow(name, [](const Data& row) {
                for (const Data& column : row.Items()) {
                    bool isJapanese = column.Name().ends_with("_ja");
                    if (!isJapanese && !column.Name().ends_with("_en")) continue;
                    std::string other =
                        column.Name().substr(0, column.Name().size() - 2) + (isJapanese ? "en" : "ja");
                    const Data* text = row.TryFind(other);
                    if (!text || text->IsNone()) column.Fail("'" + other + "' is missing beside this");
                }
            });
        }
    }

    std::string BuildSheet() {
        DatabaseBuilder builder(std::make_shared<CompositeResolver>(std::vector<ResolverPointer>{
            Resolvers::TabuloResolver::Instance(), Resolvers::GeneratedResolver::Instance(),
            StandardResolver::Instance()}));
        ForEachRowType([&]<class Row>() {
            if (tables.contains(Row::tableName)) builder.Append(std::get<RowArray<Row>>(rows));
        });
        return builder.Build();
    }

    template <class... Row>
    static std::tuple<RowArray<Row>...> ArraysFor(RowTypes<Row...>);

    std::string folder;
    std::map<std::string_view, Data> tables;
    decltype(ArraysFor(AllRowTypes())) rows;
};

}  // namespace

Sheet MakeSheet(const std::string& contentFolder) { return SheetMaker(contentFolder).Make(); }

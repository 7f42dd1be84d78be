/*
 * Reads the tables of the content folder, checks them and packs them into one database. Each table
 * is kept in two forms: the raw data, in which the checks look things up and find the place of a
 * mistake, and the typed rows, from which the database is built. All tables are read before the
 * first check, as a row may name rows of another table. The mistakes of all steps are gathered in
 * one list, and only if it stays empty is anything built.
 */
#include "Sheet.h"

#include "Kits.h"
#include "engine/base/Text.h"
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
    // If set, a missing column and a 0 both mean that nothing is named; otherwise both are
    // mistakes.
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

/// A column that names a file of the game, which would be missed only when a player comes there.
struct NamedFile {
    std::string_view table;
    std::string_view column;
    std::string_view folder;
    // A file with one of these endings is enough.
    std::vector<std::string_view> endings;
    std::string_view what;
    // Concerns the column only: a name that does stand there needs its file all the same.
    bool mayBeNone = false;
};
// Cars and structures are listed twice, as their ModelName needs both a model and a template. The
// second entry lets the column be missing, so that its absence is told once, by the first.
const NamedFile namedFiles[] = {
    {"MTrain", "ModelName", "models", {".yaml", ".glb", ".gltf"}, "model"},
    {"MStructure", "ModelName", "models", {".yaml", ".glb", ".gltf"}, "model"},
    {"MTrain", "ModelName", "templates", {".yaml"}, "template", true},
    {"MStructure", "ModelName", "templates", {".yaml"}, "template", true},
    {"MLayoutBase", "ModelName", "scenes", {".yaml"}, "scene"},
    {"MPlamoMode", "SceneName", "scenes", {".yaml"}, "scene", true},
};

/// In every table, these columns name pictures.
constexpr std::string_view pictureColumns[] = {"Thumbnail", "LogoImage", "Image_ja", "Image_en"};
/// The player chooses these by their Thumbnail.
constexpr std::string_view tablesWithPictures[] = {"MLayoutBase", "MPlamoMode", "MPlamoModeScene",
                                                   "MTrainSeries"};

/// What the template of a toy brings, or the player could never take it again.
struct NeededComponent {
    std::string_view table;
    std::string_view component;
    std::string_view giver;  // A template that has it.
};
constexpr NeededComponent neededComponents[] = {{"MStructure", "Structure", "Structures/Upright"},
                                                {"MTrain", "TrainCoach", "Train/HeadCar"}};

/// As tutorials part their pages.
std::vector<std::string> Pages(const Data& column) {
    std::vector<std::string> pages;
    // Empty pages are kept, so that pages of the same number still belong together: 'a -- -- b'
    // gives 'a', an empty page and 'b'.
    for (std::string_view page : Split(column.AsText(), "--")) pages.emplace_back(Trim(page));
    return pages;
}

// Serves for one Make, as its tables and rows are only ever added to.
class SheetMaker : SheetMakerBase {
public:
    explicit SheetMaker(const std::string& contentFolder) : folder(contentFolder) {}

    Sheet Make() {
        ReadTables();
        CheckLinks();
        CheckFiles();
        CheckCars();
        CheckTemplates();
        CheckPictures();
        CheckKits();
        CheckLanguages();
        CheckPages();
        if (mistakes.empty()) return {BuildSheet(), {}};
        return {{}, mistakes};
    }

private:
    void ReadTables() {
        // Starts with all files of the folder. Each row type strikes out its own, and what is left
        // at the end belongs to no table.
        std::vector<std::string> unknown = Files::List(folder + "/master");
        ForEachRowType([&]<class Row>() {
            std::string file = std::string(Row::tableName) + ".yaml";
            // A table without a file is no mistake in itself; only links into it will fail.
            if (std::erase(unknown, file) == 0) return;
            Try([&] {
                Data& table = tables[Row::tableName] =
                    ReadYaml(Files::Read(folder + "/master/" + file), "master/" + file);
                if (!table.IsMap()) table.Fail("rows behind their keys are wanted here");
                // A Try for each row inside that of the table lets a broken row be told without
                // hiding those after it.
                for (const Data& row : table.Items()) Try([&] { ReadRow<Row>(row); });
            });
        });
        for (const std::string& file : unknown)
            mistakes.push_back("master/" + file + ": there is no such table");
    }

    template <class Row>
    void ReadRow(const Data& data) {
        auto row = std::make_shared<Row>();
        // The first member is the key, and the file gives it as the name of the row, as in '101:
        // {ModelName: house}'. A second one inside the row could differ from it.
        const std::string& keyName = Row::type.Members()[0].Name();
        if (const Data* key = data.TryFind(keyName)) key->Fail(keyName + " stands before the row");
        ReadContext context;
        ReadMembers(Row::type, row.get(), data, context);
        if constexpr (std::is_same_v<typename MasterTable<Row>::Key, std::int32_t>) {
            std::int64_t key = 0;
            // The key has to be spelled as the number is written back, so '007' is refused. Links
            // are looked up by the text of their key and would not find such a row. The range is
            // checked before the cast, which could otherwise change the number.
            if (!ParseNumber(data.Name(), key) || !std::in_range<std::int32_t>(key) ||
                NumberText(key) != data.Name())
                data.Fail("'" + data.Name() + "' is no " + keyName);
            (*row).*Row::primaryKey = std::int32_t(key);
        } else {
            (*row).*Row::primaryKey = data.Name();
        }
        // A row that failed above never gets here. That leaves no gap in the database, because its
        // mistake keeps the database from being built.
        std::get<RowArray<Row>>(rows).push_back(std::move(row));
    }

    /// All rows but 0, which stands for "none".
    template <class Function>
    void ForEachRow(std::string_view table, const Function& function) {
        // Each row has its own Try: a check ends at the first mistake of a row and goes on with
        // the next row. Row 0 is passed over by the checks only and is packed like the others.
        for (const Data& row : tables[table].Items())
            if (row.Name() != "0") Try([&] { function(row); });
    }

    void CheckLinks() {
        for (const Link& link : links) {
            ForEachRow(link.table, [&](const Data& row) {
                const Data* column = row.TryFind(link.column);
                // A missing column is treated as 0. So a NextPlamoModeId of 0 is fine, while a car
                // without a TrainSeriesId is told.
                std::string key = column ? column->AsText() : "0";
                if (key == "0" && link.mayBeNone) return;
                if (key == "0") row.Fail("this row needs a " + std::string(link.column));
                // The column exists here, since a missing one became '0' and has left above.
                if (!tables[link.target].TryFind(key))
                    column->Fail("there is no row " + key + " in " + std::string(link.target));
            });
        }
    }

    // The name is a path below the content folder without its ending, such as 'pictures/Valley'.
    bool Exists(const std::string& name, std::span<const std::string_view> endings) const {
        return std::ranges::any_of(endings, [&](std::string_view ending) {
            return Files::Exists(folder + "/" + name + std::string(ending));
        });
    }

    void CheckFiles() {
        for (const NamedFile& file : namedFiles) {
            ForEachRow(file.table, [&](const Data& row) {
                // Get fails if the column is missing, and TryFind leaves that to the next line.
                const Data* name = file.mayBeNone ? row.TryFind(file.column) : &row.Get(file.column);
                if (!name || name->IsNone()) return;
                std::string path = std::string(file.folder) + "/" + name->AsText();
                if (!Exists(path, file.endings))
                    name->Fail("there is no " + std::string(file.what) + " '" + name->AsText() +
                               "' in content/" + std::string(file.folder));
            });
        }
    }

    /// As the list of cars asks for.
    void CheckCars() {
        ForEachRow("MTrain", [](const Data& row) {
            // A row without this column is told by CheckFiles, so it is passed over here.
            const Data* model = row.TryFind("ModelName");
            if (model && !model->IsNone() && !model->AsText().starts_with("train_"))
                model->Fail("names of cars begin with 'train_', and not as '" + model->AsText() + "'");
        });
    }

    void CheckTemplates() {
        for (const NeededComponent& needed : neededComponents)
            ForEachRow(needed.table, [&](const Data& row) {
                const Data* name = row.TryFind("ModelName");
                std::optional<Data> object = ReadTemplate(name ? name->AsText() : "");
                // A template that does not exist is told by CheckFiles. Components are written
                // with a '+' in the files, so 'Structure' is sought as '+Structure'.
                if (object && !Brings(*object, "+" + std::string(needed.component)))
                    object->Fail("this needs a " + std::string(needed.component) + ", as '" +
                                 std::string(needed.giver) + "' has");
            });
    }

    /// Its object, or the file itself when that is empty; nothing when there is no such template.
    std::optional<Data> ReadTemplate(const std::string& name) const {
        std::optional<std::string> text = Files::TryRead(folder + "/templates/" + name + ".yaml");
        if (!text) return {};
        const Data file = ReadYaml(*text, "templates/" + name + ".yaml");
        return file.IsMap() && file.Count() > 0 ? file.Items()[0] : file;
    }
    /// Itself, or with the templates that it uses. Some may use each other in a circle.
    bool Brings(Data object, const std::string& component) const {
        // Follows one chain of 'use' from template to template. A missing 'use' or template leaves
        // empty data, which is no map and ends the loop. In a circle the count ends it after 20
        // steps, and the component counts as missing.
        for (int i = 0; i < 20 && object.IsMap(); i++) {
            if (object.TryFind(component)) return true;
            const Data* used = object.TryFind("use");
            object = used ? ReadTemplate(used->AsText()).value_or(Data()) : Data();
        }
        return false;
    }

    void CheckPictures() {
        // Get is called only because it fails when there is no Thumbnail; whether the picture
        // exists is checked below.
        for (std::string_view table : tablesWithPictures)
            ForEachRow(table, [](const Data& row) { row.Get("Thumbnail"); });
        constexpr std::string_view endings[] = {".png", ".jpg", ".svg", ".sprite.yaml"};
        for (const auto& [name, table] : tables) {
            ForEachRow(name, [&](const Data& row) {
                for (std::string_view columnName : pictureColumns) {
                    const Data* column = row.TryFind(columnName);
                    if (!column || column->IsNone()) continue;
                    // A column may name several pictures, one for each page. An empty page names
                    // none.
                    for (const std::string& picture : Pages(*column))
                        // Boards may name their first layout, which has a picture.
                        if (!picture.empty() && !picture.starts_with("structuredata_") &&
                            !Exists("pictures/" + picture, endings))
                            column->Fail("there is no picture '" + picture + "' in content/pictures");
                }
            });
        }
    }

    void CheckKits() {
        ForEachRow("MPlamoMode", [&](const Data& row) {
            const std::string& difficulty = row.Get("Difficulty").AsText();
            if (difficulty != "1" && difficulty != "2" && difficulty != "3")
                row.Get("Difficulty").Fail("the Difficulty is 1, 2 or 3, and not " + difficulty);
            const Data* scene = row.TryFind("SceneName");
            // A missing scene is told by CheckFiles. Without this question FindKitMistakes would
            // try to read it, and the same fault would be told again.
            if (!scene || !Files::Exists(folder + "/scenes/" + scene->AsText() + ".yaml")) return;
            // These already carry their file and line, so they are taken over as they are.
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
                    // Turns 'Text_ja' into 'Text_en' and back. Both directions are needed, as
                    // either of the two may be the one that is missing.
                    std::string other =
                        column.Name().substr(0, column.Name().size() - 2) + (isJapanese ? "en" : "ja");
                    const Data* text = row.TryFind(other);
                    if (!text || text->IsNone()) column.Fail("'" + other + "' is missing beside this");
                }
            });
        }
    }

    /// A tutorial has the same pages in both languages, and each its picture; tips have none. A page without
    /// a text, as those for gamepads may be, has none in either language.
    void CheckPages() {
        ForEachRow("MTutorial", [](const Data& row) {
            const Data* text = row.TryFind("Text_ja");
            if (!text) row.Fail("'Text_ja' is missing here");
            const std::vector<std::string> pages = Pages(*text);
            // Text_ja sets the measure: if it is 'a -- b', an Image_en with a single picture
            // fails. Columns that are missing or empty are not counted, as tips have no pictures.
            std::size_t count = pages.size();
            for (std::string_view name : {"Text_en", "Image_ja", "Image_en"}) {
                const Data* column = row.TryFind(name);
                if (!column || column->IsNone()) continue;
                if (std::size_t other = Pages(*column).size(); other != count)
                    column->Fail(std::string(name) + " has " + std::to_string(other) +
                                 " pages, and Text_ja " + std::to_string(count));
            }
            const Data* english = row.TryFind("Text_en");
            if (!english || english->IsNone()) return;
            const std::vector<std::string> englishPages = Pages(*english);
            // The same index fits both lists, because a Text_en with another number of pages has
            // already failed above.
            for (std::size_t i = 0; i < count; i++)
                if (pages[i].empty() != englishPages[i].empty())
                    (pages[i].empty() ? text : english)
                        ->Fail("page " + std::to_string(i + 1) + " has no text in this language");
        });
    }

    std::string BuildSheet() {
        DatabaseBuilder builder(std::make_shared<CompositeResolver>(std::vector<ResolverPointer>{
            Resolvers::TabuloResolver::Instance(), Resolvers::GeneratedResolver::Instance(),
            StandardResolver::Instance()}));
        ForEachRowType([&]<class Row>() {
            // Row types that no file or check has touched are left out.
            if (tables.contains(Row::tableName)) builder.Append(std::get<RowArray<Row>>(rows));
        });
        return builder.Build();
    }

    // Only declared, since nothing but its return type is used: it turns the list of row types
    // into a tuple with one array for each, from which std::get picks by type.
    template <class... Row>
    static std::tuple<RowArray<Row>...> ArraysFor(RowTypes<Row...>);

    std::string folder;
    // The keys are views, so the names used for them have to outlive the map.
    std::map<std::string_view, Data> tables;
    decltype(ArraysFor(AllRowTypes())) rows;
};

}  // namespace

Sheet MakeSheet(const std::string& contentFolder) { return SheetMaker(contentFolder).Make(); }

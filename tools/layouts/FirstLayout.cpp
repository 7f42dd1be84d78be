/*
 * Turns a layout plan written by hand in YAML, and the picture of the same name, into the JSON of
 * a saved layout. The master tables translate model names into ids and tell which cars exist. Each
 * structure model and each track is handled in its own Try, so the mistakes of a plan are gathered
 * in one run. Only a plan without mistakes gets its picture loaded and its bytes returned.
 */
#include "FirstLayout.h"

#include "engine/base/Data.h"
#include "engine/base/Saved.h"
#include "engine/graphics/Image.h"
#include "game/layout/LayoutContents.h"
#include "game/layout/LayoutModeSaveDataManager.h"

using namespace Engine;

namespace {

using SaveData = LayoutModeSaveDataManager::SaveData;
using Structures = LayoutModeSaveDataManager::Structures;

// Made for a single call of Make: ids, structures, trains and mistakes gather in the members and
// are not cleared.
class LayoutMaker : SheetMakerBase {
public:
    explicit LayoutMaker(const std::string& content) : content(content) {}

    Sheet Make(const std::string& base) {
        const std::string file = "layouts/" + base + ".yaml";
        // These reads stand outside Try, so a table that cannot be read ends the whole run with an
        // exception.
        const Data table = Read("master/MStructure.yaml"), plan = Read(file);
        cars = Read("master/MTrain.yaml");
        for (const Data& row : table.Items())
            if (const Data* model = row.TryFind("ModelName")) ids[model->AsText()] = std::stoi(row.Name());
        for (const Data& model : plan.Get("structures").Items()) Try([&] { Place(model); });
        for (const Data& track : plan.Get("trains").Items()) Try([&] { Couple(track); });
        const std::string picturePath = content + "/pictures/" + base + ".jpg";
        // Checked before the return below, so a missing picture is told together with the other
        // mistakes.
        if (!Files::Exists(picturePath))
            mistakes.push_back(file + ": its picture is missing, content/pictures/" + base + ".jpg");
        if (!mistakes.empty()) return {{}, mistakes};

        layout.SetStructures(structures);
        Image picture = Image::Load(picturePath);
        Image alpha(picture.Width(), picture.Height());
        // Bytes 3, 7, 11 and so on are the fourth of each pixel; at 255 they make the mask opaque
        // everywhere.
        for (std::size_t i = 3; i < alpha.Bytes().size(); i += 4) alpha.Bytes()[i] = 255;
        layout.SetThumbnail(picture, alpha);
        return {ToJson(layout), {}};
    }

private:
    Data Read(const std::string& file) const { return ReadYaml(Files::Read(content + "/" + file), file); }

    // The first wrong place ends this model, as Fail throws; the models after it are still
    // checked.
    void Place(const Data& model) {
        auto id = ids.find(model.Name());
        if (id == ids.end()) model.Fail("there is no structure '" + model.Name() + "'");
        for (const Data& place : model.Items()) {
            std::vector<float> numbers;
            for (const Data& number : place.Items()) numbers.push_back(float(number.AsNumber()));
            // A place of three numbers lies at height zero: [3, 4, 90] becomes 3, 0, 4, 90.
            if (numbers.size() == 3) numbers.insert(numbers.begin() + 1, 0);
            if (numbers.size() != 4) place.Fail("a place is [x, z, degrees] or [x, y, z, degrees]");
            structures.items.push_back({.id = id->second,
                                        .uniqueId = std::int64_t(structures.items.size()) + 1,
                                        .position = {numbers[0], numbers[1], numbers[2]},
                                        .rotation = numbers[3],
                                        .normal = Vector3::Up()});
        }
    }

    void Couple(const Data& track) {
        std::int64_t number = 0;
        if (!ParseNumber(track.Name(), number)) track.Fail("'" + track.Name() + "' is no track's number");
        SaveData::TrainInfo train{std::int32_t(number), {}};
        std::string series;
        for (const Data& car : track.Items()) {
            const std::string& key = car.AsText();
            const Data* row = cars.TryFind(key);
            // Key 0 is refused even if the table has such a row.
            if (!row || key == "0") car.Fail("there is no car " + key + " in MTrain");
            // The first car decides: it must be a head, and its series binds all cars after it.
            if (train.coachs.empty()) {
                if (TextOf(*row, "IsHead") != "1")
                    car.Fail("a train begins with a head car, and " + key + " is none");
                series = TextOf(*row, "TrainSeriesId");
            }
            if (TextOf(*row, "TrainSeriesId") != series)
                car.Fail("car " + key + " is of another series than the first");
            train.coachs.push_back(int(car.AsInteger()));
        }
        if (train.coachs.size() > LayoutContents::MaxCoachNum)
            track.Fail("a train has " + std::to_string(LayoutContents::MaxCoachNum) + " cars at most");
        layout.trains.push_back(std::move(train));
    }

    // A missing column reads as empty text, so a car without IsHead is no head.
    static std::string TextOf(const Data& row, std::string_view column) {
        const Data* found = row.TryFind(column);
        return found ? found->AsText() : "";
    }

    std::string content;
    std::map<std::string, int> ids;  // By model.
    Data cars;
    // Collected apart and handed to the layout only at the end of Make.
    Structures structures;
    SaveData layout;
};

}  // namespace

// The base name finds both sources: "a" stands for layouts/a.yaml and pictures/a.jpg in the
// content folder.
Sheet MakeFirstLayout(const std::string& contentFolder, const std::string& base) {
    return LayoutMaker(contentFolder).Make(base);
}

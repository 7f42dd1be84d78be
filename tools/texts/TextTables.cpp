#include "TextTables.h"

#include <map>
#include <set>

#include "Copyright.h"
#include "engine/base/Data.h"

using namespace Engine;

namespace {

/// Texts that entries refer to by number.
class Names {
public:
    int NumberOf(const std::string& name) {
        auto [place, isNew] = numbers.try_emplace(name, int(numbers.size()));
        if (isNew) list.Add(Data::Text(name, true));
        return place->second;
    }
    const Data& List() const { return list; }

private:
    std::map<std::string, int> numbers;
    Data list = Data::List();
};

/// What stands in braces: `0` or `0:D2`.
std::multiset<std::string> PlacesIn(const std::string& text) {
    std::multiset<std::string> places;
    for (std::size_t i = text.find('{'); i != std::string::npos; i = text.find('{', i + 1))
        places.insert(text.substr(i + 1, text.find('}', i) - i - 1));
    return places;
}

class SheetMaker : SheetMakerBase {
public:
    Sheet Make(const std::string& folder) {
        for (const std::string& file : Files::ListAll(folder)) {
            Try([&] {
                const Data table = ReadYaml(Files::Read(folder + "/" + file), "texts/" + file);
                for (const Data& id : table.Items()) Try([&] { Add(id); });
            });
        }
        if (!mistakes.empty()) return {{}, mistakes};
        Data sheet = Data::Map();
        sheet.Add("ids", ids.List());
        sheet.Add("languages", languages.List());
        sheet.Add("countries", countries.List());
        sheet.Add("values", values);
        return {WriteJson(sheet), {}};
    }

private:
    void Add(const Data& id) {
        if (auto [first, isNew] = places.try_emplace(id.Name(), id.Place()); !isNew)
            id.Fail("'" + id.Name() + "' stands in " + first->second + " already");
        if (const Data* package = id.TryFind("copyrightOf")) {
            std::string file = Files::Read("/usr/share/doc/" + package->AsText() + "/copyright");
            const std::string& name = id.Get("name").AsText();
            const Data* heading = id.TryFind("after");
            if (!heading) return Add(id.Name(), "en", CopyrightText(name, file));
            std::string text = CopyrightTextAfter(heading->AsText(), name, file);
            if (text.empty()) heading->Fail("the file of " + package->AsText() + " has no such heading");
            return Add(id.Name(), "en", text);
        }
        if (const Data* licence = id.TryFind("licence"))
            return Add(id.Name(), "en", Files::Read("/usr/share/common-licenses/" + licence->AsText()));
        std::multiset<std::string> arguments = PlacesIn(id.Get("ja").AsText());
        id.Get("en");
        for (const Data& text : id.Items()) {
            if (PlacesIn(text.AsText()) != arguments)
                text.Fail("this text has other places than the Japanese one");
            Add(id.Name(), text.Name(), text.AsText());
        }
    }
    /// The language may have a country: "en_AU".
    void Add(const std::string& id, const std::string& language, const std::string& text) {
        std::size_t end = std::min(language.find('_'), language.size());
        std::string country = end < language.size() ? language.substr(end + 1) : "";
        Data entry = Data::Map();
        entry.Add("i", Data::Text(std::to_string(ids.NumberOf(id))));
        entry.Add("l", Data::Text(std::to_string(languages.NumberOf(language.substr(0, end)))));
        entry.Add("c", Data::Text(std::to_string(countries.NumberOf(country))));
        entry.Add("v", Data::Text(text, true));
        values.Add(entry);
    }

    Names ids, languages, countries;
    Data values = Data::List();
    std::map<std::string, std::string> places;  // Of each id.
};

}  // namespace

Sheet MakeTextSheet(const std::string& contentFolder) { return SheetMaker().Make(contentFolder + "/texts"); }

// Makes the models that the game loads out of the recipes in a folder: models RECIPES MODELS
// Only makes again what has changed.
#include <tbb/parallel_for_each.h>

#include <atomic>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "Recipe.h"
#include "engine/base/Errors.h"

namespace {

using namespace ModelTool;
namespace files = std::filesystem;

std::string ReadStart(const files::path& path) {
    std::string start(200, ' ');
    std::ifstream file(path, std::ios::binary);
    file.read(start.data(), std::streamsize(start.size()));
    start.resize(std::size_t(file.gcount()));
    return start;
}

/// Another program may look at the folder at any time: it never sees half a file.
void WriteFile(const files::path& path, const std::string& content) {
    files::path unfinished = path;
    unfinished += ".part";
    std::ofstream file(unfinished, std::ios::binary);
    file.write(content.data(), std::streamsize(content.size()));
    file.close();
    if (!file) throw IoError(unfinished.string() + " cannot be written.");
    files::rename(unfinished, path);
}

/// False when it was already there.
bool Build(const Sources& sources, const std::string& file, const files::path& target) {
    std::string mark = sources.GetMark(file);
    if (HasMark(ReadStart(target), mark)) return false;
    Model model = MakeModel(sources, file);
    Bake(model);
    WriteFile(target, WriteGlb(model, mark));
    return true;
}

int Run(const std::string& from, const files::path& to) {
    Sources sources(from);
    std::map<files::path, std::string> models;
    for (const files::directory_entry& entry : files::directory_iterator(from)) {
        files::path name = entry.path().filename();
        bool isModel =
            name.extension() == ".yaml" || name.extension() == ".glb" || name.extension() == ".gltf";
        if (!isModel || name == "paints.yaml") continue;
        auto [known, isNew] = models.try_emplace(to / name.stem().concat(".glb"), name.string());
        if (!isNew) throw FormatError(known->second + " and " + name.string() + " are the same model.");
    }
    files::create_directories(to);
    // Models whose recipe is gone.
    for (const files::directory_entry& entry : files::directory_iterator(to))
        if (entry.path().extension() == ".glb" && !models.contains(entry.path()) &&
            HasMark(ReadStart(entry.path()), ""))
            files::remove(entry.path());

    std::atomic<int> built = 0;
    std::atomic<int> failed = 0;
    tbb::parallel_for_each(models, [&](const auto& model) {
        try {
            built += Build(sources, model.second, model.first);
        } catch (const std::exception& error) {
            failed++;
            // A recipe says its own name, which a template may have, too.
            bool isRecipe = dynamic_cast<const FormatError*>(&error);
            std::fprintf(stderr, "%s%s\n", isRecipe ? "models/" : "", error.what());
        }
    });
    if (built > 0) std::printf("%d of %zu models built\n", built.load(), models.size());
    return failed > 0 ? 1 : 0;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: models RECIPES MODELS\n", stderr);
        return 2;
    }
    try {
        return Run(arguments[1], arguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

#include <filesystem>
#include <fstream>

#include "Recipe.h"
#include "engine/base/Errors.h"

namespace ModelTool {
namespace {

/// Stands for the tool's own sources: another tool may make other models of the same recipes.
constexpr std::string_view sourceMark =
#include "SourceMark.txt"
    ;

std::string ReadFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::string content{std::istreambuf_iterator<char>(file), {}};
    if (!file) throw IoError(path.string() + " cannot be read.");
    return content;
}

/// Tells contents apart; the same on every machine.
class Digest {
public:
    void Add(std::string_view bytes) {
        for (char byte : bytes) value = (value ^ std::uint8_t(byte)) * 0x100000001b3;
    }
    std::string Text() const {
        std::string text;
        for (int shift = 60; shift >= 0; shift -= 4) text += "0123456789abcdef"[value >> shift & 15];
        return text;
    }

private:
    std::uint64_t value = 0xcbf29ce484222325;
};

}  // namespace

Sources::Sources(std::string folder) : folder(std::move(folder)) {
    std::string list = Open("paints.yaml");
    paints = Paints(ReadYaml(list, "paints.yaml"));
    Digest digest;
    digest.Add(sourceMark);
    digest.Add(list);
    commonMark = digest.Text();
}

std::string Sources::Open(const std::string& file) const {
    return ReadFile(std::filesystem::path(folder) / file);
}

std::string Sources::FindFile(const std::string& name) const {
    for (const char* ending : {".yaml", ".glb", ".gltf"})
        if (!name.empty() && std::filesystem::exists(std::filesystem::path(folder) / (name + ending)))
            return name + ending;
    return {};
}

void Sources::CollectFiles(const std::string& file, std::set<std::string>& files) const {
    if (!files.insert(file).second) return;
    if (file.ends_with(".yaml")) {
        // Models also stand among the parts of pieces.
        auto collect = [&](const auto& self, const Data& parts) -> void {
            for (const Data& line : parts.Items()) {
                if (const Data* model = line.TryFind("model"))
                    if (const Data* used = model->TryFind("use"))
                        if (std::string found = FindFile(used->AsText()); !found.empty())
                            CollectFiles(found, files);
                if (const Data* piece = line.TryFind("piece"))
                    if (const Data* own = piece->TryFind("of")) self(self, *own);
            }
        };
        collect(collect, ReadYaml(Open(file), file));
    } else if (file.ends_with(".gltf")) {
        Data json = ReadJson(Open(file), file);
        for (const char* kind : {"buffers", "images"}) {
            const Data* list = json.TryFind(kind);
            if (!list) continue;
            for (const Data& item : list->Items())
                if (const Data* name = item.TryFind("uri"); name && !name->AsText().starts_with("data:"))
                    files.insert((std::filesystem::path(file).parent_path() / name->AsText()).string());
        }
    }
}

std::string Sources::GetMark(const std::string& file) const {
    std::set<std::string> files;
    CollectFiles(file, files);
    Digest digest;
    digest.Add(commonMark);
    for (const std::string& used : files) {
        digest.Add(used);
        digest.Add(Open(used));
    }
    return digest.Text();
}

}  // namespace ModelTool

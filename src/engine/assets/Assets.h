#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Task.h"
#include "engine/base/Type.h"

namespace Engine {

/// A file of the content folders, as an AssetLoader gets it.
struct AssetFile {
    std::string name;
    std::string path;
    /// What follows "@" in the asset's name: one of several things in the file.
    std::string part;

    std::string ReadText() const;
    std::string NameWithPart() const { return part.empty() ? name : name + "@" + part; }
};

/// What an asset is made of, read from its file.
struct AssetContent {
    std::shared_ptr<void> value;
    /// The same, where it is Data: the assets that it names will be wanted, too.
    const Data* description = nullptr;
};

struct AssetExtras {
    /// Whether an asset is still needed, where it does not end with its last reference.
    Function<bool(Object&)> isInUse = {};
    /// What is shown in place of a damaged file; without it there is nothing to show.
    Function<Ref<Object>()> makeStandIn = {};
};

/// Says how assets of a class are made from files: one object of static life beside the class's description.
///     static const AssetLoader loader(TypeOf<Font>(), {"fonts/*.ttf"}, [](const AssetFile& file) { ... });
/// What takes long is done in two steps, so that scenes do not wait for it: the first reads and decodes the
/// file on any thread, the second makes the asset of the result.
///     static const AssetLoader loader(TypeOf<Model>(), {"models/*.glb"},
///                                     [](const AssetFile& file) { return ModelFile::Read(...); },
///                                     [](const AssetFile& file, ModelFile& model) { ... });
/// Files of one ending that lie in all folders are "*.txt". The functions throw an Error when the file is
/// damaged.
class AssetLoader {
public:
    AssetLoader(const TypeInfo& type, std::vector<std::string> places,
                Function<Ref<Object>(const AssetFile&)> load, AssetExtras extras = {});
    template <class Read, class Make>
        requires std::invocable<Read&, const AssetFile&>
    AssetLoader(const TypeInfo& type, std::vector<std::string> places, Read read, Make make,
                AssetExtras extras = {})
        : type(type), places(std::move(places)), extras(std::move(extras)) {
        using Value = std::invoke_result_t<Read&, const AssetFile&>;
        this->read = [read](const AssetFile& file) {
            auto value = std::make_shared<Value>(read(file));
            AssetContent content{value};
            if constexpr (std::same_as<Value, Data>) content.description = value.get();
            return content;
        };
        this->make = [make](const AssetFile& file, const AssetContent& content) -> Ref<Object> {
            return make(file, *static_cast<Value*>(content.value.get()));
        };
        Enlist();
    }

    static const std::vector<const AssetLoader*>& All();
    /// Its path is empty when there is none.
    AssetFile FindFile(std::string_view name) const;

    const TypeInfo& type;
    /// The first that has a file of the name serves.
    std::vector<std::string> places;
    /// None for what is made in one step.
    Function<AssetContent(const AssetFile&)> read;
    Function<Ref<Object>(const AssetFile&, const AssetContent&)> make;
    AssetExtras extras;

private:
    void Enlist();
};

/// How much of each frame goes into loads, from 2 to 12 ms. The numbers are those of the game's settings.
enum class LoadingPriority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 };

/// An asset on its way, shared by the store and the callers of Assets::Load. Dropping it releases the asset.
class AssetLoad {
public:
    const std::string& Name() const { return name; }
    bool IsDone() const { return isDone; }
    /// Null until it is done, and when the load has failed.
    const Ref<Object>& Result() const { return result; }
    /// Loads it inside this call.
    void FinishNow();
    /// Ends when the load is done or has failed; at once when that has happened already.
    Observable<> Completed() const { return completed; }

private:
    friend class Assets;
    AssetLoad(const TypeInfo& type, std::string_view name) : type(type), name(name) {}

    const TypeInfo& type;
    std::string name;
    bool isDone = false;
    Ref<Object> result;
    Subject<> completed;
};

/// All that the game shows and plays, by class and name. An asset's name is its path below the folder of its
/// kind, without the ending: `content/sounds/BGM/b_home.ogg` is "BGM/b_home", `content/scenes/Home.yaml` is
/// "Home". The same name gives the same object as long as it is in use. Main thread only.
class Assets {
public:
    /// Where content lies; an earlier folder hides files of the same name in later ones.
    static void SetFolders(std::vector<std::string> folders);
    /// The content that was built with the program, and lies beside it.
    static std::string FolderOfProgram();

    /// Null when there is no such asset. A damaged file is logged with its name and reason; it gives the
    /// stand-in of its class (pictures and models have one that is hard to overlook), or null.
    template <class T>
    static Ref<T> TryLoad(std::string_view name) {
        return Ref<T>(dynamic_cast<T*>(TryLoad(TypeOf<T>(), name).Get()));
    }
    static Ref<Object> TryLoad(const TypeInfo& type, std::string_view name);

    /// Loads at the beginning of one of the next frames, higher priorities first.
    static std::shared_ptr<AssetLoad> Load(const TypeInfo& type, std::string_view name, int priority = 0);
    static LoadingPriority GetLoadingPriority();
    static void SetLoadingPriority(LoadingPriority priority);

    /// Destroys templates that nothing refers to any more; they stay until then, ready for the next copy.
    /// What only they have used goes with them, but for other templates, which go with the next call. All
    /// other assets end by themselves.
    static void UnloadUnused();

    /// The file itself: FindFile("scenes/*.yaml", "Home"). Its path is empty when there is none.
    static AssetFile FindFile(std::string_view place, std::string_view name);

private:
    friend class FrameLoop;
    friend class ReadAhead;
    /// For scenes and assets together.
    static double SecondsPerFrame();
    /// Works on the waiting loads until this moment of the clock, at least on one.
    static void FinishLoads(double end);
    static void Shutdown();
    /// The asset of a file, which is made when it is not there yet: of its content, where that is read
    /// already.
    static Ref<Object> Obtain(const AssetLoader& loader, const AssetFile& file, AssetContent content = {});
    /// On any thread.
    static bool IsPresent(const AssetLoader& loader, const AssetFile& file);
};

}  // namespace Engine

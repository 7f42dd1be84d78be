#pragma once

#include "engine/base/Value.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

/// Builds what a scene file describes, one step after the other: first the hierarchy with all components,
/// then words and members, so that references find their objects. Only the one who builds knows the objects,
/// until he has the scene run. The data must outlive the builder.
class SceneFile::Builder final : public ReadContext {
public:
    Builder(const Data& file, Scene& scene);

    /// Makes an object or a component, or reads one. False when there is nothing left to do.
    bool Step();
    /// What stands at the top of the file.
    const std::vector<Ref<SceneObject>>& Built() const { return built; }

    Ref<Object> FindReference(const Data& data, const TypeInfo& wanted) override;

private:
    /// What a file says of one object, as far as it has been followed. Without an object it is the file
    /// itself.
    struct Part {
        Ref<SceneObject> object;
        const Data* value;
        const Data* each;  // What its children start from, or null.
        std::size_t next = 0;
    };
    struct Deferred {
        Ref<SceneObject> object;
        const Data* value;
        Function<SceneWord::Action> action;
    };

    void Follow(const Ref<SceneObject>& object, const Data& entry, const Data* common);
    void BuildObject(const Data& value, const Data* common, const Ref<Transform>& parent);
    void AddComponent(const Ref<SceneObject>& object, const Data& entry);
    void Defer(const Ref<SceneObject>& object, const Data& value, const std::string& word);

    Ref<Scene> scene;
    std::vector<Part> parts;  // The innermost one last.
    std::vector<Deferred> deferred;
    std::size_t nextDeferred = 0;
    std::vector<Ref<SceneObject>> built;
    Ref<SceneObject> from;  // Where references are looked up.
};

/// Where new objects go, until it ends.
struct SceneFile::Place {
    explicit Place(Scene& scene);
    Place(const Place&) = delete;
    ~Place();
    Scene* before;
};

}  // namespace Engine

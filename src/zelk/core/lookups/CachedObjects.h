#pragma once

#include <string>

#include "engine/assets/Assets.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Scene.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

// Engine objects by name or class. They are found at the first use, and again whenever they are gone; what is
// not there is looked for each time.
//
//     static CachedMaterial blur{"Zelk/Blur/Gaussian"};
//     commands.Blit(source, target, blur.Value());

class CachedShader {
public:
    explicit CachedShader(std::string_view shaderName) : shaderName(shaderName) {}
    Ref<Shader> Value() {
        if (!shader.Get()) Reset();
        return shader.Get();
    }
    /// Looks it up again.
    void Reset() { shader.Set(Shader::TryFind(shaderName)); }

private:
    std::string shaderName;
    Kept<Shader> shader;
};

/// A material of its own with that shader.
class CachedMaterial {
public:
    explicit CachedMaterial(std::string_view shaderName) : shader(shaderName) {}
    Ref<Material> Value() {
        if (!material.Get()) Reset();
        return material.Get();
    }
    /// Makes a new one, on which nothing is set yet.
    void Reset() { material.Set(New<Material>(shader.Value())); }

private:
    CachedShader shader;
    Kept<Material> material;
};

/// The asset of that class and name.
template <class T>
class CachedResource {
public:
    explicit CachedResource(std::string_view path) : path(path) {}
    Ref<T> Value() {
        return asset.Require([this] { return Assets::TryLoad<T>(path); });
    }

private:
    std::string path;
    Kept<T> asset;
};

/// The first active scene object of that name in the running scenes. "Tower/Bell" is a Bell right below a
/// Tower.
class CachedGameObjectFind {
public:
    explicit CachedGameObjectFind(std::string_view path) : path(path) {}
    const Ref<SceneObject>& Value();

private:
    std::string path;
    Ref<SceneObject> value;
};

/// The first active component of that class in the running scenes.
template <class T>
class CachedFindObjectOfType {
public:
    const Ref<T>& Value() {
        if (!value) value = Scenes::TryFindFirst<T>();
        return value;
    }

private:
    Ref<T> value;
};

/// The component of that class of the object that was asked about last.
template <class T>
class CachedGetComponent {
public:
    const Ref<T>& Get(const Ref<SceneObject>& object) {
        if (object != owner || !value) value = object->TryGetComponent<T>();
        owner = object;
        return value;
    }

private:
    Ref<SceneObject> owner;
    Ref<T> value;
};

/// What lies at that path below the transform that was asked about last.
class CachedTransformFind {
public:
    explicit CachedTransformFind(std::string_view path) : path(path) {}
    const Ref<Transform>& Get(const Ref<Transform>& transform) {
        if (transform != owner || !value) value = transform->TryFindChild(path);
        owner = transform;
        return value;
    }
    /// From now on by this path.
    const Ref<Transform>& Get(const Ref<Transform>& transform, std::string_view newPath) {
        if (newPath != path) value = nullptr;
        path = newPath;
        return Get(transform);
    }

private:
    std::string path;
    Ref<Transform> owner;
    Ref<Transform> value;
};

}  // namespace Zelk

// Materials as files: content/shaders/README.md tells how to write them.
#include "engine/assets/Description.h"
#include "engine/base/Errors.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"

namespace Engine {
namespace {

class PlainContext final : public ReadContext {};

// The kind that the shader declares decides how the value is read, not the way it is written in
// the file.
void ReadValue(Material& material, const ShaderProperty& property, const Data& value) {
    using enum ShaderProperty::Kind;
    PlainContext context;
    switch (property.kind) {
        case Texture:
        case Cubemap: {
            // Cubemaps are looked up as textures, too. The namespace is spelled out because the
            // enumerators brought in above include one called Texture; the same goes for Color
            // below.
            Ref<Engine::Texture> texture = Assets::TryLoad<Engine::Texture>(value.AsText());
            if (!texture) value.Fail("there is no texture '" + value.AsText() + "'");
            material.SetTexture(property.id, texture);
            break;
        }
        case Color: {
            Engine::Color color;
            ReadPlain(color, value);
            material.SetColor(property.id, color);
            break;
        }
        case Vector: {
            Vector4 vector;
            ReadPlain(vector, value);
            material.SetVector(property.id, vector);
            break;
        }
        case Number:
            material.SetFloat(property.id, float(value.AsNumber()));
            break;
        case Keyword:
            material.SetKeyword(property.id, value.AsBool());
            break;
    }
}

// Works in two steps: the first function parses the file into a description, the second builds the
// material from it.
const AssetLoader loader(
    TypeOf<Material>(), {"materials/*.yaml"}, [](const AssetFile& file) { return ReadDescription(file); },
    [](const AssetFile& file, const Data& data) -> Ref<Object> {
        // Looked up before the loop because the shader's properties tell how to read all other
        // entries. It may therefore stand anywhere in the file.
        const Data& name = data.Get("shader");
        Ref<Shader> shader = Shader::TryFind(name.AsText());
        // The lines below use the shader without another check, so they count on Fail not
        // returning.
        if (!shader) name.Fail("there is no shader '" + name.AsText() + "'");
        Ref<Material> material = New<Material>(shader);
        material->SetName(file.name);
        for (const Data& entry : data.Items()) {
            // These two words belong to the file format and are handled before the lookup, so a
            // shader property of the same name could not be set here.
            if (entry.Name() == "shader") continue;
            if (entry.Name() == "queue") {
                material->SetRenderQueue(int(entry.AsInteger()));
                continue;
            }
            // An unknown name is an error, so that a misspelt property does not go unnoticed.
            const ShaderProperty* property = shader->TryFindProperty(entry.Name());
            if (!property) entry.Fail("the shader has no property '" + entry.Name() + "'");
            ReadValue(*material, *property, entry);
        }
        return material;
    });

}  // namespace
}  // namespace Engine

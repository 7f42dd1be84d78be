#pragma once

#include <string>
#include <string_view>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/graphics/detail/GpuName.h"

namespace Engine {

template <class T>
class Type;

enum class FilterMode : unsigned char { Point, Bilinear, Trilinear };
enum class WrapMode : unsigned char { Repeat, Clamp, Mirror };

/// Anything that a shader can sample: Texture2D, Cubemap or RenderTexture. Texture coordinates begin at the
/// bottom left. Main thread only, like all that follows here.
class Texture : public Object {
public:
    static const Type<Texture> type;

    /// One pixel each; shared, so leave them as they are.
    static const Ref<Texture>& White();
    static const Ref<Texture>& Black();

    ~Texture() override;

    const std::string& Name() const { return name; }
    void SetName(std::string_view newName) { name = newName; }
    int Width() const { return width; }
    int Height() const { return height; }
    /// Levels, the full-size one included.
    int MipCount() const { return mipCount; }

    FilterMode Filter() const { return filter; }
    void SetFilter(FilterMode newFilter);
    WrapMode Wrap() const { return wrap; }
    void SetWrap(WrapMode newWrap);

protected:
    Texture(int width, int height, int mipCount);
    /// Gives the graphics memory back at once.
    void OnEnd() override;
    /// Another size: the picture on the graphics side is made anew.
    void Reshape(int newWidth, int newHeight, int newMipCount);

private:
    friend class Detail::GlDevice;
    /// Makes the graphics side, with its contents. Called when the texture is first needed there.
    virtual Detail::GpuName Create(Detail::GlDevice& device) = 0;

    std::string name;
    int width;
    int height;
    int mipCount;
    FilterMode filter = FilterMode::Bilinear;
    WrapMode wrap = WrapMode::Repeat;

protected:
    Detail::GpuName gpu;
};

/// Levels of a full chain, down to one pixel.
int FullMipCount(int width, int height);

}  // namespace Engine

#pragma once

namespace Engine {

class Canvas;
class CanvasGroup;
class CanvasScaler;
class Graphic;
class LayoutController;
class LayoutItem;
class Mask;
class MaterialModifier;
class MeshBuffer;
class MeshModifier;
class Picture;
class Plate;
class RawImage;
class RaycastFilter;
class RectMask;
class Sprite;
class Text;
class TouchArea;
class UiComponent;
class UiMesh;
struct UiVertex;

}  // namespace Engine

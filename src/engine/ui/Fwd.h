#pragma once

namespace Engine {

class Button;
class Canvas;
class CanvasGroup;
class CanvasScaler;
class EventSystem;
class Graphic;
class Joystick;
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
class ScrollView;
class Selectable;
class Slider;
class Sprite;
class SpriteRenderer;
class Text;
class TextField;
class TextMarks;
class Toggle;
class ToggleGroup;
class TouchArea;
class UiComponent;
struct UiVertex;

}  // namespace Engine

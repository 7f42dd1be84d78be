#pragma once

namespace Engine {

class Application;
class Device;
struct QuitRequest;

}  // namespace Engine

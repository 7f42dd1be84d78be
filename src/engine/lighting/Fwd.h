/*
 * Names the lighting types for headers that need no definitions.
 */
#pragma once

namespace Engine {

class Environment;
class Lamp;
struct EnvironmentSettings;

}  // namespace Engine

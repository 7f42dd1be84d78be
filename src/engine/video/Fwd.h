/*
 * Lets headers name the video types without including their full definitions.
 */
#pragma once

namespace Engine {

class VideoSource;
class VideoWriter;
struct VideoOptions;

}  // namespace Engine

#pragma once

namespace Engine::Detail {

/// The driver keeps compiled shaders in a file that it has mapped into memory, with holes for those to come.
/// Where the disk is full, the system ends a program that writes into a hole. This gives such files all their
/// room, or has the driver write into memory of our own, which is forgotten at the end.
void FillMappedFiles();

}  // namespace Engine::Detail

/*
 * Declares the save data classes by name, so that headers can refer to them without including
 * their definitions.
 */
#pragma once

#include "core/Fwd.h"

namespace Zelk {

class ByteRange;
class ByteStream;
class FileBoxKey;
class IFileBox;
class IFileBoxCreator;
class ISaveRawData;
class IThreadingFileboxAccesser;
class SaveDataManager;
class SaveRawData;

}  // namespace Zelk

#pragma once

#include "zelk/core/Fwd.h"

namespace Zelk {

class ByteRange;
class ByteStream;
class FileBoxKey;
class IFileBox;
class IFileBoxCreator;
class IParameterDictionary;
class ISaveRawData;
class IThreadingFileboxAccesser;
class ParameterDictionary;
class SaveDataManager;
class SaveRawData;

}  // namespace Zelk

#pragma once

// Kinds of rows.
struct MLayoutBase;
struct MPlamoMode;
struct MPlamoModeScene;
struct MStructure;
struct MStructureCategory;
struct MTrain;
struct MTrainCompany;
struct MTrainSeries;
struct MTutorial;

class MiniVersion;

namespace Zelk {
class TabuloManager;
struct TabuloDummyTable;
}  // namespace Zelk

namespace MasterData {

class DatabaseBuilder;
class ImmutableBuilder;
class MemoryDatabase;
class MessagePackReader;
class MessagePackWriter;
class RowText;

namespace Tables {
class MLayoutBaseTable;
class MPlamoModeTable;
class MPlamoModeSceneTable;
class MStructureTable;
class MStructureCategoryTable;
class MTrainTable;
class MTrainCompanyTable;
class MTrainSeriesTable;
class MTutorialTable;
class TabuloDummyTableTable;
}  // namespace Tables

}  // namespace MasterData

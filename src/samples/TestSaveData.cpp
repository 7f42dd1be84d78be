/*
 * Registers the record's one saved field and raises it by one in StartData.
 */
#include "samples/TestSaveData.h"

namespace TestNs {

const Engine::Type<TestSaveData> TestSaveData::type{
    "TestNs::TestSaveData", Zelk::SavedRecord::type, {{"value", &TestSaveData::value}}};

void TestSaveData::StartData() { SetValue(value, value + 1); }

}  // namespace TestNs

#include "samples/PlotTestCamera.h"

namespace {

/// A sample: how long a shader of one's own takes, in one of its variants, which have the keywords TEST1 and
/// TEST2.
class ShaderTest final : public PlotTestCamera {
public:
    static const Engine::Type<ShaderTest> type;
    enum class TestKind { NONE, TEST1, TEST2 };
    ShaderTest() : PlotTestCamera(names) {}

private:
    static constexpr const char* names[] = {"NONE", "TEST1", "TEST2"};

    Engine::Task<> ChangeKinds() override {
        PlotTestCamera::testKind = std::size_t(testKind);
        Prepare();
        co_return;
    }

    TestKind testKind = TestKind::NONE;  // Saved.
};

}  // namespace

template <>
inline const Engine::EnumerationNames<ShaderTest::TestKind> Engine::enumerationNames<ShaderTest::TestKind>{
    {{"NONE", ShaderTest::TestKind::NONE},
     {"TEST1", ShaderTest::TestKind::TEST1},
     {"TEST2", ShaderTest::TestKind::TEST2}}};

const Engine::Type<ShaderTest> ShaderTest::type{
    "ShaderTest", PlotTestCamera::type, {{"testKind", &ShaderTest::testKind}}};

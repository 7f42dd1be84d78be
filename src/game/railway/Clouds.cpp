/*
 * Draws wind, amount, kind and a random number from a seeded source, and in Process adds the wind
 * up to a drift that goes to the shaders with the rest. The drift is not among the saved members
 * and starts from zero at Initialize.
 */
#include "game/railway/Clouds.h"

#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/rendering/skies/Clouds.h"

using namespace Engine;
using Zelk::RandExt::NextFloat;
using Zelk::RandExt::Range;

const Type<Clouds> Clouds::type{"Clouds",
                                SeededSky::type,
                                {{"windx", &Clouds::windx},
                                 {"windz", &Clouds::windz},
                                 {"cloudKind", &Clouds::cloudKind},
                                 {"amount", &Clouds::amount, Zelk::Limits{0, 1}},
                                 {"random", &Clouds::random, Zelk::Limits{0, 1}}}};

void Clouds::Initialize() {
    windxSum = windzSum = 0;
    SeededSky::Initialize();
}

void Clouds::DrawByLot(Zelk::Xor128& source) {
    constexpr float strongest = 0.125f;
    // Each value takes the next number of the source, so another order of these lines would give
    // another sky for the same seed.
    windx = Range(source, -strongest, strongest);
    windz = Range(source, -strongest, strongest);
    amount = NextFloat(source);
    random = NextFloat(source);
    cloudKind = Zelk::RandExt::NextInt(source) % 8 == 1 ? CloudKind::Circle : CloudKind::Normal;
}

void Clouds::Process(float deltaTime) {
    static const Zelk::CachedShaderKeyword circles{"ZELK_SKY2D_CIRCLE_CLOUD"};
    constexpr float farthest = 10;
    // The drift stops at 10 along each axis: with the strongest wind of 0.125 that takes 80
    // seconds.
    windxSum = std::clamp(windxSum + windx * deltaTime, -farthest, farthest);
    windzSum = std::clamp(windzSum + windz * deltaTime, -farthest, farthest);
    bool isCircle = cloudKind == CloudKind::Circle;
    using Kind = Zelk::Clouds::Kind;
    Zelk::Clouds::Publish(isCircle ? Kind::Circle : Kind::Radiatus, {windxSum, windzSum, amount, random});
    // Set for both kinds, so that the keyword goes off again.
    circles.Set(isCircle);
}

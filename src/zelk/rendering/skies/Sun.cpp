/*
 * Moves the flat sky's sun by the time of the frame first and tells the shaders after that, so
 * that they get the new place. Apply can be called alone for a sun that was set by hand.
 */
#include "zelk/rendering/skies/Sun.h"

#include "zelk/debug/MemberMarks.h"

namespace Zelk {

const Type<Sun> Sun::type{"Zelk::Sun",
                          FlatSky::type,
                          {{"position", &Sun::sunPosition},
                           {"velocity", &Sun::sunVelocity},
                           {"randomValue", &Sun::skyRandom, Limits{0, 1}}}};

Sun::Sun() : FlatSky("Zelk/SunRandomSeed") {}

void Sun::Process(float deltaTime) {
    FlatSky::Process(deltaTime);
    Apply();
}

void Sun::Apply() {
    // The keys are the sun's height times `sunsetHeightFactor`. At height 1.5 and factor 0.5 the
    // key is 0.75, a quarter of the way from 0.5 to 1.5, so green is 0.225.
    static const LinearInterpColor colors = MakeColors({{-0.32f, {0, 0, 0.3f}},
                                                        {-0.26f, {0, 0.1f, 0.5f}},
                                                        {-0.22f, {0.4f, 0.1f, 0.1f}},
                                                        {-0.18f, {0.4f, 0.1f, 0}},
                                                        {0, {0.5f, 0.1f, 0}},
                                                        {0.5f, {1, 0.1f, 0}},
                                                        {1.5f, {1, 0.6f, 0}},
                                                        {2, {1, 1, 1}}});
    PublishSun(colors);
}

}  // namespace Zelk

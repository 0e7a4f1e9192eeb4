#include "tests/disc/fighters/portrait.h"

#include "tests/disc/fighters/outfit.h"

namespace {

constexpr i32 kSize = 64;
constexpr float kMiddle = 32;
constexpr Colour kInk = {40, 32, 48};

Colour darker(Colour colour)
{
    return mix(colour, kInk, 0.25f);
}

void paintHairBehind(Canvas *picture, const Fighter &f)
{
    const auto tuft = [&](float x, float y, float radius) { picture->disc(x, y, radius, f.hairColour); };
    switch (f.hair) {
    case Hair::kNone:
        break;
    case Hair::kShort:
    case Hair::kParted:
        tuft(kMiddle, 29, 20);
        break;
    case Hair::kSpiky:
        for (const auto &[x, y] : {std::pair{14.0f, 22.0f}, {20, 12}, {32, 8}, {44, 12}, {50, 22}})
            tuft(x, y, 8);
        tuft(kMiddle, 28, 20);
        break;
    case Hair::kLong:
        tuft(kMiddle, 28, 21);
        picture->fill(11, 28, 53, 60, f.hairColour);
        break;
    case Hair::kBun:
        tuft(kMiddle, 8, 8);
        tuft(kMiddle, 29, 20);
        break;
    case Hair::kTuft:
        tuft(kMiddle, 10, 9);
        tuft(kMiddle, 17, 9);
        break;
    }
}

void paintFringe(Canvas *picture, const Fighter &f)
{
    if (f.hair == Hair::kNone || f.hair == Hair::kTuft)
        return;
    const i32 parting = f.hair == Hair::kParted ? 24 : 32;
    picture->fill(16, 16, 48, 20, f.hairColour);
    picture->fill(16, 20, parting - 4, 23, f.hairColour).fill(parting + 4, 20, 48, 23, f.hairColour);
}

void paintHat(Canvas *picture, const Fighter &f)
{
    const Colour cloth = f.hatColour, shade = darker(cloth);
    switch (f.hat) {
    case Hat::kNone:
        break;
    case Hat::kSailor:
        picture->box(16, 4, 48, 18, 5, cloth, cloth).fill(13, 13, 51, 18, shade);
        break;
    case Hat::kCook:
        picture->disc(21, 8, 8, cloth).disc(43, 8, 8, cloth).disc(kMiddle, 6, 9, cloth);
        picture->fill(17, 9, 47, 18, cloth).fill(17, 16, 47, 18, shade);
        break;
    case Hat::kRain:
        picture->disc(kMiddle, 16, 16, cloth).fill(7, 16, 57, 20, shade);
        break;
    case Hat::kTop:
        picture->fill(19, 0, 45, 17, cloth).fill(19, 11, 45, 14, f.trimColour).fill(11, 16, 53, 19, cloth);
        break;
    case Hat::kCap:
        picture->box(14, 5, 50, 18, 7, cloth, cloth).fill(14, 15, 50, 19, shade);
        break;
    case Hat::kBand:
        picture->fill(14, 17, 50, 22, cloth);
        break;
    }
}

} // namespace

Canvas paintPortrait(const Fighter &fighter)
{
    constexpr u32 kLeft = 16, kTop = 20, kFaceSize = 32, kFaceHeight = 34; // the front of the head's picture
    Canvas picture(kSize, kSize);
    picture.shade(0, 0, kSize, kSize, mix(fighter.topColour, {255, 255, 255}, 0.55f), fighter.topColour);
    paintHairBehind(&picture, fighter);
    picture.box(12, 54, 52, 72, 9, fighter.topColour, darker(fighter.topColour));
    picture.fill(26, 48, 38, 57, darker(fighter.skin));
    picture.box(15, 14, 49, 53, 13, fighter.skin, fighter.skin);
    const Canvas face = paintFigure(fighter)[1];
    picture.draw(kLeft, kTop, face.stretched(kLeft, 24, kFaceSize, kFaceHeight, kFaceSize, kFaceHeight - 4));
    paintFringe(&picture, fighter);
    paintHat(&picture, fighter);
    return picture;
}

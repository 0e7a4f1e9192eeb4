/*
 * Paints a fighter's head, alone or above the chest, from plain shapes in the fighter's own
 * colours. The painters give places in units of a picture 64 wide, and the easel turns these into
 * pixels, so one set of numbers serves both sizes. Later shapes cover earlier ones, so the order
 * of calls is the layering: background or chest, hair behind, shoulders and neck, skull, face,
 * fringe, hat.
 */
#include "tests/disc/fighters/portrait.h"

#include "tests/disc/fighters/outfit.h"

namespace {

constexpr i32 kSize = 64;
constexpr float kMiddle = 32;
constexpr Colour kInk = {40, 32, 48};

// Draws in the units of a small portrait.
class Easel {
public:
    // The top is in pixels and isn't scaled. The canvas is borrowed and must outlive the easel.
    Easel(Canvas *canvas, i32 scale, i32 top = 0) : canvas_(canvas), scale_(scale), top_(top) {}

    Easel &disc(float x, float y, float radius, Colour colour)
    {
        const float scale = static_cast<float>(scale_);
        canvas_->disc(x * scale, y * scale + static_cast<float>(top_), radius * scale, colour);
        return *this;
    }
    Easel &fill(i32 left, i32 top, i32 right, i32 bottom, Colour colour)
    {
        canvas_->fill(x(left), y(top), x(right), y(bottom), colour);
        return *this;
    }
    Easel &box(i32 left, i32 top, i32 right, i32 bottom, i32 radius, Colour from, Colour to)
    {
        canvas_->box(x(left), y(top), x(right), y(bottom), static_cast<float>(radius * scale_), from, to);
        return *this;
    }
    Easel &draw(i32 left, i32 top, const Canvas &picture, u32 width, u32 height)
    {
        canvas_->draw(x(left), y(top),
                      picture.resized(width * static_cast<u32>(scale_), height * static_cast<u32>(scale_)));
        return *this;
    }

private:
    i32 x(i32 units) const { return units * scale_; }
    i32 y(i32 units) const { return units * scale_ + top_; }

    Canvas *canvas_;
    i32 scale_, top_;
};

Colour darker(Colour colour)
{
    return mix(colour, kInk, 0.25f);
}

// Runs before the skull, which covers the middle and leaves a border of hair. Short hair spans 12
// to 52 across and starts at row 9, while the skull spans 15 to 49 and starts at row 14.
void paintHairBehind(Easel *picture, const Fighter &f)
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
        // Falls down both sides of the face to row 60; the shoulders, painted next, cover most of
        // what lies below row 54.
        picture->fill(11, 28, 53, 60, f.hairColour);
        break;
    case Hair::kBun:
        tuft(kMiddle, 8, 8);
        tuft(kMiddle, 29, 20);
        break;
    case Hair::kTuft:
        // The skull starts at row 14, so just the upper part of these two discs shows.
        tuft(kMiddle, 10, 9);
        tuft(kMiddle, 17, 9);
        break;
    }
}

void paintFringe(Easel *picture, const Fighter &f)
{
    if (f.hair == Hair::kNone || f.hair == Hair::kTuft)
        return;
    // The lower strip leaves a gap of eight units around the parting: 28 to 36 usually, 20 to 28
    // for parted hair.
    const i32 parting = f.hair == Hair::kParted ? 24 : 32;
    picture->fill(16, 16, 48, 20, f.hairColour);
    picture->fill(16, 20, parting - 4, 23, f.hairColour).fill(parting + 4, 20, 48, 23, f.hairColour);
}

void paintHat(Easel *picture, const Fighter &f)
{
    const Colour cloth = f.hatColour, shade = darker(cloth);
    switch (f.hat) {
    case Hat::kNone:
        break;
    case Hat::kSailor:
        picture->box(16, 4, 48, 18, 5, cloth, cloth).fill(13, 13, 51, 18, shade);
        break;
    case Hat::kCook:
        // The middle disc starts three units above row 0. The bust has six free units there, but
        // the small portrait cuts the disc off.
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

void paintHead(Easel *picture, const Fighter &fighter)
{
    constexpr u32 kLeft = 16, kTop = 20, kFaceSize = 32, kFaceHeight = 34; // the front of the head's picture
    paintHairBehind(picture, fighter);
    // The shoulders reach row 72, past the lower edge of the small portrait, so their lower
    // corners don't show there.
    picture->box(12, 54, 52, 72, 9, fighter.topColour, darker(fighter.topColour));
    picture->fill(26, 48, 38, 57, darker(fighter.skin));
    // The upper box has wide corners for the skull, the lower one narrow corners for the jaw. Both
    // come after the neck, so that it starts below the chin.
    picture->box(15, 14, 49, 46, 13, fighter.skin, fighter.skin).box(15, 26, 49, 53, 6, fighter.skin, fighter.skin);
    const Canvas face = paintFigure(fighter)[1];
    // The face takes 16 to 48 across and rows 20 to 50, which keeps it inside the skin.
    picture->draw(kLeft, kTop, face.stretched(kLeft, 24, kFaceSize, kFaceHeight, kFaceSize, kFaceHeight), kFaceSize,
                  kFaceHeight - 4);
    paintFringe(picture, fighter);
    paintHat(picture, fighter);
}

void paintChest(Easel *picture, const Fighter &f)
{
    const Colour cloth = f.topColour;
    const Colour sleeve = f.sleeves > 0 ? darker(cloth) : f.skin;
    // Arms come before the body, which spans 9 to 55 and leaves seven units of each arm in view.
    picture->box(2, 56, 16, 116, 6, sleeve, sleeve).box(48, 56, 62, 116, 6, sleeve, sleeve);
    picture->box(9, 53, 55, 120, 8, cloth, darker(cloth));
    switch (f.top) {
    case Top::kStriped:
        for (i32 y = 60; y < 116; y += 10)
            picture->fill(9, y, 55, y + 4, f.trimColour);
        break;
    case Top::kApron:
        picture->box(17, 66, 47, 120, 3, f.trimColour, f.trimColour);
        break;
    case Top::kCoat:
    case Top::kJacket:
    case Top::kVest:
        picture->fill(31, 56, 33, 120, f.trimColour);
        // Four buttons, at rows 64, 76, 88 and 100, beside the seam.
        for (i32 y = 64; y < 112; y += 12)
            picture->disc(37, static_cast<float>(y), 2, f.trimColour);
        break;
    default:
        picture->fill(9, 104, 55, 109, f.trimColour);
    }
    if (f.hasScarf)
        picture->box(18, 50, 46, 60, 4, f.trimColour, darker(f.trimColour));
}

} // namespace

Canvas paintPortrait(const Fighter &fighter)
{
    Canvas picture(kSize, kSize);
    picture.shade(0, 0, kSize, kSize, mix(fighter.topColour, {255, 255, 255}, 0.55f), fighter.topColour);
    Easel easel(&picture, 1);
    paintHead(&easel, fighter);
    return picture;
}

Canvas paintBust(const Fighter &fighter)
{
    constexpr i32 kScale = 4, kHeight = 512;
    Canvas picture(kSize * kScale, kHeight);
    // The chest ends at unit 120, which is pixel row 120 * 4 + 24 = 504 of 512.
    Easel easel(&picture, kScale, 24);
    // The chest must come first, or it would cover the neck and long hair.
    paintChest(&easel, fighter);
    paintHead(&easel, fighter);
    return picture;
}

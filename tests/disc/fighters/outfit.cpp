/*
 * Paints a fighter's five pictures, and apart from them a face with closed eyes, out of the
 * colours and choices in his Fighter. It is all rectangles on canvases 64 pixels square: the
 * ground goes on first and details over it, so the order of the fills decides what is seen. The
 * two public functions scale the results to the fighter's pictureSize only at the end, and
 * coordinates here don't depend on it. Open and closed eyes go through the same face painter, so
 * the two faces differ in nothing else.
 */
#include "tests/disc/fighters/outfit.h"

#include <algorithm>

namespace {

constexpr i32 kSize = 64, kMiddle = 32;
constexpr Colour kBlack = {28, 24, 32}, kWhite = {250, 250, 246}, kBrown = {112, 72, 44}, kGold = {240, 200, 80};

Colour darker(Colour colour)
{
    return mix(colour, {60, 30, 70}, 0.28f);
}

Colour lighter(Colour colour)
{
    return mix(colour, kWhite, 0.4f);
}

void paintTop(Canvas *picture, const Fighter &f)
{
    constexpr i32 kBelt = 44;
    const Colour cloth = f.topColour, trim = f.trimColour;
    picture->fill(0, 0, kSize, kSize, cloth);
    // The neck is free, in front down to the collarbones.
    const auto cutNeck = [&](i32 depth, i32 width) {
        picture->fill(0, 0, kSize, 4, f.skin);
        for (i32 y = 4; y < depth; y++) {
            // A wedge that narrows downwards. With depth 9 and width 8 the half is 8 * 5 / 9 = 4
            // in row 4, columns 28 to 35, and 0 in row 8, where nothing is left to fill.
            const i32 half = width * (depth - y) / depth;
            picture->fill(kMiddle - half, y, kMiddle + half, y + 1, f.skin);
        }
    };
    switch (f.top) {
    case Top::kPlain:
        cutNeck(9, 8);
        break;
    case Top::kStriped:
        for (i32 y = 8; y < kBelt; y += 8)
            picture->fill(0, y, kSize, y + 4, trim);
        // Comes after the stripes: the first one starts in row 8, which the tip of the neck still
        // reaches.
        cutNeck(9, 9);
        break;
    case Top::kSleeveless:
        cutNeck(15, 13);
        picture->fill(0, 34, kSize, 36, darker(cloth));
        break;
    case Top::kVest:
        picture->fill(20, 0, 44, kBelt, f.skin);
        picture->fill(18, 0, 20, kBelt, trim).fill(44, 0, 46, kBelt, trim);
        picture->fill(27, 18, 37, 19, darker(f.skin)).fill(31, 22, 33, 40, darker(f.skin));
        // The trim at the edges began in row 0, so the neck has to be laid over it again.
        picture->fill(0, 0, kSize, 4, f.skin);
        break;
    case Top::kApron:
        cutNeck(8, 8);
        picture->fill(22, 14, 42, kSize, trim).fill(23, 4, 25, 14, trim).fill(39, 4, 41, 14, trim);
        picture->fill(27, 28, 37, 36, darker(trim));
        break;
    case Top::kCoat:
        cutNeck(10, 6);
        picture->fill(31, 10, 33, kSize, darker(cloth));
        for (i32 y = 15; y < kBelt; y += 8)
            picture->fill(26, y, 29, y + 3, trim).fill(35, y, 38, y + 3, trim);
        break;
    case Top::kJacket:
        picture->fill(25, 0, 39, kBelt, trim);
        picture->fill(23, 4, 25, kBelt, darker(cloth)).fill(39, 4, 41, kBelt, darker(cloth));
        picture->fill(0, 0, kSize, 4, f.skin).fill(29, 4, 35, 7, f.skin);
        break;
    }
    // The belt lies over the tops painted so far, also over the coat's seam, which runs on to the
    // bottom. An apron hangs down in front of it, so there is none.
    if (f.top != Top::kApron)
        picture->fill(0, kBelt, kSize, kBelt + 5, kBrown).fill(29, kBelt, 35, kBelt + 5, kGold);
}

void paintArms(Canvas *picture, const Fighter &f)
{
    constexpr i32 kHand = 52;
    // The sleeves are a share of the way to the hand: 0.5 gives 26 rows of cloth.
    const i32 cuff = static_cast<i32>(f.sleeves * kHand);
    picture->fill(0, 0, kSize, kSize, f.skin);
    // Bare arms get a band at the wrist, whatever the length of the sleeves says.
    if (f.top == Top::kVest || f.top == Top::kSleeveless)
        return void(picture->fill(0, kHand - 8, kSize, kHand - 1, f.trimColour));
    picture->fill(0, 0, kSize, cuff, f.topColour);
    if (f.top == Top::kStriped) {
        for (i32 y = 8; y < cuff; y += 8)
            picture->fill(0, y, kSize, y + 4, f.trimColour);
    }
    picture->fill(0, cuff - 2, kSize, cuff, f.trimColour);
}

void paintLegs(Canvas *picture, const Fighter &f)
{
    constexpr i32 kBoots = 44, kSoles = 60;
    picture->fill(0, 0, kSize, kBoots, f.trouserColour);
    picture->fill(0, kBoots, kSize, kSize, f.bootColour);
    picture->fill(0, kBoots, kSize, kBoots + 3, lighter(f.bootColour));
    picture->fill(0, kSoles, kSize, kSize, kBlack);
}

// Side by side: hair, hat, scarf.
void paintHair(Canvas *picture, const Fighter &f)
{
    constexpr i32 kHat = 32, kScarf = 48, kSeam = 50;
    picture->fill(0, 0, kHat, kSize, f.hairColour);
    // The last strand starts at 31 and is two wide, so it runs into the hat's column 32. The hat
    // is painted afterwards and covers that.
    for (i32 x = 3; x < kHat; x += 7)
        picture->fill(x, 12, x + 2, kSize, darker(f.hairColour));
    picture->fill(kHat, 0, kScarf, kSize, f.hatColour).fill(kHat, kSeam, kScarf, kSeam + 5, darker(f.hatColour));
    picture->fill(kScarf, 0, kSize, kSize, f.trimColour).fill(kScarf, kSeam, kSize, kSeam + 5, darker(f.trimColour));
}

// Both halves of the face alike. `outer` counts from its middle.
void paintPair(Canvas *picture, i32 inner, i32 top, i32 outer, i32 bottom, Colour colour)
{
    // From 3 to 10 this fills columns 35 to 41, and the line below 22 to 28. An inner edge of 0
    // joins both halves.
    picture->fill(kMiddle + inner, top, kMiddle + outer, bottom, colour);
    picture->fill(kMiddle - outer, top, kMiddle - inner, bottom, colour);
}

void paintEyes(Canvas *picture, const Fighter &f, bool areClosed)
{
    constexpr i32 kEyes = 30;
    const Colour iris = mix(f.hairColour, {40, 90, 140}, 0.5f);
    if (areClosed) {
        paintPair(picture, 3, kEyes + 3, 10, kEyes + 5, kBlack);
    } else {
        paintPair(picture, 3, kEyes, 10, kEyes + 6, kWhite);
        paintPair(picture, 4, kEyes + 1, 8, kEyes + 6, iris);
        paintPair(picture, 5, kEyes + 2, 7, kEyes + 5, kBlack);
        // The lid goes last, since it takes the top row of the white.
        paintPair(picture, 3, kEyes - 1, 11, kEyes + 1, kBlack);
    }
    // Only the inner ends of the brows sink, by two rows, and that makes him frown.
    const i32 angry = f.face == Face::kStern ? 2 : 0;
    const Colour brow = f.hair == Hair::kNone ? kBrown : darker(f.hairColour);
    paintPair(picture, 2, kEyes - 5 + angry, 6, kEyes - 3 + angry, brow);
    paintPair(picture, 6, kEyes - 6, 11, kEyes - 4, brow);
}

void paintMouth(Canvas *picture, const Fighter &f)
{
    constexpr i32 kMouth = 48;
    constexpr Colour kLips = {150, 62, 58};
    if (f.face == Face::kBearded) {
        // The beard ends at row 58, where the bare patch begins that paintFace lays on last. The
        // mouth is painted after it, or it would be hidden.
        paintPair(picture, 0, kMouth - 4, 18, 58, f.hairColour);
        paintPair(picture, 14, 34, 18, kMouth, f.hairColour);
    }
    if (f.face == Face::kBearded || f.face == Face::kMoustache)
        paintPair(picture, 0, kMouth - 4, 8, kMouth - 1, darker(f.hairColour));
    if (f.face == Face::kMerry) {
        paintPair(picture, 0, kMouth, 6, kMouth + 3, kWhite);
        paintPair(picture, 0, kMouth + 3, 5, kMouth + 4, kLips);
        paintPair(picture, 6, kMouth - 1, 7, kMouth + 1, kLips);
    } else {
        paintPair(picture, 0, kMouth, 5, kMouth + 2, kLips);
    }
}

Canvas paintFace(const Fighter &f, bool areClosed)
{
    Canvas picture(kSize, kSize, f.skin);
    paintEyes(&picture, f, areClosed);
    paintMouth(&picture, f);
    if (f.face == Face::kGlasses) {
        paintPair(&picture, 2, 28, 12, 30, kBlack);
        paintPair(&picture, 2, 37, 12, 39, kBlack);
        paintPair(&picture, 2, 28, 3, 39, kBlack);
        paintPair(&picture, 11, 28, 13, 39, kBlack);
        paintPair(&picture, 0, 31, 3, 33, kBlack);
    }
    picture.fill(24, 58, 40, kSize, f.skin); // the neck's, the nose's and the ears'
    return picture;
}

} // namespace

std::vector<Canvas> paintFigure(const Fighter &fighter)
{
    const Canvas blank(kSize, kSize);
    std::vector<Canvas> pictures(5, blank);
    paintTop(&pictures[0], fighter);
    pictures[1] = paintFace(fighter, false);
    paintArms(&pictures[2], fighter);
    paintLegs(&pictures[3], fighter);
    paintHair(&pictures[4], fighter);
    // Each canvas is replaced by its scaled copy, so all painting has to be done by now.
    for (Canvas &picture : pictures)
        picture = picture.resized(fighter.pictureSize, fighter.pictureSize);
    return pictures;
}

Canvas paintClosedEyes(const Fighter &fighter)
{
    return paintFace(fighter, true).resized(fighter.pictureSize, fighter.pictureSize);
}

/*
 * Draws the guides' faces from discs, draws patches that change just the eyes or the mouth, and
 * builds the clip that lays them over the face. The art counts 3.5 to a picture's dot across and 3
 * down, while the clip counts the dots themselves, so moving a feature means changing both.
 */
#include "tests/disc/guides.h"

#include "tests/disc/menu_art.h"

namespace {

constexpr Colour kSkin[kGuideFaces] = {{244, 140, 110}, {112, 178, 236}, {140, 206, 130}, {186, 150, 226}};
constexpr Colour kDark = {40, 40, 64}, kWhite = {255, 255, 255}, kLips = {160, 50, 60};

} // namespace

Canvas drawGuideFace(i32 guide)
{
    Canvas art = menuArt(kFaceWidth, kFaceHeight);
    const float middle = 140;
    art.disc(middle - 78, 78, 42, kSkin[guide]).disc(middle + 78, 78, 42, kSkin[guide]);
    art.disc(middle, 170, 128, kSkin[guide]);
    for (const float side : {-1.0f, 1.0f}) {
        art.disc(middle + side * 46, 146, 24, kWhite).disc(middle + side * 46, 148, 14, kDark);
        art.disc(middle + side * 84, 200, 16, {255, 120, 120, 90});
    }
    art.disc(middle, 226, 20, kLips);
    return finishArt(art);
}

Canvas drawGuideEyes(i32 guide, bool closed)
{
    Canvas art = menuArt(kPatchWidth, kPatchHeight);
    for (const float x : {66.0f, 158.0f}) {
        // Skin hides the face's open eye, which has radius 24 and its middle at 94: here 66 + 8 *
        // 3.5 = 94.
        art.disc(x, 48, 28, kSkin[guide]);
        if (!closed)
            art.disc(x, 56, 16, kWhite).disc(x, 58, 11, kDark);
        // The lid comes last, to cut off the top of a half open eye; on a closed one it lies
        // lower, alone.
        art.fill(static_cast<i32>(x) - 22, closed ? 50 : 38, static_cast<i32>(x) + 22, closed ? 58 : 46, kDark);
    }
    return finishArt(art);
}

Canvas drawGuideMouth(i32 guide, bool closed)
{
    Canvas art = menuArt(kPatchWidth, kPatchHeight);
    // Wider than the open mouth of radius 20, so no lips show around the smaller one.
    art.disc(112, 48, 26, kSkin[guide]);
    if (!closed)
        art.disc(112, 48, 12, kLips);
    else
        art.fill(90, 44, 134, 52, kLips);
    return finishArt(art);
}

TextureSet drawGuide(i32 guide)
{
    TextureSet set;
    set.addPalette(drawGuideFace(guide));
    // Half open comes before closed, for the eyes and then for the mouth.
    for (const bool closed : {false, true})
        set.addPalette(drawGuideEyes(guide, closed));
    for (const bool closed : {false, true})
        set.addPalette(drawGuideMouth(guide, closed));
    return set;
}

MovieClip guideClip(i32 number, i32 x, i32 y, i32 face, i32 eyes, i32 mouth)
{
    const std::string name = "mc_guide_" + std::to_string(number);
    const auto patch = [](const std::string &part, i32 top, i32 slot) {
        return MovieClip{
            .name = part, .x = kPatchLeft, .y = top, .slot = slot, .width = kPatchWidth, .height = kPatchHeight};
    };
    return {.name = name,
            .x = x,
            .y = y,
            .slot = face,
            .width = kFaceWidth,
            .height = kFaceHeight,
            .children = {patch(name + "_eye", kEyesTop, eyes), patch(name + "_mouth", kMouthTop, mouth)}};
}

/*
 * Finds the head, the face and a typical colour in a decoded portrait by looking at its pixels.
 * The head's square comes from the outline of the opaque figure and tells where to look for skin.
 * The face is the best patch of connected skin, else scattered skin near the head, else a fixed
 * place in the square. The colour is found apart from these, from the strongest hue of the whole
 * picture.
 */
#include "ui/panels/portrait.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

constexpr i32 kFaceRows = 54;    // of a face, from its first row of skin
constexpr float kFaceBelow = 28; // its middle, from there

struct Colour {
    i32 r, g, b, a;
};

// Red is in the lowest byte and alpha in the highest. The place isn't checked and must be inside
// the picture.
Colour colourAt(const RgbaPicture &picture, i32 x, i32 y)
{
    const u32 pixel = picture.pixels[static_cast<u32>(y * kPortraitWidth + x)];
    const auto channel = [&](u32 shift) { return static_cast<i32>(pixel >> shift & 0xFF); };
    return {channel(0), channel(8), channel(16), channel(24)};
}

bool isFigure(const RgbaPicture &picture, i32 x, i32 y)
{
    return colourAt(picture, x, y).a >= 128;
}

bool skin(const RgbaPicture &picture, i32 x, i32 y)
{
    // Skin is bright, with red above green above blue by limited steps. 220, 170, 130 passes with
    // steps of 50 and 40; white and grey fail, having no steps.
    const Colour c = colourAt(picture, x, y);
    return c.a >= 200 && c.b > 90 && c.r > 150 && c.r - c.g >= 15 && c.r - c.g <= 75 && c.g - c.b >= 20 &&
           c.g - c.b <= 85;
}

struct Box {
    i32 x, y, size;
};

// The first row that shows more than a few stray pixels, or -1.
i32 findTop(const RgbaPicture &picture)
{
    for (i32 y = 0; y < 400; y++) {
        i32 count = 0;
        for (i32 x = 0; x < kPortraitWidth; x++)
            count += isFigure(picture, x, y);
        if (count > 5)
            return y;
    }
    return -1;
}

// As wide as the figure is below the top of its head.
Box findHead(const RgbaPicture &picture)
{
    const i32 top = findTop(picture);
    if (top < 0)
        return {58, 18, 140};
    i32 left = kPortraitWidth, right = -1;
    // A hundred rows, from 30 below the top, so that a thin tip of hair doesn't set the width.
    for (i32 y = top + 30; y <= std::min(top + 129, kPortraitHeight - 1); y++) {
        for (i32 x = 0; x < kPortraitWidth; x++) {
            if (isFigure(picture, x, y)) {
                left = std::min(left, x);
                right = std::max(right, x);
            }
        }
    }
    if (right < 0)
        return {48, top + 4, 161};
    // The width is limited and the square then centred on the figure and pushed back inside the
    // picture. A figure from 40 to 239 is 200 wide, gets 168, and starts at 140 - 84 = 56.
    const i32 size = std::clamp(right - left + 1, 110, 168);
    return {std::clamp((left + right + 1) / 2 - size / 2, 0, kPortraitWidth - size), top + 4, size};
}

struct Rows {
    i32 from, to;
};

struct Face {
    float x, y;
    float score; // 0: none
};

struct Place {
    i32 x, y;
};

// Takes the skin that hangs together with this place out of what is still to be looked at.
std::vector<Place> takeRegion(std::vector<bool> *isOpen, Place start)
{
    const auto open = [&](Place at) { return (*isOpen)[static_cast<u32>(at.y * kPortraitWidth + at.x)]; };
    std::vector<Place> region;
    const auto take = [&](Place at) {
        if (at.x < 0 || at.x >= kPortraitWidth || at.y < 0 ||
            at.y * kPortraitWidth >= static_cast<i32>(isOpen->size()) || !open(at))
            return;
        // Closed before it is stored, so no place enters the region twice and the loop below ends.
        open(at) = false;
        region.push_back(at);
    };
    take(start);
    // The region is also the queue: take appends to it while the loop walks on, until no neighbour
    // is open.
    for (u32 i = 0; i < region.size(); i++) {
        // A copy, not a reference: take may make the vector move its elements.
        const auto [x, y] = region[i];
        take({x - 1, y});
        take({x + 1, y});
        take({x, y - 1});
        take({x, y + 1});
    }
    return region;
}

// The region's first place is in its highest row.
Face judge(const std::vector<Place> &region, i32 searchStart)
{
    const i32 top = region[0].y;
    float count = 0, sum = 0;
    for (const Place place : region) {
        // Only the rows of one face below the top are counted, so a neck or chest joined to it
        // neither adds to the score nor shifts the middle.
        if (place.y <= top + kFaceRows) {
            count++;
            sum += static_cast<float>(place.x);
        }
    }
    if (region.size() < 100 || count < 80)
        return {};
    // Patches away from column 128 lose quickly: 64 pixels aside makes this 2, which leaves a
    // quarter of the score.
    const float x = sum / count, aside = 1 + std::abs(x - 128) / 64;
    const float score = count / (aside * aside);
    // A patch that begins over 170 rows below the start of the search is more likely body than
    // face and keeps a quarter of its score.
    return {x, static_cast<float>(top) + kFaceBelow, top - searchStart > 170 ? score / 4 : score};
}

Face findLargestFace(const RgbaPicture &picture, Rows rows)
{
    // The mask begins at row 0 of the picture, so places in it and in the picture are the same.
    std::vector<bool> isOpen(static_cast<u32>(rows.to * kPortraitWidth));
    for (i32 i = 0; i < rows.to * kPortraitWidth; i++)
        isOpen[static_cast<u32>(i)] = skin(picture, i % kPortraitWidth, i / kPortraitWidth);
    Face best{};
    for (i32 i = 0; i < rows.to * kPortraitWidth; i++) {
        if (!isOpen[static_cast<u32>(i)])
            continue;
        // The region is closed in the mask as it is taken, so each is judged once. Going row by
        // row makes its first place one of its highest row, which judge relies on.
        const Face face = judge(takeRegion(&isOpen, {i % kPortraitWidth, i / kPortraitWidth}), rows.from);
        if (face.score > best.score)
            best = face;
    }
    return best;
}

// For a face that is cut up, by hair or a mask: all skin in the rows from the first that has some.
Face findScatteredFace(const RgbaPicture &picture, Rows rows, const Box &head)
{
    const i32 left = std::max(head.x - 20, 0), right = std::min(head.x + head.size + 20, kPortraitWidth);
    i32 count = 0;
    float sum = 0;
    const auto addRow = [&](i32 y) {
        for (i32 x = left; x < right; x++) {
            if (skin(picture, x, y)) {
                count++;
                sum += static_cast<float>(x);
            }
        }
    };
    const i32 last = std::min(head.y + 255, kPortraitHeight - 1);
    i32 top = rows.from;
    for (; top <= last; top++) {
        // Reset for each row, so that after the break they hold just the top row, and the loop
        // below goes on from the row after it.
        count = 0;
        sum = 0;
        addRow(top);
        if (count >= 8)
            break;
    }
    if (top > last)
        return {};
    for (i32 y = top + 1; y <= std::min(top + kFaceRows, kPortraitHeight - 1); y++)
        addRow(y);
    if (count < 150)
        return {};
    // The score only has to be above 0 to count as found; it is never compared with one from
    // judge.
    return {sum / static_cast<float>(count), static_cast<float>(top) + kFaceBelow, 1};
}

Face findFace(const RgbaPicture &picture, const Box &head)
{
    // findHead puts the square 4 rows below the figure's top, so this goes back to that top.
    const i32 start = std::max(head.y - 4, 0);
    const Rows rows{start, std::min(start + 240, kPortraitHeight)};
    if (const Face face = findLargestFace(picture, rows); face.score > 0)
        return face;
    if (const Face face = findScatteredFace(picture, rows, head); face.score > 0)
        return face;
    const float size = static_cast<float>(head.size);
    // Halfway across and a little above the middle of the square. For the square of an empty
    // picture, 58, 18, 140, that is 128, 81.
    return {static_cast<float>(head.x) + size / 2, static_cast<float>(head.y) + size * 0.45F, 0};
}

struct Hue {
    float weight, colour[3];
};
constexpr u32 kHues = 24;

// The hue from 0 to 6, with red at 0, green at 2 and blue at 4. The range must not be 0, which
// addHue sees to.
float hueOf(const float (&c)[3], float most, float range)
{
    if (most == c[0])
        return std::fmod((c[1] - c[2]) / range + 6, 6.0F);
    return most == c[1] ? (c[2] - c[0]) / range + 2 : (c[0] - c[1]) / range + 4;
}

void addHue(Hue (&hues)[kHues], const Colour &pixel)
{
    const float c[] = {static_cast<float>(pixel.r) / 255, static_cast<float>(pixel.g) / 255,
                       static_cast<float>(pixel.b) / 255};
    const float most = std::ranges::max(c), range = most - std::ranges::min(c);
    // Dark and greyish pixels have no clear hue and would only blur the result.
    if (most < 0.2F || range < 0.25F)
        return;
    // Four bins to each sixth of the circle: a hue of 5.5 goes to bin 22.
    Hue &hue = hues[static_cast<u32>(hueOf(c, most, range) * 4) % kHues];
    // The cube favours strong colours: at equal brightness, half the saturation counts an eighth.
    const float strength = range / most, weight = most * strength * strength * strength;
    hue.weight += weight;
    for (u32 i = 0; i < 3; i++)
        hue.colour[i] += weight * c[i];
}

void findColour(const RgbaPicture &picture, float (&out)[3])
{
    Hue hues[kHues]{};
    // Every third pixel is enough for an average and saves time.
    for (i32 i = 0; i < kPortraitWidth * kPortraitHeight; i += 3) {
        const Colour pixel = colourAt(picture, i % kPortraitWidth, i / kPortraitWidth);
        if (pixel.a >= 200)
            addHue(hues, pixel);
    }
    // Stays the answer when no pixel has a clear hue.
    constexpr float kGold[] = {0.85F, 0.55F, 0.15F};
    std::ranges::copy(kGold, out);
    float best = 0;
    for (u32 i = 0; i < kHues; i++) {
        const Hue &hue = hues[i];
        // Half of each neighbour is added, so a colour split between two bins isn't beaten by a
        // lesser one that falls in a single bin. The ends join: bin 23 is next to bin 0.
        const float weight = hue.weight + (hues[(i + 1) % kHues].weight + hues[(i + kHues - 1) % kHues].weight) / 2;
        // A bin may have weight from its neighbours alone; it has no colour of its own, and the
        // division below would be by 0.
        if (weight <= best || hue.weight <= 0)
            continue;
        best = weight;
        std::ranges::transform(hue.colour, out, [&](float sum) { return sum / hue.weight; });
    }
}

} // namespace

PortraitLook Portrait_Look(const RgbaPicture &portrait)
{
    const Box head = findHead(portrait);
    const Face face = findFace(portrait, head);
    PortraitLook look{
        static_cast<float>(head.x), static_cast<float>(head.y), static_cast<float>(head.size), face.x, face.y, {}};
    findColour(portrait, look.colour);
    return look;
}

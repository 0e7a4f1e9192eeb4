/*
 * Keeps up to 128 lines of text in a fixed table and draws their pictures on demand. Asking for a
 * number finds the text's record or claims a free or idle one, measures it and stamps it with a
 * new version; no pixels are made then. The renderer compares versions and fetches pixels, which
 * are drawn from a copy of the record and must come out at the measured size. The table and the
 * version counter are shared between the threads and stay behind sLock. Measuring alone goes past
 * the table.
 */
#include "menus/text_lines.h"

#include "gs/chain.h"
#include "menus/screen_texts.h"
#include "text/cut.h"
#include "text/menu_text.h"

#include <SDL3/SDL_timer.h>

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <mutex>
#include <new>
#include <vector>

namespace {

// The record's index plus kFirstTextLine is the number that callers hold. A width of 0 or less
// marks a text that couldn't be measured; it keeps its record, so that asking again doesn't
// measure it again.
struct QvoTextLine {
    char text[128];
    i32 kind;
    i32 generation;
    u32 version; // 0 while the record is free
    u64 usedAt;
    u32 usedFrame;
    i32 width;
    // As measured, before drawLetters pads the sides to powers of two.
    i32 pictureWidth, pictureHeight;
    i32 baseline;
    i32 margin;
    // The letters' size that was chosen, and the unit behind the thousandths that callers get.
    i32 size;
    i32 outline; // how far it reaches around the letters
};

struct Moment {
    i32 generation;
    u64 time;
    u32 frame;
};

// The outline stays below the margin in each row: outline() doesn't enlarge the picture and cuts
// off what would reach past its edge.
struct LineSize {
    i32 letters, margin, outline;
};
// The kinds' own; a line that gets too long takes the next smaller one.
constexpr LineSize kSizes[] = {{80, 5, 3}, {48, 4, 2}, {24, 2, 1}};

// The alpha that full coverage gets from paintAlpha.
constexpr i32 kOpaque = 128;

// Guards sLines and sVersion.
std::mutex sLock;
QvoTextLine sLines[kTextLineCount];
u32 sVersion;

bool isLine(i32 line)
{
    return line >= kFirstTextLine && line < kFirstTextLine + kTextLineCount;
}

// The next power of two: 300 becomes 512, 256 stays. The lower bound keeps a negative size from
// turning into a huge unsigned one, for which bit_ceil has no defined result.
i32 pictureSide(i32 size)
{
    return static_cast<i32>(std::bit_ceil(static_cast<u32>(std::max(size, 1))));
}

// Makes results independent of the size that layOut chose: 120 pixels at size 80 and 72 pixels at
// size 48 both give 1500. The size must not be 0.
i32 perSize(i32 pixels, i32 size)
{
    return pixels * 1000 / size;
}

// The kind is also the index of its first size: normal lines start at 80, small ones at 48. When
// even 24 fails, that size stays in the record with a width that isn't above 0. Headings must not
// come here.
void layOut(QvoTextLine *line, const char *text)
{
    for (i32 i = line->kind; i < static_cast<i32>(std::size(kSizes)); i++) {
        const LineSize &size = kSizes[i];
        line->size = size.letters;
        line->margin = size.margin;
        line->outline = size.outline;
        line->width = MenuText_LineMeasure(line->kind, text, size.letters, size.margin, &line->pictureWidth,
                                           &line->pictureHeight, &line->baseline);
        if (line->width > 0)
            return;
    }
}

void measure(QvoTextLine *line, i32 generation)
{
    // One counter serves the whole table, so a reused record doesn't return to a version it had
    // shortly before. When the counter wraps it goes on with 1, as 0 means free.
    sVersion = std::max(sVersion + 1, 1U);
    line->version = sVersion;
    line->generation = generation;
    if (line->kind != kLineHeading)
        return layOut(line, line->text);
    line->outline = 0;
    line->width = MenuText_HeadingMeasure(line->text, &line->size, &line->pictureWidth, &line->pictureHeight,
                                          &line->baseline, &line->margin);
}

// Lines of the last pictures stay: the renderer may be behind.
bool isIdle(const QvoTextLine &line, const Moment &now)
{
    // Both must have passed. After a stall of 5000 ms with one frame in between, the line stays;
    // so does one that is three frames but only 50 ms old.
    return now.time - line.usedAt > 999 && now.frame - line.usedFrame > 2;
}

// The line with the text, else the one that makes room for it, else null.
QvoTextLine *findLine(const char *text, i32 kind, const Moment &now)
{
    // The first usable place is remembered, but the search goes on: the text itself may stand
    // further down, and would otherwise be in the table twice.
    QvoTextLine *place = nullptr;
    for (QvoTextLine &line : sLines) {
        if (line.version && line.kind == kind && !std::strcmp(line.text, text))
            return &line;
        if (!place && (!line.version || isIdle(line, now)))
            place = &line;
    }
    return place;
}

i32 takeLine(const char *text, i32 kind)
{
    if (!text || !*text || kind < kLineNormal || kind > kLineHeading)
        return -1;
    // The table holds shortened texts, so the search needs the shortened form too; a long original
    // would never match its own record.
    char kept[sizeof(QvoTextLine::text)];
    Text_Copy(kept, sizeof(kept), text);
    Moment now = {MenuText_LineGeneration(), SDL_GetTicks(), 0};

    const std::lock_guard lock(sLock);
    now.frame = gGsFrame;
    QvoTextLine *line = findLine(kept, kind, now);
    if (!line)
        return -1;
    line->usedAt = now.time;
    line->usedFrame = now.frame;
    // findLine returns either a match or a record to overwrite, so this tells them apart before
    // the old text is lost.
    const bool isKnown = line->version && line->kind == kind && !std::strcmp(line->text, kept);
    if (!isKnown) {
        std::memcpy(line->text, kept, sizeof(kept));
        line->kind = kind;
    }
    // After a font change the same text is measured again in place: it keeps its number but gets a
    // new version.
    if (!isKnown || line->generation != now.generation)
        measure(line, now.generation);
    return line->width > 0 ? kFirstTextLine + static_cast<i32>(line - sLines) : -1;
}

// The letters, grown by the radius on every side.
std::vector<u8> outline(const u8 *letters, i32 width, i32 height, i32 radius)
{
    std::vector<u8> out(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    const auto growFrom = [&](i32 dx, i32 dy) {
        // Limits the loop to pixels whose source lies inside the picture: with a width of 10, a dx
        // of 3 covers 0 to 6, and -3 covers 3 to 9.
        const i32 first = std::max(0, -dx), end = width - std::max(0, dx);
        for (i32 y = std::max(0, -dy); y < height - std::max(0, dy); y++) {
            u8 *to = out.data() + y * width;
            const u8 *from = letters + (y + dy) * width + dx;
            for (i32 x = first; x < end; x++)
                to[x] = std::max(to[x], from[x]);
        }
    };
    for (i32 dy = -radius; dy <= radius; dy++) {
        for (i32 dx = -radius; dx <= radius; dx++) {
            // A little more than the plain circle, for rounder corners: radius 3 allows 12, so
            // (3,1) with 10 is in and (3,2) with 13 is out.
            if (dx * dx + dy * dy <= radius * (radius + 1))
                growFrom(dx, dy);
        }
    }
    return out;
}

// Leaves the colour bytes alone. The rounding takes 255 to 128 and still gives a coverage of 1 an
// alpha of 1. Coverage rows are as long as the letters' picture, pixel rows as long as the padded
// one.
void paintAlpha(u8 *pixels, i32 pictureWidth, const u8 *coverage, i32 width, i32 height)
{
    for (i32 y = 0; y < height; y++) {
        for (i32 x = 0; x < width; x++)
            pixels[4 * (y * pictureWidth + x) + 3] = static_cast<u8>((coverage[y * width + x] * kOpaque + 127) / 255);
    }
}

using Pixels = std::unique_ptr<u8, void (*)(void *)>;

// Refuses a picture that isn't of the measured size, which PortQvo_TextInfo reports; the fonts may
// have changed since.
u8 *drawHeading(const QvoTextLine &line, i32 *width, i32 *height)
{
    i32 drawnWidth = 0, drawnHeight = 0;
    Pixels pixels(MenuText_HeadingRender(line.text, &drawnWidth, &drawnHeight), std::free);
    if (!pixels || drawnWidth != line.pictureWidth || drawnHeight != line.pictureHeight)
        return nullptr;
    *width = drawnWidth;
    *height = drawnHeight;
    return pixels.release();
}

// Puts the letters in the upper half and the outline in the lower. Letters of 300 by 90 give
// halves of 512 by 128, so a picture of 512 by 256.
u8 *drawLetters(const QvoTextLine &line, i32 *width, i32 *height)
{
    i32 drawnWidth = 0, drawnHeight = 0, baseline;
    const Pixels letters(
        MenuText_LineRender(line.kind, line.text, line.size, line.margin, &drawnWidth, &drawnHeight, &baseline),
        std::free);
    if (!letters || drawnWidth != line.pictureWidth || drawnHeight != line.pictureHeight)
        return nullptr;

    const i32 pictureWidth = pictureSide(drawnWidth), half = pictureSide(drawnHeight);
    const std::size_t count = static_cast<std::size_t>(pictureWidth) * static_cast<std::size_t>(2 * half);
    Pixels pixels(static_cast<u8 *>(std::malloc(4 * count)), std::free);
    if (!pixels)
        return nullptr;
    // White with an alpha of 0, also in the padding, so that only alpha differs between
    // neighbouring pixels.
    std::fill_n(reinterpret_cast<u32 *>(pixels.get()), count, 0x00FFFFFF);
    paintAlpha(pixels.get(), pictureWidth, letters.get(), drawnWidth, drawnHeight);
    paintAlpha(pixels.get() + 4 * half * pictureWidth, pictureWidth,
               outline(letters.get(), drawnWidth, drawnHeight, line.outline).data(), drawnWidth, drawnHeight);
    *width = pictureWidth;
    *height = 2 * half;
    return pixels.release();
}

} // namespace

i32 PortQvo_TextId(const char *text, i32 kind)
{
    return takeLine(PortText_Line(text), kind);
}

i32 PortQvo_TextIdLiteral(const char *text, i32 kind)
{
    return takeLine(text, kind);
}

i32 PortQvo_TextMeasure(const char *text, i32 kind)
{
    return PortQvo_TextMeasureLiteral(PortText_Line(text), kind);
}

// Lays the text out in a record of its own, so it takes no place in the table and needs no lock.
i32 PortQvo_TextMeasureLiteral(const char *text, i32 kind)
{
    if (!text || !*text || (kind != kLineNormal && kind != kLineSmall))
        return 0;
    QvoTextLine line;
    line.kind = kind;
    layOut(&line, text);
    return perSize(line.width, line.size);
}

i32 PortQvo_TextInfo(i32 number, i32 fact)
{
    if (!isLine(number))
        return 0;
    const std::lock_guard lock(sLock);
    const QvoTextLine &line = sLines[number - kFirstTextLine];
    // A record that was never used has no size, and perSize would divide by it.
    if (!line.size)
        return 0;
    // Headings aren't padded by drawHeading. For the others the height is that of one half, not of
    // letters and outline together.
    const bool isPadded = line.kind != kLineHeading;
    switch (fact) {
    case kLineWidth:
        return perSize(line.width, line.size);
    case kLinePictureWidth:
        return perSize(isPadded ? pictureSide(line.pictureWidth) : line.pictureWidth, line.size);
    case kLinePictureHeight:
        return perSize(isPadded ? pictureSide(line.pictureHeight) : line.pictureHeight, line.size);
    case kLineBaseline:
        return perSize(line.baseline, line.size);
    case kLineMargin:
        return perSize(line.margin, line.size);
    }
    return 0;
}

i32 PortQvo_TextGeneration()
{
    return MenuText_LineGeneration();
}

u32 QvoText_Version(i32 line)
{
    if (!isLine(line))
        return 0;
    const std::lock_guard lock(sLock);
    return sLines[line - kFirstTextLine].version;
}

// Copies the record under the lock and draws without it, so the game's thread needn't wait for the
// drawing. The version is that of the copy: if the line changes meanwhile, QvoText_Version no
// longer agrees with it. For a valid number the version is set even when null comes back; width
// and height are set only with a picture.
u8 *QvoText_Pixels(i32 number, u32 *version, i32 *width, i32 *height)
try {
    if (!isLine(number))
        return nullptr;
    QvoTextLine line;
    {
        const std::lock_guard lock(sLock);
        line = sLines[number - kFirstTextLine];
    }
    *version = line.version;
    if (!line.version || line.width <= 0)
        return nullptr;
    return line.kind == kLineHeading ? drawHeading(line, width, height) : drawLetters(line, width, height);
} catch (const std::bad_alloc &) {
    return nullptr;
}

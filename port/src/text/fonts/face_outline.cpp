/*
 * Walks the data of the glyphs without drawing them and gives each a cost, or marks it as damaged.
 * A glyph made of others adds up the costs of its components, for which face_glyph_cost and
 * measureComponents call each other. Results are kept per glyph, so a shared component is measured
 * once. One damaged glyph makes the whole font unsound.
 */
#include "text/fonts/face_outline.h"

#include <algorithm>
#include <vector>

namespace {

// Both are negative, so a cost below 0 means failure wherever a measured glyph is looked at.
constexpr i32 kUnknown = -2;
constexpr i32 kDamaged = -1;
constexpr i32 kMostCost = 16384;
constexpr i32 kMostLevels = 5; // of glyphs that are made of glyphs
constexpr u32 kMostComponents = 64;
constexpr u32 kHeaderBytes = 10;

enum PointFlag { kOnCurve = 1, kShortX = 2, kShortY = 4, kRepeated = 8, kSameX = 16, kSameY = 32 };

enum ComponentFlag {
    kWordArguments = 0x0001,
    kOffsets = 0x0002,
    kScale = 0x0008,
    kMoreComponents = 0x0020,
    kScaleXy = 0x0040,
    kMatrix = 0x0080,
};

struct Glyph {
    const u8 *data;
    u32 size;
};

// How much work a glyph is to draw, and how deeply it is nested.
struct Known {
    i32 cost = kUnknown;
    i32 levels = 1;
};

u32 coordinateBytes(u32 flags, u32 shortFlag, u32 sameFlag)
{
    // For a short coordinate the other flag doesn't change the size. For a long one it says that
    // the value repeats and takes no bytes.
    if (flags & shortFlag)
        return 1;
    return flags & sameFlag ? 0 : 2;
}

i32 simpleCost(Glyph glyph, u32 contours)
{
    // Skips the header, two bytes for each contour's last point, and the length of the
    // instructions.
    u32 at = kHeaderBytes + 2 * contours + 2;
    if (at > glyph.size)
        return kDamaged;
    i32 last = -1, lastLength = 0;
    for (u32 i = 0; i < contours; i++) {
        const i32 end = big16(glyph.data + kHeaderBytes + 2 * i);
        // Ends that rise strictly from -1 give every contour at least one point.
        if (end <= last)
            return kDamaged;
        lastLength = end - last;
        last = end;
    }
    const u32 points = static_cast<u32>(last) + 1;

    // This may lead past the glyph's end. There is at least one point, so the loop below runs and
    // notices.
    at += big16(glyph.data + at - 2); // instructions
    u32 flags = 0, coordinates = 0;
    for (u32 point = 0; point < points;) {
        if (at >= glyph.size)
            return kDamaged;
        flags = glyph.data[at++];
        u32 run = 1;
        if (flags & kRepeated) {
            if (at >= glyph.size)
                return kDamaged;
            // A repeat count of 5 stands for 6 points, but a run is cut at the points that are
            // left.
            run = std::min(run + glyph.data[at++], points - point);
        }
        coordinates += run * (coordinateBytes(flags, kShortX, kSameX) + coordinateBytes(flags, kShortY, kSameY));
        point += run;
    }
    // The flags are still those of the last point, so this refuses a final contour that is a
    // single point off the curve. The loop has kept `at` within the size, so the subtraction can't
    // wrap.
    if ((lastLength == 1 && !(flags & kOnCurve)) || glyph.size - at < coordinates)
        return kDamaged;
    return static_cast<i32>(points + 2 * contours);
}

u32 componentBytes(u32 flags)
{
    // The flags and the glyph's number come first. With word offsets and a single scale a
    // component has 8 + 2 = 10 bytes.
    u32 bytes = 4;
    if (flags & kOffsets)
        bytes = flags & kWordArguments ? 8 : 6;
    if (flags & kScale)
        return bytes + 2;
    if (flags & kScaleXy)
        return bytes + 4;
    return flags & kMatrix ? bytes + 8 : bytes;
}

class Check {
public:
    explicit Check(const FaceOutlines &outlines) : outlines_(outlines), known_(outlines.count) {}

    // The top glyph has depth 0.
    const Known &face_glyph_cost(u32 index, i32 depth)
    {
        // The reference stays valid through the recursion because known_ keeps its size.
        Known &known = known_[index];
        if (known.cost != kUnknown)
            return known;
        known.cost = kDamaged; // for a component that leads back here
        if (depth < kMostLevels)
            measure(index, depth, &known);
        // The depth bounds the recursion, but a component measured earlier is returned without
        // descending. Its stored levels catch nesting that the depth doesn't see.
        if (known.cost > kMostCost || known.levels > kMostLevels)
            known.cost = kDamaged;
        return known;
    }

private:
    void measure(u32 index, i32 depth, Known *known)
    {
        const u32 start = outlines_.offset(index);
        const Glyph glyph = {outlines_.data + start, outlines_.offset(index + 1) - start};
        if (glyph.size && glyph.size < kHeaderBytes)
            return;
        // No data at all is a valid glyph without ink. A negative count marks a glyph made of
        // others.
        const i32 contours = glyph.size ? static_cast<i16>(big16(glyph.data)) : 0;
        if (contours == 0)
            known->cost = 0;
        else if (contours > 0)
            known->cost = simpleCost(glyph, static_cast<u32>(contours));
        else
            measureComponents(glyph, depth, known);
    }

    void measureComponents(Glyph glyph, i32 depth, Known *known)
    {
        i32 cost = 0;
        u32 flags = kMoreComponents;
        u32 at = kHeaderBytes;
        for (u32 i = 0; flags & kMoreComponents; i++) {
            // Returning early leaves the cost at kDamaged. `at` never passes the size, so the
            // difference can't wrap.
            if (i == kMostComponents || glyph.size - at < 4)
                return;
            flags = big16(glyph.data + at);
            const u32 index = big16(glyph.data + at + 2);
            const u32 bytes = componentBytes(flags);
            if (glyph.size - at < bytes || index >= outlines_.count)
                return;
            at += bytes;
            const Known &component = face_glyph_cost(index, depth + 1);
            if (component.cost < 0)
                return;
            // At most 64 components of at most 16384 each come to 1048576, which fits.
            cost += component.cost;
            known->levels = std::max(known->levels, component.levels + 1);
        }
        known->cost = cost;
    }

    const FaceOutlines &outlines_;
    std::vector<Known> known_;
};

} // namespace

bool Face_OutlinesAreSound(const FaceOutlines &outlines)
{
    Check check(outlines);
    for (u32 glyph = 0; glyph < outlines.count; glyph++)
        if (check.face_glyph_cost(glyph, 0).cost < 0)
            return false;
    return true;
}

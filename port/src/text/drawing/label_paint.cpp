/*
 * Colours the letters' box from its coverage. The painter first derives planes of the box's size:
 * distance to the letters, the letters with their outlines and, where the label asks for them, a
 * soft shadow and the depth inside of the letters. Then each pixel is blended from these planes on
 * its own, in any order, with letter, outline and outer outline in front, depth behind them and
 * shadow last. Full opacity is an alpha of 127, not 255.
 */
#include "text/drawing/label_paint.h"

#include "text/drawing/distance.h"

#include <algorithm>
#include <cmath>

namespace {

float clamp01(float value)
{
    return std::clamp(value, 0.0f, 1.0f);
}

// From 0 to 1 with soft ends.
float smoothstep(float value)
{
    const float t = clamp01(value);
    return t * t * (3 - 2 * t);
}

struct Rgb {
    float r, g, b;

    Rgb() = default;
    Rgb(float red, float green, float blue) : r(red), g(green), b(blue) {}
    explicit Rgb(i32 colour)
        : r(static_cast<float>(colour >> 16 & 0xFF)), g(static_cast<float>(colour >> 8 & 0xFF)),
          b(static_cast<float>(colour & 0xFF))
    {
    }
    friend Rgb operator+(Rgb a, Rgb b) { return {a.r + b.r, a.g + b.g, a.b + b.b}; }
    friend Rgb operator*(Rgb a, float b) { return {a.r * b, a.g * b, a.b * b}; }
};
const Rgb kWhite = {255, 255, 255};

Rgb mix(Rgb from, Rgb to, float part)
{
    return from * (1 - part) + to * part;
}

// Red goes to the lowest byte, although the label's colours hold it in bits 16 to 23: 0xFF8000
// with alpha 127 becomes 0x7F0080FF.
u32 pack(Rgb colour, float alpha)
{
    const auto byte = [](float value) { return static_cast<u32>(std::lround(std::clamp(value, 0.0f, 255.0f))); };
    return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(alpha) << 24;
}

// A value for each pixel of the letters' box.
struct Plane {
    i32 width = 0, height = 0;
    std::vector<float> values;

    float at(i32 x, i32 y) const { return values[static_cast<u32>(y * width + x)]; }
    float &at(i32 x, i32 y) { return values[static_cast<u32>(y * width + x)]; }

    // Beyond the edge everything is as at the edge.
    float near(i32 x, i32 y) const { return at(std::clamp(x, 0, width - 1), std::clamp(y, 0, height - 1)); }
    // Only the low ends are checked, which is enough for shadowAt: it looks up and to the left of
    // a pixel inside.
    float orNothing(i32 x, i32 y) const { return x < 0 || y < 0 ? 0 : at(x, y); }
};

template <class Value>
Plane makePlane(const LabelInk &ink, Value value)
{
    Plane plane = {ink.width, ink.height, std::vector<float>(ink.coverage.size())};
    for (i32 y = 0; y < plane.height; y++)
        for (i32 x = 0; x < plane.width; x++)
            plane.at(x, y) = value(x, y);
    return plane;
}

// Each value becomes the sum of those around it, weighted by their distance along rows and then along columns.
template <class Weight>
Plane blur(const Plane &in, i32 radius, bool beyondEdge, Weight weight)
{
    // Two passes along single axes cost far fewer reads than a full square. The weights from
    // -radius to radius have to sum to 1, or the level changes. Without beyondEdge, outside pixels
    // add nothing and the result fades towards the border.
    const auto pass = [=](const Plane &from, i32 stepX, i32 stepY) {
        Plane to = {from.width, from.height, std::vector<float>(from.values.size())};
        for (i32 y = 0; y < from.height; y++) {
            for (i32 x = 0; x < from.width; x++) {
                for (i32 i = -radius; i <= radius; i++) {
                    const i32 column = x + i * stepX, line = y + i * stepY;
                    const bool inside = column >= 0 && line >= 0 && column < from.width && line < from.height;
                    if (inside || beyondEdge)
                        to.at(x, y) += from.near(column, line) * weight(std::abs(i));
                }
            }
        }
        return to;
    };
    return pass(pass(in, 1, 0), 0, 1);
}

// How light falls on a letter of the battle, from the upper left.
struct Light {
    float light = 0, dark = 0;
};

// Where a pixel lies in the bevel around the letters.
struct Ring {
    float outer = 0;                     // beyond the bevel's edge
    float near = 0;                      // at the letter
    float top = 0, bottom = 0, side = 0; // around the letter
};

class Painter {
public:
    Painter(const MenuTextLabel &label, const LabelInk &ink)
        : label_(label), battle_(label.font_face), scale_(ink.scale), s_(static_cast<float>(ink.scale)), ink_(ink),
          bevel_(static_cast<float>(label.bevel_milli) / 1000), outer_(static_cast<float>(label.outer_milli) / 1000),
          depth_(LabelInk_Depth(label, ink.scale))
    {
        // The order matters: the distance reads cover_, the slopes read distance_, the outline
        // reads both, and the outer outline and the soft shadow read outlined_.
        cover_ = makePlane(ink, [&](i32 x, i32 y) {
            return static_cast<float>(ink.coverage[static_cast<u32>(y * ink.width + x)]) / 255;
        });
        // The start values are squares: full coverage gives 0, half gives 0.25 for an edge half a
        // pixel away, and an empty pixel is no site.
        distance_ = distanceTo([](float cover) { return cover > 0 ? (1 - cover) * (1 - cover) : kNoSite; });
        if (battle_ && (label.bevel_milli > 0 || label.depth_milli > 0))
            findSlopes();
        // The outline is at half strength exactly at its width: with outline 2 it is full up to
        // 1.5 label pixels from the letter and gone at 2.5.
        outlined_ = makePlane(ink, [&](i32 x, i32 y) {
            return std::max(cover_.at(x, y), smoothstep(0.5f + ink.outline - distance_.at(x, y) / s_));
        });
        // The maxima make whole at least outlined, and outlined at least cover, so the differences
        // that pixel uses as weights are not negative.
        whole_ = outlined_;
        if (label.outer_milli > 0)
            whole_ = makePlane(ink, [&](i32 x, i32 y) { return std::max(outlined_.at(x, y), outerOutline(x, y)); });
        if (label.shadow == kSoftShadow)
            shadow_ = blur(outlined_, scale_, false, [=, this](i32) { return 1 / (2 * s_ + 1); });
    }

    u32 pixel(i32 x, i32 y) const
    {
        const float cover = cover_.at(x, y), outlined = outlined_.at(x, y), whole = whole_.at(x, y);
        // Each layer gets only what those in front leave free: whole 0.5, depth 0.4 and shadow 0.5
        // give 0.5 + 0.2 + 0.15 = 0.85.
        const float depth = depthAt(x, y) * (1 - whole);
        const float alpha = whole + depth + shadowAt(x, y) * (1 - whole - depth);

        const Rgb outline = outlineColour(x, y);
        // Also keeps the division by alpha below from dividing by zero.
        if (alpha <= 0)
            return pack(outline, 0);
        const Rgb letter = mix(letterColour(x, y), kWhite, 0.15f * highlightAt(x, y));
        // The sum is weighted by coverage, and dividing by alpha restores the plain colour. The
        // shadow adds alpha but no colour and so darkens to black, as does the depth in the
        // battle.
        Rgb sum = letter * cover + outline * (outlined - cover) + outerRgb_ * (whole - outlined);
        if (!battle_)
            sum = sum + bevelDark_ * depth;
        return pack(sum * (1 / alpha), alpha * 127);
    }

private:
    template <class Square>
    Plane distanceTo(Square square) const
    {
        Plane plane = cover_;
        std::ranges::transform(plane.values, plane.values.begin(), square);
        plane.values = distances(std::move(plane.values), plane.width, plane.height);
        return plane;
    }

    // Positive inside of a letter, and smooth, so that its slope tells where the edge faces.
    void findSlopes()
    {
        // Pixels less than half covered are the sites here, so the difference of the two distances
        // is positive inside and negative outside. The blur repeats the edge, so a letter cut off
        // by the box gets no false slope there. Its weights at s_ 4 are 5, 4, 3, 2 and 1 of 25.
        const Plane inside = distanceTo([](float cover) { return cover < 128.0f / 255 ? cover * cover : kNoSite; });
        const Plane both = makePlane(ink_, [&](i32 x, i32 y) { return inside.at(x, y) - distance_.at(x, y); });
        inside_ = blur(both, scale_, true,
                       [=, this](i32 i) { return (s_ + 1 - static_cast<float>(i)) / ((s_ + 1) * (s_ + 1)); });
    }

    float outerOutline(i32 x, i32 y) const
    {
        float lower = 0;
        if (label_.bevel_milli > 0)
            lower = 0.6f * clamp01((distance_.near(x, y - scale_) - distance_.near(x, y + scale_)) / (2 * s_));
        return smoothstep(outer_ + ink_.outline + lower + 0.5f - distance_.at(x, y) / s_);
    }

    float shadowAt(i32 x, i32 y) const
    {
        if (label_.shadow == kNoShadow)
            return 0;
        if (label_.shadow == kSoftShadow) {
            // The battle's soft shadow lies closer and ends up at most 0.585 strong, against 0.65
            // elsewhere.
            const float soft = battle_ ? 0.9f * shadow_.orNothing(x - 2 * scale_, y - 2 * scale_)
                                       : shadow_.orNothing(x - 4 * scale_, y - 3 * scale_);
            return 0.65f * soft;
        }
        // The other shadows lie one and a half label pixels away, 6 pixels at scale 4. The weights
        // are 4 in the centre, 2 at the sides and 1 in the corners, 16 in all.
        const i32 reach = scale_ + scale_ / 2;
        float sum = 0;
        for (i32 j = -1; j <= 1; j++)
            for (i32 i = -1; i <= 1; i++)
                sum += outlined_.near(x - reach + i, y - reach + j) * static_cast<float>((2 - i * i) * (2 - j * j));
        return sum / 16 * (battle_ && label_.shadow == kPaleShadow ? 0.65f : 1);
    }

    // The sides of letters that reach back to the lower right.
    float depthAt(i32 x, i32 y) const
    {
        float most = 0;
        // Walks up and left along the diagonal and keeps the strongest coverage met. Bounding the
        // steps by x and y keeps it inside the plane.
        for (i32 i = 1; i <= std::min({depth_, x, y}); i++)
            most = std::max(most, whole_.at(x - i, y - i));
        if (!battle_)
            return most;
        // A thin depth was rounded up to whole pixels, so its strength makes up for it: 300 at
        // scale 4 is 1.2 pixels drawn as 2, which gives a factor of 0.6.
        const bool thin = label_.depth_milli < 1000 && label_.bevel_milli == 0;
        return 0.72f * most *
               (thin && depth_ ? s_ * static_cast<float>(label_.depth_milli) / 1000 / static_cast<float>(depth_) : 1);
    }

    float highlightAt(i32 x, i32 y) const
    {
        if (label_.shadow < kHardShadow || cover_.at(x, y) <= 0)
            return 0;
        // Positive only where coverage rises from the upper left, so it marks the edges that face
        // that way.
        return std::max(0.0f, cover_.at(x, y) - cover_.near(x - scale_, y - scale_));
    }

    Light lightAt(i32 x, i32 y) const
    {
        if (inside_.values.empty() || cover_.at(x, y) <= 0)
            return {};
        // Depth grows downwards at an upper edge, so a slope of 1 there gives 0.8 light; a left
        // edge gives 0.6 and a lower edge 0.8 dark. Dividing by at least 1 keeps weak slopes weak.
        // The band is full up to 2 label pixels deep and gone at 3.5.
        const float slopeX = (inside_.near(x + scale_, y) - inside_.near(x - scale_, y)) / (2 * s_);
        const float slopeY = (inside_.near(x, y + scale_) - inside_.near(x, y - scale_)) / (2 * s_);
        const float facing = (0.6f * slopeX + 0.8f * slopeY) / std::max(1.0f, std::hypot(slopeX, slopeY));
        const float band = smoothstep((3.5f - inside_.at(x, y) / s_) / 1.5f);
        return {std::max(0.0f, facing) * band, std::max(0.0f, -facing) * band};
    }

    // From the top of the capitals to the baseline.
    float heightInLetter(i32 y) const
    {
        // The last line above the baseline reaches 1. With mid_gradient most of the change falls
        // in the middle: t of 0.46 gives about 0.25 and 0.56 about 0.76.
        const float t = clamp01((row(y) - capTop()) / std::max(1.0f, ink_.capHeight - 1));
        return label_.mid_gradient ? 0.55f * t + 0.45f * smoothstep((t - 0.46f) / 0.1f) : t;
    }

    Rgb letterColour(i32 x, i32 y) const
    {
        const float t = heightInLetter(y);
        Rgb colour = mix(top_, bottom_, t);
        if (label_.has_middle)
            colour = t < 0.5f ? mix(top_, middle_, 2 * t) : mix(middle_, bottom_, 2 * t - 1);
        // Letters of a single colour stay flat and get no light.
        if (!battle_ || (label_.top == label_.bottom && !label_.has_middle))
            return colour;
        const bool thin = label_.depth_milli > 0 && label_.depth_milli < 1000 && label_.bevel_milli == 0;
        const float strength = thin ? static_cast<float>(label_.depth_milli) / 1000 : 1;
        const auto [light, dark] = lightAt(x, y);
        return mix(colour, kWhite, 0.28f * light * strength) * (1 - 0.95f * dark * strength);
    }

    Ring ringAt(i32 x, i32 y) const
    {
        if (label_.bevel_milli == 0 || cover_.at(x, y) >= outlined_.at(x, y))
            return {};
        // Counted in bevel widths: near is full up to 1 and gone at 1.5, and outer begins at 2 and
        // is full at 2.4.
        const float part = distance_.at(x, y) / std::max(1.0f, s_ * bevel_);
        Ring ring;
        ring.outer = clamp01((part - 2) / 0.4f);
        if (battle_)
            return ring;
        ring.near = clamp01((1.5f - part) * 2);
        // Bottom rises over the last 2.5 label pixels before the baseline, top fades over the
        // first 1.5 below the capitals' top, and side is positive to the right of a letter, where
        // the distance grows with x.
        ring.bottom = clamp01((row(y) - (ink_.baseline - 2.5f * s_)) / (2.5f * s_));
        ring.top = clamp01((capTop() + 1.5f * s_ - row(y)) / (1.5f * s_));
        ring.side = clamp01((distance_.near(x + scale_, y) - distance_.near(x - scale_, y)) / (2 * s_));
        return ring;
    }

    Rgb outlineColour(i32 x, i32 y) const
    {
        const Ring ring = ringAt(x, y);
        if (battle_)
            return mix(outline_, outerRgb_, ring.outer);
        if (label_.bevel_milli == 0) {
            // The gradient covers the outline above and below too: capHeight 48 with an outline of
            // 8 pixels spans 64 lines.
            const float width = ink_.outline * s_;
            const float t = (row(y) - (capTop() - width)) / std::max(1.0f, 2 * width + ink_.capHeight);
            return mix(outline_, outlineBottom_, clamp01(t));
        }

        const Rgb rightInner = mix(outlineBottom_, bevelDark_, 0.5f * ring.near);
        const Rgb right = mix(rightInner, mix(bevelLight_, outerRgb_, 0.35f), ring.outer);

        const Rgb edge = mix(bevelLight_, outerRgb_, 0.3f * ring.top);
        const Rgb face = mix(mix(outline_, outlineBottom_, ring.bottom), edge, ring.outer);
        const Rgb around =
            mix(mix(face, edge, 0.33f * ring.near), bevelDark_, 0.7f * ring.bottom * ring.near * ring.near);
        return mix(around, right, ring.side);
    }

    // Baseline and capHeight count from the row's top, so a line of the box needs the box's own
    // offset first.
    float row(i32 y) const { return static_cast<float>(y + ink_.top); }
    float capTop() const { return ink_.baseline - ink_.capHeight; }

    // Label and ink are held by reference and have to outlive the painter. Members are initialised
    // in the order of declaration, so label_ has to stay ahead of the colours that read it.
    const MenuTextLabel &label_;
    const bool battle_;
    const i32 scale_;
    const float s_;
    const LabelInk &ink_;
    const float bevel_, outer_; // widths in pixels of the label
    const i32 depth_;

    const Rgb top_{label_.top}, middle_{label_.middle_rgb}, bottom_{label_.bottom};
    const Rgb outline_{label_.outline}, outlineBottom_{label_.outline_bottom}, outerRgb_{label_.outer_rgb};
    const Rgb bevelLight_{label_.bevel_light}, bevelDark_{label_.bevel_dark};

    Plane cover_;
    Plane distance_; // to the letters
    Plane outlined_; // the letters with their outline
    Plane whole_;    // and with the outer one
    Plane shadow_;   // only a soft one
    Plane inside_;   // how deep in a letter; only for the light in the battle
};

} // namespace

std::vector<u32> LabelPaint_Draw(const MenuTextLabel &label, const LabelInk &ink)
{
    const Painter painter(label, ink);
    // Laid out like the coverage, so the first pixel belongs at the ink's left and top in the row.
    std::vector<u32> pixels(ink.coverage.size());
    for (i32 y = 0; y < ink.height; y++)
        for (i32 x = 0; x < ink.width; x++)
            pixels[static_cast<u32>(y * ink.width + x)] = painter.pixel(x, y);
    return pixels;
}

u32 LabelPaint_Fill(const MenuTextLabel &label)
{
    // The same value that pixel gives for an uncovered spot above the outline of a label without
    // bevel.
    return pack(Rgb(label.outline), 0);
}

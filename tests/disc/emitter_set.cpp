/*
 * Gathers emitters and writes them as a list of entries, the set itself first. Each method that
 * adds an emitter builds its definition, textures and colours as far as it needs them and hands
 * them to add, which keeps the counts in set_ in step with parts_, records_ and entries_. A part
 * stands for one type of emitter and counts its records. Methods return the set, so calls can be
 * chained, and isAhead changes whichever record was added last.
 */
#include "tests/disc/emitter_set.h"

#include "effects/particles/light_rays.h"
#include "effects/particles/lines/lightning.h"
#include "effects/particles/lines/strand.h"
#include "effects/particles/squares/link.h"
#include "effects/particles/squares/ring.h"
#include "tests/disc/effects.h"
#include "tests/disc/sprite_animation.h"

#include <cmath>

namespace {

// Definitions and colours have three keys for each value; without animation the last one counts.
constexpr u32 kLastColour = 32;
constexpr float kFadeTime = 0.3f;

// The four floats take bytes 32 to 47, so a size has to be at least 48. A channel of 200 becomes
// 100, and alpha is always full.
Bytes writeColours(u32 size, Colour colour)
{
    Bytes colours;
    colours.zeros(size);
    const auto channel = [](u8 value) { return static_cast<float>(value) / 2; }; // 128 is full light
    const float channels[] = {channel(colour.r), channel(colour.g), channel(colour.b), 128};
    return colours.set(kLastColour, channels);
}

} // namespace

// The picture size is the side of the painted glows in pixels. It has to be above 1, because
// paintGlow divides by half of the size less one.
EmitterSet::EmitterSet(float hitRadius, u32 pictureSize) : pictureSize_(pictureSize)
{
    set_.width.start = Real(hitRadius);
    set_.endFrames = 10;
}

Canvas EmitterSet::paintGlow(bool isBand) const
{
    // With 64 pixels the middle is 31.5, so pixel 0 lies at -1 and pixel 63 at 1.
    const float middle = static_cast<float>(pictureSize_ - 1) / 2;
    std::vector<Colour> pixels;
    for (u32 i = 0; i < pictureSize_ * pictureSize_; i++) {
        const float x = isBand ? 0 : static_cast<float>(i % pictureSize_) / middle - 1;
        const float y = static_cast<float>(i / pictureSize_) / middle - 1;
        // In the corners the distance is above 1, and without the lower limit the cast to a byte
        // would get a negative number. The factor 1.6 makes a core of full light up to a distance
        // of 0.375.
        const float light = std::fmax(0, 1 - std::hypot(x, y));
        pixels.push_back({255, 255, 255, static_cast<u8>(128 * std::fmin(1, 1.6f * light))});
    }
    return Canvas(pictureSize_, pixels);
}

// The record starts with a life of 10 and a size of 1, which callers change through the returned
// reference. Use it before the next add, which may move the records.
EftEmitRec &EmitterSet::add(EftEmitType type, EftEmitPhase phase, u8 node, std::vector<Bytes> entries)
{
    EftEmitRec record{};
    record.startPhase = phase;
    record.node = node;
    record.life = 10.0_r;
    record.size.start = 1.0_r;
    records_.push_back(record);
    set_.records++;
    // A known type counts on the last part, which is only right if that part is of this type. If a
    // ball, sparks and another ball were added, the second ball would be counted as sparks.
    if (set_.types & 1u << type) {
        parts_.back().records++;
        // Two balls give textures, definition, colours, definition, colours. An emitter may bring
        // no entries at all, and then there is nothing to erase.
        if (!entries.empty())
            entries.erase(entries.begin()); // they share the textures
    } else {
        EftEmitPart part{};
        part.type = static_cast<u8>(type);
        part.records = part.textureSets = 1;
        parts_.push_back(part);
        set_.types |= 1u << type;
        set_.parts++;
    }
    entries_.insert(entries_.end(), entries.begin(), entries.end());
    return records_.back();
}

// In all colours, unless that would take the room of too many others.
Texture EmitterSet::writeFullGlow(bool isBand) const
{
    const Canvas glow = paintGlow(isBand);
    return pictureSize_ > 64 ? writeAlphaTexture(glow) : writeTexture(glow);
}

EmitterSet &EmitterSet::addBall(EftEmitPhase phase, u8 node, const Look &look)
{
    constexpr u32 kSize = 144, kAdds = 4, kFadeOut = 16, kWidth = 48, kHeight = 60;
    constexpr float kUnits = 16;

    Bytes definition;
    // What isn't set stays zero. The size is scaled by 16 here, so a size of 5 is stored as 80 for
    // both width and height.
    definition.zeros(kSize)
        .set(kAdds, u8{1})
        .set(kFadeOut, kFadeTime)
        .set(kWidth, look.size * kUnits)
        .set(kHeight, look.size * kUnits);
    add(kEmitBillboards, phase, node,
        {TextureSet().add(writeFullGlow(false)).write(), definition, writeColours(132, look.colour)});
    return *this;
}

EmitterSet &EmitterSet::addRibbon(EftEmitPhase phase, u8 node, const Look &look)
{
    constexpr u32 kSize = 96, kAdds = 4, kFadeOut = 12, kWidth = 32;

    // The set holds the same band three times. Unlike a ball's size, the ribbon's width is stored
    // unscaled.
    const Texture band = writeFullGlow(true);
    Bytes definition;
    definition.zeros(kSize).set(kAdds, u8{1}).set(kFadeOut, kFadeTime).set(kWidth, look.size);
    add(kEmitRibbons, phase, node,
        {TextureSet().add(band).add(band).add(band).write(), definition, writeColours(180, look.colour)});
    return *this;
}

Bytes EmitterSet::writeDot() const
{
    return TextureSet().add(writeAlphaTexture(paintGlow(false))).write();
}

// Of a particle definition, as in effects/particles/particle.h. Its values have three keys, and those that change over
// a particle's life have a start, a middle and an end.
constexpr u32 kLastKey = 8, kLastCurve = 24;

// What differs between sparks and a trail. A particle begins with speed, has slowed in the middle
// of its life, and half of slowed at its end.
struct ParticleLook {
    float interval, seconds, speed, slowed;
    u32 count;
    bool isStreak; // along its way
};

static Bytes writeParticles(const EmitterSet::Look &look, const ParticleLook &particles)
{
    constexpr u32 kSize = 688, kStyle = 5, kLayer = 10, kCount = 32, kInterval = 40, kLife = 52, kMiddle = 76;
    constexpr u32 kSpeed = 88, kExtraSpeed = 124, kWidth = 160, kHeight = 232, kCone = 460, kConeTurn = 484;
    constexpr u8 kStreaks = 0, kSprites = 2, kAdds = 1;

    // The look's size is half of the particle's, so it is doubled. A streak of size 2 has heights
    // 4, 2.8 and 0.8 and widths 1, 0.7 and 0.2.
    const float height = 2 * look.size, width = particles.isStreak ? 0.25f * height : height;
    const float heights[] = {height, 0.7f * height, 0.2f * height}, widths[] = {width, 0.7f * width, 0.2f * width};
    const float speeds[] = {particles.speed, particles.slowed, 0.5f * particles.slowed};
    Bytes definition;
    // The offsets name a value's first key. The last key is two floats, or 8 bytes, further on,
    // and the last curve two curves of three floats, or 24 bytes.
    return definition.zeros(kSize)
        .set(kStyle, particles.isStreak ? kStreaks : kSprites)
        .set(kLayer, kAdds)
        .set(kCount, static_cast<u16>(particles.count))
        .set(kInterval + kLastKey, particles.interval)
        .set(kLife + kLastKey, particles.seconds)
        .set(kMiddle + kLastKey, 0.5f)
        .set(kSpeed + kLastCurve, speeds)
        .set(kExtraSpeed + kLastCurve, speeds)
        .set(kWidth + kLastCurve, widths)
        .set(kHeight + kLastCurve, heights)
        .set(kCone + kLastKey, 1.0f)       // to all sides
        .set(kConeTurn + kLastKey, 0.76f); // never twice the same way
}

EmitterSet &EmitterSet::addSparks(EftEmitPhase phase, u8 node, const Look &look, const Sparks &sparks)
{
    constexpr u32 kColours = 300;

    // Sparks with a speed of 0.8 slow down to 0.32 and then 0.16.
    const Bytes definition =
        writeParticles(look, {1, sparks.seconds, sparks.speed, 0.4f * sparks.speed, sparks.count, true});
    add(kEmitParticles, phase, node, {writeDot(), definition, writeColours(kColours, look.colour)}).life = 0.1_r;
    return *this;
}

EmitterSet &EmitterSet::addTrail(EftEmitPhase phase, u8 node, const Look &look)
{
    constexpr u32 kColours = 300;

    // One particle at a time at short intervals, hardly moving. The record keeps the life of 10
    // that add gave it.
    const Bytes definition = writeParticles(look, {0.03f, 0.5f, 0.1f, 0.1f, 1, false});
    add(kEmitParticles, phase, node, {writeDot(), definition, writeColours(kColours, look.colour)}).conditions =
        EftEmitRec::kOption; // they stay where they began
    return *this;
}

EmitterSet &EmitterSet::addFlash(EftEmitPhase phase, u8 node, const Look &look, float seconds)
{
    constexpr u32 kSize = 580, kColours = 300, kSizes = 0, kLife = 492, kMiddle = 544, kBaseSize = 548;
    constexpr u32 kExtraRotation = 180, kInterval = 568, kCount = 571, kAdds = 574;

    const float sizes[] = {0.2f, 1, 1.2f}, anyWay[] = {1, 1, 1};
    Bytes definition;
    // The size goes into a field of its own here and isn't multiplied into the curve, as
    // writeParticles does. Interval and count have keys of one byte, so their last key is 2 bytes
    // on, not 8.
    definition.zeros(kSize)
        .set(kSizes + kLastCurve, sizes)
        .set(kExtraRotation + kLastCurve, anyWay)
        .set(kLife + kLastKey, seconds)
        .set(kMiddle, 0.4f)
        .set(kBaseSize, look.size)
        .set(kInterval + 2, u8{255})
        .set(kCount + 2, u8{3})
        .set(kAdds, u8{1});
    add(kEmitQuads, phase, node, {writeDot(), definition, writeColours(kColours, look.colour)}).life = 0.1_r;
    return *this;
}

Bytes EmitterSet::writeBand() const
{
    return TextureSet().add(writeAlphaTexture(paintGlow(true))).write();
}

// Links, rings, strands and lightning share this size for their colours, and kLast picks the key
// that counts in their definitions.
static constexpr u32 kPieceColours = sizeof(EftPieceColours), kLast = EftKeys::kLast;
static constexpr u8 kAdds = 1;

static EftLifeCurve makeCurve(float start, float middle, float end)
{
    return {Real(start), Real(middle), Real(end)};
}

EmitterSet &EmitterSet::addLinks(EftEmitPhase phase, u8 node, const Look &look)
{
    // A look of size 4 gives beads of 4, 8 and 2.4, spaced 5.6 apart, so they overlap at their
    // largest and form a closed beam.
    const float size = 2 * look.size;
    LinkDef definition{};
    definition.flags = LinkDef::kFacesCamera | LinkDef::kKeepsColour;
    definition.sizes[kLast] = makeCurve(0.5f * size, size, 0.3f * size);
    definition.life[kLast] = 0.2_r;
    definition.extraLife[kLast] = 0.4_r;
    definition.extraWay[kLast] = 1.0_r;
    definition.extraRadius[kLast] = Real(size);
    definition.times = {0.0_r, 0.0_r, 0.2_r, 0.5_r, 0.5_r};
    definition.spacing.start = Real(0.7f * size);
    definition.sheet.layer = kAdds;
    add(kEmitLinks, phase, node, {writeDot(), Bytes().put(definition), writeColours(kPieceColours, look.colour)});
    return *this;
}

EmitterSet &EmitterSet::addRings(EftEmitPhase phase, u8 node, const Look &look)
{
    // The size isn't doubled as for links: a look of 5 gives 2.5, 5 and 1. Speeds grow with it, so
    // that larger effects keep their proportions.
    const float size = look.size;
    RingDef definition{};
    definition.style = RingDef::kFacesCamera;
    definition.colouring = RingDef::kStays;
    definition.sizes[kLast] = makeCurve(0.5f * size, size, 0.2f * size);
    definition.rings.start = 6.0_r;
    definition.lastRing = 0.5_r;
    definition.speed[kLast] = Real(0.3f * size);
    definition.extraSpeed[kLast] = Real(0.3f * size);
    definition.extraAzimuth[kLast] = 0.5_r;
    definition.life[kLast] = 0.3_r;
    definition.extraLife[kLast] = 0.4_r;
    definition.times = {0.0_r, 0.0_r, 0.1_r, 0.5_r, 0.5_r};
    definition.sheet.layer = kAdds;
    add(kEmitRings, phase, node, {writeDot(), Bytes().put(definition), writeColours(kPieceColours, look.colour)});
    return *this;
}

EmitterSet &EmitterSet::addStrands(EftEmitPhase phase, u8 node, const Look &look)
{
    constexpr Real kAnyWay = 2.0_r;
    constexpr u8 kKeepsColour = 2, kNodes = 7;

    // A look of size 12 gives strands 1.8 wide that start 6 long and end 30 long.
    const float size = look.size;
    StrandDef definition{};
    definition.colouring = kKeepsColour;
    definition.layer = kAdds;
    definition.count = 2;
    definition.interval[kLast] = 0.1_r;
    definition.pitch.extra[kLast] = definition.yaw.extra[kLast] = kAnyWay;
    definition.growth[kLast] = definition.retraction[kLast] = 1.5_r;
    definition.life.base[kLast] = 0.5_r;
    definition.width.base[kLast] = Real(0.15f * size);
    definition.flashWidth[kLast] = definition.flashLight[kLast] = 1.0_r;
    definition.startLength.base[kLast] = Real(0.5f * size);
    definition.endLength.base[kLast] = Real(2.5f * size);
    definition.jitter[kLast] = 0.4_r;
    definition.bendX.extra[kLast] = definition.bendY.extra[kLast] = 0.1_r;
    // The number of nodes goes into the record's count, which is not the definition's count of 2
    // above.
    add(kEmitChains, phase, node, {writeBand(), Bytes().put(definition), writeColours(kPieceColours, look.colour)})
        .count = kNodes;
    return *this;
}

EmitterSet &EmitterSet::addLightning(EftEmitPhase phase, u8 node, const Look &look)
{
    const float size = look.size;
    LightningDef definition{};
    definition.mode = LightningDef::kOnBall;
    definition.layer = kAdds;
    definition.blends = LightningDef::kNone;
    definition.reversal = LightningDef::kEitherWay;
    definition.life = 0.3_r;
    definition.extraLife = 0.3_r;
    definition.fadeInUntil = 0.2_r;
    definition.middle = definition.fadeOutFrom = 0.5_r;
    definition.width = makeCurve(0.3f * size, 0.3f * size, 0.1f * size);
    // All three values are the same, so the lines stay at one distance while their width shrinks
    // to a third.
    definition.radius = makeCurve(size, size, size);
    definition.spin = {0.1_r, 0.1_r, 0.1_r};
    definition.extraAngle = 1.0_r;
    definition.elevation = {-0.4_r, 0.4_r};
    definition.points = 6;
    definition.interval = 3;
    definition.count = 1;
    add(kEmitLightning, phase, node, {writeBand(), Bytes().put(definition), writeColours(kPieceColours, look.colour)});
    return *this;
}

EmitterSet &EmitterSet::addLightRays(EftEmitPhase phase, u8 node, const Look &look)
{
    constexpr u8 kFade = 15;

    // Brightest in the middle of the lower edge, and dark at both sides and at the top.
    const Texture ray = paintLight([](float x, float y) { return (1 - x * x) * y; });
    LightRaysDef definition{};
    definition.count = 9;
    definition.flags = LightRaysDef::kWobbles;
    // Nine rays in steps of 40 go once around the circle, so count and step have to change
    // together. Lengths repeat after three rays: a size of 45 gives 45, 54 and 63. The colour is
    // part of each ray's key, so no entry of colours follows.
    for (i32 i = 0; i < definition.count; i++) {
        const float length = look.size * (1 + 0.2f * static_cast<float>(i % 3));
        LightRayDef *part = &definition.rays[i];
        part->keys[kLast] = {Real(length), Real(0.08f * length), 0, look.colour.r, look.colour.g, look.colour.b, 35};
        part->wobbleStart = {0.6_r, 0.3_r};
        part->wobbleEnd = {1.0_r, 0.4_r};
        part->wobblePeriod = 0.3_r;
        part->angle = Real(static_cast<float>(40 * i));
        part->spin = 0.02_r;
        part->layer = kAdds;
    }
    add(kEmitLightRays, phase, node, {TextureSet().add(ray).write(), Bytes().put(definition)}).fade = kFade;
    return *this;
}

EmitterSet &EmitterSet::addRays(EftEmitPhase phase, u8 node, u8 rays)
{
    // Brings no entries, so number and life of the rays are set on the record alone.
    EftEmitRec &record = add(kEmitRay, phase, node, {});
    record.count = rays;
    record.life = 0.5_r;
    return *this;
}

EmitterSet &EmitterSet::addBurst(EftEmitPhase phase, u8 node, const Look &look)
{
    // Colour and size are in the animation, so further bursts add just that and share the
    // textures. Three bursts make five entries with the set.
    add(kEmitSprites, phase, node, {writeBurstTextures(), writeBurstAnimation(look.colour, look.size)});
    return *this;
}

EmitterSet &EmitterSet::isAhead(float distance)
{
    // There has to be a record already, so call this right after the emitter it is meant for.
    records_.back().offset = Real(distance);
    return *this;
}

EmitterSet &EmitterSet::isFiredAt(EftEmitPhase phase)
{
    // One bit for each phase, so several calls add up. Phase number 2 sets the value 4, and only
    // numbers up to 7 fit in the byte.
    set_.ownPhases |= static_cast<u8>(1 << phase);
    return *this;
}

std::vector<Bytes> EmitterSet::write() const
{
    // The head carries the counts of the parts and records behind it. Types are set on parts and
    // not on records, so the records have to stay in the order of their parts. Nothing is changed
    // here, and a set can be written more than once.
    Bytes set;
    set.put(set_);
    for (const EftEmitPart &part : parts_)
        set.put(part);
    for (const EftEmitRec &record : records_)
        set.put(record);
    std::vector<Bytes> entries = {set};
    entries.insert(entries.end(), entries_.begin(), entries_.end());
    return entries;
}

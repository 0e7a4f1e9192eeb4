// Where they fight: the ground and what stands on it, its zones and ways, what breaks, water, air and light.
#include "effects/textures.h"
#include "stages/effects/geysers.h"
#include "stages/effects/scroll.h"
#include "stages/effects/smoke.h"
#include "stages/effects/steam.h"
#include "stages/effects/surfaces.h"
#include "stages/effects/surfaces/block.h"
#include "stages/effects/weather.h"
#include "stages/file/binding.h"
#include "stages/filters/fog.h"
#include "stages/filters/haze.h"
#include "stages/path.h"
#include "stages/stage.h"
#include "tests/disc/cuts.h"
#include "tests/disc/lake.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/stage_animations.h"
#include "tests/disc/stage_effects.h"
#include "tests/disc/stage_ways.h"
#include "tests/disc/stage_weather.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// The menu stages take the numbers 35 to 38 behind the others, so whole stages fill the files 1523
// to 1561.
constexpr i32 kStageFile = 1523, kSplitStageFile = 1622, kStages = 35;
constexpr i32 kMenuStages = 4; // follow them
constexpr i32 kTransitionFile = 443, kTransitions = 4;
constexpr i32 kAmbience = 2326, kSampleAmbience = kAmbience + 1; // by the number that a stage gives itself
constexpr float kPi = std::numbers::pi_v<float>;
constexpr Colour kWhite = {128, 128, 128, 128};

// Whoever leaves the ring of these has lost.
constexpr i32 kRingStages[] = {4, 27};
// The radius of the platform. The starts, and the places for everything else, are measured by it.
constexpr float kRing = 280;

// What is drawn stays the same when the changes are reduced, so everything is drawn, and only then left out.
bool isThere(ThemeDraw &d)
{
    bool isThere = false;
    d.set(&isThere, true);
    return isThere;
}

// Up is the negative direction of y throughout: a block reaches from place.y at its foot to
// place.y - height at its top.
struct Block {
    ModelPoint place; // the middle of its foot
    float radius, height;
    i32 corners;
};

// The shape of the ground as a function of x and z. The net, the places of things and the tests
// for free air all ask it, so they agree with each other. Blocks are collected here as they are
// drawn.
struct Land {
    float radius = 500;
    float hills = 0, width = 100; // of waves in both directions
    float terrace = 0;            // the height of steps, 0 for slopes
    i32 squares = 34;             // in a row
    float island = 0;             // its radius when nobody can stand around it
    bool hasRing = false;
    std::vector<Block> blocks = {};

    float shore() const { return island > 0 ? island : radius; }
    // The net of the ground goes a fifth beyond the shore: an island of 400 gets a net that
    // reaches 480 to each side.
    float reach() const { return shore() * 1.2f; }
    float bottom() const { return hills + 300; } // of the pit, deeper than fighters can go
    float at(float x, float z) const
    {
        if (island > 0 && std::hypot(x, z) > island)
            return bottom();
        // The sum of both waves lies between -2 and 2, so the height stays within -hills and
        // hills. In the middle it is hills / 2, since the cosine is 1 there.
        const float height = hills * (std::sin(x / width) + std::cos(0.7f * z / width)) / 2;
        // Rounds towards smaller y, which is upwards: with steps of 20, a height of 30 becomes 20
        // and -30 becomes -40.
        return terrace > 0 ? terrace * std::floor(height / terrace) : height;
    }
    bool isFree(const ModelPoint &place) const // for who flies there
    {
        constexpr float kBody = 8;
        // Blocks count as columns without end: the height of a block is not compared, so the air
        // above and beneath it is closed as well.
        return place.y < at(place.x, place.z) - kBody && std::ranges::none_of(blocks, [&](const Block &block) {
                   return std::hypot(place.x - block.place.x, place.z - block.place.z) < block.radius + kBody;
               });
    }
};

Land drawLand(ThemeDraw &d)
{
    constexpr float kSmallestIsland = 350; // where whole teams begin
    Land land;
    d.set(&land.radius, d.between(250.f, 1600.f));
    d.set(&land.hills, d.chance(30) ? 0.f : d.between(0.f, 150.f));
    d.set(&land.width, d.between(30.f, 400.f));
    d.set(&land.terrace, d.chance(70) ? 0.f : d.between(5.f, 60.f));
    d.set(&land.squares, d.between(8, 34));
    // The radius is tested first because the range from kSmallestIsland to a smaller radius would
    // be upside down. 0 means that there is no island.
    d.set(&land.island, land.radius < kSmallestIsland || d.chance(70) ? 0.f : d.between(kSmallestIsland, land.radius));
    return land;
}

// Samples the ground at the corners of a square grid, so between them the net is flatter than
// Land::at. Around an island, the squares that cross the shore lead down to the pit.
StageNet layLand(const Land &land)
{
    StageNet net;
    for (i32 row = 0; row <= land.squares; row++) {
        net.emplace_back();
        for (i32 i = 0; i <= land.squares; i++) {
            const auto place = [&](i32 number) {
                // Maps 0 to -reach and the last number to +reach. With 34 squares there are 35
                // points in a row, and number 17 lies in the middle.
                return land.reach() * (2 * static_cast<float>(number) / static_cast<float>(land.squares) - 1);
            };
            const float x = place(i), z = -place(row);
            net.back().push_back({{x, land.at(x, z), z}, kWhite, x / 50, -z / 50});
        }
    }
    return net;
}

// Closed on all sides. Its corners stand on a circle.
StageNet build(const Block &block)
{
    StageNet net;
    // Four rows from the middle of the top to its edge, down the side and back to the middle of
    // the foot. The rows of radius 0 are what closes both ends.
    for (const auto &[y, radius] :
         {std::pair{-block.height, 0.f}, {-block.height, block.radius}, {0.f, block.radius}, {0.f, 0.f}}) {
        net.emplace_back();
        // One point more than there are corners: the last falls on the first again but has 1
        // instead of 0 in the picture, so that the picture runs once around.
        for (i32 i = 0; i <= block.corners; i++) {
            const float part = static_cast<float>(i) / static_cast<float>(block.corners), angle = 2 * kPi * part;
            net.back().push_back({{block.place.x + radius * std::sin(angle), block.place.y + y,
                                   block.place.z - radius * std::cos(angle)},
                                  kWhite,
                                  part,
                                  y / 50});
        }
    }
    return net;
}

// Most are near the middle, where the fight begins.
ModelPoint drawPlace(ThemeDraw &d, const Land &land)
{
    const float nearest = land.hasRing ? 1.4f * kRing : 0;
    // Squaring the part draws places inwards: half of the way becomes a quarter, 125 of a shore at
    // 500. With a ring the way begins at 392, outside the platform.
    const float part = d.between(0.f, 1.f), away = nearest + (land.shore() - nearest) * part * part;
    const float angle = d.between(0.f, 2 * kPi);
    const float x = away * std::sin(angle), z = away * std::cos(angle);
    return {x, land.at(x, z), z};
}

// On the ground, or in the air.
Block drawBlock(ThemeDraw &d, Land *land, float largest)
{
    Block block = {drawPlace(d, *land), 10, 20, 8};
    // Subtracting lifts the block, by up to 150.
    d.set(&block.place.y, block.place.y - (d.chance(80) ? 0 : d.between(0.f, 150.f)));
    d.set(&block.radius, d.between(3.f, largest));
    d.set(&block.height, d.between(2.f, 2 * largest));
    d.set(&block.corners, d.between(3, 12));
    // Entered even if the caller then leaves the block out, so that the ways, which are drawn
    // later around these blocks, do not change with that choice.
    land->blocks.push_back(block);
    return block;
}

void addBlocks(StageWriter *stage, ThemeDraw &d, Land *land, i32 picture)
{
    constexpr u32 kAttributes = 0x0F0000E0; // open to some, elastic, ...
    constexpr StgLayer::Kind kLayers[] = {StgLayer::kSolid, StgLayer::kCutOut, StgLayer::kTranslucentWithDepth,
                                          StgLayer::kTranslucent, StgLayer::kTranslucentLast};
    for (i32 count = d.chance(30) ? 0 : d.between(1, 30); count > 0; count--) {
        const StageNet net = build(drawBlock(d, land, 80));
        StgLayer::Kind layer = StgLayer::kSolid;
        u32 attributes = 0;
        d.set(&layer, d.any(kLayers));
        // Each call picks from the bits that the inner one has left, so few of the seven
        // attributes come together.
        d.set(&attributes, d.flags(d.flags(d.flags(kAttributes))));
        if (!isThere(d))
            continue;
        // The same net is seen and stood on, whatever the layer.
        stage->scenery(picture, net, layer);
        stage->barrier(net, attributes);
    }
}

std::vector<StgKey> drawCourse(ThemeDraw &d, const ModelPoint &from)
{
    std::vector<StgKey> keys(static_cast<std::size_t>(d.between(2, 6)));
    i32 frame = 0;
    for (StgKey &key : keys) {
        key.frame = frame;
        // Adding the frame to y makes the piece sink by one unit in each frame: keys at 0, 30 and
        // 90 lie 0, 30 and 90 below the start.
        key.position = {Real(from.x + d.between(-40.f, 40.f)), Real(from.y + static_cast<float>(frame)),
                        Real(from.z + d.between(-40.f, 40.f))};
        key.degrees = {Real(d.between(-720.f, 720.f)), Real(d.between(-720.f, 720.f)), Real(d.between(-720.f, 720.f))};
        // At least 1, so the frames rise strictly and no two keys share one.
        frame += d.between(1, 60);
    }
    return keys;
}

StagePiece drawPiece(ThemeDraw &d, const Block &whole)
{
    StagePiece piece = {{whole.place.x, whole.place.y - d.between(0.f, whole.height), whole.place.z}, {}, {}};
    // Built around the origin, with the foot as far below it as the top is above: a radius of 12
    // gives a foot at 3 and a height of 6, from -3 to 3. The piece therefore turns about its own
    // middle.
    piece.net = build({{0, whole.radius / 4, 0}, whole.radius / 3, whole.radius / 2, 4});
    if (d.chance(20))
        d.set(&piece.course, drawCourse(d, piece.place));
    return piece;
}

// A part is one node of a tree that is written in order. The depth given includes the part itself,
// and ends says how many open levels close behind it. Without a mesh the part has nothing but its
// keys.
StageAnimation::Part drawMovingPart(ThemeDraw &d, i32 frames, i32 depth)
{
    constexpr i32 kMostKeys = 6;
    StageAnimation::Part part;
    if (d.chance(80)) {
        const float size = d.between(2.f, 30.f);
        part.mesh = writeStageMesh({{-size, -size, 0}, {size, -size, 0}, {-size, size, 0}, {size, size, 0}},
                                   {static_cast<u8>(d.between(0, 255)), 90, 60}, false);
    }
    for (i32 key = 0, count = d.between(0, kMostKeys); key < count; key++) {
        const auto turn = [&] { return Real(d.between(-kPi, kPi)); };
        part.keys.push_back({{Real(d.between(-20.f, 20.f)), Real(d.between(-40.f, 0.f)), Real(d.between(-20.f, 20.f))},
                             static_cast<u32>(key * frames / std::max(count - 1, 1)),
                             {turn(), turn(), turn(), 1.0_r}});
    }
    part.ends = d.between(0, depth);
    return part;
}

// Returns how many there are.
i32 addAnimations(StageWriter *stage, ThemeDraw &d)
{
    constexpr i32 kMost = 4, kMostParts = 12;
    const i32 count = d.chance(50) ? 0 : d.between(1, kMost);
    std::vector<StageAnimation> animations;
    for (i32 i = 0; i < count; i++) {
        animations.push_back({Canvas(32, 32), {}, static_cast<u16>(d.between(1, 400))});
        i32 depth = 0;
        for (i32 parts = d.between(1, kMostParts); parts > 0; parts--) {
            // The depth grows before the part is drawn and shrinks by what the part closes, so it
            // cannot fall below 0. Three parts that close 0, 0 and 3 levels go through the depths
            // 1, 2 and 3 and end at 0.
            animations.back().parts.push_back(drawMovingPart(d, animations.back().frames, ++depth));
            depth -= animations.back().parts.back().ends;
        }
    }
    // When the animations are left out the count must be 0 too, because addBreakables draws the
    // numbers of animations up to it.
    if (!isThere(d) || !count)
        return 0;
    stage->member(kAnimationsMember, writeStageAnimations(animations));
    return count;
}

void addBreakables(StageWriter *stage, ThemeDraw &d, Land *land, i32 picture)
{
    // Kept out of the drawn flags by the mask below: bits 3, 10, 14 to 28 and 31. Fourteen bits
    // remain.
    constexpr u32 kUnknownFlags = 1 << 3 | 1 << 10 | 0x1FFFC000 | 1u << 31;
    constexpr i32 kMost = 64;
    const i32 count = d.chance(20) ? 0 : d.between(1, kMost), animations = addAnimations(stage, d);
    for (i32 i = 0; i < count; i++) {
        const Block whole = drawBlock(d, land, 50);
        StageBreakable object = {picture, build(whole), {}, {}, 0};
        // The remains stand on the same foot, a little narrower and much lower: a height of 40
        // leaves 12. Otherwise nothing is left of the object.
        if (d.chance(50))
            d.set(&object.broken, build({whole.place, whole.radius * 0.9f, whole.height * 0.3f, whole.corners}));
        // Needs the broken net from above, so this has to follow it: without remains nothing can
        // be solid.
        d.set(&object.isBrokenSolid, !object.broken.empty() && d.chance(50));
        d.set(&object.flags, d.flags(~kUnknownFlags));
        // Drawn from the whole list, so a parent can also stand behind its child. -1 is for
        // objects without one.
        d.set(&object.parent, d.chance(70) ? -1 : d.between(0, count - 1));
        d.set(&object.health, d.between(0, 5000));
        d.set(&object.look, d.chance(80) ? 0 : d.between(1, 2));
        d.set(&object.animation, d.chance(70) ? 0 : d.between(0, animations));
        d.set(&object.fallFrames, d.chance(50) ? 0 : d.between(1, 400));
        for (i32 pieces = d.between(0, 10); pieces > 0; pieces--)
            object.pieces.push_back(drawPiece(d, whole));
        // Asked after the last piece, so that the next object is drawn alike whether this one is
        // kept or not.
        if (isThere(d))
            stage->breakable(object);
    }
}

bool isFree(const Land &land, const ModelPoint &from, const ModelPoint &to)
{
    constexpr float kStep = 5;
    const float length = std::hypot(to.x - from.x, to.y - from.y, to.z - from.z);
    // Walks the line in steps shorter than 5: a length of 95 is cut into steps of 4.75. The added
    // kStep also prevents a division by zero when both places are the same. The walk stops before
    // it reaches the far end.
    for (float part = 0; part < 1; part += kStep / (length + kStep)) {
        if (!land.isFree({std::lerp(from.x, to.x, part), std::lerp(from.y, to.y, part), std::lerp(from.z, to.z, part)}))
            return false;
    }
    return true;
}

// Between places that are near and see each other.
void connect(ThemeDraw &d, const Land &land, std::vector<StageWay> *ways)
{
    constexpr std::size_t kLinks = 8;
    const float reach = d.between(0.2f, 1.f) * land.radius;
    for (std::size_t i = 0; i < ways->size(); i++) {
        // Looks at each pair once and then enters the link on both sides, so that a way always
        // leads back.
        for (std::size_t other = 0; other < i; other++) {
            StageWay &a = (*ways)[i], &b = (*ways)[other];
            // A way that has all its links takes no more, even from nearer places. The walk along
            // the line costs the most and therefore comes last. The reach is measured level,
            // without the height.
            if (a.next.size() == kLinks || b.next.size() == kLinks ||
                std::hypot(a.place.x - b.place.x, a.place.z - b.place.z) > reach || !isFree(land, a.place, b.place))
                continue;
            a.next.push_back(static_cast<i16>(other));
            b.next.push_back(static_cast<i16>(i));
        }
    }
}

void addWays(StageWriter *stage, ThemeDraw &d, const Land &land)
{
    constexpr i32 kMost = 256, kTries = 10;
    std::vector<StageWay> ways(static_cast<std::size_t>(d.between(1, kMost)));
    for (StageWay &way : ways) {
        // After the last try the place is kept even if a block closes it.
        for (i32 i = 0; i < kTries && !land.isFree(way.place); i++) {
            way.place = drawPlace(d, land);
            // At least 10 above the ground, more than the 8 that Land::isFree asks for, so what
            // can still refuse the place is a block.
            way.place.y -= d.between(10.f, 100.f);
        }
        way.isClosed = d.chance(10);
        way.object = d.chance(80) ? -1 : d.between(0, 63);
    }
    // The links need the final places, so all of them are drawn first.
    connect(d, land, &ways);
    if (isThere(d))
        stage->member(kWaysMember, writeWays(ways));
}

// The first point of each is the camera's.
void addPaths(StageWriter *stage, ThemeDraw &d, const Land &land)
{
    const i32 count = d.between(0, 6);
    StgPathTable table{};
    table.count = count;
    table.paths = Ref<StgPath>::at(sizeof table);
    Bytes paths, points;
    // The member holds the table, then the paths, then the points of all paths in one run. Places
    // count from its start, so the size of everything before the points has to be known in
    // advance.
    const std::size_t pointsAt = sizeof table + static_cast<std::size_t>(count) * sizeof(StgPath);
    for (i32 i = 0; i < count; i++) {
        const i32 length = d.between(1, 12);
        // Takes the size of the points before its own are added: if the first path has 3 points,
        // the second begins 3 points further on.
        paths.put(
            StgPath{length, Ref<StgPathPoint>::at(static_cast<u32>(pointsAt + points.size())), d.between(0, 3), 0});
        for (i32 point = 0; point < length; point++) {
            const ModelPoint place = drawPlace(d, land);
            StgPathPoint made{};
            // Drawn towards the middle by the factor 0.7, while the height is still that of the
            // ground at the place before.
            made.position = {Real(place.x * 0.7f), Real(place.y - d.between(10.f, 150.f)), Real(place.z * 0.7f),
                             Real(1.f)};
            made.rotation.y = Real(d.between(-kPi, kPi));
            points.put(made);
        }
    }
    if (isThere(d))
        stage->member(24, Bytes().put(table).add(paths).add(points));
}

void drawCurve(ThemeDraw &d, u8 (&points)[3][2])
{
    u8 places[] = {static_cast<u8>(d.between(0, 255)), static_cast<u8>(d.between(0, 255)),
                   static_cast<u8>(d.between(0, 255))};
    // The first number of each point must not fall along the curve: 200, 30 and 90 become 30, 90
    // and 200. Equal ones may follow each other. The second number is free.
    std::ranges::sort(places);
    for (i32 i = 0; i < 3; i++) {
        d.set(&points[i][0], places[i]);
        d.set(&points[i][1], d.between(0, 255));
    }
}

void addFilters(StageWriter *stage, ThemeDraw &d)
{
    StgFogBlock fog = {0, {{0, 0}, {160, 20}, {255, 255}}};
    d.set(&fog.flags, d.flags(StgFogBlock::kEnabled | StgFogBlock::kKeepsLast));
    drawCurve(d, fog.points);
    if (d.chance(80))
        stage->list(kInfoFog, 1, Bytes().put(fog));

    Bytes tints;
    for (i32 i = 0; i < 2; i++) {
        StgTintBlock tint = {0, 128, 128, 128, 150, {{0, 0}, {200, 60}, {255, 255}}};
        d.set(&tint.flags, d.flags(StgTintBlock::kEnabled | StgTintBlock::kAdds | StgTintBlock::kKeepsLast));
        for (u8 *part : {&tint.r, &tint.g, &tint.b, &tint.strength})
            d.set(part, d.between(0, 255));
        drawCurve(d, tint.points);
        // Both tints are written, each beginning on a multiple of 16, even if the count below then
        // names just one.
        tints.put(tint).align(16);
    }
    if (d.chance(80))
        stage->list(kInfoTint, d.between(1, 2), tints);

    StgHazeBlock haze = {0, 0x80808080, {{100, 0}, {200, 50}, {255, 200}}, 20, 50, 24, 16, 3, {}, Real(0.2f)};
    d.set(&haze.flags, d.flags(StgHazeBlock::kEnabled));
    d.set(&haze.colour, d.bits());
    drawCurve(d, haze.points);
    d.set(&haze.columns, d.between(0, 20));
    d.set(&haze.rows, d.between(0, 50));
    d.set(&haze.reachX, d.between(0, 255));
    d.set(&haze.reachY, d.between(0, 255));
    // Starts at 1, unlike the columns and rows, which may be 0.
    d.set(&haze.interval, d.between(1, 255));
    d.set(&haze.speed, d.between(0.f, 1.f));
    if (d.chance(80))
        stage->list(kInfoHaze, 1, Bytes().put(haze));

    StgGlareBlock glare = {0, 4, 128, 0, 64, 128};
    d.set(&glare.flags, d.flags(StgGlareBlock::kEnabled | StgGlareBlock::kFollowsLight));
    d.set(&glare.step, d.between(0, 32));
    for (u8 *part : {&glare.most, &glare.least, &glare.floor, &glare.alpha})
        d.set(part, d.between(0, 255));
    if (d.chance(80))
        stage->list(kInfoGlare, 1, Bytes().put(glare));
    if (d.chance(50))
        stage->list(kInfoTintColours, 1, Bytes().u32s({d.bits(), d.bits()}));
}

// Of the water and the floors that shine.
void addSurfaceLight(StageWriter *stage, ThemeDraw &d)
{
    StgSurfaceLight light{};
    // y is at least 0.1, so the direction always leads downwards and its length cannot be 0. These
    // fields are assigned directly because the whole record is kept or left out at once.
    light.direction = {Real(d.between(-1.f, 1.f)), Real(d.between(0.1f, 1.f)), Real(d.between(-1.f, 1.f))};
    light.shine = Real(d.between(0.f, 2.f));
    light.fadeDistance = d.chance(20) ? 0.0_r : Real(d.between(1.f, 3000.f));
    light.speed = static_cast<u16>(d.between(0, 16));
    light.strength = static_cast<u8>(d.flags(1));
    for (u8 *part : {&light.colour[0], &light.colour[1], &light.colour[2], &light.colour[3], &light.ambient[0],
                     &light.ambient[1], &light.ambient[2], &light.ambient[3]})
        *part = static_cast<u8>(d.between(0, 255));
    if (d.chance(50) && isThere(d))
        stage->list(kInfoSurfaceLight, 1, Bytes().put(light));
}

// What is seen of the stage before the fight.
void addIntroduction(StageWriter *stage, ThemeDraw &d, const Land &land)
{
    for (const i32 member : {3, 4, 5}) {
        const auto view = [&] {
            ModelPoint eye = drawPlace(d, land);
            eye.y -= d.between(5.f, 200.f);
            return CameraView{eye, d.between(-kPi, kPi), d.between(-1.f, 1.f)};
        };
        // Two separate views, the first drawn before the second. Both and the frames are drawn
        // before it is decided whether the member is written.
        const CameraView from = view(), to = view();
        const float frames = d.between(1.f, 60.f);
        if (d.chance(30) && isThere(d))
            stage->member(member, writeCameraRun(frames, from, to));
    }
}

void addDust(StageWriter *stage, ThemeDraw &d)
{
    u32 isOn = 0;
    d.set(&isOn, d.chance(70));
    // Written even when the dust is off, in which case the first number is 0. The order of the
    // calls is the layout of the record: 24 bytes.
    stage->list(kInfoDustColours, 1,
                Bytes()
                    .u32s({isOn, d.bits(), d.bits()})
                    .put(d.between(0.f, 5.f))
                    .put(d.between(0.f, 2.f))
                    .put(static_cast<i16>(d.between(1, 1000)))
                    .u8s({d.between(0, 255), d.between(0, 255)}));
}

void addAir(StageWriter *stage, ThemeDraw &d)
{
    if (d.chance(50)) {
        addPetals(stage);
        StgWeather weather{};
        // Sets the three axes one by one, so that a single direction of the wind can be left out.
        for (Real Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z})
            d.set(&(weather.wind.*axis), d.between(-3.f, 3.f));
        d.set(&weather.size, d.between(0.1f, 4.f));
        d.set(&weather.state, d.chance(90) ? StgWeather::kEnabled : 0);
        d.set(&weather.flags, d.flags(StgWeather::kEndsAtGround | StgWeather::kPaleBelow));
        d.set(&weather.count, d.between(0, 30));
        stage->list(kInfoWeather, 1, Bytes().put(weather));
    }
    if (d.chance(50) && isThere(d))
        addClouds(stage, {255, 255, 255});
    if (d.chance(30) && isThere(d))
        addThunderstorm(stage);
    if (d.chance(70) && isThere(d))
        addBoundaryWall(stage, {110, 190, 255});
    if (d.chance(70) && isThere(d))
        addSparkle(stage);
}

std::vector<ModelPoint> drawPlaces(ThemeDraw &d, const Land &land, i32 most)
{
    std::vector<ModelPoint> places;
    for (i32 count = d.chance(50) ? 0 : d.between(1, most); count > 0; count--)
        places.push_back(drawPlace(d, land));
    return places;
}

void addLakeAndVents(StageWriter *stage, ThemeDraw &d, const Land &land)
{
    StageVents vents = {drawPlaces(d, land, 20), drawPlaces(d, land, 20), drawPlaces(d, land, 20)};
    if (d.chance(50))
        addVents(stage, vents, {90, 90, 90}, {220, 200, 160});
    Lake lake = {0, land.reach(), 66, {0.48f, -0.8f, -0.36f}};
    // With hills of 100 this goes from -140, above the highest slopes, to 110, just below the
    // lowest: the water can cover everything or stay hidden.
    d.set(&lake.height, d.between(-land.hills - 40, land.hills + 10));
    d.set(&lake.shore, d.between(1.f, land.radius));
    if (d.chance(40))
        addLake(stage, lake);
    else if (d.chance(30))
        stage->water(lake.height); // that nobody sees
}

// Changes the places of one kind directly in the written file. Their position counts from the
// start of the record, and Place must be the type that belongs to the kind, since nothing here
// checks it.
template <class Place, class Change>
void eachVent(StgFxRes *vents, i32 kind, Change change)
{
    const StgFxRes::List &list = vents->lists[kind];
    auto *places = reinterpret_cast<Place *>(reinterpret_cast<u8 *>(vents) + list.places.address());
    std::for_each(places, places + list.count, change);
}

void drawVents(ThemeDraw &d, StgFxRes *vents)
{
    eachVent<StgGeyserPlace>(vents, 0, [&](StgGeyserPlace &geyser) {
        d.set(&geyser.halfWidth, d.between(1.f, 60.f));
        d.set(&geyser.length, d.between(1.f, 1000.f));
        d.set(&geyser.scroll, d.between(-0.5f, 0.5f));
        d.set(&geyser.holdFrames, d.between(0, 600));
        // At least one frame, while holding and resting may take none.
        d.set(&geyser.riseFrames, d.between(1, 600));
        d.set(&geyser.restFrames, d.between(0, 600));
        for (u8 &part : geyser.colour)
            d.set(&part, d.between(0, 255));
    });
    eachVent<StgSmokePlace>(vents, 1, [&](StgSmokePlace &smoke) {
        // Goes past 1 on purpose of range: both smaller and greater factors occur.
        d.set(&smoke.drag, d.between(0.5f, 1.1f));
        d.set(&smoke.size, d.between(0.1f, 10.f));
        d.set(&smoke.speed, d.between(0.1f, 10.f));
        d.set(&smoke.life, d.between(1, 300));
        d.set(&smoke.rarity, d.between(1, 30));
        for (u8 &part : smoke.colour)
            d.set(&part, d.between(0, 255));
    });
    eachVent<StgSteamPlace>(vents, 2, [&](StgSteamPlace &steam) {
        d.set(&steam.speed, d.between(0.f, 20.f));
        d.set(&steam.lift, d.between(-1.f, 1.f));
        d.set(&steam.size, d.between(0.1f, 10.f));
        d.set(&steam.life, d.between(1, 200));
        for (u8 &part : steam.colour)
            d.set(&part, d.between(0, 255));
    });
}

void drawSurfaces(ThemeDraw &d, SurfBlock *block)
{
    constexpr u32 kFlags = SurfMesh::kAdds | 0x10 | SurfMesh::kHidden | SurfMesh::kWaves | SurfMesh::kPulses |
                           SurfMesh::kOnlyNear | SurfMesh::kUnsorted | SurfMesh::kShines;
    d.set(&block->look.shine, d.between(0.f, 2.f));
    d.set(&block->look.speed, d.between(0, 16));
    d.set(&block->look.fadeDistance, d.chance(50) ? 0.f : d.between(1.f, 3000.f));
    // The position of the meshes counts from the set inside the block, not from the block itself.
    auto *meshes = reinterpret_cast<SurfMesh *>(reinterpret_cast<u8 *>(&block->set) + block->set.meshes);
    for (i32 i = 0; i < block->set.meshCount; i++) {
        d.set(&meshes[i].flags, d.flags(d.flags(kFlags)));
        d.set(&meshes[i].sSpeed, d.between(-0.1f, 0.1f));
        d.set(&meshes[i].tSpeed, d.between(-0.1f, 0.1f));
        d.set(&meshes[i].rowBias, d.between(-100, 100));
    }
}

// Anywhere where they may be.
void drawStarts(StageWriter *stage, ThemeDraw &d, const Land &land)
{
    // Keeps both starts inside. On a ring the limit is 112, so the middle between them is at most
    // 67.2 away and a start at most 117.2, well within 280. On the smallest land of 250 it is 90 +
    // 50 = 140.
    const float limit = land.hasRing ? 0.4f * kRing : land.shore() - 100, reach = d.between(10.f, 50.f),
                away = d.between(0.f, 0.6f * limit);
    const float angle = d.between(0.f, 2 * kPi), turn = d.between(0.f, 2 * kPi);
    const float x = away * std::sin(angle), z = away * std::cos(angle);
    // The starts lie on opposite sides of their middle, twice the reach apart, which is 20 to 100.
    const float dx = reach * std::sin(turn), dz = reach * std::cos(turn);
    if (isThere(d))
        stage->startsAt({x - dx, 0, z - dz}, {x + dx, 0, z + dz});
}

// What surrounds an island. Whoever falls there reaches no ground.
void addPit(StageWriter *stage, const Land &land)
{
    constexpr u32 kBottomless = 0x40;
    const float reach = 1.2f * land.radius, y = land.bottom();
    // The rows run in the same order as those of layLand, from +z to -z. There is a barrier but no
    // scenery.
    stage->barrier({{{{-reach, y, reach}, kWhite, 0, 0}, {{reach, y, reach}, kWhite, 0, 0}},
                    {{{-reach, y, -reach}, kWhite, 0, 0}, {{reach, y, -reach}, kWhite, 0, 0}}},
                   kBottomless);
}

// Level ground, and a platform that nothing else stands on.
void addRing(StageWriter *stage, ThemeDraw &d, Land *land, i32 picture)
{
    // Makes drawPlace start at 392 from the middle. Blocks are at most 80 in radius, so they stay
    // clear of the platform, which ends at 280. The ring itself is not among the blocks.
    land->hasRing = true;
    land->hills = land->terrace = land->island = 0;
    // Leaves room around the ring: the land is at least 560 in radius.
    land->radius = std::max(land->radius, 2 * kRing);
    Block ring = {{0, 0, 0}, kRing, 14, 12};
    d.set(&ring.height, d.between(11.f, 40.f));
    stage->solid(picture, build(ring), StageWriter::kRing);
}

StageWriter drawStage(ThemeDraw &d, bool hasRing)
{
    StageWriter stage;
    Land land = drawLand(d);
    const i32 picture = stage.texture(Canvas(32, 32, {104, 158, 66}).fill(0, 0, 16, 16, {150, 140, 120}));
    const i32 other = stage.texture(Canvas(32, 32, {150, 140, 120}));
    const float period = d.between(0.f, 8.f);
    stage.animate({picture, other, picture}, static_cast<u16>(d.flags(~0u)), period);
    // Has to come before the ground is laid, because it levels the land and may widen it.
    if (hasRing)
        addRing(&stage, d, &land, picture);
    stage.solid(picture, layLand(land));
    if (land.island > 0)
        addPit(&stage, land);
    addBlocks(&stage, d, &land, picture);
    addBreakables(&stage, d, &land, picture);
    // Follows all the blocks and breakables, since the ways are drawn around them. Stages with a
    // ring get none.
    if (!hasRing)
        addWays(&stage, d, land);
    addPaths(&stage, d, land);
    addAir(&stage, d);
    addFilters(&stage, d);
    addSurfaceLight(&stage, d);
    addIntroduction(&stage, d, land);
    addDust(&stage, d);
    addLakeAndVents(&stage, d, land);

    float top = -300, bottom = land.hills + 20;
    // A block can be lifted by 150 and be 160 high, which puts its top 310 above its ground; 350
    // is more than that.
    d.set(&top, -land.hills - d.between(350.f, 1500.f)); // above all that they can stand on
    // Below the lowest ground, but above the pit of an island, which lies at hills + 300.
    d.set(&bottom, land.hills + d.between(1.f, 200.f));
    stage.limits(land.radius, top, bottom);
    i32 zones = 1;
    float margin = 20;
    d.set(&zones, d.chance(30) ? 1 : d.between(2, 6));
    d.set(&margin, d.chance(50) ? 0.f : d.between(1.f, 40.f));
    stage.zones(zones, margin);
    drawStarts(&stage, d, land);
    i32 next = -1, transition = 0;
    d.set(&next, d.between(-1, kStages - 1));
    d.set(&transition, d.between(0, kTransitions - 1));
    stage.leadsTo(next, transition);
    return stage;
}

StageLook drawLook(ThemeDraw &d, i32 number)
{
    StageLook look = {number, kWhite, {20, 20, 30, 64}, {90, 80, 70, 40}, {0.48f, -0.8f, -0.36f}};
    for (Colour *colour : {&look.light, &look.shade, &look.dust}) {
        for (u8 *part : {&colour->r, &colour->g, &colour->b, &colour->a})
            d.set(part, d.between(0, 255));
    }
    const float height = d.between(0.f, kPi / 2), round = d.between(0.f, 2 * kPi);
    // Always of length 1 and never below the horizon: a height of kPi / 2 gives 0, -1, 0. Set as a
    // whole, because single axes left out would change the length.
    d.set(&look.sun,
          ModelPoint{std::cos(height) * std::sin(round), -std::sin(height), std::cos(height) * std::cos(round)});
    return look;
}

bool hasMember(OtherDisc &disc, i32 file, i32 member)
{
    const auto *places = reinterpret_cast<const u32 *>(disc.file(file).data());
    // A member ends where the next one begins, so two equal places mean that it is empty.
    return places[member] != places[member + 1];
}

// Some blow in another direction each time.
void drawClouds(ThemeDraw &d, StgScroll *clouds)
{
    d.set(&clouds->repeat, d.between(1, 20));
    d.set(&clouds->speed, d.between(0, 1000));
    d.set(&clouds->direction, d.chance(30) ? -1 : d.between(0, 360));
}

template <class T>
T *itemsOf(StgInfo *info, StgInfoList list)
{
    // The items are found by their distance from the start of the info; the caller must name the
    // type that the list holds.
    return reinterpret_cast<T *>(reinterpret_cast<u8 *>(info) + info->lists[list].items.address());
}

void drawInfo(ThemeDraw &d, StgInfo *info)
{
    constexpr u32 kFlags = 1 << 3 | 1 << 4; // blurs when the camera turns, has a moon
    constexpr float kFarthest = 80;         // every ring is larger
    // Where fighters change and where they pose at the end: not only between the starts.
    for (const StgInfoList list : {kInfoRestart, kInfoCentre}) {
        auto *place = itemsOf<StgPlace>(info, list);
        // Each axis goes up to 80, so the farthest corner is about 113 from the middle, still on a
        // ring of 280.
        for (Real *axis : {&place->position.x, &place->position.z, &place->facing.x, &place->facing.z})
            d.set(axis, d.between(-kFarthest, kFarthest));
    }
    d.set(&info->lists[kInfoRestart].count, d.between(1, 2));
    d.set(&info->lists[kInfoLightColours].count, d.chance(80));
    d.set(&itemsOf<Vec4>(info, kInfoLightDirection)->w, d.between(0.f, 20.f)); // of the breeze
    auto *flags = itemsOf<u32>(info, kInfoFlags);
    // Adds to the flags that the writer has set and takes none away.
    d.set(flags, *flags | d.flags(kFlags));
}

void drawStageFile(OtherDisc &disc, ThemeDraw &d, i32 number)
{
    constexpr i32 kClouds = 7, kSurfaces = 13, kVents = 19;
    const i32 file = kStageFile + number;
    // The file must be written before anything below can change it in place. The members tested
    // there exist only if drawStage has added them.
    disc.file(file) = drawStage(d, std::ranges::count(kRingStages, number)).write(drawLook(d, number));
    if (hasMember(disc, file, kClouds))
        drawClouds(d, disc.record<StgScroll>(file, kClouds));
    if (hasMember(disc, file, kVents))
        drawVents(d, disc.record<StgFxRes>(file, kVents));
    if (hasMember(disc, file, kSurfaces))
        drawSurfaces(d, disc.record<SurfBlock>(file, kSurfaces));
    drawInfo(d, disc.record<StgInfo>(file, 2));
}

void drawStages(OtherDisc &disc, ThemeDraw &d)
{
    for (i32 i = 1; i < kTransitions; i++)
        disc.lend(kTransitionFile + i, kTransitionFile);
    for (i32 number = 0; number < kStages + kMenuStages; number++)
        drawStageFile(disc, d, number);
    for (i32 number = 0; number < kStages; number++) {
        // Copied after the loop above, so that both files hold the same finished stage. The menu
        // stages have no such copy.
        disc.file(kSplitStageFile + number) = disc.file(kStageFile + number);
        // Leaves out stage 1, whose ambience is the sample itself.
        if (kAmbience + number != kSampleAmbience)
            disc.lend(kAmbience + number, kSampleAmbience);
    }
}

const DiscTheme stages("stages", drawStages);

} // namespace

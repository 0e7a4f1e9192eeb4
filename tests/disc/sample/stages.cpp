// The stages: a village green with a mill, at different times of the day, and the dunes by the sea.
#include "stages/file/info.h"
#include "tests/disc/adx.h"
#include "tests/disc/burst.h"
#include "tests/disc/lake.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/sample.h"
#include "tests/disc/sound_bank.h"
#include "tests/disc/stage_effects.h"
#include "tests/disc/stage_ways.h"
#include "tests/disc/stage_weather.h"
#include "tests/disc/tone.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <list>
#include <numbers>

namespace {

// Builds stages by calculation: pictures are painted on canvases, shapes are nets of vertices in
// rows, and writeStage() hands both to a StageWriter, which turns them into a file. What differs
// between stages is gathered in an Hour, whose fields choose colours, weather, dunes, a sunken
// ground or a ring, so one path of steps serves them all. Upwards is negative y throughout. Where
// chance seems to rule, scatter() gives fixed values, so the bumps and marks come out the same
// each time. At the end listFiles() ties Hours to file numbers and lets stages without an Hour
// share a file.
constexpr float kPi = std::numbers::pi_v<float>;
// Half the side of the finely laid ground, half the side of the plaza, the radius of the wall and
// the reach of fields and sky. The wall with its thickness of 8 ends at 433, inside the 500 of the
// green.
constexpr float kGreen = 500, kPlaza = 100, kWall = 425, kHorizon = 1000;

// Squares that reach behind the camera aren't drawn, so larger ones would leave holes before its feet.
constexpr float kSquare = 12.5f;

// The light of a time of the day: the sky from its top to the horizon, and what everything on the ground is tinted
// with.
struct Hour {
    Colour top, horizon, hills;
    Colour light;
    // Gets the Hour itself, so that the weather can take colours from it. A plain function
    // pointer, which a constexpr Hour can hold.
    void (*addWeather)(StageWriter *stage, const Hour &hour);
    float depth = 0; // of the ground round the plaza
    bool hasDunes = false;
    bool hasRing = false;
};

void addNoonHeat(StageWriter *stage, const Hour &)
{
    addHotAir(stage);
    addClouds(stage, {255, 255, 255});
    addPetals(stage);
}

void addBeachHeat(StageWriter *stage, const Hour &)
{
    addHotAir(stage);
    addClouds(stage, {255, 255, 255});
}

void addEveningMist(StageWriter *stage, const Hour &hour)
{
    addMist(stage);
    addDistance(stage, hour.horizon);
}

// The miller cooks, and the hot springs are awake.
void addEveningSteam(StageWriter *stage, const Hour &hour)
{
    addEveningMist(stage, hour);
    addVents(stage, {{{250, 0, 190}, {-210, 0, 160}}, {{-150, -172, 520}}, {{225, 0, 215}, {-190, 0, 130}}},
             mix(hour.hills, hour.horizon, 0.3f), hour.horizon);
}

void addNightStorm(StageWriter *stage, const Hour &hour)
{
    addEveningMist(stage, hour);
    addThunderstorm(stage);
}

// Has a length of 1 (0.2304 + 0.64 + 0.1296) and points upwards. The lake and the stage itself are
// given the same one, so they agree on where the sun is.
constexpr ModelPoint kSun = {0.48f, -0.8f, -0.36f};

void addLakeWeather(StageWriter *stage, const Hour &hour)
{
    addClouds(stage, mix(hour.horizon, {255, 255, 255}, 0.6f));
    addLake(stage, {.height = 6, .reach = kWall, .shore = 66, .sun = kSun});
}

constexpr Hour kNoon = {{56, 120, 214}, {190, 222, 244}, {96, 150, 92}, {128, 128, 128, 128}, addNoonHeat};
constexpr Hour kEvening = {{74, 66, 140}, {250, 176, 110}, {104, 92, 96}, {136, 112, 96, 128}, addEveningSteam};
constexpr Hour kNight = {{10, 14, 44}, {52, 70, 120}, {26, 40, 56}, {64, 76, 112, 128}, addNightStorm};

constexpr Hour kBeach = {.top = {64, 132, 220},
                         .horizon = {204, 230, 246},
                         .hills = {222, 190, 128},
                         .light = {132, 128, 120, 128},
                         .addWeather = addBeachHeat,
                         .hasDunes = true};
constexpr Hour kNightBeach = {.top = {10, 14, 44},
                              .horizon = {60, 74, 118},
                              .hills = {62, 62, 80},
                              .light = {68, 76, 108, 128},
                              .addWeather = addNightStorm,
                              .hasDunes = true};

// Who leaves the ring of these has lost, so nothing else stands in the way.
constexpr Hour withRing(Hour hour)
{
    hour.hasRing = true;
    return hour;
}
constexpr Hour kTournament = withRing(kNoon), kFinals = withRing(kEvening);

constexpr Hour kFlood = {{70, 140, 220}, {206, 232, 240}, {88, 140, 104}, {128, 128, 128, 128}, addLakeWeather, 30};

struct StageHour {
    i32 stage;
    // A reference, so the Hour must outlive the table and the functions that listFiles() makes
    // from it. The constants above do.
    const Hour &hour;
};
constexpr StageHour kStages[] = {
    {1, kBeach},    {2, kEvening}, {4, kTournament}, {5, kFlood}, {6, kNightBeach},
    {16, kEvening}, {25, kNight},  {27, kFinals},    {29, kNoon},
};

// Behind the wishes, by who comes, and behind the fighters that are only shown.
constexpr StageHour kMenuStages[] = {{1558, kNight}, {1559, kNight}, {1560, kEvening}, {1561, kNoon}};

// Turns neighbouring numbers into values that look unrelated. Shifts bind tighter than ^, and the
// u32 arithmetic may wrap. No state is kept: the same number gives the same value, in whatever
// order it is asked for.
u32 scatter(u32 number)
{
    number = (number ^ 61 ^ number >> 16) * 9;
    number = (number ^ number >> 4) * 0x27D4EB2D;
    return number ^ number >> 15;
}

// Little marks all over a picture, so that one sees oneself move.
void sprinkle(Canvas *canvas, i32 count, float size, Colour colour, u32 seed)
{
    for (i32 i = 0; i < count; i++) {
        // Marks use the numbers from seed to seed + count - 1. The calls for one picture keep
        // their seeds further apart than that: 260 marks from 1 end at 260, and the next begin at
        // 900. Overlapping ones would put marks on the same spots.
        const u32 place = scatter(seed + static_cast<u32>(i));
        canvas->disc(static_cast<float>(place % canvas->width()), static_cast<float>(place / 1024 % canvas->height()),
                     size, colour);
    }
}

Canvas drawGrass()
{
    Canvas grass(128, 128, {104, 158, 66});
    grass.fill(0, 0, 64, 64, {92, 146, 58}).fill(64, 64, 128, 128, {92, 146, 58}); // as it was mown
    sprinkle(&grass, 260, 1.2f, {78, 130, 48}, 1);
    sprinkle(&grass, 160, 1, {136, 184, 84}, 900);
    sprinkle(&grass, 7, 1.6f, {250, 246, 232}, 2000);
    sprinkle(&grass, 4, 1.6f, {246, 206, 70}, 3000);
    return grass;
}

// Ripples of the wind, and a little marram grass.
Canvas drawSand()
{
    constexpr i32 kSize = 128, kRipples = 8;
    Canvas sand(kSize, kSize, {228, 200, 142});
    for (i32 y = 0; y < kSize; y++) {
        for (i32 x = 0; x < kSize; x++) {
            const float along = 2 * kPi * static_cast<float>(x) / kSize;
            // A whole number of ripples, and one whole wave along them, so that the picture
            // continues into itself when it is repeated.
            const float across = 2 * kPi * kRipples * static_cast<float>(y) / kSize;
            // The inner sine bends a ripple by up to 2 of its 6.28, about a third of its width.
            // Halving and adding 0.5 brings the result to 0 to 1 for mix().
            const float light = std::sin(across + 2 * std::sin(along)) / 2 + 0.5f;
            sand.fill(x, y, x + 1, y + 1, mix({216, 186, 126}, {238, 214, 160}, light));
        }
    }
    sprinkle(&sand, 220, 0.8f, {202, 170, 112}, 31);
    sprinkle(&sand, 9, 1.8f, {150, 168, 92}, 700);
    return sand;
}

// Bricks or slabs in rows, every second one shifted.
Canvas drawStones(i32 rows, Colour stone, Colour joint)
{
    constexpr i32 kSize = 128;
    Canvas canvas(kSize, kSize, joint);
    const i32 height = kSize / rows, width = kSize / 2;
    for (i32 row = 0; row < rows; row++) {
        // Starts left of the picture, as odd rows are shifted by half a stone: with a width of 64
        // the stone at -1 begins at -32 and fills the first 32 pixels, while the one at 1 is cut
        // off at the right edge.
        for (i32 column = -1; column < 2; column++) {
            const i32 left = column * width + (row % 2) * width / 2, top = row * height;
            // Columns -1 and 1 give the same number here, so the two halves of a stone that is cut
            // by the edge have one shade and fit together when the picture is repeated. The light
            // stays below 0.2.
            const float light = static_cast<float>(scatter(static_cast<u32>(row * 2 + (column & 1))) % 100) / 500;
            const Colour colour = mix(stone, {255, 250, 235}, light);
            canvas.fill(std::max(left + 2, 0), top + 2, std::min(left + width - 2, kSize), top + height - 2, colour);
        }
    }
    sprinkle(&canvas, 120, 1, mix(stone, joint, 0.4f), 77);
    return canvas;
}

Canvas drawRock()
{
    Canvas rock(128, 64, {150, 148, 146});
    sprinkle(&rock, 60, 5, {140, 138, 138}, 11);
    sprinkle(&rock, 140, 1.5f, {118, 116, 120}, 400);
    sprinkle(&rock, 90, 1.2f, {184, 182, 174}, 800);
    sprinkle(&rock, 14, 3, {116, 140, 84}, 1300); // moss
    return rock;
}

Canvas drawStraw()
{
    Canvas straw(128, 64, {222, 184, 88});
    for (i32 i = 0; i < 64; i += 4)
        straw.fill(0, i, 128, i + 1, i % 16 ? Colour{198, 156, 66} : Colour{160, 112, 48});
    sprinkle(&straw, 90, 1, {244, 214, 128}, 5);
    return straw;
}

Canvas drawSky(const Hour &hour)
{
    constexpr i32 kWidth = 512, kHeight = 256, kHorizonRow = 216;
    Canvas sky(kWidth, kHeight);
    sky.shade(0, 0, kWidth, kHorizonRow, hour.top, hour.horizon);
    sky.disc(380, 70, 13, mix(hour.horizon, {255, 252, 224}, 0.85f));
    for (u32 cloud = 0; cloud < 6; cloud++) {
        const auto x = static_cast<float>(40 + 80 * cloud + scatter(cloud) % 30);
        const auto y = static_cast<float>(96 + scatter(cloud + 50) % 60);
        for (i32 puff = -2; puff <= 2; puff++)
            sky.disc(x + 11 * static_cast<float>(puff), y - static_cast<float>(puff % 2 ? 2 : 5),
                     static_cast<float>(11 - 3 * std::abs(puff)), mix(hour.horizon, {255, 255, 255}, 0.6f));
    }
    for (i32 x = 0; x < kWidth; x++) {
        const float turn = 2 * kPi * static_cast<float>(x) / kWidth;
        // Whole waves per turn, 3, 7 and 5, let the hills meet where the picture closes. The far
        // ones rise 4 to 24 pixels over the horizon; the near ones, 2 to 10, are painted over
        // them.
        const auto far = static_cast<i32>(14 + 6 * std::sin(3 * turn) + 4 * std::sin(7 * turn + 1));
        const auto near = static_cast<i32>(6 + 4 * std::sin(5 * turn + 2));
        sky.fill(x, kHorizonRow - far, x + 1, kHeight, mix(hour.hills, hour.horizon, 0.45f));
        sky.fill(x, kHorizonRow - near, x + 1, kHeight, hour.hills);
    }
    return sky;
}

Colour tinted(const Hour &hour, float light)
{
    const auto lit = [=](u8 value) { return static_cast<u8>(std::min(static_cast<float>(value) * light, 255.f)); };
    return {lit(hour.light.r), lit(hour.light.g), lit(hour.light.b), 128};
}

// y counts from the centre of the shape. A radius of 0 closes it to a point; such a ring at the
// same y as the next makes a flat lid.
struct Ring {
    float y, radius;
};

// What a potter's wheel makes, from its top to its bottom, lit from one side. Rough ones are rocks.
struct Turned {
    ModelPoint center;
    std::vector<Ring> rings;
    i32 sides;
    float repeat = 1; // of the picture round it
    float rough = 0;
};

// Gives one row for each ring with sides + 1 vertices in it: the last stands where the first does
// but has the other end of the picture. Needs two rings or more, as the height in the picture is
// the ring's number divided by the number of the last.
StageNet turn(const Hour &hour, const Turned &shape)
{
    StageNet net;
    const auto last = static_cast<float>(shape.rings.size() - 1);
    for (const Ring &ring : shape.rings) {
        std::vector<StageVertex> row;
        for (i32 side = 0; side <= shape.sides; side++) {
            const float round = 2 * kPi * static_cast<float>(side) / static_cast<float>(shape.sides);
            // The remainder gives the last vertex the bump of the first, or rough shapes would
            // gape there. The 40 keeps the numbers of the rings apart as long as there are no more
            // than 40 sides.
            const u32 number = static_cast<u32>(side % shape.sides) + 40 * static_cast<u32>(net.size());
            const float bump = 1 + shape.rough * (static_cast<float>(scatter(number) % 100) / 50 - 1);
            const float radius = ring.radius * bump;
            row.push_back({{shape.center.x + radius * std::sin(round), shape.center.y + ring.y,
                            shape.center.z - radius * std::cos(round)},
                           tinted(hour, 0.85f + 0.3f * std::sin(round + 0.6f)),
                           shape.repeat * static_cast<float>(side) / static_cast<float>(shape.sides),
                           static_cast<float>(net.size()) / last});
        }
        net.push_back(row);
    }
    return net;
}

// Dunes rise behind the wall only.
float groundAt(const Hour &hour, float x, float z)
{
    constexpr float kShore = 60, kSlope = 50;
    constexpr float kDunes = 110, kDuneSlope = 200, kWave = 70;
    if (hour.hasDunes) {
        // Measured by the larger coordinate, as the green is a square: flat up to 500, at full
        // rise from 700 on. The result is negative, so dunes go up, by 110 at most. An Hour with
        // dunes makes no use of its depth.
        const float rise = std::clamp((std::max(std::abs(x), std::abs(z)) - kGreen) / kDuneSlope, 0.f, 1.f);
        return -kDunes * rise * (0.5f + std::sin(z / kWave + 1.5f * std::sin(x / kWave / 2)) / 2);
    }
    const float radius = std::hypot(x, z);
    // A basin round the plaza: level up to a radius of 60, full depth from 110 to 370 and level
    // again from 420, so that the wall at 425 doesn't stand in it. A depth of 0 gives level
    // ground.
    return hour.depth * std::clamp(std::min(radius - kShore, kWall - 5 - radius) / kSlope, 0.f, 1.f);
}

// Seen from above: from the far edge to the near one.
StageNet layGround(const Hour &hour, ModelPoint from, ModelPoint to, float square)
{
    // The picture repeats every 50 units of the world, not of the piece, so neighbouring pieces
    // continue each other.
    constexpr float kPicture = 50;
    StageNet net;
    // The steps have to meet the end exactly, or the last row is missing. Squares of 12.5, 25 and
    // 100 are exact as floats and divide the lengths used here.
    for (float z = to.z; z >= from.z; z -= square) {
        std::vector<StageVertex> row;
        for (float x = from.x; x <= to.x; x += square)
            row.push_back({{x, groundAt(hour, x, z), z}, tinted(hour, 1), x / kPicture, -z / kPicture});
        net.push_back(row);
    }
    return net;
}

void addGround(StageWriter *stage, const Hour &hour)
{
    const i32 grass = stage->texture(hour.hasDunes ? drawSand() : drawGrass());
    const i32 slabs = hour.hasDunes ? grass : stage->texture(drawStones(4, {206, 196, 174}, {150, 138, 118}));
    for (float z = -kGreen; z < kGreen; z += kPlaza) {
        for (float x = -kGreen; x < kGreen; x += 2 * kPlaza) {
            // Pieces are 200 wide and 100 deep, so two of them make the plaza, with x from -100 to
            // 100 and z from -100 to 0 and from 0 to 100. Comparing floats works because x takes
            // whole numbers: -500, -300, -100 and so on.
            const bool isPlaza = !hour.hasRing && x == -kPlaza && z >= -kPlaza && z < kPlaza;
            stage->scenery(isPlaza ? slabs : grass,
                           layGround(hour, {x, 0, z}, {x + 2 * kPlaza, 0, z + kPlaza}, kSquare));
        }
    }
    stage->barrier(layGround(hour, {-kGreen, 0, -kGreen}, {kGreen, 0, kGreen}, 2 * kSquare)); // also takes shadows
    // Fields up to the hills.
    for (const float sign : {-1.f, 1.f}) {
        const float near = sign * kGreen, far = sign * kHorizon;
        const float low = std::min(near, far), high = std::max(near, far);
        stage->scenery(grass, layGround(hour, {-kHorizon, 0, low}, {kHorizon, 0, high}, 100));
        stage->scenery(grass, layGround(hour, {low, 0, -kGreen}, {high, 0, kGreen}, 100));
    }
}

constexpr float kRing = 200, kRingHeight = 14;

// A platform of slabs. Fighters stay above it until somebody throws them out.
void addRing(StageWriter *stage, const Hour &hour)
{
    const i32 slabs = stage->texture(drawStones(4, {226, 214, 190}, {168, 150, 126}));
    const i32 bricks = stage->texture(drawStones(4, {188, 112, 84}, {120, 74, 60}));
    for (float z = -kRing; z < kRing; z += kPlaza) {
        StageNet floor = layGround(hour, {-kRing, 0, z}, {kRing, 0, z + kPlaza}, kSquare);
        for (auto &row : floor) {
            for (StageVertex &vertex : row)
                vertex.place.y = -kRingHeight;
        }
        stage->solid(slabs, floor, StageWriter::kRing);
    }
    for (i32 side = 0; side < 4; side++) {
        const float sine = std::sin(kPi / 2 * static_cast<float>(side)),
                    cosine = std::cos(kPi / 2 * static_cast<float>(side));
        StageNet wall(2);
        for (float along = -kRing; along <= kRing; along += kSquare) {
            const float x = sine * kRing - cosine * along, z = cosine * kRing + sine * along;
            wall[0].push_back({{x, -kRingHeight, z}, tinted(hour, 0.9f - 0.2f * sine), along / 25, 0});
            wall[1].push_back({{x, 0, z}, tinted(hour, 0.7f - 0.2f * sine), along / 25, 1});
        }
        stage->solid(bricks, wall, StageWriter::kRing);
    }
    stage->startsAt({0, -kRingHeight, -30}, {0, -kRingHeight, 30});
}

void addSky(StageWriter *stage, const Hour &hour)
{
    constexpr i32 kSides = 32, kRings = 10;
    constexpr float kBelow = 120, kHeight = 900;
    const i32 picture = stage->texture(drawSky(hour));
    StageNet net;
    for (i32 ring = 0; ring <= kRings; ring++) {
        const float down = static_cast<float>(ring) / kRings;
        // The dome reaches the horizon at ring 9 of 10. The last ring keeps that radius and drops
        // to 120 below, so the sky goes on under the horizon.
        const float angle = kPi / 2 * std::min(down / 0.9f, 1.f);
        std::vector<StageVertex> row;
        for (i32 side = 0; side <= kSides; side++) {
            const float part = static_cast<float>(side) / kSides, round = 2 * kPi * part;
            const float radius = kHorizon * std::sin(angle);
            row.push_back({{radius * std::sin(round), ring == kRings ? kBelow : -kHeight * std::cos(angle),
                            -radius * std::cos(round)},
                           {128, 128, 128, 128},
                           part,
                           0.02f + 0.96f * down});
        }
        net.push_back(row);
    }
    stage->sky(picture, net);
}

// Of stones, all round the green. The camera stays inside, too.
void addWall(StageWriter *stage, const Hour &hour)
{
    constexpr i32 kParts = 8, kSteps = 14;
    constexpr float kHeight = 26, kThick = 8;
    const i32 bricks = stage->texture(drawStones(8, {176, 160, 140}, {112, 98, 86}));
    for (i32 part = 0; part < kParts; part++) {
        StageNet net(4);
        for (i32 step = 0; step <= kSteps; step++) {
            const float round = 2 * kPi * static_cast<float>(part * kSteps + step) / (kParts * kSteps);
            const float u = static_cast<float>(step) / 1.5f, sine = std::sin(round), cosine = std::cos(round);
            const auto add = [&](std::size_t row, float radius, float y, float v, float light) {
                net[row].push_back({{radius * sine, y, radius * cosine}, tinted(hour, light), u, v});
            };
            add(0, kWall + kThick, 0, 1.9f, 0.7f);
            add(1, kWall + kThick, -kHeight, 0.9f, 0.9f);
            add(2, kWall, -kHeight, 0.75f, 1.15f);
            add(3, kWall, 0, 0, 0.95f - 0.2f * sine);
        }
        stage->solid(bricks, net);
    }
}

void addMill(StageWriter *stage, const Hour &hour, i32 bricks, i32 straw)
{
    constexpr ModelPoint kPlace = {-150, 0, 520};
    constexpr float kHeight = 130, kSail = 88, kWidth = 15;
    const Ring roof[] = {{-kHeight - 40, 0}, {-kHeight, 42}};
    stage->scenery(bricks, turn(hour, {kPlace, {{-kHeight, 32}, {-80, 38}, {0, 48}}, 16, 6}));
    stage->scenery(straw, turn(hour, {kPlace, {roof[0], roof[1]}, 16, 4}));
    for (i32 sail = 0; sail < 4; sail++) {
        const float angle = kPi / 2 * static_cast<float>(sail) + 0.4f;
        const float x = std::cos(angle), y = std::sin(angle);
        // Goes out along a sail and across it, turned by the sail's angle. The hub is 6 below the
        // top of the tower, and the sails are 52 before its middle, clear of its foot with a
        // radius of 48.
        const auto point = [&](float out, float across) -> ModelPoint {
            return {kPlace.x + x * out - y * across, -kHeight + 6 + y * out + x * across, kPlace.z - 52};
        };
        const Colour light = tinted(hour, 1.3f);
        stage->scenery(straw, {{{point(8, 0), light, 0, 0}, {point(kSail, 0), light, 2, 0}},
                               {{point(8, kWidth), light, 0, 1}, {point(kSail, kWidth), light, 2, 1}}});
    }
}

std::vector<StagePiece> shatter(const Hour &hour, ModelPoint place, float height, float radius, i32 count)
{
    std::vector<StagePiece> pieces;
    for (i32 i = 0; i < count; i++) {
        const float part = static_cast<float>(i) / static_cast<float>(count), size = radius * (0.35f + 0.2f * part);
        // 2.4 is close to the golden angle in radians: however many pieces there are, they spread
        // round without standing in lines.
        const float round = 2.4f * static_cast<float>(i);
        const Turned rock = {{0, 0, 0}, {{-size, 0}, {-size / 2, size}, {size / 2, size}, {size, 0}}, 5, 1, 0.25f};
        pieces.push_back({{place.x + radius / 2 * std::sin(round), place.y - height * (0.15f + 0.8f * part),
                           place.z + radius / 2 * std::cos(round)},
                          turn(hour, rock)});
    }
    return pieces;
}

void addBreakables(StageWriter *stage, const Hour &hour, i32 bricks, i32 straw)
{
    const i32 stone = stage->texture(drawRock());
    constexpr u32 kRock = 1 | StgObjDef::kMiddle | StgObjDef::kBreaksUnderFighters | StgObjDef::kMayHide;
    constexpr u32 kLight = 4 | StgObjDef::kLight | StgObjDef::kBreaksUnderFighters;

    // Columns round the plaza, each with a ball on its top that falls with it.
    for (ModelPoint place : {ModelPoint{110, 0, 110}, {-110, 0, 110}, {110, 0, -110}, {-110, 0, -110}}) {
        // Puts the foot on the ground as it is here: in the flood a column at 110, 110 is 156 from
        // the middle, where the ground has its full depth of 30.
        place.y = groundAt(hour, place.x, place.z);
        constexpr float kHeight = 46, kRadius = 7;
        const std::vector<Ring> column = {
            {-kHeight, 0}, {-kHeight, 10}, {-kHeight + 5, 10}, {-kHeight + 6, kRadius}, {-6, kRadius},
            {-5, 10},      {0, 10}};
        // The number of the column is handed on with the ball that lies on it, so the column has
        // to be added first.
        const i32 below = stage->breakable({bricks, turn(hour, {place, column, 10, 2}),
                                            turn(hour, {place, {{-7, 0}, {-9, 8}, {0, 10}}, 10, 2, 0.15f}),
                                            shatter(hour, place, kHeight, 11, 7), kRock});
        const ModelPoint top = {place.x, place.y - kHeight, place.z};
        const std::vector<Ring> ball = {{-16, 0}, {-14, 5}, {-8, 8}, {-2, 5}, {0, 3}};
        stage->breakable({bricks, turn(hour, {top, ball, 10, 1}), {}, shatter(hour, top, 14, 8, 2), kRock, below});
    }
    for (ModelPoint place : {ModelPoint{0, 0, 210}, {230, 0, 40}, {-240, 0, -60}, {60, 0, -250}}) {
        place.y = groundAt(hour, place.x, place.z);
        const std::vector<Ring> rock = {{-27, 0}, {-24, 12}, {-13, 20}, {0, 22}};
        stage->breakable({stone, turn(hour, {place, rock, 9, 2, 0.18f}),
                          turn(hour, {place, {{-4, 0}, {-3, 14}, {0, 20}}, 9, 2, 0.2f}),
                          shatter(hour, place, 26, 20, 8), kRock});
    }
    for (ModelPoint place : {ModelPoint{-170, 0, 250}, {-140, 0, 268}, {260, 0, -190}, {180, 0, 270}}) {
        place.y = groundAt(hour, place.x, place.z);
        const std::vector<Ring> bale = {{-20, 0}, {-20, 13}, {0, 13}};
        stage->breakable({straw, turn(hour, {place, bale, 12, 2}), {}, shatter(hour, place, 20, 13, 6), kLight});
    }
}

// Round what stands on the stage: a place in the middle and three circles of them.
void addWays(StageWriter *stage, const Hour &hour)
{
    constexpr float kCircles[] = {75, 190, 370}, kAboveGround = 8;
    constexpr i16 kSides = 8;

    std::vector<StageWay> ways = {{{0, -kAboveGround, 0}, {}}};
    for (const float radius : kCircles) {
        for (i16 side = 0; side < kSides; side++) {
            // Half a step off, so the ways from circle to circle run at 22.5 degrees, 67.5 and so
            // on, past the columns, which stand at 45 degrees and its like.
            const float round = 2 * kPi * (static_cast<float>(side) + 0.5f) / kSides;
            const float x = radius * std::sin(round), z = radius * std::cos(round);
            ways.push_back({{x, groundAt(hour, x, z) - kAboveGround, z}, {}});
        }
    }
    const auto connect = [&](std::size_t from, std::size_t to) {
        ways[from].next.push_back(static_cast<i16>(to));
        ways[to].next.push_back(static_cast<i16>(from));
    };
    for (std::size_t place = 1; place < ways.size(); place++) {
        // Places 1 to 8 are the inner circle, 9 to 16 and 17 to 24 the others, and 0 is the
        // middle. The last of a circle is tied to its first: 8 to 1, 16 to 9.
        const bool isLastSide = place % kSides == 0;
        connect(place, isLastSide ? place + 1 - kSides : place + 1);
        // Inwards to the same side of the next circle, such as 12 to 4, or from the inner circle
        // to the middle. connect() ties both ways, so ties outwards aren't made again.
        connect(place, place > kSides ? place - kSides : 0);
    }
    stage->member(kWaysMember, writeWays(ways));
}

Bytes writeStage(const Hour &hour)
{
    constexpr i32 kId = 1, kEveningGreen = 2, kLake = 5;
    StageWriter stage;
    addSky(&stage, hour);
    addGround(&stage, hour);
    addWall(&stage, hour);
    const i32 bricks = stage.texture(drawStones(8, {214, 204, 188}, {160, 146, 130}));
    const i32 straw = stage.texture(drawStraw());
    addMill(&stage, hour, bricks, straw);
    if (hour.hasRing) {
        addRing(&stage, hour);
    } else {
        addBreakables(&stage, hour, bricks, straw);
        addWays(&stage, hour);
    }
    addBoundaryWall(&stage, {110, 190, 255});
    addSparkle(&stage);
    hour.addWeather(&stage, hour);
    stage.limits(500, -300, 20 + hour.depth);
    // Stages with a depth lead to the evening green and those without to the lake, so the lake,
    // which has one, never leads to itself.
    stage.leadsTo(hour.depth > 0 ? kEveningGreen : kLake);
    const Colour shade = {static_cast<u8>(hour.top.r / 4), static_cast<u8>(hour.top.g / 4),
                          static_cast<u8>(hour.top.b / 4), 64};
    // Less green and still less blue than in the light make it brownish: noon's 128 becomes 96, 88
    // and 72. The products are int, so they don't overflow a u8.
    const Colour dust = {static_cast<u8>(hour.light.r * 3 / 4), static_cast<u8>(hour.light.g * 11 / 16),
                         static_cast<u8>(hour.light.b * 9 / 16), 40};
    return stage.write({kId, tinted(hour, 1), shade, dust, kSun});
}

Bytes writeSounds()
{
    return SoundBank().write();
}

// A far bell now and then, hardly louder than the wind.
Bytes writeAmbience()
{
    constexpr i32 kRate = 22050;
    return writeAdx(playNotes({{220, 0, 4, 0.5f}, {330, 5, 4, 0.3f}, {110, 0, 12, 0.2f}}, kRate, 0.2f), kRate, true);
}

// The first two are added to a stage's number: stage 5 is in 1528 and 1627. Stages run from 0 to
// 34, so the first range ends at 1557, just before the menu stages at 1558.
constexpr i32 kStageFile = 1523, kSplitStageFile = 1622, kStageNumbers = 35;

std::list<SampleFile> listFiles()
{
    // A list, because its entries stay where they are when others are added or the list is
    // returned.
    std::list<SampleFile> files;
    for (const auto &[stage, hour] : kStages) {
        // hour refers to a constant outside this function, so the writer can still be called when
        // listFiles() has returned.
        files.emplace_back(kStageFile + stage, [&hour] { return writeStage(hour); });
        files.emplace_back(kSplitStageFile + stage, kStageFile + stage);
    }
    // Tournaments and random draws go to any stage that is open.
    for (i32 stage = 0; stage < kStageNumbers; stage++) {
        files.emplace_back(1424 + stage, writeSounds); // the first ones are also those of stages that players add
        if (std::ranges::count(kStages, stage, &StageHour::stage))
            continue;
        // Goes through the nine entries of kStages in turn: stage 3 has none of its own, 3 % 9 is
        // 3, and the entry there is stage 5, so it shares file 1528.
        const i32 same = kStageFile + kStages[static_cast<std::size_t>(stage) % std::size(kStages)].stage;
        files.emplace_back(kStageFile + stage, same);
        files.emplace_back(kSplitStageFile + stage, same);
    }
    for (const auto &[file, hour] : kMenuStages)
        files.emplace_back(file, [&hour] { return writeStage(hour); });
    return files;
}

const std::list<SampleFile> files = listFiles();

// Everything that a stage can have in the air and on the ground.
void addAllWeather(StageWriter *stage, const Hour &hour)
{
    addNoonHeat(stage, hour);
    // Brings the mist already. addNightStorm() would bring it a second time, so the storm is added
    // by itself.
    addEveningSteam(stage, hour);
    addThunderstorm(stage);
    addLakeWeather(stage, hour);
}

constexpr Hour kLastDay = {{74, 66, 140}, {250, 176, 110}, {104, 92, 96}, {136, 112, 96, 128}, addAllWeather, 30};

void writeRichStages(OtherDisc &disc, ThemeDraw &)
{
    // Written once and copied to the 70 files of both ranges.
    const Bytes stage = writeStage(kLastDay);
    for (i32 number = 0; number < kStageNumbers; number++) {
        for (const i32 file : {kStageFile, kSplitStageFile})
            disc.file(file + number) = stage;
    }
}

const DiscTheme richStages("rich-stages", writeRichStages, DiscTheme::kOnlyByName);

const SampleFile transition(443, [] { return writeBurst(drawRock()); });
const SampleFile ambience(2327, writeAmbience);

} // namespace

// Where the Sim's fighter goes and whom he meets, as the monitor shows it.
#include "tests/disc/fighters/portrait.h"
#include "tests/disc/sample/sim.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <iterator>

namespace {

// Paints the pictures that go with the Sim and packs them into files: backdrops, an arena, busts
// of visitors and small faces. A backdrop is plain data, three colours and a list of shapes, which
// draw() turns into a canvas of 256 by 128. Position ties things together: a backdrop is known by
// its place in scenes() and a visitor by his place in sampleFighters(), while faces go by the
// fighter's character number.
constexpr i32 kCharacters = 250;

// x and y are the top left corner of a box but the middle of a disc, and y grows downwards. A disc
// has no use for its height, which the tables give as 0.
struct Shape {
    enum Kind { kBox, kDisc } kind;
    i32 x, y, width, height; // a disc has its width as its radius
    Colour colour;
};

// Shapes are painted in the order of the list, so a later one covers an earlier one: the roof of
// the first house reaches down to row 52 and hides the top two rows of its wall, which begins at
// row 50.
struct Scene {
    Colour sky, haze, ground;
    std::vector<Shape> shapes;
};

constexpr Colour kWood = {130, 88, 56}, kRoof = {190, 80, 60}, kWall = {236, 220, 190}, kLeaf = {70, 130, 70},
                 kStone = {130, 136, 150}, kWater = {70, 150, 210}, kSun = {255, 240, 180}, kNight = {20, 24, 50};
constexpr Colour kBlue = {90, 160, 230}, kPale = {220, 236, 244}, kMeadow = {110, 170, 90};

constexpr auto kBox = Shape::kBox;
constexpr auto kDisc = Shape::kDisc;

// The list is built at the first call and stays, so the reference remains valid. The twelve scenes
// are numbered by their order; one put in between would shift those after it.
const std::vector<Scene> &scenes()
{
    static const std::vector<Scene> list = {
        // Home.
        {kBlue,
         kPale,
         kMeadow,
         {{kDisc, 214, 24, 12, 0, kSun},
          {kBox, 40, 50, 70, 46, kWall},
          {kBox, 34, 38, 82, 14, kRoof},
          {kBox, 66, 70, 16, 26, kWood},
          {kDisc, 170, 66, 24, 0, kLeaf},
          {kBox, 166, 84, 8, 22, kWood}}},
        // The track, the cliffs and the lake of the trainings.
        {kBlue,
         kPale,
         {200, 110, 80},
         {{kBox, 0, 94, 256, 3, kWall},
          {kBox, 0, 108, 256, 3, kWall},
          {kBox, 196, 40, 4, 50, kWood},
          {kBox, 200, 40, 30, 18, kRoof}}},
        {{240, 170, 120},
         {250, 220, 180},
         {150, 110, 80},
         {{kDisc, 190, 110, 70, 0, kStone},
          {kDisc, 90, 120, 50, 0, {110, 116, 130}},
          {kBox, 0, 112, 256, 16, {120, 90, 70}}}},
        {kBlue,
         kPale,
         kWater,
         {{kDisc, 60, 30, 14, 0, kSun},
          {kDisc, 210, 84, 26, 0, kLeaf},
          {kBox, 0, 84, 256, 44, kWater},
          {kBox, 30, 100, 70, 3, kPale},
          {kBox, 140, 112, 60, 3, kPale}}},
        // The market.
        {kBlue,
         kPale,
         {214, 196, 160},
         {{kBox, 30, 52, 80, 40, kWood},
          {kBox, 24, 38, 92, 16, kRoof},
          {kBox, 150, 52, 80, 40, kWood},
          {kBox, 144, 38, 92, 16, {70, 120, 190}}}},
        // A house by the sea.
        {{250, 190, 130},
         {255, 230, 190},
         {220, 200, 150},
         {{kBox, 0, 76, 256, 16, kWater},
          {kBox, 150, 48, 64, 48, kWall},
          {kBox, 144, 36, 76, 14, {80, 110, 170}},
          {kDisc, 50, 60, 16, 0, kSun}}},
        // The wood.
        {{60, 110, 110},
         {140, 180, 150},
         {60, 96, 60},
         {{kDisc, 40, 50, 34, 0, kLeaf},
          {kDisc, 110, 40, 38, 0, {56, 112, 66}},
          {kDisc, 200, 50, 36, 0, kLeaf},
          {kBox, 36, 76, 8, 36, kWood},
          {kBox, 106, 70, 8, 42, kWood},
          {kBox, 196, 78, 8, 34, kWood}}},
        // The town.
        {{150, 190, 230},
         kPale,
         kStone,
         {{kBox, 20, 30, 40, 66, kWall},
          {kBox, 70, 14, 36, 82, {200, 190, 210}},
          {kBox, 130, 40, 50, 56, kWall},
          {kBox, 190, 24, 40, 72, {210, 180, 170}}}},
        // The gate of stones.
        {kNight,
         {110, 70, 140},
         {50, 60, 80},
         {{kBox, 80, 36, 14, 64, kStone},
          {kBox, 162, 36, 14, 64, kStone},
          {kBox, 72, 26, 112, 14, kStone},
          {kDisc, 128, 70, 22, 0, {150, 230, 250}}}},
        // The room outside of time.
        {{250, 250, 255},
         {240, 244, 255},
         {226, 232, 246},
         {{kBox, 110, 60, 36, 36, {200, 170, 90}}, {kDisc, 128, 60, 18, 0, {220, 190, 110}}}},
        // The bedroom.
        {{60, 70, 120},
         {90, 96, 150},
         kWood,
         {{kBox, 50, 70, 140, 30, kPale},
          {kBox, 50, 62, 36, 14, kWall},
          {kBox, 42, 52, 8, 56, {90, 60, 40}},
          {kDisc, 206, 30, 14, 0, kSun}}},
        // On the road.
        {kBlue,
         kPale,
         kMeadow,
         {{kBox, 96, 82, 64, 46, {214, 196, 160}},
          {kBox, 112, 80, 32, 10, {214, 196, 160}},
          {kBox, 200, 54, 5, 40, kWood},
          {kBox, 184, 50, 38, 12, kWood}}},
    };
    return list;
}

Canvas draw(const Scene &scene)
{
    constexpr i32 kWidth = 256, kHeight = 128, kHorizon = 84;
    Canvas picture(kWidth, kHeight);
    picture.shade(0, 0, kWidth, kHorizon, scene.sky, scene.haze);
    // The ground takes on some of the night's colour towards its lower edge.
    picture.shade(0, kHorizon, kWidth, kHeight, scene.ground, mix(scene.ground, kNight, 0.35f));
    for (const Shape &shape : scene.shapes) {
        // Whatever isn't a box is painted as a disc, so a third kind would need a branch of its
        // own.
        if (shape.kind == kBox)
            picture.fill(shape.x, shape.y, shape.x + shape.width, shape.y + shape.height, shape.colour);
        else
            picture.disc(static_cast<float>(shape.x), static_cast<float>(shape.y), static_cast<float>(shape.width),
                         shape.colour);
    }
    return picture;
}

} // namespace

Canvas drawSimArena()
{
    // Kept out of scenes(), where it would take a number among the backdrops. The temporary scene
    // lives until the call is over.
    return draw({kNight,
                 {190, 90, 70},
                 {170, 150, 120},
                 {{kDisc, 128, 60, 40, 0, {250, 190, 110}},
                  {kBox, 20, 40, 10, 60, kStone},
                  {kBox, 226, 40, 10, 60, kStone},
                  {kBox, 0, 96, 256, 5, kPale}}});
}

Bytes writeSimScenes()
{
    TextureSet set;
    for (const Scene &scene : scenes())
        set.addPalette(draw(scene));
    return set.write();
}

Bytes writeSimVisitors()
{
    constexpr i32 kVisitors = 12;
    TextureSet set;
    for (i32 i = 0; i < kVisitors; i++) {
        // Visitors are the fighters at places 4 to 15, so the list needs at least sixteen.
        const Fighter &fighter = sampleFighters()[static_cast<std::size_t>(i + 4)];
        set.addPalette(paintBust(fighter).stretched(0, 40, 256, 320, 128, 128));
    }
    return set.write();
}

Bytes writeSimFaces()
{
    std::map<i32, Canvas> faces;
    // emplace() leaves an entry that is already there, so of two fighters with the same character
    // number the first gives the face.
    for (const Fighter &fighter : sampleFighters())
        faces.emplace(fighter.character, paintPortrait(fighter));
    return writeRecords(kCharacters, faces);
}

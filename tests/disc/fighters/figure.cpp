/*
 * Turns a fighter's description into a skeleton of numbered nodes and the surfaces that hang on
 * it. A part of the body is a list of oval rings from top to bottom; add() scales them to his
 * height, and tube() joins them and lays a patch of a picture over them. The Figure's constructor
 * places the nodes, then the beads on numbers still free; make() follows with the body, hair and
 * clothes. Tables and rings give places in the whole body, not relative to a node. The scarf's
 * node numbers stand in several places here and have to agree.
 */
#include "tests/disc/fighters/figure.h"

#include "objects/chains.h"
#include "objects/object.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <vector>

namespace {

// An oval slice across a part of the body. Here heights grow upwards, and the usual fighter is 18 high.
struct Ring {
    // The middle of the slice. The face looks towards negative z, so the nose lies near -1.2 and
    // the long hair at about +1.
    float x, y, z;
    float halfWidth, halfDepth;
    // Goes to all vertices of the ring. A limb's first ring has 0, and the rings after it rise to
    // 1, so that the limb blends into the part above it.
    float weight = 1;
    // The back is lower by as much, and the sides stay at y.
    float tilt = 0; // how much higher the front is
};
using Rings = std::vector<Ring>;

// What a tube shows of its picture, from its first ring to its last one.
struct Patch {
    FigurePicture picture;
    // Shares of the picture's height and width, from 0 to 1, so they hold for any picture size.
    float top, bottom;
    float left = 0, right = 1;
};

// The value is also the sign of x: left limbs lie at positive x.
enum Side : i32 { kLeft = 1, kRight = -1 };

// Corners of a ring. Small things such as tufts, beads, ears and the thumb do with five.
constexpr i32 kBodySides = 10, kHeadSides = 14, kTuftSides = 5;

float distance(const Ring &a, const Ring &b)
{
    return std::hypot(a.x - b.x, a.y - b.y, a.z - b.z) + std::abs(a.halfWidth - b.halfWidth) / 2;
}

// The front is in the middle of the picture, which is wider there than at the back.
float acrossPicture(float round)
{
    // From -pi to pi this runs from 0 to 1, with 0.5 at the front. A quarter turn to the side
    // gives 0.5 + 0.5 * 0.707 = 0.85, so the front half of the body takes about 71 percent of the
    // width.
    return 0.5f + 0.5f * std::sin(round / 2);
}

// One ring of vertices; down is its place along the tube, from 0 to 1. There is one vertex more
// than sides: the first and the last meet at the back, but one has the left edge of the patch and
// the other the right, so the picture closes without running backwards.
std::vector<ModelVertex> slice(const Ring &ring, float slope, i32 sides, const Patch &patch, float down)
{
    std::vector<ModelVertex> row;
    for (i32 side = 0; side <= sides; side++) {
        // Starts at the back with -pi and comes to the front, 0, at half the sides: with 10 sides,
        // at side 5.
        const float round =
            std::numbers::pi_v<float> * (2.f * static_cast<float>(side) / static_cast<float>(sides) - 1);
        const float sine = std::sin(round), cosine = std::cos(round);
        // The model's heights grow downwards, hence the minus before y.
        const ModelPoint place = {ring.x + ring.halfWidth * sine, -(ring.y + ring.tilt * cosine),
                                  ring.z - ring.halfDepth * cosine};
        // The normal of an oval has each direction multiplied by the other half axis. The 0.01
        // keeps it from being zero at a tip, where both half axes are 0 and the division below
        // would fail.
        const float nx = sine * (ring.halfDepth + 0.01f), nz = -cosine * (ring.halfWidth + 0.01f);
        // After division by flat the level part has length 1; with slope as its height, length
        // brings the whole normal back to 1.
        const float flat = std::hypot(nx, nz), length = std::hypot(1.f, slope);
        row.push_back({place,
                       {nx / flat / length, slope / length, nz / flat / length},
                       patch.left + (patch.right - patch.left) * acrossPicture(round),
                       patch.top + (patch.bottom - patch.top) * down,
                       ring.weight});
    }
    return row;
}

// How much the surface looks down: it does where the tube becomes narrower.
float slopeAt(std::span<const Ring> rings, std::size_t i)
{
    // The first and the last ring have one neighbour, so they stand in for the missing one
    // themselves.
    const Ring &above = rings[i ? i - 1 : 0], &below = rings[std::min(i + 1, rings.size() - 1)];
    const float narrower = above.halfWidth + above.halfDepth - below.halfWidth - below.halfDepth;
    // Half the sum of the two differences is the mean loss of radius. The lower bound of 0.05
    // keeps nearly level rings from giving huge slopes: at a boot's sole 2.1 / 2 / 0.05 is 21,
    // which already points almost straight down.
    return narrower / 2 / std::max(std::hypot(above.x - below.x, above.y - below.y, above.z - below.z), 0.05f);
}

// Goes over the rings twice: first for the whole length, then for the share of it that lies above
// each ring. At least two rings that differ in place or width are needed, or the length is 0 and
// the division has no result.
ModelSurface tube(const Rings &rings, const Patch &patch, i32 sides = kBodySides)
{
    float length = 0;
    for (std::size_t i = 1; i < rings.size(); i++)
        length += distance(rings[i - 1], rings[i]);
    ModelSurface surface;
    float at = 0;
    for (std::size_t i = 0; i < rings.size(); i++) {
        at += i ? distance(rings[i - 1], rings[i]) : 0;
        surface.push_back(slice(rings[i], slopeAt(rings, i), sides, patch, at / length));
    }
    return surface;
}

// Where a node is while the fighter stands at rest. A parent comes before its children, and -1
// marks the root.
struct Joint {
    i32 node, parent;
    float x, y, z;
};

// In the order of the body; limbs are mirrored.
constexpr Joint kTrunk[] = {{0, -1, 0, 0, 0}, {2, 0, 0, 10.09f, 0}, {3, 2, 0, 10.6f, 0}, {7, 3, 0, 10.2f, 1}};
constexpr Joint kLegs[][3] = {{{9, 3, 1, 9.7f, 0}, {10, 9, 1.2f, 5.3f, -0.1f}, {11, 10, 1.35f, 1.1f, 0.1f}},
                              {{13, 3, -1, 9.7f, 0}, {14, 13, -1.2f, 5.3f, -0.1f}, {15, 14, -1.35f, 1.1f, 0.1f}}};
constexpr Joint kChest[] = {{16, 3, 0, 11.4f, 0}, {17, 16, 0, 12.4f, 0}};
constexpr Joint kArms[][5] = {{{19, 17, 2, 14.1f, 0},
                               {20, 19, 2.75f, 11.5f, 0.15f},
                               {21, 20, 3.15f, 9.2f, -0.25f},
                               {31, 21, 3.2f, 8.5f, -0.4f},
                               {64, 21, 3.2f, 8.6f, -0.6f}},
                              {{33, 17, -2, 14.1f, 0},
                               {34, 33, -2.75f, 11.5f, 0.15f},
                               {35, 34, -3.15f, 9.2f, -0.25f},
                               {45, 35, -3.2f, 8.5f, -0.4f},
                               {65, 35, -3.2f, 8.6f, -0.6f}}};
constexpr Joint kHead[] = {{46, 17, 0, 14.8f, 0.1f}, {47, 46, 0, 15.6f, 0}, {48, 47, 0, 16, -0.9f}};
constexpr Joint kBeside[] = {{52, 17, 0, 10.8f, -6.5f}, {54, 17, 0, 14.5f, 0.9f}}; // whom he holds is at the first one
// These are the nodes that writeFigureChains() names, and addBeads() leaves them alone.
constexpr Joint kScarf[] = {{71, 17, 0.3f, 14.5f, 0.85f}, {72, 71, 0.4f, 13.3f, 1.5f}, {73, 72, 0.5f, 12, 1.9f}};

// Hair that stands out, from the skull to its tip.
struct Tuft {
    // Both ends are places in the whole body, like rings. The width is the half width at the
    // skull; addTuft() lets it shrink to 0 at the tip.
    ModelPoint from, to;
    float width;
};

struct HairStyle {
    // 0 leaves out just the scalp: the last style has 0 and still wears a crest.
    float thick; // 0 for a bald head
    float back;  // how far down it reaches there
    std::vector<Tuft> tufts;
    Rings tail;
};

// These lists have to stay above kHairStyles, which copies them: constants of one file that are
// built at the start are built in the order in which they are defined.
const std::vector<Tuft> kSpikes = {
    {{0, 17.7f, -0.7f}, {0.2f, 18.9f, -1.7f}, 0.42f},
    {{0.6f, 17.6f, -0.5f}, {1.4f, 18.6f, -1.3f}, 0.42f},
    {{-0.6f, 17.6f, -0.5f}, {-1.2f, 18.9f, -1.2f}, 0.42f},
    {{0, 17.9f, 0.1f}, {0.1f, 19.5f, 0.2f}, 0.55f},
    {{0.8f, 17.3f, 0.2f}, {2.1f, 18.4f, 0.5f}, 0.5f},
    {{-0.8f, 17.3f, 0.2f}, {-2.1f, 18.3f, 0.4f}, 0.5f},
    {{0.5f, 17.3f, 0.8f}, {1.3f, 18.2f, 2}, 0.5f},
    {{-0.5f, 17.3f, 0.8f}, {-1.3f, 18.3f, 2}, 0.5f},
    {{0, 16.6f, 1}, {0, 16.5f, 2.1f}, 0.5f},
};
const std::vector<Tuft> kFringe = {
    {{0.25f, 17.75f, -0.75f}, {0.95f, 17, -1.3f}, 0.36f},
    {{-0.2f, 17.75f, -0.8f}, {-0.1f, 17.05f, -1.45f}, 0.36f},
    {{-0.6f, 17.6f, -0.6f}, {-1.1f, 16.7f, -1}, 0.34f},
};
const std::vector<Tuft> kCrest = {
    {{0, 17.9f, -0.5f}, {0, 19.2f, -1.2f}, 0.3f},
    {{0, 18, 0}, {0, 19.6f, 0.1f}, 0.34f},
    {{0, 17.8f, 0.6f}, {0, 19, 1.4f}, 0.32f},
};
// Falls down the back. The last ring has no size, which closes the tube in a point; a tube without
// such a ring stays open at that end.
const Rings kLongTail = {{0, 17, 0.5f, 1.15f, 0.8f},
                         {0, 15.4f, 0.75f, 1.2f, 0.55f},
                         {0, 13.4f, 1.05f, 0.95f, 0.35f},
                         {0, 12.6f, 1.2f, 0, 0}};
const Rings kBunTail = {{0, 18.9f, 0.7f, 0, 0},
                        {0, 18.7f, 0.7f, 0.45f, 0.45f},
                        {0, 18.3f, 0.7f, 0.58f, 0.58f},
                        {0, 17.8f, 0.6f, 0.4f, 0.4f}};

// In the order of Hair and Hat.
const HairStyle kHairStyles[] = {
    {0, 0, {}, {}},
    {0.04f, 16.3f, {}, {}},
    {0.06f, 16.1f, kSpikes, {}},
    {0.1f, 16, kFringe, {}},
    {0.12f, 15.6f, kFringe, kLongTail},
    {0.08f, 16, {}, kBunTail},
    {0, 0, kCrest, {}},
};
// From the crown down to the edge. The first ring of size 0 closes the top, and the band has none,
// so it is an open strip. Rings can go out and in again to make a brim, as with the top hat: 1.12,
// 1.9, 1.1.
const Rings kHats[] = {
    {},
    {{0, 18.2f, 0.1f, 0, 0},
     {0, 18.25f, 0.1f, 1, 1.1f},
     {0, 18.4f, 0.1f, 1.4f, 1.5f},
     {0, 17.9f, 0.1f, 1.3f, 1.4f},
     {0, 17.35f, 0.1f, 1.16f, 1.28f}},
    {{0, 20.2f, 0.1f, 0, 0},
     {0, 20.1f, 0.1f, 1, 1},
     {0, 19.5f, 0.1f, 1.5f, 1.55f},
     {0, 18.7f, 0.1f, 1.15f, 1.25f},
     {0, 17.5f, 0.1f, 1.15f, 1.28f}},
    {{0, 18.6f, 0.1f, 0, 0},
     {0, 18.4f, 0.1f, 0.8f, 0.85f},
     {0, 17.5f, 0.1f, 1.2f, 1.3f, 1, 0.1f},
     {0, 17, 0.25f, 1.85f, 2.1f, 1, 0.35f}},
    {{0, 19.9f, 0.1f, 0, 0},
     {0, 19.85f, 0.1f, 1.2f, 1.25f},
     {0, 17.75f, 0.1f, 1.12f, 1.22f},
     {0, 17.6f, 0.1f, 1.9f, 2},
     {0, 17.5f, 0.1f, 1.1f, 1.2f}},
    {{0, 18.4f, 0.1f, 0, 0},
     {0, 18.25f, 0.1f, 0.8f, 0.85f},
     {0, 17.5f, 0.1f, 1.18f, 1.3f},
     {0, 17.35f, -0.35f, 1.15f, 1.75f},
     {0, 17.3f, 0.1f, 1.1f, 1.2f}},
    {{0, 17.55f, 0.05f, 1.12f, 1.22f}, {0, 17.1f, 0.05f, 1.22f, 1.34f}},
};

// Keeps a reference to the fighter, who has to outlive it. make() adds to the same model that the
// constructor began, so it is for one call.
class Figure {
public:
    explicit Figure(const Fighter &fighter) : f_(fighter)
    {
        addNodes(kTrunk);
        for (const auto &leg : kLegs)
            addNodes(leg);
        addNodes(kChest);
        for (const auto &arm : kArms)
            addNodes(arm);
        addNodes(kHead);
        addNodes(kBeside);
        if (f_.hasScarf)
            addNodes(kScarf);
        // Has to come after all other nodes, since the beads take whatever numbers are left. A
        // bead placed earlier could take the number of a limb.
        addBeads();
        // Rings and joints are drawn for a height of 18, so this is his real one.
        model_.pictureSize(f_.pictureSize).size(18 * f_.height, 2 * f_.shoulders);
    }

    ModelWriter make()
    {
        addTrunk();
        for (const Side side : {kLeft, kRight}) {
            addLeg(side);
            addArm(side);
        }
        addHead();
        addHair();
        addHat();
        if (f_.hasScarf)
            addScarf();
        if (f_.hasSash)
            addSash();
        return model_;
    }

private:
    void addNodes(std::span<const Joint> joints)
    {
        for (const Joint &joint : joints) {
            // Broad shoulders move the joints above 11 outwards, but not hips and legs. With
            // shoulders of 1.2 and the usual height, the shoulder joint goes from 2 to 2.4 and the
            // hip joint stays at 1.
            const float width = joint.y > 11 ? f_.shoulders : 1;
            model_.node(joint.node, {joint.x * width * f_.height, -joint.y * f_.height, joint.z * f_.height},
                        joint.parent);
        }
    }

    // Works on a copy, so the shared tables of hair and hats keep their usual size. The weight is
    // a share and not a length, so it is not scaled.
    Rings scaled(Rings rings) const
    {
        for (Ring &ring : rings) {
            for (float *length : {&ring.x, &ring.y, &ring.z, &ring.halfWidth, &ring.halfDepth, &ring.tilt})
                *length *= f_.height;
        }
        return rings;
    }

    // The rings come in the usual size and are scaled here, so callers must not apply the height
    // themselves. Shoulders and belly are the callers' work.
    void add(i32 node, const Rings &rings, const Patch &patch, i32 sides = kBodySides)
    {
        model_.surface(node, static_cast<i32>(patch.picture), tube(scaled(rings), patch, sides));
    }

    // Necklaces of thirty, one below the other, on all nodes that the body leaves.
    void addBeads()
    {
        constexpr i32 kOnString = 30, kFirstOfScarf = 71, kLastOfScarf = 73;
        constexpr float kRadius = 0.16f;
        // Ends when he has all his beads or when the nodes run out, whichever is first. The bead's
        // number goes up only when one is placed, so skipped nodes leave no gaps in a string.
        for (i32 bead = 0, node = 0; bead < f_.beads && node < BtlObj::kNodes; node++) {
            // The scarf's numbers stay free even for a fighter without one.
            if (model_.hasNode(node) || (kFirstOfScarf <= node && node <= kLastOfScarf))
                continue;
            // The division drops the rest: bead 31 is on string 1, the second one, at place 1 of
            // 30, which is 12 degrees round from the front.
            const auto string = static_cast<float>(bead / kOnString);
            const float round = 2 * std::numbers::pi_v<float> * static_cast<float>(bead % kOnString) / kOnString;
            const float x = (1.5f + 0.3f * string) * f_.shoulders * std::sin(round);
            const float y = 14.5f - 0.55f * string + 0.4f * std::cos(round),
                        z = -(1.1f + 0.15f * string) * std::cos(round);
            // addNodes() multiplies x by the shoulders above a height of 11, and x has them
            // already, so they are divided out here. Up to 91 beads stay at 13 or higher, well
            // inside that range.
            addNodes({{{node, 17, x / f_.shoulders, y, z}}});
            // Two cones, base to base: the rings above and below have no size.
            add(node, {{x, y + kRadius, z, 0, 0}, {x, y, z, kRadius, kRadius}, {x, y - kRadius, z, 0, 0}},
                {FigurePicture::kHair, 0, 1, 0.8f, 0.95f}, kTuftSides);
            bead++;
        }
    }

    // Round the waist, where chest and hips turn against each other.
    void addSash()
    {
        constexpr i32 kSides = 15;
        const float b = f_.belly;
        const Rings rings = {{0, 11.7f, 0, 1.5f * b, 1.1f * b, 1},      {0, 11.5f, 0, 1.6f * b, 1.2f * b, 0.8f},
                             {0, 11.3f, 0, 1.62f * b, 1.22f * b, 0.6f}, {0, 11.1f, 0, 1.62f * b, 1.22f * b, 0.4f},
                             {0, 10.9f, 0, 1.6f * b, 1.2f * b, 0.2f},   {0, 10.7f, 0, 1.5f * b, 1.1f * b, 0}};
        const Patch patch = {FigurePicture::kHair, 0, 1, 0.8f, 0.95f};
        // A seam, unlike the other surfaces: the weight falls from 1 at the top ring to 0 at the
        // lowest in steps of 0.2, so the twist between chest and hips is spread over six rings and
        // not torn at one.
        model_.seam(17, static_cast<i32>(patch.picture), tube(scaled(rings), patch, kSides));
    }

    void addTrunk()
    {
        // Between chest and hips the widths ease from one measure to the other. Shoulders of 1.2
        // and a belly of 1.4 give a middle of 1.3 and hips of 1.2, so a big belly widens the hips
        // by half as much.
        const float s = f_.shoulders, b = f_.belly, middle = (s + b) / 2, hips = (1 + b) / 2;
        add(17,
            {{0, 15, 0.1f, 0.7f, 0.65f},
             {0, 14.65f, 0.05f, 1.35f * s, 0.85f},
             {0, 14.2f, 0, 1.9f * s, 1.05f},
             {0, 13.2f, -0.08f, 1.95f * s, 1.28f},
             {0, 12.2f, -0.05f * b, 1.6f * middle, 1.12f * b},
             {0, 11.3f, -0.1f * (b - 1), 1.38f * b, 0.98f * b, 0}},
            {FigurePicture::kTop, 0, 0.66f});
        // Begins with the ring that ends the chest, at 11.3, and goes on in the picture at 0.66.
        // Change both together, or a gap opens at the waist.
        add(3, {{0, 11.3f, -0.1f * (b - 1), 1.38f * b, 0.98f * b}, {0, 10.55f, 0, 1.48f * hips, 1.04f * hips}},
            {FigurePicture::kTop, 0.66f, 0.8f});
        // Trousers begin where the shirt ends, at 10.55, and the last ring closes them between the
        // legs.
        add(3,
            {{0, 10.55f, 0, 1.48f * hips, 1.04f * hips},
             {0, 9.7f, 0.05f, 1.62f, 1.1f},
             {0, 9, 0.05f, 0.9f, 0.8f},
             {0, 8.8f, 0, 0, 0}},
            {FigurePicture::kLegs, 0, 0.1f});
        // The skirts of the coat start a little wider than the hips, 1.52 against 1.48, so that
        // they lie outside them, and stay open below.
        if (f_.top == Top::kCoat)
            add(3,
                {{0, 10.7f, 0, 1.52f * hips, 1.08f * hips}, {0, 9.4f, 0.05f, 2.2f, 1.6f}, {0, 7.6f, 0.1f, 2.4f, 1.8f}},
                {FigurePicture::kTop, 0.8f, 1});
        // A thin slab before the body. Its z grows with the hips, or a big belly would come
        // through it.
        if (f_.top == Top::kApron)
            add(3,
                {{0, 10.9f, -1 * hips, 0.95f, 0.12f},
                 {0, 9.4f, -1.15f * hips, 1.25f, 0.12f},
                 {0, 7.2f, -1.2f * hips, 1.35f, 0.1f}},
                {FigurePicture::kTop, 0.7f, 0.9f, 0.4f, 0.6f});
    }

    void addLeg(Side side)
    {
        // Knee and foot have the next two numbers on both sides: 9, 10, 11 and 13, 14, 15.
        const i32 thigh = side == kLeft ? 9 : 13;
        const float x = static_cast<float>(side);
        add(thigh,
            {{0.85f * x, 10, 0, 0.6f, 0.75f, 0},
             {0.95f * x, 9.3f, 0, 1, 1.08f, 0.6f},
             {1.05f * x, 7.8f, -0.05f, 0.95f, 1.02f},
             {1.2f * x, 5.6f, -0.1f, 0.68f, 0.72f}},
            {FigurePicture::kLegs, 0.05f, 0.45f});
        // Repeats the thigh's last ring, but with weight 0 where the thigh has 1, so the two parts
        // meet at the knee. The foot does the same with the shin's last ring.
        add(thigh + 1,
            {{1.2f * x, 5.6f, -0.1f, 0.68f, 0.72f, 0},
             {1.2f * x, 5.1f, -0.1f, 0.66f, 0.7f},
             {1.28f * x, 4, 0.12f, 0.72f, 0.82f},
             {1.35f * x, 2.4f, 0.1f, 0.56f, 0.6f},
             {1.35f * x, 1.7f, 0.1f, 0.5f, 0.54f}},
            {FigurePicture::kLegs, 0.45f, 0.82f});
        add(thigh + 2,
            {{1.35f * x, 1.7f, 0.1f, 0.5f, 0.54f, 0},
             {1.35f * x, 1.1f, -0.1f, 0.58f, 0.82f},
             {1.42f * x, 0.5f, -0.5f, 0.7f, 1.3f},
             {1.42f * x, 0.02f, -0.5f, 0.72f, 1.38f},
             {1.42f * x, 0, -0.5f, 0, 0}},
            {FigurePicture::kLegs, 0.82f, 1});
    }

    void addArm(Side side)
    {
        const i32 upper = side == kLeft ? 19 : 33;
        // Arms grow more slowly than shoulders: 1 gives 1.1, and 1.2 gives 1.25. The hand's own
        // rings leave this out, so hands are equally big on broad and narrow fighters.
        const float x = static_cast<float>(side) * f_.shoulders, thick = 0.35f + 0.75f * f_.shoulders;
        add(upper,
            {{1.35f * x, 14.7f, 0, 0.4f, 0.5f, 0},
             {1.8f * x, 14.6f, 0, 0.62f * thick, 0.74f * thick, 0.3f},
             {2.15f * x, 14, 0, 0.8f * thick, 0.86f * thick},
             {2.35f * x, 13.1f, 0.05f, 0.7f * thick, 0.76f * thick},
             {2.72f * x, 11.6f, 0.15f, 0.52f * thick, 0.54f * thick}},
            {FigurePicture::kArms, 0, 0.45f});
        add(upper + 1,
            {{2.72f * x, 11.6f, 0.15f, 0.52f * thick, 0.54f * thick, 0},
             {2.85f * x, 10.9f, 0.05f, 0.62f * thick, 0.64f * thick},
             {3.1f * x, 9.5f, -0.2f, 0.4f * thick, 0.42f * thick}},
            {FigurePicture::kArms, 0.45f, 0.8f});
        add(upper + 2,
            {{3.1f * x, 9.5f, -0.2f, 0.4f * thick, 0.42f * thick, 0},
             {3.15f * x, 9.1f, -0.28f, 0.5f, 0.6f},
             {3.2f * x, 8.5f, -0.38f, 0.56f, 0.72f},
             {3.2f * x, 8, -0.4f, 0.46f, 0.6f},
             {3.2f * x, 7.85f, -0.4f, 0, 0}},
            {FigurePicture::kArms, 0.8f, 1});
        // The thumb, before the hand and nearer to the body, on the same node.
        add(upper + 2,
            {{2.8f * x, 8.95f, -0.75f, 0, 0},
             {2.85f * x, 8.7f, -0.85f, 0.2f, 0.24f},
             {2.9f * x, 8.2f, -0.9f, 0.17f, 0.2f},
             {2.9f * x, 8.1f, -0.9f, 0, 0}},
            {FigurePicture::kArms, 0.9f, 1}, kTuftSides);
    }

    void addHead()
    {
        // The head ends at 0.9 of the face picture. Neck, nose and ears share the strip below it.
        add(46, {{0, 14.7f, 0.1f, 0.66f, 0.62f, 0}, {0, 15.9f, 0.1f, 0.56f, 0.58f}},
            {FigurePicture::kFace, 0.9f, 1, 0.4f, 0.6f});
        add(47,
            {{0, 18.1f, 0.05f, 0, 0},
             {0, 17.95f, 0.05f, 0.55f, 0.6f},
             {0, 17.5f, 0.05f, 0.98f, 1.1f},
             {0, 16.9f, 0.02f, 1.1f, 1.22f},
             {0, 16.4f, -0.02f, 1.06f, 1.16f},
             {0, 15.95f, -0.08f, 0.92f, 1.04f},
             {0, 15.6f, -0.16f, 0.66f, 0.82f},
             {0, 15.4f, -0.25f, 0.3f, 0.42f},
             {0, 15.36f, -0.25f, 0, 0}},
            {FigurePicture::kFace, 0, 0.9f}, kHeadSides);
        add(47, {{0, 16.75f, -1.16f, 0.03f, 0.04f}, {0, 16.3f, -1.2f, 0.13f, 0.2f}, {0, 16.24f, -1.16f, 0, 0}},
            {FigurePicture::kFace, 0.9f, 1, 0.4f, 0.6f}, kTuftSides);
        for (const float side : {1.f, -1.f})
            add(47,
                {{1.1f * side, 16.95f, 0.05f, 0.03f, 0.05f},
                 {1.16f * side, 16.8f, 0.08f, 0.1f, 0.24f},
                 {1.1f * side, 16.3f, 0.02f, 0.05f, 0.12f}},
                {FigurePicture::kFace, 0.9f, 1, 0.4f, 0.6f}, kTuftSides);
    }

    void addTuft(const Tuft &tuft)
    {
        // A ring at some part of the way from the skull to the tip. With 0.75 of the width at the
        // middle, the tuft is fuller than a plain cone: a width of 0.4 gives 0.4, 0.3 and 0.
        const auto between = [&tuft](float part, float thick) {
            const auto &[from, to, width] = tuft;
            return Ring{from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part,
                        from.z + (to.z - from.z) * part, width * thick, width * thick};
        };
        add(47, {between(0, 1), between(0.5f, 0.75f), between(1, 0)}, {FigurePicture::kHair, 0.1f, 1, 0, 0.45f},
            kTuftSides);
    }

    // The hair's lower edge rises to the forehead.
    void addScalp(float back, float thick)
    {
        const float t = thick;
        // The last ring is tilted so that its front is at 17.35 and its back at the height asked
        // for: with back at 16, the middle is 16.675 and the tilt 0.675. The thickness is added to
        // the skull's size so that the hair lies outside it.
        add(47,
            {{0, 18.12f + t, 0.05f, 0, 0},
             {0, 17.98f + t, 0.05f, 0.6f + t, 0.65f + t},
             {0, 17.5f + t / 2, 0.08f, 1.04f + t, 1.14f + t},
             {0, 17.1f, 0.1f, 1.13f + t, 1.2f + t, 1, 0.1f},
             {0, (17.35f + back) / 2, 0.12f, 1.12f + t, 1.18f + t, 1, (17.35f - back) / 2}},
            {FigurePicture::kHair, 0, 0.8f, 0, 0.45f}, kHeadSides);
    }

    void addHair()
    {
        const HairStyle &style = kHairStyles[static_cast<std::size_t>(f_.hair)];
        if (style.thick > 0)
            addScalp(style.back, style.thick);
        if (!style.tail.empty())
            add(47, style.tail, {FigurePicture::kHair, 0.2f, 1, 0, 0.45f});
        // Spikes would stick out through a hat, but a band leaves them free. Scalp and tail are
        // there in any case.
        const bool isCovered = f_.hat != Hat::kNone && f_.hat != Hat::kBand;
        for (const Tuft &tuft : style.tufts) {
            if (!isCovered)
                addTuft(tuft);
        }
    }

    void addHat()
    {
        const Rings &hat = kHats[static_cast<std::size_t>(f_.hat)];
        if (!hat.empty())
            add(47, hat, {FigurePicture::kHair, 0, 1, 0.55f, 0.7f}, kHeadSides);
    }

    void addScarf()
    {
        add(17, {{0, 15.05f, 0.1f, 0.85f, 0.8f}, {0, 14.8f, 0.1f, 1.05f, 1}, {0, 14.45f, 0.05f, 0.9f, 0.9f}},
            {FigurePicture::kHair, 0, 1, 0.8f, 0.95f});
        const Rings end = {{0.3f, 14.6f, 0.85f, 0.4f, 0.1f, 0},
                           {0.4f, 13.3f, 1.5f, 0.5f, 0.08f},
                           {0.5f, 12, 1.9f, 0.55f, 0.08f},
                           {0.55f, 10.9f, 2.1f, 0.6f, 0.06f}};
        // Three pieces, each on its own node. A piece starts with the ring that ended the one
        // before, now with weight 0, so that the pieces stay joined while their nodes swing. The
        // top rings lie at or near the heights of nodes 71 to 73.
        for (u32 i = 0; i < 3; i++) {
            Ring top = end[i];
            top.weight = 0;
            add(71 + static_cast<i32>(i), {top, end[i + 1]}, {FigurePicture::kHair, 0, 1, 0.8f, 0.95f}, 6);
        }
    }

    const Fighter &f_;
    ModelWriter model_;
};

} // namespace

ModelWriter makeFigure(const Fighter &fighter)
{
    return Figure(fighter).make();
}

Bytes writeFigureChains()
{
    // The same numbers as in kScarf.
    constexpr i32 kFirstNode = 71, kNodes = 3;
    const auto real = [](float value) { return Real(value); };
    // Starts as zeros, so whatever the loop does not set stays 0. The three nodes get the same
    // values.
    ObjChainDefinition chains{};
    for (i32 i = 0; i < kNodes; i++) {
        chains.freeNodes[i] = static_cast<u8>(kFirstNode + i);
        chains.axisY[i] = real(-0.9f);
        chains.axisZ[i] = real(-0.4f);
        chains.inertia[i] = real(0.6f);
        chains.inertiaBlend[i] = real(0.5f);
        chains.breezeSpeed[i] = 4;
        chains.swayLimit[i] = 40;
        chains.swayScale[i] = real(0.6f);
        chains.turn[i] = real(0.8f);
        chains.mostAngle[i] = 70;
        chains.restPull[i] = real(0.6f);
        chains.lift[i] = real(0.2f);
    }
    return Bytes().put(chains);
}

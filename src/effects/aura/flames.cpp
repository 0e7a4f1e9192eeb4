/*
 * Moves, ages and draws the flames of a fighter's aura. EftAura_StepFlames visits the list: a
 * flame with life left is moved, resized, coloured and aged, while a spent one returns to the
 * pool, though one that is not extra first needs a successor at its node. A position is the
 * flame's root, worked out anew from the aura's nodes, plus its own drift, so flames travel with
 * the body. EftAura_DrawFlames changes no flame; it turns those that are not extra into
 * four-cornered strips and fades them near the body.
 */
#include "battle/fighter.h"
#include "cameras/view.h"
#include "effects/aura/aura.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "effects/particles/strips.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// A partner of 0 or more puts the root between two nodes, at the flame's own partnerPart; below 0
// the node stands alone.
static Vec4 getRoot(const EftAuraWork &aura, const EftAuraFlame &flame)
{
    const i32 node = flame.node;
    Vec4 root = aura.flameNodes[node];
    if (gEftAuraPrm->flameNodes[node].partner >= 0)
        root = EftAura_GetBetween(root, aura.partnerNodes[node], flame.partnerPart);
    Vec3_Add(&root, &root, &flame.offset);
    return root;
}

// Its direction first follows the one that it began with, then bends back to its root.
static void turn(EftAuraFlame *flame, const Vec4 &root, Real lifePart)
{
    // lifePart falls towards 0, so the line between flame and root weighs most early, and
    // firstDirection and side gain weight later. At half life the cube is 0.125, which makes the
    // weights of firstDirection, side and back 0.0875, 0.04 and about 0.019 times strength.
    const Real strength = gEftAuraPrm->courses[flame->kind].turn, cube = lifePart * lifePart * lifePart;
    const Vec4 back = EftMath_GetDirection(flame->position, root);
    Vec4 *direction = &flame->direction;
    Vec3_ScaleAdd(direction, &flame->firstDirection, direction, (1.0_r - cube) * 0.1_r * strength);
    Vec3_ScaleAdd(direction, &flame->side, direction, (1.0_r - lifePart) * 0.08_r * strength);
    Vec3_ScaleAdd(direction, &back, direction, cube * 0.15_r * strength);
    Vec3_Normalize(direction, direction);
}

// The flame turns by its position of the last frame, and only then does the new direction lengthen
// the drift.
static void move(const EftAuraWork &aura, EftAuraFlame *flame)
{
    const Real lifePart = flame->lifeLeft / flame->life;
    const Real acceleration = gEftAuraPrm->flameAcceleration * gEftAuraPrm->courses[flame->kind].acceleration;
    const Vec4 root = getRoot(aura, *flame);
    turn(flame, root, lifePart);
    // Acceleration and damping both grow as life runs out: at half life, half the acceleration is
    // added and the sum is multiplied by 0.9.
    flame->speed = (flame->speed + (1.0_r - lifePart) * acceleration) * (lifePart * 0.2_r + 0.8_r);
    // The push is added to this frame's distance and not to speed, so it leaves nothing behind
    // once burstLevel is back at 0.
    const Real push = gEftAuraPrm->burstPush * aura.burstLevel;
    Vec3_ScaleAdd(&flame->drift, &flame->direction, &flame->drift, flame->speed + push);
    Vec3_Add(&flame->position, &root, &flame->drift);
}

// Spreads the change over the frames left, so lifeLeft must not be 0. From size 2 to 5 with 6
// frames left, the step is 0.5.
static void growTo(const EftAuraWork &aura, EftAuraFlame *flame, EftAuraFlame::Phase phase)
{
    flame->sizeStep = (EftAura_GetFlameSize(*flame, phase) - flame->size) / flame->lifeLeft;
    flame->stretchStep = (EftAura_GetFlameStretch(aura, *flame, phase) - flame->stretch) / flame->lifeLeft;
}

static void grow(const EftAuraWork &aura, EftAuraFlame *flame)
{
    flame->size = std::max(flame->size + flame->sizeStep, 0.0_r);
    flame->stretch = std::max(flame->stretch + flame->stretchStep, 0.0_r);
    // The target changes once, when the spent part of life passes growPart. That has to happen
    // before endPart starts the shrinking, or these steps would replace the shrinking ones.
    if (flame->flags & EftAuraFlame::kIsGrown || gEftAuraPrm->growPart >= 1.0_r - flame->lifeLeft / flame->life)
        return;
    growTo(aura, flame, EftAuraFlame::kHasBurnt);
    flame->flags |= EftAuraFlame::kIsGrown;
}

static void colour(EftAuraFlame *flame)
{
    constexpr Vec4 kNone = {}, kFull = {1.0_r, 1.0_r, 1.0_r, 1.0_r};

    if (!(flame->flags & EftAuraFlame::kHasFadedIn) && gEftAuraPrm->flameFadeIn <= flame->life - flame->lifeLeft) {
        flame->colourStep.w = 0.0_r;
        flame->flags |= EftAuraFlame::kHasFadedIn;
    }
    // Tested after the fade-in, so that the fade-out's step stands if both fall in the same frame.
    if (!(flame->flags & EftAuraFlame::kFadesOut) && flame->lifeLeft <= gEftAuraPrm->flameFadeOut) {
        // With 4 frames left and alpha 1 the step is -0.2. The extra 1 in the divisor leaves 0.2
        // after the fourth step.
        flame->colourStep.w = -flame->colour.w / (flame->lifeLeft + 1.0_r);
        flame->flags |= EftAuraFlame::kFadesOut;
    }
    Vec4_AddClamp(&flame->colour, &flame->colour, &flame->colourStep, &kNone, &kFull);
}

// The flag is set only on success, so a failed spawn is tried again in the next frame. Extra
// flames get no successor and count as followed at once.
static void follow(EftAuraWork *aura, EftAuraFlame *flame)
{
    if (flame->isExtra() || EftAura_SpawnFlames(aura, flame->node, true))
        flame->flags |= EftAuraFlame::kIsFollowed;
}

static void step(EftAuraWork *aura, EftAuraFlame *flame)
{
    move(*aura, flame);
    grow(*aura, flame);
    colour(flame);
    flame->lifeLeft -= 1.0_r;
    if (flame->lifeLeft > flame->life * gEftAuraPrm->endPart)
        return;
    // Set once, after lifeLeft has gone down, so that lifeLeft is the number of grow calls still
    // to come.
    if (!(flame->flags & EftAuraFlame::kShrinks))
        growTo(*aura, flame, EftAuraFlame::kDies);
    flame->flags |= EftAuraFlame::kShrinks;
    if (!(flame->flags & EftAuraFlame::kIsFollowed))
        follow(aura, flame);
}

void EftAura_StepFlames(EftAuraWork *aura)
{
    EftPieces_ForEachBack<EftAuraFlame>(aura->flames, [=](EftAuraFlame *flame) {
        // A spent flame without a successor stays in the list until a spawn succeeds, and is
        // handed back on the visit after that.
        if (flame->lifeLeft > 0.0_r)
            step(aura, flame);
        else if (flame->flags & EftAuraFlame::kIsFollowed)
            EftPieces_Give(&EftAura_GetPool()->flames, &aura->flames, flame);
        else
            follow(aura, flame);
    });
}

// Leans with the limb that its node belongs to.
static Vec4 getUp(const EftAuraWork &aura, const EftAuraFlame &flame)
{
    Vec4 up = flame.direction;
    if (gEftAuraPrm->flameNodes[flame.node].tilt < 0)
        return up;
    const Vec4 forward = gBtlCamView->forward();
    const Real cosine = Vec3_Dot(&forward, &up);
    Vec4 limb;
    Vec3_Sub(&limb, &aura.tiltNodes[flame.node], &aura.center);
    // Only the level part of the way from center to node counts, so a limb leans the flame
    // sideways and not up or down.
    limb.y = 0.0_r;
    Vec3_Normalize(&limb, &limb);
    // The more a flame points along the view, either way, the more it leans: a cosine of -0.8 adds
    // 0.4 of the limb's direction.
    Vec3_ScaleAdd(&up, &limb, &up, (cosine < 0.0_r ? -cosine : cosine) * 0.5_r);
    Vec3_Normalize(&up, &up);
    return up;
}

// Builds the rows from two cross products, so the flame's width lies square to the view while its
// length follows up.
static Mtx getPlacing(const EftAuraWork &aura, const EftAuraFlame &flame)
{
    const Vec4 forward = gBtlCamView->forward(), up = EftStrip_Lean(getUp(aura, flame), gEftAuraPrm->cameraTilt);
    Vec4 across, out, position = flame.position;
    position.w = 1.0_r;
    Vec3_Cross(&across, &forward, &up);
    Vec3_Normalize(&across, &across);
    Vec3_Cross(&out, &across, &up);
    Vec3_Normalize(&out, &out);
    Mtx placing;
    Mtx_SetRows(&placing, &across, &out, &up, &position);
    return placing;
}

// Looked up once for each draw call and shared by the corners of all its flames.
struct BodyNodes {
    Vec4 places[EftAuraPrm::kBodyNodes];
};

// Flames are fainter close to the body.
static Real getBodyFade(const EftAuraWork &aura, const Vec4 &point, const BodyNodes &nodes)
{
    Real distances[EftAuraPrm::kBodyNodes];
    std::ranges::transform(nodes.places, distances, [&](const Vec4 &place) { return Vec3_Dist(&point, &place); });
    // Only the two nearest nodes matter, so the rest stay unsorted.
    std::partial_sort(distances, distances + 2, std::end(distances));
    const Real weight = gEftAuraPrm->nearestWeight, reach = aura.bodyScale * 4.5_r;
    const Real distance = distances[0] * weight + distances[1] * (1.0_r - weight);
    if (distance >= reach)
        return 1.0_r;
    // The sixth power keeps the fade near 0.5 for most of the reach: halfway out it gives 0.5 +
    // 0.5 / 64, about 0.508, and it meets 1 at the edge without a jump.
    const Real part = distance / reach, cube = part * part * part;
    return cube * cube * 0.5_r + 0.5_r;
}

static void draw(const EftAuraWork &aura, const EftAuraFlame &flame, const BodyNodes &nodes, Real opacity)
{
    const bool isSpecial = flame.flags & EftAuraFlame::kSpecial;
    const Vec4(&shape)[4] = gEftAuraPrm->shapes[isSpecial][flame.isExtra()];
    const Vec4(&texture)[4] = gEftAuraPrm->textures[flame.isExtra()][flame.texture];
    const Mtx placing = getPlacing(aura, flame);
    const Real width = flame.stretch * flame.scale * aura.size.value,
               length = flame.size * flame.scale * aura.size.value;
    ClipVtx corners[4];
    for (i32 i = 0; i < 4; i++) {
        const bool isRoot = i < 2;
        // Corners 0 and 1 are the root, 2 and 3 the tip; only the tip's length is scaled by
        // flame.tip.
        const Vec4 corner = {width * shape[i].x, shape[i].y * flame.scale,
                             length * shape[i].z * (isRoot ? 1.0_r : flame.tip), 1.0_r};
        ClipVtx *vertex = &corners[i];
        vertex->texture = texture[i];
        Mtx_MulVec4(&vertex->position, &placing, &corner);
        Vec4_Scale(&vertex->color, &flame.colour, 255.0_r);
        // Needs the position from the line above, as each corner fades by its own distance from
        // the body. The root keeps a tenth of its alpha.
        vertex->color.w *= opacity * getBodyFade(aura, vertex->position, nodes) * (isRoot ? 0.1_r : 1.0_r);
    }
    EftStrip_Draw(corners, BtlScene_IsStageFlagOn(), 0, EftAura_GetFlameTexture(aura, flame.palette));
}

void EftAura_DrawFlames(const EftAuraWork &aura, Real opacity)
{
    BodyNodes nodes;
    for (i32 i = 0; i < EftAuraPrm::kBodyNodes; i++)
        BtlCharApi_GetNodePos(aura.fighter, gEftAuraPrm->bodyNodes[i], &nodes.places[i]);
    const Real alpha = opacity * (aura.visibility * aura.alpha.value);
    EftPieces_ForEachBack<const EftAuraFlame>(aura.flames, [&](const EftAuraFlame *flame) {
        if (!flame->isExtra())
            draw(aura, *flame, nodes, alpha);
    });
}

// Ribbons: bands of light, either straight between two points or trailing behind a point that moves.
#include "cameras/view.h"
#include "console/console.h"
#include "effects/managers.h"
#include "effects/particles/emitter.h"
#include "effects/particles/keys.h"
#include "effects/particles/lines/band.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

// Laid over the request's raw definition data, so the order and size of its fields, unused ones
// included, are fixed. The arrays of three are read through EftKeys_Get at the ribbon's current
// key time.
struct RibbonDef {
    // Of flags.
    static constexpr u8 kKeyed = 1 << 0, kMirrorsSome = 1 << 1, kHasOuter = 1 << 2, kPulses = 1 << 3, kGlows = 1 << 4;
    // A strip spans the request's position and end and is rebuilt at each step. The two trails
    // follow the request's end, and the jointed one puts sprites in place of the band at sharp
    // turns.
    enum Shape : u8 { kStrip, kTrail, kJointedTrail };

    u8 flags;
    u8 unused1[3];
    u8 layer, shape;
    u8 unused6[2];
    Real grow, fade; // seconds, like all times
    Real keyTime, middleAt;
    Real width[3];
    EftKeyedPulse widthPulse;
    Real outerWidth[3], outerScroll[3];
};
static_assert(sizeof(RibbonDef) == 96);

// Also laid over raw data, through the request's colours, so its layout has to stay as it is.
struct RibbonColours {
    Vec4 colour[3];
    Vec4 unused48[3];
    EftColourPulse pulse;
};
static_assert(sizeof(RibbonColours) == 180);

// A point of a ribbon. All ribbons take them from one pool.
struct RibbonNode {
    Vec4 position;
    // Set by takeNode and cleared by term. A node whose flag isn't cleared stays lost to the other
    // ribbons.
    i32 isUsed;
    Ref<RibbonNode> next; // towards the tail
};

// The pool is smaller than the ribbons could ask for: 40 strips of 32 nodes would need 1280. Code
// that takes nodes must therefore cope with getting none.
struct RibbonMgr {
    static constexpr i32 kNodes = 500;

    Ref<BtlTaskList> ribbons;
    i32 cursor; // where the search for a free node begins
    RibbonNode nodes[kNodes];
};

struct Ribbon : EftEmitter {
    static constexpr u32 kMirrored = kFirstOwn;
    static constexpr i32 kSlots = 4, kOuterSlot = 3;

    EftKeys keys;
    Ref<RibbonNode> head, tail;
    // What it holds, what it aims for and its upper limit. Nodes aren't given back before term, so
    // a strip that gets shorter can hold more than it wants.
    i32 nodes, wantedNodes, mostNodes;
    Vec4 colour;
    Real width, outerWidth, outerScroll;
    EftPulse widthPulse, colourPulse;
    Real growFrame, fadeLeft, fadeTime; // frames
    u64 slots[kSlots];                  // its textures
};
static_assert(sizeof(Ribbon) <= 480);

// Null before initManager and after termManager; EftRibbon_Create relies on that to refuse new
// ribbons.
static Ref<RibbonMgr> gEftRibbonMgr;

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kMost = 40;
    gEftRibbonMgr = EftKind_New<RibbonMgr>();
    gEftRibbonMgr->ribbons = BtlTask_CreateChildList(task, kMost, sizeof(Ribbon));
}

static void termManager(BtlTask *)
{
    gEftRibbonMgr = nullptr;
}

const BtlTaskClass gEftRibbonMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static const RibbonDef &definitionOf(const Ribbon &ribbon)
{
    return *reinterpret_cast<const RibbonDef *>(ribbon.request.definition.get());
}

// The limit for a request that doesn't bring its own count.
static i32 getMostNodes(u8 shape)
{
    switch (shape) {
    case RibbonDef::kStrip:
        return 32;
    case RibbonDef::kTrail:
        return 16;
    default:
        return 20;
    }
}

static void init(BtlTask *task, void *request)
{
    Ribbon *ribbon = EftEmitter_Begin<Ribbon>(task, request);
    const RibbonDef &definition = definitionOf(*ribbon);
    EftKeys_Start(&ribbon->keys, definition.flags & RibbonDef::kKeyed, definition.keyTime, definition.middleAt);
    // The random number is drawn only if the definition asks for mirroring, and then about half of
    // the ribbons get it.
    if (definition.flags & RibbonDef::kMirrorsSome && Port_Rand() % 2 == 0)
        ribbon->flags |= Ribbon::kMirrored;
    // A count of 2 or less falls back to the limit of the shape.
    ribbon->mostNodes = ribbon->request.count > 2 ? ribbon->request.count : getMostNodes(definition.shape);
    ribbon->fadeTime = definition.fade * 30.0_r;
    // The request's fade is in frames already and replaces the definition's only if that one fades
    // at all: a fade of 1 second is 30 frames, or 12 if the request says 12, but a fade of 0 stays
    // 0.
    if (ribbon->fadeTime > 0.0_r && ribbon->request.fade > 0)
        ribbon->fadeTime = Real(ribbon->request.fade);
    ribbon->fadeLeft = ribbon->fadeTime;
    // One that is stopped before it begins must not seem to have faded.
    ribbon->width = EftKeys_Get(ribbon->keys, definition.width);
}

// Searches the pool as a ring, starting behind the last node looked at, so it seldom has to pass
// the nodes just handed out. Returns null after one full round without a free node.
static RibbonNode *takeNode()
{
    RibbonMgr *manager = gEftRibbonMgr;
    for (i32 i = 0; i < RibbonMgr::kNodes; i++) {
        RibbonNode *node = &manager->nodes[manager->cursor];
        manager->cursor = (manager->cursor + 1) % RibbonMgr::kNodes;
        if (!node->isUsed) {
            *node = {{}, 1, nullptr};
            return node;
        }
    }
    return nullptr;
}

static void addNodes(Ribbon *ribbon)
{
    while (ribbon->nodes < ribbon->wantedNodes) {
        RibbonNode *node = takeNode();
        // With the pool empty the ribbon goes on with the nodes it has. place calls this at each
        // step, so it tries again on the next one.
        if (!node)
            return;
        if (ribbon->tail)
            ribbon->tail->next = node;
        else
            ribbon->head = node;
        ribbon->tail = node;
        ribbon->nodes++;
    }
}

static void term(BtlTask *task)
{
    Ribbon *ribbon = static_cast<Ribbon *>(task->work.get());
    // Only the flag is cleared here, so next can still be read to go on with the walk. takeNode
    // resets the rest when the node is used again.
    for (RibbonNode *node = ribbon->head; node; node = node->next)
        node->isUsed = 0;
    ribbon->head = ribbon->tail = nullptr;
    ribbon->flags = 0;
}

// The last segment of a strip is longer than the others: its end lies where it has to.
static void placeStrip(Ribbon *ribbon)
{
    const EftEmitterReq &request = ribbon->request;
    Vec4 step;
    Vec3_Sub(&step, &request.end, &request.position);
    // Divided by the number of nodes, not of segments. Five nodes over a distance of 100 lie at 0,
    // 20, 40, 60 and, put there by hand, 100.
    Vec3_Div(&step, &step, Real(ribbon->nodes));
    i32 i = 0;
    for (RibbonNode *node = ribbon->head; node; node = node->next, i++) {
        // A single node is first and last at once; the test on i keeps it at the start.
        if (i > 0 && !node->next)
            node->position = request.end;
        else
            Vec3_ScaleAdd(&node->position, &step, &request.position, Real(i));
    }
}

// Each node goes where the one before it was.
static void placeTrail(Ribbon *ribbon)
{
    // The request's end enters at the head, and the place that falls out at the tail is forgotten.
    Vec4 place = ribbon->request.end;
    for (RibbonNode *node = ribbon->head; node; node = node->next)
        std::swap(place, node->position);
}

static void place(Ribbon *ribbon)
{
    constexpr Real kSegment = 60.0_r;
    constexpr i32 kFewest = 4;

    const EftEmitterReq &request = ribbon->request;
    const bool isStrip = definitionOf(*ribbon).shape == RibbonDef::kStrip;
    // A strip gets a node for each 60 units on top of the first four: a distance of 150 gives 2.5
    // + 4, cut to 6. It is worked out anew at each step, so a strip can gain nodes as its ends
    // move apart. A trail asks for one more node a step until it reaches its limit.
    const i32 wanted = isStrip ? static_cast<i32>(Vec3_Dist(&request.end, &request.position) / kSegment + Real(kFewest))
                               : ribbon->wantedNodes + 1;
    ribbon->wantedNodes = std::min(wanted, ribbon->mostNodes);
    // Has to come before placing, which gives new nodes their position. A node just added to a
    // trail sits at the origin until the swaps reach it.
    addNodes(ribbon);
    if (isStrip)
        placeStrip(ribbon);
    else
        placeTrail(ribbon);
}

static void scaleWidth(Ribbon *ribbon, Real factor)
{
    ribbon->width *= factor;
    ribbon->outerWidth *= factor;
}

// Both widths start again from the keys at each step, so the factors for pulse, size, growth and
// fading don't pile up from frame to frame.
static void resize(Ribbon *ribbon, const RibbonDef &definition)
{
    const EftKeys &keys = ribbon->keys;
    ribbon->width = EftKeys_Get(keys, definition.width);
    ribbon->outerWidth = EftKeys_Get(keys, definition.outerWidth);
    if (definition.flags & RibbonDef::kPulses)
        scaleWidth(ribbon, EftPulse_Step(&ribbon->widthPulse, keys, definition.widthPulse));
    scaleWidth(ribbon, ribbon->request.size);

    const Real growFrames = definition.grow * 30.0_r;
    // Growth over 4 frames gives factors 0, 0.25, 0.5 and then the full width. With a grow time of
    // 0 the test fails, so nothing is divided by zero.
    if (ribbon->growFrame + 1.0_r < growFrames)
        scaleWidth(ribbon, ribbon->growFrame / growFrames);
    ribbon->growFrame += 1.0_r;

    // Fading waits until the ribbon is stopped and testEnd has counted its hold down.
    if (!(ribbon->flags & Ribbon::kStopped) || ribbon->request.hold > 0)
        return;
    const Real left = ribbon->fadeLeft;
    ribbon->fadeLeft -= 1.0_r;
    // A fade of 4 frames gives 1, 0.75, 0.5 and 0. The last one is an exact zero, which testEnd
    // waits for. A fade time of 0 gets there at once without a division.
    scaleWidth(ribbon, ribbon->fadeLeft > 0.0_r ? left / ribbon->fadeTime : 0.0_r);
}

static void scroll(Ribbon *ribbon, const RibbonDef &definition)
{
    ribbon->outerScroll += EftKeys_Get(ribbon->keys, definition.outerScroll);
    // Keeps the scroll between -1 and 1: 0.95 plus 0.1 becomes 0.05. One correction is enough as
    // long as a step is no longer than 1.
    if (ribbon->outerScroll >= 1.0_r)
        ribbon->outerScroll -= 1.0_r;
    else if (ribbon->outerScroll <= -1.0_r)
        ribbon->outerScroll += 1.0_r;
}

static void step(Ribbon *ribbon)
{
    const RibbonDef &definition = definitionOf(*ribbon);
    const RibbonColours &colours = *reinterpret_cast<const RibbonColours *>(ribbon->request.colours.get());
    resize(ribbon, definition);
    ribbon->colour = EftKeys_Get(ribbon->keys, colours.colour);
    // Must follow the line above, because the pulse works on the colour that was just read from
    // the keys.
    if (definition.flags & RibbonDef::kGlows)
        EftPulse_StepColour(&ribbon->colourPulse, ribbon->keys, colours.pulse, &ribbon->colour);
    if (definition.flags & RibbonDef::kHasOuter)
        scroll(ribbon, definition);
    place(ribbon);
    // Advanced only after width, colour and scroll have been read, so that they belong to the same
    // moment.
    EftKeys_Advance(&ribbon->keys);
    EftEmitter_Age(ribbon);
}

static void testEnd(Ribbon *ribbon)
{
    if (!(ribbon->flags & Ribbon::kStopped))
        return;
    if (ribbon->request.hold > 0)
        ribbon->request.hold--;
    // Zero width ends the ribbon only once it is stopped, so one that has just begun to grow from
    // nothing isn't taken for finished.
    if (ribbon->request.hold <= 0 && ribbon->width <= 0.0_r)
        ribbon->flags |= Ribbon::kEnds;
}

// Has to agree with the slots the drawing code uses: a plain trail only 0, a strip 0 to 2 for
// head, body and tail, and kOuterSlot as well for an outer band or for joints.
static i32 countSlots(const RibbonDef &definition)
{
    if (definition.shape == RibbonDef::kTrail)
        return 1;
    return definition.shape == RibbonDef::kStrip && !(definition.flags & RibbonDef::kHasOuter) ? 3 : Ribbon::kSlots;
}

static void keepTextures(Ribbon *ribbon)
{
    constexpr i32 kLast = 15;

    auto *textures = static_cast<EftTexSet<kLast + 1> *>(ribbon->request.textures.get());
    for (i32 i = 0; i < countSlots(definitionOf(*ribbon)); i++) {
        // Textures past the last entry repeat it: starting from 14, four slots get 14, 15, 15 and
        // 15.
        const i32 index = std::min(ribbon->request.texture + i, kLast);
        const EftTex *texture = &textures->entries[index];
        ribbon->slots[i] = EftTexSet_KeepOne(textures, index, texture, texture);
    }
}

static void update(BtlTask *task)
{
    if (EftEmitter_Run(task, step, testEnd))
        keepTextures(static_cast<Ribbon *>(task->work.get()));
}

static void drawSegment(const Ribbon &ribbon, EftBandQuad segment, i32 slot)
{
    // The segment is a copy, so the swap doesn't reach the band that the caller carries on to its
    // next segment.
    if (ribbon.flags & Ribbon::kMirrored)
        std::swap(segment.part.t0, segment.part.t1);
    ClipVtx corners[4];
    EftBand_GetCorners(corners, segment);
    const i32 layer = definitionOf(ribbon).layer;
    // The four corners make two triangles that share the middle two: corners 0 to 2 here, 1 to 3
    // below.
    EftGfx_DrawPolyScaledZ(corners, layer, 0, 0, ribbon.slots[slot], 1.0_r);
    EftGfx_DrawPolyScaledZ(corners + 1, layer, 0, 0, ribbon.slots[slot], 1.0_r);
}

// The joints of a trail that turns sharply.
static void drawJoint(const Ribbon &ribbon, const Vec4 &from, const Vec4 &to, Real left)
{
    constexpr Real kSize = 9.5_r;

    Vec4 middle, colour = ribbon.colour;
    Vec4_Lerp(&middle, &from, &to, 0.5_r);
    colour.w *= left;
    // Size and alpha both shrink with what is left, so joints get smaller and fainter towards the
    // tail.
    const Real size = kSize * ribbon.width * left;
    // The cast gives the list one element type, as middle isn't const like the other two.
    for (const Vec4 *point : {&from, static_cast<const Vec4 *>(&middle), &to})
        EftGfx_DrawSprite(point, &colour, definitionOf(ribbon).layer, 0, ribbon.slots[Ribbon::kOuterSlot], size, size,
                          kEftWholeTexture, 0.0_r);
}

static EftBandEdge getEdge(const Vec4 &point, const Vec4 &side, Real width)
{
    return EftBand_GetEdge(point, side, width, width);
}

static constexpr Real kTexMin = 0.02_r, kTexMax = 0.98_r;

// Head, body and tail have pictures of their own.
static i32 getSlot(i32 node, i32 nodes, i32 headSlot)
{
    if (node == 0)
        return headSlot;
    // There is one segment less than nodes, so nodes - 2 is the last. With 5 nodes and headSlot 0
    // the slots are 0, 1, 1, 2; a jointed trail passes 2 and gets them the other way round.
    return node < nodes - 2 ? 1 : 2 - headSlot;
}

static void drawStrip(const Ribbon &ribbon)
{
    const bool hasOuter = definitionOf(ribbon).flags & RibbonDef::kHasOuter;
    Vec4 clear = ribbon.colour;
    clear.w = 0.0_r;
    EftBandQuad inner{{}, {}, ribbon.colour, ribbon.colour, {kTexMin, 0.0_r, kTexMax, kTexMax}};
    EftBandQuad outer{
        {}, {}, clear, ribbon.colour, {kTexMin + ribbon.outerScroll, 0.0_r, kTexMax + ribbon.outerScroll, kTexMax}};
    i32 i = 0;
    for (const RibbonNode *node = ribbon.head; node->next; node = node->next, i++) {
        const Vec4 &from = node->position, &to = node->next->position;
        const Vec4 side = EftBand_GetSide(from, to, gBtlCamView->eye);
        // Takes over the edge where the last segment ended. Each segment has a side of its own, so
        // computing this edge anew would leave gaps at the bends.
        inner.from = i ? inner.to : getEdge(from, side, ribbon.width);
        inner.to = getEdge(to, side, ribbon.width);
        drawSegment(ribbon, inner, getSlot(i, ribbon.nodes, 0));
        if (!hasOuter)
            continue;
        outer.from = i ? outer.to : getEdge(from, side, ribbon.outerWidth);
        outer.to = getEdge(to, side, ribbon.outerWidth);
        // The outer band fades in along the first segment and out along the last; with only two
        // nodes it is clear at both ends.
        outer.fromColour = i ? ribbon.colour : clear;
        outer.toColour = node->next->next ? ribbon.colour : clear;
        drawSegment(ribbon, outer, Ribbon::kOuterSlot);
    }
}

static void drawTrail(const Ribbon &ribbon)
{
    // The product of two sides falls as the trail bends. Below kSharp, on a segment longer than
    // kShort, a jointed trail draws sprites instead of a band.
    constexpr Real kSharp = 0.82_r, kShort = 0.8_r;

    const bool hasJoints = definitionOf(ribbon).shape == RibbonDef::kJointedTrail;
    const Real nodes = Real(ribbon.nodes);
    EftBandQuad band{{}, {}, ribbon.colour, ribbon.colour, {kTexMax, 0.0_r, kTexMin, kTexMax}};
    Vec4 before{};
    i32 i = 0;
    for (const RibbonNode *node = ribbon.head; node->next; node = node->next, i++) {
        const Vec4 &from = node->position, &to = node->next->position;
        Vec4 side = EftBand_GetSide(from, to, gBtlCamView->eye);
        if (i && Vec3_Dot(&side, &before) < 0.0_r) // it would twist
            Vec3_Scale(&side, &side, -1.0_r);
        // Updated for joints too, so that the band goes on from the right edge after one.
        band.from = i ? band.to : getEdge(from, side, ribbon.width);
        band.to = getEdge(to, side, ribbon.width);
        if (!hasJoints) {
            // One picture is stretched along the trail: with 5 nodes the first segment covers 1 to
            // 0.8 and the last 0.4 to 0.2.
            band.part = {1.0_r - Real(i) / nodes, 1.0_r, 1.0_r - Real(i + 1) / nodes, 0.0_r};
            drawSegment(ribbon, band, 0);
        } else if (i && Vec3_Dot(&side, &before) < kSharp && Vec3_Dist(&from, &to) > kShort) {
            drawJoint(ribbon, from, to, 1.0_r - Real(i) / nodes);
        } else {
            drawSegment(ribbon, band, getSlot(i, ribbon.nodes, 2));
        }
        // Kept after the flip, so the next segment is compared with the side as it was drawn.
        before = side;
    }
}

static void draw(BtlTask *task, i32)
{
    const Ribbon &ribbon = *static_cast<const Ribbon *>(task->work.get());
    // The drawing loops read head->next without a test, so they need at least the head, and a
    // single node has no segment to show.
    if (ribbon.nodes < 2 || BtlScene_IsEffectHidden(ribbon.request.actor, ribbon.request.effectClass))
        return;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    const u8 shape = definitionOf(ribbon).shape;
    if (shape == RibbonDef::kStrip)
        drawStrip(ribbon);
    else if (shape <= RibbonDef::kJointedTrail)
        drawTrail(ribbon);
    Vu0Cur_Pop();
}

static void warp(EftEmitter *emitter)
{
    Ribbon *ribbon = static_cast<Ribbon *>(emitter);
    // A strip follows from the request alone and can be placed again at once. A trail's nodes are
    // its past places, which can't be worked out anew, so it is left as it is.
    if (definitionOf(*ribbon).shape == RibbonDef::kStrip)
        placeStrip(ribbon);
}

static const EftEmitterClass gEftRibbonClass = {{update, init, term, nullptr, BtlTask_SetDead, draw}, nullptr, warp};

BtlTask *EftRibbon_Create(const EftEmitterReq *request)
{
    return gEftRibbonMgr
               ? BtlTaskList_AddTail(gEftRibbonMgr->ribbons, &gEftRibbonClass, const_cast<EftEmitterReq *>(request))
               : nullptr;
}

// Billboards: single pictures that face the camera, or stand along a direction.
#include "cameras/view.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/emitter.h"
#include "effects/particles/keys.h"
#include "effects/particles/strips.h"
#include "effects/random.h"
#include "sys/math/angles.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

// Read in place from the bytes of the request's definition, so the order and sizes of the fields
// are the format of the data and must not change.
struct BillDef {
    // Of flags.
    static constexpr u8 kKeyed = 1 << 0, kInWorld = 1 << 1, kPulses = 1 << 2, kHasSheet = 1 << 3, kGlows = 1 << 4;
    // Chooses the drawing function; a billboard with another value runs but draws nothing.
    enum Style : u8 { kSprite, kLine };

    u8 flags;
    u8 unused1[3];
    u8 layer, style;
    u8 columns, rows; // of the sheet
    // Multiplied by 30 wherever it is used, to count in frames: 0.1 seconds are 3 frames.
    Real frameTime;   // seconds, like all times
    Real fadeIn, fadeOut;
    Real keyTime, middleAt;
    // Multiplied by pi for radians, so 0.5 turns the picture by 90 degrees each frame.
    Real spin[3]; // half-turns a frame
    Real width[3], height[3];
    EftKeyedPulse widthPulse, heightPulse;
    // Both are drawn once in init, so a billboard keeps its own extra speed for as long as it
    // runs.
    Real extraSpin, rotation; // half-turns, at random up to these
};
static_assert(sizeof(BillDef) == 144);

// Read in place from the request's colours, under the same rule as BillDef.
struct BillColours {
    Vec4 colour[3];
    EftColourPulse pulse;
};
static_assert(sizeof(BillColours) == 132);

// Size and colour are worked out afresh in each step. Rotation, pulses, fade counters and the
// sheet's position carry over from frame to frame.
struct Bill : EftEmitter {
    EftKeys keys;
    Vec4 colour;
    Real width, height;
    Real rotation, extraSpin;
    EftPulse widthPulse, heightPulse, colourPulse;
    Real fadeInFrame, fadeOutLeft;
    i32 sheetFrame;
    Real sheetTime;
    EftTexRect part;
};

// Set only between initManager and termManager; EftBill_Create adds its tasks here.
static Ref<BtlTaskList> gEftBillList;

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kMost = 40;
    gEftBillList = BtlTask_CreateChildList(task, kMost, sizeof(Bill));
}

static void termManager(BtlTask *)
{
    gEftBillList = nullptr;
}

const BtlTaskClass gEftBillMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static const BillDef &definitionOf(const Bill &bill)
{
    return *reinterpret_cast<const BillDef *>(bill.request.definition.get());
}

static const BillColours &coloursOf(const Bill &bill)
{
    return *reinterpret_cast<const BillColours *>(bill.request.colours.get());
}

static void init(BtlTask *task, void *request)
{
    Bill *bill = EftEmitter_Begin<Bill>(task, request);
    const BillDef &definition = definitionOf(*bill);
    EftKeys_Start(&bill->keys, definition.flags & BillDef::kKeyed, definition.keyTime, definition.middleAt);
    bill->rotation = definition.rotation * EftRand_Fraction() * kPi;
    bill->extraSpin = definition.extraSpin * EftRand_Fraction() * kPi;
    bill->fadeOutLeft = definition.fadeOut * 30.0_r;
    // Stays so without a sheet, since only turnPage changes it.
    bill->part = kEftWholeTexture;
}

// The size is the keyed value times the pulse times the request's size. Starting from the keys
// each time keeps the factors from piling up, and reading the request here lets EftEmitter_SetSize
// work on a running billboard. Call it once a frame, as it also moves the pulses on.
static void resize(Bill *bill, const BillDef &definition)
{
    const EftKeys &keys = bill->keys;
    bill->width = EftKeys_Get(keys, definition.width);
    bill->height = EftKeys_Get(keys, definition.height);
    if (definition.flags & BillDef::kPulses) {
        bill->width *= EftPulse_Step(&bill->widthPulse, keys, definition.widthPulse);
        bill->height *= EftPulse_Step(&bill->heightPulse, keys, definition.heightPulse);
    }
    bill->width *= bill->request.size;
    bill->height *= bill->request.size;
}

// Scales the alpha that the keys have just given. With 4 frames it is multiplied by 0, 1/4 and
// 2/4, and from the fourth step on it is left alone. A fade of 0 returns at once, before the
// division.
static void fadeIn(Bill *bill, const BillDef &definition)
{
    const Real frames = definition.fadeIn * 30.0_r;
    if (bill->fadeInFrame + 1.0_r >= frames)
        return;
    bill->colour.w = bill->colour.w * bill->fadeInFrame / frames;
    bill->fadeInFrame += 1.0_r;
}

// Waits for the stop and the end of the hold. With 3 frames the alpha is multiplied by 3/3, then
// 2/3, and then becomes 0, which is what testEnd waits for. A fade of 0 gives alpha 0 in the first
// step without dividing.
static void fadeOut(Bill *bill, const BillDef &definition)
{
    if (!(bill->flags & Bill::kStopped) || bill->request.hold > 0)
        return;
    const Real left = bill->fadeOutLeft;
    bill->fadeOutLeft -= 1.0_r;
    bill->colour.w = bill->fadeOutLeft > 0.0_r ? bill->colour.w * left / (definition.fadeOut * 30.0_r) : 0.0_r;
}

static void turnPage(Bill *bill, const BillDef &definition)
{
    const Real frameTime = definition.frameTime * 30.0_r;
    // Taken before the frame moves on, so the first step shows frame 0.
    bill->part = EftSheet_GetPart(definition.columns, definition.rows, bill->sheetFrame);
    bill->sheetTime += 1.0_r;
    if (bill->sheetTime < frameTime)
        return;
    // Subtracting instead of clearing keeps the remainder: at 1.5 frames a picture, pictures last
    // 2, 1, 2, 1 steps.
    bill->sheetTime -= frameTime;
    // A sheet of 4 by 2 goes from 7 back to 0. The lower bound of 1 avoids a division by zero when
    // columns or rows are 0.
    bill->sheetFrame = (bill->sheetFrame + 1) % std::max(definition.columns * definition.rows, 1);
}

static void step(Bill *bill)
{
    const BillDef &definition = definitionOf(*bill);
    const BillColours &colours = coloursOf(*bill);
    bill->rotation =
        EftMath_WrapAngle(bill->rotation + EftKeys_Get(bill->keys, definition.spin) * kPi + bill->extraSpin);
    resize(bill, definition);
    if (definition.flags & BillDef::kHasSheet)
        turnPage(bill, definition);
    // Replaces last frame's colour, so both fades and the glow must come after it.
    bill->colour = EftKeys_Get(bill->keys, colours.colour);
    fadeIn(bill, definition);
    fadeOut(bill, definition);
    if (definition.flags & BillDef::kGlows)
        EftPulse_StepColour(&bill->colourPulse, bill->keys, colours.pulse, &bill->colour);
    // Moved on last, so that size, spin and colour of one frame all use the same point in time.
    EftKeys_Advance(&bill->keys);
    EftEmitter_Age(bill);
}

// Runs after step, so with a hold of 2 the count is 1 at the end of the frame that stops the
// billboard, 0 a frame later, and the fade starts in the step after that. Any alpha of 0 then ends
// it, even one that comes from the keys.
static void testEnd(Bill *bill)
{
    if (!(bill->flags & Bill::kStopped))
        return;
    if (bill->request.hold > 0)
        bill->request.hold--;
    if (bill->request.hold <= 0 && bill->colour.w <= 0.0_r)
        bill->flags |= Bill::kEnds;
}

static void update(BtlTask *task)
{
    // Sets the tex0 that draw uses, and only while the billboard goes on.
    if (EftEmitter_Run(task, step, testEnd))
        EftEmitter_KeepTexture(static_cast<Bill *>(task->work.get()));
}

static void drawSprite(const Bill &bill, const BillDef &definition)
{
    constexpr Real kUnit = 16.0_r;

    const EftEmitterReq &request = bill.request;
    if (definition.flags & BillDef::kInWorld)
        EftPrim_DrawQuadDepth(&request.position, &bill.colour, definition.layer, request.inFront, bill.tex0,
                              bill.width / kUnit, bill.height / kUnit, bill.part, bill.rotation);
    else
        EftGfx_DrawSprite(&request.position, &bill.colour, definition.layer, request.inFront, bill.tex0, bill.width,
                          bill.height, bill.part, bill.rotation);
}

static void drawLine(const Bill &bill, const BillDef &definition)
{
    constexpr i32 kNearestRow = 4095;

    const EftEmitterReq &request = bill.request;
    ClipVtx corners[4];
    // Both ways of drawing share these corners, which follow the request's direction; rotation is
    // not used for lines.
    EftStrip_Place(corners, request.position, request.direction, bill.width, bill.height, bill.colour, bill.part);
    if (definition.flags & BillDef::kInWorld)
        EftStrip_DrawClipped(corners, definition.layer, request.inFront, bill.tex0);
    else
        EftStrip_Draw(corners, definition.layer, request.inFront, bill.tex0,
                      request.inFront ? kNearestRow : kEftRowOfDepth);
}

static void draw(BtlTask *task, i32)
{
    const Bill &bill = *static_cast<const Bill *>(task->work.get());
    const bool isVisible = bill.colour.w > 0.0_r && bill.width > 0.0_r && bill.height > 0.0_r;
    // Tested before the matrix is pushed, so that returning here leaves the stack balanced.
    if (!isVisible || EftEmitter_IsHidden(bill))
        return;
    const BillDef &definition = definitionOf(bill);
    // The drawing functions work with the current matrix. Each push needs its pop, so don't return
    // between the two.
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    if (definition.style == BillDef::kSprite)
        drawSprite(bill, definition);
    else if (definition.style == BillDef::kLine)
        drawLine(bill, definition);
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    // Clears the alive bit, so that old handles find no emitter in this record.
    static_cast<Bill *>(task->work.get())->flags = 0;
}

// Called by EftEmitter_SetDir after it has copied the new direction, which may have any length.
static void turn(EftEmitter *emitter)
{
    Vec3_Normalize(&emitter->request.direction, &emitter->request.direction);
}

// With no warp or stop of its own, a warp does nothing and a stop just sets kStopped.
static const EftEmitterClass gEftBillClass = {{update, init, term, nullptr, BtlTask_SetDead, draw}, turn};

BtlTask *EftBill_Create(const EftEmitterReq *request)
{
    return BtlTaskList_AddTail(gEftBillList, &gEftBillClass, const_cast<EftEmitterReq *>(request));
}

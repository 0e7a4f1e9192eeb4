/*
 * Plays one of three small animations while background jobs run. Setting up picks a kind other
 * than the last one, unpacks its textures into the progress record's buffers and copies its sprite
 * templates to a work buffer, whose records the draw functions then change. The blocking loop
 * updates, draws and then reads the pads, so a press acts on the next update through the wait
 * counter and the pressed flag. The functions share gLoadScreen, which has to be set up before it
 * is updated or drawn.
 */
#include "sys/screen/loading.h"

#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/numbers.h"
#include "sound/sound.h"
#include "sys/dma.h"
#include "sys/files/bpe.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/sprite.h"
#include "sys/gfx/texture_set.h"
#include "sys/math/trigonometry.h"
#include "sys/memory.h"
#include "sys/pads/pad.h"
#include "sys/pads/pad_watch.h"
#include "sys/random.h"
#include "sys/screen/fade.h"
#include "sys/tasks/job.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {

constexpr i32 kFirstFile = 961;
constexpr i32 kItems = 30;
constexpr i32 kStackPieces = 10;

enum LoadKind : u16 {
    kStack = 0, // a figure that piles up pieces
    kCounter = 1,
    kField = 2, // a figure that finds hidden items
};

struct LoadItem {
    static constexpr u32 kRevealed = 1;

    u32 flags;
    i32 x, y;
};

struct LoadPulse {
    i32 x0, y0, x1, y1;
    Real offset;
    Real angle;
    Real amplitude;
    Real speed;
};

struct LoadScreen {
    static constexpr u32 kItemShown = 1;
    static constexpr u32 kPressed = 2;

    u32 frames;
    u16 period;
    // Pieces piled up, the number on the counter, or items revealed.
    u16 count;
    i16 wait; // presses until something happens
    // 0 or 1, which picks one of the figure's two pictures.
    u16 phase;
    // Returns to phase 0 that are left until the count goes up.
    u16 steps;
    u16 kind;
    // Index of the item that the figure stands at.
    i32 item;
    Ref<TexSet> textures;
    Ref<SpriteRec> sprites;
    LoadItem items[kItems];
    u32 flags;
    LoadPulse pulse;
    u32 unused;
};
static_assert(sizeof(LoadScreen) == 428);

LoadScreen gLoadScreen;

struct StartValues {
    u16 period;
    i16 wait;
    u16 steps;
    u32 textures;
};
// Indexed by LoadKind.
constexpr StartValues kStartValues[] = {{12, 1, 3, 2}, {0, 2, 1, 3}, {12, 5, 5, 2}};

constexpr SpriteRec background(i32 r, i32 g, i32 b)
{
    return {SpriteRec::kShown | SpriteRec::kUntextured, 0, 0, 512, 448, 0, 0, 0, 0, 0, r, g, b, 128};
}

// Drawn as large as the texture has it.
constexpr SpriteRec sprite(i32 x, i32 y, i32 w, i32 h, i32 u, i32 v, i32 texture)
{
    return {SpriteRec::kShown, x, y, x + w, y + h, u, v, u + w, v + h, texture, 128, 128, 128, 128};
}

constexpr SpriteRec stackPiece(i32 k)
{
    // Pieces are 9 high but 6 apart, so each overlaps the one before by 3: piece 0 is at 319 and
    // piece 8 at 271.
    return sprite(113, 319 - 6 * k, 23, 9, 32, 0, 0);
}

constexpr SpriteRec digit(i32 x)
{
    return {SpriteRec::kShown, x, 337, x + 14, 365, 32, 28, 48, 56, 2, 128, 128, 128, 128};
}

constexpr SpriteRec kEnd = {SpriteRec::kEnd, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};

// The lists of each screen lie one behind the other. The names say where each begins.
constexpr i32 kBackground = 0;
constexpr i32 kStackFigure = 2, kStackList = 5;
constexpr SpriteRec kStackSprites[] = {
    background(34, 73, 104),
    kEnd,
    sprite(45, 265, 64, 128, 0, 0, 1),
    sprite(19, 318, 128, 107, 0, 21, 0),
    kEnd,
    sprite(113, 325, 23, 17, 0, 0, 0),
    stackPiece(0),
    stackPiece(1),
    stackPiece(2),
    stackPiece(3),
    stackPiece(4),
    stackPiece(5),
    stackPiece(6),
    stackPiece(7),
    stackPiece(8),
    kEnd,
};
constexpr i32 kCounterFigure = 2, kPulse = 4, kDigits = 6;
constexpr SpriteRec kCounterSprites[] = {
    background(70, 16, 18),
    kEnd,
    sprite(26, 297, 128, 128, 0, 0, 0),
    kEnd,
    sprite(121, 321, 67, 63, 0, 64, 2),
    kEnd,
    digit(139),
    digit(151),
    digit(163),
    kEnd,
};
constexpr i32 kRevealedItem = 2, kHiddenItem = 4, kFieldFigure = 6;
constexpr SpriteRec kFieldSprites[] = {
    background(31, 82, 24),         kEnd, sprite(0, 0, 64, 64, 64, 64, 1), kEnd,
    sprite(0, 0, 64, 64, 64, 0, 1), kEnd, sprite(0, 0, 64, 128, 0, 0, 0),  kEnd,
};

// Work buffers of the progress record.
constexpr i32 kPackedSize = 0x3000;
constexpr i32 kUnpackedSize = 0x6800;
// The stack's 16 records, the longest of the three lists. Load_BuildSprites clears this much
// whatever the kind.
constexpr i32 kSpriteSize = 896;
static_assert(sizeof kStackSprites == kSpriteSize);

// Players replace disc files, and the buffers have just the room that the disc's own need.
bool fits(i32 file)
{
    const i32 size = File_GetSize(file);
    // Has to come before the load, which would otherwise write past the packed buffer.
    if (size > kPackedSize)
        return false;
    File_LoadSync(file, gProgress->packedBuffer);
    const auto header = Mem_Read<BpeHeader>(gProgress->packedBuffer);
    // The cast keeps the subtraction signed: for a file shorter than the header the limit is
    // negative, and no packedSize passes.
    return header.unpackedSize > 0 && header.unpackedSize <= kUnpackedSize && header.packedSize >= 0 &&
           header.packedSize <= size - static_cast<i32>(sizeof header);
}

// The screen does without them.
void loadTextures(i32 kind)
{
    const i32 file = kFirstFile + kind;
    auto *set = reinterpret_cast<TexSet *>(gProgress->unpackedBuffer.get());
    // The order matters: fits loads the packed data that Bpe_Decode reads, and the count is looked
    // at only in a set that was decoded and bound. After a failure textures stays null, which
    // Load_DrawScreen tests.
    if (fits(file) && Bpe_Decode(gProgress->packedBuffer, set, nullptr) && TexSet_Bind(set, set) &&
        set->count >= kStartValues[kind].textures)
        gLoadScreen.textures = set;
    else
        std::fprintf(stderr, "klw: disc file %d is empty, damaged or too large for a loading screen\n", file);
}

void hideItems()
{
    for (LoadItem &item : gLoadScreen.items) {
        item.flags = 0;
        item.x = Rand_IntRange(16, 412);
        item.y = Rand_IntRange(48, 352);
    }
    gLoadScreen.item = Rand_Range(kItems);
}

// Every so many returns to phase 0 the count goes up.
void countSteps(u16 steps, u16 limit)
{
    LoadScreen &screen = gLoadScreen;
    // Steps go down only at phase 0. The stack starts with 3, so its count goes up at every sixth
    // change of phase.
    if (screen.phase != 0 || --screen.steps != 0)
        return;
    screen.steps = steps;
    if (screen.count < limit)
        screen.count++;
}

void updateStack()
{
    LoadScreen &screen = gLoadScreen;
    // A press brings wait to 0 and turns the figure at the next update; without one it turns every
    // 13 updates, when frames has passed the period of 12.
    if (screen.frames <= screen.period && screen.wait != 0)
        return;
    screen.wait = 1;
    screen.phase ^= 1;
    screen.frames = 0;
    countSteps(kStartValues[kStack].steps, 100);
}

void updateCounter()
{
    LoadScreen &screen = gLoadScreen;
    if (screen.wait != 0)
        return;
    screen.phase ^= 1;
    // Phase 1 lasts 3 presses and phase 0 lasts 2, so the number goes up once in 5 presses.
    screen.wait = static_cast<i16>(screen.phase + 2);
    countSteps(kStartValues[kCounter].steps, 999);
}

void leaveItem()
{
    LoadScreen &screen = gLoadScreen;
    screen.flags &= ~LoadScreen::kItemShown;
    // The count equals the number of revealed items. At 30 the search below would never end, so
    // the field is filled anew, which also picks the next item.
    if (screen.count >= kItems) {
        screen.count = 0;
        Load_BuildSprites();
        return;
    }
    do
        screen.item = Rand_Range(kItems);
    while (screen.items[screen.item].flags & LoadItem::kRevealed);
}

void updateField()
{
    LoadScreen &screen = gLoadScreen;
    // Any press brings the next turn forward, even while wait is still above 0.
    if (screen.frames <= screen.period && !(screen.flags & LoadScreen::kPressed))
        return;
    screen.frames = 0;
    screen.phase ^= 1;
    if (screen.flags & LoadScreen::kItemShown)
        leaveItem();
    // Only a turn to phase 1 reveals, so after wait has reached 0 it may take one more turn. The
    // item stays shown until the turn after that, when leaveItem moves on.
    if (screen.wait == 0 && screen.phase == 1) {
        screen.items[screen.item].flags |= LoadItem::kRevealed;
        screen.wait = kStartValues[kField].wait;
        screen.flags |= LoadScreen::kItemShown;
        screen.count++;
    }
}

void drawList(i32 first, i32 x, i32 y)
{
    Sprite_DrawList(gLoadScreen.textures, x, y, gLoadScreen.sprites + first);
}

void setU(SpriteRec *record, i32 u, i32 width)
{
    record->u0 = u;
    record->u1 = u + width;
}

void showPieces(i32 count)
{
    SpriteRec *pieces = gLoadScreen.sprites + kStackList;
    // A record with flags 0 is not shown but doesn't end the list either, so the ones behind it
    // are still reached.
    for (i32 i = 0; i < kStackPieces; i++)
        pieces[i].flags = i < count ? SpriteRec::kShown : 0;
}

void drawStack()
{
    const LoadScreen &screen = gLoadScreen;
    setU(screen.sprites + kStackFigure, screen.phase * 64, 64);
    drawList(kStackFigure, 0, 0);
    // The same ten records draw the loose pieces and then each full pile, so their flags are set
    // before each use. A count of 23 gives 3 loose pieces and full piles at x offsets 30 and 55.
    showPieces(screen.count % kStackPieces);
    drawList(kStackList, 0, 0);
    showPieces(kStackPieces);
    for (i32 i = 0; i < screen.count / kStackPieces; i++)
        drawList(kStackList, 30 + 25 * i, 60);
}

void drawPulse()
{
    constexpr Real kPi = 3.14159265_r;
    constexpr Real kTwoPi = 6.2831855_r;
    LoadPulse &pulse = gLoadScreen.pulse;
    // The sine is summed up, and over a full turn the sum cancels. With an amplitude of 0.5 and a
    // speed of 0.2 the offset swings between about 0 and just under 5.
    pulse.offset += Mathf_Sin(pulse.angle) * pulse.amplitude;
    pulse.angle += pulse.speed;
    if (pulse.angle >= kPi)
        pulse.angle -= kTwoPi;
    const i32 offset = static_cast<i32>(pulse.offset);
    SpriteRec *record = gLoadScreen.sprites + kPulse;
    // Counted from the saved base and not from the record, or the growth would add up from frame
    // to frame.
    record->x0 = pulse.x0 - offset;
    record->y0 = pulse.y0 - offset;
    record->x1 = pulse.x1 + offset;
    record->y1 = pulse.y1 + offset;
    drawList(kPulse, 0, 0);
}

void drawDigits()
{
    constexpr i32 kDigitCount = 3;
    constexpr u8 kBlank = 10;
    // Before the first count the records are drawn as built, with cell 10 of the sheet (u 32, v
    // 28) in all three places.
    if (gLoadScreen.count == 0) {
        drawList(kDigits, 0, 0);
        return;
    }
    u8 digits[kDigitCount + 1];
    Num_ToDigits(digits, gLoadScreen.count, kDigitCount, 0);
    SpriteRec *records = gLoadScreen.sprites + kDigits;
    i32 blanks = 0;
    for (i32 i = 0; i < kDigitCount; i++) {
        const i32 value = digits[i];
        blanks += value == kBlank;
        records[i].flags = value == kBlank ? 0 : SpriteRec::kShown;
        // The sheet has eight cells of 16 by 28 in a row, so digit 9 is at u 16, v 28.
        setU(&records[i], value % 8 * 16, 16);
        records[i].v0 = value / 8 * 28;
        records[i].v1 = records[i].v0 + 28;
    }
    // Keeps shorter numbers near the middle: behind two blanks the last digit moves from x 163 to
    // 149.
    drawList(kDigits, -7 * blanks, 0);
}

void drawCounter()
{
    gLoadScreen.sprites[kCounterFigure].texture = gLoadScreen.phase;
    drawList(kCounterFigure, 0, 0);
    drawPulse();
    drawDigits();
}

// Spreads the field over a wide page.
i32 widen(i32 x)
{
    constexpr i32 kWidest43 = 1341;
    const i32 aspect = Port_PageAspectMilli();
    // Also guards the unsigned subtraction below, which would wrap for an aspect under 1333.
    if (aspect < kWidest43)
        return x;
    const i32 extra = static_cast<i32>((1536u * aspect - 2046016) / 4000);
    // x 16 stays where it is and x 412 moves by the whole extra; adding 198, half of 396, rounds.
    // At an aspect of 1778 extra is 171, so 214 becomes 300.
    return x + ((x - 16) * extra + 198) / 396;
}

void drawHiddenItems(bool inFront)
{
    const LoadScreen &screen = gLoadScreen;
    const i32 line = screen.items[screen.item].y + 32;
    for (i32 i = 0; i < kItems; i++) {
        const LoadItem &item = screen.items[i];
        // The two calls from drawField share out the items around the figure: when it stands at an
        // item with y 100, one at 132 is drawn behind it and one at 133 in front. Its own item is
        // left out of both.
        if (i != screen.item && !(item.flags & LoadItem::kRevealed) && (item.y > line) == inFront)
            drawList(kHiddenItem, widen(item.x), item.y);
    }
}

void drawField()
{
    const LoadScreen &screen = gLoadScreen;
    const LoadItem &item = screen.items[screen.item];
    SpriteRec *figure = screen.sprites + kFieldFigure;
    const i32 x = widen(item.x);

    drawHiddenItems(false);
    if (screen.flags & LoadScreen::kItemShown) {
        setU(figure, 0, 64);
        figure->texture = 1;
        drawList(kRevealedItem, x, item.y);
    } else {
        setU(figure, screen.phase * 64, 64);
        figure->texture = 0;
    }
    // The figure is 128 high and an item 64, so going up by 64 lets both end on the same line.
    drawList(kFieldFigure, x, item.y - 64);
    drawHiddenItems(true);
}

} // namespace

void Load_RunBlocking()
{
    constexpr i32 kBlanksPerFrame = 2;
    constexpr Real kFadeSeconds = 1.0_r;
    PadWatch_SetEnabled(0);
    Dma_ResetBuffers();
    Load_InitScreen();
    Fade_ResetAll();
    Fade_Start(kFadePicture, kFadeToPicture, kFadeSeconds);
    gProgress->flags |= ProgressRecord::kLoading;

    // Starts as 1 so that an empty queue counts as a change too and begins the closing fade;
    // otherwise the loop would end with the opening one.
    for (i32 wasBusy = 1;;) {
        Snd_Update();
        Gfx_BeginFrame();
        Pad_Update();
        const i32 busy = Job_Run();
        if (busy != wasBusy)
            Fade_Start(kFadePicture, kFadeToColour, kFadeSeconds);
        wasBusy = busy;
        // Taken before the drawing and tested after it, so the frame in which the fade has ended
        // is still put out.
        const bool isDone = !busy && Fade_IsDone(kFadePicture);
        Load_UpdateScreen();
        Load_DrawScreen();
        Gfx_EndFrame(kBlanksPerFrame);
        Dma_Flush();
        if (isDone)
            break;
        Load_ReadInput();
    }

    Dma_ResetBuffers();
    gProgress->flags &= ~ProgressRecord::kLoading;
    PadWatch_SetEnabled(1);
}

void Load_InitScreen()
{
    std::memset(static_cast<void *>(&gLoadScreen), 0, sizeof gLoadScreen);
    i32 kind;
    // The record keeps the kind plus 1, so 0 rules out no kind. After kind 1 it holds 2, and
    // another 1 is drawn again.
    do
        kind = Rand_Range(3);
    while (kind + 1 == gProgress->loadingScreen);
    gProgress->loadingScreen = kind + 1;

    loadTextures(kind);
    gLoadScreen.kind = static_cast<u16>(kind);
    gLoadScreen.period = kStartValues[kind].period;
    gLoadScreen.wait = kStartValues[kind].wait;
    gLoadScreen.steps = kStartValues[kind].steps;
    gLoadScreen.sprites = reinterpret_cast<SpriteRec *>(gProgress->spriteBuffer.get());
    // Needs the kind and the sprite buffer, so it comes after both are set.
    Load_BuildSprites();
}

void Load_UpdateScreen()
{
    switch (gLoadScreen.kind) {
    case kStack:
        updateStack();
        break;
    case kCounter:
        updateCounter();
        break;
    case kField:
        updateField();
        break;
    }
    gLoadScreen.frames++;
}

void Load_DrawScreen()
{
    Port_GsMarker(kMarkerLoadingScreen);
    // The background has no texture, so it appears even when the textures could not be loaded.
    Sprite_DrawList(nullptr, 0, 0, gLoadScreen.sprites + kBackground);
    if (gLoadScreen.textures) {
        switch (gLoadScreen.kind) {
        case kStack:
            drawStack();
            break;
        case kCounter:
            drawCounter();
            break;
        case kField:
            drawField();
            break;
        }
    }
    Port_GsMarker(kMarkerPartNone);
}

void Load_ReadInput()
{
    // Cleared on each read, so a press counts for one update only.
    gLoadScreen.flags &= ~LoadScreen::kPressed;
    for (const PadState &pad : gPad) {
        if (!(pad.gamePressed & kGameCross))
            continue;
        gLoadScreen.flags |= LoadScreen::kPressed;
        // Each pad counts: two that press in the same frame take off 2, but wait stops at 0.
        if (gLoadScreen.wait > 0)
            gLoadScreen.wait--;
    }
}

void Load_BuildSprites()
{
    // Drawing changes the records, so this starts again from the templates. It runs at setup and
    // whenever all items of the field are found.
    SpriteRec *sprites = gLoadScreen.sprites;
    std::memset(static_cast<void *>(sprites), 0, kSpriteSize);
    switch (gLoadScreen.kind) {
    case kStack:
        std::ranges::copy(kStackSprites, sprites);
        break;
    case kCounter: {
        std::ranges::copy(kCounterSprites, sprites);
        const SpriteRec &base = sprites[kPulse];
        // Keeps the untouched corners, from which drawPulse works out the record in each frame.
        gLoadScreen.pulse = {base.x0, base.y0, base.x1, base.y1, 0.0_r, 0.0_r, 0.5_r, 0.2_r};
        break;
    }
    case kField:
        std::ranges::copy(kFieldSprites, sprites);
        hideItems();
        break;
    }
}

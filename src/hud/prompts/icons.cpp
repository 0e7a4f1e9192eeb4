/*
 * Finds the picture that a button or sign shows at this moment and draws it. The Apply functions
 * turn an icon number into a definition, let chooseFrame step the animation and cut that frame out
 * of the texture for the sprite. Shoulder buttons have no definition: their sprite carries a
 * number from kShoulderIcons up as its texture, by which HudPrompt_DrawIcon knows to print a name
 * instead. So a sprite has to be applied before it is drawn. The timer is counted up by the
 * caller; here it is only compared and set back.
 */
#include "hud/prompts/icons.h"

#include "battle/setup.h"
#include "hud/hud.h"
#include "hud/prompts/record.h"
#include "hud/sprites.h"
#include "hud/tag/drawing.h"
#include "net/session.h"
#include "sys/disc_table.h"
#include "sys/font/font.h"
#include "sys/font/tags.h"
#include "sys/math/matrix_stack.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr i32 kButtons = 16, kSigns = 17;

struct Frames {
    i32 first, end;
};

} // namespace

DISC_TABLE HudIconDef gHudPromptIconDefs[kButtons];
DISC_TABLE HudIconDef gHudPromptIconDefs16[kSigns];
DISC_TABLE HudIconDef gHudPromptCueDefs[4]; // for each type of controller

static const HudIconDef *textIcon(i32 number)
{
    // The cast needs the font's definitions to have the same layout as HudIconDef.
    return reinterpret_cast<const HudIconDef *>(FontIcon_GetDefs()) + number;
}

// Id 20 is entry 20 - 16 = 4 of the second table. From 33 on the id is used as it stands for the
// icons of texts.
static const HudIconDef *findDef(i32 id)
{
    if (id < kButtons)
        return &gHudPromptIconDefs[id];
    if (id < kButtons + kSigns)
        return &gHudPromptIconDefs16[id - kButtons];
    return textIcon(id);
}

// The end is not part of the range. With lastFrame 3 and firstPressed 2, a free button has frames
// 0 and 1, a pressed one 2 and 3, and a moving one 0 to 3. The empty range of a still icon holds
// it on frame 0.
static Frames framesOf(const HudIconDef &def, i32 kind)
{
    const i32 last = def.lastFrame, pressed = std::min<i32>(def.firstPressed, last);
    switch (kind) {
    case HudIconAnim::kFree:
        return {0, pressed};
    case HudIconAnim::kPressed:
        return {pressed, last + 1};
    case HudIconAnim::kStill:
        return {0, 0};
    default:
        return {0, last + 1};
    }
}

// Returns the frame to show and moves the animation on. With durations 5, 3, 0 and kind kMoves,
// frame 0 stays until the timer reaches 5, then frame 1 until it reaches 3. Without a loop frame 1
// then rests until the timer is 20; with one, the next call starts at frame 0.
static i32 chooseFrame(const HudIconDef &def, HudIconAnim *icon)
{
    constexpr i32 kRest = 20; // before an icon without a loop starts again

    const Frames frames = framesOf(def, icon->kind);
    if (icon->frame == HudIconAnim::kEnded && !icon->loop && icon->timer < kRest)
        return icon->last;
    // kEnded is -1 and so below any first frame, which makes this the restart as well. It also
    // keeps -1 from being used as an index below.
    if (icon->frame < frames.first) {
        icon->frame = frames.first;
        icon->timer = 0;
    }
    const i32 frame = icon->frame, next = frame + 1;
    if (icon->timer < def.durations[frame])
        return frame;
    // The first test has to stay first, as it keeps durations[next] inside the array.
    const bool isLast = next >= HudIconDef::kFrames || next >= frames.end || def.durations[next] == 0;
    icon->last = frame;
    icon->frame = isLast ? HudIconAnim::kEnded : next;
    icon->timer = 0;
    return isLast ? frame : next;
}

static void setFrame(HudSprite *sprite, const HudIconDef &def, i32 frame)
{
    // The width is held to one cell, so that the part never reaches into the frame beside it. In
    // cells of 32, frame 3 starts at u 32, v 32.
    const i32 cell = def.cell, width = std::min(def.lastPixel + 1, cell);
    const i32 u = frame % 2 * cell, v = frame / 2 * cell;
    HudSprite_InitPart(sprite, def.tex, 0, {}, {});
    HudSprite_SetRect(sprite, u, u + width, v, v + cell);
    HudSprite_SetUv(sprite, u, u + width, v, v + cell);
    HudSprite_Center(sprite);
}

static void setName(HudSprite *sprite, i32 shoulder)
{
    constexpr i32 kSize = 32;
    // Textures of icons fit in a u8, so a number from 1000 up can't be mistaken for one. The box
    // still gives the name a width for the row of a command.
    HudSprite_InitPart(sprite, kShoulderIcons + shoulder, 0, {0, kSize, 0, kSize}, {});
    HudSprite_Center(sprite);
}

// Texts don't follow the matrix of the sprites, and take the place of their pictures.
static void drawName(const HudSprite *sprite)
{
    constexpr std::string_view kNames[] = {"L2", "R2", "L1", "R1"};
    constexpr Real kSize = 1.4_r;
    constexpr i32 kRise = 4; // letters stand low in their line

    if (sprite->flags & HudSprite::kHidden)
        return;
    Vec4 place;
    Vu0Cur_GetTrans(&place);
    const HudBox &box = sprite->box;
    const i32 x = i32(place.x) + (box.left + box.right) / 2, y = i32(place.y) + (box.top + box.bottom) / 2;
    const i32 pad = Port_NetActive() ? 0 : BattleSide_GetPad(Hud_GetActor(gHudPrompt->side));
    const i32 first = Font_GetCmdCount();
    Font_PushStyle();
    Font_SetScale(kSize);
    Font_SetColorRGBA(255, 255, 255, sprite->a);
    Font_SetShadowMode(2);
    Font_SetShadowColorRGBA(0, 16, 16, sprite->a / 2);
    Font_SetAlign(kFontCentre);
    // Lifts the text by half its scaled height and the rise: a glyph height of 16 gives 11 + 4 =
    // 15.
    Font_PrintAsciiAt(x, y - i32(kSize * Real(Font_GetGlyphHeight()) * 0.5_r) - kRise,
                      TagHud_NameOnPad(pad, kNames[sprite->tex - kShoulderIcons]));
    Font_PopStyle();
    Font_Flush(first);
    Hud_ClearTexMarks();
}

void HudPrompt_ApplyIcon(HudSprite *sprite, HudIconAnim *icon)
{
    if (icon->id >= kShoulderIcons)
        return setName(sprite, icon->id - kShoulderIcons);
    const HudIconDef &def = *findDef(icon->id);
    setFrame(sprite, def, chooseFrame(def, icon));
}

void HudPrompt_ApplyButton(HudSprite *sprite, HudIconAnim *icon, i32 layout, i32 button)
{
    // Has to come before the table, which has rows only for layouts 0 to 3.
    if (layout == kShoulderLayout)
        return setName(sprite, button);
    // These icons stand for others, whose numbers are those of their pictures.
    constexpr i32 kIcons[4][4] = {{22, 21, 20, 23}, {54, 55, 69, 70}, {37, 43, 41, 39}, {40, 44, 38, 42}};
    // Goes through the definitions twice: the table's icon only names, in its tex, the number of
    // the icon that is shown.
    const HudIconDef &def = *textIcon(textIcon(kIcons[layout][button])->tex);
    setFrame(sprite, def, chooseFrame(def, icon));
}

void HudPrompt_SetCueIcon(HudSprite *sprite)
{
    setFrame(sprite, gHudPromptCueDefs[gPad[0].lastStatus], 0);
}

// Texts send other icons to the same place.
void HudPrompt_DrawIcon(const HudSprite *sprite)
{
    constexpr i32 kImages = 0x2A80, kCluts = 0x2C90;
    if (sprite->tex >= kShoulderIcons)
        return drawName(sprite);
    HudRes_ClearMark(FontIcon_GetRes(), sprite->tex);
    HudSprite_DrawAt(sprite, FontIcon_GetRes(), kHudPaint, kImages, kCluts);
}

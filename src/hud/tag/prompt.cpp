/*
 * Draws one panel that tells a fighter what he can do with an ally. TagHud_Assist asks about a
 * fusion, then a relay, then a joint attack, and stops at the first that answers. The answer fills
 * a Prompt, which draw turns into panel, face, text, keys and bar; a Prompt whose text stays empty
 * draws nothing.
 */
#include "battle/fighter.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/fusion.h"
#include "battle/tag/relay.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/queries.h"
#include "hud/sprites.h"
#include "hud/tag/drawing.h"
#include "hud/tag/pieces.h"
#include "menus/screen_texts.h"
#include "objects/object.h"
#include "sys/frame_rate.h"
#include "sys/math/matrix_stack.h"
#include "ui/panels.h"

#include <cstdio>

namespace {

constexpr u32 kAccent = Ps_Rgba(105, 230, 251, 128), kRelayAccent = Ps_Rgba(255, 208, 94, 128);
constexpr Real kTop = 244.0_r, kBottom = 278.0_r, kBarTop = 272.0_r;

enum Keys : i32 { kNoKeys, kR3, kL2AndR3, kCross };

struct Prompt {
    char text[96] = ""; // empty: nothing is shown
    Keys keys = kNoKeys;
    // The ally whose face is drawn; below zero a cross stands in its place.
    i32 partner = -1;
    i32 links = -1;     // of a relay; -1 outside of one
    Real left = -1.0_r; // of a countdown, from 1 to 0; -1 without one
};

void setText(Prompt *prompt, const char *text)
{
    std::snprintf(prompt->text, sizeof prompt->text, "%s", PortOnline_Text(text));
}

// Who steers the body that two have become.
void nameController(i32 actor, char *out, i32 size)
{
    const i32 controller = TagFusion_Controller(actor);
    // The computer is ruled out first, so neither the network nor a pad is asked about it. A pad
    // number, counted from one, also serves in a network battle when no name is found.
    if (BattleSide_IsCpu(controller))
        std::snprintf(out, static_cast<u32>(size), "CPU");
    else if (!TagBattle_Network() || !Port_TagActorName(controller, out, size))
        std::snprintf(out, static_cast<u32>(size), "P%d", BattleSide_GetPad(actor) + 1);
}

bool askFusion(i32 actor, Prompt *prompt)
{
    // The numbers are those that TagFusion_Hud returns. kIsFused and kIsAbsent have no branch of
    // their own: both end in the last one, which names who steers.
    enum { kNothing, kInvites, kIsInvited, kIsFused, kIsAbsent, kWaits };

    i32 ticks = 0, length = 0;
    const i32 state = TagFusion_Hud(actor, &prompt->partner, &ticks, &length);
    if (state == kNothing)
        return false;
    // Without a length the countdown stays at -1 and no bar is drawn, which also avoids a division
    // by zero.
    if (length > 0)
        prompt->left = Real(ticks) / Real(length);
    if (state == kInvites || state == kWaits) {
        setText(prompt, "Waiting for fusion");
    } else if (state == kIsInvited) {
        setText(prompt, "Accept fusion");
        prompt->keys = kR3;
    } else {
        char controller[40], rest[16] = "";
        nameController(actor, controller, sizeof controller);
        // Rounded up: one tick left still reads 1 s, and the number goes away only at zero.
        if (ticks > 0)
            std::snprintf(rest, sizeof rest, "   %d s", (ticks + kFramesPerSecond - 1) / kFramesPerSecond);
        std::snprintf(prompt->text, sizeof prompt->text, "%s  %s%s", PortOnline_Text("Fusion"), controller, rest);
    }
    return true;
}

bool askRelay(i32 actor, Prompt *prompt)
{
    // Indexed by the state less one, so the states run from 1 to 5.
    static constexpr const char *kTexts[] = {"Rush relay", "Rush relay", "Combined finish", "No compatible beam",
                                             "Not enough Ki"};
    constexpr i32 kMayJoin = 1, kCanEnd = 3;
    constexpr i32 kRelayTicks = 90, kEndTicks = 180;

    i32 timer = 0;
    const i32 state = TagRelay_Hud(actor, &prompt->partner, &prompt->links, &timer);
    if (!state)
        return false;
    setText(prompt, kTexts[state - 1]);
    prompt->keys = state == kMayJoin ? kCross : kNoKeys;
    // The first two states count down from 90 ticks, the others from 180: a timer of 45 fills half
    // the bar in state 1 and a quarter in state 3.
    prompt->left = Real(timer) / Real(state < kCanEnd ? kRelayTicks : kEndTicks);
    return true;
}

// Asked last, so it has no answer to return: in state kNothing the text stays empty. kCanAsk
// leaves the countdown at -1 and so shows no bar.
void askAssist(i32 actor, Prompt *prompt)
{
    enum { kNothing, kCanAsk, kAsks, kIsAsked };

    i32 wait = 0;
    const i32 state = TagAssist_Hud(actor, &prompt->partner, &wait);
    if (state == kCanAsk) {
        setText(prompt, "Joint attack");
        prompt->keys = kL2AndR3;
    } else if (state == kAsks || state == kIsAsked) {
        setText(prompt, state == kAsks ? "Waiting for ally" : "Join attack");
        prompt->keys = state == kAsks ? kNoKeys : kR3;
        prompt->left = Real(wait) / Real(i32{TagAssistRecord::kWait});
    }
}

void drawCross(Real x, u32 colour)
{
    const PsBox box = {x + 9.0_r, 254.0_r, x + 22.0_r, 267.0_r};
    TagHud_Stroke({box.x0, box.y0}, {box.x1, box.y1}, 1.2_r, colour);
    TagHud_Stroke({box.x1, box.y0}, {box.x0, box.y1}, 1.2_r, colour);
}

void drawFace(i32 partner, Real x)
{
    const BtlObj *object = BtlCtrl_GetObj(partner);
    const TexSet *faces = object ? object->files.gaugeFace : nullptr;
    if (!faces)
        return;
    HudSprite face = {};
    HudSprite_InitTex(&face, faces, 0, 0);
    HudSprite_SetRect(&face, i32(Ps_X(x + 5.0_r)), i32(Ps_X(x + 26.0_r)), i32(Ps_Y(247.0_r)), i32(Ps_Y(274.0_r)));
    if (BtlCharApi_GetHp(partner) <= 0)
        HudSprite_SetColor(&face, 53, 53, 53, 101);
    HudRes_ClearMark(faces, 0); // the gauges' faces share its place in graphics memory
    Port_GsMarker(kMarkerHudFree);
    HudSprite_DrawAt(&face, faces, kHudPaint, kHudFaceImage, kHudFaceClut);
    Port_GsMarker(kMarkerPartNone);
    // Cleared after drawing too, so that no mark of this face remains for the gauges that use the
    // place next.
    HudRes_ClearMark(faces, 0);
}

void drawKeys(Keys keys, Real x, u32 colour)
{
    constexpr Real kY = 257.0_r;

    if (keys == kCross)
        Ps_Button(0, x + 134.0_r, kY, 13.0_r);
    if (keys == kL2AndR3)
        TagHud_Key(x + 115.0_r, kY, "L2", 0, colour);
    if (keys == kL2AndR3 || keys == kR3)
        TagHud_Key(x + 134.0_r, kY, "R3", 1, colour);
}

void drawProgress(const Prompt &prompt, Real x, u32 accent)
{
    const bool isRelay = prompt.links >= 0;
    // A relay shows three pips, filled by its links: with 2 links the first two are full and the
    // third is empty. Zero links is still a relay, with three empty pips.
    for (i32 pip = 0; pip < 3 && isRelay; pip++)
        TagHud_Fill(x + 31.0_r + Real(pip) * 9.0_r, 267.0_r, 7.0_r, 3.0_r, Real(i32{prompt.links > pip}), accent);
    if (prompt.left >= 0.0_r)
        TagHud_Fill(x + 31.0_r, kBarTop, isRelay ? 93.0_r : 101.0_r, 2.0_r, prompt.left, accent);
}

void draw(const Prompt &prompt, Real x)
{
    constexpr u32 kPanel = Ps_Rgba(7, 19, 29, 100), kNothing = Ps_Rgba(7, 19, 29, 0);
    constexpr u32 kText = Ps_Rgba(237, 248, 253, 128);

    const u32 accent = prompt.links >= 0 ? kRelayAccent : kAccent;
    const PsPoint corners[4] = {{x, kTop}, {x + 146.0_r, kTop}, {x, kBottom}, {x + 146.0_r, kBottom}};
    // The right corners have no opacity, so the panel fades out to the right.
    const u32 colours[4] = {kPanel, kNothing, kPanel, kNothing};
    Ps_Quad(corners, colours);
    Ps_Rect({x, kTop, x + 1.0_r, kBottom}, accent, accent);
    if (prompt.partner >= 0)
        drawFace(prompt.partner, x);
    else
        drawCross(x, accent);
    // Keys begin at x + 115, so beside them the text may reach only x + 109; without keys it may
    // reach x + 139 on a panel 146 wide.
    TagHud_Text(x + 31.0_r, 250.0_r, prompt.text, 0.46_r, prompt.keys == kNoKeys ? 108.0_r : 78.0_r, kText);
    drawKeys(prompt.keys, x, kText);
    drawProgress(prompt, x, accent);
}

} // namespace

void TagHud_Assist(i32 actor, Real x)
{
    Prompt prompt;
    if (!askFusion(actor, &prompt) && !askRelay(actor, &prompt))
        askAssist(actor, &prompt);
    if (*prompt.text)
        draw(prompt, x);
}

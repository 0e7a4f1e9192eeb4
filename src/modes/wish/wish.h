// The wish screen: whoever holds all seven balls may wish for one thing, or for three, and then saves.
#pragma once

#include "menus/text_box.h"
#include "modes/wish/wishes.h"
#include "sys/flash/player.h"

struct TexRecord;

struct QorinWork {
    static constexpr i32 kPlates = 4; // that stay; a scroll takes the fifth out of sight
    static constexpr i32 kNoLine = -1;

    enum Flag : u32 {
        // The first two bits are those of all screens.
        kWindowsOpened = 0x04,
        kGreeted = 0x100,
        kCursorLit = 0x200,
        kListBegun = 0x400,
    };
    enum Step : i32 { kList, kConfirm, kGet, kFarewell };

    Ref<u8> sprites;
    FlashPlayer player;
    Ref<TexRecord> textures[8];
    TextBox boxes[kPlates + 1];
    Ref<const ItemTblEntry> items;
    Ref<const QorinWishRow> wishes; // of this visit

    i32 kind; // 0 to 2: who comes, and what he offers
    i32 step;
    i32 granted;
    i32 line;     // that is spoken; its text is shown
    i32 first;    // of the wishes, on plate 1
    i32 outgoing; // on the plate that a scroll takes out of sight
    i32 cursor;
    u32 flags;
    i32 pause; // after the farewell, in frames; -1 before it
    i32 leaveCountdown;
};
extern Ref<QorinWork> gQorin;

struct QorinKind {
    i32 firstWish, wishes;
    i32 allowed;
    i32 greetings[2], answers[2], farewell; // voice lines
};
const QorinKind &Qorin_GetKind();

void Qorin_Run(i32 member);
void Qorin_Init(i32 member);
void Qorin_Term();
void Qorin_Update();
void Qorin_Draw();

// A place after the last one is the first again.
const QorinWishRow &Qorin_GetWish(i32 place);
void Qorin_SendPlate(const char *label);
void Qorin_MoveCursor(i32 step);

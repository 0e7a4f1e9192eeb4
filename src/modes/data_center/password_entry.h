// The password screen: the player types a password and gives its character a place among the stored ones.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/select/loaders.h"
#include "menus/text_box.h"
#include "modes/data_center/data_center.h"
#include "modes/data_center/keyboard.h"
#include "modes/data_center/slots.h"
#include "modes/data_center/status.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct GridCell;
struct TexRecord;
struct TexSet;

enum DcPassState : i32 {
    kPassTyping = 0,
    kPassWrong = 1,
    kPassFound = 2,
    kPassSlots = 3,
    kPassAskStop = 4,
    kPassAskOverwrite = 5,
    kPassStored = 6, // until the guide has said so
};

// There are two animations, of which one shows at a time.
enum DcPassPage : i32 {
    kPassKeyboard = 0,
    kPassCharacter = 1,
};

struct DcPassWork {
    static constexpr u32 kLeaving = 0x01;
    static constexpr u32 kEntered = 0x04;
    static constexpr u32 kCursorsLit = 0x08;

    Ref<u8> sprites;
    FlashPlayer players[2];
    Ref<const TexSet> background;
    Ref<TexRecord> keyboardTextures[30];
    Ref<TexRecord> characterTextures[37];
    SelectLoaders loaders;
    MenuGuide guide;
    TextBox names[2], forms[2]; // the same at the left and at the right
    Ref<const ItemTblEntry> itemTable;
    i32 page;
    i32 state;
    i32 answeredState; // follows when the question has closed
    DcPassText text;
    DcKeyCursor key;
    DcSlots slots;
    StoredCharacter found;
    DcStatus status;
    u32 flags;
    Real skies[2];
};
extern Ref<const DcPassWork> gDcPass; // while the screen runs

i32 DcPass_Run(i32 member); // always 0
void DcPass_Init(DcPassWork *pass, i32 member);
void DcPass_Term(DcPassWork *pass);
void DcPass_Update(DcPassWork *pass);
void DcPass_Draw(DcPassWork *pass);
void DcPass_Input(DcPassWork *pass);

// Returns 1 when the text describes a character who may be stored.
i32 DcPass_Decode(DcPassWork *pass);

void DcPass_SendKey(DcPassWork *pass, const char *label);

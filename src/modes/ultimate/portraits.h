// The faces of the player and of his foe, which are loaded in the background before their battle is announced.
#pragma once

#include "core/ref.h"
#include "menus/picture.h"
#include "platform/types.h"

struct TexRecord;

struct UbPortraits {
    MenuPicture player, foe;
    i32 loading;
    i32 ready;
};

void UbPortraits_Init(UbPortraits *portraits);
void UbPortraits_Term(UbPortraits *portraits);
void UbPortraits_Request(UbPortraits *portraits, i32 foe);

// To be called in every frame. Writes both pictures when they are there: null for a damaged one.
void UbPortraits_Update(UbPortraits *portraits, Ref<TexRecord> *player, Ref<TexRecord> *foe);

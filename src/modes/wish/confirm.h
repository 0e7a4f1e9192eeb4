// The small window that asks whether a wish is meant: grant it, don't, or read what the item does.
#pragma once

#include "modes/wish/wishes.h"
#include "sys/flash/player.h"

struct TexRecord;

struct QorinCfmWork {
    FlashPlayer player;
    Ref<TexRecord> textures[6];
    i32 cursor;
    i32 showsHelp;
    QorinWishRow wish;
};
extern Ref<QorinCfmWork> gQorinCfm;

enum QorinAnswer : i32 { kAnswerNone = -1, kAnswerGrant = 0, kAnswerCancel = 1 };

void QorinCfm_Init(const void *resource);
void QorinCfm_Term();
void QorinCfm_Open(const QorinWishRow &wish);
QorinAnswer QorinCfm_Update();
void QorinCfm_Draw();
void QorinCfm_Close();

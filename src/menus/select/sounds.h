// What the select screens sound like.
#pragma once

#include "platform/types.h"
#include "sound/sound.h"

struct SelectSound {
    i32 bank, sound;
};
constexpr SelectSound kSoundMove = {kSndMenus, kScreenMove};
constexpr SelectSound kSoundConfirm = {kSndMenus, kScreenConfirm};
constexpr SelectSound kSoundBack = {kSndMenus, kScreenCancel};
constexpr SelectSound kSoundRefused = {kSndMenus, kScreenRefused};
constexpr SelectSound kSoundColumn = {kSndFrontEnd, 0}; // on a reel or the stages
constexpr SelectSound kSoundRowDown = {kSndFrontEnd, 1};
constexpr SelectSound kSoundRowUp = {kSndFrontEnd, 2};
constexpr SelectSound kSoundReelTurns = {kSndFrontEnd, 41}; // to other fighters than the grid's

inline void Select_Play(const SelectSound &sound)
{
    Snd_PlaySe(sound.bank, sound.sound);
}

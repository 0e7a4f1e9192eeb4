// What the select screens sound like.
#pragma once

#include "platform/types.h"
#include "sound/sound.h"

struct SelectSound {
    i32 bank, sound;
};
constexpr SelectSound kSoundMove = {1, 0};
constexpr SelectSound kSoundConfirm = {1, 1};
constexpr SelectSound kSoundBack = {1, 2};
constexpr SelectSound kSoundRefused = {1, 7};
constexpr SelectSound kSoundColumn = {2, 0}; // on a reel or the stages
constexpr SelectSound kSoundRowDown = {2, 1};
constexpr SelectSound kSoundRowUp = {2, 2};
constexpr SelectSound kSoundReelTurns = {2, 41}; // to other fighters than the grid's

inline void Select_Play(const SelectSound &sound)
{
    Snd_PlaySe(sound.bank, sound.sound);
}

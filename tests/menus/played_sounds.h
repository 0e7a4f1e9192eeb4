// Which sounds a menu plays for what the player does.
#pragma once

#include "sound/commands.h"
#include "sound/sound.h"
#include "sys/heap.h"
#include "tests/disc/sound_bank.h"

#include <cstring>
#include <utility>
#include <vector>

using PlayedSounds = std::vector<std::pair<i32, i32>>; // bank and effect

template <class Action>
PlayedSounds soundsOf(Action action)
{
    for (const i32 bank : {1, 2}) {
        const Bytes bytes = SoundBank().write();
        void *image = Heap_New<u8>(bytes.size());
        std::memcpy(image, bytes.data(), bytes.size());
        Snd_LoadBank(bank, static_cast<SndBankImage *>(image), 1);
        Heap_Free(image);
    }
    SndCmdQueue &queue = gSndRpc->queue;
    queue.count = 0;
    action();
    PlayedSounds played;
    for (u32 i = 0; i < queue.count; i++) {
        if (queue.commands[i].kind == SndCmd::kPlay)
            played.push_back({queue.commands[i].banks, queue.commands[i].effect});
    }
    return played;
}

/*
 * Carries out the game's sound calls on the banks in sBanks and the voices in sVoices, which the
 * mixer reads as it plays. sceSifCallRpc holds the mixer's lock while callDriver makes the
 * changes. A play command looks up the sample in its bank, takes a voice and sets its pitch and
 * gains. Commands that stop an effect, a handle or a bank only mark voices as releasing and leave
 * the fade to the mixer, whereas a reset or a freed bank silences them at once.
 */
#include "audio/driver.h"

#include "audio/mixer.h"
#include "audio/netplay.h"
#include "audio/tag_sound.h"
#include "audio/volume.h"
#include "console/console.h"
#include "core/environment.h"
#include "core/host_state.h"
#include "core/memory_map.h"
#include "sound/commands.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <numbers>

PORT_GAME_STATE PortSeBankSlot sBanks[8];

namespace {

constexpr i32 kStageBank = 3;
constexpr i32 kAny = -1;
constexpr float kFull = 127;

i32 sSerial;
bool sMono;

template <class Function>
void forBanks(u32 flags, Function function)
{
    // Bit n stands for bank n: flags of 0x30 mean banks 4 and 5.
    for (i32 bank = 0; bank < static_cast<i32>(std::size(sBanks)); bank++) {
        if (flags >> bank & 1)
            function(bank);
    }
}

void release(u32 banks, i32 effect)
{
    for (PortSeVoice &voice : sVoices) {
        if (voice.active && banks >> voice.bank & 1 && (effect == kAny || voice.effect == effect))
            voice.releasing = 1;
    }
}

void releaseHandle(i32 handle)
{
    for (PortSeVoice &voice : sVoices) {
        if (voice.active && voice.handle == handle)
            voice.releasing = 1;
    }
}

// The game gives the address only; the block that it took for the part says how far it can reach.
BankPart partAt(u32 address)
{
    const DataBlock *part = Port_LowFind(Ref<u8>::at(address));
    return part ? BankPart(static_cast<u8 *>(part->data.get()), static_cast<u32>(part->size)) : BankPart();
}

void setBank(PortSeBankSlot *slot, const u32 *args)
{
    slot->active = 1;
    slot->parts = {
        .header = partAt(args[2]),
        .sequence = partAt(args[3]),
        .body = BankPart(sSpu, kSoundMemorySize).subspan(std::min(args[1], kSoundMemorySize)),
    };
    slot->paused = 0;
    // A slot starts with volume 0, so a bank would be mute until the game sets one.
    if (slot->volume == 0)
        slot->volume = 1;
}

// A free voice, else one that fades out already.
PortSeVoice *takeVoice()
{
    PortSeVoice *end = std::end(sVoices);
    PortSeVoice *voice = std::find_if(sVoices, end, [](const PortSeVoice &v) { return !v.active; });
    if (voice == end)
        voice = std::find_if(sVoices, end, [](const PortSeVoice &v) { return v.releasing; });
    // When all voices are busy and none is fading, the first one gives way.
    return voice == end ? sVoices : voice;
}

i32 percentOf(i32 bank)
{
    if (bank == kStageBank)
        return gPortStagePercent;
    return isVoiceBank(bank) ? gPortVoicePercent : gPortSePercent;
}

// Equally loud wherever the sound is.
void setGains(PortSeVoice *voice, const SndCmd &command)
{
    const float gain = se_gain() * static_cast<float>(percentOf(voice->bank)) / 100 * (command.volume / kFull) *
                       sBanks[voice->bank].volume;
    // Pan 0 to 127 becomes an angle from 0 to 90 degrees, and the squares of both sides add up to
    // the same sum everywhere. The root of 2 makes the middle as loud on each side as mono; pan 0
    // gives 1.41 times the gain on the left and nothing on the right.
    const float angle = command.pan / kFull * std::numbers::pi_v<float> / 2;
    voice->left = sMono ? gain : gain * std::cos(angle) * std::numbers::sqrt2_v<float>;
    voice->right = sMono ? gain : gain * std::sin(angle) * std::numbers::sqrt2_v<float>;
}

// The voices of a tag-team fighter come from its own bank.
const PortSeBankSlot *bankFor(i32 bank, i32 owner)
{
    const PortSeBankSlot *own = isVoiceBank(bank) ? Port_SeActorBank(owner) : nullptr;
    return own ? own : &sBanks[bank];
}

void play(const SndCmd &command, i32 bank)
{
    const i32 owner = Port_SeOwner(command.handle);
    const PortSeBankSlot *slot = bankFor(bank, owner);
    if (PortSe_HeardBefore(bank, command.effect, command.handle) || !slot->active)
        return;
    const auto sample = Bank_Effect(slot->parts.header, slot->parts.sequence, command.effect);
    // With a rate of 0 the voice would stand on one sample forever, and an offset outside the body
    // would make the subspan below invalid.
    if (!sample || !sample->rate || sample->offset >= slot->parts.body.size())
        return;

    PortSeVoice *voice = takeVoice();
    *voice = {};
    voice->active = 1;
    voice->bank = bank;
    voice->effect = command.effect;
    voice->handle = command.handle;
    voice->owner = owner;
    voice->loop = command.loop != 0;
    // The voice starts at its fighter's present gain, so it doesn't have to glide there first.
    // Without an owner the gain stays 1, as the mixer follows only voices that have one.
    voice->fighterGain = owner >= 0 ? PortAudio_Gain(owner, isVoiceBank(bank)) : 1;
    voice->data = slot->parts.body.subspan(sample->offset);
    // The step is how far one mixed frame moves through the sample. Pitch counts 1200 to the
    // octave: 1200 doubles the step, -1200 halves it.
    voice->step = sample->rate * std::exp2(command.pitch / 1200.0) / kMixRate;
    voice->release = 1;
    voice->serial = ++sSerial;
    setGains(voice, command);
    PortSe_Started(voice);
    if (Port_GetEnv("KLW_SND_VERBOSE"))
        std::fprintf(stderr, "se: play bank %d effect %d: %u Hz, volume %d, pan %d, pitch %d, handle %d\n", bank,
                     command.effect, sample->rate, command.volume, command.pan, command.pitch, command.handle);
}

void run(const SndCmd &command)
{
    switch (command.kind) {
    case SndCmd::kPlay:
        forBanks(command.banks, [&](i32 bank) { play(command, bank); });
        break;
    case SndCmd::kStopEffect:
        release(command.banks, command.effect);
        break;
    case SndCmd::kStopHandle:
        releaseHandle(command.handle);
        break;
    }
}

// Without a device nothing is heard, but the banks are as the game wants them.
void callDriver(i32 function, const void *args, bool isHeard)
{
    const auto *words = static_cast<const u32 *>(args);
    switch (function) {
    case kSndInit:
    case kSndReset:
        // The bank slots stay as they are; only the voices end.
        Mixer_Silence(kAllBanks);
        break;
    case kSndSetBank:
        forBanks(words[0], [=](i32 bank) { setBank(&sBanks[bank], words); });
        break;
    case kSndFreeBank:
        forBanks(words[0], [](i32 bank) { sBanks[bank].active = 0; });
        // A fading voice would still read samples that the game may be about to replace, so these
        // stop without a fade.
        Mixer_Silence(words[0]);
        break;
    case kSndSetMono:
        sMono = words[0];
        break;
    case kSndSetPause:
        forBanks(words[0], [=](i32 bank) { sBanks[bank].paused = words[1] != 0; });
        break;
    case kSndSetVolume:
        forBanks(words[0], [=](i32 bank) { sBanks[bank].volume = static_cast<float>(words[1]) / kFull; });
        break;
    case kSndStopBank:
        release(words[0], kAny);
        break;
    case kSndRunQueue:
        if (isHeard) {
            const auto *queue = static_cast<const SndCmdQueue *>(args);
            // Here the arguments are a queue and not plain words. Its count is the game's, so it
            // is held to the capacity of the array.
            std::for_each_n(queue->commands, std::min(queue->count, SndCmdQueue::kCapacity), run);
        }
        break;
    }
}

} // namespace

void *sceSifCallRpc(SifClient *, i32 function, i32, const void *args, i32, void *reply, i32 replyBytes, void *, void *)
{
    // This may create the stream, so it has to come before the lock: MixerLock locks and unlocks
    // only a stream that exists, and one that appeared in between would be unlocked without having
    // been locked.
    const bool isHeard = stream_ready();
    if (reply && replyBytes >= 4)
        *static_cast<u32 *>(reply) = 0;
    {
        const MixerLock lock;
        callDriver(function, args, isHeard);
    }
    // By now the slots hold the new parts and the lock is released.
    if (function == kSndSetBank)
        forBanks(*static_cast<const u32 *>(args), PortSe_BankRegistered);
    return nullptr;
}

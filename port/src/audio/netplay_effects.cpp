// Effects in online play: those that a rollback runs again, and banks of the other voice set.
#include "audio/netplay.h"

#include "audio/driver.h"
#include "audio/mixer.h"
#include "core/environment.h"
#include "core/pace.h"
#include "net/session.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <span>
#include <vector>

namespace {

// An effect as it was heard in a blank.
struct HeardEffect {
    u8 bank;
    u8 effect;
    u8 again; // started again when the blank was run again
    u8 voice;
    i32 serial; // of the voice's start: later it may play something else
};

struct HeardBlank {
    u32 blank;
    i32 count;
    HeardEffect effects[32];
};
HeardBlank sHeard[32];

HeardBlank &heardIn(u32 blank)
{
    return sHeard[blank % std::size(sHeard)];
}

// Null when it plays something else by now.
PortSeVoice *voiceOf(const HeardEffect &heard)
{
    PortSeVoice &voice = sVoices[heard.voice];
    return voice.active && voice.serial == heard.serial ? &voice : nullptr;
}

// Voices of fighters: the banks of one language, and as many of the other at the same distance before.
constexpr i32 kVoiceBanks = 250;
constexpr i32 kFirstVoiceBank = 119052;
constexpr i32 kFirstAlternateBank = 118802;
constexpr std::size_t kComparedAtLeast = 64;

// A bank in a slot is known by its header.
const std::vector<std::vector<u8>> &voiceBankHeaders()
{
    static const auto headers = [] {
        std::vector<std::vector<u8>> read(kVoiceBanks);
        for (i32 i = 0; i < kVoiceBanks; i++) {
            if (const auto bank = bank_file(kFirstVoiceBank + i))
                read[i].assign(bank->parts.header.begin(), bank->parts.header.end());
        }
        return read;
    }();
    return headers;
}

i32 findVoiceBank(BankPart header)
{
    const auto &headers = voiceBankHeaders();
    const auto found = std::ranges::find_if(headers, [=](const std::vector<u8> &known) {
        return known.size() >= kComparedAtLeast && known.size() <= header.size() &&
               std::ranges::equal(known, header.first(known.size()));
    });
    return found == headers.end() ? -1 : static_cast<i32>(found - headers.begin());
}

// Kept for good: voices play out of it, and a restored state may come back to it.
const BankFile *alternateBank(i32 voices)
{
    static std::unique_ptr<BankFile> banks[kVoiceBanks];
    if (!banks[voices])
        banks[voices] = bank_file(kFirstAlternateBank + voices);
    return banks[voices].get();
}

} // namespace

void PortSe_BlankBegins(u32 blank)
{
    heardIn(blank) = {.blank = blank, .count = 0, .effects = {}};
}

void PortSe_Started(const PortSeVoice *voice)
{
    HeardBlank &heard = heardIn(Port_NetTick());
    if (heard.blank != Port_NetTick() || heard.count == std::ssize(heard.effects))
        return;
    heard.effects[heard.count++] = {static_cast<u8>(voice->bank), static_cast<u8>(voice->effect), gPortResim != 0,
                                    static_cast<u8>(voice - sVoices), voice->serial};
}

bool PortSe_HeardBefore(i32 bank, i32 effect, i32 handle)
{
    if (!gPortResim)
        return false;
    HeardBlank &heard = heardIn(Port_NetTick());
    if (!Port_NetResim() || heard.blank != Port_NetTick())
        return true;

    for (HeardEffect &entry : std::span(heard.effects, heard.count)) {
        if (entry.again || entry.bank != bank || entry.effect != effect)
            continue;
        entry.again = 1;
        if (PortSeVoice *voice = voiceOf(entry))
            voice->handle = handle; // the game will stop it by this one
        return true;
    }
    if (Port_GetEnv("KLW_SND_VERBOSE")) {
        std::fprintf(stderr, "se: blank %u run again: bank %d effect %d was not heard the first time, started now\n",
                     heard.blank, bank, effect);
    }
    return false;
}

void PortSe_RunAgainEnds(u32 first, u32 last)
{
    Port_AdxFollowViews();
    const MixerLock lock;
    if (last - first > std::size(sHeard))
        first = last - std::size(sHeard);
    for (u32 blank = first; blank != last; blank++) {
        HeardBlank &heard = heardIn(blank);
        if (heard.blank != blank)
            continue;
        i32 kept = 0;
        for (HeardEffect entry : std::span(heard.effects, heard.count)) {
            if (entry.again) {
                entry.again = 0;
                heard.effects[kept++] = entry;
                continue;
            }
            if (PortSeVoice *voice = voiceOf(entry))
                voice->releasing = 1;
            if (Port_GetEnv("KLW_SND_VERBOSE")) {
                std::fprintf(stderr, "se: blank %u run again: bank %d effect %d not started this time, stopped\n",
                             blank, entry.bank, entry.effect);
            }
        }
        heard.count = kept;
    }
}

void PortSe_BankRegistered(i32 slot)
{
    const i32 voices = Port_NetVoiceAlt() ? findVoiceBank(sBanks[slot].parts.header) : -1;
    const BankFile *alternate = voices >= 0 ? alternateBank(voices) : nullptr;
    if (!alternate)
        return;
    sBanks[slot].parts = alternate->parts;
    if (Port_GetEnv("KLW_SND_VERBOSE"))
        std::fprintf(stderr, "se: bank slot %d is fighter %d's voices: playing the other voice set's bank\n", slot,
                     voices);
}

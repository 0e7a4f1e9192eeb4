// Sound banks as large as a disc's, with effects of any rate, some of them endless, silent or missing; streams of any
// rate, some with two channels and with an opening before the part that is repeated.
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/sound_bank.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {

// Effects and streams both draw their rates from this range, and its ends fit the 16 bits of
// BankEffect::rate.
constexpr i32 kLowestRate = 4000, kHighestRate = 48000;

// Laid over the bytes of a bank, so the fields must fill 8 bytes without gaps: cutEffects counts
// two words for each effect.
struct BankEffect {
    u32 sample;
    u16 rate;
    u8 loops;
    u8 unused;
};

void drawBlocks(ThemeDraw &draw, u8 *block, const u8 *end)
{
    constexpr u32 kBlock = 16, kFlags = 7;
    constexpr i32 kFilters = 5, kShifts = 13;
    for (; block < end; block += kBlock) {
        // The filter takes the high half of the byte and the shift the low half: 4 and 12 give
        // 0x4C.
        draw.set(&block[0],
                 draw.chance(5) ? draw.between(0, kFilters - 1) << 4 | draw.between(0, kShifts - 1) : block[0]);
        draw.set(&block[1], draw.chance(5) ? draw.flags(kFlags) : block[1]);
    }
}

// The places of the effects come first, then the effects themselves.
void cutEffects(u32 *words, u32 highest)
{
    // Read before the loop below writes over words[4]. With highest 2, behind is 7, so the places
    // become 28, 36 and 44.
    const u32 first = words[4], behind = 4 + highest + 1;
    words[3] = highest;
    for (u32 i = 0; i <= highest; i++)
        words[4 + i] = (behind + 2 * i) * sizeof(u32);
    const u8 *effects = reinterpret_cast<u8 *>(words) + first;
    // The effects must lie in one run, and highest may not have grown. Moved by a few words they
    // overlap their old place, which memcpy does not allow.
    std::memmove(&words[behind], effects, (highest + 1) * sizeof(BankEffect));
}

void drawBank(OtherDisc &disc, ThemeDraw &draw, i32 id)
{
    constexpr std::string_view kTag = "IECSigaV";
    u8 *file = disc.file(id).data();
    const auto *parts = reinterpret_cast<const u32 *>(file) + 1; // body, header, sequence
    drawBlocks(draw, file + parts[0], file + parts[1]);
    u8 *effects = std::search(file + parts[1], file + parts[2], kTag.begin(), kTag.end());
    auto *words = reinterpret_cast<u32 *>(effects);
    u32 highest = words[3];
    // The last number is included, and the places are counted from the tag.
    for (u32 i = 0; i <= highest; i++) {
        auto *effect = reinterpret_cast<BankEffect *>(effects + words[4 + i]);
        draw.set(&effect->rate, draw.chance(5) ? 0 : draw.between(kLowestRate, kHighestRate));
        draw.set(&effect->loops, draw.chance(10));
    }
    // Drawn after the loop, so that the number of draws above does not depend on whether this
    // change is kept.
    draw.set(&highest, draw.chance(30) ? draw.between(0, static_cast<i32>(highest)) : highest);
    cutEffects(words, highest);
}

// Noise of any loudness, in up to so many bytes.
Bytes drawLargeBank(ThemeDraw &draw, u32 room, i32 mostEffects)
{
    constexpr u32 kBlock = 16, kBlockSamples = 28;
    SoundBank bank;
    const i32 effects = draw.between(1, mostEffects);
    // One block of the room is set aside and the rest shared equally: 0x13800 bytes and 40 effects
    // leave (4992 - 1) / 40 = 124 blocks for each.
    const u32 blocks = (room / kBlock - 1) / static_cast<u32>(effects);
    for (i32 effect = 0; effect < effects; effect++) {
        // 0 makes the whole effect silent; 32767 keeps the negative side within 16 bits too.
        const i32 loudest = draw.between(0, 32767);
        Samples samples(draw.between(1, static_cast<i32>(blocks)) * kBlockSamples);
        for (i16 &sample : samples)
            sample = static_cast<i16>(draw.between(-loudest, loudest));
        bank.add(effect, {samples, static_cast<u16>(draw.between(kLowestRate, kHighestRate)), draw.chance(10)});
    }
    return bank.write();
}

void drawLargeBanks(OtherDisc &disc, ThemeDraw &draw)
{
    constexpr i32 kStageBanks = 1424, kStages = 35, kVoiceBanks = 118802;
    constexpr u32 kStageRoom = 0x13800, kVoiceRoom = 0x8F000;
    constexpr i32 kMostStageEffects = 40, kMostVoices = 100;

    const i32 stage = kStageBanks + draw.between(0, kStages - 1);
    draw.set(&disc.file(stage), drawLargeBank(draw, kStageRoom, kMostStageEffects));
    for (i32 other = kStageBanks; other < kStageBanks + kStages; other++) {
        if (other != stage && draw.chance(50))
            disc.lend(other, stage);
    }
    const i32 voices = kVoiceBanks + draw.any(sampleFighters()).character;
    draw.set(&disc.file(voices), drawLargeBank(draw, kVoiceRoom, kMostVoices));
    for (const Fighter &fighter : sampleFighters()) {
        // Compared by file number, so that the new bank is not lent to itself.
        if (kVoiceBanks + fighter.character != voices && draw.chance(50))
            disc.lend(kVoiceBanks + fighter.character, voices);
    }
}

// Numbers in them begin with their highest byte.
void setNumber(ThemeDraw &draw, u8 *bytes, i32 value)
{
    // The old number is read first: if the change is left out, the same bytes go back. 48000 is
    // written as 00 00 BB 80.
    u32 number = static_cast<u32>(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
    draw.set(&number, value);
    for (i32 i = 0; i < 4; i++)
        bytes[i] = static_cast<u8>(number >> (24 - 8 * i));
}

void drawStream(OtherDisc &disc, ThemeDraw &draw, i32 id)
{
    constexpr u32 kChannels = 7, kRate = 8, kSamples = 12, kLoops = 24, kLoopStart = 28, kLoopEnd = 36;
    u8 *file = disc.file(id).data();
    setNumber(draw, file + kRate, draw.between(kLowestRate, kHighestRate));
    i32 samples = file[kSamples + 1] << 16 | file[kSamples + 2] << 8 | file[kSamples + 3];
    if (draw.chance(50)) {
        // The same data split between two channels lasts half as long: 100000 samples become
        // 50000.
        samples /= 2;
        draw.set(&file[kChannels], 2);
        setNumber(draw, file + kSamples, samples);
    }
    if (!file[kLoops + 3])
        return; // some screens wait for its end
    const i32 start = draw.between(0, samples - 1);
    setNumber(draw, file + kLoopStart, start);
    // The end lies at least one sample behind the start and may pass the last sample by up to
    // 1000.
    setNumber(draw, file + kLoopEnd, draw.between(start + 1, samples + 1000));
}

void drawSounds(OtherDisc &disc, ThemeDraw &draw)
{
    for (const i32 bank : {330, 331, 332})
        drawBank(disc, draw, bank);
    drawLargeBanks(disc, draw);
    for (const i32 stream : {334, 335, 336, 337, 344, 348, 349, 2070, 2100, 2156})
        drawStream(disc, draw, stream);
}

const DiscTheme sounds("sounds", drawSounds);

} // namespace

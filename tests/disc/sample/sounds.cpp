// The sound effects of menus, and what is heard around some of them.
#include "tests/disc/adx.h"
#include "tests/disc/sample.h"
#include "tests/disc/sound_bank.h"

#include <cmath>
#include <numbers>

namespace {

// Makes sounds by calculation: short effects and calls from lists of notes, water and wind from
// smoothed noise. Effects are gathered into banks, where the number given to add() tells them
// apart; the longer sounds become files of their own. The constants at the end pair file numbers
// with the functions that write them. One rate serves for making the samples and for labelling
// them, as two different ones would change pitch and speed.
constexpr u16 kRate = 22050;

constexpr float kC5 = 523.25f, kE5 = 659.26f, kG5 = 783.99f, kA5 = 880, kC6 = 1046.5f, kE6 = 1318.5f, kG6 = 1568;

BankSound chime(const std::vector<Note> &notes)
{
    return {playNotes(notes, kRate), kRate};
}

Bytes writeCommonSounds()
{
    // The numbers are the effects' places in the bank, with gaps: 3 and 6 get no sound here.
    enum Effect { kCursor, kConfirm, kCancel, kWindowOpens = 4, kWindowCloses, kRefused = 7 };
    return SoundBank()
        .add(kCursor, chime({{kA5, 0, 0.08f}}))
        .add(kConfirm, chime({{kG5, 0, 0.2f}, {kC6, 0.07f, 0.35f}}))
        .add(kCancel, chime({{kG5, 0, 0.15f}, {kC5, 0.07f, 0.25f}}))
        .add(kWindowOpens, chime({{kC5, 0, 0.2f}, {kE5, 0.05f, 0.2f}, {kG5, 0.1f, 0.3f}}))
        .add(kWindowCloses, chime({{kG5, 0, 0.2f}, {kE5, 0.05f, 0.2f}, {kC5, 0.1f, 0.3f}}))
        .add(kRefused, chime({{kC5 / 2, 0, 0.12f}, {kC5 / 2, 0.13f, 0.2f}}))
        .write();
}

Bytes writeFrontEndSounds()
{
    // Names without a number count on from the one before: kNewFighter is 7, kSagaOpens 12, kStart
    // 56. A name put in between moves those that follow, up to the next number that is written
    // out.
    enum Effect {
        kColumn = 0,
        kRowDown,
        kRowUp,
        kCoin = 5,
        kNewItem = 6,
        kNewFighter,
        kNewChapter,
        kCarouselTurns = 10,
        kSagaChosen,
        kSagaOpens,
        kDrop,
        kPlatesCome,
        kGuideChanges = 35,
        kAmount = 43,
        kDigit,
        kPurchase,
        kNewLevel = 47,
        kTitle = 55,
        kStart,
    };
    const auto fanfare = [](float last) { return chime({{kG5, 0, 0.2f}, {kC6, 0.12f, 0.2f}, {last, 0.24f, 0.7f}}); };
    return SoundBank()
        .add(kColumn, chime({{kA5, 0, 0.08f}}))
        .add(kRowDown, chime({{kA5, 0, 0.08f}, {kE5, 0.05f, 0.1f}}))
        .add(kRowUp, chime({{kE5, 0, 0.08f}, {kA5, 0.05f, 0.1f}}))
        .add(kCoin, chime({{kE6, 0, 0.06f}, {kG6, 0.05f, 0.12f}}))
        .add(kNewItem, fanfare(kE6))
        .add(kNewFighter, fanfare(kG6))
        .add(kNewChapter, fanfare(kC6))
        .add(kCarouselTurns, chime({{kE5, 0, 0.1f}, {kA5, 0.05f, 0.12f}}))
        .add(kSagaChosen, chime({{kC5, 0, 0.3f}, {kG5, 0.08f, 0.5f}}))
        .add(kSagaOpens, chime({{kC5, 0, 0.8f}, {kE5, 0.08f, 0.8f}, {kG5, 0.16f, 0.8f}, {kC6, 0.24f, 0.9f}}))
        .add(kDrop, chime({{kE6, 0, 0.08f}, {kG6, 0.07f, 0.15f}}))
        .add(kPlatesCome, chime({{kG5, 0, 0.15f}, {kE5, 0.06f, 0.2f}}))
        .add(kGuideChanges, chime({{kG5, 0, 0.2f}, {kE5, 0.15f, 0.2f}, {kC5, 0.3f, 0.3f}}))
        .add(kAmount, chime({{kC6, 0, 0.06f}}))
        .add(kDigit, chime({{kG5, 0, 0.08f}}))
        .add(kPurchase, chime({{kG5, 0, 0.2f}, {kC6, 0.07f, 0.35f}}))
        .add(kNewLevel, fanfare(kG6))
        .add(kTitle, chime({{kC5, 0, 1.2f}, {kG5, 0.08f, 1.2f}, {kE6, 0.16f, 1.2f}}))
        .add(kStart, chime({{kC6, 0, 0.6f}, {kE6, 0.06f, 0.6f}, {kG6, 0.12f, 0.9f}}))
        .write();
}

// Water or wind: noise that swells and falls once. The duller, the lower it sounds.
Bytes writeNoise(float dullness)
{
    constexpr i32 kLength = 4 * kRate;
    // One full turn of the cosine over the 88200 samples: the swell starts at 0.6, is 1.4 in the
    // middle and is back at 0.6 at the end, so the end fits the beginning.
    constexpr float kTurn = 2 * std::numbers::pi_v<float> / kLength, kQuiet = 5000;
    Samples samples;
    float smooth = 0;
    for (u32 i = 0, random = 1; i < kLength; i++) {
        // A fixed start and wrapping u32 arithmetic give the same noise each time.
        random = random * 1103515245 + 12345;
        const float noise = static_cast<float>(random >> 16) / 32768 - 1;
        // Goes a part of the way to each new value: a quarter at a dullness of 4, a fortieth at
        // 40. Quick changes are lost, and with them loudness, which the square root below makes up
        // for.
        smooth += (noise - smooth) / dullness;
        const float swell = 1 - 0.4f * std::cos(kTurn * static_cast<float>(i));
        samples.push_back(static_cast<i16>(kQuiet * std::sqrt(dullness) * smooth * swell));
    }
    return writeAdx(samples, kRate, true);
}

Bytes writeCall(const std::vector<Note> &notes)
{
    return writeAdx(playNotes(notes, kRate, 0.4f), kRate, false);
}

const SampleFile commonSounds(331, writeCommonSounds);
const SampleFile frontEndSounds(332, writeFrontEndSounds);
const SampleFile tournamentFanfare(337, [] {
    return writeCall({{kC5, 0, 0.3f}, {kC5, 0.2f, 0.3f}, {kG5, 0.4f, 0.5f}, {kE5, 0.7f, 0.3f}, {kC6, 0.9f, 1.2f}});
});
const SampleFile waterfall(344, [] { return writeNoise(4); });
const SampleFile tournamentBell(348, [] { return writeCall({{kE6, 0, 1.2f}, {kE6, 0.5f, 1.6f}}); });
const SampleFile wind(349, [] { return writeNoise(40); });

} // namespace

// When fighters speak and shout, and what of it.
#include "battle/fighter/record.h"
#include "tests/disc/other_disc.h"

namespace {

// Gives each voice slot a drawn run of sounds, as a first sound and a number of variants, and a
// cooldown that may be none.
void drawVoices(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kBattlePack = 2, kVoices = 6, kFirstLine = 15, kShouts = 30, kLines = 100, kMostVariants = 4;

    auto *rows = disc.record<BtlVoiceRow>(kBattlePack, kVoices);
    for (i32 slot = 0; slot < BtlChar::kVoices; slot++) {
        const i32 sounds = slot < kFirstLine ? kShouts : kLines;
        // The start leaves room for the longest run: at most 26 for shouts, so 4 variants end
        // within the 30.
        d.set(&rows[slot].first, d.between(0, sounds - kMostVariants));
        d.set(&rows[slot].variants, d.between(1, kMostVariants));
        d.set(&rows[slot].cooldown, d.chance(50) ? 0.f : d.between(0.f, 10.f));
    }
}

const DiscTheme voices("voices", drawVoices);

} // namespace

// What other rooms tell the narration: voices that start, and texts that the game draws.
#include "audio/adx.h"
#include "audio/adx/format.h"
#include "core/fnv_hash.h"
#include "core/pace.h"
#include "platform/file.h"
#include "sound/stream.h"
#include "speech/narration/drawn_texts.h"
#include "speech/narration/narration.h"
#include "speech/speech.h"
#include "sys/files/file.h"
#include "ui/accessibility.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

std::array<ShownText, 64> gShownTexts;

namespace {

constexpr u32 kFirstLineOnly = 0x01;

// Digits, spaces and punctuation fail, so a text made up of numbers alone is not recorded by
// PortA11y_FontText.
bool isLetter(char16_t unit)
{
    // Setting bit 0x20 folds ASCII capitals onto small letters: 'A' is 0x41 and becomes 0x61, 'a'.
    const char16_t small = unit | 0x20;
    // 0xD7 and 0xF7 are the multiplication and division signs, which sit among the accented Latin
    // letters. The later ranges take in kana, Chinese characters and Hangul syllables.
    return (small >= 'a' && small <= 'z') || (unit >= 0xC0 && unit < 0x2000 && unit != 0xD7 && unit != 0xF7) ||
           (unit >= 0x3040 && unit < 0xA000) || (unit >= 0xAC00 && unit <= 0xD7A3);
}

// The view points into the game's own memory, so whoever keeps the text must copy it. The length
// is tested before each read, which stops an unterminated text at 1024 units.
std::u16string_view readShown(const char16_t *text, bool firstLineOnly)
{
    constexpr std::size_t kMost = 1024;
    std::size_t length = 0;
    while (length < kMost && text[length] && !(firstLineOnly && (text[length] == '\n' || text[length] == '\r')))
        length++;
    return {text, length};
}

u64 hashUnits(std::u16string_view text)
{
    u64 hash = kFnvStart;
    for (const char16_t unit : text)
        hash = FnvHash_Add(hash, unit);
    return hash;
}

// An installation has empty files for the lines that its disc lacks.
bool hasWords(const char *clip)
{
    char header[kAdxHeaderSize] = {};
    std::size_t length = 0;
    if (std::FILE *file = File_Open(clip, "rb")) {
        length = std::fread(header, 1, sizeof(header), file);
        std::fclose(file);
    }
    // A missing or empty file gives a length of 0 and has no words. The mark is looked for at the
    // end of a full header, not at the end of what was read.
    return length && !std::string_view(header, sizeof(header)).ends_with({kAdxWordless, sizeof(kAdxWordless)});
}

} // namespace

void PortA11y_FontText(u32 kind, u32 text, u32 flags)
{
    constexpr i32 kSameShowing = 30;
    static i32 order;
    if (!text || !gNarration.isStarted || kind || gPortResim)
        return;
    const std::u16string_view shown = readShown(Ref<const char16_t>::at(text), flags & kFirstLineOnly);
    if (std::ranges::none_of(shown, isLetter))
        return;
    const u64 hash = hashUnits(shown);
    const i32 now = gNarration.blank;
    for (ShownText &slot : gShownTexts) {
        // A text last seen at blank 100 and drawn again at 130 is still the same showing; at 131
        // it takes a new slot. isDone stays as it was, so a text that is redrawn all the time does
        // not become unspoken again.
        if (slot.hash == hash && slot.lastSeen >= now - kSameShowing) {
            slot.address = text;
            slot.lastSeen = now;
            return;
        }
    }
    // The text unseen for longest gives up its slot, even if it is not done yet.
    ShownText &slot = *std::ranges::min_element(gShownTexts, {}, &ShownText::lastSeen);
    slot = {.hash = hash,
            .address = text,
            .text = std::u16string(shown),
            .firstSeen = now,
            .lastSeen = now,
            .order = order++,
            .isDone = false};
}

void PortA11y_StreamStart(const char *path)
{
    constexpr i32 kMostVoice = 32773, kFirstVoice = 3400;
    if (!gNarration.isStarted || gPortResim)
        return;
    // The data sets of the languages name the folder with the voices apart.
    for (const char *folder : {"zuq3us2/", "zuq4us2/"}) {
        const char *file = std::strstr(path, folder);
        i32 number;
        // A path with "zuq3us2/5.bin" gives number 5, noted as voice 0xd4d (5 + 3400).
        if (!file || std::sscanf(file + std::strlen(folder), "%d.bin", &number) != 1 || number < 0 ||
            number > kMostVoice)
            continue;
        char note[32];
        std::snprintf(note, sizeof(note), "voice %#x", number + kFirstVoice);
        // A clip without words leaves voiceBlank alone but is still noted.
        if (hasWords(path))
            gNarration.voiceBlank = gNarration.blank;
        PortA11y_Note(note);
        return;
    }
}

// Gives -1 when the player is not in one of the two voice slots or the narration is off, which
// PortA11y_StreamGain turns into an unchanged gain of 1. A setting of 40 becomes 0.4.
i32 PortA11y_VoicePercent(i32 player)
{
    const auto isVoice = [player](i32 slot) { return gAdxPlayerTbl[slot].player == Adx_Player(player); };
    if (!gNarration.isStarted || !PortA11y_On() || (!isVoice(kVoiceSlot) && !isVoice(kVoiceSlot + 1)))
        return -1;
    return gNarration.isInBattle ? gNarration.fightVoices : gNarration.menuVoices;
}

float PortA11y_StreamGain(i32 player)
{
    const i32 percent = PortA11y_VoicePercent(player);
    return percent < 0 ? 1 : static_cast<float>(percent) / 100;
}

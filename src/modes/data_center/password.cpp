/*
 * Packs a character into a row of bits and writes that row as letters of six bits each, or does
 * the reverse. Both kinds of password share the place of the salt, the character, the first count
 * and the mirror; a PassCodec holds what differs. Encoding must go in order: fields, first count,
 * mirror, second count, then hiding, because each step covers the ones before it. Decoding undoes
 * the hiding first and fills the record only after the checks have passed.
 */
#include "modes/data_center/password.h"

#include "console/console.h"
#include "sys/random.h"

#include <cstring>
#include <span>
#include <string_view>

char gChrPassText[48];

namespace {

constexpr i32 kLetterBits = 6;

// Where things stand in both kinds.
constexpr i32 kSaltBits = 32;
// The new kind has eight items of 9 bits at 40 to 111, the old one seven of 10 bits at 40 to 109.
// Both leave room for their small fields before the count at 119.
constexpr i32 kCharacterAt = 32, kItemsAt = 40;
constexpr i32 kCountedBits = 119, kCountAt = 119;
constexpr i32 kMirrorAt = 16, kMirrorBytes = 8;

// A second count, which the old kind lacks.
constexpr i32 kLaterCountedBits = 196, kLaterCountAt = 196;

// A letter's value is its index in the alphabet, so changing the order of the letters would make
// existing passwords unreadable. The new alphabet has no vowels.
struct PassCodec {
    std::string_view alphabet;
    u32 keyFactors[4];
    i32 length;
    i32 hiddenBytes; // after the salt
    i32 itemBits;
};

constexpr PassCodec kNew = {
    "BCDFGHJKLMNPQRSTVWXYZ0123456789bcdfghjklmnpqrstvwxyz#$%&@!?-+*()",
    {0x9E3779B1, 0x85EBCA77, 0xC2B2AE3D, 0x27D4EB2F},
    kPasswordLength,
    22,
    9,
};
constexpr PassCodec kOld = {
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz#$%&@!?-+*()",
    {0x165667B1, 0xD3A2646D, 0xFD7046C5, 0xB55A4F09},
    kOldPasswordLength,
    20,
    10,
};
static_assert(kNew.alphabet.size() == 1 << kLetterBits && kOld.alphabet.size() == 1 << kLetterBits);

// Bits are counted from the lowest of the first byte; a number's lowest bit comes first.
class PassBits {
public:
    // A number may cross bytes: nine bits from 40 are all of byte 5 and the lowest bit of byte 6.
    u32 get(i32 first, i32 count) const
    {
        u32 value = 0;
        for (i32 i = 0; i < count; i++)
            value |= static_cast<u32>(bytes_[(first + i) / 8] >> (first + i) % 8 & 1) << i;
        return value;
    }
    // Only adds bits, so the target must still be zero and a field can be written just once. Bits
    // of the value above the count are dropped.
    void put(u32 value, i32 first, i32 count)
    {
        for (i32 i = 0; i < count; i++)
            bytes_[(first + i) / 8] |= static_cast<u8>((value >> i & 1) << (first + i) % 8);
    }
    u32 countSet(i32 bits) const
    {
        u32 count = 0;
        for (i32 bit = 0; bit < bits; bit++)
            count += get(bit, 1);
        return count;
    }
    // Folds the first 16 bytes into 8, salt and first count included.
    u8 mirror(i32 byte) const { return bytes_[byte] ^ bytes_[byte + kMirrorBytes]; }

    // Doing it twice gives the plain bits back.
    void hide(const PassCodec &codec)
    {
        u32 key[4], state[kTwisterWords];
        for (i32 i = 0; i < 4; i++)
            key[i] = get(0, kSaltBits) * codec.keyFactors[i];
        Twister_SeedByArray(state, key, 4);
        // Starts behind the salt, which must stay readable to give the same key again. The new
        // kind has 34 * 6 = 204 bits, which end within byte 25, and 4 + 22 bytes reach just that
        // far.
        for (i32 i = 0; i < codec.hiddenBytes; i++)
            bytes_[kSaltBits / 8 + i] ^= static_cast<u8>(Twister_Temper(state[i + 1]));
    }

private:
    u8 bytes_[32]{};
};

void putMirror(PassBits *bits)
{
    for (i32 i = 0; i < kMirrorBytes; i++)
        bits->put(bits->mirror(i), 8 * (kMirrorAt + i), 8);
}

bool hasMirror(const PassBits &bits)
{
    for (i32 i = 0; i < kMirrorBytes; i++) {
        if (bits.get(8 * (kMirrorAt + i), 8) != bits.mirror(i))
            return false;
    }
    return true;
}

// The plain bits; false for a text of another length, with foreign letters or with a wrong check.
bool readText(const PassCodec &codec, std::string_view text, PassBits *bits)
{
    if (text.size() != static_cast<std::size_t>(codec.length))
        return false;
    i32 place = 0;
    for (const char letter : text) {
        const std::size_t value = codec.alphabet.find(letter);
        if (value == std::string_view::npos)
            return false;
        bits->put(static_cast<u32>(value), place, kLetterBits);
        place += kLetterBits;
    }
    bits->hide(codec);
    // Just the checks that both kinds have. ChrPass_Decode adds the second count itself.
    return bits->countSet(kCountedBits) == bits->get(kCountAt, 8) && hasMirror(*bits);
}

void writeText(const PassCodec &codec, const PassBits &bits, char *text)
{
    for (i32 i = 0; i < codec.length; i++)
        text[i] = codec.alphabet[bits.get(i * kLetterBits, kLetterBits)];
    text[codec.length] = 0;
}

void readItems(const PassCodec &codec, const PassBits &bits, std::span<i32> items)
{
    i32 place = kItemsAt;
    for (i32 &item : items) {
        item = static_cast<i32>(bits.get(place, codec.itemBits));
        place += codec.itemBits;
    }
}

u32 drawSalt()
{
    const u32 high = static_cast<u32>(Port_Rand());
    const u32 low = static_cast<u32>(Port_Rand());
    // Each draw gives 16 bits; the mask keeps the second one out of the upper half.
    return high << 16 | (low & 0xFFFF);
}

constexpr i32 kLevelsAt = 112, kSpareAt = 116;

} // namespace

i32 ChrPass_Encode(const CharPassRecord *record)
{
    PassBits bits;
    bits.put(drawSalt(), 0, kSaltBits);
    bits.put(static_cast<u32>(record->character), kCharacterAt, 8);
    for (i32 i = 0; i < 8; i++)
        bits.put(static_cast<u32>(record->slots[i]), kItemsAt + i * kNew.itemBits, kNew.itemBits);
    bits.put(static_cast<u32>(record->levels), kLevelsAt, 4);
    bits.put(static_cast<u32>(record->spare), kSpareAt, 1);
    // The count does not include itself, as it begins right where the counted bits end. At most
    // 119, it fits into its 8 bits.
    bits.put(bits.countSet(kCountedBits), kCountAt, 8);
    putMirror(&bits);
    // Counts the mirror as well, so it has to come after putMirror.
    bits.put(bits.countSet(kLaterCountedBits), kLaterCountAt, 8);
    bits.hide(kNew);
    writeText(kNew, bits, gChrPassText);
    return 1;
}

const char *ChrPass_GetText()
{
    return gChrPassText;
}

i32 ChrPass_Decode(CharPassRecord *record, const char *text)
{
    constexpr i32 kUnusedAt = 192;
    PassBits bits;
    // Bits 192 to 195 lie between the mirror and the second count. ChrPass_Encode leaves them
    // zero, so anything else is refused.
    if (!readText(kNew, text, &bits) || bits.get(kUnusedAt, 4) != 0 ||
        bits.countSet(kLaterCountedBits) != bits.get(kLaterCountAt, 8))
        return 0;
    record->character = static_cast<i32>(bits.get(kCharacterAt, 8));
    readItems(kNew, bits, record->slots);
    record->levels = static_cast<i32>(bits.get(kLevelsAt, 4));
    record->spare = static_cast<i32>(bits.get(kSpareAt, 1));
    return 1;
}

i32 OldPass_DecodeChar(OldPassRecord *record, const char *text)
{
    PassBits bits;
    if (!readText(kOld, text, &bits))
        return 0;
    record->character = static_cast<i32>(bits.get(kCharacterAt, 8));
    readItems(kOld, bits, record->items);
    // These fill the gap between the last item and the count without a hole: 110 + 3 = 113, then
    // 114, 118 and 119.
    constexpr struct {
        i32 at, bits;
    } kFigures[4] = {{110, 3}, {113, 1}, {114, 4}, {118, 1}};
    for (i32 i = 0; i < 4; i++)
        record->figures[i] = static_cast<i32>(bits.get(kFigures[i].at, kFigures[i].bits));
    return 1;
}

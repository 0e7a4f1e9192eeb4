/*
 * Gives the shared rules of a room names, numbers, defaults, limits and a hash. An index counts
 * the words of TtOptions behind its version: first the named rules, then five health words for
 * each place in the lobby. Keys and indices are turned into each other by the same arithmetic, so
 * the tables here and the layout of the struct must change together. The hash covers the same
 * words in their order, then the items of the seats.
 */
#include "peer/tag/options.h"

#include "core/fnv_hash.h"
#include "peer/tag/room.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>

namespace {

// In the order of TtHealth's fields, since wordOf() picks them by number. Tt_OptionsDefault
// repeats the usual values.
constexpr TagRule kHealth[] = {
    {"scale", 1, 1, 100},     {"max", 0, 0, 9999999}, {"start", 0, 0, 9999999},
    {"percent", 100, 1, 100}, {"freeze", 0, 0, 1},
};
constexpr i32 kHealthWords = std::size(kHealth);
static_assert(sizeof(TtHealth) == kHealthWords * sizeof(u32));

u32 wordOf(const TtHealth &health, i32 word)
{
    u32 words[kHealthWords];
    std::memcpy(words, &health, sizeof words);
    return words[word];
}

bool isHealthValid(const TtHealth &health)
{
    for (i32 word = 0; word < kHealthWords; word++)
        if (!kHealth[word].allows(static_cast<i32>(wordOf(health, word))))
            return false;
    return true;
}

void fold(u32 *hash, u32 value, i32 bytes)
{
    // The lowest byte goes first, whatever the machine's own order: item 350, which is 0x15E, adds
    // 0x5E and then 0x01.
    for (i32 i = 0; i < bytes; i++)
        *hash = FnvHash_Add32(*hash, value >> 8 * i & 0xFF);
}

} // namespace

i32 Tt_OptionIndex(const char *key)
{
    for (i32 i = 0; i < kTagRuleCount; i++)
        if (!std::strcmp(key, kTagRules[i].key))
            return i;
    i32 team = 0, member = 0, length = 0;
    // sscanf doesn't count %n, so a length of 0 shows that the underscore was missing. With teams
    // of five, "tag_hp23_max" gives team 2, member 3 and length 9, and so word (5 + 2) * 5 + 1 =
    // 36 behind the named rules.
    if (std::sscanf(key, "tag_hp%1d%1d_%n", &team, &member, &length) != 2 || !length || team < 1 || team > 2 ||
        member < 1 || member > kTtTeamSize)
        return -1;
    for (i32 word = 0; word < kHealthWords; word++)
        if (!std::strcmp(key + length, kHealth[word].key))
            return kTagRuleCount + ((team - 1) * kTtTeamSize + member - 1) * kHealthWords + word;
    return -1;
}

std::string Tt_OptionKey(i32 index)
{
    if (index < kTagRuleCount)
        return kTagRules[index].key;
    // Undoes Tt_OptionIndex: word 36 is member 7, so team 2, member 3, and 36 % 5 = 1 is "max".
    // The combat words have no keys, so the index must stay below them.
    const i32 word = index - kTagRuleCount, member = word / kHealthWords;
    char key[32];
    std::snprintf(key, sizeof key, "tag_hp%d%d_%s", member / kTtTeamSize + 1, member % kTtTeamSize + 1,
                  kHealth[word % kHealthWords].key);
    return key;
}

u32 Tt_OptionWord(const TtOptions *options, i32 index)
{
    u32 value;
    // The 1 skips the version, so index 0 is the first named rule.
    std::memcpy(&value, reinterpret_cast<const u32 *>(options) + 1 + index, sizeof value);
    return value;
}

void Tt_SetOptionWord(TtOptions *options, i32 index, u32 value)
{
    std::memcpy(reinterpret_cast<u32 *>(options) + 1 + index, &value, sizeof value);
}

void Tt_OptionsDefault(TtOptions *options)
{
    *options = {};
    options->version = 1;
    for (i32 i = 0; i < kTagRuleCount; i++)
        options->named[i] = static_cast<u32>(kTagRules[i].usual);
    std::ranges::fill(options->health, TtHealth{1, 0, 0, 100, 0});
}

i32 Tt_OptionsValid(const TtOptions *options)
{
    if (options->version != 1 && options->version != 2)
        return 0;
    for (i32 i = 0; i < kTagRuleCount; i++)
        if (!kTagRules[i].allows(static_cast<i32>(options->named[i])))
            return 0;
    // The combat words count from version 2 on; in version 1 they are neither judged nor hashed.
    return std::ranges::all_of(options->health, isHealthValid) &&
           (options->version == 1 || std::ranges::all_of(options->combat, TagCombat::isValid));
}

u32 Tt_OptionsHash(const TtRoom *room)
{
    constexpr i32 kWords = sizeof(TtOptions) / sizeof(u32);

    const u32 version = room->options.version;
    if (!version)
        return room->optionsHash;
    u32 words[kWords];
    std::memcpy(words, &room->options, sizeof words);
    u32 hash = kFnv32Start;
    fold(&hash, version, 1);
    // Starts behind the version, which is folded in above as a single byte. Version 1 leaves out
    // the combat words at the end.
    for (i32 i = 1; i < (version == 1 ? kWords - kTtSeats : kWords); i++)
        fold(&hash, words[i], 4);
    for (const TtSeat &seat : room->seats)
        for (const u16 item : seat.items)
            fold(&hash, item, 2);
    // A room with options never has the hash 0.
    return hash ? hash : 1;
}

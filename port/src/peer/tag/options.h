// The rules that all members of a tag-team room share.
#pragma once

#include "peer/tag_rules.h"
#include "platform/types.h"

#include <string>

struct TtRoom;

struct TtHealth {
    u32 scale, max, start, percent, freeze;
};

// Members exchange these words and hash them in this order.
struct TtOptions {
    u32 version; // 0 for none, 2 with combat words
    u32 named[kTagRuleCount];
    TtHealth health[10]; // by the seats' places in the lobby, as the next one
    u32 combat[10];
};
static_assert(sizeof(TtOptions) == 74 * sizeof(u32));

constexpr u32 kTtLastItem = 350;

// -1 for a key that names none. Others count the words behind the version.
i32 Tt_OptionIndex(const char *key);
std::string Tt_OptionKey(i32 index);
u32 Tt_OptionWord(const TtOptions *options, i32 index);
void Tt_SetOptionWord(TtOptions *options, i32 index, u32 value);

void Tt_OptionsDefault(TtOptions *options);
i32 Tt_OptionsValid(const TtOptions *options);

// Covers the seats' items, too. A room without options keeps its hash.
u32 Tt_OptionsHash(const TtRoom *room);

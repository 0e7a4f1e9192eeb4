// What a room changes of its fighters: health, damage, transformations, items.
#include "battle/tag/fusion.h"
#include "battle/tag/state.h"
#include "modes/save/save_data.h"
#include "peer/tag_room.h"

#include <algorithm>
#include <cstring>

u32 sTagCombat[kTagActors];
TagHealthRule sTagHealthByActor[kTagActors];
TagHealthRule sTagHealthByTeam[2][5];
i32 sTagCpuFormsDisabled;
i32 sTagStage, sTagBgm = 2;

static ItemSet sTagDraftItems[kTagActors];
// -1 marks a seat whose draft is empty.
static i32 sTagDraftItemChara[kTagActors] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1};

// The actor isn't checked here, so callers must pass 0 to kTagActors - 1.
void TagBattle_SetCombat(i32 actor, u32 word)
{
    sTagCombat[actor] = TagCombat::isValid(word) ? word : TagCombat::kUsual;
}

i32 TagBattle_Boss(i32 actor)
{
    return TagBattle_DevCombatActive() && actor >= 0 && actor < kTagActors && sTagCombat[actor] & TagCombat::kBoss;
}

// Scales by what the attacker deals and the victim takes, both in percent, and rounds to the
// nearest. 1000 at 150 and 50 percent becomes 750. The product is formed in 64 bits, and a hit
// never drops below 1: damage 1 at 50 and 50 percent would round to 0.
i32 TagBattle_CombatDamage(i32 attacker, i32 victim, i32 damage)
{
    constexpr i64 kScale = 100 * 100;

    // The cast turns a negative actor into a huge number, so one comparison rejects both ends.
    // Harm done to oneself passes unscaled.
    if (!TagBattle_DevCombatActive() || static_cast<u32>(attacker) >= kTagActors ||
        static_cast<u32>(victim) >= kTagActors || attacker == victim || damage <= 0)
        return damage;
    // A field of 0 means unchanged, not no damage.
    const auto percent = [](u32 field) { return i64{field ? field : 100}; };
    const i64 scaled =
        damage * percent(TagCombat::dealt(sTagCombat[attacker])) * percent(TagCombat::taken(sTagCombat[victim]));
    return static_cast<i32>(std::clamp<i64>((scaled + kScale / 2) / kScale, 1, 0x7FFFFFFF));
}

void TagBattle_SetLocalHealth(const TagHealthRule rules[2][5])
{
    // The parameter is really a pointer, so the size has to come from the destination.
    std::memcpy(sTagHealthByTeam, rules, sizeof sTagHealthByTeam);
}

// A multiplier of 0 or 1 and a start percentage of 0 or 100 count as no change.
static bool changesHealth(const TagHealthRule &rule)
{
    return rule.multiplier > 1 || rule.maximum || rule.start || (rule.startPercent >= 1 && rule.startPercent <= 99) ||
           rule.isFrozen;
}

// Null means that the actor has no rule that would change anything, or that rules don't apply to
// this battle.
const TagHealthRule *TagBattle_HealthRule(i32 actor)
{
    if (!sTagLocal || (!Port_TagOfflineMode() && !Port_TagNetwork()) || actor < 0 || actor >= sTagActors)
        return nullptr;
    return changesHealth(sTagHealthByActor[actor]) ? &sTagHealthByActor[actor] : nullptr;
}

i32 TagBattle_AllowsTransformation(i32 actor)
{
    // The shift binds before the mask: a value of 2 stops team 1 and leaves team 0 free.
    if (actor < 0 || actor >= sTagActors || !(sTagCpuFormsDisabled >> sTagTeams[actor] & 1))
        return 1;
    // For a fused fighter it counts who controls him, not whose body it is.
    return !BattleSide_IsCpu(TagFusion_Controller(actor));
}

void TagBattle_SetArena(i32 stage, i32 music)
{
    sTagStage = stage;
    sTagBgm = music;
}

static void setDraft(i32 seat, i32 character, const ItemSet *items)
{
    sTagDraftItemChara[seat] = character;
    for (i32 i = 0; i < 8; i++) {
        const u16 item = items ? items->items[i] : 0;
        // An item number beyond the known ones is stored as 0, as is every slot when there is no
        // set.
        sTagDraftItems[seat].items[i] = item <= SaveData::kItems ? item : 0;
    }
}

void TagBattle_ClearDraftItems()
{
    for (i32 seat = 0; seat < kTagActors; seat++)
        setDraft(seat, -1, nullptr);
}

void TagBattle_SetDraftItems(i32 seat, i32 character, const ItemSet *items)
{
    if (seat >= 0 && seat < kTagActors)
        setDraft(seat, character, items);
}

const ItemSet *TagBattle_GetDraftItems(i32 seat, i32 character)
{
    if (seat < 0 || seat >= kTagActors)
        return nullptr;
    // In a network room the draft is refreshed from the room at each call and marked with the
    // character asked for, so the comparison below succeeds. Elsewhere a draft is returned just
    // for the character it was made for. The pointer leads into static storage that the next draft
    // for this seat overwrites.
    if (Port_TagNetwork()) {
        const ItemSet *items = Port_TagPlayerItems(seat);
        if (!items)
            return nullptr;
        setDraft(seat, character, items);
    }
    return sTagDraftItemChara[seat] == character ? &sTagDraftItems[seat] : nullptr;
}

// Referee, destruction and the computer's transformations. A room keeps them in one word, which its members exchange.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"

#include "core/settings.h"
#include "menus/screen.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <iterator>

namespace {

enum RuleRow : i32 { kReferee, kDestruction, kLeftForms, kRightForms };
// The three low bits hold the referee plus one, so zero means that none was chosen. The bits for
// transformations are set when these are off. An empty word thus reads as the usual rules: referee
// 4, no destruction, transformations on for both teams.
constexpr u32 kRefereeBits = 7, kDestructionBit = 1 << 3, kLeftFormsOff = 1 << 4, kRightFormsOff = 1 << 5;
constexpr i32 kUsualReferee = 4;

constexpr const char *kReferees[] = {"Referee 1",   "Referee 2",   "Referee 3",  "Qorinth",
                                     "Announcer 1", "Announcer 2", "Announcer 3"};
const StoredOption kLocalRules[] = {
    {"Referee", "tag_off_referee", kUsualReferee, 0, 6, 1, nullptr, kReferees},
    makeSwitch("Stage destruction", "tag_off_destroy_stage", 0),
    makeSwitch("Team 1 CPU transformations", "tag_off_cpu_forms_1", 1),
    makeSwitch("Team 2 CPU transformations", "tag_off_cpu_forms_2", 1),
};
constexpr const char *kOnlineKeys[] = {"tag_net_referee", "tag_net_destroy_stage", "tag_net_cpu_forms_1",
                                       "tag_net_cpu_forms_2"};

// Swaps just the key when the hub is outside its local section. Label, range and fallback are the
// same for both sets of stored values.
StoredOption getRule(i32 row)
{
    StoredOption rule = kLocalRules[row];
    if (sQv->section != kSectionLocal)
        rule.key = kOnlineKeys[row];
    return rule;
}

// Takes one row's value out of the word. For 19, which is 16 + 3, the referee is 3 - 1 = 2,
// destruction is off, the left team's transformations are off and the right team's are on.
i32 readRoom(u32 word, i32 row)
{
    const i32 referee = static_cast<i32>(word & kRefereeBits) - 1;
    switch (row) {
    case kReferee:
        return referee < 0 ? kUsualReferee : referee;
    case kDestruction:
        return (word & kDestructionBit) != 0;
    case kLeftForms:
        return !(word & kLeftFormsOff);
    default:
        return !(word & kRightFormsOff);
    }
}

// The reverse of readRoom; the other rows keep their bits. The referee isn't masked, so it has to
// be 0 to 6: 6 is kept as 7, the most that three bits hold.
u32 changeRoom(u32 word, i32 row, i32 value)
{
    const auto withBit = [=](u32 bit, bool isSet) { return isSet ? word | bit : word & ~bit; };
    switch (row) {
    case kReferee:
        return (word & ~kRefereeBits) | static_cast<u32>(value + 1);
    case kDestruction:
        return withBit(kDestructionBit, value);
    case kLeftForms:
        return withBit(kLeftFormsOff, !value);
    default:
        return withBit(kRightFormsOff, !value);
    }
}

i32 getValue(i32 row)
{
    return sTagConfigRoom ? readRoom(Port_TagBattleRules(), row) : StoredOption_Get(getRule(row));
}

void changeRule(i32 row, i32 step)
{
    const StoredOption rule = getRule(row);
    if (!sTagConfigRoom)
        return StoredOption_Change(rule, step);
    // The room is asked first. If it refuses the new word, the player's stored value stays as it
    // was and the cancel sound is heard.
    const i32 value = Ps_Wrap(getValue(row) + step, rule.low, rule.high);
    if (!Port_TagSetBattleRules(changeRoom(Port_TagBattleRules(), row, value)))
        return Screen_PlaySound(kScreenCancel);
    Port_SettingSave(rule.key, value);
    Screen_PlaySound(kScreenMove);
}

} // namespace

void HubBattleRules_Input(bool isOpen)
{
    if (TagOptions_RoomHasGoneOn())
        return;
    if (TagOptions_MayChange())
        TagOptions_Prompt();
    else
        Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    // Opened from the settings list, the screen returns there; otherwise the opener has left the
    // place in sTagBattleRuleReturn.
    if (Qv_Pressed(kGameTriangle))
        return TagOptions_Back(sTagDetailReturn == kHubTagSettings ? sTagDetailReturn : sTagBattleRuleReturn);
    Ps_Move(&sTagBattleRuleRow, std::size(kLocalRules));
    const i32 step = TagOptions_GetStep();
    // Members of a room can still move the cursor and read the rules, but their steps are dropped
    // here.
    if (step && TagOptions_MayChange())
        changeRule(sTagBattleRuleRow, step);
}

HubOption HubBattleRules_GetOption(i32 row)
{
    return StoredOption_Describe(kLocalRules[row], getValue(row));
}

// Builds the word from the stored values, starting from nothing. The usual ones give 5: referee 4
// + 1, with no other bit set. StoredOption_Get keeps the referee within 0 to 6, as changeRoom
// needs.
u32 HubBattleRules_GetWord()
{
    u32 word = 0;
    for (i32 row = 0; row < i32{std::size(kLocalRules)}; row++)
        word = changeRoom(word, row, StoredOption_Get(getRule(row)));
    return word;
}

// Where the tag-team screens read and store their rules: in the open room, or in the player's settings.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"

#include "core/settings.h"
#include "online/profile.h"
#include "peer/tag_lobby.h"

#include <cstdio>

namespace {

// Moves the tag-team rules between the screens and their store. sTagConfigRoom chooses the store
// for each call: the open room through the peer layer, or the player's settings under keys built
// from team and place. The health rules are held in sTagHealth while they are edited and go in and
// out through Qv_TagHealthSettings. Qv_TagSection keeps one setup for the local section and one
// for the others and swaps them on a change; it must clear the room flag before it reloads the
// health rules.
struct HealthField {
    const char *name;
    i32 TagHealthRule::*field;
    i32 low, high, fallback;
};
constexpr HealthField kHealthFields[] = {
    {"scale", &TagHealthRule::multiplier, 1, 100, 1},       {"max", &TagHealthRule::maximum, 0, kHighestHealth, 0},
    {"start", &TagHealthRule::start, 0, kHighestHealth, 0}, {"percent", &TagHealthRule::startPercent, 1, 100, 100},
    {"freeze", &TagHealthRule::isFrozen, 0, 1, 0},
};

struct Key {
    char text[24];
};

// Team and place count from 1 in the key: team 0, place 2 and "max" give "tag_hp13_max".
Key healthKey(i32 team, i32 place, const char *field)
{
    Key key;
    std::snprintf(key.text, sizeof key.text, "tag_hp%d%d_%s", team + 1, place + 1, field);
    return key;
}

// Built the same way: team 1, place 2 gives "tag_combat23". Changing the format would lose what
// players have stored.
Key combatKey(i32 team, i32 place)
{
    Key key;
    std::snprintf(key.text, sizeof key.text, "tag_combat%d%d", team + 1, place + 1);
    return key;
}

void storeHealth(i32 team, i32 place, i32 write)
{
    for (const HealthField &field : kHealthFields) {
        const Key key = healthKey(team, place, field.name);
        // Read when writing, too, so that a value is saved only if it differs from the stored one.
        // A field that still has its fallback therefore creates no entry.
        const i32 stored = Qv_ReadSetting(key.text, field.fallback, field.low, field.high);
        i32 &value = sTagHealth[team][place].*field.field;
        if (!write)
            value = stored;
        else if (value != stored)
            Port_SettingSave(key.text, value);
    }
}

// Sections other than the local one share the second setup.
HubSectionSetup *getSetup(i32 section)
{
    return &sQv->sectionSave[section == kSectionLocal ? 0 : 1];
}

} // namespace

i32 Qv_TagOptionValue(const char *key, i32 fallback)
{
    return sTagConfigRoom ? Port_TagSharedOption(key, fallback) : Port_Setting(key, fallback);
}

void Qv_TagOptionSave(const char *key, i32 value)
{
    if (sTagConfigRoom)
        Port_TagSharedSave(key, value);
    else
        Port_SettingSave(key, value);
}

i32 Qv_TagFighterCombat(i32 team, i32 slot, i32 value, i32 write)
{
    constexpr i32 kUsual = TagCombat::kUsual;
    if (sTagConfigRoom)
        return Port_TagSharedCombat(team, slot, value, write);
    const Key key = combatKey(team, slot);
    // Saved first and then read back, so the result is what later calls will get. A stored value
    // that is not valid is replaced by the usual one in the result, but stays in the settings.
    if (write)
        Port_SettingSave(key.text, value);
    const i32 stored = Port_Setting(key.text, kUsual);
    return TagCombat::isValid(static_cast<u32>(stored)) ? stored : kUsual;
}

void Qv_TagHealthSettings(i32 write)
{
    // The room gets the whole table in one call, and from its host alone. What a guest has edited
    // is not sent.
    if (sTagConfigRoom && write) {
        if (Port_TagHost())
            Port_TagSharedHealthAll(sTagHealth);
        return;
    }
    for (i32 team = 0; team < 2; team++) {
        for (i32 place = 0; place < kTeamPlaces; place++) {
            TagHealthRule *rule = &sTagHealth[team][place];
            if (!sTagConfigRoom)
                storeHealth(team, place, write);
            else if (!Port_TagSharedHealth(team, place, rule, 0))
                *rule = kUsualHealth;
        }
    }
}

void Qv_TagSection(i32 section)
{
    // These repeat the row and the format from the enums in start.cpp and have to change with
    // them.
    constexpr i32 kQuickMatchRow = 8, kFreeForAll = 2;

    // Must come before the health rules are loaded, since the flag decides where they are read
    // from.
    sTagConfigRoom = 0;
    sTagDetailReturn = kHubTag;
    Qv_TagHealthSettings(0); // in place of those of the room that was open
    if (sQv->section == kSectionOnline && section != kSectionOnline && !Qv_IsTesting())
        Port_OnlinePresence(0);
    *getSetup(sQv->section) = {sQv->teamLeft, sQv->teamRight,     sQv->timeLimit,
                               sQv->cpuFill,  sQv->cpuDifficulty, sQv->tagFormat};
    // Watching is a local battle between computers. The section is replaced before the setup is
    // looked up, so it shares the local one.
    if (section == kSectionSpectator) {
        sTagOfflineMode = kPlayComputers;
        section = kSectionLocal;
    }
    const HubSectionSetup setup = *getSetup(section);
    sQv->section = section;
    sQv->teamLeft = setup.teamLeft;
    sQv->teamRight = setup.teamRight;
    sQv->timeLimit = setup.timeLimit;
    sQv->cpuFill = setup.cpuFill;
    sQv->cpuDifficulty = setup.cpuDifficulty;
    sQv->tagFormat = setup.tagFormat;
    // Not part of the saved setup, so it is worked out again from the format.
    sQv->freeForAll = setup.tagFormat == kFreeForAll;
    sQv->tagListOpen = section == kSectionOnline;
    sQv->tagRow = section == kSectionOnline ? kQuickMatchRow : 0;
    sTagSettingsRow = 0;
    Qv_SetMode(section == kSectionCamera ? kHubTagCamera : kHubTag);
    if (section == kSectionOnline && !Qv_IsTesting())
        Port_OnlineNicknameBegin();
}

void Qv_TagOnlineBack(i32 row)
{
    const bool isTagSection = !Qv_IsPlain();
    sQv->tagListOpen = isTagSection;
    // The plain hub returns to the short menu, where the row numbers of the long list don't apply.
    sQv->tagRow = isTagSection ? row : 0;
    // Otherwise the next room would be taken for a quick match and wait for that many players.
    sQv->quickHumans = 0;
    Qv_SetMode(kHubTag);
}

// Opening rooms and joining those of others.
#include "core/files/build_identity.h"
#include "core/settings.h"
#include "net/session.h"
#include "online/discovery.h"
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <iterator>
#include <string_view>

namespace {

constexpr i32 kQuickFreeForAll = 3;

template <std::size_t size>
void copyName(char (&out)[size], const char *name)
{
    // Cuts the name to size - 1 characters and writes no end mark, so the last byte has to be zero
    // already.
    std::string_view(name).copy(out, size - 1);
}

// Opens the room in this process instead of asking a service. Tt_Open() comes first, since the
// mode and the CPU seats are set with the room's epoch.
void openHere(i32 teamSize, i32 time, const char *name, u64 fingerprint, u32 battleRules)
{
    TtRoom *room = &sTagClient.room;
    const u32 member = sTagClient.member;
    Tt_Open(room, member, name, teamSize, fingerprint);
    room->inputDelay = 0;
    room->battleRules = battleRules;
    room->time = time;
    Tt_SetMode(room, member, room->epoch, sTagPlans.isFreeForAll);
    if (sTagPlans.fillsSeats)
        Tt_FillCPU(room, member, room->epoch, sTagPlans.difficulty);
    // readCode() refuses O and 0, so this can't be typed as the code of a room to join.
    std::strcpy(sTagClient.code, "LOCAL0");
}

// Of a place in the lobby, once the teams have the sizes that were chosen.
i32 teamOf(i32 place)
{
    const auto [left, right] = sTagClient.newTeams;
    if (place >= left + right)
        return place & 1;
    // With teams of 3 and 2, places 0, 2 and 3 are in team 0, places 1 and 4 in team 1. Place 1
    // goes to the right before the left team is full, so the first two places face each other.
    // Places beyond both teams alternate.
    return place == 1 || place > left;
}

// The rules that the player has stored for this member of the team.
void takeFighterRules(TtOptions *options, i32 place)
{
    // Settings are stored by team and member, options by place. With teams of 3 and 2, place 4 is
    // the second member of team 1, because only place 1 came before it there, so its combat key is
    // tag_combat22.
    const i32 team = teamOf(place);
    i32 member = 0;
    for (i32 other = 0; other < place; other++)
        member += teamOf(other) == team;
    // Without this limit a high count on team 0 would run into the settings of team 1.
    member = std::min(member, kTtTeamSize - 1);

    constexpr i32 kWords = sizeof(TtHealth) / sizeof(u32);
    for (i32 word = 0; word < kWords; word++) {
        const i32 own = kTagRuleCount + place * kWords + word;
        const i32 stored = kTagRuleCount + (team * kTtTeamSize + member) * kWords + word;
        const u32 usual = Tt_OptionWord(options, own);
        Tt_SetOptionWord(options, own, Port_Setting(Tt_OptionKey(stored).c_str(), usual));
    }
    const std::string key = "tag_combat" + std::to_string(team + 1) + std::to_string(member + 1);
    options->combat[place] = Port_Setting(key.c_str(), TagCombat::kUsual);
}

// A quick match returns before any stored setting is read, so it has the default rules but for
// kTagItems. Otherwise newTeams has to be set by now, since teamOf() sorts the places by it.
TtOptions chooseOptions()
{
    TtOptions options;
    Tt_OptionsDefault(&options);
    if (sTagPlans.isQuickMatch) {
        options.named[kTagItems] = 0;
        return options;
    }
    options.version = 2;
    for (i32 i = 0; i < kTagRuleCount; i++)
        options.named[i] = Port_Setting(Tt_OptionKey(i).c_str(), options.named[i]);
    for (i32 place = 0; place < kTtSeats; place++)
        takeFighterRules(&options, place);
    return options;
}

// The six characters of a room's code as it is written; empty for others.
std::string readCode(std::string_view typed)
{
    constexpr std::string_view kCharacters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

    // The letter is taken as unsigned char because std::toupper isn't defined for most negative
    // values. Typing ab2cd3 gives AB2CD3, while ABCDE1 gives an empty string for its 1.
    std::string code(typed);
    std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::toupper(letter); });
    return code.size() == 6 && code.find_first_not_of(kCharacters) == code.npos ? code : "";
}

i32 refuse(const char *reason)
{
    std::strcpy(sTagClient.error, reason);
    return 0;
}

void join(const std::string &code, const char *name, u64 fingerprint)
{
    sTagPlans.isQuickMatch = false;
    sTagClient.transport->enter(code.c_str());
    auto record = Ttw_New<TagJoinRecord>(kTagJoin, 0);
    code.copy(record.code, sizeof record.code);
    record.fingerprint = fingerprint;
    copyName(record.name, name);
    record.level = TagJoinRecord::kLevel;
    TagClient_Send(record);
}

} // namespace

void Port_TagModeOptions(i32 isFreeForAll, i32 isQuickMatch)
{
    sTagPlans.isFreeForAll = isFreeForAll == 1;
    sTagPlans.isQuickMatch = isQuickMatch == 1;
}

void Port_TagCPUOptions(i32 fillsSeats, i32 difficulty)
{
    // A negative difficulty becomes a huge unsigned number, so one comparison sends both it and
    // too high a value to the usual one.
    const u32 wanted = static_cast<u32>(difficulty);
    sTagPlans.fillsSeats = fillsSeats == 1;
    sTagPlans.difficulty = wanted <= kTtLastDifficulty ? wanted : kTagUsualDifficulty;
}

void Port_TagInitialTeams(i32 left, i32 right)
{
    sTagClient.newTeams[0] = left;
    sTagClient.newTeams[1] = right;
    sTagClient.teamsState = TagClient::kTeamsToSend;
}

// The mode, CPU and team choices have to be made before this, since it reads them from sTagPlans
// and sTagClient. A local room doesn't go through chooseOptions().
void Port_TagOpenListedWithRules(i32 teamSize, i32 time, const char *name, u64 fingerprint, u32 battleRules,
                                 i32 isListed)
{
    if (sTagPlans.isFreeForAll && sTagPlans.isQuickMatch)
        teamSize = kQuickFreeForAll;
    if (sTagClient.isLocal)
        return openHere(teamSize, time, name, fingerprint, battleRules);
    if (!sTagClient.transport)
        return;

    auto record = Ttw_New<TagOpenRecord>(kTagOpen, 0);
    record.teamSize = teamSize;
    record.time = time;
    record.inputDelay = 0;
    record.fingerprint = fingerprint;
    copyName(record.name, name);
    record.fillsSeats = sTagPlans.fillsSeats;
    record.difficulty = sTagPlans.difficulty;
    record.isFreeForAll = sTagPlans.isFreeForAll;
    record.isQuickMatch = sTagPlans.isQuickMatch;
    record.battleRules = battleRules;
    record.options = chooseOptions();
    record.isListed = isListed != 0;
    // Checked before enter(), so bad settings leave the transport as it was.
    if (!Tt_OptionsValid(&record.options))
        return TagClient_Fail("Invalid shared ZUV URAV settings.");
    sTagClient.transport->enter(nullptr);
    TagClient_Send(record);
}

void Port_TagOpenWithRules(i32 teamSize, i32 time, const char *name, u64 fingerprint, u32 battleRules)
{
    Port_TagOpenListedWithRules(teamSize, time, name, fingerprint, battleRules, 0);
}

void Port_TagOpen(i32 teamSize, i32 time, const char *name, u64 fingerprint)
{
    Port_TagOpenWithRules(teamSize, time, name, fingerprint, 0);
}

// The code and the fingerprint are checked before Port_TagConnect(), so a wrong entry opens no
// connection.
i32 Port_TagJoinCode(const char *typed)
{
    constexpr std::size_t kLength = 6;

    if (!typed || std::strlen(typed) > kLength)
        return refuse("Enter a six-character room code.");
    const std::string code = readCode(typed);
    if (code.empty())
        return refuse("Use the six characters shown in the Zuv Urav lobby. Room codes do not contain I, O, 0 or 1.");
    u64 fingerprint;
    if (Port_TagDataFingerprint(&fingerprint) != 1)
        return refuse("This is an old or incompatible version. Apply the complete KLX patch.");
    Port_TagCPUOptions(0, kTagUsualDifficulty);
    if (!Port_TagConnect(Port_TagEndpoint()))
        return 0;
    join(code, Port_NetNameGet(), fingerprint);
    // join() returns nothing, so the error text has to tell whether it failed.
    return !*sTagClient.error;
}

i32 Port_TagDataFingerprint(u64 *fingerprint)
{
    constexpr u64 kTeams = 0x7A75'7675'7261'7609; // tag-team rooms are not for those who play duels of this build

    u64 identity;
    const i32 isKnown = Port_BuildIdentity(&identity);
    // XOR with a constant keeps two builds apart exactly when their identities differ. Unless the
    // result is 1, fingerprint isn't written.
    if (isKnown == 1)
        *fingerprint = identity ^ kTeams;
    return isKnown;
}

// -1 says that the count isn't known or that there is no such queue, which differs from 0 waiting.
// The range is checked first, so a wrong index causes no lookup.
i32 Port_TagQueueWaiting(i32 queue)
{
    i32 waiting[3];
    u64 fingerprint;
    const bool isQueue = queue >= 0 && queue < static_cast<i32>(std::size(waiting));
    if (!isQueue || Port_TagDataFingerprint(&fingerprint) != 1 || !KlxDiscovery_TagCounts(fingerprint, waiting))
        return -1;
    return waiting[queue];
}

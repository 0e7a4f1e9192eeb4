/*
 * Runs the lobby's matches for its owner, and turns a go packet into a session. match_begin takes
 * the players from the first two seats, sends every participant his go and starts the owner's own
 * session. From then on Match_Tick repeats unheard goes, looks for players who have left, compares
 * a tournament's results and checks the players' connection. What stops the match there goes
 * through match_end, which marks it as ending in sLobby, and match_over then frees the table for
 * the next one.
 */
#include "net/lobby/matches.h"

#include "net/lobby/notes.h"
#include "net/lobby/owner.h"
#include "net/lobby/tournament.h"
#include "net/match/rules.h"
#include "net/net_io.h"
#include "text/format.h"

#include <algorithm>
#include <utility>

namespace {

constexpr i32 kPlayers = 2;

// The lobby's modes as the session's rules say them.
constexpr struct {
    i32 kind, variant;
} kModeRules[LobbyRules::kModes] = {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}};

u32 match_rules()
{
    const LobbyTable &table = sLobby.table;
    const auto &mode = kModeRules[table.rules.isTournament ? 0 : table.rules.mode];
    // 1 or 2 for the owner's side; if he doesn't play, the search ends behind the last player, and
    // two players give 3.
    const auto ownersSide = static_cast<u32>(std::ranges::find(sLobby.owner.players, 0) - sLobby.owner.players + 1);
    return Rules_Make(mode.kind, mode.variant, table.rules.time, table.rules.speed) | ownersSide << kRulesOwnerSide |
           (table.hasLongClashes ? kRulesLongClashes : 0) | (sLobby.owner.allKnowTournaments ? kRulesOwnerDecides : 0);
}

// The owner and his members have this from the same packet.
GoPacket go_for(i32 index)
{
    constexpr i32 kForOneSideAutomatic = 4;
    const LobbyOwner &owner = sLobby.owner;
    const LobbyRules &rules = sLobby.table.rules;
    const LobbyMember &one = owner.members[owner.players[0]], &two = owner.members[owner.players[1]];
    auto go = Packet_New<GoPacket>();
    go.match = sLobby.table.match;
    go.rules = match_rules();
    // 0 means automatic, so a set delay is stored one higher: 3 in the rules goes out as 2.
    go.delay = rules.delay ? rules.delay - 1 : kAutomatic;
    const bool isAutomatic = rules.rollback == LobbyRules::kAutomaticRollback;
    // A set rollback goes out as it is. An automatic one becomes 4 when the delay is set, and
    // stays automatic only when the delay is automatic too.
    go.window = !isAutomatic ? rules.rollback : rules.delay ? kForOneSideAutomatic : kAutomatic;
    go.role = index == owner.players[0] ? kHost : index == owner.players[1] ? kJoiner : kSpectator;
    // An owner who watches needs the host's addresses too, because match_begin starts his session
    // with addresses[0]. Other spectators get none here.
    if (go.role == kJoiner || (go.role == kSpectator && index == 0)) {
        go.addresses[0] = Address_Field(one.address);
        go.addresses[1] = Address_Field(one.publicAddress);
    } else if (go.role == kHost) {
        go.addresses[2] = Address_Field(two.address);
        go.addresses[3] = Address_Field(two.publicAddress);
    }
    if (go.role != kSpectator && index && Owner_IndexOf(one) && Owner_IndexOf(two))
        go.rival = go.role == kHost ? two.id : one.id;
    return go;
}

// In a tournament two may watch: the owner, and then those who came to watch.
void chooseWatchers()
{
    LobbyOwner &owner = sLobby.owner;
    std::ranges::fill(owner.watchers, kNobody);
    const auto isPlaying = [&](i32 member) { return std::ranges::count(owner.players, member) != 0; };
    const i32 capacity = sLobby.table.rules.capacity;
    // First the seats behind the entrants, then the entrants who wait. With a capacity of 4 and 6
    // places that is seats 4, 5, 2, 3. The maximum keeps the range empty when there are fewer
    // places than the capacity.
    std::vector<i32> wishes(owner.seated + capacity, owner.seated + std::max(capacity, sLobby.table.places));
    wishes.insert(wishes.end(), owner.seated + kPlayers, owner.seated + capacity);
    // The owner's index 0 goes out here as well, because he is put in front of the others below
    // unless he plays.
    std::erase_if(wishes, [&](i32 member) { return member <= 0 || isPlaying(member); });
    if (!isPlaying(0))
        wishes.insert(wishes.begin(), 0);
    std::copy_n(wishes.begin(), std::min(wishes.size(), std::size(owner.watchers)), owner.watchers);
}

bool isPlayer(const LobbyMember &member)
{
    return std::ranges::count(sLobby.owner.players, Owner_IndexOf(member)) != 0;
}

const char *nameIn(i32 seat)
{
    return sLobby.table.seats[seat].name.text;
}

// Everybody would wait for him in vain.
bool isPlayerGone()
{
    // The seats are asked because owner.players still holds the last match's. Both must be taken,
    // which match_begin tests first.
    const LobbyOwner &owner = sLobby.owner;
    for (i32 seat = 0; seat < kPlayers; seat++) {
        if (!Owner_IsGone(owner.members[owner.seated[seat]]))
            continue;
        note_set(kNoteSilent, nameIn(seat));
        return true;
    }
    return false;
}

// A sign of life from before the match may be overtaken by the first one from it: who knows of no go hasn't left.
bool hasLeftMatch(const LobbyMember &member)
{
    // In match 7, a player who reports go 7 but match 0 is still on his way in; once he has
    // reported match 7, the same report means that he has left.
    const u32 match = sLobby.table.match;
    return isPlayer(member) && member.tookPart && member.lastGo == match && member.match != match;
}

void supervise()
{
    constexpr u64 kGoAgain = 500;
    for (LobbyMember &member : Owner_AllMembers().subspan(1)) {
        if (!member.id)
            continue;
        if (hasLeftMatch(member) && !NetIo_HasRivalLeft()) // else both may be on their way out
            return LobbyMatch_Left(member);
        if (member.lastGo != sLobby.table.match && member.sentGo.reached(kGoAgain) && match_member(member))
            go_send(&member);
    }
}

// A member's report counts only for the running match; one left over from an earlier match reads
// as none.
LobbyResult resultFrom(i32 player)
{
    const LobbyMember &member = sLobby.owner.members[player];
    if (player == 0)
        return Result_Of(sLobby.table.match);
    return member.resultMatch == sLobby.table.match ? member.result : LobbyResult::kNone;
}

// Both players tell who won a tournament's match.
void decide()
{
    constexpr u64 kLongestAlone = 20'000;
    const LobbyResult one = resultFrom(sLobby.owner.players[0]), two = resultFrom(sLobby.owner.players[1]);
    const bool hasOne = one != LobbyResult::kNone, hasTwo = two != LobbyResult::kNone;
    // Runs on only while exactly one result is there, so it measures how long that one has waited
    // for the other.
    if (hasOne == hasTwo)
        sLobby.owner.sinceBothTold.restart();
    if (!hasOne && !hasTwo)
        return;
    if (hasOne != hasTwo) {
        if (!sLobby.owner.sinceBothTold.reached(kLongestAlone))
            return;
        Notes_Log("match %u: results %d / %d", sLobby.table.match, static_cast<i32>(one), static_cast<i32>(two));
        return match_end("Only one player's result came: the match will be played again.");
    }
    const bool isWon = one != LobbyResult::kNobodyWon, isOtherWon = two != LobbyResult::kNobodyWon;
    if (one == two && isWon)
        return Tournament_Decide(one == LobbyResult::kSecondWon);
    // Reached with two results that are unlike or name no winner. Tournament_Disagree is asked
    // only when both name one, and if it returns false, the match is played again.
    if (isWon && isOtherWon && Tournament_Disagree(one, two))
        return match_end("The two games disagree on this match: the owner chooses the winner.");
    match_end(isWon || isOtherWon ? "The players' results differ: the match will be played again."
                                  : "No winner: the match will be played again.");
}

void checkConnection()
{
    constexpr u64 kLongest = 40'000;
    LobbyOwner &owner = sLobby.owner;
    if (owner.haveMet || !owner.matchAge.reached(kLongest))
        return;
    owner.haveMet = true; // it is asked once
    const bool areConnected = std::ranges::all_of(
        owner.players, [&](i32 player) { return player ? owner.members[player].isConnected : NetIo_Connected(); });
    if (!areConnected)
        match_end("The two players could not connect to each other.");
}

} // namespace

bool LobbyMatch_IsInSession()
{
    return Port_NetActive() != 0;
}

bool LobbyMatch_IsBusy()
{
    return LobbyMatch_IsInSession() || NetIo_SessionStarting();
}

bool match_member(const LobbyMember &member)
{
    if (sLobby.owner.isMatchEnding) // whoever comes now may have got the record of a player who has left
        return false;
    return !sLobby.table.rules.isTournament || isPlayer(member) ||
           std::ranges::count(sLobby.owner.watchers, Owner_IndexOf(member));
}

void LobbyMatch_Go(const GoPacket &go, NetAddress host)
{
    NetIo_Go({.mode = static_cast<NetMode>(go.role),
              .host = host,
              .otherHost = go.addresses[1],
              .punches = {go.addresses[2], go.addresses[3]},
              .rules = go.rules,
              .window = go.window,
              .delay = go.delay});
}

void go_send(LobbyMember *member)
{
    Lobby_Send(go_for(Owner_IndexOf(*member)), member->address);
    member->sentGo.restart();
}

bool LobbyMatch_Start()
{
    return sLobby.table.rules.isTournament ? Tournament_StartNext() : match_begin();
}

bool match_begin()
{
    LobbyOwner &owner = sLobby.owner;
    LobbyTable &table = sLobby.table;
    // The seats are tested before isPlayerGone, which uses them as member indices.
    if (table.isMatchOn || LobbyMatch_IsBusy() || owner.seated[0] == kNobody || owner.seated[1] == kNobody ||
        isPlayerGone())
        return false;
    // The new number makes goes and results reported for earlier matches count for nothing.
    table.match++;
    table.hasLongClashes = long_beam_clash();
    table.isMatchOn = true;
    std::copy_n(owner.seated, kPlayers, owner.players);
    owner.allKnowTournaments =
        table.rules.isTournament && std::ranges::all_of(Owner_AllMembers().subspan(1), [](const LobbyMember &member) {
            return !member.id || member.knownSeats > kFewSeats;
        });
    if (table.rules.isTournament)
        chooseWatchers();
    owner.matchAge.restart();
    owner.haveMet = false;
    note_set(kNoteMatch, table.match, nameIn(0), nameIn(1));
    log_table();
    for (LobbyMember &member : Owner_AllMembers().subspan(1)) {
        // A tookPart kept from the last match would make a player who has the go but isn't in the
        // match yet look as if he had left.
        member.isConnected = member.tookPart = false;
        if (member.id && match_member(member))
            go_send(&member);
    }
    state_all();
    const GoPacket go = go_for(0);
    LobbyMatch_Go(go, go.addresses[0]);
    return true;
}

void match_end(const char *note)
{
    // The first call wins: isMatchEnding stays set until match_over, so a later reason is dropped.
    if (!sLobby.table.isMatchOn || std::exchange(sLobby.owner.isMatchEnding, true))
        return;
    if (note)
        note_set("%s", note);
    std::string &why = sLobby.owner.whyOver;
    // A reason already there is kept; otherwise the newest note serves, even one set before this
    // call.
    if (why.empty())
        why = sLobby.table.note;
    // A session is only asked to end here, and the match stays marked as ending meanwhile. Without
    // one the match is over at once.
    if (LobbyMatch_IsBusy())
        NetIo_End(kLobbyEnds, why.c_str());
    else
        match_over();
}

void LobbyMatch_Left(const LobbyMember &member)
{
    const bool isDecided = sLobby.table.rules.isTournament && !Tournament_AwaitsResult();
    if (!isPlayer(member))
        return;
    if (isDecided) // nothing is lost, and everybody hears who has won
        return match_end();
    match_end(Text_Format(kNoteGameLeft, member.name.text).c_str());
}

void match_over()
{
    LobbyTable &table = sLobby.table;
    if (!table.isMatchOn)
        return;
    // Cleared before table_make, which leaves the long clashes alone while a match is on.
    table.isMatchOn = sLobby.owner.isMatchEnding = false;
    // Taken out and emptied, since match_end keeps a reason that it finds.
    std::string why = std::exchange(sLobby.owner.whyOver, "");
    if (Tournament_PutBack()) {
        note_set("The match will be played again.");
        if (why.empty())
            why = table.note;
    }
    table_make();
    auto packet = Packet_New<MatchOverPacket>();
    packet.match = table.match;
    why.copy(packet.note, sizeof(packet.note) - 1);
    Owner_TellAll(packet);
    Notes_Log("match %u is over: back to the lobby", table.match);
}

void Match_Tick()
{
    // Asked anew before each step, because the one before may have ended the match.
    const auto isOn = [] { return sLobby.table.isMatchOn && !sLobby.owner.isMatchEnding; };
    if (isOn())
        supervise();
    if (isOn() && Tournament_AwaitsResult())
        decide();
    if (isOn())
        checkConnection();
}

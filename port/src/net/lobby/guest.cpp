/*
 * Follows the owner of a lobby that this game joins. Until an id is known, member_packet asks Join
 * whether a packet is the answer; after that it passes what the owner sends to a handler chosen by
 * type. States replace sLobby.table, and large brackets replace only part of it; both carry state
 * numbers, by which late ones are dropped. Guest_Tick keeps the connection alive and closes the
 * lobby after too long a silence.
 */
#include "net/lobby/guest.h"

#include "net/lobby/farewell.h"
#include "net/lobby/join.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/opening.h"
#include "net/lobby/send.h"
#include "net/lobby/state.h"
#include "net/lobby/tournament.h"
#include "net/net_io.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace {

constexpr u64 kLongestSilence = 3600'000;
constexpr char kOwnerLost[] = "The connection to the lobby's owner was lost: the lobby is closed.";

// The owner may have begun to count anew. What is only a little older was overtaken on its way.
bool isOld(u32 number, u32 last)
{
    // With 5000 as the last number, 4999 is dropped, while 1 lies 4999 behind and is taken for a
    // new count. The same number again isn't old.
    constexpr u32 kOvertaken = 1000;
    return number < last && last - number < kOvertaken;
}

void logTournament(const Bracket &before)
{
    // The texts have to stand in the order of the states' values, since the state is the index.
    static constexpr const char *kStates[] = {"called off", "on", "over"};
    const Bracket &now = sLobby.table.bracket;
    const auto what = [](const Bracket &bracket) { return std::tie(bracket.number, bracket.state, bracket.champion); };
    if (now.size < 2 || what(now) == what(before))
        return;
    const char *champion = now.champion == Bracket::kNone ? nullptr : now.entrants[now.champion].name.text;
    Notes_Log("tournament %u: %s, %d entrants, bracket of %d%s%s", now.number, kStates[now.state], now.entrantCount,
              now.size, champion ? ", champion " : "", champion ? champion : "");
}

void noteNews(const LobbyTable &before)
{
    const LobbyTable &now = sLobby.table;
    // The number decides and not the text, so the same note given twice is shown twice.
    if (now.noteNumber == before.noteNumber || now.note.empty())
        return;
    log_push({}, now.note);
    Notes_Log("note: %s", now.note.c_str());
}

void takeState(const Datagram &datagram)
{
    LobbyGuest &guest = sLobby.guest;
    std::optional<StateNews> news = State_Read(datagram);
    if (!news || isOld(news->number, guest.lastState))
        return;
    const std::string shown = Notes_TableText();
    const LobbyTable before = std::exchange(sLobby.table, std::move(news->table));
    LobbyTable &now = sLobby.table;
    // A bracket may overtake its state. If the bracket of state 12 is there and state 11 comes, 11
    // may not know of this tournament yet, so these rules and the bracket stay as they were.
    if (news->number < guest.lastBracket) {
        now.rules.isTournament = before.rules.isTournament;
        now.rules.capacity = before.rules.capacity;
    }
    if (news->isBracketApart || news->number < guest.lastBracket)
        now.bracket = before.bracket;
    guest.lastState = news->number;
    // The first state that is taken brings the id, which ends the joining; the farewell needs the
    // id too.
    if (std::exchange(guest.id, news->member) != news->member)
        Farewell_Update();

    const auto own = std::ranges::find(now.seats, guest.id, &LobbySeat::member);
    // The wish has done its work once the owner's table shows it.
    if (own != std::end(now.seats) && guest.readyWish == own->isReady)
        guest.readyWish.reset();
    noteNews(before);
    logTournament(before.bracket);
    if (Notes_TableText() != shown)
        log_table();
    // The packet that says so may be late. Until he has left, somebody who watches the next match could find this one.
    const bool isOver = now.match > guest.match || (now.match == guest.match && !now.isMatchOn);
    if (guest.match && isOver)
        LobbyMatch_BackToLobby(now.match == guest.match ? now.note : ""); // the next match's note is no reason
}

void takeBracket(const Datagram &datagram)
{
    LobbyGuest &guest = sLobby.guest;
    const std::optional<BracketNews> news = Bracket_Read(datagram);
    // With state 10 and bracket 8 taken, 9 is too old, while 10 and 11 are accepted.
    if (!news || news->state < guest.lastState || news->state <= guest.lastBracket)
        return;
    guest.lastBracket = news->state;
    const Bracket before = std::exchange(sLobby.table.bracket, news->bracket);
    sLobby.table.rules.isTournament = true;
    sLobby.table.rules.capacity = news->capacity;
    logTournament(before);
}

void takeToken(const Datagram &datagram)
{
    Rejoin_Take(Packet_Read<TokenPacket>(datagram));
}

void takeChat(const Datagram &datagram)
{
    const auto packet = Packet_Read<OwnerChatPacket>(datagram);
    // The least length in kHandlers keeps this subtraction from wrapping below zero.
    const u32 has = datagram.length - static_cast<u32>(offsetof(OwnerChatPacket, text));
    if (packet.number <= sLobby.guest.lastChat || packet.length > std::min<u32>(has, kLobbyChatRoom))
        return;
    sLobby.guest.lastChat = packet.number;
    Notes_PushChat(packet.name, Packet_Text(packet.text, packet.length));
}

// The lobby is gone, but a running session has to end first.
void closed(const char *why)
{
    Notes_Log("%s", why);
    // From now on member_packet takes nothing more, and Guest_Tick doesn't close a second time.
    sLobby.guest.closedBecause = why;
    if (LobbyMatch_IsBusy())
        NetIo_End(kLobbyEnds, why);
    else
        lobby_off(why);
}

void takeClosed(const Datagram &datagram)
{
    const ClosedPacket::Reason reason = Packet_Read<ClosedPacket>(datagram).reason;
    if (reason == ClosedPacket::kLost) // a tournament holds his place for a while
        return closed(kOwnerLost);
    const bool isRemoved = reason == ClosedPacket::kRemoved;
    // This stands below the return for kLost, which keeps the token, as he may come back with it.
    Rejoin_Forget("the lobby is closed");
    closed(isRemoved ? "The lobby's owner removed you from the lobby." : "The lobby was closed by its owner.");
}

struct Handler {
    LobbyPacketType type;
    u32 least;
    void (*take)(const Datagram &);
};
constexpr Handler kHandlers[] = {
    {kPacketState, StatePacket::length(StatePacket::kFirstSeats), takeState},
    {kPacketGo, sizeof(GoPacket), LobbyMatch_TakeGo},
    {kPacketMatchOver, sizeof(MatchOverPacket), LobbyMatch_TakeOver},
    {kPacketClosed, sizeof(ClosedPacket), takeClosed},
    {kPacketOwnerChat, offsetof(OwnerChatPacket, text), takeChat},
    {kPacketToken, sizeof(TokenPacket), takeToken},
    {kPacketBracket, sizeof(BracketPacket<22>), takeBracket},
};

} // namespace

void member_packet(const Datagram &datagram, u32 type)
{
    LobbyGuest &guest = sLobby.guest;
    // Join_IsAnswered sets guest.owner, so the state that answers passes the check below and
    // reaches takeState in the same call.
    if (!guest.id && !Join_IsAnswered(datagram, type))
        return;
    if (datagram.from != guest.owner || !guest.closedBecause.empty())
        return;
    guest.heard.restart();
    if (const Handler *handler = Packet_FindHandler(kHandlers, datagram, type))
        handler->take(datagram);
}

void Guest_Tick()
{
    LobbyGuest &guest = sLobby.guest;
    if (!guest.id)
        return Join_Tick();
    if (guest.alive.isDue(1000))
        alive_send();
    if (guest.closedBecause.empty() && guest.heard.reached(kLongestSilence))
        closed(kOwnerLost);
}

void Guest_Say(const std::string &text)
{
    LobbyGuest &guest = sLobby.guest;
    if (!guest.id)
        return;
    auto packet = Packet_New<MemberChatPacket>();
    packet.member = guest.id;
    packet.number = ++guest.chatNumber;
    // Longer text is cut to the packet's room. No zero ends it, only the length tells, and just
    // the used part is sent. The copies share one number, by which they can be told from new text.
    packet.length = static_cast<u32>(text.copy(packet.text, sizeof(packet.text)));
    Lobby_Send(packet, guest.owner, kSurely, static_cast<u32>(offsetof(MemberChatPacket, text)) + packet.length);
}

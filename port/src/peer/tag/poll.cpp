// What comes from the room's coordinator, and what he is told without being asked.
#include "core/environment.h"
#include "online/ranked_match.h"
#include "peer/tag/client.h"
#include "peer/tag/exchange.h"
#include "peer/tag/log.h"
#include "peer/tag_lobby.h"
#include "peer/voice.h"
#include "text/cut.h"
#include "watch/traces/battle_state.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <vector>

namespace {

// Why a command was refused, by its result.
constexpr const char *kRefusals[] = {
    "",
    "Wrong room phase.",
    "Room or player not found.",
    "This room is full.",
    "Only the host can do that.",
    "Wait for your team's turn.",
    "Invalid fighter or room settings.",
    "Waiting for all players.",
    "The room changed. Try again.",
    "The room setup or base game data does not match.",
    "The battle states remained different. A synchronization report was saved in qvo/logs.",
};

// Nothing for one that was overwritten.
TagSentCommand findSent(u32 serial)
{
    // Sent commands lie in a ring, so a newer one with the same remainder takes the place of an
    // older one. Comparing the whole serial tells them apart. Serial 0 stands for no command and
    // would match an unused slot, so it is ruled out first.
    const TagSentCommand &sent = sTagClient.sent[serial % kTagCommandsKept];
    return serial && sent.serial == serial ? sent : TagSentCommand{};
}

// Returns why the room can't be joined with them, or null.
const char *applyOptions(TtRoom *room)
{
    // A blank room, such as one that comes with a refused request, has no options to apply. In any
    // other case a hash of zero is a reason to stay out.
    if (room->phase == kRoomNone && !room->optionsHash)
        return nullptr;
    if (!room->optionsHash)
        return "This ZUV URAV room needs the same updated test build on every client.";
    return Ttw_ApplyOptions(sTagClient.sharedOptions, room) ? nullptr
                                                            : "Shared ZUV URAV settings are missing or incompatible.";
}

// Only keep-alives are timed, and each of them once, as later snapshots can repeat a serial that
// was answered already. One sent at 5000 and answered at 5080 adds a sample of 80.
void measurePing(u32 serial, u64 arrival)
{
    constexpr u64 kLongest = 10'000;

    const TagSentCommand sent = findSent(serial);
    if (sent.number != kTagKeepAlive || serial == sTagClient.ping.answered)
        return;
    // Noted before the time is judged, so that a serial with an unusable time isn't measured again
    // by a later snapshot.
    sTagClient.ping.answered = serial;
    // The first test keeps the unsigned difference from wrapping round when the arrival is stamped
    // earlier than the sending.
    if (arrival < sent.milliseconds || arrival - sent.milliseconds >= kLongest)
        return;
    sTagClient.ping.add(static_cast<i32>(arrival - sent.milliseconds));
    sTagClient.transport->roomAnswered(sTagClient.ping.get());
}

// The order matters: kTtHostTooSlow is 100, far beyond the table, and would otherwise get the
// general text. An ended room comes next, and only for results 0 and 1, so that a more telling
// refusal keeps its own words.
const char *textOf(const TagNews &news)
{
    if (news.result == kTtHostTooSlow)
        return "The host's computer was too slow: the room was closed.";
    // A room that has ended refuses all that was on its way to it.
    if (news.result <= kTtWrongPhase && news.room.phase == kRoomEnded)
        return "The lobby is closed.";
    // The number comes from the other side, so it is checked against the table's size before it is
    // used as an index.
    const bool isKnown = news.result >= 0 && news.result < static_cast<i32>(std::size(kRefusals));
    return isKnown ? kRefusals[news.result] : "ZUV URAV request rejected.";
}

// An accepted command has the empty text of kRefusals[0], so it also wipes the error of an earlier
// one.
void showResult(const TagNews &news)
{
    Text_Copy(sTagClient.error, sizeof sTagClient.error, textOf(news));
    if (news.result == kTtDesynchronised)
        TagLog_OwnReport();
    if (news.result) {
        const TagSentCommand sent = findSent(news.serial);
        TagLog_Refusal(news, sent);
        if (sent.number == kTagSetTeams)
            sTagClient.teamsState = TagClient::kNoTeams;
        // Only ever set here: a later answer to another command must not hide that loading was
        // refused.
        sTagClient.isLoadRefused |= sent.number == kTagBeginLoad;
        if (sent.number == kTagLoaded && news.result == kTtMismatch) // others would wait for him for ever
            TagClient_Fail(textOf(news));
    }
    // The wait for a cancelled selection is over when the room is back in its lobby, or when
    // something was refused and the lobby may never come.
    if (news.result || news.room.phase == kRoomOpen)
        sTagClient.awaitsCancel = false;
}

// The host's room opens with all places, and gets its teams then.
void sendTeams()
{
    // Three states make this happen once: to send, sent, none. A room opens with epoch 1 and
    // Tt_SetTeams() raises it, so an epoch above 1 is the sign that the teams have been taken.
    // Until then Port_TagCanStart() says no.
    if (sTagClient.teamsState == TagClient::kTeamsToSend && TagClient_IsHost()) {
        sTagClient.teamsState = TagClient::kTeamsSent;
        Port_TagTeams(sTagClient.newTeams[0], sTagClient.newTeams[1]);
    } else if (sTagClient.teamsState == TagClient::kTeamsSent && sTagClient.room.epoch > 1) {
        sTagClient.teamsState = TagClient::kNoTeams;
    }
}

// Voices take other ways, but belong to the players of this room.
void tellVoice(const std::string &room)
{
    std::vector<VoiceMember> members;
    // Members keep their seat numbers, so these may have gaps where a place is empty or the
    // computer's.
    for (i32 i = 0; i < kTtSeats; i++) {
        const TtSeat &seat = sTagClient.room.seats[i];
        if (!seat.member || seat.isCpu)
            continue;
        VoiceMember member = {.peer = seat.member, .seat = i, .team = static_cast<i32>(seat.team), .name = {}};
        Text_Copy(member.name, sizeof member.name, seat.name);
        members.push_back(member);
    }
    PortVoice_P2PSession(kTagVoice, room.c_str(), members.data(), static_cast<i32>(members.size()));
}

// A quick match brings players together once: nobody comes for one who leaves it.
bool hasLostPlayer(const TtRoom &room)
{
    // Compares with the room as it was, so this has to run before takeSnapshot() stores the new
    // one. With four seats, going from four humans to three counts as a loss, while going from two
    // to three is just the room filling up.
    const TtRoom &before = sTagClient.room;
    const bool wasComplete = before.phase == kRoomSelect || Tt_Humans(&before) == room.seatCount;
    return sTagPlans.isQuickMatch && room.phase == kRoomOpen && wasComplete && Tt_Humans(&room) < room.seatCount;
}

// Everything that can turn the snapshot down is checked first, against the room known so far. Only
// then is that room replaced, and what follows works with the new one.
void takeSnapshot(const TagArrival &arrival)
{
    std::optional<TagNews> news = Ttw_Decode(arrival.record);
    if (!news)
        return TagClient_Fail("Incompatible ZUV URAV server.");
    if (const char *reason = applyOptions(&news->room))
        return TagClient_Fail(reason);
    // A client that has no room yet and hears of a wrong phase was trying to join one that has
    // left its lobby.
    if (sTagClient.room.phase == kRoomNone && news->result == kTtWrongPhase)
        return TagClient_Fail("This Zuv Urav room has already started. Ask the host to return to the lobby.");
    if (hasLostPlayer(news->room))
        return TagClient_Fail("A player has left. Search for another match.");
    // Read before the room is overwritten. Once an ended room has given its reason, later
    // snapshots of it must not replace that with a more general text.
    const bool saysWhyItEnded = sTagClient.room.phase == kRoomEnded && *sTagClient.error;
    sTagClient.room = news->room;
    sTagClient.member = news->recipient;
    std::ranges::copy(news->code, sTagClient.code);
    sTagClient.awaitsOptions = false;
    TagExchange_Follow();
    measurePing(news->serial, arrival.milliseconds);
    if (!saysWhyItEnded)
        showResult(*news);
    // A refusal still brings the room up to date, but none of the steps that follow from an
    // accepted command.
    if (news->result)
        return;
    if (const std::string room = sTagClient.transport->description(); !room.empty())
        tellVoice(room);
    if (news->room.phase != kRoomOpen)
        return;
    if (Port_GetTestEnv("KLX_TAG_ONLINE_TEST"))
        std::fprintf(stderr, "tag online code=%s humans=%d\n", sTagClient.code, Port_TagHumans());
    sendTeams();
}

void takeSettings(const TagTransportRecord &settings)
{
    // Both are needed: the offer's bit among the others, and the very speed that pacing is made
    // for.
    const bool isPaced =
        settings.offers & TagTransportRecord::kPacesInput && settings.speed == TagTransportRecord::kPacedSpeed;
    sTagClient.isPaced = isPaced;
    std::fprintf(stderr, "tag transport: paced-input=%d speed=%u relay-ping-ms=%d direct=%d\n", isPaced, settings.speed,
                 sTagClient.ping.get(), sTagClient.transport->isDirect());
}

void takeVoiceTicket(const TagTicketRecord &record)
{
    // The field is taken at its full length, without looking for an end, so a zero byte within it
    // fails the test for lowercase hexadecimal digits below.
    const std::string ticket(record.ticket, sizeof record.ticket);
    const i32 seat = Port_TagSeat();
    if (ticket.find_first_not_of("0123456789abcdef") != ticket.npos || seat < 0)
        return;
    // Stops askService() from asking again.
    sTagClient.hasVoiceTicket = true;
    PortVoice_Session(kTagVoice, sTagClient.address.c_str(), sTagClient.code, ticket.c_str(), seat,
                      Port_TagPlayerName(seat));
}

void takeChat(const TagChatRecord &record)
{
    constexpr std::size_t kLines = 6, kLongestLine = 191;

    const i32 seat = Tt_Seat(&sTagClient.room, record.member);
    if (seat < 0)
        return;
    // The search stops one short of the field's end, so a text without a terminating zero is still
    // cut within the record.
    std::string text(record.text, std::find(record.text, std::end(record.text) - 1, 0));
    std::ranges::replace_if(
        text, [](char letter) { return letter < ' ' || letter > '~'; }, '?');
    // The limit counts the name and the colon too. chatTotal goes on counting when old lines are
    // dropped, so a new line can be noticed even while the number of kept lines stays at six.
    sTagClient.chat.push_back((Port_TagPlayerName(seat) + (": " + text)).substr(0, kLongestLine));
    sTagClient.chatTotal++;
    if (sTagClient.chat.size() > kLines)
        sTagClient.chat.pop_front();
}

// A record without the magic number is handled as a snapshot, and so is one with a number not
// listed here. Ttw_Decode() then decides whether it can be read.
void take(const TagArrival &arrival)
{
    const TagCommandRecord &record = arrival.record;
    switch (record.magic == kTagMagic ? record.number : i32{kTagSnapshot}) {
    case kTagMismatch:
        return TagLog_Mismatch(std::bit_cast<TagMismatchRecord>(record));
    case kTagTransport:
        return takeSettings(std::bit_cast<TagTransportRecord>(record));
    case kTagInputs:
        return TagExchange_Receive(std::bit_cast<TagInputsRecord>(record));
    case kTagVoiceTicket:
        return takeVoiceTicket(std::bit_cast<TagTicketRecord>(record));
    case kTagChat:
        return takeChat(std::bit_cast<TagChatRecord>(record));
    case kTagDirectTicket: // for the transport
        return;
    case kTagSharedOptions:
        // Kept as it came: applyOptions() reads it when a snapshot arrives, so the options have to
        // come before the snapshot that needs them.
        sTagClient.sharedOptions = record;
        return;
    default:
        takeSnapshot(arrival);
    }
}

void receive()
{
    constexpr i32 kMost = 64; // so that many of them can't hold up the game

    // Taking a record can end in TagClient_Fail(), so the transport is looked at anew in each
    // round.
    for (i32 i = 0; i < kMost && sTagClient.transport; i++) {
        const std::optional<TagArrival> arrival = sTagClient.transport->receive();
        if (!arrival)
            return;
        // Only records from the room itself prove that it is alive. Others leave the clock of
        // silence running.
        if (arrival->isFromRoom)
            sTagClient.heard.restart();
        take(*arrival);
    }
}

// Services give tickets to those who sit in a room.
void askService()
{
    constexpr u64 kPause = 1500, kDirectPause = 1000;

    const i32 abilities = sTagClient.transport->abilities();
    const bool wantsTicket = sTagClient.transport->wantsTicket();
    if (!abilities || Port_TagSeat() < 0)
        return;
    // Told once, and before any ticket is asked for. The requests for tickets are repeated at
    // their pauses for as long as the tickets are wanted.
    if (!sTagClient.hasToldAbilities) {
        TagCommandRecord record = Ttw_Request(kTagAbilities, sTagClient.room.epoch);
        record.a = abilities;
        TagClient_Send(record);
        sTagClient.hasToldAbilities = true;
    }
    if (wantsTicket && sTagClient.directAsked.isDue(kDirectPause))
        TagClient_Send(Ttw_Request(kTagAskDirectTicket, sTagClient.room.epoch));
    if (!sTagClient.hasVoiceTicket && sTagClient.voiceAsked.isDue(kPause))
        TagClient_Send(Ttw_Request(kTagAskVoiceTicket, sTagClient.room.epoch));
}

// The answers to these are what measurePing() times, and they keep the clock of silence in poll()
// from running out in a quiet room.
void keepAlive()
{
    constexpr u64 kInBattle = 500, kElsewhere = 1000;

    if (!sTagClient.keptAlive.reached(sTagClient.room.phase == kRoomRunning ? kInBattle : kElsewhere))
        return;
    sTagClient.keptAlive.restart();
    TagClient_Send(Ttw_Request(kTagKeepAlive, sTagClient.room.epoch));
}

// The online service hears who fights in its rooms, and who has won.
void reportBattle()
{
    constexpr i32 kBegun = 3, kDecided = 4, kWinner = 15;

    const TtRoom &room = sTagClient.room;
    TagObserved &observed = sTagClient.observed;
    // Returns false while the transport has no description yet. The callers then leave their notes
    // unchanged, so the next poll tries again.
    const auto tell = [&room](i32 battle, i32 result) {
        const std::string description = sTagClient.transport->description();
        if (!description.empty())
            Port_OnlineTagObserve(&room, description.c_str(), battle, result);
        return !description.empty();
    };
    if (room.phase != kRoomRunning || !Port_TagBattleRenderActive())
        return;
    // Epoch and seed together mark one battle, so a rematch, which raises the epoch, is reported
    // as a new one. The beginning is told alone, and the outcome at a later poll at the earliest.
    if (observed.epoch != room.epoch || observed.seed != room.seed) {
        if (tell(kBegun, 0))
            observed = {room.epoch, room.seed, false};
        return;
    }
    i32 result;
    const i32 battle = Port_BattleOutcome(&result);
    // An outcome counts only with one of the four lowest bits set in the result. It is told until
    // that succeeds, and then no more for this battle.
    if (!observed.hasEnded && battle >= kDecided && result & kWinner)
        observed.hasEnded = tell(battle, result);
}

void poll()
{
    constexpr u64 kPause = 1'000, kSilence = 10'000;

    // After loading for 12 seconds, for example, the 10 seconds of silence would seem to be over
    // although nobody has looked for records in that time.
    if (sTagClient.polled.reached(kPause)) // the game has loaded something: nobody was asked for a sign
        sTagClient.heard.restart();
    sTagClient.polled.restart();
    reportBattle();
    receive();
    // receive() may have led to TagClient_Fail(), and all below needs the transport.
    if (!sTagClient.transport)
        return;
    if (const char *reason = sTagClient.transport->failure())
        return TagClient_Fail(reason);
    // While the way is still being opened the clock is held at zero, so the full 10 seconds count
    // from the opening.
    if (!sTagClient.transport->isOpen())
        return sTagClient.heard.restart();
    if (sTagClient.heard.reached(kSilence))
        return TagClient_Fail("ZUV URAV server stopped responding.");
    askService();
    keepAlive();
}

} // namespace

void Port_TagPoll()
{
    if (!sTagClient.transport)
        return;
    // Whatever makes poll() return early, the state is shown afterwards, a failure included.
    poll();
    TagClient_Show();
}

void Port_TagChatSend(const char *text)
{
    if (Port_TagSeat() < 0)
        return;
    auto record = Ttw_New<TagChatRecord>(kTagChat, sTagClient.room.epoch);
    Text_Copy(record.text, sizeof record.text, text);
    TagClient_Send(record);
}

i32 Port_TagChatCount()
{
    return static_cast<i32>(sTagClient.chat.size());
}

const char *Port_TagChatLine(i32 line)
{
    return line >= 0 && line < Port_TagChatCount() ? sTagClient.chat[static_cast<std::size_t>(line)].c_str() : "";
}

/*
 * Runs a room whose battle can be led by the host over links between the members, with the
 * coordinator ready to take over. Once every player is connected, introduce greets them all. The
 * host's start is then held back until all are ready and have confirmed the same snapshot, or
 * until patience runs out and the battle starts undirected. While it is direct, tick sends no
 * frames, but follow records those of the host, so that leave can carry on from there.
 */
#include "tests/peer/direct_room.h"

#include "online/digest.h"

#include <algorithm>
#include <cstdio>

using namespace std::chrono_literals;
using std::chrono::steady_clock;

namespace {

std::string ticketOf(u32 member)
{
    // 64 hexadecimal digits and the terminating zero. Member 2 becomes 63 zeros and a 2, which
    // memberWith turns back into 2.
    char ticket[65];
    std::snprintf(ticket, sizeof ticket, "%064x", member);
    return ticket;
}

u32 memberWith(const std::string &ticket)
{
    return static_cast<u32>(std::strtoul(ticket.c_str(), nullptr, 16));
}

std::string generationOf(u32 epoch)
{
    char generation[17];
    std::snprintf(generation, sizeof generation, "%016x", epoch);
    return generation;
}

} // namespace

// The way through here must take longer than a link, and on one machine it doesn't.
void DirectRoom::take(u32 member, const TagCommandRecord &record)
{
    constexpr std::chrono::milliseconds kWay(30), kPatience(20'000);

    if (record.number == kTagKeepAlive) {
        // All wait equally long, so the queue stays in order of time and tick need only look at
        // its front.
        keepAlives_.push_back({steady_clock::now() + kWay, {member, record}});
        return;
    }
    if (record.number == kTagAskDirectTicket)
        return giveTicket(member);
    // Only the host's start in an armed room is worth holding back, and only if this epoch's
    // members have been introduced. Everything else goes straight to the coordinator.
    const bool canWait = record.number == kTagStart && member == kernel_.room.host && kernel_.room.phase == kRoomArmed;
    if (!canWait || epoch_ != kernel_.room.epoch)
        return TagCoordinator::take(member, record);
    start_ = record;
    startsAt_ = steady_clock::now() + kPatience;
    // All may have been ready before the start came; then no further message would set this off.
    prepare();
}

void DirectRoom::leave(u32 member)
{
    // Asked before the base class handles the departure, which may change the room.
    const bool goesOnHere = isDirect_ && member == kernel_.room.host;
    linked_.erase(member);
    TagCoordinator::leave(member);
    if (!goesOnHere) {
        // The others need a new list of peers, but only if there has been an introduction at all.
        for (const auto &[other, way] : linked_)
            if (epoch_)
                greet(other);
        return;
    }
    // The host led the battle, so it returns to the coordinator: tick sends frames again from now
    // on.
    isDirect_ = false;
    tellLinked("cancel");
    for (const auto &[other, way] : linked_)
        tellTransport(other);
    // Some may have missed the host's last frames, so the kept ones go out to everybody.
    for (const TagCommandRecord &frame : frames_)
        sendAll(frame);
}

void DirectRoom::tick()
{
    while (!keepAlives_.empty() && keepAlives_.front().first <= steady_clock::now()) {
        const auto [member, record] = keepAlives_.front().second;
        keepAlives_.pop_front();
        TagCoordinator::take(member, record);
    }
    // Goes on until findSilent returns 0, as several may have fallen silent at once.
    while (const u32 silent = findSilent())
        leave(silent);
    if (kernel_.room.phase != kRoomRunning)
        isDirect_ = false;
    // Comes after the departures, so that nobody waits for the link of a player who has just been
    // dropped.
    introduce();
    // Not all have confirmed in time, so the battle starts without links.
    if (start_ && steady_clock::now() >= startsAt_)
        start(false);
    if (!isDirect_)
        sendFrames();
}

void DirectRoom::tellTransport(u32 member)
{
    auto record = Ttw_New<TagTransportRecord>(kTagTransport, kernel_.room.epoch);
    record.offers = TagTransportRecord::kPacesInput;
    record.speed = TagTransportRecord::kPacedSpeed;
    record.abilities = TagTransportRecord::kKnowsDirectLinks;
    record.isDirect = isDirect_;
    record.directEpoch = kernel_.room.epoch;
    send(member, std::bit_cast<TagCommandRecord>(record));
}

void DirectRoom::giveTicket(u32 member)
{
    auto record = Ttw_New<TagTicketRecord>(kTagDirectTicket, kernel_.room.epoch);
    // Copies no terminating zero, and no more than the field holds.
    ticketOf(member).copy(record.ticket, sizeof record.ticket);
    send(member, std::bit_cast<TagCommandRecord>(record));
}

void DirectRoom::connect(const std::string &ticket, Tell tell)
{
    const u32 member = memberWith(ticket);
    // A second connection with the same ticket replaces the first.
    linked_[member] = std::move(tell);
    if (epoch_)
        greet(member);
}

void DirectRoom::disconnect(const std::string &ticket)
{
    linked_.erase(memberWith(ticket));
}

bool DirectRoom::haveAll(const std::set<u32> &members) const
{
    // Seats without a player don't count, and members beyond those seated do no harm.
    for (i32 seat = 0; seat < kTtSeats; seat++)
        if (Kernel_HasPlayer(&kernel_, seat) && !members.contains(kernel_.room.seats[seat].member))
            return false;
    return true;
}

// Each epoch has links of its own.
void DirectRoom::introduce()
{
    const TtRoom &room = kernel_.room;
    std::set<u32> linked;
    for (const auto &[member, way] : linked_)
        linked.insert(member);
    // Happens once per epoch, between selection and arming, with at least two humans and all
    // players connected. Otherwise the next tick tries again.
    if (epoch_ == room.epoch || room.phase < kRoomSelect || room.phase > kRoomArmed || Tt_Humans(&room) < 2 ||
        !haveAll(linked))
        return;
    // What was said for the previous battle must not count for this one, so all of its state goes.
    epoch_ = room.epoch;
    ready_.clear();
    prepared_.clear();
    frames_.clear();
    start_.reset();
    for (const u32 member : linked)
        greet(member);
}

void DirectRoom::greet(u32 member)
{
    json peers = json::array();
    for (i32 seat = 0; seat < kTtSeats; seat++)
        if (const u32 other = kernel_.room.seats[seat].member; Kernel_HasPlayer(&kernel_, seat) && other != member)
            peers.push_back({{"id", other}});
    // Somebody who connects in mid-battle learns from active and nextFrame where it stands.
    tell(member, "hello",
         {{"self", member},
          {"host", kernel_.room.host},
          {"peers", peers},
          {"active", isDirect_},
          {"nextFrame", kernel_.frames.next}});
}

void DirectRoom::tell(u32 member, const char *type, json content)
{
    // Every message carries the epoch, by which hear sorts out late ones. A member without a link
    // is passed over silently.
    content["type"] = type;
    content["version"] = 1;
    content["epoch"] = epoch_;
    content["generation"] = generationOf(epoch_);
    if (const auto way = linked_.find(member); way != linked_.end())
        way->second(content.dump(), false);
}

void DirectRoom::tellLinked(const char *type, const json &content)
{
    for (const auto &[member, way] : linked_)
        tell(member, type, content);
}

void DirectRoom::hear(const std::string &ticket, const WebClient::Message &message)
{
    const u32 member = memberWith(ticket);
    // Binary messages are frames of the battle, text is for arranging the links.
    if (message.isBinary)
        return passOn(member, message.bytes);
    const json told = json::parse(message.bytes);
    if (told["epoch"] == epoch_)
        hearText(member, told);
}

void DirectRoom::hearText(u32 member, const json &message)
{
    const std::string type = message["type"];
    if (type == "signal") {
        tell(message["to"], "signal", {{"from", member}, {"signal", message["signal"]}});
    } else if (type == "ready") {
        ready_.insert(member);
        prepare();
    } else if (type == "prepared" && message["digest"] == digest_) {
        // A confirmation of any other snapshot has a different digest and is ignored.
        prepared_.insert(member);
        if (start_ && haveAll(prepared_))
            start(true);
    } else if (type == "resume") {
        // Takes the later of the two: with 120 next here and 100 offered, he resumes at 120.
        tell(member, "resume-ack", {{"nextFrame", std::max(kernel_.frames.next, message["firstFrame"].get<u32>())}});
    }
}

void DirectRoom::prepare()
{
    // Sent only while nobody has confirmed; after that, a new snapshot would make the given
    // confirmations worthless.
    if (!start_ || !haveAll(ready_) || !prepared_.empty())
        return;
    const TagCommandRecord snapshot = Ttw_Snapshot(kernel_.room, kernel_.room.host, kTtAccepted, "");
    digest_ = UpdSha256_Hex(Ttw_Bytes(snapshot));
    tellLinked("prepare", {{"snapshot", Upd_HexText(&snapshot, sizeof snapshot)}, {"digest", digest_}});
}

void DirectRoom::start(bool isDirect)
{
    // Emptying start_ keeps tick from starting the battle a second time.
    const TagCommandRecord record = *std::exchange(start_, std::nullopt);
    isDirect_ = isDirect;
    if (isDirect)
        tellLinked("commit", {{"digest", digest_}});
    for (const auto &[member, way] : linked_)
        tellTransport(member);
    // Calls the base class by name, since the take of this class would hold the start back again.
    TagCoordinator::take(kernel_.room.host, record);
}

void DirectRoom::passOn(u32 member, const std::string &frame)
{
    constexpr std::size_t kHeader = 16;

    // The header is skipped only for reading; the others get the frame whole.
    const std::optional<TagCommandRecord> record = Ttw_Receive(std::string_view(frame).substr(kHeader));
    const u32 host = kernel_.room.host;
    for (const auto &[other, way] : linked_)
        if (other != member && (member == host || other == host))
            way(frame, true);
    if (isDirect_ && member == host && record && record->number == kTagInputs)
        follow(std::bit_cast<TagInputsRecord>(*record));
}

// Whoever goes on with the battle has to know how far it is.
void DirectRoom::follow(const TagInputsRecord &frame)
{
    constexpr std::size_t kKept = 64;

    TtInputRing *ring = &kernel_.frames;
    // Only the very next frame fits. A repeated one or one after a gap is dropped, so the ring
    // never skips.
    if (frame.epoch != ring->epoch || frame.frame != ring->next)
        return;
    for (i32 seat = 0; seat < ring->seatCount; seat++)
        Tt_InputPut(ring, frame.epoch, seat, frame.frame, frame.inputs[seat]);
    // With all seats filled, the frame is taken at once, as if it had been completed here.
    Kernel_TakeFrame(&kernel_);
    frames_.push_back(std::bit_cast<TagCommandRecord>(frame));
    // Beyond 64 the oldest goes, which limits what leave can send again.
    if (frames_.size() > kKept)
        frames_.pop_front();
}

void DirectRoom::giveUpLinks()
{
    // isDirect_ stays as it is: the host still leads, and the frames come through passOn.
    tellLinked("relay");
}

/*
 * Adds direct links to a room of the service. Wanted records from the service pass through look(),
 * which keeps room_, isDirect_ and the newest ticket up to date; a ticket leads to a Session with
 * its own thread. While isDirect_ holds, inputs go to that session and frames come from it.
 * isDirect_ is set only when session_ exists, and link() replaces the session only while it is
 * false, so send(), receive() and ping() can use session_ without asking.
 */
#include "peer/tag/direct/transport.h"

#include "online/digest.h"

#include <array>

TagDirect::TagDirect(std::string service) : TagWeb(service), service_(std::move(service)) {}

i32 TagDirect::abilities() const
{
    constexpr i32 kDirectLinks = 4;
    return TagWeb::abilities() | kDirectLinks;
}

void TagDirect::roomAnswered(i32 ping)
{
    roomPing_ = ping;
    if (session_)
        session_->mail.roomPing = ping;
}

void TagDirect::send(const TagCommandRecord &record)
{
    if (!isDirect_ || record.number != kTagInput)
        TagWeb::send(record);
    else if (!session_->mail.send(record))
        fail("The ZUV URAV coordinator connection was lost.");
}

bool TagDirect::takesFrames() const
{
    // isDirect_ isn't asked, so frames already in the mail are still read after the service has
    // taken over.
    return session_ && room_ && room_->room.phase == kRoomRunning;
}

void TagDirect::wait()
{
    if (!takesFrames() || !session_->mail.hasNews())
        TagWeb::wait();
}

// When the service goes on with a battle itself, the host's last frames still come first.
std::optional<TagArrival> TagDirect::receive()
{
    if (isDirect_ && session_->mail.hasFailed) {
        fail("This client fell too far behind the ZUV URAV coordinator.");
        return std::nullopt;
    }
    if (std::optional<TagArrival> frame = takesFrames() ? session_->mail.read() : std::nullopt)
        return frame;
    // An unwanted frame doesn't end the loop, or the records behind it would wait for another
    // call.
    while (const std::optional<TagArrival> arrival = TagWeb::receive()) {
        if (!wants(arrival->record))
            continue;
        look(arrival->record);
        return arrival;
    }
    return std::nullopt;
}

bool TagDirect::wants(const TagCommandRecord &record) const
{
    // Of the service's frames only those that the links haven't brought get through, and none
    // while the links carry the battle.
    return record.number != kTagInputs || !(isDirect_ || (session_ && session_->mail.knows(record)));
}

void TagDirect::look(const TagCommandRecord &record)
{
    switch (record.number) {
    case kTagSnapshot:
        takeSnapshot(record);
        break;
    case kTagTransport:
        takeSettings(std::bit_cast<TagTransportRecord>(record));
        break;
    case kTagDirectTicket:
        takeTicket(std::bit_cast<TagTicketRecord>(record));
    }
    // A battle that runs over the links would end with them.
    if (newest_ && !isDirect_ && !takesFrames())
        link(*std::exchange(newest_, std::nullopt));
}

void TagDirect::takeSnapshot(const TagCommandRecord &record)
{
    room_ = Ttw_Decode(record);
    if (!room_ || (room_->room.phase != kRoomArmed && room_->room.phase != kRoomRunning))
        isDirect_ = false;
    if (session_)
        session_->mail.follow(record);
}

void TagDirect::takeSettings(const TagTransportRecord &settings)
{
    offersLinks_ = settings.abilities & TagTransportRecord::kKnowsDirectLinks;
    // Settings for another epoch count as off, or the links would be used for the wrong battle.
    isDirect_ =
        offersLinks_ && session_ && room_ && settings.isDirect == 1 && settings.directEpoch == room_->room.epoch;
}

static bool isSeated(const std::optional<TagNews> &room)
{
    return room && Tt_Seat(&room->room, room->recipient) >= 0;
}

void TagDirect::takeTicket(const TagTicketRecord &record)
{
    std::array<u8, 32> key;
    const std::string ticket(record.ticket, sizeof record.ticket);
    // The settings and a snapshot have to come first: without an offer of links or a seat the
    // ticket is dropped.
    if (!offersLinks_ || !isSeated(room_) || !Upd_HexBytes(ticket, key))
        return;
    newest_ = {.service = service_, .code = room_->code, .ticket = ticket, .member = room_->recipient};
}

void TagDirect::link(const direct::Entry &entry)
{
    if (session_ && session_->isFor(entry))
        return;
    session_ = nullptr; // first, since the service takes both for one member
    session_ = std::make_unique<direct::Session>(entry, [this] { wake(); });
    session_->mail.roomPing = roomPing_;
}

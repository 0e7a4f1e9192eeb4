/*
 * Runs tag-team rooms and carries records of one fixed size between them and their members. The
 * thread of a connection calls enter once, take for each record and leave at the end; take finds
 * the member's room by his code or makes it. Answers go back through the function that the member
 * brought, while the lock is held. A clock thread ticks all rooms in turn, so lock_ has to guard
 * the rooms, the members' numbers and the reports against every thread. Voice and direct links
 * come in through the same web server and are told apart by their paths or by VoiceRelay.
 */
#include "tests/peer/room_service.h"

#include <algorithm>

// Everybody reads what is sent to him soon enough: a line takes what comes in minutes before it has to wait.
class RoomService::Room : public DirectRoom {
public:
    Room(std::string code, Reports *reports, const std::atomic<bool> &followsInputs)
        : DirectRoom(std::move(code)), reports_(reports), followsInputs_(followsInputs)
    {
    }

    // Runs before each record, so it must be harmless to repeat. The function refers to objects on
    // the stack of the connection's thread, so leave has to erase it before that thread returns.
    void enter(const Member &member) { ways_[member.id] = member.send; }
    void take(u32 member, const TagCommandRecord &record);
    void leave(u32 member)
    {
        // The way goes first: what DirectRoom may still send to him while he leaves finds no way
        // and is dropped.
        ways_.erase(member);
        DirectRoom::leave(member);
    }
    bool isEmpty() const { return ways_.empty(); }
    const TtRoom &room() const { return kernel_.room; }

private:
    void send(u32 member, const TagCommandRecord &record) override
    {
        if (const auto way = ways_.find(member); way != ways_.end())
            way->second(record);
    }
    void sendFrames() override;
    bool areInputsThere() const;

    Reports *const reports_;
    const std::atomic<bool> &followsInputs_;
    std::map<u32, u32> newestInputs_; // the frame of each member's
    std::map<u32, Send> ways_;
    std::map<u32, i32> abilities_; // that members have told
    // The serial of the comparison counted last. take looks after each record that it passes on,
    // and without this one comparison would be counted again and again.
    u32 comparisons_ = 0;
};

void RoomService::Room::sendFrames()
{
    if (!followsInputs_)
        return DirectRoom::sendFrames();
    if (kernel_.room.phase != kRoomRunning || !areInputsThere())
        return;
    Kernel_DeadlineFrame(&kernel_); // the first frames get no input
    sendAll(*Kernel_TakeFrame(&kernel_));
}

// They come in their order.
bool RoomService::Room::areInputsThere() const
{
    // With frame 10 to come, a newest input for frame 9 holds it back and one for frame 10 or 11
    // lets it go. A player who has sent none yet holds it back too; seats without a player don't
    // count.
    for (i32 seat = 0; seat < kTtSeats; seat++) {
        const auto newest = newestInputs_.find(kernel_.room.seats[seat].member);
        if (Kernel_HasPlayer(&kernel_, seat) && (newest == newestInputs_.end() || newest->second < nextFrame()))
            return false;
    }
    return true;
}

void RoomService::Room::take(u32 member, const TagCommandRecord &record)
{
    constexpr i32 kDirectLinks = 4;

    if (record.number == kTagInput)
        newestInputs_[member] = std::bit_cast<TagInputCommand>(record).frame;
    switch (record.number) {
    case kTagAbilities:
        abilities_[member] = record.a;
        return;
    case kTagAskDirectTicket:
        // A member who has told no abilities gets 0 from the map here, so he is refused like one
        // without the bit. Neither he nor a question with serial 0 gets an answer.
        if (!record.serial || !(abilities_[member] & kDirectLinks))
            return;
        break;
    // RoomService::take has already answered it, before it called this.
    case kTagAskVoiceTicket: // not the room's own
        return;
    }
    DirectRoom::take(member, record);
    if (record.number == kTagOpen || record.number == kTagJoin)
        tellTransport(member);
    if (kernel_.comparison.serial == comparisons_)
        return;
    comparisons_ = kernel_.comparison.serial;
    const bool isEqual = kernel_.comparison.kind == kSyncEqual;
    ++(isEqual ? reports_->equal : reports_->different);
    if (!isEqual)
        sendAll(Kernel_Mismatch(&kernel_));
}

RoomService::RoomService(u16 webPort, u16 linePort)
    : web_([this](WebClient &client) { VoiceRelay::isFor(client) ? voices_.serve(client) : serveWeb(client); }, nullptr,
           webPort),
      lines_([this](Line &line) { serveLine(line); }, nullptr, linePort)
{
    // Starts last, when all members are built, because run uses the lock and the rooms at once.
    clock_ = std::thread(&RoomService::run, this);
}

RoomService::~RoomService()
{
    // run sees this after its present round. The join must follow, since a std::thread that is
    // still joinable ends the program when it is destroyed, and the clock must not tick rooms that
    // are gone.
    isEnding_ = true;
    clock_.join();
}

std::vector<TtRoom> RoomService::rooms()
{
    const std::lock_guard guard(lock_);
    std::vector<TtRoom> found;
    for (const auto &[code, room] : rooms_)
        found.push_back(room->room());
    return found;
}

std::string RoomService::firstCode()
{
    const std::lock_guard guard(lock_);
    return rooms_.empty() ? "" : rooms_.begin()->first;
}

u32 RoomService::frame()
{
    const std::lock_guard guard(lock_);
    return rooms_.empty() ? 0 : rooms_.begin()->second->nextFrame();
}

bool RoomService::isDirect()
{
    const std::lock_guard guard(lock_);
    return std::ranges::any_of(rooms_, [](const auto &room) { return room.second->isDirect(); });
}

void RoomService::giveUpLinks()
{
    const std::lock_guard guard(lock_);
    for (const auto &[code, room] : rooms_)
        room->giveUpLinks();
}

RoomService::Reports RoomService::reports()
{
    const std::lock_guard guard(lock_);
    return reports_;
}

void RoomService::run()
{
    while (!isEnding_) {
        {
            // Held for one round only and free during the sleep, so that connections get their
            // turn.
            const std::lock_guard guard(lock_);
            for (const auto &[code, room] : rooms_)
                room->tick();
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void RoomService::serveWeb(WebClient &client)
{
    constexpr std::string_view kRooms = "/v2/room/", kLinks = "/v4/taglink/";

    const std::string &path = client.request().path;
    if (path.starts_with(kLinks))
        return serveLinks(client, path.substr(kLinks.size()));
    // The order matters: the socket is accepted only for a room's path. "/v2/room/" alone gives an
    // empty code, which take fills in with the first record.
    if (!path.starts_with(kRooms) || !client.acceptSocket())
        return client.answer(404, "");
    Member member = enter(path.substr(kRooms.size()),
                          [&](const TagCommandRecord &record) { client.send(Ttw_Bytes(record), true); });
    while (const std::optional<WebClient::Message> message = client.receive()) {
        const std::optional<TagCommandRecord> record = Ttw_Receive(message->bytes);
        if (!message->isBinary || !record)
            break;
        take(&member, *record);
    }
    leave(member);
}

void RoomService::serveLinks(WebClient &client, const std::string &code)
{
    constexpr std::string_view kBearer = "Bearer ";

    const std::string ticket = client.request().headers.at("authorization").substr(kBearer.size());
    // Looks for the room anew each time and waits for messages without the lock. A room can be
    // erased between two messages, so a kept reference could dangle; then the work is left out.
    const auto inRoom = [&](const std::function<void(Room &)> &work) {
        const std::lock_guard guard(lock_);
        if (const auto room = rooms_.find(code); room != rooms_.end())
            work(*room->second);
    };
    if (!client.acceptSocket())
        return;
    inRoom([&](Room &room) {
        room.connect(ticket, [&](std::string_view bytes, bool isBinary) { client.send(bytes, isBinary); });
    });
    while (const std::optional<WebClient::Message> message = client.receive())
        inRoom([&](Room &room) { room.hear(ticket, *message); });
    inRoom([&](Room &room) { room.disconnect(ticket); });
}

void RoomService::serveLine(Line &line)
{
    constexpr std::size_t kLength = sizeof(TagCommandRecord);

    Member member = enter("", [&](const TagCommandRecord &record) { line.write(Ttw_Bytes(record)); });
    std::string waiting;
    for (std::string news; !(news = line.read()).empty();) {
        waiting += news;
        // A line has no borders between records. If one and a half lengths have come, the first
        // record is taken and the half waits for more; the loop relies on Ttw_Receive giving
        // nothing for a short piece.
        while (const std::optional<TagCommandRecord> record = Ttw_Receive(waiting.substr(0, kLength))) {
            waiting.erase(0, kLength);
            take(&member, *record);
        }
    }
    leave(member);
}

RoomService::Member RoomService::enter(std::string code, Send send)
{
    const std::lock_guard guard(lock_);
    return {.id = ++lastMember_, .code = std::move(code), .send = std::move(send)};
}

// The first is 222223: no code has the digits 0 and 1.
static std::string newCode(u32 number)
{
    std::string code;
    // Six groups of three bits, the highest first, each a digit from 2 to 9. Number 10 is 12 in
    // octal and gives 222234. Only 18 bits count, so numbers 262144 apart share a code.
    for (i32 shift = 15; shift >= 0; shift -= 3)
        code += static_cast<char>('2' + (number >> shift & 7));
    return code;
}

// Whoever comes without a code names it when he joins; for a new room he gets one.
void RoomService::take(Member *member, const TagCommandRecord &record)
{
    const std::lock_guard guard(lock_);
    if (member->code.empty() && record.number == kTagJoin)
        member->code = std::string_view(std::bit_cast<TagJoinRecord>(record).code, 6);
    if (member->code.empty())
        member->code = newCode(member->id);
    std::unique_ptr<Room> &room = rooms_[member->code];
    if (!room)
        room = std::make_unique<Room>(member->code, &reports_, followsInputs);
    // Must come before the room takes the record, or its answer would find no way to a new member.
    room->enter(*member);
    if (record.number == kTagAskVoiceTicket) {
        auto ticket = Ttw_New<TagTicketRecord>(kTagVoiceTicket, room->room().epoch);
        voices_.keyOf("tag/" + member->code).copy(ticket.ticket, sizeof ticket.ticket);
        member->send(std::bit_cast<TagCommandRecord>(ticket));
    }
    if (record.number != kTagOpen)
        return room->take(member->id, record);
    auto opens = std::bit_cast<TagOpenRecord>(record);
    // Adds bits and clears none: a host's 1 and the service's 8 make 9.
    opens.battleRules |= battleRules;
    room->take(member->id, std::bit_cast<TagCommandRecord>(opens));
}

void RoomService::leave(const Member &member)
{
    const std::lock_guard guard(lock_);
    // Whoever never sent a record may have an empty code, and no room is kept under that.
    const auto room = rooms_.find(member.code);
    if (room == rooms_.end())
        return;
    room->second->leave(member.id);
    if (room->second->isEmpty())
        rooms_.erase(room);
}

// What the service of the room says, and what it is told: texts in JSON, and frames as links carry them.
#include "core/environment.h"
#include "online/digest.h"
#include "peer/ice_servers.h"
#include "peer/tag/direct/session.h"

#include <array>
#include <cstdio>
#include <set>

namespace direct {

using online::number, online::text;

namespace {

constexpr u32 kVersion = 1;
constexpr u32 kMagic = 0x314B4C54; // "TLK1"

// Two words, as frames have them. Nothing when it isn't 16 digits.
std::optional<std::array<u32, 2>> readGeneration(const std::string &digits)
{
    std::array<u8, 8> bytes;
    if (digits.size() != 2 * bytes.size() || !Upd_HexBytes(digits, bytes))
        return std::nullopt;
    const auto word = [&](std::size_t at) {
        return u32{bytes[at]} << 24 | u32{bytes[at + 1]} << 16 | u32{bytes[at + 2]} << 8 | bytes[at + 3];
    };
    // The digits are one number with its highest byte first, but the lower word comes first here:
    // "0000000100000002" gives 2, then 1.
    return std::array{word(4), word(0)};
}

std::optional<TagCommandRecord> readSnapshot(const std::string &digits)
{
    std::array<u8, sizeof(TagCommandRecord)> bytes;
    // Two digits for a byte, and exactly one record: a text of any other length is refused before
    // the bytes are taken as a record.
    if (digits.size() != 2 * bytes.size() || !Upd_HexBytes(digits, bytes))
        return std::nullopt;
    return std::bit_cast<TagCommandRecord>(bytes);
}

std::string withoutSlashes(std::string address)
{
    // Removes all slashes at the end: "a//" becomes "a". A text of nothing else becomes empty,
    // since npos + 1 is 0.
    address.erase(address.find_last_not_of('/') + 1);
    return address;
}

} // namespace

void Session::connect()
{
    constexpr u64 kPause = 1500, kBetweenSigns = 2000;

    // A failed line goes first, so that the next step can open another in the same call. The
    // battle stops its stream until a new hello names the frame to go on from.
    if (service_ && service_->state() == WebSocket::kFailed) {
        service_ = nullptr;
        if (battle_)
            battle_->stopStream();
    }
    // The line calls back with a bare pointer to this session, so it mustn't outlive it.
    if (!service_ && connects_.isDue(kPause))
        service_ = std::make_unique<VoiceWs>(
            withoutSlashes(entry_.service) + "/v4/taglink/" + entry_.code, entry_.ticket, 0, "KLX Zuv Urav", true,
            [](void *session) { static_cast<Session *>(session)->mail.links.ring(); }, this);
    if (service_ && service_->state() == WebSocket::kOpen && signs_.isDue(kBetweenSigns))
        tell("ping");
}

void Session::readService()
{
    // A bound for one call, so that a busy line can't keep the session from its other work.
    constexpr i32 kMost = 2048;

    for (i32 i = 0; i < kMost && service_; i++) {
        const std::optional<WebSocketMessage> message = service_->receive();
        if (!message)
            return;
        // Texts control the session, while binary messages carry records. A frame that can't be
        // read with the present mark is skipped.
        if (!message->isBinary)
            take(online::parse(message->bytes));
        else if (const std::optional<TagLinkFrame> frame = TagLink_Read(message->bytes, mark_))
            takeRecord(frame->sender, frame->record, message->milliseconds, false);
    }
}

void Session::tell(const char *type, json content)
{
    if (!service_)
        return;
    // These four are set last and replace fields of the same name in the content. Epoch and
    // generation tell which battle is meant, as take() asks of what comes in.
    content["type"] = type;
    content["version"] = kVersion;
    content["epoch"] = epoch_;
    content["generation"] = generation_;
    service_->send(online::compact(content), false);
}

void Session::tellSignal(const TagLinkNews &news)
{
    const TagLinkSignal &signal = news.signal;
    json content = {{"type", signal.kind}};
    if (signal.kind == "candidate") {
        content["candidate"] = signal.text;
        content["mid"] = signal.media;
    } else {
        content["sdp"] = signal.text;
    }
    tell("signal", {{"to", news.member}, {"signal", content}});
}

void Session::sendOverService(const TagCommandRecord &record)
{
    // While the line isn't open, the record is dropped and not kept for later.
    if (service_ && service_->state() == WebSocket::kOpen)
        service_->send(TagLink_Bytes({.mark = mark_, .sender = entry_.member, .record = record}), true);
}

void Session::take(const json &message)
{
    if (!message.is_object() || number(message, "version") != kVersion)
        return;
    const std::string type = text(message, "type");
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "tag direct control: self=%u type=%s epoch=%u\n", entry_.member, type.c_str(),
                     number(message, "epoch"));
    // Comes before the test of the generation, because a hello is what brings a new one. Until the
    // first hello, that test turns away everything else.
    if (type == "hello")
        return greet(message);
    if (generation_.empty() || text(message, "generation") != generation_ || number(message, "epoch") != epoch_)
        return;
    // The order counts: a battle may be prepared again until it is committed, a commit needs a
    // prepared one, and frames are resumed or links given up only after that. A cancel is heard at
    // any stage.
    if (type == "signal")
        takeSignal(message);
    else if (type == "prepare" && !isCommitted_)
        prepare(message);
    else if (type == "commit" && battle_ && !isCommitted_)
        commit(message);
    else if (type == "resume-ack" && isCommitted_ && isHost())
        resume(message);
    else if (type == "relay" && isCommitted_)
        giveUpLinks();
    else if (type == "cancel")
        reset();
}

void Session::greet(const json &hello)
{
    const u32 host = number(hello, "host"), epoch = number(hello, "epoch");
    const std::string generation = text(hello, "generation");
    const std::optional<std::array<u32, 2>> words = readGeneration(generation);
    // A hello for another member, or without a host, an epoch or a readable generation, changes
    // nothing.
    if (number(hello, "self") != entry_.member || !host || !epoch || !words)
        return;
    // The service may say the same hello again, for instance on a new line. Battle and links then
    // live on; a change of generation, host or epoch starts afresh.
    if (generation != generation_ || host != host_ || epoch != epoch_) {
        reset();
        host_ = host;
        epoch_ = epoch;
        generation_ = generation;
        mark_ = {.magic = kMagic, .generation = *words};
        // The links must have the new mark before meet() opens any.
        links_.setMark(mark_, entry_.member);
        pings_ = readies_ = {};
    }
    if (hello.contains("iceServers") && hello["iceServers"].is_array())
        servers_ = Ice_Servers({Service::kStunOther}, hello["iceServers"]);
    if (hello.contains("peers") && hello["peers"].is_array())
        meet(hello);
}

// A member only keeps his link to the host.
void Session::meet(const json &hello)
{
    constexpr std::size_t kMost = 9;

    // Ten seats leave nine others. A longer list is ignored as a whole, and the present peers
    // stay.
    if (hello["peers"].size() > kMost)
        return;
    std::set<u32> listed;
    for (const json &peer : hello["peers"])
        if (const u32 id = number(peer, "id"); id && id != entry_.member && (isHost() || id == host_))
            listed.insert(id);
    // After a new line to the service, the host's stream goes on from the frame that the service
    // names. A committed session has a battle, so the pointer needs no test.
    if (isCommitted_ && isHost() && online::jsonFlag(hello, "active"))
        battle_->stream(number(hello, "nextFrame"));
    std::erase_if(peers_, [&](const auto &peer) {
        const bool hasGone = !listed.contains(peer.first);
        if (hasGone)
            links_.close(peer.first);
        // Before the commit there may be no battle to leave, and a guest's doesn't run the room.
        if (hasGone && isCommitted_ && isHost())
            battle_->leave(peer.first);
        return hasGone;
    });
    // Peers already known are passed over, so a repeated hello doesn't disturb their links.
    for (const u32 id : listed)
        if (!peers_.contains(id))
            open(id);
}

void Session::takeSignal(const json &message)
{
    constexpr std::size_t kLongestMedia = 32;

    const json signal = message.value("signal", json());
    const std::string kind = text(signal, "type"), media = text(signal, "mid");
    // The counterpart of tellSignal: a candidate has its text under its own name, any other kind
    // under "sdp". A signal whose media name is too long is dropped.
    if (media.size() <= kLongestMedia)
        links_.signal(number(message, "from"), {kind, text(signal, kind == "candidate" ? "candidate" : "sdp"), media});
}

void Session::prepare(const json &message)
{
    const std::optional<TagCommandRecord> snapshot = readSnapshot(text(message, "snapshot"));
    const std::string digest = text(message, "digest");
    // The digest must fit the record's bytes, and the record must belong to the epoch and host of
    // the last hello. Otherwise no answer goes out, and an earlier battle stays.
    if (!snapshot || UpdSha256_Hex(Ttw_Bytes(*snapshot)) != digest || snapshot->epoch != epoch_ ||
        std::bit_cast<TagSnapshotRecord>(*snapshot).host != host_)
        return;
    // Both ways out use this session, so the battle mustn't outlive it.
    auto battle = std::make_unique<HostedBattle>([this](const TagCommandRecord &frame) { sendFrame(frame); },
                                                 [this](const TagCommandRecord &frame) { sendOverService(frame); });
    if (!battle->prepare(*snapshot))
        return;
    // Replaced only once the new battle is ready, together with its digest: the two must belong
    // together for the commit.
    battle_ = std::move(battle);
    digest_ = digest;
    tell("prepared", {{"digest", digest}});
}

void Session::commit(const json &message)
{
    // The digest ties the commit to the battle prepared last. The host's battle must start, too,
    // or the session stays uncommitted; a guest's isn't started.
    if (text(message, "digest") != digest_ || (isHost() && !battle_->start()))
        return;
    isCommitted_ = true;
    if (isHost()) {
        battle_->stream(0);
        mail.ping = 0;
    }
    std::fprintf(stderr, "tag direct: committed epoch=%u host=%u self=%u\n", epoch_, host_, entry_.member);
}

void Session::resume(const json &message)
{
    // A missing number becomes the largest one and is turned away below, instead of passing for
    // frame 0. If the battle's next frame is 500, 480 sends again from there, and 501 is ignored.
    const u32 next = message.contains("nextFrame") ? number(message, "nextFrame") : ~0u;
    if (next <= battle_->nextFrame())
        battle_->stream(next);
}

// Nobody links the members again, since they stay known.
void Session::giveUpLinks()
{
    // Ends the links alone: the battle, its host and the commit stay as they are.
    links_.closeAll();
    std::fprintf(stderr, "tag direct: same host retained, TLS backup active epoch=%u\n", epoch_);
}

} // namespace direct

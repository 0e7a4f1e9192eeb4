/*
 * Runs a link's whole life: PeerLink hands work to a Link on one shared GLib thread, where libnice
 * looks for a way, SecureLine encrypts over it and, without a voice, LinkChannels carries
 * messages. Incoming datagrams reach received(), which sorts them by their first byte; outgoing
 * ones end in send(). The order is open(), meet() with the other end's description, the DTLS
 * greeting, secured(), and close() last. Events leave through report() under a lock of its own, as
 * SCTP's threads report, too. Channel calls and outgoing voice stay on the caller's thread.
 */
#include "platform/links/peer_link.h"

#include "platform/clock.h"
#include "platform/links/channels.h"
#include "platform/links/description.h"
#include "platform/links/secure_line.h"
#include "platform/name_look_up.h"
#include "platform/thread.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <future>
#include <nice/agent.h>
#include <utility>

namespace {

// Both the component's id and the number of components asked of nice_agent_add_stream(): RTP and
// RTCP share one.
constexpr guint kComponent = 1;
constexpr u32 kPause = 20;                          // milliseconds between looks at what isn't there yet
constexpr u64 kLookUpLimit = 2'000'000'000;         // for the servers' names
constexpr u64 kConnectLimit = 30'000'000'000;       // from both descriptions to a secure line
constexpr std::size_t kMostCandidates = 32;         // that come before the description
constexpr char kOnlyAddress[] = "KLX_LINK_ADDRESS"; // the only one of this machine's addresses to use

// Everything that concerns ICE happens on one thread for all links.
GMainContext *linksContext()
{
    static GMainContext *const sContext = [] {
        GMainContext *const made = g_main_context_new();
        Thread_Start("klw-links", [made] {
            // GIO sends its asynchronous answers to the calling thread's default context, so this
            // one has to be it.
            g_main_context_push_thread_default(made);
            g_main_loop_run(g_main_loop_new(made, FALSE));
        });
        return made;
    }();
    return sContext;
}

// Work from other threads is queued at one priority and runs in the order given: a link's open()
// before its meet(), its close() last. On the links' thread itself it runs at once. `forget`
// deletes the function after its single run.
void onLinksThread(std::function<void()> work)
{
    const auto run = [](gpointer what) -> gboolean {
        (*static_cast<std::function<void()> *>(what))();
        return G_SOURCE_REMOVE;
    };
    const auto forget = [](gpointer what) { delete static_cast<std::function<void()> *>(what); };
    g_main_context_invoke_full(linksContext(), G_PRIORITY_DEFAULT, run, new std::function<void()>(std::move(work)),
                               forget);
}

// RTP's version 2 sets the top two bits to 10, which gives 128 to 191.
bool isVoice(u8 firstByte)
{
    return firstByte >= 128 && firstByte < 192;
}

// A DTLS record begins with its content type, for example 22 for the handshake and 23 for data.
bool isSecureLine(u8 firstByte)
{
    return firstByte >= 20 && firstByte < 64;
}

} // namespace

// The part that lives on the links' thread. It goes only when SCTP has left it, too.
class Link : public LinkChannelsOwner, public std::enable_shared_from_this<Link> {
public:
    Link(LinkSetup setup, std::function<void(LinkEvent)> listener)
        : setup_(std::move(setup)), listener_(std::move(listener))
    {
    }

    void silence();
    void open();
    void close();
    void meet(const LinkDescription &other);
    void addCandidate(const std::string &candidate);

    void report(LinkEvent event) override;
    void transmit(std::string_view packet) override { line.write(packet); }

    bool isVoice() const { return setup_.voice.has_value(); }
    bool send(std::string_view datagram);

    // SecureLine calls this with its lock held, so send() must not call back into `line`.
    SecureLine line{[this](std::string_view datagram) { send(datagram); }};
    LinkChannels channels{*this};
    std::atomic<bool> isDescribed = false;
    std::atomic<const char *> route = "unknown";

private:
    void describeSelf(const char *role);
    void gather();
    void found(NiceCandidate *candidate);
    void chose(const NiceCandidate *own, const NiceCandidate *other);
    void stateChanged(guint state);
    void received(std::string_view datagram);
    bool look();
    void secured();

    const LinkSetup setup_;
    std::mutex listenerLock_;
    std::function<void(LinkEvent)> listener_; // none once the link is destroyed or has ended

    NiceAgent *agent_ = nullptr;
    guint stream_ = 0;
    GSource *looks_ = nullptr;
    std::vector<NameLookUp> lookUps_; // of the servers, in their order
    u64 openedAt_ = 0, metAt_ = 0;
    bool gathers_ = false, isSecure_ = false;
    std::string media_;
    std::vector<std::string> early_; // candidates
    std::optional<LinkDescription> other_;
};

// The lock stays held while the listener runs: events come one at a time, and silence() waits for
// a running one. A listener that destroyed its link would wait for itself. After kEnded the
// listener is dropped, so when look() or received() report the end again, nobody hears it.
void Link::report(LinkEvent event)
{
    const std::scoped_lock hold(listenerLock_);
    if (!listener_)
        return;
    const bool isLast = event.kind == LinkEvent::kEnded;
    listener_(std::move(event));
    if (isLast)
        listener_ = nullptr;
}

void Link::silence()
{
    const std::scoped_lock hold(listenerLock_);
    listener_ = nullptr;
}

// The agent asks every five seconds whether the other end still consents, and a single lost packet may end the link. A
// voice's link can be made anew, but a battle would be lost; its channels notice when the other end is dead.
void Link::open()
{
    const int consent = setup_.voice ? NICE_AGENT_OPTION_CONSENT_FRESHNESS : 0;
    agent_ = nice_agent_new_full(linksContext(), NICE_COMPATIBILITY_RFC5245,
                                 static_cast<NiceAgentOption>(consent | NICE_AGENT_OPTION_ICE_TRICKLE));
    g_object_set(agent_, "controlling-mode", gboolean{setup_.makesOffer}, "ice-tcp", FALSE, "upnp", FALSE,
                 "keepalive-conncheck", TRUE, "force-relay", gboolean{setup_.usesRelayOnly}, nullptr);
    stream_ = nice_agent_add_stream(agent_, kComponent);
    if (const char *only = std::getenv(kOnlyAddress)) {
        NiceAddress address;
        nice_address_init(&address);
        if (nice_address_set_from_string(&address, only))
            nice_agent_add_local_address(agent_, &address);
    }
    g_signal_connect(agent_, "new-candidate-full",
                     G_CALLBACK(+[](NiceAgent *, NiceCandidate *candidate, gpointer self) {
                         static_cast<Link *>(self)->found(candidate);
                     }),
                     this);
    g_signal_connect(agent_, "new-selected-pair-full",
                     G_CALLBACK(+[](NiceAgent *, guint, guint, NiceCandidate *own, NiceCandidate *other,
                                    gpointer self) { static_cast<Link *>(self)->chose(own, other); }),
                     this);
    g_signal_connect(agent_, "component-state-changed",
                     G_CALLBACK(+[](NiceAgent *, guint, guint, guint state, gpointer self) {
                         static_cast<Link *>(self)->stateChanged(state);
                     }),
                     this);
    nice_agent_attach_recv(
        agent_, stream_, kComponent, linksContext(),
        [](NiceAgent *, guint, guint, guint size, gchar *data, gpointer self) {
            static_cast<Link *>(self)->received({data, size});
        },
        this);

    openedAt_ = Clock_Now();
    for (const LinkServer &server : setup_.servers)
        lookUps_.emplace_back(server.host, server.port);
    // The Link keeps its own reference, so close() can still destroy the source after look() has
    // returned false and GLib has let go of it.
    looks_ = g_timeout_source_new(kPause);
    g_source_set_callback(
        looks_, [](gpointer self) -> gboolean { return static_cast<Link *>(self)->look(); }, this, nullptr);
    g_source_attach(looks_, linksContext());

    // The end that offers names the media and describes itself at once. The other one learns the
    // name from the offer, and until then its empty media_ holds back gather(), since each
    // candidate is reported with that name.
    if (setup_.makesOffer) {
        media_ = isVoice() ? "voice" : "0";
        describeSelf("actpass");
    }
    look();
}

// The other end hears of it before the way is given up.
void Link::close()
{
    silence();
    if (!agent_)
        return;
    g_source_destroy(looks_);
    g_source_unref(looks_);
    // From the top down: the channels' farewell goes through the line, the line's through the
    // agent. Once closed, the line drops writes, so a late SCTP packet can't reach send() when
    // agent_ is null.
    channels.close();
    line.close();
    nice_agent_attach_recv(agent_, stream_, kComponent, linksContext(), nullptr, nullptr);
    // The callbacks hold a bare `this`. With timer, receiver and signals gone, none of them can
    // run on a Link that has been freed.
    g_signal_handlers_disconnect_by_data(agent_, this);
    const auto forget = [](GObject *agent, GAsyncResult *, gpointer) { g_object_unref(agent); };
    nice_agent_close_async(std::exchange(agent_, nullptr), forget, nullptr); // relays are told, too
}

void Link::describeSelf(const char *role)
{
    gchar *user = nullptr, *password = nullptr;
    nice_agent_get_local_credentials(agent_, stream_, &user, &password);
    const LinkDescription self = {user, password, line.fingerprint(), role, media_};
    g_free(user);
    g_free(password);
    report({.kind = LinkEvent::kDescription,
            .name = setup_.makesOffer ? "offer" : "answer",
            .bytes = self.write(setup_.voice)});
}

void Link::meet(const LinkDescription &other)
{
    // Set before the early candidates are replayed; otherwise addCandidate() would put them back
    // into early_.
    other_ = other;
    metAt_ = Clock_Now();
    nice_agent_set_remote_credentials(agent_, stream_, other.user.c_str(), other.password.c_str());
    // The answer takes over the offer's media name and settles the roles: this end says "active"
    // and begins DTLS, the offering end reads that and waits.
    if (!setup_.makesOffer) {
        media_ = other.media;
        describeSelf("active");
    }
    for (const std::string &candidate : std::exchange(early_, {}))
        addCandidate(candidate);
    look();
}

void Link::addCandidate(const std::string &candidate)
{
    if (!other_) {
        if (early_.size() < kMostCandidates)
            early_.push_back(candidate);
        return;
    }
    // libnice reads and writes whole SDP lines, but links exchange candidates without "a=": it is
    // added here and cut off in found().
    NiceCandidate *const read = nice_agent_parse_remote_candidate_sdp(agent_, stream_, ("a=" + candidate).c_str());
    if (!read)
        return;
    GSList *const list = g_slist_append(nullptr, read);
    nice_agent_set_remote_candidates(agent_, stream_, kComponent, list);
    g_slist_free_full(list, reinterpret_cast<GDestroyNotify>(nice_candidate_free));
}

// libnice wants the servers' addresses, and one server at most that tells the own address.
void Link::gather()
{
    gathers_ = true;
    bool knowsOne = false;
    // lookUps_ was filled from setup_.servers in order, so one index fits both. A server without
    // an address by now is left out.
    for (std::size_t i = 0; i < lookUps_.size(); i++) {
        const LinkServer &server = setup_.servers[i];
        const std::optional<NetAddress> place = lookUps_[i].address();
        if (!place)
            continue;
        const std::string address = place->host();
        // Each server with a user becomes a relay. Of the others the first with an address is
        // used: exchange() returns false for it and true for later ones. If the first has no
        // address, the second takes its place.
        if (!server.user.empty()) {
            nice_agent_set_relay_info(agent_, stream_, kComponent, address.c_str(), place->port, server.user.c_str(),
                                      server.password.c_str(), NICE_RELAY_TYPE_TURN_UDP);
        } else if (!std::exchange(knowsOne, true)) {
            g_object_set(agent_, "stun-server", address.c_str(), "stun-server-port", guint{place->port}, nullptr);
        }
    }
    if (!nice_agent_gather_candidates(agent_, stream_))
        report({LinkEvent::kEnded});
}

void Link::found(NiceCandidate *candidate)
{
    gchar *const line = nice_agent_generate_local_candidate_sdp(agent_, candidate);
    const std::string text = line;
    g_free(line);
    report({.kind = LinkEvent::kCandidate, .name = media_, .bytes = text.substr(std::strlen("a="))});
}

// Until the line is secure. Returns whether to look again.
bool Link::look()
{
    const u64 now = Clock_Now();
    // Without servers all_of() is true at once. A slow name holds gathering back until
    // kLookUpLimit, then the link goes on without it.
    const bool knowsServers = std::ranges::all_of(lookUps_, &NameLookUp::isOver) || now - openedAt_ > kLookUpLimit;
    if (!gathers_ && knowsServers && !media_.empty())
        gather();
    // OpenSSL has no timer that runs by itself: unless it is asked often, a lost datagram of the
    // greeting isn't sent again.
    line.repeat();
    if (!isSecure_ && metAt_ && now - metAt_ > kConnectLimit)
        report({LinkEvent::kEnded});
    return !isSecure_;
}

void Link::stateChanged(guint state)
{
    if (state == NICE_COMPONENT_STATE_FAILED)
        return report({LinkEvent::kEnded});
    const bool hasWay = state == NICE_COMPONENT_STATE_CONNECTED || state == NICE_COMPONENT_STATE_READY;
    // This may come more than once, and after received() has started the line; start() heeds the
    // first call alone. An offer says "actpass", so the answering end passes true and begins; the
    // answer says "active", so the offering end passes false.
    if (hasWay && other_)
        line.start(other_->fingerprint, other_->role != "active");
}

void Link::received(std::string_view datagram)
{
    const u8 first = datagram.empty() ? 0 : static_cast<u8>(datagram[0]);
    if (::isVoice(first)) {
        if (std::optional<std::string> packet = line.unlockVoice(datagram))
            report({.kind = LinkEvent::kVoice, .bytes = std::move(*packet)});
        return;
    }
    // Before the description there is no fingerprint to compare with, so an early greeting is
    // dropped; DTLS sends it again.
    if (!isSecureLine(first) || !other_)
        return;
    line.start(other_->fingerprint, other_->role != "active"); // the other end may find the way first
    if (line.take(datagram) == SecureLine::kSecure && !std::exchange(isSecure_, true))
        secured();
    // One datagram may hold several records, so this reads until nothing is left. It comes after
    // secured(), which connects the channels that take the packets.
    while (const std::optional<std::string> packet = line.read())
        channels.take(*packet);
    // Covers a certificate that take() refused as well as a farewell that read() came upon.
    if (line.hasEnded())
        report({LinkEvent::kEnded});
}

void Link::secured()
{
    report({LinkEvent::kConnected});
    // This pointer shares the Link's count but points at its member, so whoever holds it keeps the
    // whole Link.
    if (!isVoice())
        channels.connect({shared_from_this(), &channels}, other_->role != "active");
}

bool Link::send(std::string_view datagram)
{
    return nice_agent_send(agent_, stream_, kComponent, static_cast<guint>(datagram.size()), datagram.data()) >= 0;
}

void Link::chose(const NiceCandidate *own, const NiceCandidate *other)
{
    const bool isRelayed = own->type == NICE_CANDIDATE_TYPE_RELAYED || other->type == NICE_CANDIDATE_TYPE_RELAYED;
    route = isRelayed ? "relay" : "direct";
}

PeerLink::PeerLink(LinkSetup setup, std::function<void(LinkEvent)> listener)
    : link_(std::make_shared<Link>(std::move(setup), std::move(listener)))
{
    onLinksThread([link = link_] { link->open(); });
}

PeerLink::~PeerLink()
{
    // First, and on the caller's thread: the listener is silent from here on, though close() runs
    // later. The captured pointer keeps the Link until then.
    link_->silence();
    onLinksThread([link = link_] { link->close(); });
}

void PeerLink::sayGoodbye()
{
    constexpr std::chrono::milliseconds kLongest{200};

    // Shared, since after a timeout the work may still run and set the promise when this function
    // has returned.
    const auto said = std::make_shared<std::promise<void>>();
    // Queued behind the close() calls of links destroyed before, so once it runs, they have run.
    onLinksThread([said] { said->set_value(); });
    said->get_future().wait_for(kLongest);
}

bool PeerLink::describe(const std::string &description)
{
    const std::optional<LinkDescription> other = LinkDescription::read(description);
    // The text is read first, so one that can't be understood doesn't use up the single chance.
    // exchange() lets one of two simultaneous callers through.
    if (!other || link_->isDescribed.exchange(true))
        return false;
    onLinksThread([link = link_, other = *other] { link->meet(other); });
    return true;
}

void PeerLink::addCandidate(const std::string &candidate)
{
    onLinksThread([link = link_, candidate] { link->addCandidate(candidate); });
}

i32 PeerLink::openChannel(const std::string &label, const LinkChannelKind &kind)
{
    return link_->channels.open(label, kind);
}

std::optional<LinkChannelKind> PeerLink::kindOf(i32 channel) const
{
    return link_->channels.kindOf(channel);
}

void PeerLink::accept(i32 channel)
{
    link_->channels.accept(channel);
}

void PeerLink::refuse(i32 channel)
{
    link_->channels.refuse(channel);
}

bool PeerLink::isOpen(i32 channel) const
{
    return link_->channels.isOpen(channel);
}

bool PeerLink::send(i32 channel, std::string_view message)
{
    return link_->channels.send(channel, message);
}

bool PeerLink::sendVoice(std::string_view packet)
{
    // Before the greeting is over there is no key and this gives nothing; send() isn't tried then
    // and the caller gets false.
    const std::optional<std::string> locked = link_->line.lockVoice(packet);
    return locked && link_->send(*locked);
}

const char *PeerLink::route() const
{
    return link_->route;
}

// Which room to talk in, as the game says it.
#include "voice/session.h"

#include "online/digest.h"
#include "online/json.h"
#include "tests/online/signalling_client.h"
#include "voice/state.h"

#include <gtest/gtest.h>

namespace {

// The length matters: the first test shows that a key of 63 letters is refused. The second key
// differs only to show what a change of key does.
const std::string kKey(64, 'a'), kOtherKey(64, 'b');
constexpr char kGeneration[] = "00000001-89ab-4def-8123-456789abcdef";

const VoiceSession &session()
{
    return gVoice.wishes.session;
}

// Whether it means a new session.
template <typename Call>
bool changes(Call call)
{
    // Compares the count of wished changes around the call. A call that is refused, or that
    // repeats what is already wished, leaves it alone.
    const u32 before = gVoice.wishes.changes;
    call();
    return gVoice.wishes.changes != before;
}

bool enter(const std::string &key, i32 seat = 1, const char *room = "ABC234")
{
    return changes([&] { PortVoice_Session(kTagVoice, "https://relay", room, key.c_str(), seat, "Ann"); });
}

// The player himself is peer 2, so his seat 1 and his name Bob have to be worked out from the list
// of members.
nlohmann::json room(const std::string &generation, const char *wire = "klx-duel-7")
{
    return {{"generation", generation},
            {"self", 2u},
            {"wire", wire},
            {"members", {{{"peer", 1u}, {"name", "Ann"}}, {{"peer", 2u}, {"name", "Bob"}}}}};
}

bool enter(const nlohmann::json &room)
{
    return changes([&] { PortVoice_P2PSession(kDuelVoice, room.dump().c_str(), nullptr, 0); });
}

TEST(VoiceSessions, ARelaysRoomIsEnteredOnce)
{
    EXPECT_FALSE(enter(kKey.substr(1)));
    EXPECT_FALSE(enter(kKey, 10));
    EXPECT_TRUE(enter(kKey));
    EXPECT_FALSE(enter(kKey));
    EXPECT_EQ(session().url, "https://relay/v3/voice/tag/ABC234");
    // Leaving names a kind, and only the kind that was entered ends the session.
    EXPECT_FALSE(changes([] { PortVoice_Leave(kDuelVoice); }));
    EXPECT_TRUE(changes([] { PortVoice_Leave(kTagVoice); }));
    EXPECT_EQ(session().kind, 0);
}

TEST(VoiceSessions, MutedOnesStayMutedAsLongAsTheKey)
{
    enter(kKey);
    PortVoice_Mute(4, 1);
    // Another room with the same key keeps peer 4 muted, while a new key empties the list.
    enter(kKey, 1, "ABC235");
    EXPECT_EQ(gVoice.wishes.muted, std::vector<u32>{4});
    enter(kOtherKey);
    EXPECT_TRUE(gVoice.wishes.muted.empty());
}

TEST(VoiceSessions, TheServicesTellWhoIsInARoom)
{
    EXPECT_FALSE(enter(room("short")));
    EXPECT_FALSE(enter(nlohmann::json("no room")));
    EXPECT_TRUE(enter(room(kGeneration)));
    EXPECT_EQ(session().seat, 1);
    EXPECT_EQ(session().name, "Bob");
    // The hello is JSON text in the form a relay would send. The player is left out of the peers,
    // and peer 1 gets seat 0.
    const nlohmann::json hello = online::parse(session().hello);
    EXPECT_EQ(hello["self"], 2);
    EXPECT_EQ(hello["peers"], nlohmann::json({{{"id", 1}, {"seat", 0}, {"team", 0}, {"name", "Ann"}}}));

    // A member who joins the same generation is added to the hello without a new session, so the
    // voices already connected go on.
    nlohmann::json later = room(kGeneration);
    later["members"].push_back({{"peer", 3}, {"name", "Cid"}});
    EXPECT_FALSE(enter(later));
    EXPECT_EQ(online::parse(session().hello)["peers"].size(), 2u);
}

TEST(VoiceSessions, ADuelByAddressMeetsByItsKey)
{
    // The bytes not named are zero, so the first key in hex is 01fe followed by 60 zeros. That
    // text, not the bytes, is what the room's digest is made from.
    constexpr u8 kDuel[32] = {0x01, 0xFE}, kNextDuel[32] = {2};
    const auto join = [](const u8 *key) { return changes([=] { PortVoice_DuelKey(key, 0, "Ann"); }); };
    EXPECT_TRUE(join(kDuel));
    EXPECT_EQ(session().duelRoom, UpdSha256_Hex("01fe" + std::string(60, '0')));
    EXPECT_FALSE(join(kDuel));

    // The count at the time of asking goes along with the answer. The next duel raises it, so the
    // late answer no longer fits and the key stays empty.
    const u32 asked = gVoice.wishes.changes;
    VoiceSession_Enter(room(kGeneration, kVoiceDirectWire), asked);
    EXPECT_EQ(session().key, kGeneration);
    EXPECT_FALSE(join(kDuel));
    EXPECT_TRUE(join(kNextDuel));
    VoiceSession_Enter(room(kGeneration, kVoiceDirectWire), asked); // the answer for the duel before
    EXPECT_EQ(session().key, "");
}

class VoiceDuels : public Signalling {};

TEST_F(VoiceDuels, AreLeftAtOnceWithAllThatWasStillSaidOfThem)
{
    constexpr u8 kDuel[32] = {1};
    ASSERT_TRUE(isConnected());
    PortVoice_DuelKey(kDuel, 0, "Ann");
    // The present count is passed, so this answer is taken as one to the latest wish.
    VoiceSession_Enter(room(kGeneration, kVoiceDirectWire), gVoice.wishes.changes);
    KlxSignal_Listen(kSignalVoice, 1);
    // Puts a message in the queue before leaving. That nothing can be read afterwards shows that
    // leaving has emptied it.
    signalling::emit(kSignalVoice, {{"event", "klx.room"}});

    PortVoice_Leave(kDuelVoice);
    char message[kSignalMessageSize];
    EXPECT_EQ(KlxSignal_Read(kSignalVoice, message, sizeof message), 0);
    ASSERT_TRUE(isAsked("leave"));
    EXPECT_EQ(service_.asked("leave")[0].arguments["generation"], kGeneration);
}

TEST(VoiceSessions, ARoomOfTheServicesNeedsNoKey)
{
    constexpr u8 kDuel[32] = {1};
    // A room of the services is entered first. The duel's key then neither replaces it nor asks
    // for another session.
    enter(room(kGeneration));
    EXPECT_FALSE(changes([=] { PortVoice_DuelKey(kDuel, 0, "Ann"); }));
    EXPECT_EQ(session().key, kGeneration);
}

} // namespace

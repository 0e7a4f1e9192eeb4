/*
 * While a match runs, the host makes a key once and keeps sending it, and the joiner enters the
 * voice room with the first packet that brings a key new to him. Forgetting lowers only the flag,
 * so the next send or packet starts afresh.
 */
#include "net/match/voice_key.h"

#include "net/link/link.h"
#include "net/match/match.h"
#include "online/discovery.h"
#include "peer/voice.h"

#include <cstring>

namespace {

u8 sKey[sizeof(VoiceKeyPacket::key)];
bool sHasKey;

void join()
{
    sHasKey = true;
    PortVoice_DuelKey(sKey, sMe, sNet.names[sMe].text);
}

// The room may learn his addresses only now.
void tellRival()
{
    static Repeat telling;
    if (telling.isDue(1000))
        KlxDiscovery_Rival(sNet.peer.text().c_str());
}

} // namespace

void VoiceKey_Forget()
{
    sHasKey = false;
    KlxDiscovery_Rival("");
}

void VoiceKey_Send()
{
    tellRival();
    if (sMode != kHost)
        return;
    if (!sHasKey) {
        PortVoice_NewKey(sKey);
        join();
    }
    static Repeat sending;
    if (!sending.isDue(1000))
        return;
    auto packet = Packet_New<VoiceKeyPacket>();
    std::memcpy(packet.key, sKey, sizeof(sKey));
    send_to_peer(packet);
}

void Match_TakeVoiceKey(const Datagram &datagram)
{
    const auto packet = Packet_Read<VoiceKeyPacket>(datagram);
    // The host repeats himself, so a key already held ends here; a different one joins again.
    if (datagram.length != sizeof(packet) || (sHasKey && !std::memcmp(packet.key, sKey, sizeof(sKey))))
        return;
    std::memcpy(sKey, packet.key, sizeof(sKey));
    join();
}

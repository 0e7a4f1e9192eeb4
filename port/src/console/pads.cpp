#include "console/pads.h"

#include "core/environment.h"
#include "core/host_state.h"
#include "core/input/devices.h"
#include "core/pace.h"
#include "gs/backends/window_events.h"
#include "gs/interpolation/pacing.h"
#include "gs/lag_log.h"
#include "gs/thread/render_thread.h"
#include "net/rollback.h"
#include "net/session.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

PORT_HOST_STATE PadRecord sPadLast[2] = {kNeutralPad, kNeutralPad};

namespace {

// Every input of a pad, sticks and pressures among them.
constexpr u32 kFullProfile = 0x3FFFFFF;

// The next pad socket. The game makes one for each port, in order, so a socket is its port.
PORT_GAME_STATE i32 sPadSockets;

// At most one of them is open: KLW_PAD_PLAY or KLW_PAD_REC.
PORT_HOST_STATE std::FILE *sPadPlay;
PORT_HOST_STATE std::FILE *sPadRec;

// Late input: the frames that did not wait for their vertical blank do so here, right before the pads are read.
void payOwedWaits(bool gpu)
{
    if (sLateOwed == 0)
        return;
    for (; sLateOwed > 0; sLateOwed--) {
        if (gpu)
            GsGpu_InterpPump(-1, 0);
        vblank_wait();
        if (gpu)
            GsGpu_InterpFlush();
    }
    Port_LagMark('L');
}

void openFiles()
{
    PORT_HOST_STATE static bool sPadFilesTried;
    if (sPadFilesTried)
        return;
    sPadFilesTried = true;
    if (const char *play = Port_GetEnv("KLW_PAD_PLAY")) {
        sPadPlay = std::fopen(play, "rb");
        if (!sPadPlay)
            std::fprintf(stderr, "klw: cannot open the recorded input %s\n", play);
    } else if (const char *record = Port_GetEnv("KLW_PAD_REC")) {
        sPadRec = std::fopen(record, "wb");
    }
}

// KLX_PAD_STREAM: the file may still be growing; with "hold", the player does the same until then.
void play(i32 port, PadRecord *out)
{
    PORT_HOST_STATE static PadRecord sHeld[2] = {kNeutralPad, kNeutralPad};
    const char *stream = Port_GetTestEnv("KLX_PAD_STREAM");
    if (stream)
        std::clearerr(sPadPlay);
    if (std::fread(out, sizeof(*out), 1, sPadPlay) == 1) {
        sHeld[port & 1] = *out;
        return;
    }
    if (stream && !std::strcmp(stream, "hold")) {
        *out = sHeld[port & 1];
        return;
    }
    PORT_HOST_STATE static bool told;
    if (!std::exchange(told, true))
        std::fputs("klw: the recorded input has ended\n", stderr);
    *out = kNeutralPad;
}

void readLocal(i32 port, PadRecord *out)
{
    openFiles();
    if (sPadPlay) {
        play(port, out);
        return;
    }
    if (!Port_PadRead(port, out))
        *out = kNeutralPad;
    if (sPadRec) {
        std::fwrite(out, sizeof(*out), 1, sPadRec);
        std::fflush(sPadRec);
    }
}

} // namespace

i32 sceDbcInit()
{
    return 1;
}

i32 scePad2Init(i32)
{
    return 1;
}

i32 scePad2CreateSocket(const void *, void *)
{
    return sPadSockets++;
}

i32 scePad2GetState(i32)
{
    return 1;
}

i32 scePad2GetButtonProfile(i32, void *profile)
{
    std::memcpy(profile, &kFullProfile, sizeof(kFullProfile));
    return sizeof(kFullProfile);
}

i32 scePad2Read(i32 port, PadRecord *out)
{
    if (port == 0) {
        const bool gpu = GsGpu_Enabled();
        payOwedWaits(gpu);
        if (gpu)
            PortInput_Fresh();
        if (sPaceSlack)
            Gs_RenderListWait();
        Port_LagMark('R');
    }
    if (Port_NetActive())
        Port_NetInput(port, out);
    else
        readLocal(port, out);
    if (port == 0 || port == 1)
        sPadLast[port] = *out;
    return sizeof(*out);
}

i32 sceVibGetProfile(i32, void *)
{
    return 0;
}

i32 sceVibSetActParam(i32 port, i32, const void *, i32 count, const void *parameters)
{
    if (count > 0 && parameters) {
        const u8 motors = *static_cast<const u8 *>(parameters);
        Port_PadVibrate(port, motors & 1, motors >> 1);
    }
    return 0;
}

bool Port_CanPress(i32 port)
{
    return Port_NetActive() || sPadPlay || sPadRec || Devices_CanPlay(port);
}

i32 Port_PadPlayPos()
{
    return sPadPlay ? static_cast<i32>(std::ftell(sPadPlay)) : -1;
}

i32 Port_PadPlaySeek(i32 offset)
{
    return sPadPlay ? std::fseek(sPadPlay, std::max(offset, 0), SEEK_SET) : offset;
}

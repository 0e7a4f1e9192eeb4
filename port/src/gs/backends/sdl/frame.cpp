/*
 * Ends a frame by turning its lists into one command buffer. Settings and window events are
 * handled first, then room for the geometry is reserved, and without that room no command buffer
 * is taken. Uploads, draws and the window's picture go into the buffer in that order before it is
 * handed over; spare work and captures follow. The lists are emptied on either path.
 */
#include "gs/backends/sdl/frame.h"

#include "gs/backends/frame_lists.h"
#include "gs/backends/sdl/aux_need.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/geometry.h"
#include "gs/backends/sdl/present.h"
#include "gs/backends/sdl/records/captures.h"
#include "gs/backends/sdl/records/effect_log.h"
#include "gs/backends/sdl/records/frame_times.h"
#include "gs/backends/sdl/records/lag_fences.h"
#include "gs/backends/sdl/records/list_traces.h"
#include "gs/backends/sdl/replay.h"
#include "gs/backends/sdl/targets.h"
#include "gs/backends/sdl/textures.h"
#include "gs/backends/window_events.h"
#include "gs/lag_log.h"
#include "gs/window/video.h"
#include "platform/clock.h"

#include <SDL3/SDL_error.h>

#include <cstdio>

namespace sdlgpu {

namespace {

// Splits the frame's time without gaps: end() charges a phase with the time since the previous
// end(), so the calls must stand right after the work they measure.
class PhaseClock {
public:
    explicit PhaseClock(FrameTimes *times) : times_(times), last_(Clock_Now()) { times->start = last_; }

    void end(FramePhase phase)
    {
        const u64 now = Clock_Now();
        times_->phase[phase] = now - last_;
        last_ = now;
    }

private:
    FrameTimes *times_;
    u64 last_;
};

void upload(SDL_GPUCommandBuffer *commands)
{
    // Recorded ahead of the draws in the same command buffer, so that these read this frame's
    // data.
    SDL_GPUCopyPass *pass = SDL_BeginGPUCopyPass(commands);
    Geometry_Upload(pass);
    Textures_Upload(pass);
    MemoryPictures_Upload(pass);
    SDL_EndGPUCopyPass(pass);
}

void drawFrame(SDL_GPUCommandBuffer *commands)
{
    FrameTimes times{};
    PhaseClock clock(&times);
    upload(commands);
    clock.end(kUploads);

    ListTraces_AuditTag();
    AuxNeed_Analyse();
    if (Targets_MakeMissing())
        Replay_Draws(commands);
    clock.end(kIssuing);

    SDL_GPUTexture *window = Present_Acquire(commands);
    clock.end(kWaiting);
    // Null when there is nothing to show, as with a minimised window; the draws recorded above are
    // still handed over.
    if (window)
        Present_Draw(commands, window);
    clock.end(kShowing);

    LagFences_Submit(commands);
    Present_PaceHidden(window);
    Captures_TakeWindow();
    clock.end(kHandingOver);
    FrameTimes_LogSlow(times);
    FrameTimes_Sum(times);
}

} // namespace

void vk_frame_end()
{
    ListTraces_LogHud();
    EffectLog_Frame();
    GsGpu_TitlePoll();
    Present_ApplySettings();
    Port_LagMark('E');
    GsBackend_WindowEvents(true);
    ListTraces_Run();

    // Reserving comes before any recording, because growing replaces the buffers.
    SDL_GPUCommandBuffer *commands = Geometry_ReserveFrame() ? SDL_AcquireGPUCommandBuffer(sDev) : nullptr;
    if (commands) {
        drawFrame(commands);
        Textures_FillPool();
        Targets_MakeSpare();
        Captures_TakePicture();
    } else {
        std::fprintf(stderr, "gpu: geometry allocation failed: %s\n", SDL_GetError());
    }
    // Also after a failure: a list that stayed would be drawn again for ever.
    GsBackend_EmptyFrame();
}

} // namespace sdlgpu

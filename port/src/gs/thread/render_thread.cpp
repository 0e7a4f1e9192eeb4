/*
 * Runs the renderer on a thread of its own, or on the caller's when wantsThread() says no. There
 * is a single place for work, guarded by the lock: the caller fills it, the thread runs it and
 * sets it back to kIdle. A display list is handed over without waiting for it to be drawn, while
 * register writes, GIF transfers and the start wait for their end. Between jobs the thread pumps
 * window events and may hold the last picture.
 */
#include "gs/thread/render_thread.h"

#include "core/environment.h"
#include "core/pace.h"
#include "core/settings.h"
#include "core/start/exit.h"
#include "gs/backends/window_events.h"
#include "gs/chain.h"
#include "gs/draw/records.h"
#include "gs/gif.h"
#include "gs/interpolation/hold_frame.h"
#include "gs/interpolation/pacing.h"
#include "gs/thread/frozen_list.h"
#include "gs/thread/race_check.h"
#include "gs/window/video.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>

namespace {

using Lock = std::unique_lock<std::mutex>;
using namespace std::chrono_literals;

constexpr u32 kCoresForThread = 3;

// A renderer that hangs must not keep the process alive.
constexpr auto kStopPatience = 2s;

enum class Job { kIdle, kStart, kDrawList, kHoldPicture, kWriteRegister, kGifChannel };

struct Work {
    Job job = Job::kIdle;
    i32 resim = 0;
    u32 address = 0;
    i32 tagTransfer = 0;
    u32 quadwords = 0;
    i32 chain = 0;
    u32 reg = 0;
    u64 value = 0;
};

struct RenderThread {
    std::mutex lock;              // for what follows
    std::condition_variable wake; // work for the thread
    std::condition_variable done; // a job has ended, or the list of one is drawn
    Work work;
    // Becomes true while the job is still kDrawList, so that whoever needs only the list needn't
    // wait for the smooth-motion pictures after it.
    bool listDone = false;
    bool stopping = false;
    std::thread thread;
};

// Never destroyed: the thread may still wait when the process ends.
RenderThread *sThread;
// Atomic, since the game sets it without the lock.
std::atomic<bool> sNetworkWaiting;

void finish(RenderThread &render)
{
    render.work.job = Job::kIdle;
    // Wakes everyone, because waiters on this condition look for different things: an idle thread
    // or a finished list.
    render.done.notify_all();
}

void waitUntilIdle(RenderThread &render, Lock &lock)
{
    render.done.wait(lock, [&] { return render.work.job == Job::kIdle; });
}

// The pictures that smooth motion shows after the list don't count.
bool isDrawing(const RenderThread &render)
{
    return render.work.job == Job::kDrawList && !render.listDone;
}

// Waits first: a held picture that ends would take the job for its own.
void hand(RenderThread &render, Lock &lock, const Work &work)
{
    waitUntilIdle(render, lock);
    render.work = work;
    // Reset under the same lock that sets the job, so isDrawing() can't see a new list with the
    // old mark.
    render.listDone = false;
    render.wake.notify_one();
}

// Runs a job and comes back when it is done.
void runOnThread(const Work &work)
{
    // Comes before the wait, since smooth-motion pictures keep the thread's job busy until they
    // end.
    GsGpu_InterpPreempt();
    Lock lock(sThread->lock);
    hand(*sThread, lock, work);
    waitUntilIdle(*sThread, lock);
}

// Nothing to draw: the window's events still want to be heard, and a waiting player wants to see a picture.
void idle(RenderThread &render, Lock &lock)
{
    if (!sBackend)
        return;
    // Read once: the flag may change while the lock is open, and the job must be finished exactly
    // when it was set here.
    const bool holds = sNetworkWaiting;
    // Occupies the place for work, so that hand() waits. Without a held picture a new job may
    // arrive during the pump, and it is left alone.
    if (holds)
        render.work.job = Job::kHoldPicture;
    lock.unlock();
    PortInput_Pump();
    if (holds)
        Gs_HoldFrame();
    lock.lock();
    if (holds)
        finish(render);
}

void drawList(RenderThread &render, Lock &lock)
{
    const Work work = render.work;
    gGsResim = work.resim;
    // The lock is open while drawing, so that the game can ask about the list or start waiting for
    // it.
    lock.unlock();
    GsGpu_ListStart();
    FrozenList_Draw();
    chain_end();
    // Must come before listDone: after that the game may rightly build its next list in the same
    // memory.
    RaceCheck_Drawn(work.address, work.tagTransfer);

    lock.lock();
    render.listDone = true;
    render.done.notify_all();
    lock.unlock();
    if (sBackend)
        GsGpu_InterpRun();
    lock.lock();
}

void runJob(RenderThread &render, Lock &lock)
{
    const Work work = render.work;
    switch (work.job) {
    case Job::kStart:
        GsGpu_Init();
        break;
    case Job::kDrawList:
        drawList(render, lock);
        break;
    case Job::kWriteRegister:
        reg_write(work.reg, work.value);
        break;
    case Job::kGifChannel:
        lock.unlock();
        Port_GsGifChannel(work.address, work.quadwords, work.chain);
        lock.lock();
        break;
    case Job::kIdle:
    case Job::kHoldPicture:
        break;
    }
}

void render_thread(RenderThread &render)
{
    Lock lock(render.lock);
    for (;;) {
        // Wakes at least about every millisecond, so idle() gets its turn even when no work comes.
        const bool woken =
            render.wake.wait_for(lock, 1ms, [&] { return render.work.job != Job::kIdle || render.stopping; });
        if (!woken) {
            idle(render, lock);
            continue;
        }
        // Woken without a job means stopping. A job that is still there gets done first.
        if (render.work.job == Job::kIdle)
            return;
        runJob(render, lock);
        finish(render);
    }
}

void render_stop()
{
    // A thread can't join itself.
    if (Gs_OnRenderThread())
        return;
    GsGpu_InterpPreempt();
    Lock lock(sThread->lock);
    // If the job doesn't end in time, the thread is left running and unjoined.
    if (!sThread->done.wait_for(lock, kStopPatience, [] { return sThread->work.job == Job::kIdle; }))
        return;
    sThread->stopping = true;
    sThread->wake.notify_all();
    // The thread needs the lock to see that it should stop, so joining with it held would never
    // end.
    lock.unlock();
    sThread->thread.join();
}

bool wantsThread()
{
    const char *wanted = Port_GetEnv("KLW_GS_THREAD");
    // The variable beats the setting, and any value but 0 also skips the count of cores:
    // KLW_GS_THREAD=1 gives a thread on two cores, the setting alone needs three.
    if ((wanted ? std::atoi(wanted) : Port_Setting("render_thread", 1)) == 0)
        return false;
    if (GsGpu_NeedsGameThread())
        return false;
    return wanted || std::thread::hardware_concurrency() >= kCoresForThread;
}

} // namespace

void Gs_RenderStart()
{
    if (!wantsThread()) {
        GsGpu_Init();
        return;
    }
    auto *render = new RenderThread;
    render->thread = std::thread(render_thread, std::ref(*render));
    sThread = render;
    // The first job is handed over only after sThread is set, and the lock makes that visible to
    // the thread.
    runOnThread({.job = Job::kStart});
    Port_AtExit(render_stop);
    if (GsGpu_BackendIsGl())
        std::fputs("klw: render thread: the Vulkan renderer did not start; OpenGL on the thread (the game's own reads "
                   "of the picture are left out)\n",
                   stderr);
}

i32 GsGpu_Enabled()
{
    return sBackend != nullptr;
}

i32 Gs_RenderThreaded()
{
    return sThread != nullptr;
}

i32 Gs_OnRenderThread()
{
    return sThread && sThread->thread.get_id() == std::this_thread::get_id();
}

void Gs_RenderIdle()
{
    // On the render thread itself this would wait for its own job to end.
    if (!sThread || Gs_OnRenderThread())
        return;
    GsGpu_InterpPreempt();
    Lock lock(sThread->lock);
    waitUntilIdle(*sThread, lock);
}

void Gs_RenderListWait()
{
    Gs_SyncPath(0);
}

// With askOnly it tells whether a list is being drawn; otherwise it waits for that and returns 0.
// Unlike Gs_RenderIdle it doesn't wait for the smooth-motion pictures.
i32 Gs_SyncPath(i32 askOnly)
{
    if (!sThread || Gs_OnRenderThread())
        return 0;
    Lock lock(sThread->lock);
    if (askOnly)
        return isDrawing(*sThread);
    sThread->done.wait(lock, [] { return !isDrawing(*sThread); });
    return 0;
}

void Gs_NetworkWait(i32 waiting)
{
    sNetworkWaiting = waiting != 0;
    // With a thread the flag is enough, as idle() looks at it. Without one the picture has to be
    // held here.
    if (waiting && !sThread && sBackend)
        Gs_HoldFrame();
}

void Gs_RenderList(u32 tagAddress, u32 tagTransfer)
{
    const auto tte = static_cast<i32>(tagTransfer);
    RaceCheck_HandOver(tagAddress, tte);
    // Writes the array that FrozenList_Draw reads, before any waiting in hand(), so the list
    // before must have been drawn by now.
    FrozenList_Take(tagAddress, tte);
    GsGpu_InterpHurry(0); // not on the thread: whoever waits for it may hurry it again before it gets there
    Lock lock(sThread->lock);
    // gPortResim is copied along with the job, because the game may have changed it by the time
    // the thread draws.
    hand(*sThread, lock, {.job = Job::kDrawList, .resim = gPortResim, .address = tagAddress, .tagTransfer = tte});
}

void Gs_RenderRegWrite(u32 reg, u64 value)
{
    runOnThread({.job = Job::kWriteRegister, .reg = reg, .value = value});
}

void Gs_RenderGifChannel(u32 address, u32 quadwords, i32 chain)
{
    runOnThread({.job = Job::kGifChannel, .address = address, .quadwords = quadwords, .chain = chain});
}

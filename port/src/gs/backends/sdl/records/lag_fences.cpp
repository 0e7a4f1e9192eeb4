/*
 * Submits a frame's commands and, with KLW_LAG_LOG set, notes when the card has finished them.
 * LagFences_Submit puts the fence into a ring under a lock, and a detached thread, started at the
 * first fence, takes the fences out in order, waits for each and marks it.
 */
#include "gs/backends/sdl/records/lag_fences.h"

#include "core/environment.h"
#include "gs/backends/sdl/device.h"
#include "gs/lag_log.h"

#include <condition_variable>
#include <mutex>
#include <thread>

namespace sdlgpu {

namespace {

constexpr u32 kFences = 16;

// Allocated and never freed: the thread still waits on them when the process ends.
struct LagQueue {
    std::mutex lock;
    std::condition_variable wake;
    SDL_GPUFence *fences[kFences];
    // Both only count up. Their difference is the number of waiting fences, even after they wrap,
    // and the remainder by 16 is the slot.
    u32 head, tail;
};

[[noreturn]] void lag_waiter(LagQueue *queue)
{
    for (;;) {
        SDL_GPUFence *fence;
        {
            std::unique_lock guard(queue->lock);
            queue->wake.wait(guard, [queue] { return queue->tail != queue->head; });
            fence = queue->fences[queue->tail++ % kFences];
        }
        // Waited for outside the lock, so that the next frame can be queued meanwhile.
        SDL_WaitForGPUFences(sDev, true, &fence, 1);
        Port_LagMark('G');
        SDL_ReleaseGPUFence(sDev, fence);
    }
}

LagQueue *startedQueue()
{
    static LagQueue *const sQueue = [] {
        auto *queue = new LagQueue{};
        std::thread(lag_waiter, queue).detach();
        return queue;
    }();
    return sQueue;
}

} // namespace

void LagFences_Submit(SDL_GPUCommandBuffer *commands)
{
    if (!Port_GetEnv("KLW_LAG_LOG")) {
        SDL_SubmitGPUCommandBuffer(commands);
        return;
    }
    SDL_GPUFence *fence = SDL_SubmitGPUCommandBufferAndAcquireFence(commands);
    Port_LagMark('S');
    if (!fence)
        return;
    LagQueue *queue = startedQueue();
    {
        const std::lock_guard guard(queue->lock);
        // With 16 fences waiting, the new one is not queued; it is released below and its frame
        // gets no G mark.
        if (queue->head - queue->tail < kFences) {
            queue->fences[queue->head++ % kFences] = fence;
            // The thread owns the fence now, and null keeps it from being released here too.
            fence = nullptr;
        }
    }
    queue->wake.notify_one();
    SDL_ReleaseGPUFence(sDev, fence);
}

} // namespace sdlgpu

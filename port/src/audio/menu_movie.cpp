/*
 * Decodes the menu's movie on a thread of its own and hands out copies of the newest picture. The
 * worker decodes into a private buffer, swaps it with newest_ under the mutex and raises serial_,
 * by which a caller knows whether it has seen that picture. It ends when polls stop coming, when
 * it is told to or when decoding fails, and is then joined by whoever polls or maintains. A
 * restart is only a flag, which the next poll takes up.
 */
#include "audio/menu_movie.h"

#include "audio/mpeg2.h"
#include "core/environment.h"
#include "platform/clock.h"
#include "platform/file.h"

#include <SDL3/SDL_filesystem.h>
#include <SDL3/SDL_thread.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

namespace {

constexpr i32 kWidth = 1280;
constexpr i32 kHeight = 720;
constexpr i32 kPictureSize = kWidth * kHeight * 4;
constexpr u8 kOpaque = 128;

constexpr u64 kUnwatched = 500 * kNsPerMs; // nobody asks for pictures any more
constexpr u64 kTolerated = 85 * kNsPerMs;  // a later picture moves the whole schedule

std::atomic<bool> sRestart;

// 23.976 pictures a second.
u64 timeOf(u64 picture)
{
    // Picture 24 is due after 1.001 seconds. Each time is worked out from the picture's number, so
    // rounding doesn't add up.
    return picture * 1'001'000'000 / 24;
}

// What KLX_TAG_MOVIE_AUDIT prints about a run.
struct Audit {
    u64 pictures = 0;
    u32 loops = 0;
    u64 longest = 0;
    u64 total = 0;

    void add(u64 time)
    {
        pictures++;
        total += time;
        longest = std::max(longest, time);
    }
    void print() const
    {
        if (!Port_GetEnv("KLX_TAG_MOVIE_AUDIT"))
            return;
        std::fprintf(stderr,
                     "tag menu movie: frames=%llu loops=%u decode-average-us=%llu decode-max-us=%llu "
                     "cpu-picture-bytes=%d released=1\n",
                     static_cast<unsigned long long>(pictures), loops,
                     static_cast<unsigned long long>(pictures ? total / pictures / 1000 : 0),
                     static_cast<unsigned long long>(longest / 1000), 2 * kPictureSize);
    }
};

// The intro, then the loop again and again.
class Reel {
public:
    Reel(const std::string &intro, std::string loop) : movie_(Mpeg2_Open(intro.c_str())), loop_(std::move(loop)) {}

    // When the current movie gives no more pictures, or the intro couldn't be opened, the loop is
    // opened anew. So false doesn't mean the end: it means that even the loop gave no picture.
    bool next(u8 *picture, Audit &audit)
    {
        if (movie_ && Mpeg2_Next(movie_.get(), picture, kWidth, kHeight, kOpaque))
            return true;
        movie_.reset(Mpeg2_Open(loop_.c_str()));
        const bool isDecoded = movie_ && Mpeg2_Next(movie_.get(), picture, kWidth, kHeight, kOpaque);
        // Counts every start of the loop, the first one after the intro included.
        audit.loops += isDecoded;
        return isDecoded;
    }

private:
    struct Close {
        void operator()(Mpeg2Stream *movie) const { Mpeg2_Close(movie); }
    };
    std::unique_ptr<Mpeg2Stream, Close> movie_;
    std::string loop_;
};

class MenuMovie {
public:
    u8 *poll(i32 *width, i32 *height, u32 *serial);
    void joinFinished();
    void stop();

private:
    bool start();
    void work();
    bool waitFor(u64 due);
    // Call it with mutex_ held, as poll and stop change both values from another thread.
    bool isWanted() const { return !stopping_ && Clock_Now() - polled_ <= kUnwatched; }

    std::mutex mutex_; // for everything below but the thread, which belongs to those who poll
    std::condition_variable wake_;
    SDL_Thread *worker_ = nullptr;
    std::unique_ptr<u8[]> newest_;
    u32 serial_ = 0; // of the newest picture, 0 while there is none
    u64 polled_ = 0;
    bool stopping_ = false;
    bool finished_ = false;
    bool failed_ = false;
    std::string intro_, loop_;
};

// Never destroyed: the worker may outlive main.
MenuMovie &menuMovie()
{
    static MenuMovie &movie = *new MenuMovie;
    return movie;
}

u8 *MenuMovie::poll(i32 *width, i32 *height, u32 *serial)
{
    // The exchange takes a request just once. The new run counts its pictures from 1 again, so the
    // caller's serial goes back to 0; otherwise an old number could equal a new one and hide a
    // picture.
    if (sRestart.exchange(false)) {
        stop();
        *serial = 0;
    }
    joinFinished();

    const std::lock_guard lock(mutex_);
    const u64 last = std::exchange(polled_, Clock_Now());
    // After a failure, a new try needs a pause of 500 ms between two polls. Steady polling doesn't
    // retry, because each poll renews polled_.
    if (failed_ && polled_ - last < kUnwatched)
        return nullptr;
    if (!worker_) {
        *serial = 0;
        if (!start())
            return nullptr;
    }
    *width = kWidth;
    *height = kHeight;
    // Serial 0 means that the worker has no picture yet.
    if (!serial_ || serial_ == *serial)
        return nullptr;
    auto *copy = static_cast<u8 *>(std::malloc(kPictureSize));
    if (copy) {
        // Copied under the lock, since the worker may swap the buffer at any other time. If there
        // is no memory, the serial stays, and the next poll asks for the same picture again.
        std::memcpy(copy, newest_.get(), kPictureSize);
        *serial = serial_;
    }
    return copy;
}

bool MenuMovie::start()
{
    const char *folder = SDL_GetBasePath();
    intro_ = std::string(folder ? folder : "") + "qvo/ui/tag_ui_intro.pss";
    loop_ = std::string(folder ? folder : "") + "qvo/ui/tag_ui_loop.pss";
    failed_ = !File_Exists(intro_.c_str()) || !File_Exists(loop_.c_str());
    if (failed_)
        return false;

    // Cleared before the thread exists: a leftover stopping_ would end the new worker at its first
    // wait.
    stopping_ = finished_ = false;
    serial_ = 0;
    const auto run = [](void *self) {
        static_cast<MenuMovie *>(self)->work();
        return 0;
    };
    worker_ = SDL_CreateThread(run, "Tag menu movie", this);
    failed_ = !worker_;
    return worker_;
}

void MenuMovie::joinFinished()
{
    {
        const std::lock_guard lock(mutex_);
        if (!worker_ || !finished_)
            return;
    }
    // The lock above has to be gone by now, because stop takes the same mutex.
    stop();
}

void MenuMovie::stop()
{
    {
        const std::lock_guard lock(mutex_);
        stopping_ = true;
    }
    // Wakes a worker that sleeps until its next picture. The mutex must be free during the join
    // below, as the worker takes it once more before it ends.
    wake_.notify_all();
    SDL_WaitThread(worker_, nullptr);
    worker_ = nullptr;
}

// Returns false when the movie isn't wanted any more.
bool MenuMovie::waitFor(u64 due)
{
    std::unique_lock lock(mutex_);
    // A wait can end early, so the time is checked again after each one. The wish to go on comes
    // first: a stopped worker doesn't decode a picture that is already due.
    while (isWanted()) {
        const u64 now = Clock_Now();
        if (now >= due)
            return true;
        wake_.wait_for(lock, std::chrono::nanoseconds(due - now));
    }
    return false;
}

void MenuMovie::work()
{
    SDL_SetCurrentThreadPriority(SDL_THREAD_PRIORITY_LOW);
    Reel reel(intro_, loop_);
    // Two buffers trade places, so the slow decoding runs without the lock and poll never sees
    // half a picture.
    auto next = std::make_unique<u8[]>(kPictureSize);
    {
        const std::lock_guard lock(mutex_);
        newest_ = std::make_unique<u8[]>(kPictureSize);
    }
    Audit audit;
    bool failed = false;
    u64 begin = 0;
    for (u64 picture = 0; waitFor(begin + timeOf(picture)); picture++) {
        const u64 started = Clock_Now();
        failed = !reel.next(next.get(), audit);
        if (failed)
            break;
        const u64 now = Clock_Now();
        audit.add(now - started);
        {
            const std::lock_guard lock(mutex_);
            newest_.swap(next);
            serial_++;
        }
        // The schedule starts when the first picture is ready, not when its decoding began, so
        // opening the movie costs no time of it.
        if (!begin)
            begin = now;
        else if (begin + timeOf(picture + 1) + kTolerated < now)
            begin = now - timeOf(picture + 1); // it goes on at its own pace and doesn't hurry
    }

    const std::lock_guard lock(mutex_);
    newest_.reset();
    // Must go to 0 together with the buffer, or poll would copy from one that is gone.
    serial_ = 0;
    // False when the movie just wasn't wanted any more, so the next poll may start it again at
    // once.
    failed_ = failed;
    finished_ = true;
    audit.print();
}

} // namespace

u8 *TagMenuMovie_Pixels(i32 *width, i32 *height, u32 *serial)
{
    return menuMovie().poll(width, height, serial);
}

void TagMenuMovie_Maintain()
{
    menuMovie().joinFinished();
}

void Port_TagMenuMovieBegin()
{
    sRestart = true;
}

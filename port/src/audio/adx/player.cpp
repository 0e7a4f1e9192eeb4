/*
 * Plays each player's file either as an ADX stream through SDL or as a miniaudio sound. start()
 * ends what was playing and chooses between the two by the file's first bytes. For ADX, SDL's
 * sound thread calls feed(), which takes pieces from the track through the time-stretch and queues
 * them until the stream has enough. The stream's lock guards what feed() reads, while sPlaying
 * guards the sound and stream pointers against a volume change from another thread.
 */
#include "audio/adx/player.h"

#include "audio/device.h"
#include "audio/tag_sound.h"
#include "audio/volume.h"
#include "core/environment.h"
#include "core/files/content.h"
#include "core/pace.h"
#include "core/settings.h"
#include "net/session.h"
#include "platform/file.h"
#include "ui/accessibility.h"

#include <SDL3/SDL.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <utility>

constinit PortAdxPlayer sPlayers[kAdxPlayers];
std::atomic<i32> gPortMusicFollows{-1};

namespace {

// The overlay changes volumes on the render thread while the game starts and stops players.
constinit std::mutex sPlaying;

// Counts the calls for all players together, for the log only.
std::atomic<u32> sFeedCalls;
std::atomic<bool> sMono;

// The game's own players.
enum : i32 {
    kMusicPlayer,
    kAmbiencePlayer,
    kFirstVoicePlayer = 4,
    kLastVoicePlayer,
};

constexpr float kGainSeconds = 0.08f; // in which a fighter's sound follows its distance
constexpr float kGainStep = 0.00005f; // too small a change to follow

// Holds SDL's lock on a stream for a scope, which keeps feed() out. The stream may be null, as
// setPause() and setPan() also run for players without one; SDL then locks nothing.
class StreamLock {
public:
    explicit StreamLock(SDL_AudioStream *stream) : stream_(stream) { SDL_LockAudioStream(stream_); }
    ~StreamLock() { SDL_UnlockAudioStream(stream_); }
    StreamLock(const StreamLock &) = delete;
    StreamLock &operator=(const StreamLock &) = delete;

private:
    SDL_AudioStream *stream_;
};

std::FILE *openDump(const char *path)
{
    return path ? std::fopen(path, "wb") : nullptr;
}

// KLW_SND_DUMP and KLX_VOICE_DUMP: the samples of the music and of the first voice, as they leave the decoder.
std::FILE *dumpOf(i32 player)
{
    // Both files are opened at the first call and stay open, so the tracks that follow are
    // appended. They are raw 16-bit stereo without a header.
    static std::FILE *const music = openDump(Port_GetEnv("KLW_SND_DUMP"));
    static std::FILE *const voice = openDump(Port_GetEnv("KLX_VOICE_DUMP"));
    return player == kMusicPlayer ? music : player == kFirstVoicePlayer ? voice : nullptr;
}

i32 volumePercent(const PortAdxPlayer &player)
{
    if (player.isFighters())
        return player.isFightersVoice() ? gPortVoicePercent : gPortSePercent;
    switch (player.number()) {
    case kMusicPlayer:
        return gPortMusicPercent;
    case kAmbiencePlayer:
        return gPortStagePercent;
    case kFirstVoicePlayer:
    case kLastVoicePlayer:
        return gPortVoicePercent;
    default:
        return gPortSePercent;
    }
}

} // namespace

i32 PortAdxPlayer::number() const
{
    // The number is the place in the table, so this holds only for elements of sPlayers and not
    // for a copy.
    return static_cast<i32>(this - sPlayers);
}

bool PortAdxPlayer::isFighters() const
{
    // Players 16 to 35 belong to the ten fighters, two each. Those from 36 on don't, and
    // volumePercent() treats them as effects.
    return number() >= kAdxFighterPlayers && fighter() < 10;
}

i32 PortAdxPlayer::fighter() const
{
    return (number() - kAdxFighterPlayers) / 2;
}

bool PortAdxPlayer::isFightersVoice() const
{
    // Means something only if isFighters() holds. Player 21, for example, is the voice of fighter
    // (21 - 16) / 2 = 2.
    return number() % 2;
}

bool PortAdxPlayer::isSounding() const
{
    return status == kAdxPlaying && !(sound && PortMa_AtEnd(sound));
}

void PortAdxPlayer::start(const char *file)
{
    char alternate[sizeof(path)];
    file = Adx_AlternateVoice(file, alternate, sizeof(alternate));
    // When the game runs a stretch again, the same start must not take a sound that is still
    // playing back to its beginning. The comparison uses the name after the alternate voice was
    // chosen, as that is what path holds.
    if (gPortResim && isSounding() && !std::strcmp(path, file))
        return;

    stop();
    // Set before anything can fail, so path names the request even without a device or a file.
    std::snprintf(path, sizeof(path), "%s", file);
    if (!Port_AudioDevice())
        return;

    const bool isSong = PortSongs_IsFile(path);
    std::FILE *opened = File_Open(path, "rb");
    if (!opened) {
        std::fprintf(stderr, "klw: sound file not found: %s\n", path);
        return;
    }
    const int first = std::fgetc(opened);
    const bool isAdx = first == 0x80 && std::fgetc(opened) == 0;
    std::fclose(opened);
    if (first == EOF) // an installation has empty files for the lines that its disc lacks
        return;

    // Songs, music and ambience loop as miniaudio sounds. What is neither ADX nor known to
    // PortMa_Format also goes to startStream(), which turns it down.
    const bool started = !isAdx && PortMa_Format(path)
                             ? startSound(isSong || number() == kMusicPlayer || number() == kAmbiencePlayer)
                             : startStream(File_ReadWhole(path).value_or(""), isSong);
    // A failed startStream() can leave a track and a time-stretch behind; stop() frees them.
    if (!started)
        stop();
}

bool PortAdxPlayer::startSound(i32 loop)
{
    PortMaSound *started = PortMa_Start(path, loop);
    if (!started)
        return false;

    PortMa_SetPan(started, pan[0], pan[1]);
    if (paused)
        PortMa_Pause(started, 1);
    {
        // Held for the pointer only: apply_volume() below takes the same mutex, which one thread
        // can't lock twice.
        const std::lock_guard lock(sPlaying);
        sound = started;
    }
    status = kAdxPlaying;
    apply_volume();
    if (Port_GetEnv("KLW_SND_VERBOSE")) {
        std::fprintf(stderr, "adx: player %d: start (miniaudio) %s, loop %d, volume %d, paused %d\n", number(), path,
                     loop, volume.load(), paused);
    }
    return true;
}

bool PortAdxPlayer::startStream(std::string file, bool isSong)
{
    track = AdxTrack::open(std::move(file), isSong).release();
    if (!track) {
        std::fprintf(stderr, "klw: %s is not an ADX file of the kind the game uses\n", path);
        return false;
    }
    if (number() == kMusicPlayer && !Port_GetEnv("KLX_MUSIC_NO_CACHE"))
        track->findLosslessCopy();
    // A new one for each stream, so that no tail or buffered frames of the last file get into this
    // one.
    stretch = new TimeStretch;
    if (gPortMusicFollows < 0)
        gPortMusicFollows = Port_Setting("music_follows_speed", 0);

    const AdxHeader &header = track->header();
    // Two channels even for a mono file, because the track mixes to stereo before the frames reach
    // SDL.
    const SDL_AudioSpec spec{SDL_AUDIO_S16LE, 2, static_cast<int>(header.rate)};
    SDL_AudioStream *created = SDL_CreateAudioStream(&spec, nullptr);
    if (!created) {
        std::fprintf(stderr, "klw: sound stream: %s\n", SDL_GetError());
        return false;
    }
    {
        const std::lock_guard lock(sPlaying);
        stream = created;
    }
    if (Port_GetEnv("KLW_SND_VERBOSE")) {
        std::fprintf(stderr,
                     "adx: player %d: start %s: %d ch, %u Hz, %.1f s, loop %d, volume %d (0.1 dB), paused %d, "
                     "pan %d/%d\n",
                     number(), path, header.channels, header.rate, static_cast<double>(header.samples) / header.rate,
                     header.loops, volume.load(), paused, pan[0], pan[1]);
    }
    if (isFighters()) {
        // Begins at the gain for the present distance; otherwise the sound would glide from the
        // value that the last one left.
        fighterGain = PortAudio_Gain(fighter(), isFightersVoice());
        if (Port_GetEnv("KLW_SND_VERBOSE")) {
            std::fprintf(stderr, "tag stream: actor=%d voice=%d path=%s gain=%.4f\n", fighter(), isFightersVoice(),
                         path, fighterGain);
        }
    }

    // From the last call on, the sound thread uses all this.
    status = kAdxPlaying;
    apply_volume();
    SDL_SetAudioStreamGetCallback(stream, feed, this);
    if (!SDL_BindAudioStream(Port_AudioDevice(), stream))
        std::fprintf(stderr, "klw: sound stream: %s\n", SDL_GetError());
    return true;
}

void PortAdxPlayer::stop()
{
    if (Port_GetEnv("KLW_SND_VERBOSE") && stream) {
        // feed() moves the track on, so its position is read under the lock.
        const StreamLock lock(stream);
        std::fprintf(stderr, "adx: stop player %d at %.1f s, status %d, volume %d; %u callbacks so far\n", number(),
                     track->seconds(), status.load(), volume.load(), sFeedCalls.load());
    } else if (Port_GetEnv("KLW_SND_VERBOSE") && sound) {
        std::fprintf(stderr, "adx: stop player %d (miniaudio), status %d, volume %d\n", number(), status.load(),
                     volume.load());
    }

    // Held to the end, so that apply_volume() on another thread finds either a living stream or
    // none.
    const std::lock_guard lock(sPlaying);
    PortMa_Stop(sound);
    sound = nullptr;
    // Must come before the two deletes below, as feed() uses both the time-stretch and the track.
    SDL_DestroyAudioStream(stream); // the sound thread lets go of the track
    stream = nullptr;
    delete std::exchange(stretch, nullptr);
    delete std::exchange(track, nullptr);
    // Set once the stream is gone, or a last feed() could put kAdxEnded over it.
    status = kAdxStopped;
}

void PortAdxPlayer::setPause(bool pause)
{
    if (Port_GetEnv("KLW_SND_VERBOSE") && pause != (paused != 0))
        std::fprintf(stderr, "adx: player %d pause %d\n", number(), pause);
    if (sound)
        PortMa_Pause(sound, pause);

    const StreamLock lock(stream);
    // The flag and the clearing belong under one lock, or feed() could queue another piece between
    // them. What is cleared has already left the track, so play resumes slightly further on.
    paused = pause;
    if (pause)
        SDL_ClearAudioStream(stream); // silent at once, and not only when the queue is empty
}

void PortAdxPlayer::setPan(i32 channel, i32 value)
{
    {
        const StreamLock lock(stream);
        pan[channel] = value;
    }
    if (sound)
        PortMa_SetPan(sound, pan[0], pan[1]);
}

// Needs a track, so it may be called only while the player has an ADX stream.
ChannelMix PortAdxPlayer::mix() const
{
    return mixChannels(track->header().channels, pan, sMono);
}

float PortAdxPlayer::player_gain() const
{
    if (volume <= kAdxSilence)
        return 0;
    // Tenths of a decibel become a factor: -60 gives 10^(-0.3), about 0.5, and a setting of 80
    // percent makes that 0.4.
    return static_cast<float>(volumePercent(*this) * std::pow(10.0, volume / 200.0) / 100) *
           PortA11y_StreamGain(number());
}

void PortAdxPlayer::apply_volume()
{
    // Callers must not hold sPlaying. The gain is worked out anew each time, so a changed setting
    // needs no more than this call.
    const std::lock_guard lock(sPlaying);
    if (sound)
        PortMa_SetVolume(sound, player_gain());
    if (stream)
        SDL_SetAudioStreamGain(stream, player_gain());
}

// On SDL's sound thread, which holds the stream's lock.
void PortAdxPlayer::feed(void *player, SDL_AudioStream *, int additional, int)
{
    sFeedCalls++;
    auto &self = *static_cast<PortAdxPlayer *>(player);
    // SDL asks in bytes, four to a stereo frame: 4096 bytes are 1024 frames. A piece may be longer
    // than that, and the rest waits in the stream. While paused nothing is put, which SDL plays as
    // silence.
    while (additional > 0 && self.status == kAdxPlaying && !self.paused) {
        const StereoFrames frames = self.nextFrames();
        if (frames.empty()) {
            self.status = kAdxEnded;
            return;
        }
        self.put_pcm(frames);
        additional -= static_cast<int>(frames.size_bytes());
    }
}

StereoFrames PortAdxPlayer::nextFrames()
{
    const bool isMusic = number() == kMusicPlayer || number() == kAmbiencePlayer;
    const i32 speed = isMusic && !gPortMusicFollows ? TimeStretch::kNormalSpeed : Port_SpeedMilli();
    // Taken anew for every piece, so that changes of pan and mono are heard in a playing stream.
    track->mix = mix();
    return stretch->next(*track, speed);
}

void PortAdxPlayer::put_pcm(StereoFrames frames)
{
    if (std::FILE *dump = dumpOf(number())) {
        std::fwrite(frames.data(), 1, frames.size_bytes(), dump);
        std::fflush(dump);
    }
    if (isFighters()) {
        const float target = PortAudio_Gain(fighter(), isFightersVoice());
        // At 48000 Hz this is 1/3840 per frame, so after 0.08 s about 63 percent of the difference
        // is gone.
        const float share = 1 / (track->header().rate * kGainSeconds);
        // The frames may be changed in place, because the time-stretch doesn't read a piece again
        // after handing it out.
        for (StereoFrame &frame : frames) {
            fighterGain += (target - fighterGain) * share;
            // Without this the gain would creep towards its target without settling.
            if (std::abs(target - fighterGain) < kGainStep)
                fighterGain = target;
            frame.left = static_cast<i16>(frame.left * fighterGain);
            frame.right = static_cast<i16>(frame.right * fighterGain);
        }
    }
    SDL_PutAudioStreamData(stream, frames.data(), static_cast<int>(frames.size_bytes()));
}

void ADXT_SetOutputMono(i32 mono)
{
    // ADX streams pick this up with their next piece; miniaudio sounds have to be told separately.
    sMono = mono != 0;
    PortMa_SetMono(mono);
}

/*
 * Drives the stream players in two ways: the first fixture lets a sped-up dummy device decide when
 * a sound ends, while the second turns on counting, so that the end comes after a fixed number of
 * Port_AdxTick calls. Sounds are written into a temporary folder, started, and then judged by the
 * player's state, its stream's gain or the blanks counted. Views, volume percentages and the mode
 * of play are shared state that a test sets before it starts a stream. The rollback tests copy
 * views, disturb the players, put the copies back and expect the sound to follow.
 */
#include "audio/adx.h"
#include "audio/adx/player.h"
#include "audio/device.h"
#include "audio/volume.h"
#include "core/pace.h"
#include "net/match/match.h"
#include "peer/tag_lobby.h"
#include "tests/audio/media.h"
#include "tests/disc/adx.h"
#include "tests/platform/line_server.h"
#include "tests/platform/threads.h"

#include <SDL3/SDL_filesystem.h>
#include <SDL3/SDL_timer.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>

namespace {

using testing::HasSubstr;
using testing::Not;

// A device that plays nowhere, twenty times as fast.
class Adx : public testing::Test {
protected:
    Adx()
    {
        // SDL reads these variables when its audio starts and the device opens, so they must be
        // set before the call below.
        setenv("SDL_AUDIO_DRIVER", "dummy", 1);
        setenv("SDL_AUDIO_DUMMY_TIMESCALE", "0.05", 1);
        setenv("KLW_SOUND", "1", 1);
        Port_AudioDevice();
    }

    // Writes a 440 Hz sine with 32000 samples a second as an ADX file and returns its path.
    std::string tone(const std::string &name, float seconds, bool loops = false) const
    {
        const Bytes file = writeAdx(playSine(440, seconds, 32000), 32000, loops);
        return folder.write(name, {reinterpret_cast<const char *>(file.data()), file.size()});
    }

    // Waits for the sound thread.
    static i32 statusAfter(PortAdxPlayer *player, i32 status)
    {
        comesTrue([=] { return ADXT_GetStat(player) == status; });
        // Read once more after the wait, so that a wait that ran out shows the state the player is
        // really in.
        return ADXT_GetStat(player);
    }

    const TestFolder folder;
};

TEST_F(Adx, GivesOutSixteenPlayersAndTheLastOfThemAgain)
{
    PortAdxPlayer *last = nullptr;
    for (i32 i = 0; i < 16; i++) {
        PortAdxPlayer *next = ADXT_Create(2, nullptr, 0);
        EXPECT_EQ(next, Adx_Player(i));
        last = next;
    }
    // The volume and the endless tone are there to be wiped: when the seventeenth request gets the
    // last player again, it must come back stopped and at volume 0.
    ADXT_SetOutVol(last, -100);
    last->start(tone("tone.adx", 1, true).c_str());
    EXPECT_EQ(ADXT_Create(2, nullptr, 0), last);
    EXPECT_EQ(ADXT_GetStat(last), kAdxStopped);
    EXPECT_EQ(ADXT_GetOutVol(last), 0);
}

TEST_F(Adx, PlaysToTheEndUnlessPaused)
{
    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    // Paused before the start, because half a second lasts only about 25 ms on this device and
    // would be over within the 50 ms delay.
    ADXT_Pause(player, 1);
    player->start(tone("tone.adx", 0.5f).c_str());
    SDL_Delay(50);
    EXPECT_EQ(ADXT_GetStat(player), kAdxPlaying);
    ADXT_Pause(player, 0);
    EXPECT_EQ(statusAfter(player, kAdxEnded), kAdxEnded);
    // A sound that ran out stays in the ended state until this call makes it a stopped one.
    ADXT_Stop(player);
    EXPECT_EQ(ADXT_GetStat(player), kAdxStopped);
}

TEST_F(Adx, PlaysFilesOfTheDisc)
{
    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    ADXT_StartAfs(player, 1, 2069);
    EXPECT_EQ(ADXT_GetStat(player), kAdxPlaying);
    EXPECT_EQ(gPortAdxView[0].blanksLeft, kEndless);
    // Asked for the file that plays, the probe gives a number above 5000. Another file gives -1,
    // and the same file on a silenced player -2.
    EXPECT_GT(Port_AdxStoryProbe(0, 1, 2069), 5000);
    EXPECT_EQ(Port_AdxStoryProbe(0, 1, 2070), -1);
    ADXT_SetOutVol(player, kAdxSilence);
    EXPECT_EQ(Port_AdxStoryProbe(0, 1, 2069), -2);

    // Keeps the next file from running out before the last check, which expects it still to play
    // after the failed request.
    ADXT_Pause(player, 1);
    ADXT_StartFname(player, "wq4usop.adx;1");
    EXPECT_EQ(gPortAdxView[0].blanksLeft, 181);
    ADXT_StartAfs(player, 1, 9999);
    EXPECT_EQ(ADXT_GetStat(player), kAdxPlaying) << "a missing file changes nothing";
}

TEST_F(Adx, SaysWhatItCannotPlay)
{
    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    testing::internal::CaptureStderr();
    const std::string text = folder.write("text.bin", std::string(100, 'x')), missing = folder / "missing";
    player->start(text.c_str());
    player->start(missing.c_str());
    // The empty file is passed over without a message, unlike the other two, and the player is
    // still stopped after all three.
    player->start(folder.write("silent.bin", "").c_str());
    const std::string said = testing::internal::GetCapturedStderr();
    EXPECT_THAT(said, HasSubstr("klw: " + text + " is not an ADX file of the kind the game uses\n"));
    EXPECT_THAT(said, HasSubstr("klw: sound file not found: " + missing + "\n"));
    EXPECT_THAT(said, Not(HasSubstr("silent.bin")));
    EXPECT_EQ(ADXT_GetStat(player), kAdxStopped);
}

TEST_F(Adx, IsAsLoudAsThePlayerAndTheGameWant)
{
    const std::string file = tone("tone.adx", 1, true);
    const auto gainOf = [&](i32 number) {
        Adx_Player(number)->start(file.c_str());
        return SDL_GetAudioStreamGain(Adx_Player(number)->stream);
    };
    // Four different percentages, so that the gain shows which one a player follows: player 35 has
    // the voices' 40 % as 0.4, its neighbour 36 the effects' 30 % as 0.3.
    gPortMusicPercent = 10, gPortStagePercent = 20, gPortSePercent = 30, gPortVoicePercent = 40;
    constexpr std::pair<i32, float> gains[] = {{0, 0.1f}, {1, 0.2f}, {2, 0.3f},  {3, 0.3f},  {4, 0.4f},
                                               {5, 0.4f}, {6, 0.3f}, {16, 0.3f}, {35, 0.4f}, {36, 0.3f}};
    for (const auto &[number, gain] : gains)
        EXPECT_FLOAT_EQ(gainOf(number), gain) << number;

    // Volumes are in tenths of a decibel: -200 is -20 dB, a factor of 0.1, which makes 0.01 of the
    // music's 10 %. With 50 % the same volume gives 0.05.
    ADXT_SetOutVol(Adx_Player(0), -200);
    EXPECT_FLOAT_EQ(SDL_GetAudioStreamGain(Adx_Player(0)->stream), 0.01f);
    gPortMusicPercent = 50;
    // Carries the new percentage to a stream that already plays.
    Port_AudioRefresh();
    EXPECT_FLOAT_EQ(SDL_GetAudioStreamGain(Adx_Player(0)->stream), 0.05f);
    ADXT_SetOutVol(Adx_Player(0), kAdxSilence);
    // Silence has to be exactly 0, not just a very small gain, hence the exact comparison.
    EXPECT_EQ(SDL_GetAudioStreamGain(Adx_Player(0)->stream), 0);
}

TEST_F(Adx, PlaysSongsOfOtherFormats)
{
    // A tenth of a second takes the device about 5 ms, so after a wait of 200 ms it is the pause
    // that explains why the song still plays.
    ffmpeg("-f lavfi -i sine=d=0.1 song.mp3", folder);
    PortAdxPlayer *effect = Adx_Player(2);
    ADXT_Pause(effect, 1);
    effect->start((folder / "song.mp3").c_str());
    SDL_Delay(200);
    EXPECT_EQ(ADXT_GetStat(effect), kAdxPlaying) << "it waits";
    ADXT_Pause(effect, 0);
    EXPECT_EQ(statusAfter(effect, kAdxEnded), kAdxEnded);

    ADXT_Pause(effect, 1);
    ADXT_Pause(effect, 0);
    EXPECT_TRUE(PortMa_AtEnd(effect->sound)) << "the end of a pause doesn't play it again";
}

// Uses no fixture, so nothing here opens a device and the ticks alone must bring the voice to its
// end.
TEST(AdxWithoutDevice, VoicesEndAllTheSame)
{
    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    ADXT_StartAfs(player, 2, 32525);
    i32 blanks = 0;
    // The limit keeps a voice that doesn't end from hanging the test; the last check then fails,
    // as the state is still playing.
    for (; ADXT_GetStat(player) == kAdxPlaying && blanks < 1000; blanks++)
        Port_AdxTick();
    EXPECT_GT(blanks, 30);
    EXPECT_EQ(ADXT_GetStat(player), kAdxEnded);
}

// What online play makes of the same requests: no device decides anything.
class AdxView : public Adx {
protected:
    // The base class has already opened the device by now, but streams are started later, in the
    // tests.
    AdxView() { setenv("KLW_SOUND_TICKS", "1", 1); }

    // Ticks while the stream plays and returns how many ticks that took, at most 1000. A loop
    // therefore gives 1000, and a player that wasn't playing gives 0.
    static i32 blanksUntilEnd(PortAdxPlayer *player)
    {
        i32 blanks = 0;
        for (; ADXT_GetStat(player) == kAdxPlaying && blanks < 1000; blanks++)
            Port_AdxTick();
        return blanks;
    }
};

TEST_F(AdxView, CountsBlanksUntilTheEnd)
{
    // The file holds 32 samples, but the big-endian number at byte 12 claims 480000, which is ten
    // seconds at 48000 a second. The count must follow the header.
    Bytes header = writeAdx(Samples(32), 48000, false);
    const std::string path =
        folder.write("ten seconds.adx",
                     {reinterpret_cast<const char *>(header.set(12, __builtin_bswap32(480000)).data()), header.size()});
    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    view_start(0, path.c_str(), true);
    ADXT_Pause(player, 1);
    // This tick falls into the pause and must not count. Ten seconds are 600 blanks, and the
    // stream ends with the one after them, so 601 are left to count.
    Port_AdxTick();
    ADXT_Pause(player, 0);
    EXPECT_EQ(blanksUntilEnd(player), 601);
    EXPECT_EQ(ADXT_GetStat(player), kAdxEnded);

    view_start(0, tone("loop.adx", 0.1f, true).c_str(), true);
    EXPECT_EQ(blanksUntilEnd(player), 1000);

    // Other formats are counted by their length too: one second is 60 blanks, and one more for the
    // end.
    runTool("sox", "-n -r 48000 second.wav synth 1 sine 440", folder.path());
    view_start(0, (folder / "second.wav").c_str(), true);
    EXPECT_EQ(blanksUntilEnd(player), 61);
}

TEST_F(AdxView, BothSidesCountWithTheDiscsLength)
{
    struct Case {
        const char *path;
        i32 blanks;
    };
    // The disc's length for each path, or 0 where none is known. Leading zeros may be missing from
    // a number, while a sign, a letter, another folder, a longer extension or a bare file name
    // gives 0.
    constexpr Case cases[] = {
        {"data/zuq4us3/00000.bin", 204},
        {"data/zuq4us3/7.bin", 415},
        {"data/zuq4us3/00008.bin", 0},
        {"data/zuq4us9/00000.bin", 0},
        {"data/zuq4us3/x0000.bin", 0},
        {"data/zuq4us3/-1.bin", 0},
        {"disc/DATA/WQ3USED.ADX", 8393},
        {"x/disc/DATA/WQ3USOP.ADX", 5616},
        {"other/WQ3USOP.ADX", 0},
        {"disc/DATA/WQ3USOP.ADXX", 0},
        {"00000.bin", 0},
        {"", 0},
    };
    for (const Case &c : cases)
        EXPECT_EQ(disc_blanks(c.path), c.blanks) << c.path;

    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    std::filesystem::create_directory(folder / "zuq4us3");
    const std::string here = tone("zuq4us3/00003.bin", 0.1f);
    view_start(0, here.c_str(), true);
    // Outside a session the length of the file itself counts: 0.1 seconds are 6 blanks, and one
    // more for the end.
    EXPECT_EQ(blanksUntilEnd(player), 7);

    // From here on both sides must agree, so the disc's 120 blanks replace the 7 of the file at
    // hand.
    sMode = kHost;
    sSession = true;
    testing::internal::CaptureStderr();
    view_start(0, here.c_str(), true);
    EXPECT_EQ(blanksUntilEnd(player), 120);
    // The second start must not warn again, which is why the captured text is compared as a whole.
    view_start(0, here.c_str(), true);
    EXPECT_EQ(
        testing::internal::GetCapturedStderr(),
        "klw: net: a sound stream here is not the original's length (7 blanks, the original 120): the match counts "
        "with the original's\n");
    // A file that can't be played here is still counted with the disc's length, or the two sides
    // would part.
    ADXT_StartAfs(player, 3, 1);
    EXPECT_EQ(blanksUntilEnd(player), 212) << "missing here";
}

// Which of these files is heard depends on the player's own choice of voices.
TEST_F(AdxView, ALineThatTheDiscLacksLastsAsLongForBothSides)
{
    std::filesystem::create_directory(folder / "zuq4us0");
    tone("zuq4us0/40145.bin", 1);
    setenv("KLW_DATA", folder.path().c_str(), 1);
    // The added lines are looked for beside the program, not in the test's folder, so they have to
    // be removed again at the end.
    const std::filesystem::path program = SDL_GetBasePath(), lines = program / "qvo/audio/morvek";
    std::filesystem::create_directories(lines);
    for (const auto &[language, seconds] : {std::pair{"english", 0.5f}, {"spanish", 0.5f}, {"japanese", 2.0f}})
        std::filesystem::copy_file(tone(language, seconds), lines / (std::string(language) + ".adx"));

    sMode = kHost;
    sSession = true;
    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    for (const i32 alternate : {0, 1}) {
        sVoiceAlt = alternate != 0;
        ADXT_StartAfs(player, 0, 40196);
        EXPECT_EQ(std::filesystem::path(player->path).parent_path(), lines);
        EXPECT_STREQ(gPortAdxView[0].path, player->path);
        // The files played last 0.5 or 2 seconds, which would be 31 or 121 blanks. Both choices
        // must give 61 instead, as for the one second of zuq4us0/40145.bin.
        EXPECT_EQ(blanksUntilEnd(player), 61);
    }
    std::filesystem::remove_all(program / "qvo");
}

// The battle of a room must go on for all at the same time.
TEST_F(AdxView, ALineLastsAsLongInBothLanguagesOfARoom)
{
    std::filesystem::create_directory(folder / "zuq4us0");
    // One line in two languages, of two seconds and of one. Each is played when asked for, but
    // both count the 61 blanks of the shorter.
    const std::pair<i32, std::string> lines[] = {{100, tone("zuq4us0/00100.bin", 2)},
                                                 {25100, tone("zuq4us0/25100.bin", 1)}};
    setenv("KLW_DATA", folder.path().c_str(), 1);
    // The handler does nothing with what it gets, since being connected is enough for the counts
    // to follow the room.
    const LineServer room([](Line &) {}, nullptr, 0);
    ASSERT_TRUE(Port_TagConnect(("127.0.0.1:" + std::to_string(room.port())).c_str()));

    PortAdxPlayer *player = ADXT_Create(2, nullptr, 0);
    for (const auto &[file, path] : lines) {
        ADXT_StartAfs(player, 0, file);
        EXPECT_EQ(player->path, path) << "the player's own language";
        EXPECT_EQ(blanksUntilEnd(player), 61);
    }

    // The disc may lack the second language's line, which is then an empty file.
    for (const std::string &path : {tone("zuq4us0/00101.bin", 1), folder.write("zuq4us0/25101.bin", "")}) {
        // The empty file must not pass for the shorter of the two, or the line would end at once.
        view_start(0, path.c_str(), true);
        EXPECT_EQ(blanksUntilEnd(player), 61) << path;
    }

    std::filesystem::create_directories(folder / "mods/zuq4us0");
    tone("zuq4us0/00102.bin", 1);
    // The own copy lasts two seconds and is what this player hears, but the count stays with the
    // one-second file that it replaces.
    const std::string own = tone("mods/zuq4us0/00102.bin", 2);
    ADXT_StartAfs(player, 0, 102);
    EXPECT_EQ(player->path, own) << "only this player has it";
    EXPECT_EQ(blanksUntilEnd(player), 61);
}

TEST_F(AdxView, RestoredViewsAreHeard)
{
    // Longer than the game's own records were.
    const std::string path = tone(std::string(150, 'a') + "/" + std::string(150, 'b') + ".adx", 1, true);
    PortAdxPlayer *music = ADXT_Create(2, nullptr, 0);
    music->start(path.c_str());
    view_start(0, path.c_str(), true);
    ADXT_SetOutVol(music, -100);
    ADXT_SetOutPan(music, 0, 5);
    const PortAdxView kept = gPortAdxView[0];

    ADXT_Stop(music);
    ADXT_SetOutVol(music, 0);
    ADXT_SetOutPan(music, 0, 0);
    // No view asks for this sound, so the resync has to stop it.
    Adx_Player(7)->start(path.c_str());

    gPortAdxView[0] = kept;
    // The player now has another volume and pan and is stopped, so what is checked below can only
    // come from the view put back above.
    Port_AdxResync();
    EXPECT_EQ(music->status, kAdxPlaying);
    EXPECT_EQ(music->path, path);
    EXPECT_EQ(music->volume, -100);
    EXPECT_EQ(music->pan[0], 5);
    EXPECT_EQ(Adx_Player(7)->status, kAdxStopped);

    // A rollback that plays it again leaves it alone.
    SDL_AudioStream *stream = music->stream;
    // Marks a blank that runs again. A start of the file that already plays must then keep its
    // stream, as a new one would begin the music anew.
    gPortResim = 1;
    music->start(path.c_str());
    EXPECT_EQ(music->stream, stream);
}

TEST_F(AdxView, AShoutIsHeardAgainInABlankThatRunsAgain)
{
    PortAdxPlayer *voice = ADXT_Create(2, nullptr, 0);
    const std::string shout = tone("shout.adx", 0.1f);
    voice->start(shout.c_str());
    ASSERT_TRUE(comesTrue([&] { return voice->status == kAdxEnded; }));
    // Keeps the shout, once started again, from running out before its state is read. Since it had
    // ended, the repeated start plays it anew, unlike music that is still playing.
    ADXT_Pause(voice, 1);
    gPortResim = 1;
    voice->start(shout.c_str());
    EXPECT_EQ(voice->status, kAdxPlaying);
}

// The right line has ended meanwhile, and nobody hears its rest.
TEST_F(AdxView, ALineThatAWrongGuessStartedStops)
{
    PortAdxPlayer *voice = ADXT_Create(2, nullptr, 0);
    const std::string right = tone("right.adx", 0.1f), wrong = tone("wrong.adx", 1, true);
    view_start(0, right.c_str(), true);
    blanksUntilEnd(voice);
    voice->start(wrong.c_str());
    // The view belongs to the right line, which has run out, while the player still plays the
    // endless wrong one. With no running view behind it, that sound must stop here.
    PortSe_RunAgainEnds(1, 2);
    EXPECT_EQ(voice->status, kAdxStopped);
}

// The music must not stay faded out, or another, because of an end of the battle that never came.
TEST_F(AdxView, ARollbackTakesBackWhatStreamsDid)
{
    PortAdxPlayer *music = ADXT_Create(2, nullptr, 0), *voice = ADXT_Create(2, nullptr, 0);
    ADXT_StartAfs(music, 1, 2069);
    ADXT_SetOutVol(music, -100);
    const std::string path = music->path;
    // The voice hasn't played yet when its view is copied, so a rollback has to silence whatever
    // it starts later.
    const PortAdxView kept[] = {gPortAdxView[0], gPortAdxView[1]};
    // The views must be back before the call that brings the players in line with them.
    const auto rollBack = [&] {
        std::ranges::copy(kept, gPortAdxView);
        PortSe_RunAgainEnds(1, 2);
    };

    SDL_AudioStream *stream = music->stream;
    ADXT_SetOutVol(music, -400);
    ADXT_Pause(music, 1);
    ADXT_StartAfs(voice, 1, 2069);
    rollBack();
    EXPECT_EQ(music->stream, stream) << "it goes on";
    // The volume of -100 is back, which is -10 dB or a factor of about 0.316; the later -400 is
    // gone.
    EXPECT_FLOAT_EQ(SDL_GetAudioStreamGain(stream), std::pow(10.0f, -0.5f));
    EXPECT_FALSE(music->paused);
    EXPECT_EQ(voice->status, kAdxStopped);

    // After another file or a stop the old stream needn't survive, so these rollbacks are judged
    // by path and state.
    ADXT_StartAfs(music, 2, 32525);
    EXPECT_NE(music->path, path);
    rollBack();
    EXPECT_EQ(music->path, path);
    ADXT_Stop(music);
    rollBack();
    EXPECT_EQ(music->status, kAdxPlaying);
}

TEST_F(AdxView, VoicesOfTheOtherLanguage)
{
    struct Case {
        const char *asked, *played;
    };
    // How far apart the two languages lie depends on the range: 25100 becomes 100, but 65060
    // becomes 65004. The files 25001 and 25200 stay as they are, because their counterparts are
    // missing and empty.
    constexpr Case cases[] = {
        {"zuq4us0/25100.bin", "zuq4us0/00100.bin"}, {"zuq4us0/25001.bin", "zuq4us0/25001.bin"},
        {"zuq3us2/31372.bin", "zuq3us2/30000.bin"}, {"zuq3us2/48874.bin", "zuq3us2/32774.bin"},
        {"zuq3us2/65060.bin", "zuq3us2/65004.bin"}, {"zuq4us0/25200.bin", "zuq4us0/25200.bin"},
    };
    for (const char *name : {"zuq4us0/00100.bin", "zuq3us2/30000.bin", "zuq3us2/32774.bin", "zuq3us2/65004.bin"})
        tone(name, 1);
    folder.write("zuq4us0/00200.bin", ""); // as an installation has what its disc lacks
    char buffer[512];
    for (const Case &c : cases) {
        const std::string asked = folder / c.asked;
        // From the second case on sVoiceAlt is still set here, so it is the mode alone that leaves
        // the path unchanged.
        sMode = kOffline;
        EXPECT_EQ(Adx_AlternateVoice(asked.c_str(), buffer, sizeof(buffer)), asked);
        sMode = kHost;
        sVoiceAlt = true;
        EXPECT_EQ(Adx_AlternateVoice(asked.c_str(), buffer, sizeof(buffer)), folder / c.played);
    }
}

} // namespace

/*
 * Checks how loud a fighter is at a distance, who counts as alive and whose voice is heard.
 * publish() hands a made-up world to PortAudio_World, from which the gains and the living are then
 * asked. FighterBanks gives the shared bank and a fighter's own bank different sample rates, so
 * the rate of the voice that starts tells which bank it came from.
 */
#include "audio/tag_sound.h"

#include "core/math/types.h"
#include "sound/commands.h"
#include "tests/audio/effects.h"
#include "tests/run/folder.h"

#include <array>

namespace {

constexpr i32 kVoices = 16;

// Fighters stand on a line, the first one at 0.
void publish(std::vector<float> places, i32 secondView = -1, std::vector<i32> alive = std::vector<i32>(11, 1))
{
    std::vector<Vec4> positions;
    for (const float place : places)
        positions.push_back({Real(place), 0.0_r, 0.0_r, 0.0_r});
    PortAudio_World(1, 0, secondView, static_cast<i32>(places.size()), positions.data(), alive.data());
}

TEST(TagSound, FadesWithTheDistance)
{
    constexpr i32 effect = 0, voice = 1;
    // Voices fade out at 120 and effects at 160. 85 is halfway between 10, where an effect is
    // still full, and 160, hence 0.5.
    const struct {
        float place;
        i32 kind;
        float gain;
    } cases[] = {{5, voice, 1},   {64, voice, 0.5f},  {120, voice, 0},
                 {10, effect, 1}, {85, effect, 0.5f}, {160, effect, 0}};
    for (const auto &c : cases) {
        publish({0, c.place});
        EXPECT_NEAR(PortAudio_Gain(1, c.kind), c.gain, 1e-5) << c.place;
    }
    // Fighter 1 is 159 from the first viewer, where a voice is silent, but 9 from the second.
    publish({0, 159, 150}, 2);
    EXPECT_NEAR(PortAudio_Gain(1, voice), 1, 0.01) << "the second viewer is near";
    EXPECT_EQ(PortAudio_Gain(3, voice), 1) << "there is no such fighter";
}

TEST(TagSound, AWorldThatIsTooLargeIsOff)
{
    // Eleven are too many: fighter 1 is far away and marked dead, yet is heard in full and counts
    // as alive.
    publish(std::vector<float>(11, 500), -1, std::vector<i32>(11));
    EXPECT_EQ(PortAudio_Gain(1, 0), 1);
    EXPECT_EQ(PortAudio_Alive(1), 1);
    publish({0, 500}, -1, {1, 0});
    EXPECT_EQ(PortAudio_Alive(0), 1);
    EXPECT_EQ(PortAudio_Alive(1), 0);
}

class FighterBanks : public EffectsTest {
protected:
    static constexpr i32 kFile = 68800;

    FighterBanks()
    {
        setenv("KLW_DATA", folder.path().c_str(), 1);
        writeBank(2000);
        load(kVoices, SoundBank().add(0, {sound, 1000, true}).write());
    }

    void writeBank(u16 rate)
    {
        const Bytes bank = SoundBank().add(0, {sound, rate, true}).add(1, {sound, rate}).write();
        folder.write("zuq4us0/00000.bin", {reinterpret_cast<const char *>(bank.data()), bank.size()});
    }

    // Returns the sample rate that is heard, or 0.
    static double play(i32 fighter)
    {
        Snd_Reset();
        Port_SeBind(Snd_PlaySe(kVoices, 0), fighter);
        Snd_Update();
        // step is how far the sample advances per mixed sample, so a rate of 2000 comes back as
        // 2000 / kMixRate * kMixRate.
        return sVoices[0].active ? sVoices[0].step * kMixRate : 0;
    }

    TestFolder folder;
    Samples sound = playSine(100, 0.1f, 2000);
};

TEST_F(FighterBanks, GiveAFighterItsOwnVoice)
{
    Port_SeActorFile(3, kFile);
    EXPECT_DOUBLE_EQ(play(3), 2000);
    EXPECT_DOUBLE_EQ(play(4), 1000);
    EXPECT_DOUBLE_EQ(play(10), 1000) << "nobody's";
    EXPECT_TRUE(Port_SeActorLoop(3, 0));
    EXPECT_FALSE(Port_SeActorLoop(3, 1));
    EXPECT_FALSE(Port_SeActorLoop(3, 2));
    EXPECT_FALSE(Port_SeActorLoop(4, 0));

    writeBank(3000);
    Port_SeActorFile(3, kFile);
    EXPECT_DOUBLE_EQ(play(3), 2000) << "it is loaded already";
    Port_SeActorFile(4, kFile);
    EXPECT_DOUBLE_EQ(play(4), 3000);
}

// Some of the disc's files are empty.
TEST_F(FighterBanks, AFighterWithoutAVoiceIsSilent)
{
    Port_SeActorFile(3, kFile);
    Port_SeActorFile(3, kFile + 1); // missing
    // The missing file takes the place of the good one: silence, not the former 2000 or the shared
    // 1000.
    EXPECT_EQ(play(3), 0);
    folder.write("zuq4us0/00000.bin", std::string(1000, 'x'));
    Port_SeActorFile(4, kFile);
    EXPECT_EQ(play(4), 0);
    EXPECT_FALSE(Port_SeActorLoop(4, 0));
    Port_SeActorFile(10, kFile);
    EXPECT_DOUBLE_EQ(play(10), 1000);
}

TEST_F(FighterBanks, ALoopEndsWithItsFighter)
{
    publish({0, 5}, -1, {1, 1});
    play(1);
    EXPECT_EQ(countSounding(5000), 5000);
    publish({0, 5}, -1, {1, 0});
    // His death ends the loop, which would otherwise sound through the whole count as before.
    EXPECT_LT(countSounding(5000), 1000);
}

} // namespace

// What is filmed: entrances, victories, changes of form, rushes, and flights over the stages. Some are on no disc.
#include "cameras/demo_camera.h"
#include "tests/disc/archive.h"
#include "tests/disc/cuts.h"
#include "tests/disc/themes/entries.h"

#include <cmath>
#include <numbers>

namespace {

// Replaces the camera films in archives of the disc: in the packs and effects of characters, in
// fighters' models and in stages. A take is written as a run between two drawn views, then its
// channels are changed in place. Three takes at a time are laid over the entries that held films,
// and the archive around them is written anew, from the inside out where one lies within another.
constexpr i32 kTakes = 3; // wherever there are any

CameraView drawView(ThemeDraw &d, float farthest)
{
    constexpr float kHalfTurn = std::numbers::pi_v<float>;

    float round = 0, distance = farthest, height = 0;
    d.set(&round, d.between(-kHalfTurn, kHalfTurn));
    d.set(&distance, d.between(farthest / 4, farthest));
    // Drawn from the distance just set, so a view is never higher than half its distance.
    d.set(&height, d.between(0.f, distance / 2));
    const float x = distance * std::sin(round), z = distance * std::cos(round);
    // Turns the view towards the middle: at a quarter turn x is the distance and z about 0, which
    // gives minus a quarter turn.
    return {{x, -height, z}, std::atan2(-x, -z)};
}

// A channel may begin late, end early, jump to its last value or not be there.
void drawChannels(ThemeDraw &d, Bytes *take)
{
    auto *film = reinterpret_cast<CamAnim *>(take->data());
    // Places are counted from the start of the take, so these pointers hold only while it is not
    // resized.
    const auto at = [take]<class T>(const Ref<T> &place) {
        return reinterpret_cast<T *>(take->data() + place.address());
    };
    const float length = float(film->length);
    for (i32 i = 0; i < film->channelCount; i++) {
        CamAnim::Channel *channel = at(film->channels) + i;
        CamAnim::Key *keys = at(channel->keys);
        d.set(&keys[0].time, d.chance(70) ? 0.f : d.between(0.f, length / 3));
        // The second key stays behind the first: of 600 frames, one comes by 200 and the other
        // from 300 on.
        d.set(&keys[1].time, d.chance(70) ? length : d.between(length / 2, length));
        d.set(&keys[0].flags, d.chance(80) ? 0 : i32{CamAnim::Key::kHolds});
        // About 5 of 100 channels have no key at all, and as many have just the first.
        d.set(&channel->keyCount, d.chance(90) ? 2 : d.between(0, 1));
    }
}

Bytes drawTake(ThemeDraw &d, float farthest)
{
    bool isThere = false;
    float frames = 160;
    d.set(&isThere, d.chance(80));
    d.set(&frames, d.chance(10) ? d.between(0.f, 2.f) : d.between(2.f, 600.f));
    const CameraView from = drawView(d, farthest), to = drawView(d, farthest);
    Bytes take = writeCameraRun(frames, from, to);
    drawChannels(d, &take);
    // A take that is not there still fills its place with an empty entry, so the others keep their
    // numbers.
    return isThere ? take : Bytes();
}

std::vector<Bytes> drawTakes(ThemeDraw &d, float farthest)
{
    std::vector<Bytes> takes;
    for (i32 i = 0; i < kTakes; i++)
        takes.push_back(drawTake(d, farthest));
    return takes;
}

// Entries are counted from 1.
void replace(Bytes *archive, u32 first, const std::vector<Bytes> &contents)
{
    std::vector<Bytes> entries = readArchive(*archive);
    // Overwrites and adds nothing, so the archive must be long enough: three takes at 37 need 39
    // entries.
    std::ranges::copy(contents, entries.begin() + first - 1);
    *archive = writeArchive(entries);
}

void filmMoves(OtherDisc &disc, ThemeDraw &d, i32 character)
{
    constexpr i32 kPacks = 4150, kChanges = 3;
    constexpr i32 kEffects = 5400, kOwnEffects = 6, kRushes = 8;
    constexpr float kFarthest = 80;

    if (disc.file(kPacks + character).size())
        replace(&disc.file(kPacks + character), kChanges, {writeArchive(drawTakes(d, kFarthest))});
    Bytes *effects = &disc.file(kEffects + character);
    if (!effects->size())
        return;
    // The takes form entry 8 of the archive that is itself entry 6 of the effects.
    Bytes own = readArchive(*effects)[kOwnEffects - 1];
    replace(&own, kRushes, {writeArchive(drawTakes(d, kFarthest))});
    replace(effects, kOwnEffects, {own});
}

void drawAllTakes(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kCharacters = 250, kPoses = 37;
    constexpr i32 kFirstStage = 1523, kFirstSplitStage = 1622, kStages = 35, kFlights = 3;
    constexpr float kFarFromPose = 60, kFarOverStage = 400;

    for (i32 character = 0; character < kCharacters; character++)
        filmMoves(disc, d, character);
    // Here the takes are three entries of their own, not one archive as in filmMoves().
    for (const i32 model : fighterModels(disc))
        replace(&disc.file(model), kPoses, drawTakes(d, kFarFromPose));
    for (i32 stage = 0; stage < kStages; stage++) {
        for (const i32 first : {kFirstStage, kFirstSplitStage})
            replace(&disc.file(first + stage), kFlights, drawTakes(d, kFarOverStage));
    }
}

const DiscTheme takes("takes", drawAllTakes);

} // namespace

// What plays on the bracket: the fighters who meet, the one who wins, and the guide who talks about them.
#include "menus/clips.h"
#include "menus/select/reel.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kChipSlots[2] = {1, 4}; // in the pictures of a match

// Works for both ways of getting a picture: MenuPicture_Load for one that is needed at once, and
// unpacking for one that was requested earlier and has arrived.
void showFaces(BracketWork *bracket, TexSet *load(MenuPicture *picture, i32 file))
{
    for (i32 slot = 0; slot < 2; slot++) {
        const TexSet *set = load(&bracket->faces[slot], kFirstFace + Bracket_GetEntrant(bracket, slot)->fighter);
        bracket->resultTextures[kResultFaces[slot]] = TexSet_Get(set, 0);
    }
}

void requestFaces(BracketWork *bracket)
{
    // Requests still open are dropped first, so that the wait in Bracket_UpdateImages is for these
    // two faces.
    File_CancelRequests();
    for (i32 slot = 0; slot < 2; slot++) {
        // The slots are emptied while the new faces load, so the result movie can't show those of
        // the match before.
        bracket->resultTextures[kResultFaces[slot]] = nullptr;
        MenuPicture_Request(&bracket->faces[slot], kFirstFace + Bracket_GetEntrant(bracket, slot)->fighter);
    }
}

void startMatchMovie(BracketWork *bracket, i32 movie, FlashTextures textures, const char *label)
{
    for (i32 slot = 0; slot < 2; slot++) {
        BracketEntrant *entrant = Bracket_GetEntrant(bracket, slot);
        // Stays set until updateVictory takes it from both entrants, after the battle.
        entrant->flags |= BracketEntrant::kFighting;
        textures[kChipSlots[slot]] = Reel_GetIcon(bracket->chips, entrant->fighter);
    }
    // The offset is the negated position of the match: a view at x 200 gives -200, which brings
    // that place to the left edge.
    bracket->viewOffset = Real(-Bracket_GetViewX(bracket->matches[bracket->match].view));
    FlashPlayer *player = &bracket->players[movie];
    Flash_SetFlag(player, FlashPlayer::kHidden, 0);
    Flash_Play(player, 1);
    Flash_GotoLabel(player, label, 1);
}

// Which of the guide's faces says which lines, and which guide speaks where there are two.
struct Talker {
    // Both ends belong to the range. The ranges don't overlap, so the first hit in
    // Bracket_SetTalker is the only one.
    i32 first, last;
    i32 face;
    i32 speaker;
};
constexpr i32 kSame = -1;
constexpr Talker kTalkers[] = {
    {77, 84, 0, kSame},   {85, 85, 1, kSame},   {86, 92, 0, kSame},   {93, 94, 1, kSame},   {95, 121, 0, kSame},
    {125, 125, 0, kSame}, {145, 152, 0, kSame}, {153, 154, 1, kSame}, {155, 155, 0, kSame}, {156, 156, 1, kSame},
    {157, 158, 0, kSame}, {205, 207, 0, 1},     {208, 208, 1, 1},     {209, 209, kSame, 0}, {210, 211, 0, 1},
    {212, 212, 1, 1},     {213, 214, 0, 1},     {215, 215, kSame, 0}, {216, 230, 0, 1},     {245, 245, 1, 1},
};

void setFace(BracketWork *bracket, i32 face)
{
    constexpr i32 kSlots = 3; // of each face
    // Both faces are cleared and then one is filled, so that two are never set together. Face 1
    // takes slots 3 to 5 and leaves 0 to 2 empty.
    std::fill_n(bracket->guideTextures, 2 * kSlots, nullptr);
    TourGuide_SetFace(bracket->guideTextures + kSlots * face, bracket->guideFaces[face], true);
    bracket->guides.face = face;
}

} // namespace

void Bracket_SetChipTex(BracketWork *bracket)
{
    constexpr i32 kFirstSlot = 6, kOtherSlots = 8;
    // The first entrant has slot 6, and the others follow from 8 + 1 = 9 on; 7 and 8 are left out.
    for (i32 i = 0; i < kBracketEntrants; i++)
        bracket->bracketTextures[i ? kOtherSlots + i : kFirstSlot] =
            Reel_GetIcon(bracket->chips, bracket->entrants[i].fighter);
}

// Gets the faces in one go, without the steps of Bracket_UpdateImages, when a tournament is
// resumed.
void Bracket_LoadImages(BracketWork *bracket)
{
    showFaces(bracket, MenuPicture_Load);
}

// Takes one step of the loading per call: request, wait, unpack, idle. It has to be called on
// every frame, since runFrame doesn't let the screen end before the loader is idle again.
void Bracket_UpdateImages(BracketWork *bracket)
{
    switch (bracket->loader) {
    case kFacesRequested:
        requestFaces(bracket);
        bracket->loader = kFacesLoading;
        break;
    case kFacesLoading:
        if (File_UpdateRequests())
            bracket->loader = kFacesLoaded;
        break;
    case kFacesLoaded:
        showFaces(bracket, [](MenuPicture *picture, i32) { return MenuPicture_Unpack(picture); });
        bracket->flags |= BracketWork::kFacesShown;
        bracket->loader = kFacesIdle;
        break;
    default:
        break;
    }
}

void Bracket_StartVs(BracketWork *bracket)
{
    const i32 versus = bracket->matches[bracket->match].versus;
    // The faces for the result movie are requested now, so that they load while the versus movie
    // plays.
    bracket->loader = kFacesRequested;
    bracket->flags |= BracketWork::kVersusRuns;
    // The labels count from 1, so versus 0 plays "fr_vs_action_1".
    startMatchMovie(bracket, kMovieVersus, bracket->versusTextures, Clip_Number("fr_vs_action_%d", versus + 1).text);
}

void Bracket_StartWin(BracketWork *bracket)
{
    // The winner in slot 1 has the movies for the right side, the one in slot 0 those for the
    // left.
    const char *format = bracket->winnerSlot ? "fr_win_action_%dR" : "fr_win_action_%dL";
    const i32 victory = bracket->matches[bracket->match].victory;
    bracket->flags |= BracketWork::kVictoryRuns;
    startMatchMovie(bracket, kMovieVictory, bracket->victoryTextures, Clip_Number(format, victory + 1).text);
}

void Bracket_SetTalker(BracketWork *bracket, i32 line)
{
    const Talker *talker = std::find_if(std::begin(kTalkers), std::end(kTalkers),
                                        [=](const Talker &t) { return t.first <= line && line <= t.last; });
    // A line outside the table, such as 122, changes neither face nor speaker.
    if (talker == std::end(kTalkers))
        return;
    if (talker->face != kSame)
        setFace(bracket, talker->face);
    if (talker->speaker != kSame)
        bracket->guides.speaker = talker->speaker;
}

void Bracket_ScrollOut(BracketWork *bracket)
{
    constexpr i32 kOutside = 512, kFrames = 30;
    // From an offset of -200 there are 712 to go, which makes 712 / 30 = 23 a frame. The fraction
    // is cut off, so it can take a little longer than 30 frames.
    bracket->scrollStep = i32(Real(kOutside) - bracket->viewOffset) / kFrames;
    bracket->flags |= BracketWork::kScrolls;
}

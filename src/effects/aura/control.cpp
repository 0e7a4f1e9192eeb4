// How an aura comes, flares up and goes.
#include "effects/aura/aura.h"
#include "effects/fighter/aura.h"

#include <algorithm>

static constexpr Real kBurstScale = 1.2_r;

// An aura without kEftAlive counts as absent here; EftAura_SetLevel and EftAura_CommandAlt reach
// it all the same, as they search directly.
static EftAuraWork *findActive(i32 fighter)
{
    EftAuraWork *aura = EftAura_Find(fighter);
    return aura && aura->flags & kEftAlive ? aura : nullptr;
}

// Clearing the count here gives each peak its full length.
static void setBurst(EftAuraWork *aura, EftAuraWork::Burst burst)
{
    aura->burst = burst;
    aura->peakFrames = 0.0_r;
}

// kEnds is final: a later kAuraComeBack or kAuraGiveWay can't replace it.
static void setFade(EftAuraWork *aura, EftAuraWork::Fade fade)
{
    if (aura->fade != EftAuraWork::kEnds)
        aura->fade = fade;
}

// Leaves an aura of sparks alone as it is, and a second call changes nothing. kCalm freezes the
// burst level and scale where they are, since updateBurst() does nothing in that state.
static void fadeAway(EftAuraWork *aura)
{
    if (aura->flags & EftAuraWork::kSparksAlone || aura->fade == EftAuraWork::kEnds)
        return;
    aura->fade = EftAuraWork::kEnds;
    setBurst(aura, EftAuraWork::kCalm);
}

static void burst(EftAuraWork *aura)
{
    setBurst(aura, EftAuraWork::kPeaks);
    aura->burstScale = kBurstScale;
    aura->burstLevel = 1.0_r;
}

void EftAura_Command(i32 fighter, i32 command)
{
    if (command == kAuraStart)
        EftAura_Begin(fighter, true);
    EftAuraWork *aura = findActive(fighter);
    if (!aura)
        return;
    switch (command) {
    case kAuraFadeOut:
        fadeAway(aura);
        break;
    case kAuraFlare:
        setBurst(aura, EftAuraWork::kRises);
        break;
    case kAuraFlareEnd:
        setBurst(aura, EftAuraWork::kFalls);
        break;
    case kAuraBurst:
        burst(aura);
        break;
    case kAuraComeBack:
        setFade(aura, EftAuraWork::kFadesIn);
        break;
    case kAuraGiveWay:
        setFade(aura, EftAuraWork::kFadesOut);
        break;
    // Ends the aura at once, without the fade that kAuraFadeOut goes through; flags not named here
    // are dropped.
    case kAuraEnd:
        // Its last frame isn't another first one.
        aura->flags = EftAuraWork::kFinished | (aura->flags & (EftAuraWork::kHasMoved | EftAuraWork::kHasSparks));
        break;
    }
}

void EftAura_CommandAlt(i32 fighter, i32 command)
{
    if (command == kSparksStart)
        EftAura_Begin(fighter, false);
    EftAuraWork *aura = EftAura_Find(fighter);
    if (!aura)
        return;
    // Flames born from now on have a size again, as getFlags() gives them kHasNoSize only while
    // kSparksAlone is set.
    if (command == kSparksGetFlames && aura->flags & kEftAlive && aura->fade != EftAuraWork::kEnds)
        aura->flags &= ~EftAuraWork::kSparksAlone;
    if (command == kSparksEnd)
        aura->flags |= EftAuraWork::kFinished;
}

void EftAura_SetLevel(i32 fighter, Real level)
{
    if (EftAuraWork *aura = EftAura_Find(fighter))
        aura->level = level;
}

i32 EftAura_IsVisible(i32 fighter)
{
    const EftAuraWork *aura = findActive(fighter);
    return aura && aura->visibility > 0.0_r;
}

i32 EftAura_IsBurstRising(i32 fighter)
{
    // The second search can't fail, since a visible aura was just found.
    return EftAura_IsVisible(fighter) && EftAura_Find(fighter)->burst == EftAuraWork::kRises;
}

static EftAuraWork *findOfFirstTwo(i32 fighter)
{
    return fighter < 2 ? findActive(fighter) : nullptr;
}

void EftAura_Show(i32 fighter)
{
    if (EftAuraWork *aura = findOfFirstTwo(fighter))
        aura->flags &= ~EftAuraWork::kHidden;
}

void EftAura_Hide(i32 fighter)
{
    if (EftAuraWork *aura = findOfFirstTwo(fighter))
        aura->flags |= EftAuraWork::kHidden;
}

// A rise takes seven updates from 0 to 1 and then holds until a command changes it. A peak lasts
// for the peakFrames of the parameters, then starts the fall and with it the dip in alpha and
// size. The fall lowers the level by 0.1 an update; in the one that reaches 0, the scale also
// drops from 1.2 to 1.0 and the burst becomes calm.
static void updateBurst(EftAuraWork *aura)
{
    switch (aura->burst) {
    case EftAuraWork::kCalm:
        break;
    case EftAuraWork::kRises:
        aura->burstLevel = std::min(aura->burstLevel + 0.15_r, 1.0_r);
        aura->burstScale = kBurstScale;
        break;
    case EftAuraWork::kPeaks:
        aura->burstLevel = 1.0_r;
        aura->peakFrames += 1.0_r;
        if (gEftAuraPrm->peakFrames <= aura->peakFrames) {
            setBurst(aura, EftAuraWork::kFalls);
            aura->alpha.falls = aura->size.falls = true;
        }
        break;
    case EftAuraWork::kFalls:
        aura->burstLevel = std::max(aura->burstLevel - 0.1_r, 0.0_r);
        if (aura->burstLevel > 0.0_r)
            break;
        aura->burstScale = std::max(aura->burstScale - 0.2_r, 1.0_r);
        if (aura->burstScale <= 1.0_r)
            aura->burst = EftAuraWork::kCalm;
        break;
    }
}

// Falls evenly but grows ever faster, as growFrames sets an acceleration and not a duration: with
// 10, starting from rest at 0, the value goes 0.1, 0.3, 0.6, 1.0 and is back after four updates.
static void regrow(EftAuraWork::Regrowth *now, const EftAuraPrm::Regrowth &parameters)
{
    if (now->falls) {
        now->value = std::max(now->value - 1.0_r / parameters.fallFrames, 0.0_r);
        if (now->value <= 0.0_r)
            *now = {};
    } else if (now->value < 1.0_r) {
        now->speed += 1.0_r / parameters.growFrames;
        now->value += now->speed;
        if (now->value >= 1.0_r)
            *now = {false, 1.0_r, 0.0_r};
    }
}

static void fade(EftAuraWork *aura)
{
    if (aura->fade == EftAuraWork::kSteady)
        return;
    if (aura->fade == EftAuraWork::kFadesIn) {
        aura->visibility = std::min(aura->visibility + 1.0_r / gEftAuraPrm->fadeIn, 1.0_r);
        if (aura->visibility >= 1.0_r)
            aura->fade = EftAuraWork::kSteady;
        return;
    }
    // kFadesOut and kEnds share this part. At 0 only kEnds finishes the aura; after kFadesOut it
    // stays, unseen and steady, so that kAuraComeBack can bring it back.
    aura->visibility = std::max(aura->visibility - 1.0_r / gEftAuraPrm->fadeOut, 0.0_r);
    if (aura->visibility > 0.0_r)
        return;
    if (aura->fade == EftAuraWork::kEnds)
        aura->flags |= EftAuraWork::kFinished;
    aura->fade = EftAuraWork::kSteady;
}

// Nodes not yet filled get their flames first. The burst goes before the regrowths because the end
// of a peak sets their falls flags, which then act in the same update.
void EftAura_UpdateState(EftAuraWork *aura)
{
    while (aura->filledNodes < EftAuraPrm::kFlameNodes)
        EftAura_SpawnFlames(aura, aura->filledNodes++, false);
    updateBurst(aura);
    regrow(&aura->alpha, gEftAuraPrm->alpha);
    regrow(&aura->size, gEftAuraPrm->size);
    fade(aura);
    EftAura_StepFlames(aura);
}

// Sounds that fighters ask for in a frame, and those that they still hear.
//
// Nothing sounds at once: the requests are played when the fighters' frame ends. A looping sound goes on as long as it
// is asked for in every frame.
#pragma once

#include "core/math/types.h"

struct BtlChar;

enum BtlSoundKind : u8 {
    kSoundCommon,
    kSoundStage,
    kSoundOwn, // two: of the fighters 0 and 1
    kSoundStream = 4,
    kSoundVoice = 5, // two
    kSoundVoiceFile = 7,
};

// Of the bank for BtlCharSnd_PlayCommon: those that several actions play.
enum BtlCommonSound : i32 {
    kCommonRise = 24,
    kCommonHop = 31,
    kCommonVanish = 32,
    kCommonRecovery = 33,
    kCommonHeavyLanding = 37,
    kCommonCharge = 46,
    kCommonHeavyBlow = 47,
    kCommonLeap = 49,
};

struct BtlCharSndRequest {
    Vec4 position;
    Real nearDistance, farDistance; // full volume, silence
    i32 sound;
    i8 fighter; // -1 for none
    u8 kind;    // BtlSoundKind
    u8 unused[2];
};

struct BtlCharSndQueue {
    static constexpr i32 kMost = 4;

    BtlCharSndRequest requests[kMost];
    i32 count;
};

struct BtlCharSndRing {
    static constexpr i32 kEntries = 4;

    struct Entry {
        i32 handle; // -1 for none
        i32 sound;
        u8 kind;
        u8 unused[3];
    };

    Entry entries[kEntries];
    i32 next;
};

void BtlCharSnd_Init();
void BtlCharSnd_ClearRequests();
void BtlCharSnd_PlayRequests();
void BtlCharSnd_PlayTechSounds(BtlChar *fighter);

void BtlCharSnd_Request(const Vec4 *position, i32 fighter, i32 kind, Real nearDistance, Real farDistance, i32 sound);
void BtlCharSnd_RequestAt(const Vec4 *position, i32 kind, i32 sound, Real nearDistance, Real farDistance);
void BtlCharSnd_PlayCommon(BtlChar *fighter, i32 sound);
void BtlCharSnd_PlayCommonFar(BtlChar *fighter, i32 sound); // as loud everywhere
void BtlCharSnd_PlayStage(BtlChar *fighter, i32 sound);
void BtlCharSnd_PlayOwn(BtlChar *fighter, i32 sound); // of his own bank
void BtlCharSnd_PlayStream(BtlChar *fighter, i32 file);
void BtlCharSnd_PlayVoice(BtlChar *fighter, i32 line);

// Unless this frame asks for it again.
void BtlCharSnd_StopCommon(BtlChar *fighter, i32 sound);
void BtlCharSnd_StopOwn(BtlChar *fighter, i32 sound);

i32 BtlCharSnd_GetBankMask(i32 kind);
void BtlCharSnd_CalcVolPan(const Vec4 *position, Real nearDistance, Real farDistance, i32 *volume, i32 *pan);
i32 BtlCharSnd_RunAudit(); // returns the number of failures

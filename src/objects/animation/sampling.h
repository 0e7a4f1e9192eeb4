// Where a track has its node at a time.
#pragma once

#include "objects/animation/clip.h"

// The cursor remembers the key that was found, so that the next frame finds its own at once. Behind the last key, the
// node stands at the origin.
void BtlObjAnim_SampleRot(const MotionTrack *track, Quat *rotation, u16 *cursor, Real time);
void BtlObjAnim_SamplePosRot(const MotionTrack *track, Vec4 *position, Quat *rotation, u16 *cursor, Real time);

// Either kind; a track that only turns takes the rest position.
void BtlObjAnim_SampleTrack(const MotionTrack *track, const Vec4 &rest, Vec4 *position, Quat *rotation, u16 *cursor,
                            Real time);

// The sample's village green, ready to be fought on.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/objects/object_scene.h"

// Puts a stage's file where the battle's loader would have put it.
void loadStageFile(const Bytes &file);

class StageScene : public ObjectScene {
protected:
    explicit StageScene(bool onCard = false);
};

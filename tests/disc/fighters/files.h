// The files of a sample fighter. Whoever builds a reader of one extends its writer here.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/fighters/fighter.h"

// One for each costume and form: the model, its pictures, what of it can be hit, its cloth.
Bytes writeFighterModel(const Fighter &fighter);

// Pictures for the gauges, the parameters, the cameras of his techniques.
Bytes writeCharacterPack(const Fighter &fighter);

Bytes writeMotions(const Fighter &fighter);
Bytes writeShownMotion(const Fighter &fighter); // where he is only looked at
Bytes writeEffects(const Fighter &fighter);
Bytes writeSkillList(const Fighter &fighter);

// His face in his team's panel.
Bytes writeTeamFace(const Fighter &fighter);

// The sound bank with his voice.
Bytes writeShouts(const Fighter &fighter);

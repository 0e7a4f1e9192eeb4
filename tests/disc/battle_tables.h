// The tables of the common battle pack that the fighters read.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeMotionFlags();
Bytes writeVoiceTable();
Bytes writeAttackRows();
Bytes writeGaugeRows();
Bytes writePromptRows();
Bytes writeCommonBody();

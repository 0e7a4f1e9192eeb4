// Members of the ultimate modes' archive that are written apart.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

#include <map>

Bytes writeMissionMember();  // missions and survival
Bytes writeResultMember();   // of all modes
Bytes writeUltimateSelect(); // fighters, one or a team

Bytes writeUltimateTexts(); // 350 lines, for all members

// A texture set whose other records show nothing.
Bytes writeRecords(i32 count, const std::map<i32, Canvas> &pictures);

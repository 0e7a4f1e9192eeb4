// Files about faults of tag-team rooms, for those who look for their causes.
#pragma once

#include "peer/tag/wire.h"

#include <string>

void TagLog_Failure(const std::string &reason); // of the connection
void TagLog_Mismatch(const TagMismatchRecord &found);

// Files about faults of tag-team rooms, for those who look for their causes.
#pragma once

#include "peer/tag/client.h"

#include <string>

void TagLog_Failure(const std::string &reason); // of the connection
void TagLog_Refusal(const TagNews &news, const TagSentCommand &refused);
void TagLog_Mismatch(const TagMismatchRecord &found);
void TagLog_OwnReport(); // the last one on the battle, which others can compare with theirs

// Writes the files of the label folder.
#pragma once

#include "text/labels/measure.h"

// "labels.tsv" and "name-styles.tsv" for the menu text renderer, and "labels.json" for people, if there is none yet.
// The labels need their texts. Returns 0, with the job's message set, when one isn't sound or a file can't be written.
i32 ml_write(MlWork *work, const std::string &folder, const std::vector<MlLabel> &labels);

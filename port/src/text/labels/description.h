// Describes the labels and their colours for people: "labels.json".
#pragma once

#include "text/labels/measure.h"

std::string Description_Read(const std::vector<MlLabel> &labels);

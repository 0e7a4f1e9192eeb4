// The match itself, blank by blank.
#pragma once

void Exchange_Begin(); // with each session

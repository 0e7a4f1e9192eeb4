// What this side wants of a session, from its menus or from the environment.
#pragma once

void Choices_Make();

// The number that a variable fixes; null when it is unset or "auto".
const char *Choices_Fixed(const char *variable);

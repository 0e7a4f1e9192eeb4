// Who leaves or closes the lobby says so, also when the program ends: then another thread does it, which has a list of
// its own.
#pragma once

void Farewell_Begin();
void Farewell_Update(); // whenever somebody comes or goes
void Farewell_Say();

// Environment variables, looked up once each.
//
// Names are told apart by their address, so pass a string literal only. What a variable held when it was first asked
// for is what it keeps for the run.
#pragma once

const char *Port_GetEnv(const char *name);

// Whether this copy may play online with others: only when its base game programs are exactly the expected ones.
//
// The check runs once, at the first question.
#pragma once

#include "platform/types.h"

// 1 and the value that all such copies share, or -1.
i32 Port_BuildIdentity(u64 *identity);
const char *Port_BuildIdentitySummary(); // why not, or ""

// The same value as the online peers exchange it; a test may replace it.
i32 Port_DataFingerprint(u64 *fingerprint);
i32 Port_DataFingerprintNeed();
i32 Port_DataFingerprintOriginal();
const char *Port_DataFingerprintText();
i32 Port_DataFingerprintPart();

i32 Port_DataState(); // 1 compatible, 2 not
const char *Port_DataSummary();

// Reports the verdict once, when the game starts.
void Port_VerifyStart();

i32 PortFp_Run();
void PortFp_Pending();

// Rules under development, which this build doesn't have. They would travel in bytes 8 to 15 of a pad record.
i32 Port_DevRulesRequested();
void Port_DevRulesRequest();
void Port_DevRulesEncode(u8 *bytes);

// What models and stages are drawn with.
#include "tests/disc/sample.h"
#include "tests/disc/vu1_program.h"

namespace {

// Ties the names of the VU1 programs to the functions that write them; program 2 comes in two
// forms, which differ by the number handed to its writer.
const SampleTable litModels("gVu1Prog0", writeVu1Prog0);
const SampleTable glow("gVu1Prog1", writeVu1Prog1);
const SampleTable flatShadows("gVu1Prog2A", [] { return writeVu1Prog2(99); });
const SampleTable silhouettes("gVu1Prog2B", [] { return writeVu1Prog2(101); });
const SampleTable stage("gVu1Prog4", writeVu1Prog4);
const SampleTable ground("gVu1Prog6", writeVu1Prog6);
const SampleTable debris("gVu1Prog7", writeVu1Prog7);
const SampleTable stageParts("gVu1Prog8", writeVu1Prog8);

} // namespace

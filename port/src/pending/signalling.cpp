// Until the database back end is built: whoever chooses it has no service.
#include "online/signalling/state.h"

#define PENDING __attribute__((weak))

PENDING void signalling::entry()
{
    state.status = -1;
}

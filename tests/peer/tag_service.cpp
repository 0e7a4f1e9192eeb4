// Coordinates tag-team rooms until it is ended: tag_service [PORT], or whatever ports are free.
//
// A copy of the game that was started with KLX_TAG_SERVER opens and joins rooms here. It also carries voices, those of
// duels for copies with KLX_VOICE_SERVER. With KLX_RENDER_TEST=1, KLX_VOICE_TEST_FILE=tone.wav is a player's voice, and
// what he hears goes to the file that KLX_VOICE_TEST_RECEIVE_PCM names: sox -t s16 -r 16000 -c 1 heard heard.wav.
#include "tests/peer/room_service.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>

int main(int count, char **words)
{
    const u16 port = count > 1 ? static_cast<u16>(std::atoi(words[1])) : 0;
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    RoomService service(0, port);
    std::printf("KLX_TAG_SERVER=%s\nKLX_RENDER_TEST=1 KLX_TAG_SERVER=%s\nKLX_VOICE_SERVER=%s\n",
                service.lineAddress().c_str(), service.webAddress().c_str(), service.webAddress().c_str());
    std::fflush(stdout);
    int signal;
    sigwait(&ends, &signal);
    std::printf("reports: %u equal, %u different\n", service.reports().equal, service.reports().different);
}

// The online services for people who play with each other in one house:
//
//     build/tests/online_service [PORT]
//
// Games with KLX_SIGNAL_DIAGNOSTICS tell what they send and hear, without secrets. KLX_SIGNAL_SESSION_DIR is the folder
// with their accounts. What this service answers to a command is a row in answers.cpp.
#include "platform/own_address.h"
#include "tests/online/online_service.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>

int main(int count, char **arguments)
{
    std::signal(SIGPIPE, SIG_IGN); // who leaves in the middle of an answer doesn't end it for the others
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGINT);
    sigaddset(&end, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &end, nullptr);

    constexpr u16 kPort = 7443;
    const u16 port = count > 1 ? static_cast<u16>(std::atoi(arguments[1])) : kPort;
    const std::string address = NetAddress_Own(port).value_or(NetAddress{0x7F00'0001, port}).host();
    const OnlineService service(address, port);
    std::printf("Everybody starts the game with these two, and has the file. Ctrl+C ends the service.\n"
                "KLW_ONLINE_WORKER=https://%s:%d CURL_CA_BUNDLE=%s\n",
                address.c_str(), port, service.certificate().c_str());
    std::fflush(stdout);
    int signal;
    sigwait(&end, &signal);
}

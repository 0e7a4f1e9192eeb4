/*
 * Carries bytes between clients and a server, with a connection to the server for each client. One
 * thread takes each direction. Both wait on isHeld_ before they pass on what they have read, so a
 * hold delays the bytes without losing them.
 */
#include "tests/peer/held_line.h"

HeldLine::HeldLine(const std::string &server)
    : server_(*NetAddress_Parse(server)), door_([this](Line &client) { serve(client); }, nullptr, 0)
{
}

void HeldLine::hold(std::chrono::milliseconds time)
{
    isHeld_ = true;
    std::this_thread::sleep_for(time);
    isHeld_ = false;
    isHeld_.notify_all();
}

void HeldLine::serve(Line &client)
{
    TcpSocket server;
    server.connect(server_);
    std::atomic<bool> isOver = false;
    std::thread back([&] { bringBack(server, client, isOver); });
    for (std::string news; !(news = client.read()).empty();) {
        isHeld_.wait(true);
        while (!news.empty()) {
            const i64 sent = server.send(news.data(), news.size());
            news.erase(0, sent < 0 ? news.size() : static_cast<std::size_t>(sent));
        }
    }
    isOver = true;
    back.join();
}

void HeldLine::bringBack(const TcpSocket &server, Line &client, const std::atomic<bool> &isOver) const
{
    constexpr i32 kPatience = 100;

    char bytes[16'384];
    // The limited wait lets the loop notice isOver even when the server says nothing.
    for (i64 count; !isOver && (count = server.receive(bytes, sizeof bytes)) >= 0; server.wait(kPatience)) {
        isHeld_.wait(true);
        client.write({bytes, static_cast<std::size_t>(count)});
    }
    client.end();
}

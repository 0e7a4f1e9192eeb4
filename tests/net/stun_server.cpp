/*
 * Answers STUN binding questions on a thread of its own and tells each asker the address its
 * datagram came from. `stop` sets the flag that the thread checks between rounds, then joins it,
 * so it returns after the round in progress.
 */
#include "tests/net/stun_server.h"

UdpServer::UdpServer()
{
    socket_.open(0);
}

void UdpServer::start(std::function<void()> work)
{
    thread_ = std::thread([this, work] {
        while (!isOver_) {
            work();
            socket_.wait(200'000);
        }
    });
}

void UdpServer::stop()
{
    isOver_ = true;
    thread_.join();
}

StunServer::StunServer()
{
    start([this] { work(); });
}

void StunServer::work()
{
    Datagram datagram;
    while (socket_.receive(&datagram) == UdpSocket::Arrival::kTaken) {
        const auto question = StunAnswer::read({datagram.bytes, datagram.length});
        // Counted before the check for silence, so a silent server still counts signs.
        if (question && question->type() == StunType::kBindingSign)
            signs++;
        if (!question || question->type() != StunType::kBinding || isSilent)
            continue;
        const StunMessage answer =
            StunMessage(StunType::kBindingAnswer, question->id()).add(StunField::kXorMappedAddress, datagram.from);
        socket_.send(answer.bytes().data(), static_cast<u32>(answer.bytes().size()), datagram.from);
    }
}

/*
 * Carries records of one fixed size over a TCP socket, with a buffer for each direction. Calling
 * receive again and again drives it all: it finishes connecting, sends what is queued, reads, and
 * gives out at most one record.
 */
#include "peer/tag/line_transport.h"

TagLine::TagLine(NetAddress coordinator)
{
    if (!socket_.connect(coordinator))
        fail("ZUV URAV server is unavailable.");
}

void TagLine::connect()
{
    constexpr u64 kLongest = 9'000;

    const TcpSocket::Progress progress = socket_.progress();
    isConnected_ = progress == TcpSocket::Progress::kConnected;
    if (progress == TcpSocket::Progress::kFailed)
        fail("ZUV URAV server is unavailable.");
    else if (!isConnected_ && connecting_.reached(kLongest))
        fail("ZUV URAV connection timed out.");
}

// When the connection is gone, reading says so, after all that came before.
void TagLine::flush()
{
    // Until the socket is connected, nothing goes out and records stay queued. A partial send
    // leaves the rest for the next call.
    const i64 count = isConnected_ ? socket_.send(outgoing_.data(), outgoing_.size()) : 0;
    outgoing_.erase(0, count < 0 ? outgoing_.size() : static_cast<std::size_t>(count));
}

void TagLine::send(const TagCommandRecord &record)
{
    constexpr std::size_t kRoom = 32 * sizeof record;

    // The queue holds 32 records; one more is a failure.
    if (outgoing_.size() > kRoom - sizeof record)
        return fail("ZUV URAV send queue overflow.");
    outgoing_ += Ttw_Bytes(record);
    flush();
}

void TagLine::read()
{
    char bytes[16'384];
    const i64 count = socket_.receive(bytes, sizeof bytes);
    if (count < 0)
        fail("ZUV URAV connection was lost.");
    else
        incoming_.append(bytes, static_cast<std::size_t>(count));
}

std::optional<TagArrival> TagLine::receive()
{
    constexpr std::size_t kLength = sizeof(TagCommandRecord);

    if (!isConnected_)
        connect();
    flush();
    // Reads only when no whole record is buffered, so records that came before a lost connection
    // are given out before the failure.
    if (isConnected_ && incoming_.size() < kLength)
        read();
    const std::optional<TagCommandRecord> record = Ttw_Receive(std::string_view(incoming_).substr(0, kLength));
    if (!record)
        return std::nullopt;
    incoming_.erase(0, kLength);
    return TagArrival{.record = *record, .milliseconds = Clock_Ms()};
}

void TagLine::wait()
{
    constexpr i32 kMilliseconds = 4;
    socket_.wait(kMilliseconds);
}

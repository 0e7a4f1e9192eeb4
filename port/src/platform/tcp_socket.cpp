/*
 * Carries bytes over one non-blocking TCP connection. `connect` only begins, `progress` is asked
 * until it says how that ended, and then `send` and `receive` move what they can at the moment.
 * The handle is kept until the destructor, even when the connection fails.
 */
#include "platform/tcp_socket.h"

#include "platform/socket_address.h"

#include <cerrno>
#include <netinet/tcp.h>
#include <poll.h>
#include <unistd.h>

namespace {

i64 moved(ssize_t count)
{
    if (count >= 0)
        return count;
    // Before the connection stands, ENOTCONN only means not yet, so it counts as no bytes rather
    // than as the end.
    return errno == EAGAIN || errno == EWOULDBLOCK || errno == ENOTCONN ? 0 : -1;
}

} // namespace

TcpSocket::~TcpSocket()
{
    if (handle_ >= 0)
        close(handle_);
}

bool TcpSocket::connect(NetAddress to)
{
    handle_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (handle_ < 0)
        return false;
    const int sendsAtOnce = 1; // what goes out is small, and somebody waits for it
    setsockopt(handle_, IPPROTO_TCP, TCP_NODELAY, &sendsAtOnce, sizeof(sendsAtOnce));
    const sockaddr_in system = SocketAddress_To(to);
    return !::connect(handle_, reinterpret_cast<const sockaddr *>(&system), sizeof(system)) || errno == EINPROGRESS;
}

TcpSocket::Progress TcpSocket::progress() const
{
    pollfd watched = {handle_, POLLOUT, 0};
    if (!poll(&watched, 1, 0))
        return Progress::kConnecting;
    // A failed attempt ends the poll, too, so only the socket's error tells the two apart.
    int error = 0;
    socklen_t size = sizeof(error);
    const bool isKnown = !getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error, &size);
    return isKnown && !error ? Progress::kConnected : Progress::kFailed;
}

i64 TcpSocket::send(const void *data, std::size_t length) const
{
    return moved(TEMP_FAILURE_RETRY(::send(handle_, data, length, MSG_NOSIGNAL)));
}

i64 TcpSocket::receive(void *out, std::size_t room) const
{
    const ssize_t count = TEMP_FAILURE_RETRY(recv(handle_, out, room, 0));
    // No bytes without an error mean that the other side has ended its stream.
    return count ? moved(count) : -1;
}

void TcpSocket::wait(i32 milliseconds) const
{
    pollfd watched = {handle_, POLLIN, 0};
    poll(&watched, 1, milliseconds);
}

/*
 * Reads and writes IPv4 addresses as text and moves datagrams through a non-blocking socket.
 * NetAddress holds the ip in the machine's byte order, so parsing has to convert it. A handle of
 * -1 means no socket; `open`, `close` and the moves keep to that.
 */
#include "platform/udp_socket.h"

#include "platform/socket_address.h"

#include <algorithm>
#include <charconv>
#include <ctime>
#include <poll.h>
#include <unistd.h>
#include <utility>

constexpr u64 kLongestWait = 1'000'000;

std::string NetAddress::host() const
{
    char text[INET_ADDRSTRLEN];
    const in_addr address = SocketAddress_To(*this).sin_addr;
    return inet_ntop(AF_INET, &address, text, sizeof(text));
}

std::string NetAddress::text() const
{
    return host() + ":" + std::to_string(port);
}

std::optional<NetAddress> NetAddress_Parse(std::string_view host, u16 port)
{
    in_addr address;
    if (inet_pton(AF_INET, std::string(host).c_str(), &address) != 1)
        return std::nullopt;
    return NetAddress{ntohl(address.s_addr), port};
}

std::optional<NetAddress> NetAddress_Parse(std::string_view text)
{
    const size_t colon = text.rfind(':');
    if (colon == text.npos)
        return std::nullopt;
    u16 port = 0;
    const char *const end = text.data() + text.size();
    const auto [rest, error] = std::from_chars(text.data() + colon + 1, end, port);
    // The number must fill the rest of the text: "7000x" leaves something over, "65536" is out of
    // range for 16 bits, and 0 is nobody's port.
    if (error != std::errc() || rest != end || !port)
        return std::nullopt;
    return NetAddress_Parse(text.substr(0, colon), port);
}

UdpSocket::UdpSocket(UdpSocket &&other) noexcept : handle_(std::exchange(other.handle_, -1)) {}

UdpSocket &UdpSocket::operator=(UdpSocket &&other) noexcept
{
    // The other socket takes the old handle and closes it at once, so `other` ends up without one.
    std::swap(handle_, other.handle_);
    other.close();
    return *this;
}

bool UdpSocket::open(u16 port)
{
    // One object holds one socket, so a former one goes first.
    close();
    handle_ = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const sockaddr_in own = SocketAddress_To({INADDR_ANY, port});
    if (isOpen() && bind(handle_, reinterpret_cast<const sockaddr *>(&own), sizeof(own)))
        close();
    return isOpen();
}

void UdpSocket::close()
{
    if (isOpen())
        ::close(std::exchange(handle_, -1));
}

u16 UdpSocket::port() const
{
    return SocketAddress_Own(handle_).port;
}

bool UdpSocket::send(const void *data, u32 length, NetAddress to) const
{
    const sockaddr_in system = SocketAddress_To(to);
    return sendto(handle_, data, length, MSG_NOSIGNAL, reinterpret_cast<const sockaddr *>(&system), sizeof(system)) ==
           static_cast<ssize_t>(length);
}

UdpSocket::Arrival UdpSocket::receive(Datagram *out) const
{
    sockaddr_in from = {};
    socklen_t size = sizeof(from);
    // MSG_TRUNC makes the system return the true length, even beyond the room: a datagram of 5000
    // bytes gives 5000, not 4096, and is dropped below. Else its first part would look like a
    // whole one.
    const ssize_t length = TEMP_FAILURE_RETRY(
        recvfrom(handle_, out->bytes, Datagram::kRoom, MSG_TRUNC, reinterpret_cast<sockaddr *>(&from), &size));
    if (length < 0)
        return Arrival::kNothing;
    if (length == 0 || length > Datagram::kRoom)
        return Arrival::kDropped;
    out->from = SocketAddress_From(from);
    out->length = static_cast<u32>(length);
    return Arrival::kTaken;
}

void UdpSocket::wait(u64 nanoseconds) const
{
    // The cap also keeps the nanoseconds below a full second, as timespec demands: 5'000'000
    // becomes 1'000'000.
    const timespec time = {0, static_cast<long>(std::min(nanoseconds, kLongestWait))};
    pollfd watched = {handle_, POLLIN, 0}; // a negative handle is ignored
    ppoll(&watched, 1, &time, nullptr);
}

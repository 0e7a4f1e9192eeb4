#include "tests/platform/line.h"

#include "platform/process.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

TestCertificate::TestCertificate(const std::string &address) : context_(SSL_CTX_new(TLS_server_method()))
{
    const std::string key = folder_ / "key.pem";
    const ProcessResult made = Process_Run(
        {.arguments = {"openssl", "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:prime256v1", "-nodes",
                       "-days", "2", "-subj", "/CN=localhost", "-addext",
                       "subjectAltName=DNS:localhost,IP:127.0.0.1,IP:" + address, "-keyout", key, "-out", file()}},
        20'000, 10'000);
    if (SSL_CTX_use_certificate_file(context_, file().c_str(), SSL_FILETYPE_PEM) != 1 ||
        SSL_CTX_use_PrivateKey_file(context_, key.c_str(), SSL_FILETYPE_PEM) != 1)
        throw std::runtime_error("no certificate: " + made.output);
}

TestCertificate::~TestCertificate()
{
    SSL_CTX_free(context_);
}

void TestCertificate::trust() const
{
    setenv("CURL_CA_BUNDLE", file().c_str(), 1); // it wins over any other variable
}

Line::Line(int socket, const TestCertificate *certificate) : socket_(socket)
{
    fcntl(socket_, F_SETFL, O_NONBLOCK);
    if (!certificate)
        return;
    tls_ = SSL_new(certificate->context());
    SSL_set_fd(tls_, socket_);
    SSL_set_accept_state(tls_);
}

Line::~Line()
{
    if (tls_ && SSL_is_init_finished(tls_))
        SSL_shutdown(tls_);
    SSL_free(tls_);
    close(socket_);
}

template <typename Call>
int Line::move(Call call)
{
    constexpr int kPatience = 20;
    int count;
    bool again;
    short events = POLLIN;
    {
        const std::lock_guard guard(use_);
        count = call();
        const int error = tls_ ? SSL_get_error(tls_, count) : 0;
        again = tls_ ? error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE : count < 0 && errno == EAGAIN;
        if (error == SSL_ERROR_WANT_WRITE)
            events = POLLOUT;
    }
    if (count > 0 || !again)
        return count > 0 ? count : -1;
    pollfd socket = {socket_, events, 0};
    poll(&socket, 1, kPatience);
    return 0;
}

std::string Line::read()
{
    char block[16'384];
    int count = 0;
    while (!count)
        count = move([&] {
            return tls_ ? SSL_read(tls_, block, sizeof(block))
                        : static_cast<int>(recv(socket_, block, sizeof(block), 0));
        });
    return {block, static_cast<std::size_t>(std::max(count, 0))};
}

bool Line::write(std::string_view text)
{
    const std::lock_guard guard(writing_);
    while (!text.empty()) {
        const int count = move([&] {
            return tls_ ? SSL_write(tls_, text.data(), static_cast<int>(text.size()))
                        : static_cast<int>(send(socket_, text.data(), text.size(), MSG_NOSIGNAL));
        });
        if (count < 0)
            return false;
        text.remove_prefix(count);
    }
    return true;
}

void Line::end()
{
    shutdown(socket_, SHUT_RDWR);
}

// A web server on this machine. The test says what it answers, also what no good server would:
//
//     WebServer server([](WebClient &client) {
//         if (client.request().path == "/half")
//             client.write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
//         else
//             client.answer(200, "{}");
//     });
//     Http_Ask({.url = server.url("/half")});
//
// With a certificate it speaks HTTPS.
#pragma once

#include "tests/platform/line_server.h"

#include <map>
#include <optional>
#include <vector>

struct WebRequest {
    std::string method, path;                   // with its query
    std::map<std::string, std::string> headers; // by their names in small letters
    std::string body;
};

// Each connection brings one request, and runs on a thread of its own until the test's function returns.
class WebClient {
public:
    explicit WebClient(Line &line) : line_(line) {}

    bool readRequest();
    const WebRequest &request() const { return request_; }
    void answer(i32 status, std::string_view body, const std::string &headers = ""); // each with its line's end
    bool write(std::string_view text) { return line_.write(text); }
    std::string read() { return line_.read(); } // empty once the client has gone
    void end() { line_.end(); }

    // For a WebSocket. Answers its signs by itself.
    struct Message {
        std::string bytes;
        bool isBinary;
    };
    bool acceptSocket(); // false when the request doesn't ask for one
    std::optional<Message> receive();
    bool send(std::string_view bytes, bool isBinary = false) { return sendFrame(isBinary ? 0x82 : 0x81, bytes); }
    bool sendFrame(u8 first, std::string_view bytes); // the first byte of its header, any

private:
    bool need(std::size_t count);

    Line &line_;
    WebRequest request_;
    std::string waiting_;
};

class WebServer {
public:
    using Answer = std::function<void(WebClient &client)>;
    explicit WebServer(Answer answer, const TestCertificate *certificate = nullptr, u16 port = 0, // 0: any
                       bool isPublic = false);

    std::string url(const std::string &path = "") const;
    u16 port() const { return server_.port(); }
    std::vector<WebRequest> requests(); // so far

private:
    void serve(Line &line);

    const Answer answer_;
    const char *const scheme_;
    std::mutex lock_; // guards the requests
    std::vector<WebRequest> requests_;
    LineServer server_; // its threads use the rest
};

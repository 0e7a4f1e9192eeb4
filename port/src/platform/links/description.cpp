/*
 * Writes one end's credentials, fingerprint, role and media name into a small, otherwise fixed
 * session description, and picks the same five values out of the other end's text by how their
 * lines begin.
 */
#include "platform/links/description.h"

// The rest of the first line that begins so.
static std::string lineAfter(const std::string &text, const std::string &start)
{
    const std::size_t line = text.starts_with(start) ? 0 : text.find("\n" + start);
    if (line == text.npos)
        return "";
    const std::size_t from = text.find(start, line) + start.size();
    // Stops before CR or LF. On a last line without a break, npos leaves a count that reaches to
    // the end of the text.
    return text.substr(from, text.find_first_of("\r\n", from) - from);
}

std::string LinkDescription::write(std::optional<u32> voice) const
{
    constexpr const char *kVoice = "m=audio 9 UDP/TLS/RTP/SAVPF 111\r\n"
                                   "a=rtpmap:111 opus/48000/2\r\na=sendrecv\r\na=rtcp-mux\r\n";
    constexpr const char *kChannels = "m=application 9 UDP/DTLS/SCTP webrtc-datachannel\r\n"
                                      "a=sctp-port:5000\r\na=max-message-size:2048\r\n";
    std::string text = "v=0\r\no=- 1 1 IN IP4 127.0.0.1\r\ns=-\r\nt=0 0\r\na=group:BUNDLE " + media + "\r\n";
    text += voice ? kVoice : kChannels;
    // SDP wants the connection line right behind the media line, so it goes in after the first
    // line break that follows "m=".
    text.insert(text.find("\r\n", text.find("m=")) + 2, "c=IN IP4 0.0.0.0\r\n");
    if (voice)
        text += "a=ssrc:" + std::to_string(*voice) + " cname:klx\r\n";
    return text + "a=mid:" + media + "\r\na=ice-options:trickle\r\na=ice-ufrag:" + user + "\r\na=ice-pwd:" + password +
           "\r\na=fingerprint:sha-256 " + fingerprint + "\r\na=setup:" + role + "\r\n";
}

std::optional<LinkDescription> LinkDescription::read(const std::string &text)
{
    LinkDescription end = {lineAfter(text, "a=ice-ufrag:"), lineAfter(text, "a=ice-pwd:"),
                           lineAfter(text, "a=fingerprint:sha-256 "), lineAfter(text, "a=setup:"),
                           lineAfter(text, "a=mid:")};
    // Role and media may stay empty; ICE and the certificate's check can't do without the other
    // three.
    if (end.user.empty() || end.password.empty() || end.fingerprint.empty())
        return std::nullopt;
    return end;
}

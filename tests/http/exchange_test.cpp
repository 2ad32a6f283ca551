// A text goes to a web server, and whatever the server does, the sender gets away.
#include <gtest/gtest.h>

#include "platform/http/http.h"
#include "support/http_server.h"
#include "support/tls_door.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;
using http::Outcome;

// Sends texts through http::post to servers that the tests run themselves and checks outcome,
// status and text. This helper allows each request 1.5 seconds altogether, so that a server that
// stalls cannot hold up a test. For HTTPS a TlsDoor stands before the plain server, and the
// environment variable ZAN_CALL_PORTAL_CA names the authority to believe; a new value counts from
// the next request on.
http::Reply post(const std::string& url, const std::string& body = "<root/>", std::stop_token stop = {}) {
    return http::post({.url = url, .body = body, .altogether = 1500ms}, stop);
}

std::string url(const HttpServer& server) { return "http://" + server.host + ':' + std::to_string(server.port) + "/a"; }

double seconds_for(const std::function<void()>& work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

TEST(Web, TakesATextAndBringsTheReply) {
    HttpServer server([](const HttpRequest& request) { return http_reply("you said " + request.body); });
    const http::Reply reply = post(url(server), "<root>one & two</root>");
    EXPECT_EQ(reply.outcome, Outcome::answered);
    EXPECT_EQ(reply.status, 200u);
    EXPECT_EQ(reply.text, "you said <root>one & two</root>");
    EXPECT_EQ(server.next()->header("Content-Type"), "text/xml;");
    // An empty text is sent as well and gets its reply like any other.
    EXPECT_EQ(post(url(server), "").text, "you said ");
}

TEST(Web, EndsWhateverTheServerDoes) {
    // The limit is exact: a reply of longest_reply bytes is answered, one byte more is too_long.
    // Headers that run on without end count as failed, not as too long. A redirect is an answer in
    // itself.
    const struct {
        const char* server;
        HttpServer::Answer answer;
        Outcome outcome;
    } cases[] = {
        {"the longest reply", [](auto&) { return http_reply(std::string(http::longest_reply, 'x')); },
         Outcome::answered},
        {"a longer one", [](auto&) { return http_reply(std::string(http::longest_reply + 1, 'x')); },
         Outcome::too_long},
        {"no end", [](auto&) { return "HTTP/1.1 200 OK\r\n\r\n" + std::string(3'000'000, 'x'); }, Outcome::too_long},
        {"endless headers", [](auto&) { return "HTTP/1.1 200 OK\r\nA: " + std::string(3'000'000, 'x'); },
         Outcome::failed},
        {"closes at once", [](auto&) { return ""; }, Outcome::failed},
        {"closes early", [](auto&) { return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n<root>"; }, Outcome::failed},
        {"another protocol", [](auto&) { return "SIP/2.0 200 OK\r\n\r\n"; }, Outcome::failed},
        {"sends elsewhere", [](auto&) { return http_reply("", "302 Found", "Location: http://127.0.0.1:1/\r\n"); },
         Outcome::answered},
    };
    int last = 10;
    for (const auto& [name, answer, outcome] : cases) {
        // The eight cases get an address each, own_address(10) to own_address(17), so none meets
        // the server of the case before it.
        HttpServer server(answer, own_address(last++));
        const http::Reply reply = post(url(server));
        EXPECT_EQ(reply.outcome, outcome) << name;
        // A reply that was cut off must not be handed on in part, so the text is empty unless the
        // outcome is answered.
        EXPECT_TRUE(outcome == Outcome::answered || reply.text.empty()) << name;
        // One request for each post: a failure is not tried again and a redirect is not followed.
        EXPECT_EQ(server.count(), 1) << name;
    }
    EXPECT_EQ(post("http://" + own_address(9) + ":1/").outcome, Outcome::unreachable);
    // Other schemes are refused, so a configured address cannot make the client read a local file.
    EXPECT_EQ(post("file:///etc/passwd").outcome, Outcome::failed);
}

TEST(Web, IsLeftAtOnceWhenTheUserHasEnough) {
    HttpServer server([](auto&) { return ""; });
    server.silent = true;
    // The silent server leaves the time limit of post() to end the request, hence 1.5 seconds.
    EXPECT_NEAR(seconds_for([&] { EXPECT_EQ(post(url(server)).outcome, Outcome::failed); }), 1.5, 0.5);

    std::stop_source stop;
    std::thread impatient([&] {
        // The first next() takes the request that ran out of time above, and the second waits for
        // the new one. The stop thus comes when the new request has already reached the server.
        server.next();
        server.next();
        stop.request_stop();
    });
    // Less than half a second shows that the stop ended the request and not the limit of 1.5
    // seconds.
    EXPECT_LT(seconds_for([&] { post(url(server), "", stop.get_token()); }), 0.5);
    impatient.join();
}

TEST(Web, ProvesWhoItIsWhenTheServerAsks) {
    const std::string digest = "Digest realm=\"portal\", nonce=\"abc\", qop=\"auth\"", basic = "Basic realm=\"portal\"";
    const Certificates certificates(own_address(10));
    setenv("ZAN_CALL_PORTAL_CA", certificates.authority.c_str(), 1);
    for (const std::string& way : {digest, basic}) {
        std::atomic<bool> believes = true;
        const auto answer = [&](const HttpRequest& request) {
            // Only the scheme is compared, the word before the first space of the challenge; the
            // server does not check the password. An empty body is turned away too, so the text
            // must come along with the proof.
            const bool proven = request.header("Authorization").starts_with(way.substr(0, way.find(' ')));
            return proven && believes && !request.body.empty()
                       ? http_reply(request.body)
                       : http_reply("", "401 Unauthorized", "WWW-Authenticate: " + way + "\r\n");
        };
        HttpServer server(answer, own_address(10));
        const TlsDoor door(server.host, certificates.server, 8443, server.port);
        http::Request request{
            .url = url(server), .body = "<root/>", .credentials = [] { return http::Credentials{"1001", "secret"}; }};
        // Basic sends the password in a readable form, so over plain HTTP the client must keep it
        // back: the 401 is returned after a single request. The rest of the round then goes
        // through the TLS door.
        if (way == basic) {
            EXPECT_EQ(http::post(request).status, 401u) << "everybody on the way could read it";
            EXPECT_EQ(server.count(), 1);
            request.url = "https://" + server.host + ":8443/";
        }
        EXPECT_EQ(http::post(request).text, "<root/>") << way;
        // From here on the right credentials are refused as well. The client has to give up after
        // at most three requests instead of answering each challenge anew.
        believes = false;
        const int before = server.count();
        const http::Reply refused = http::post(request);
        EXPECT_EQ(refused.outcome, Outcome::failed) << way;
        EXPECT_EQ(refused.status, 401u) << way;
        EXPECT_LE(server.count() - before, 3) << way;
    }
}

TEST(Web, TrustsOnlyWhomTheCertificatesName) {
    const Certificates certificates(own_address(5)), of_another_name(own_address(6));
    HttpServer server([](auto&) { return http_reply("<root/>"); });
    const TlsDoor door(server.host, certificates.server, 8443, server.port);
    const std::string address = "https://" + server.host + ":8443/";
    const auto with_authority = [&](const std::string& authority) {
        setenv("ZAN_CALL_PORTAL_CA", authority.c_str(), 1);
        return post(address).outcome;
    };
    EXPECT_EQ(with_authority(certificates.authority), Outcome::answered);
    EXPECT_EQ(with_authority("/nowhere.pem"), Outcome::failed);
    // This authority exists but did not sign the server's certificate.
    EXPECT_EQ(with_authority(Certificates("elsewhere").authority), Outcome::failed);

    // The authority is the right one this time, but the certificate was made for own_address(6)
    // and the door stands at own_address(7), so only the name can cause the failure.
    const TlsDoor wrong_name(own_address(7), of_another_name.server, 8443, server.port);
    setenv("ZAN_CALL_PORTAL_CA", of_another_name.authority.c_str(), 1);
    EXPECT_EQ(post("https://" + own_address(7) + ":8443/").outcome, Outcome::failed);
    // Of all these attempts only the first reached the server; the others ended before any request
    // was sent on.
    EXPECT_EQ(server.count(), 1);
}

TEST(Web, ReachesAPortalThatWantsFreshKeysByTls12) {
    const Certificates certificates(own_address(5));
    setenv("ZAN_CALL_PORTAL_CA", certificates.authority.c_str(), 1);
    HttpServer server([](auto&) { return http_reply("<root/>"); });
    const TlsDoor door(server.host, certificates.server, 8443, server.port, false);
    EXPECT_EQ(post("https://" + server.host + ":8443/").outcome, Outcome::answered);
}

TEST(Web, UsesTheChosenCiphers) {
    // An empty list is refused at once.
    EXPECT_NE(http::use_ciphers(nullptr, 0), 0u);
    const uint32_t unknown = 0x0300FFFF, known = 0x0300003D;
    HttpServer server([](auto&) { return http_reply("<root/>"); });
    // An unknown number is accepted here and shows only in the next request, which fails even over
    // plain HTTP.
    EXPECT_EQ(http::use_ciphers(&unknown, 1), 0u);
    EXPECT_EQ(post(url(server)).outcome, Outcome::failed);
    // Adds to the list instead of replacing it. One known cipher beside the unknown one is enough
    // for requests to work again.
    EXPECT_EQ(http::add_ciphers(&known, 1), 0u);
    EXPECT_EQ(post(url(server)).outcome, Outcome::answered);
}

}  // namespace
}  // namespace zan::test

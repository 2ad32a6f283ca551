/*
 * Posts a body to a server over HTTP or HTTPS with libcurl, and escapes values for a URL. A
 * request goes out first without credentials; an answer of 401 makes post() choose a way to prove
 * them and send the whole request again. Each try has its own curl handles and runs on the calling
 * thread until it ends or the stop token wakes it. curl hands the reply over in chunks while the
 * exchange runs, and curl's result then becomes an Outcome. SIGPIPE is blocked on that thread
 * meanwhile.
 */
#include "platform/http/http.h"

#include <curl/curl.h>

#include <csignal>

#include <memory>

#include "common/log.h"
#include "platform/crypto/crypto.h"
#include "platform/http/trust.h"

namespace zan::http {

namespace {

struct EasyEnd {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct MultiEnd {
    void operator()(CURLM* multi) const { curl_multi_cleanup(multi); }
};
struct ListEnd {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
using Easy = std::unique_ptr<CURL, EasyEnd>;
using Multi = std::unique_ptr<CURLM, MultiEnd>;

// A server that hangs up while TLS still writes must not end the program that this library is in.
class WithoutPipeSignal {
public:
    WithoutPipeSignal() {
        sigemptyset(&pipe_);
        sigaddset(&pipe_, SIGPIPE);
        // This changes the calling thread alone, which is enough as run() does the transfer on it.
        // The old mask is kept for the destructor.
        pthread_sigmask(SIG_BLOCK, &pipe_, &before_);
    }
    ~WithoutPipeSignal() {
        // The host had it blocked already, so a pending signal may be its own: neither that nor
        // the mask is touched.
        if (sigismember(&before_, SIGPIPE)) return;
        constexpr timespec at_once{};
        // Takes a SIGPIPE that is still pending, and returns at once if there is none. This has to
        // come before the old mask: unblocking would deliver the signal.
        sigtimedwait(&pipe_, nullptr, &at_once);
        pthread_sigmask(SIG_SETMASK, &before_, nullptr);
    }
    WithoutPipeSignal(const WithoutPipeSignal&) = delete;

private:
    sigset_t pipe_, before_;
};

// curl calls this once for each piece that arrives, with the bytes counted in `size`; the
// parameter without a name is 1.
size_t take_chunk(const char* data, size_t, size_t size, void* user) {
    Reply& reply = *static_cast<Reply*>(user);
    // Checked before appending, so the text can't grow past the limit; a reply of just that length
    // still passes.
    if (reply.text.size() + size > longest_reply) {
        reply.outcome = Outcome::too_long;
        return 0;  // ends the exchange
    }
    reply.text.append(data, size);
    return size;
}

// What may be asked of a server with a password in its address stays out of the log.
std::string loggable(const std::string& url) {
    for (const char* secret : {"password", "PASSWORD", "passwd", "PASSWD"})
        if (const size_t at = url.find(secret); at != std::string::npos) return url.substr(0, at) + "...";
    return url;
}

bool set_up(CURL* easy, const Request& request, curl_slist* headers, Reply& reply) {
    // curl_easy_setopt is variadic and converts nothing: numbers must arrive as long, hence the
    // casts and the 1L.
    const auto set = [easy](CURLoption option, auto value) {
        return curl_easy_setopt(easy, option, value) == CURLE_OK;
    };
    // The first option that is refused ends the chain, and nothing is sent. curl doesn't copy the
    // body or the header list, so both must outlive the transfer. With the size given, the body
    // may contain NUL. QUICK_EXIT keeps a slow name lookup from holding up the cleanup.
    return set(CURLOPT_URL, request.url.c_str()) && set(CURLOPT_PROTOCOLS_STR, "http,https") &&
           set(CURLOPT_POSTFIELDSIZE, static_cast<long>(request.body.size())) &&
           set(CURLOPT_POSTFIELDS, request.body.empty() ? "" : request.body.data()) &&
           set(CURLOPT_HTTPHEADER, headers) &&
           set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(request.connecting.count())) &&
           set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.altogether.count())) &&
           set(CURLOPT_WRITEFUNCTION, take_chunk) && set(CURLOPT_WRITEDATA, &reply) &&
           // The host's other programs may use a proxy; a login goes to its server alone.
           set(CURLOPT_PROXY, "") && set(CURLOPT_NOSIGNAL, 1L) && set(CURLOPT_QUICK_EXIT, 1L) && trust(easy);
}

// Runs the exchange until it ends by itself or is stopped.
CURLcode run(CURL* easy, const std::stop_token& stop) {
    // A multi handle is used for a single transfer because another thread can wake its poll, which
    // curl_easy_perform doesn't offer.
    const Multi multi(curl_multi_init());
    if (!multi || curl_multi_add_handle(multi.get(), easy) != CURLM_OK) return CURLE_FAILED_INIT;
    // Stays when a stop or an error of the multi handle ends the loop.
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    {
        // If a stop was requested already, this runs at once. Its destructor waits for a call in
        // progress, so none is left when the handles are taken apart.
        const std::stop_callback wake(stop, [&multi] { curl_multi_wakeup(multi.get()); });
        // Not 0, so that a loop that was stopped before its first step isn't taken for a finished
        // transfer.
        int running = 1;
        while (!stop.stop_requested() && curl_multi_perform(multi.get(), &running) == CURLM_OK && running)
            if (curl_multi_poll(multi.get(), nullptr, 0, 1000, nullptr) != CURLM_OK) break;
        int left = 0;
        if (const CURLMsg* message = curl_multi_info_read(multi.get(), &left); message && !running)
            result = message->data.result;
    }
    // Comes after the result is copied, as the message is no longer valid then, and before the
    // caller cleans up the easy handle.
    curl_multi_remove_handle(multi.get(), easy);
    return result;
}

// `answered` means that an HTTP reply came in whole, whatever its status. too_long is asked for
// early because curl itself reports just a failed write.
Outcome outcome_of(CURL* easy, CURLcode result, const Reply& reply) {
    if (result == CURLE_OK) return Outcome::answered;
    if (reply.outcome == Outcome::too_long) return Outcome::too_long;
    if (result == CURLE_COULDNT_RESOLVE_HOST || result == CURLE_COULDNT_CONNECT) return Outcome::unreachable;
    curl_off_t connected = 0;
    curl_easy_getinfo(easy, CURLINFO_CONNECT_TIME_T, &connected);
    // A connect time of 0 at the timeout means that no connection was made; with one, the server
    // was reached but didn't finish.
    return result == CURLE_OPERATION_TIMEDOUT && connected == 0 ? Outcome::no_contact : Outcome::failed;
}

Reply exchange(const Request& request, const std::stop_token& stop, long ways_to_prove, const Credentials* own,
               long* ways_wanted) {
    Reply reply;
    // Declared before the easy handle and so destroyed after it: curl may write here as long as
    // the handle lives.
    char details[CURL_ERROR_SIZE] = "";  // that a certificate has expired, for instance
    const Easy easy(curl_easy_init());
    const std::unique_ptr<curl_slist, ListEnd> headers(curl_slist_append(nullptr, "Content-Type: text/xml;"));
    if (!easy || !headers || !set_up(easy.get(), request, headers.get(), reply)) return reply;
    if (own) {
        curl_easy_setopt(easy.get(), CURLOPT_HTTPAUTH, ways_to_prove);
        curl_easy_setopt(easy.get(), CURLOPT_USERNAME, own->user.c_str());
        curl_easy_setopt(easy.get(), CURLOPT_PASSWORD, own->password.c_str());
    }
    curl_easy_setopt(easy.get(), CURLOPT_ERRORBUFFER, details);
    const CURLcode result = run(easy.get(), stop);
    reply.outcome = outcome_of(easy.get(), result, reply);
    if (result != CURLE_OK)
        LOG_WARNING("the exchange with a server ended: %s", details[0] ? details : curl_easy_strerror(result));

    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(easy.get(), CURLINFO_HTTPAUTH_AVAIL, ways_wanted);
    reply.status = static_cast<uint32_t>(status);
    // Part of a text may have come before the failure; it isn't handed on.
    if (reply.outcome != Outcome::answered) reply.text.clear();
    return reply;
}

}  // namespace

Reply post(const Request& request, const std::stop_token& stop) {
    // Done once, by the first post, even if several threads come together. If it fails, it isn't
    // tried again.
    static const bool ready = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    if (!ready || stop.stop_requested()) return {};
    const WithoutPipeSignal guard;
    LOG_INFO("start http now: %s", loggable(request.url).c_str());

    constexpr uint32_t who_are_you = 401;
    long ways = 0;
    Reply reply = exchange(request, stop, 0, nullptr, &ways);
    if (reply.outcome == Outcome::answered && reply.status == who_are_you) {
        // Without TLS anybody on the way could ask for the password itself: there it is only proven.
        const bool is_secure = request.url.starts_with("https:");
        // With Digest and Basic on offer, Digest is taken. Basic alone is taken over https, but
        // over http it gives 0 and there is no second try.
        const long way = ways & CURLAUTH_DIGEST ? CURLAUTH_DIGEST : is_secure ? ways & CURLAUTH_BASIC : 0;
        if (!way) LOG_WARNING("the server wants the password itself, which goes over https alone");
        if (way && request.credentials) {
            // The credentials are asked for only now, when a server wants them, and this copy of
            // the password is wiped right after the exchange.
            Credentials own = request.credentials();
            reply = exchange(request, stop, way, &own, &ways);
            crypto::wipe(own.password);
        }
        // A refused password is never sent twice.
        if (reply.status == who_are_you) reply = {Outcome::failed, who_are_you, {}};
    }
    LOG_INFO("finish http_pro: %s, status %u", loggable(request.url).c_str(), reply.status);
    return reply;
}

// "a b&c" becomes "a%20b%26c". When curl can't make the text, the answer is empty, as it is for an
// empty value.
std::string escaped(std::string_view value) {
    const std::unique_ptr<char, decltype(&curl_free)> text(
        curl_easy_escape(nullptr, value.data(), static_cast<int>(value.size())), curl_free);
    return text && !value.empty() ? text.get() : "";
}

}  // namespace zan::http

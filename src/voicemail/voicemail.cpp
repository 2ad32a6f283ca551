/*
 * Carries out the client's requests to list, forward or delete voice messages, and reports the
 * outcome as an event. list, forward and remove each make a Question with its two possible events,
 * and give start a function that builds the addresses. start reads the mailbox and posts a job
 * that runs ask, and the function which that job returns tells the result. These steps share the
 * Question; its addresses and password are wiped when the last of them lets go of it.
 */
#include "voicemail/voicemail.h"

#include <memory>

#include "common/device_path.h"
#include "common/log.h"
#include "common/private_file.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/accounts.h"
#include "platform/crypto/crypto.h"
#include "platform/http/http.h"
#include "portal/attempt_settings.h"
#include "portal/worker.h"
#include "voicemail/access.h"
#include "voicemail/mailbox.h"

namespace zan::voicemail {

namespace {

using Told = events::MailboxResult;

// What is asked of the server, away from the call thread.
struct Question {
    uint32_t account;
    std::string message;  // that the client named
    Told done, failed;
    Addresses addresses{};  // with a password in each
    http::Credentials own{};
    bool wants_list = false;

    Question(uint32_t account, std::string_view message, Told done, Told failed)
        : account(account), message(message), done(done), failed(failed) {}
    // Without copies, the strings that the destructor wipes are the only ones that a Question has
    // handed on to nobody else.
    Question(const Question&) = delete;
    Question& operator=(const Question&) = delete;
    ~Question() {
        for (std::string& address : addresses) crypto::wipe(address);
        crypto::wipe(own.password);
    }
};

// The reply is checked before the file is written, so a refusal leaves the former list in its
// place. A failed write counts as a failure too.
bool save_list(const std::string& list) {
    return is_list(list) && write_private_file(device_path("/var/visualvoicemaillist.xml"), list);
}

// The first server that answers with status 200 decides, even if it refuses; the next one is asked
// only after silence or another status. Without addresses the result is false.
bool ask(const Question& question, const std::stop_token& stop) {
    constexpr uint32_t ok = 200;
    for (const std::string& address : question.addresses) {
        const http::Reply reply =
            http::post({.url = address, .body = "", .credentials = [&question] { return question.own; }}, stop);
        if (reply.outcome == http::Outcome::answered && reply.status == ok)
            return question.wants_list ? save_list(reply.text) : !is_refusal(reply.text);
        LOG_WARNING("a voicemail server doesn't help: status %u", reply.status);
    }
    LOG_ERROR("Fail to connect to DRELM srv!");
    return false;
}

void tell_result(const Question& question, bool done) {
    tell(done ? question.done : question.failed, question.account, 0, question.message.c_str());
}

// The result is 0 on each path. What goes wrong before the job is posted is told by the failed
// event, just like a failure at the server.
template <typename Build>
Result start(const std::shared_ptr<Question>& question, const Build& build) {
    // For a number of account_count or more, the system of account 0 is looked at instead.
    const bool has_server =
        config::telephone_system(question->account < account_count ? question->account : 0).has_portal;
    if (!has_server) LOG_ERROR("net env err!");
    Mailbox mailbox;
    if (!has_server || !read_mailbox(question->account, mailbox)) {
        tell_result(*question, false);
        return 0;
    }
    // The addresses are built now, while the mailbox and the client's request still exist; the job
    // needs nothing but the question.
    question->addresses = build(mailbox);
    question->own = portal::stored_credentials();
    const auto post = question->wants_list ? portal::ask_for_user : portal::do_for_user;
    // Both functions hold the shared pointer, which keeps the question alive after start has
    // returned. ask runs in the inner capture list, so the request is over by the time the inner
    // function exists, and that one merely tells the result.
    const bool posted = post(question->account, portal::Concern::mailbox, [question](const std::stop_token& stop) {
        return [question, done = ask(*question, stop)] { tell_result(*question, done); };
    });
    if (!posted) tell_result(*question, false);
    return 0;
}

}  // namespace

// last is a view into the client's request. That is enough, because start calls the builder before
// it returns, and the question has its own copy for the event.
Result list(const call_s_vvm_query_msg* request) {
    const std::string_view last = text_of(request->previous_message_id);
    const auto question =
        std::make_shared<Question>(request->account_id, last, events::voicemail_listed, events::voicemail_list_failed);
    question->wants_list = true;
    return start(question, [&](const Mailbox& mailbox) { return to_list(mailbox, last, request->page_limit); });
}

Result forward(const call_s_vvm_fwd_msg* request) {
    const std::string_view message = text_of(request->message_id);
    const auto question = std::make_shared<Question>(request->account_id, message, events::voicemail_forwarded,
                                                     events::voicemail_forward_failed);
    return start(question, [&](const Mailbox& mailbox) {
        // The account needs no check for null: start calls this builder only after read_mailbox
        // has found the same account.
        const std::string_view own_number = text_of(config::sip_account(request->account_id)->account.auth.number);
        return to_forward(mailbox, own_number, message, text_of(request->number));
    });
}

Result remove(const call_s_vvm_del_msg* request) {
    const std::string_view message = text_of(request->message_id);
    // Just the value 1 empties the mailbox; with another value the named message is deleted. The
    // same choice picks the pair of events.
    const bool all = request->delete_all == 1;
    const auto question = std::make_shared<Question>(
        request->account_id, message, all ? events::voicemail_emptied : events::voicemail_deleted,
        all ? events::voicemail_emptying_failed : events::voicemail_delete_failed);
    return start(question,
                 [&](const Mailbox& mailbox) { return all ? to_delete_all(mailbox) : to_delete(mailbox, message); });
}

}  // namespace zan::voicemail

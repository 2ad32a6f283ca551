/*
 * Carries lines of text between this client and conference servers in INFO requests outside of
 * calls. Incoming text of the right type is acknowledged and handed to call control. A question
 * goes the other way: it gets a dialog of its own and joins the queue of its server, keyed by the
 * server's URI. From there ask_next sends one at a time and moves on at the final answer or after
 * four seconds of silence.
 */
#include "platform/sip/messages/conference_text.h"

#include <deque>
#include <map>
#include <utility>

#include "common/during_run.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/info.h"
#include "platform/sip/calls/sender.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

struct Question {
    DialogPtr dialog;
    std::string text;
    OnAnswer on_answer;
};

// Each question waits for the answer to the former one: that is lost on its way and comes again later, and would lock a
// conference that has just been unlocked.
struct Server {
    std::deque<Question> waiting;
    DialogPtr asked;
    Timer patience;  // some questions a server may not know, and not answer either
};
DuringRun<std::map<std::string, Server>> servers;

// Takes the name by value: the caller may be the timer's own callback, which this function stops
// and replaces. With an empty queue it leaves `asked` null, the sign that no question is under
// way.
void ask_next(const std::string name) {
    constexpr seconds longest_wait{4};
    Server& server = (*servers)[name];
    server.patience.stop();
    server.asked = nullptr;
    if (server.waiting.empty()) return;
    const Question question = std::move(server.waiting.front());
    server.waiting.pop_front();
    server.asked = question.dialog;
    server.patience.start(longest_wait, [name] { ask_next(name); });
    question.dialog->send("INFO", {}, {conference_lines, question.text}, [name, question](const Answer& answer) {
        if (!answer.is_final()) return;
        // An answer that comes after patience has run out belongs to a question that is no longer
        // the asked one: it still reaches on_answer but must not push the queue on, or two
        // questions would be under way.
        if ((*servers)[name].asked == question.dialog) ask_next(name);
        question.on_answer(answer);
    });
}

}  // namespace

void on_conference_text(const Line& line, uint64_t id, const Message& message) {
    if (!same(message.body.type, conference_lines)) return answer_request(id, 415, "Unsupported Media Type");
    answer_request(id, 200, "OK");
    call_control.conference_text(line.id, message.from.uri.user.c_str(), message.sender, message.body.text);
}

Result ask_conference_server(uint32_t account, const std::string& server, const std::string& text,
                             OnConferenceAnswer on_answer) {
    if (account >= sip_line_count) return no_line;
    Line& line = lines[account];
    if (!line.server || listening.addresses.empty()) return no_server;
    if (server.empty()) return bad_text;

    const auto dialog = std::make_shared<Dialog>(account);
    dialog->hop = line.server;
    dialog->route = line.service_route;
    dialog->target = uri_of_number(line, server);  // never on another host
    dialog->local = line.address();
    dialog->remote = '<' + dialog->target + '>';
    const auto hear = [&line, server, on_answer = std::move(on_answer)](const Answer& answer) {
        if (answer.accepted()) learn_conference_server(line, server, *answer.message);
        on_answer(answer.accepted() ? 0 : answer.status, answer.message ? answer.message->body.text : "");
    };
    Server& asked = (*servers)[dialog->target];
    asked.waiting.push_back({dialog, text, hear});
    // Only an idle queue needs a push; otherwise the answer or the timer gets to this question.
    if (!asked.asked) ask_next(dialog->target);
    return done;
}

Result get_local_address_of_account(uint32_t account, char* text, uint32_t size) {
    if (!text || !size) return no_record;
    if (account >= sip_line_count) return no_line;
    copy_text(text, size, Uri::parse(lines[account].contact(lines[account].server)).host);
    return done;
}

}  // namespace zan::sip

#include "platform/sip/messages/conference_text.h"

#include <deque>
#include <iterator>
#include <map>
#include <vector>

#include "common/during_run.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/messages/info.h"
#include "platform/sip/sender.h"
#include "platform/sip/settings.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/text.h"

namespace zan::sip {

namespace {

struct Question {
    DialogPtr dialog;
    std::string text;
    OnAnswer on_answer;
};

// By the server that they are for. The first one is on its way, the others wait: one that is lost comes again later,
// and would lock a conference that has just been unlocked.
DuringRun<std::map<std::string, std::deque<Question>>> questions;

void ask_first(const std::string& server) {
    const Question& first = (*questions)[server].front();
    first.dialog->send("INFO", {}, {conference_lines, first.text}, [server](const Answer& answer) {
        if (!answer.is_final()) return;
        std::deque<Question>& waiting = (*questions)[server];
        // A server that keeps silent hears none of them: nobody waits for it once more.
        const auto answered = answer.status == 408 ? waiting.end() : waiting.begin() + 1;
        const std::vector<Question> heard(std::move_iterator(waiting.begin()), std::move_iterator(answered));
        waiting.erase(waiting.begin(), answered);
        waiting.empty() ? void(questions->erase(server)) : ask_first(server);
        for (const Question& question : heard) question.on_answer(answer);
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
    std::deque<Question>& waiting = (*questions)[dialog->target];
    waiting.push_back({dialog, text, hear});
    if (waiting.size() == 1) ask_first(dialog->target);
    return done;
}

Result tell_conference_server(uint32_t connection, const std::string& text) {
    return send_info(connection, {}, {conference_lines, text});
}

Result get_local_address_of_account(uint32_t account, char* text, uint32_t size) {
    if (!text || !size) return no_record;
    if (account >= sip_line_count) return no_line;
    copy_text(text, size, Uri::parse(lines[account].contact(lines[account].server)).host);
    return done;
}

}  // namespace zan::sip

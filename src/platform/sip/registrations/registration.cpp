/*
 * Registers each line with one of its servers, refreshes that before it runs out, and looks for
 * another server when one is silent. An attempt walks through the servers and, for each, the
 * addresses its name resolves to; a server that takes too long is passed over, but its late yes
 * still counts. Answers, time-outs and name lookups come back as callbacks, and a generation
 * number, raised with each step, tells them whether the line has gone on meanwhile. Success plans
 * the next refresh, and failure plans another try where one may help.
 */
#include "platform/sip/registrations/registration.h"

#include <algorithm>
#include <functional>
#include <set>
#include <utility>

#include "common/log.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/session_timer.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/lines/outside_address.h"
#include "platform/sip/messages/publication.h"
#include "platform/sip/messages/subscription.h"
#include "platform/sip/registrations/bindings.h"
#include "platform/sip/registrations/deregistration.h"
#include "platform/sip/registrations/local_address.h"
#include "platform/sip/registrations/server_check.h"
#include "platform/sip/registrations/way_to_server.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"
#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

constexpr seconds usual_patience{5};  // for a server, while there is another one
constexpr seconds patience_with_the_last{32};
constexpr seconds usual_pause{60};

void send_register(Line& line, const Target& hop, uint32_t expires);
void try_next(Line& line);
void begin(Line& line);
void begin(Line& line, std::vector<uint32_t> servers);

std::vector<uint32_t> servers_to_try(const Line& line) {
    std::vector<uint32_t> servers = line.servers();
    const auto current = std::ranges::find(servers, line.registration.registered_server);
    // The server that has the line moves to the front and the rest keep their order: 0, 1, 2 with
    // the line at 2 becomes 2, 0, 1.
    if (line.is_registered() && current != servers.end()) std::rotate(servers.begin(), current, current + 1);
    return servers;
}

seconds pause_between_tries(const Line& line) {
    const uint32_t period = line.account.times.registration_interval;
    return period ? seconds(period) : usual_pause;
}

// Its far end may not reach the telephone while the line has no connection to its server.
bool has_call(const Line& line) {
    return std::ranges::any_of(all_calls(), [&line](const CallPtr& call) { return call->line == &line; });
}

// A server that only starts again is back soon; one that stays away isn't asked more often than usual.
seconds pause_after_failure(Line& line) {
    constexpr seconds first{10}, during_a_call{3};
    constexpr uint32_t most_doublings = 8;
    // Without a call the pauses are 10, 20, 40 and then 60 seconds with the usual limit. During a
    // call the failures aren't counted.
    const seconds pause =
        has_call(line) ? during_a_call : first * (1u << std::min(line.registration.failures++, most_doublings));
    // A pause the server has asked for is the least, even beyond the limit.
    return std::max(std::min(pause, pause_between_tries(line)), line.registration.attempt.wanted_pause);
}

// How long the server keeps us: it may say so for this Contact or for all, or agree without a word. Some stations on
// the way write another address into the only Contact.
uint32_t granted_time(const Message& answer, const std::string& contact, uint32_t asked) {
    const auto contacts = answer.all("Contact");
    for (const std::string_view entry : contacts) {
        const NameAddress bound = NameAddress::parse(entry);
        // Among several Contacts only one with our host and port tells our time; a single one is
        // taken whatever address it shows.
        if (contacts.size() > 1 && Uri::parse(contact).host_port() != bound.uri.host_port()) continue;
        // A time of 0 is passed over. Then the Expires header counts, and at last what was asked
        // for.
        if (const uint32_t time = number(parameter(bound.params, "expires"))) return time;
    }
    const uint32_t time = number(answer.header("Expires"));
    return time ? time : asked;
}

// Over UDP nothing tells a line that watches nothing that its server has forgotten it: so it comes again each minute.
void refresh_when_due(Line& line) {
    Registration& registration = line.registration;
    milliseconds pause = registration.refresh_due - timers::now();
    // With 3570 seconds to go the timer still wakes each minute over UDP. If the line can ask
    // whether it is known, it goes to sleep again; otherwise it registers early.
    if (registration.machine.transport == sip_udp) pause = std::min<milliseconds>(pause, usual_pause);
    registration.next.start(pause, [&line] {
        if (timers::now() < line.registration.refresh_due && can_ask_whether_known(line)) return refresh_when_due(line);
        return_to_first_server(line);
        begin(line);
    });
}

void refresh_later(Line& line, uint32_t granted) {
    Registration& registration = line.registration;
    // Half a minute before the end: 3600 gives 3570. Short times are halved, 60 to 30, and 3 gives
    // the least, 2.
    seconds pause(granted > 60 ? granted - 30 : std::max(granted / 2, 2u));
    if (line.account.times.registration_interval) pause = std::min(pause, pause_between_tries(line));
    registration.refresh_due = timers::now() + pause;
    if (!registration.refresh_stopped) refresh_when_due(line);
}

void stop_asking(RegistrationAttempt& attempt) {
    // The sent request itself stays in the attempt: settle_bindings still reads its user after
    // this.
    if (attempt.sent) attempt.sent->abandon();
    for (const SentPtr& sent : attempt.slow) sent->abandon();
    attempt.slow.clear();
}

// Who starts again within seconds knows nobody then. A lost connection shows it; over UDP nothing does, and each line
// asks once a minute. That costs its server a SUBSCRIBE and a NOTIFY, in place of a later refresh.
void watch_server(Line& line, seconds pause) {
    line.registration.watch.start(pause, [&line] {
        if (!line.is_registered() || line.registration.refresh_stopped) return;
        ask_whether_known(line, [&line](bool is_silent) {
            if (!line.is_registered()) return;
            // If a machine other than the registrar's is silent, another of the addresses takes
            // its place. In the other cases the line publishes its state again and registers anew.
            if (is_silent && line.server != line.registration.machine) return leave_silent_server(line);
            publish_anew(line);
            begin(line);
        });
        if (line.registration.machine.transport == sip_udp) watch_server(line, usual_pause);
    });
}

void renew_subscriptions_soon(Line& line) {
    constexpr seconds for_call_control{1};
    line.registration.renewal.start(for_call_control, [&line] { renew_suspended(line); });
}

// What the line watches, and who watches it, is there by now.
void follow_to_another_server(Line& line) {
    // Suspended here, the subscriptions are taken up again by the renewal timer a second later.
    logged(suspend_subscriptions(line.id));
    publish_anew(line);
    renew_subscriptions_soon(line);
}

void on_registered(Line& line, const Message& answer, const Target& hop, const std::string& contact, uint32_t granted) {
    Registration& registration = line.registration;
    // These are read first, because the lines below overwrite what they compare.
    const bool was_registered = line.is_registered(), was_away = registration.failure != 0;
    const bool is_another_server = registration.registered_server != registration.server;
    const Target before = std::exchange(registration.machine, hop);
    registration.state = registered;
    registration.registered_server = registration.server;
    // This goes before end_attempt, which throws away the sent request whose user is stored with
    // the binding.
    settle_bindings(line, contact, true);
    end_attempt(registration);
    registration.failures = registration.refusals = registration.failure = 0;
    registration.refused.reset();
    line.service_route.clear();
    for (const std::string_view step : answer.all("Service-Route")) line.service_route.emplace_back(step);
    use_server(line, hop, is_another_server);
    // Several machines may have the same name.
    if (is_another_server || (before && before != hop)) follow_to_another_server(line);
    line.find_ways();
    refresh_later(line, granted);
    // Some translators give each request another port: one correction must do until the next refresh.
    registration.corrects_contact = learned_new_contact(line, answer, hop, contact) && !registration.corrects_contact;
    // The answer has taught us another contact, so the line registers again at once. The next
    // answer clears the flag even if it teaches a new one again, which keeps this from going round
    // in circles.
    if (registration.corrects_contact)
        begin(line);
    else if (std::exchange(registration.contact, contact) != contact && hop.transport != sip_udp)
        tell_new_contact(line);
    keep_way_in_open(line);
    if (std::exchange(registration.missed_news, false) || was_away) {
        // One is asked first: who has started again wants new ones of them all.
        doubt_subscriptions(line);
        watch_server(line, seconds(0));
    } else if (hop.transport == sip_udp && !registration.watch.runs()) {
        watch_server(line, usual_pause);
    }
    renew_subscriptions_soon(line);
    say_farewells_again();

    // Who asked for a registration hears of it, unless it was to pass as a refresh. When nobody
    // asked, it is news only if the line wasn't registered before.
    const bool tell = registration.asked_for ? !registration.only_refreshes : !was_registered;
    registration.asked_for = registration.only_refreshes = false;
    if (was_registered && is_another_server) call_control.server_changed(line.id);
    if (tell) call_control.registered(line.id, Protocol::sip, 0, 0);
    if (tell && line.account.subscribes_to_eua) call_control.directory_there(line.id);
}

bool doubts_password(uint32_t status) { return status == 401 || status == 403 || status == 407; }

// It has let him in with this password: it may only have started again, and not know him yet.
bool may_let_in_again(const Line& line, uint32_t status) {
    constexpr uint32_t most_doubts = 3;
    const Registration& registration = line.registration;
    // It takes a confirmed binding of the same user. Three refusals of the password are each
    // followed by another try, the fourth by none.
    return (!doubts_password(status) || registration.refusals < most_doubts) &&
           std::ranges::any_of(registration.bindings, [&](const Binding& binding) {
               return binding.is_confirmed && is_same(binding.user, registration.attempt.sent->user);
           });
}

seconds pause_after_refusal(Line& line) {
    constexpr seconds first{300};
    constexpr uint32_t most_doublings = 4;
    // As may_let_in_again allows three doubts, the pauses are 5, 10 and 20 minutes.
    return first * (1u << std::min(line.registration.refusals++, most_doublings));
}

// A server that is down is asked again later. One that refuses a new user isn't: it would lock the account.
void on_failure(Line& line, uint32_t status, const std::string& text) {
    Registration& registration = line.registration;
    const bool someone_waits = registration.asked_for || line.is_registered();
    registration.state = unregistered;
    // Who hasn't asked for the password may only be closed to this network.
    if (doubts_password(status) && (status != 403 || !registration.attempt.sent->challenges.empty()))
        registration.refused = registration.attempt.sent->user;
    registration.asked_for = registration.only_refreshes = false;
    // 408 also stands for no answer at all: wait_for_answer puts it in when the time is over.
    const bool is_down = status == 408 || status >= 500;
    // What one server refuses another may grant that was only away. It alone is asked for it from now on.
    const std::vector<uint32_t> away = registration.attempt.asked;
    // away holds the servers before the one that refused. If 0 was silent and 1 answers 403, only
    // 0 is asked from now on; if 0 stays silent, that holds while the user still counts as
    // refused.
    const bool only_these = !away.empty() && (!is_down || is_refused(line.id));
    if (!registration.refresh_stopped && (is_down || only_these || may_let_in_again(line, status))) {
        const bool may_lock_account = doubts_password(status) && !only_these;
        registration.next.start(may_lock_account ? pause_after_refusal(line) : pause_after_failure(line),
                                [&line, only_these, away] { only_these ? begin(line, away) : begin(line); });
    }
    // Who has only heard that nobody answers must hear it when his own server refuses him.
    const bool is_news = !is_down && away.empty() && status != registration.failure;
    const bool tell = someone_waits || is_news;
    // Kept even if nobody is told: on_registered takes it as a sign that news may have been
    // missed, and the same refusal isn't told twice.
    if (tell || is_down) registration.failure = status;
    if (tell) {
        LOG_WARNING("line %u isn't registered: %u %s", line.id, status, text.c_str());
        call_control.registered(line.id, Protocol::sip, status, 0);
    }
}

// The server may have started again, and know nobody. But some end each connection with their answer.
void on_connection_lost(Line& line, milliseconds since, bool by_us) {
    constexpr seconds lasting{10}, short_pause{1};
    Registration& registration = line.registration;
    if (!line.is_registered()) return;
    const milliseconds now = timers::now();
    // A connection that held for ten seconds is taken as lost with its server: the line registers
    // at once and then checks its subscriptions.
    if (now - since >= lasting) {
        registration.short_connections = 0;
        registration.missed_news = true;
        return begin(line);
    }
    if (!registration.watch.runs()) watch_server(line, usual_pause);
    seconds pause = by_us ? short_pause : seconds(30);
    // During a call the pauses are 0, 1, 3, 7 and 15 seconds, and then 30; after a connection that
    // we ended ourselves it is 1 second at most.
    if (has_call(line)) pause = std::min(pause, seconds((1 << std::min(registration.short_connections++, 5u)) - 1));
    // A short registration would be over by then.
    const milliseconds until_refresh = std::max(registration.refresh_due - now, milliseconds(0));
    registration.next.start(std::min<milliseconds>(pause, until_refresh), [&line] { begin(line); });
}

// Without a port nobody was asked: the line registers when the next one is open.
bool waits_for_port(const Line& line) { return line.registration.state == registering && will_listen_soon(); }

void wait_for_port(Line& line, uint32_t failure, const std::string& text) {
    if (line.registration.no_port.runs()) return;  // another try, and no more patience
    line.registration.no_port.start(usual_patience, [&line, failure, text] {
        if (waits_for_port(line)) on_failure(line, failure, text);
    });
}

// One of those who haven't answered yet may still let him in.
void wait_for_slow_servers(Line& line, uint32_t failure, const std::string& text) {
    if (waits_for_port(line)) return wait_for_port(line, failure, text);
    if (line.registration.attempt.slow.empty()) return on_failure(line, failure, text);
    // The failure is held back for five seconds; a yes from a slow server stops this timer in
    // on_answer.
    line.registration.no_answer.start(usual_patience, [&line, failure, text] { on_failure(line, failure, text); });
}

// It has answered after all, while others were asked.
void return_to_slow_server(Line& line, const Message& answer, uint32_t server, const Target& hop,
                           std::vector<Target> addresses) {
    Registration& registration = line.registration;
    RegistrationAttempt& attempt = registration.attempt;
    const auto answered = std::ranges::find(attempt.slow, answer.cseq, &Sent::cseq);
    // The answered request becomes the attempt's own, so that settle_bindings finds the user who
    // was let in. The one that was current goes into the list and is given up with the rest.
    if (answered != attempt.slow.end()) std::swap(attempt.sent, *answered);
    stop_asking(attempt);
    // The raised number makes a name lookup that is still running come too late.
    ++registration.generation;
    registration.next.stop();
    registration.server = server;
    registration.addresses = std::move(addresses);
    registration.dialog->hop = hop;
}

// A REGISTER on its way: whom it asks for what.
struct Asked {
    Target hop;
    std::string contact;
    uint32_t expires;
    uint32_t server;
    std::vector<Target> addresses;  // of that one
    uint32_t generation;
};

void on_answer(Line& line, const Asked& asked, const Answer& answer) {
    Registration& registration = line.registration;
    RegistrationAttempt& attempt = registration.attempt;
    const bool is_late = asked.generation != registration.generation;
    // Who isn't let in must hear it: with each further try the server would sooner lock the account.
    const bool says_little = answer.server_failed() || (line.is_registered() && !answer.accepted());
    // Provisional answers decide nothing. Of the late ones a yes counts, and so does a refusal
    // while the line isn't registered; late failures don't, as others are being asked already.
    if (!answer.is_final() || (is_late && says_little)) return;
    if (is_late) return_to_slow_server(line, *answer.message, asked.server, asked.hop, asked.addresses);
    registration.no_answer.stop();
    const std::string text = answer.message ? answer.message->reason : std::string();
    if (answer.accepted())
        return on_registered(line, *answer.message, asked.hop, asked.contact,
                             granted_time(*answer.message, asked.contact, asked.expires));
    const uint32_t wish = answer.status == 423 ? first_number(answer.message->header("Min-Expires")) : 0;
    // 423 means that the time asked for was too short: with 60 asked and 300 wanted it is sent
    // again with 300, to the same address. A wish that isn't longer is treated as a refusal, so
    // that the same request isn't repeated without end.
    if (wish > asked.expires && attempt.shortest.raise(wish)) return send_register(line, asked.hop, wish);
    if (!answer.server_failed()) {
        settle_bindings(line, asked.contact, false);
        // Those before it were only away. Those after it believe it.
        attempt.asked.erase(std::ranges::find(attempt.asked, registration.server), attempt.asked.end());
        // A backup needn't know the line. The server that has it may only have been slow.
        const bool is_elsewhere = line.is_registered() && registration.server != registration.registered_server;
        // A refusal by the server in charge, or of a line that isn't registered, ends the search.
        if (!is_elsewhere) return wait_for_slow_servers(line, answer.status, text);
        if (!attempt.untried.empty()) return try_next(line);
        // The backup's refusal isn't passed on, but what went wrong with those before it.
        return wait_for_slow_servers(line, attempt.failure, attempt.failure_text);
    }
    attempt.failure = answer.status;
    attempt.failure_text = text;
    if (answer.message) attempt.wanted_pause = answer.retry_after();
    try_next(line);
}

Headers headers_of_register(const Registration& registration, const std::string& contact, uint32_t expires) {
    Headers headers{{"Contact", '<' + contact + ">;expires=" + std::to_string(expires)},
                    {"Expires", std::to_string(expires)}};
    // Calls must not be sent to where we were.
    std::set<std::string> former;
    // Several servers may have the same old contact in the list: the set names it once.
    for (const Binding& binding : registration.bindings)
        if (binding.contact != contact) former.insert(binding.contact);
    for (const std::string& old : former) headers.add("Contact", '<' + old + ">;expires=0");
    return headers;
}

void wait_for_answer(Line& line) {
    Registration& registration = line.registration;
    seconds patience = usual_patience;
    if (line.service.next_server_after) patience = seconds(line.service.next_server_after);
    // The last address gets 32 seconds, an earlier one 5 or what the service sets.
    const bool is_last = registration.attempt.to_come.empty() && registration.attempt.untried.empty();
    registration.no_answer.start(is_last ? patience_with_the_last : patience, [&line, is_last] {
        RegistrationAttempt& attempt = line.registration.attempt;
        // The request isn't abandoned: should its answer still come, on_answer finds it in this
        // list and goes back to it.
        attempt.slow.push_back(attempt.sent);
        attempt.failure = 408;
        if (!is_last) return try_next(line);
        // After this its answer counts as late. In the other branch try_next raises the number
        // itself.
        ++line.registration.generation;
        on_failure(line, attempt.failure, attempt.failure_text);
    });
}

void send_register(Line& line, const Target& hop, uint32_t expires) {
    Registration& registration = line.registration;
    // First of all, because this may exchange the dialog and add bindings, and both go into the
    // request below.
    take_farewell_back(line, [&line] {
        // An old farewell has been accepted after the user came back, and may have ended the new
        // registration too.
        if (line.is_registered()) begin(line);
    });
    if (!registration.dialog) registration.dialog = std::make_shared<Dialog>(line.id);
    Dialog& dialog = *registration.dialog;
    dialog.hop = hop;
    dialog.target = line.server_uri(registration.server);
    dialog.local = dialog.remote = line.address();

    know_senders(line, registration.addresses);

    // Copied when sending: by the time of the answer the registration may be at another server.
    const Asked asked{
        hop, line.marked_contact(hop), expires, registration.server, registration.addresses, registration.generation};
    registration.attempt.sent = dialog.send(
        "REGISTER", headers_of_register(registration, asked.contact, expires), {},
        [&line, asked](const Answer& answer) { on_answer(line, asked, answer); },
        [&line, since = timers::now()](bool by_us) { on_connection_lost(line, since, by_us); });
    // After sending, because it reads the user from the sent request; before the answer, because
    // the contact may be in force even if none comes.
    note_binding(line, hop, asked.contact);
    wait_for_answer(line);
}

void try_next(Line& line) {
    Registration& registration = line.registration;
    RegistrationAttempt& attempt = registration.attempt;
    // Each call takes one step: the next address, else the next server, else the end. The new
    // number makes late whatever the step before has started.
    ++registration.generation;
    if (!attempt.to_come.empty()) {
        const Target hop = attempt.to_come.front();
        attempt.to_come.erase(attempt.to_come.begin());
        // At least 30 seconds are asked for, also when the settings say 0.
        return send_register(line, hop, std::max(line.account.times.registration_time, 30u));
    }
    if (attempt.untried.empty()) return wait_for_slow_servers(line, attempt.failure, attempt.failure_text);

    registration.server = attempt.untried.front();
    attempt.untried.erase(attempt.untried.begin());
    attempt.asked.push_back(registration.server);
    const SipServer& server = line.way_to_registrar(registration.server);
    resolve(std::string(text_of(server.address)), server.port, line.transport(),
            [&line, mine = registration.generation](std::vector<Target> found) {
                Registration& registration = line.registration;
                if (mine != registration.generation) return;
                // The name server may be down while the server that has the line isn't.
                const bool has_line = line.is_registered() && registration.server == registration.registered_server;
                // With an empty result a line keeps the addresses it has used so far at its
                // present server; elsewhere the list becomes empty, and try_next passes on to the
                // next server.
                if (!found.empty() || !has_line) registration.addresses = std::move(found);
                registration.attempt.to_come = registration.addresses;
                try_next(line);
            });
}

void begin(Line& line) { begin(line, servers_to_try(line)); }

void begin(Line& line, std::vector<uint32_t> servers) {
    Registration& registration = line.registration;
    registration.next.stop();
    end_attempt(registration);
    // Filled in only after end_attempt, which empties the attempt.
    registration.attempt.untried = std::move(servers);
    try_next(line);
}

}  // namespace

void end_attempt(Registration& registration) {
    ++registration.generation;
    registration.no_answer.stop();
    stop_asking(registration.attempt);
    registration.attempt = {};
}

void leave_silent_server(Line& line) {
    if (line.stand_ins.empty()) return;
    const bool has_line = line.is_registered() && line.registration.dialog->hop == line.server;
    // With A in use and B, C standing in, B comes into use and C, A remain, so that all get their
    // turn.
    line.stand_ins.push_back(std::exchange(line.server, line.stand_ins.front()));
    line.stand_ins.erase(line.stand_ins.begin());
    if (has_line)
        begin(line);
    else if (line.is_registered())
        follow_to_another_server(line);
}

static void ask_first(Line& line, const std::function<bool(uint32_t server)>& is_better) {
    const Registration& registration = line.registration;
    // A line that is neither registered nor trying nor waiting for its next try stays as it is.
    const bool wants_server = line.is_registered() || registration.state == registering || registration.next.runs();
    if (!wants_server || registration.refresh_stopped) return;
    std::vector<uint32_t> servers = servers_to_try(line);
    // The partition is stable, so within both groups the order stays: with 0 silent, 0, 1, 2
    // becomes 1, 2, 0.
    std::ranges::stable_partition(servers, is_better);
    begin(line, std::move(servers));
}

void leave_server(Line& line, uint32_t silent) {
    if (line.registration.server == silent) ask_first(line, [silent](uint32_t server) { return server != silent; });
}

void return_to_server(Line& line, uint32_t slow) {
    if (line.registration.server != slow) ask_first(line, [slow](uint32_t server) { return server == slow; });
}

void expect_missed_news() {
    for (Line& line : lines) line.registration.missed_news |= line.is_registered();
}

void register_again() {
    say_farewells_again();
    expect_missed_news();
    for (Line& line : lines) {
        line.outside.clear();
        const bool tries_again = line.registration.next.runs() && !is_refused(line.id);
        if (line.is_registered() || line.registration.state == registering || tries_again) begin(line);
    }
}

void network_has_gone() {
    for (Line& line : lines) {
        if (!line.is_registered()) continue;
        end_attempt(line.registration);
        // 503 counts as down in on_failure, so call control hears of it and the timer tries again.
        on_failure(line, 503, "there is no network");
    }
}

void hurry_waiting_lines() {
    for (Line& line : lines) {
        Registration& registration = line.registration;
        // The last attempt's record lives until the next one begins, so the pause that a server
        // asked for still stands here.
        const bool server_wants_peace = registration.attempt.wanted_pause > seconds(0);
        if (line.is_registered() || !registration.next.runs() || is_refused(line.id) || server_wants_peace) continue;
        // The next failure waits 10 seconds again, not the doubled pause.
        registration.failures = 0;
        begin(line);
    }
}

Result register_line(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    if (listening.addresses.empty() && !will_listen_soon()) return no_address;
    Line& line = lines[account];
    if (line.number().empty() || servers_to_try(line).empty()) return no_server;
    Registration& registration = line.registration;
    registration.asked_for = true;
    registration.refresh_stopped = false;
    registration.failures = registration.refusals = 0;
    // A refresh leaves the state at registered while it runs. If the registration has been lost
    // since, there is nothing to refresh, and it becomes an ordinary one.
    if (!registration.only_refreshes || !line.is_registered()) {
        registration.only_refreshes = false;
        registration.state = registering;
    }
    learn_known_senders(line);
    begin(line);
    return done;
}

bool is_refused(uint32_t account) {
    if (account >= sip_line_count) return false;
    const Registration& registration = lines[account].registration;
    // Once the line has another user the refusal no longer counts.
    return registration.state == unregistered && registration.refused &&
           is_same(*registration.refused, user_of(account));
}

bool may_have_line(uint32_t account) {
    return account < sip_line_count && !lines[account].registration.bindings.empty();
}

bool tries_to_register(uint32_t account) {
    if (account >= sip_line_count) return false;
    const Registration& registration = lines[account].registration;
    return registration.next.runs() || registration.no_answer.runs();
}

Result update_registration_settings(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    // Only an attempt under way starts over; otherwise the new settings wait for the next one.
    if (lines[account].registration.state == registering) begin(lines[account]);
    return done;
}

Result get_registration_state(uint32_t account, RegistrationState* state, uint32_t* server_index) {
    if (account >= sip_line_count) return no_line;
    if (state) *state = lines[account].registration.state;
    if (server_index) *server_index = lines[account].registration.server;
    return done;
}

Result take_next_registration_as_refresh(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    // Holds for one outcome: on_registered and on_failure both take it back.
    lines[account].registration.only_refreshes = true;
    return done;
}

bool only_refreshes_registration(uint32_t account) {
    return account < sip_line_count && lines[account].registration.only_refreshes;
}

Result start_refreshing_registration(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    Registration& registration = lines[account].registration;
    registration.refresh_stopped = false;
    // Without a dialog there is no registration to go on with. A timer that runs already is left
    // to its time.
    if (registration.dialog && !registration.next.runs()) begin(lines[account]);
    return done;
}

Result stop_refreshing_registration(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    // A request already sent still runs to its end, and a yes keeps the line registered; only no
    // refresh is planned after it.
    lines[account].registration.refresh_stopped = true;
    lines[account].registration.next.stop();
    return done;
}

Result get_current_server(uint32_t account, SipCurrentServer* server) {
    if (!server) return no_record;
    if (account >= sip_line_count) return no_line;
    const Line& line = lines[account];
    const SipServer& current = line.registrar(line.registration.server);
    copy_text(server->address, text_of(current.address));
    server->port = current.port;
    return done;
}

}  // namespace zan::sip

#include "portal/login.h"

#include <algorithm>

#include "common/log.h"
#include "portal/login_key.h"
#include "portal/replies.h"
#include "portal/requests.h"
#include "portal/worker.h"
#include "zan_call/errors.h"

namespace zan::portal {

namespace {

using namespace std::chrono_literals;

// ---- One question

struct Answer {
    uint32_t error = 0;
    bool nobody_there = false;
    std::string text;
};

Answer ask(const Attempt& attempt, const Address& server, std::string_view path, std::string body,
           const std::stop_token& stop) {
    http::Reply reply = http::post(
        {.url = url(server, path), .body = body, .credentials = [&attempt] { return attempt.for_server; }}, stop);
    crypto::wipe(body);
    switch (reply.outcome) {
        case http::Outcome::answered:
            return {0, false, std::move(reply.text)};
        case http::Outcome::unreachable:
            return {CALL_E_ERR_AA_CONNECT_ERROR, true, {}};
        case http::Outcome::no_contact:
            return {CALL_E_ERR_AA_TIMEOUT, true, {}};
        case http::Outcome::failed:
            return {CALL_E_ERR_AA_CONNECT_ERROR, false, {}};
        case http::Outcome::too_long:
            break;
    }
    return {CALL_E_ERR_AA_UNKNOWN_ERROR, false, {}};
}

// A broken connection may hold the next time; an answer stays what it is.
template <typename Question>
Result ask_three_times(std::chrono::milliseconds between, const std::stop_token& stop, const Question& question) {
    uint32_t error = question();
    for (int more = 2; more > 0 && error == CALL_E_ERR_AA_CONNECT_ERROR && pause(between, stop); --more)
        error = question();
    return error;
}

// ---- The random number

Result ask_random_number(const Attempt& attempt, const Address& server, const std::stop_token& stop,
                         std::string& number, bool& nobody_there) {
    const Answer answer = ask(attempt, server, paths::random_number, requests::random_number(attempt.number), stop);
    nobody_there = answer.nobody_there;
    if (answer.error) return answer.error;
    const auto found = read_random_number(answer.text);
    if (!found) return CALL_E_ERR_AA_PARSE_XML_FAILED;
    number = *found;
    return 0;
}

// Finds the server that answers: the backup is asked as soon as the first one has failed.
Result find_random_number(const Attempt& attempt, Servers& servers, const std::stop_token& stop, std::string& number,
                          bool& nobody_there) {
    int tries = 0;
    while (true) {
        const uint32_t error = ask_random_number(attempt, servers.active(), stop, number, nobody_there);
        if (error == 0 || stop.stop_requested()) return error;
        LOG_ERROR("AA Request RandomNum Error=0x%x", error);
        const bool broken = error == CALL_E_ERR_AA_CONNECT_ERROR;
        if (!servers.uses_backup && !servers.backup.host.empty()) {
            servers.uses_backup = true;
            tries = 0;
            if (broken && !pause(2500ms, stop)) return error;
            continue;
        }
        const bool may_pass = broken || error == CALL_E_ERR_AA_TIMEOUT;
        if (!may_pass || ++tries == 3) return CALL_E_ERR_AA_RANDOM_FAILED;
        if (!pause(2s, stop)) return error;
    }
}

// ---- The login itself

Result ask_login(const Attempt& attempt, const Address& server, const std::string& random_number,
                 const std::string& more_numbers, const std::stop_token& stop, std::string& deciphered,
                 bool& nobody_there) {
    const auto key = LoginKey::from(random_number);
    if (!key) return CALL_E_ERR_PARAM_ERROR;
    const std::string proof = key->proof(attempt.password);
    if (proof.empty()) return CALL_E_ERR_PARAM_ERROR;
    const Answer answer = ask(attempt, server, paths::login,
                              requests::login({.number = attempt.number,
                                               .random_number = random_number,
                                               .proof = proof,
                                               .by_uc_account = attempt.by_uc_account,
                                               .own_address = attempt.own_address,
                                               .location = attempt.location,
                                               .more_numbers = more_numbers}),
                              stop);
    nobody_there = answer.nobody_there;
    if (answer.error) return answer.error;

    std::string enciphered;
    if (const uint32_t refused = open_reply(answer.text, enciphered)) return refused;
    deciphered = key->open(enciphered);
    if (deciphered.empty()) return CALL_E_ERR_ERROR;
    deciphered.insert(0, "<root>").append("</root>");
    return 0;
}

// ---- The desk phone orders the accounts: an account for each of its lines that the reply names

void order_by_lines(SR_S_AA_DEVICE_INFO& device, LoginReply& reply) {
    std::vector<AccountReply> ordered;
    for (uint32_t i = 0; i < device.ulLineCount; ++i) {
        const SR_S_AA_LINE_KEY& line = device.astLineKey[device.aulLineIndex[i] - 1];
        const auto account = std::ranges::find_if(reply.accounts, [&line](const AccountReply& candidate) {
            return std::string_view(candidate.record.stLogin.acUserNumber) == line.acNumber;
        });
        if (account == reply.accounts.end()) continue;
        device.abLineTaken[i] = 1;
        ordered.push_back(*account);
        reply.accounts.erase(account);
    }
    if (!ordered.empty()) reply.accounts = std::move(ordered);
}

}  // namespace

LoginResult log_in_at_portal(const Attempt& attempt, const std::stop_token& stop) {
    LoginResult result{.servers = attempt.servers};
    std::string random_number, xml;
    result.error = find_random_number(attempt, result.servers, stop, random_number, result.portal_is_down);
    if (result.error) return result;
    const Address& server = result.servers.active();

    result.error = ask_three_times(
        7s, stop, [&] { return ask_login(attempt, server, random_number, "", stop, xml, result.portal_is_down); });
    if (result.error) {
        LOG_ERROR("AA Login Error=0x%x", result.error);
        return result;
    }
    const bool read = attempt.by_uc_account ? read_uc_login(std::move(xml), result.servers, result.reply)
                                            : read_login(std::move(xml), result.servers, result.reply);
    if (!read) {
        result.error = CALL_E_ERR_AA_PARSE_XML_FAILED;
        return result;
    }
    if (!attempt.by_uc_account) return result;

    const std::string uc_account = result.reply.accounts.front().record.stLogin.acUcAccount;
    logged(ask_three_times(2s, stop, [&] {
        const Answer answer = ask(attempt, server, paths::device,
                                  requests::device(uc_account.empty() ? attempt.number : uc_account), stop);
        if (answer.error == 0) read_device(answer.text, result.device);
        return answer.error;
    }));
    order_by_lines(result.device, result.reply);
    return result;
}

AccountParameters ask_for_parameters(const Attempt& attempt, const Address& server, const std::string& number,
                                     const std::stop_token& stop) {
    SR_S_AA_RESULT read{};
    logged(ask_three_times(2s, stop, [&] {
        const Answer answer = ask(attempt, server, paths::server_parameters, requests::server_parameters(number), stop);
        if (answer.error == 0 && !read_server_parameters(answer.text, read)) LOG_WARNING("no server parameters");
        return answer.error;
    }));
    logged(ask_three_times(2s, stop, [&] {
        const Answer answer = ask(attempt, server, paths::service_profile, requests::service_profile(number), stop);
        if (answer.error == 0) read.ulAddressSearchType = read_address_search(answer.text).value_or(0);
        return answer.error;
    }));
    return {read.stSecretaries, read.stSecretaryStations, read.stCallBacks, read.ulAddressSearchType};
}

// ---- More numbers of the same user

namespace {

constexpr size_t numbers_at_once = 6;

// As the list has it: in quotes, without a plus and a domain.
std::string quoted(std::string_view full_number) {
    if (full_number.starts_with('+')) full_number.remove_prefix(1);
    return '\'' + std::string(full_number.substr(0, full_number.find('@'))) + '\'';
}

void log_in_some(const Attempt& attempt, LoginReply& reply, std::vector<MoreNumber*> numbers,
                 const std::stop_token& stop) {
    numbers.resize(std::min(numbers.size(), numbers_at_once));
    std::string list, random_number, xml;
    for (const MoreNumber* number : numbers) list += (list.empty() ? "" : ",") + number->number;

    bool nobody_there = false;
    const Address& server = attempt.servers.active();
    uint32_t error = ask_random_number(attempt, server, stop, random_number, nobody_there);
    if (error == 0) error = ask_login(attempt, server, random_number, list, stop, xml, nobody_there);
    const size_t before = reply.accounts.size();
    if (error != 0 || !read_more_logins(std::move(xml), attempt.servers, reply)) {
        LOG_ERROR("more numbers couldn't be logged in: 0x%x", error);
        return;
    }
    for (size_t i = before; i < reply.accounts.size(); ++i) {
        SR_S_AA_RESULT& record = reply.accounts[i].record;
        for (MoreNumber& number : reply.more_numbers)
            number.done |= number.number == quoted(record.stLogin.acFullNumber);
        ask_for_parameters(attempt, server, record.stLogin.acUserNumber, stop).add_to(record);
    }
}

}  // namespace

void log_in_more_numbers(const Attempt& attempt, LoginReply& reply, const std::stop_token& stop) {
    const auto left = [&reply] {
        std::vector<MoreNumber*> numbers;
        for (MoreNumber& number : reply.more_numbers)
            if (!number.done && !number.number.empty()) numbers.push_back(&number);
        return numbers;
    };
    for (int pass = 0; pass < 3 && !left().empty(); ++pass) {
        if (pass > 0 && !pause(10s, stop)) return;
        // Everybody gets a turn, whoever is refused doesn't hold up the others.
        const std::vector<MoreNumber*> numbers = left();
        for (size_t first = 0; first < numbers.size() && !stop.stop_requested(); first += numbers_at_once)
            log_in_some(attempt, reply, {numbers.begin() + static_cast<ptrdiff_t>(first), numbers.end()}, stop);
    }
}

bool waits_for_its_login(std::span<const MoreNumber> named, std::string_view number) {
    const std::string own = quoted(number);
    return std::ranges::any_of(named, [&own](const MoreNumber& one) { return !one.done && one.number == own; });
}

// ---- The company's directory

Result ask_directory(const Attempt& attempt, CALL_S_AD_AUTH_RESULT& found, const std::stop_token& stop) {
    const Answer answer = ask(attempt, attempt.servers.active(), paths::directory,
                              requests::directory(attempt.number, attempt.password), stop);
    if (answer.error) return CALL_E_ERR_AD_AUTH_FAILED;
    return read_directory_account(answer.text, found);
}

}  // namespace zan::portal

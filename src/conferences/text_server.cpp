// Requests to a conference server that is steered by lines of text.

#include "conferences/text_server.h"
#include "common/text.h"
#include "conferences/control_text.h"
#include "conferences/server.h"
#include "config/config_readers.h"
#include "events/conferences.h"
#include "platform/sip/sip_api.h"

namespace zan::conferences {

namespace {

constexpr uint32_t with_chairman = 2;  // a kind of conference id

std::string name_with_chairman(const Conference& conference) {
    const std::string name = conference.chairman + '-' + conference.name;
    return name.starts_with('*') ? name.substr(1) : name;
}

std::string usual_name_of(const Conference& conference) {
    return conference.named_after_chairman ? name_with_chairman(conference) : conference.name;
}

ControlRequest request_about(const Conference& conference, Service service, Command command) {
    ControlRequest request(service, command);
    if (conference.named_after_chairman) request.add("confid-type", with_chairman);
    return request.add("call-id", usual_name_of(conference));
}

void ignore_answer(Conference& conference, uint32_t refusal, const std::string&) {
    if (refusal) LOG_WARNING("the server has refused a request for conference 0x%x: %u", conference.id, refusal);
}

Result send(Conference& conference, const ControlRequest& request, OnReply on_reply = ignore_answer) {
    if (conference.type == on_sip_server) {
        LOG_ERROR("the server of conference 0x%x has no such request", conference.id);
        return CALL_E_ERR_OPERATION_ERROR;
    }
    const auto text = request.text();
    if (text) return ask(conference, *text, std::move(on_reply));
    LOG_ERROR("a request for conference 0x%x can't be written: a text in it is too long, or breaks its line",
              conference.id);
    return CALL_E_ERR_MEMORY_ERROR;
}

std::string local_address(const Conference& conference) {
    char address[64] = "";
    logged(sip::get_local_address_of_account(conference.account, address, sizeof address));
    return address;
}

// ---- Creation

enum CreateType : uint32_t { of_nothing = 0, of_call = 1, data_of_call = 2 };

// "3": the place in our table, by which the server's answer finds the conference.
std::string place_of(const Conference& conference) { return std::to_string(conference.id & 0xFF); }

ControlRequest creation_request(const Conference& conference, Service service, const std::string& name,
                                const std::string& chairman, bool server_refers) {
    ControlRequest request(service, Command::create);
    request.add("call-id", name).add("attendee-eid", chairman).add("refer-flag", server_refers);
    if (!conference.group_uri.empty()) request.add("group-uri", conference.group_uri);
    if (!conference.subject.empty()) request.add("sbj", conference.subject);
    if (conference.named_after_chairman)
        request.add("confid-type", with_chairman).add("status-flag", 1).add("qxuc-flag", 1);
    return request;
}

Result create_sound_conference(Conference& conference, const char* group_uri) {
    if (group_uri) conference.group_uri = group_uri;
    const bool only_data = conference.is_for_data_of_call;
    const std::string name = only_data ? usual_name_of(conference) : place_of(conference);
    const std::string chairman =
        config::is_paired_with_phone() ? config::number_of_pc(main_account) : conference.chairman;
    ControlRequest request = creation_request(conference, Service::sound, name, chairman, !conference.made_of_call);
    if (const std::string address = local_address(conference); !address.empty()) request.add("ip", address);
    request.add("create-type", only_data ? data_of_call : of_nothing);
    return send(conference, request, [](Conference& conference, uint32_t refusal, const std::string&) {
        if (refusal && conference.state == State::unwanted)
            end_unwanted(conference, "");
        else if (refusal && awaits_creation(conference))
            on_not_created(conference, refusal);
        else
            expect_call(conference);
    });
}

Result create_data_conference(Conference& conference) {
    const bool is_of_call = conference.is_for_data_of_call;
    const std::string name = is_of_call ? place_of(conference) : usual_name_of(conference);
    ControlRequest request = creation_request(conference, Service::data, name, conference.chairman, false);
    request.add("create-type", is_of_call ? of_call : of_nothing).add("invite-chairman-flag", 0);
    const uint32_t refused =
        send(conference, request, [](Conference& conference, uint32_t refusal, const std::string&) {
            if (refusal == 0) {
                // It says later when there is one, or forgets it.
                if (conference.is_for_data_of_call && !conference.was_created) expect_call(conference);
                return;
            }
            conference.media &= ~uint32_t{picture | data};
            if (conference.state == State::creating) return on_not_created(conference, refusal);
            tell(events::server_conference_not_created, conference.id, refusal);
        });
    if (refused) return refused;
    conference.media |= picture | data;
    if (is_of_call) conference.state = State::creating;
    return 0;
}

// ---- Members

ControlRequest& add_invited(ControlRequest& request, const std::vector<std::string>& numbers, bool from_call) {
    return request.add_list("attendee-eid", numbers).add("peer-to-conf", from_call);
}

Result send_invitation(Conference& conference, const ControlRequest& request, KeptNumbers numbers) {
    return send(conference, request,
                [numbers = std::move(numbers)](Conference& conference, uint32_t refusal, const std::string&) {
                    on_invitation_result(conference, refusal, numbers);
                });
}

Result invite(Conference& conference, const Numbers& numbers) {
    constexpr uint32_t most_at_once = 10;
    if (numbers.count > most_at_once) return CALL_E_ERR_PARAM_ERROR;
    KeptNumbers invited = numbers_to_invite(conference, numbers, {not_reached, not_joined, gone});
    if (invited.empty()) return CALL_E_ERR_ERROR;
    // The far end of the call that became the conference comes along with the first invitation.
    const bool from_call = !std::exchange(conference.has_invited, true) && conference.made_of_call &&
                           invited.all().size() == numbers.count;
    ControlRequest request = request_about(conference, Service::sound, Command::invite);
    add_invited(request, invited.all(), from_call);
    return send_invitation(conference, request, std::move(invited));
}

Result remove(Conference& conference, const Member& member) {
    const bool is_of_call = find_beside(conference, text_of(member.acNum)) != nullptr;
    const ControlRequest request =
        request_about(conference, is_of_call ? Service::data : Service::sound, Command::remove)
            .add("attendee-eid", text_of(member.acNum));
    return send(conference, request, [member](Conference& conference, uint32_t refusal, const std::string&) {
        on_removal_result(conference, refusal, member);
    });
}

Result let_speak(Conference& conference, const Member& member, bool may_speak) {
    const ControlRequest request =
        request_about(conference, Service::sound, may_speak ? Command::let_speak : Command::mute)
            .add("attendee-eid", text_of(member.acNum));
    // When all is well, the server tells everybody.
    return send(conference, request, [member, may_speak](Conference& conference, uint32_t refusal, const std::string&) {
        if (refusal) tell(events::conference_right_changed, conference.id, refusal, may_speak, member.acNum);
    });
}

Result switch_all(uint32_t id, Command command) {
    return with(id, [=](Conference& conference) {
        return send(conference, ControlRequest(Service::sound, command).add("call-id", conference.name));
    });
}

// ---- End

Result end(Conference& conference) {
    if (conference.named_after_chairman) {
        end_calls_beside(conference);
        if (conference.media & data) logged(send(conference, request_about(conference, Service::data, Command::end)));
    }
    return send(
        conference, request_about(conference, Service::sound, Command::end),
        [](Conference& conference, uint32_t refusal, const std::string&) { on_end_result(conference, refusal); });
}

}  // namespace

const Server text_server{create_sound_conference, invite, remove, let_speak, end, create_data_conference};

Result mute(uint32_t id, bool on) { return switch_all(id, on ? Command::mute_all : Command::unmute_all); }
Result lock(uint32_t id, bool on) { return switch_all(id, on ? Command::lock : Command::unlock); }

Result add_other_number(uint32_t id, const char* number) {
    if (!number || !*number) return CALL_E_ERR_PARAM_ERROR;
    return with(id, [=](Conference& conference) {
        KeptNumbers invited = KeptNumbers::one(number);
        ControlRequest request = request_about(conference, Service::sound, Command::invite_other_number);
        add_invited(request, invited.all(), false);
        return send_invitation(conference, request, std::move(invited));
    });
}

// ---- The far end of a call of two

Result add_peer_to_data(uint32_t id, const char* number) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    return with(id, [=](Conference& conference) -> Result {
        FarEnd* known = find_beside(conference, number);
        if (!known && conference.beside.size() == 1) known = &conference.beside.front();  // written in another way
        if (known && known->shares_data) return 0;
        constexpr uint32_t single = 1;
        const ControlRequest request = request_about(conference, Service::data, Command::invite)
                                           .add("attendee-eid", number)
                                           .add("t2-flag", single)
                                           .add("group-uri", conference.group_uri)
                                           .add("authkey", conference.key)
                                           .add("cm-address", conference.manager)
                                           .add("peer-to-conf", 0);
        const uint32_t refused = send_invitation(conference, request, KeptNumbers::one(known ? known->number : number));
        if (known) known->shares_data = refused == 0;
        return refused;
    });
}

Result refuse_data(uint32_t id) {
    return with(id, [](Conference& conference) {
        const ControlRequest request = ControlRequest(Service::data, Command::refuse_data)
                                           .add("attendee-eid", config::compatible_own_number(conference.account))
                                           .add("call-id", name_with_chairman(conference))
                                           .add("confid-type", with_chairman);
        if (const std::string number = config::conference_control_number(conference.account); !number.empty())
            conference.address = number;
        const uint32_t refused = send(conference, request);
        give_up(conference);
        return refused;
    });
}

// ---- What the server wants to know of this client

static std::string own_number(const Conference& conference, const SipAccountSettings& settings) {
    if (config::is_paired_with_phone()) return config::number_of_pc(main_account);
    return conference.named_after_chairman
               ? std::string(text_or_empty(config::compatible_own_number(conference.account)))
               : std::string(text_of(settings.account.auth.number));
}

Result tell_terminal_type(Conference& conference) {
    if (config::is_paired_with_pc(conference.account)) return CALL_E_ERR_OPERATION_ERROR;  // the phone tells of both
    const SipAccountSettings* settings = config::sip_account(conference.account);
    if (!settings) return CALL_E_ERR_ACCOUNT_INFO_ERROR;
    const std::string own = own_number(conference, *settings);
    constexpr uint32_t takes_calls = 1;
    const ControlRequest request =
        request_about(conference, Service::sound, Command::terminal_type)
            .add_list("attendee-eid", own.empty() ? std::vector<std::string>() : std::vector{own})
            .add("softphone_pickup", takes_calls)
            .add("ip", local_address(conference))
            .add("location", 0)
            .add("kobb_id", "");
    return send(conference, request);
}

Result tell_of_paired_phone(Conference& conference) {
    const SipAccountSettings* settings = config::sip_account(conference.account);
    if (!settings) return CALL_E_ERR_ACCOUNT_INFO_ERROR;
    if (!config::is_paired_with_pc(conference.account)) return 0;
    return send(conference, ControlRequest(Service::sound, Command::paired_phone)
                                .add("call-id", conference.name)
                                .add_list("attendee-eid", {std::string(text_of(settings->account.auth.number))})
                                .add("linkagedesktop", config::number_of_pc(conference.account)));
}

}  // namespace zan::conferences

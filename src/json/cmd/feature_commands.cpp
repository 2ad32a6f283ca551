// Commands that switch features of the telephone system: forwarding, barring, do-not-disturb and the like.

#include "calls/feature.h"
#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// ---- What a feature needs. A request brings the data of all features, and its type says which one counts.

struct GivenFeature {
    char receiver[12];
    uint32_t type;
    char callback[256];
    uint32_t callback_length;
    char password[256];
    uint32_t password_length;
    uint32_t limit_type;
    char forward[256];
    uint32_t forward_length;
    uint32_t dnd_switch;
    uint32_t dnd_needs_start;
    uint32_t dnd_enables;
    uint32_t dnd_local_type;
    char dnd_receiver[12];
    char group[12];
    uint32_t cancels_next;
};

constexpr Member feature_members[] = {
    MEMBER("recvnotifyapp", GivenFeature, receiver),
    MEMBER("iptservicetype", GivenFeature, type),
    MEMBER("iptdata.abcdata.acbcallnum", GivenFeature, callback),
    MEMBER("iptdata.abcdata.acbcallnumlenl", GivenFeature, callback_length),
    MEMBER("iptdata.callbarringdata.password", GivenFeature, password),
    MEMBER("iptdata.callbarringdata.passwordlen", GivenFeature, password_length),
    MEMBER("iptdata.callbarringdata.limittype", GivenFeature, limit_type),
    MEMBER("iptdata.callforwarddata.destnum", GivenFeature, forward),
    MEMBER("iptdata.callforwarddata.destnumlen", GivenFeature, forward_length),
    MEMBER("iptdata.dnddata.switch", GivenFeature, dnd_switch),
    MEMBER("iptdata.dnddata.needstartlocaldnd", GivenFeature, dnd_needs_start),
    MEMBER("iptdata.dnddata.setenablelocaldnd", GivenFeature, dnd_enables),
    MEMBER("iptdata.dnddata.localdndtype", GivenFeature, dnd_local_type),
    MEMBER("iptdata.dnddata.recvnotifyapp", GivenFeature, dnd_receiver),
    MEMBER("iptdata.huntgroupdata.groupnumber", GivenFeature, group),
    MEMBER("cancelnextopiffail", GivenFeature, cancels_next),
};

// The same for the question after a code, whose last member has another name.
constexpr auto code_members = [] {
    std::array<Member, std::size(feature_members)> members{};
    std::ranges::copy(feature_members, members.begin());
    members.back().key = "cancel_next_opiffail";
    return members;
}();

template <size_t size>
void put(char (&field)[size], const char* text) {
    std::ranges::fill(field, '\0');
    put_text(field, size, text);
}

call_s_ipt_data data_of(const GivenFeature& given, Feature feature) {
    call_s_ipt_data request{};
    put(request.acRecvNotifyApp, given.receiver);
    request.enIPTServiceType = given.type;
    request.cancel_next_if_failed = given.cancels_next;
    auto& data = request.data;
    const bool forwards =
        is_forwarding_to_number(feature) || feature == Feature::call_alert_on || feature == Feature::call_alert_off;
    if (feature == Feature::do_not_disturb_on || feature == Feature::do_not_disturb_off) {
        data.dnd = {given.dnd_switch, given.dnd_needs_start, given.dnd_enables, given.dnd_local_type, {}};
        put(data.dnd.receiver, given.dnd_receiver);
    } else if (is_barring(feature) && given.password[0]) {
        put(data.barring.password, given.password);
        data.barring.length = given.password_length;
        data.barring.limit_type = given.limit_type;
    } else if (forwards && given.forward[0]) {
        put(data.forward.number, given.forward);
        data.forward.length = given.forward_length;
    } else if ((feature == Feature::register_call_back || feature == Feature::cancel_call_back) && given.callback[0]) {
        put(data.callback.number, given.callback);
        data.callback.length = given.callback_length;
    } else {
        // Some clients put a short number here, whatever feature it is for.
        put(data.huntgroup.number, given.group);
        if (is_barring(feature)) data.barring.limit_type = given.limit_type;
    }
    return request;
}

template <const auto& members = feature_members, Feature type = Feature::none>
struct FeatureRequest {
    static constexpr Parameter reads{"call_s_ipt_data", As::uint32, members};
    static ByAddress<call_s_ipt_data> read(const Json::Value& param) {
        GivenFeature given{};
        read_members(member_of(param, "call_s_ipt_data"), members, &given);
        return {data_of(given, type == Feature::none ? Feature{given.type} : type)};
    }
};

void get_feature_code(const Command& command) {
    const uint32_t account = U<"account_id">::read(command.param());
    U<"enIPTServiceType">::read(command.param());
    const auto feature = FeatureRequest<code_members>::read(command.param());
    char code[256] = "";
    const uint32_t result = zan_call_get_service_code(account, &feature.value, code, sizeof code);
    Json::Value param;
    param["code"] = code;
    command.reply_data(result, std::move(param));
    command.reply(result);  // clients wait for both
}

// ---- Forwarding

constexpr Member forward_members[] = {
    MEMBER("sipaccountid", call_s_forward_info, account_id),
    MEMBER("fwdtype", call_s_forward_info, forward_type),
    MEMBER("onoff", call_s_forward_info, is_off),
    MEMBER("dsttype", call_s_forward_info, destination_type),
    MEMBER("destnum", call_s_forward_info, number),
    MEMBER("result", call_s_forward_info, result),
};

// A request brings one setting, whatever count it gives.
uint32_t set_forward(const call_s_forward_info* setting, uint32_t count) {
    return count > 1 ? uint32_t{CALL_E_ERR_PARAM_ERROR} : zan_call_forward_config(setting, count);
}

constexpr Member hunt_group_status[] = {
    MEMBER("sipaccountid", CALL_S_HUNTGROUP_STATUS, account_id),
    MEMBER("acno", CALL_S_HUNTGROUP_STATUS, number),
    MEMBER("contactstatus", CALL_S_HUNTGROUP_STATUS, status),
};

using Account = U<"account_id">;

constexpr JsonCmdEntry rows[] = {
    {51, "zan_call_set_IPTservice", plain<zan_call_set_IPTservice, U<"type">, TextIfAny<"forward_num">>},
    {104, "zan_call_set_DND_for_account", plain<zan_call_set_DND_for_account, Account>},
    {105, "zan_call_cancel_DND_for_account", plain<zan_call_cancel_DND_for_account, Account>},
    {106, "zan_call_set_all_account_DND_on", plain<zan_call_set_all_account_DND_on>},
    {107, "zan_call_set_all_account_DND_off", plain<zan_call_set_all_account_DND_off>},
    {108, "zan_call_switch_DND_type", plain<zan_call_switch_DND_type, U<"DNDtype">, U<"localDNDtype">>, not_served},
    {110,
     "zan_call_get_service_code",
     {get_feature_code, names<Account, U<"enIPTServiceType">, FeatureRequest<code_members>>, answers<OutText<"code">>}},
    {124, "zan_call_set_DND_for_account", plain<zan_call_set_DND_for_account, Account>},
    {125, "zan_call_cancel_DND_for_account", plain<zan_call_cancel_DND_for_account, Account>},
    {126, "zan_call_set_alertsilence_on", plain<zan_call_set_alertsilence_on, Account>, not_served},
    {127, "zan_call_set_alertsilence_off", plain<zan_call_set_alertsilence_off, Account>, not_served},
    {128, "zan_call_set_privacy_on", plain<zan_call_set_privacy_on, Account>},
    {129, "zan_call_set_privacy_off", plain<zan_call_set_privacy_off, Account>},
    {156, "zan_call_sync_service_right", plain<zan_call_sync_service_right>},
    {159, "zan_call_set_service_register",
     plain<zan_call_set_service_register, U<"accountid">, U<"service_type">, U<"reg">, S<"param">>},
    {179, "zan_call_forward_config",
     plain<set_forward, R<"call_s_forward_info", call_s_forward_info, forward_members>, U<"configcount">>},
    {199, "zan_call_set_IPTservice_batch", plain<zan_call_set_IPTservice_batch, FeatureRequest<>>},
    {200, "zan_call_set_IPTservice_for_accout",
     plain<zan_call_set_IPTservice_for_accout, U<"accountid">, FeatureRequest<>>},
    {201, "zan_call_set_callbarring_for_account",
     plain<zan_call_set_callbarring_for_account, U<"accountid">, FeatureRequest<feature_members, Feature::barring_on>>},
    {202, "zan_call_cancel_callbarring_for_account",
     plain<zan_call_cancel_callbarring_for_account, U<"accountid">,
           FeatureRequest<feature_members, Feature::barring_off>>},
    {293, "zan_call_huntgroup_signin", plain<zan_call_huntgroup_signin, U<"callid">, S<"group_number">>},
    {294, "zan_call_huntgroup_signout", plain<zan_call_huntgroup_signout, U<"callid">, S<"group_number">>},
    {295, "zan_call_huntgrounp_getstatus",
     telling<zan_call_huntgroup_getstatus, U<"sipaccountid">,
             OutR<"status", CALL_S_HUNTGROUP_STATUS, hunt_group_status>>,
     not_served},
    {296, "zan_call_paging_accept", plain<zan_call_paging_accept, U<"groupid">>},
    {297, "zan_call_paging_end", plain<zan_call_paging_end, U<"groupid">>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> feature_commands = rows;

}  // namespace zan

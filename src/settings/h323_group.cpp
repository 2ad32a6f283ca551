// H.323: ports, gatekeeper, security, and the ways of other makers' equipment.

#include "accounts/account_settings.h"
#include "adapters/protocol/h323_operations.h"
#include "settings/groups.h"
#include "settings/line_push.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Account = H323AccountSettings;
// Keeps an account's H.323 settings and hands them to the stack, several at a time where the stack
// takes them together. Requests enter through set_h323 and get_h323, which make sure that the
// account exists and then go by the table of rows. That check is what lets own and the setters use
// the settings without a test for null. Functions that send several values read them from the
// settings, so the changed one must be stored first.
const Account& own(uint32_t account) { return *config::h323_account(account); }

void use_ports(const CALL_S_CFG_H323_PORT* ports) {
    signalling::set_h323_signal_port(ports->q931_port, ports->h245_port, ports->ras_port);
}

Result set_h235_policy(uint32_t account, const void* value) {
    uint32_t policy;
    put(policy, value);
    // Policies 0, 1 and 2 pass. The test stands before the storing, so a refused number leaves the
    // old policy in place.
    if (policy > 2) return CALL_E_ERR_PARAM_ERROR;
    config::h323_account(account)->h235_policy = policy;
    // The settings keep the client's number, which is what reading returns; the stack gets its own
    // form of it.
    return between_logins<Protocol::h323, signalling::set_h235_policy>(h235_policy_of(policy), account);
}

// Stored upside down: the stack asks whether the account does NOT register.
Result set_register_type(uint32_t account, const void* value) {
    uint32_t type;
    put(type, value);
    // A type of 0 is stored as 1 and another type as 0.
    config::h323_account(account)->register_type = type == 0;
    return between_logins<Protocol::h323, nothing_at_once>(type, account);
}

// Turns the value round again: a client's 0 is stored as 1 and read as 0. Other types share one
// stored value, so a 2 is read back as 1.
Result get_register_type(uint32_t account, Buffer out) { return take_number(own(account).register_type == 0, out); }

// The stack takes these together: the others go with the one that changed.

void register_in_time(uint32_t, uint32_t account) {
    signalling::set_ras_parameters(own(account).time_to_live, own(account).rrq_interval);
}

// Three rows lead here: fast start, tunneling and fast start for video. Changing one sends the
// other two again as they are stored.
void start_fast(uint32_t, uint32_t account) {
    signalling::set_h323_fast_start(own(account).fast_start, own(account).tunneling, own(account).video_fast_start);
}

void loop_media(uint32_t, uint32_t account) {
    signalling::set_media_loop(own(account).media_loop, own(account).media_loop_answer);
}

Result use_static_nat(const CALL_S_CFG_H323_STATIC_NAT* nat) {
    IpAddress addresses[3];
    // The client's structure and the stack's have different types, so family and address are
    // copied one by one. The three slots are copied whatever count says; count only tells the
    // stack how many to use.
    for (size_t i = 0; i < std::size(addresses); ++i) {
        addresses[i].family = nat->addresses[i].family;
        std::copy(std::begin(nat->addresses[i].address), std::end(nat->addresses[i].address), addresses[i].address);
    }
    // The count is tested before it is cut to 8 bits: 259 would otherwise turn into 3 and pass.
    // With more than three addresses the stack isn't called at all.
    const uint32_t result = nat->count > std::size(addresses)
                                ? uint32_t{CALL_E_ERR_PARAM_ERROR}
                                : signalling::set_nat_address(nat->enable, static_cast<uint8_t>(nat->count), addresses);
    if (result != 0) LOG_ERROR("Set static NAT %u, %u param failed.", nat->enable, nat->count);
    return result;
}

void tell_product(const CALL_S_CFG_H323_PRODUCT_INFO* product) {
    signalling::set_product_info(product->product_id, product->version_id, product->endpoint_id);
}

// Its row isn't wrapped in trying, unlike those made by stack, so the stack's error is returned to
// the row as it is, after being logged.
Result name_site(const char* name) {
    const uint32_t result = signalling::set_site_name(name);
    if (result != 0) LOG_ERROR("Set sitename %s failed!", name);
    return result;
}

// Without an H.323 stack its switches are kept for the day there is one.
template <auto Member, auto Apply>
constexpr SettingRow stack(uint32_t id) {
    return setting<Member, trying<Apply>>(id);
}

// Where one direction needs special treatment, a row is put together by hand and borrows the other
// direction from an ordinary row. That one is built with id 0, since only its function is used.
// Fast start for video is such a row: it is stored and sent like the others, but its reader
// returns 1 without filling the buffer.
constexpr SettingRow rows[] = {
    stack<&Account::ports, between_logins<Protocol::h323, use_ports>>(CALL_D_CFG_H323_PORT),
    of_each_line({CALL_D_CFG_H323_H235_POLICY, set_h235_policy, setting<&Account::h235_policy>(0).get}),
    of_each_line({CALL_D_CFG_H323_REGISTE_YTPE, set_register_type, get_register_type}),
    stack<&Account::h460, between_logins<Protocol::h323, signalling::set_h460>>(CALL_D_CFG_H323_H460_ENABLE),
    setting<&Account::id, between_logins<Protocol::h323, nothing_at_once>>(CALL_D_CFG_H323_ID),
    only_kept(setting<&Account::ca>(CALL_D_CFG_H323_CA_ENABLE)),
    only_kept(setting<&Account::site_mode>(CALL_D_CFG_H323_SITE_MODE_ENABLE)),
    stack<&Account::stack_version, signalling::set_stack_version>(CALL_D_CFG_H323_STACK_VER),
    stack<&Account::time_to_live, register_in_time>(CALL_D_CFG_H323_GK_TTL),
    only_kept(setting<&Account::language>(CALL_D_CFG_H323_LANGUAGE)),
    stack<&Account::q931_keepalive, signalling::set_q931_keepalive>(CALL_D_CFG_H323_Q931_KEEP_ALIVE_SEND_ENABLE),
    setting<&Account::hang_up_after_delay>(CALL_D_CFG_H323_ROUND_TRIP_DELAY_TIMEOUT_HANGUP),
    stack<&Account::fast_start, start_fast>(CALL_D_CFG_H323_FAST_START_ENABLE),
    setting<&Account::gatekeeper_inside>(CALL_D_CFG_H323_GK_INSIDE),
    setting<&Account::mcu_inside>(CALL_D_CFG_H323_MINIMCU_INSIDE),
    stack<&Account::tunneling, start_fast>(CALL_D_CFG_H323_TUNNELING_ENABLE),
    stack<&Account::terminal_type, signalling::set_terminal_type>(CALL_D_CFG_H323_TERMINAL_TYPE),
    setting<&Account::static_nat, use_static_nat>(CALL_D_CFG_H323_STATIC_NAT),
    stack<&Account::rrq_interval, register_in_time>(CALL_D_CFG_H323_RAS_RRQ_INTERVAL),
    stack<&Account::media_loop, loop_media>(CALL_D_CFG_H323_MEDIA_LOOP_ENABLE),
    stack<&Account::media_loop_answer, loop_media>(CALL_D_CFG_H323_MEDIA_LOOP_AUTORSP),
    stack<&Account::snp, signalling::set_snp>(CALL_D_CFG_H323_SNP_ENABLE),
    stack<&Account::stack_log, signalling::set_h323_log>(CALL_D_CFG_H323_STACK_LOG_ENABLE),
    of_each_line({CALL_D_CFG_H323_VIDEO_FAST_START, stack<&Account::video_fast_start, start_fast>(0).set,
                  [](uint32_t, Buffer) -> Result { return 1; }}),
    stack<&PhoneEnvironment::h323_product, tell_product>(CALL_D_CFG_H323_PRODUCT_INFO),
    setting<&CallSettings::h323_rtp_deliver_method>(CALL_D_CFG_H323_RTP_DELIVER_METHOD),
    unreadable(without_effect(CALL_D_CFG_H323_AUX_TOKEN_MODE)),
    stack<&CallSettings::h323_keda_mode, signalling::set_keda_switch>(CALL_D_CFG_H323_KEDA_SWITCH),
    setting<&CallSettings::h323_site_name, name_site>(CALL_D_CFG_H323_SITE_NAME),
    stack<&CallSettings::h323_polycom_aux_mode, signalling::set_polycom_presentation_mode>(
        CALL_D_CFG_H323_POLYCOM_AUX_MODE),
    setting<&CallSettings::h323_double_token>(CALL_D_CFG_H323_DOUBLE_TOKEN_IND),
    only_kept(setting<&MediaSettings::h323_remote_layout>(CALL_D_CFG_H323_REMOTE_LAYOUT)),
    stack<&Account::dscp, signalling::set_qos>(CALL_D_CFG_H323_DSCP),
    stack<&Account::use_remote_bandwidth, signalling::use_remote_bandwidth>(CALL_D_CFG_H323_USE_REMOTE_Q931_BAND_WIDTH),
    unreadable(without_effect(CALL_D_CFG_H323_SET_BAND_WIDTH_FOR_RMX)),
    stack<&Account::domain_call, signalling::set_domain_call>(CALL_D_CFG_H323_DOMAIN_CALL),
};

// Does the looking up and storing for this group; set_h323 and get_h323 stand in front of it.
constexpr SettingGroup by_row = group_of_rows<8, rows, CALL_E_ERR_PARAM_ERROR>();

// Both directions ask this first. A failure is logged with the account's number, which is the last
// byte of the setting's id.
bool exists(uint32_t account) {
    if (config::h323_account(account)) return true;
    LOG_ERROR("Get H323 account ID = %u config failed.", account);
    return false;
}

Result set_h323(uint32_t id, const void* value) {
    // Must come before the row is run, because the setters use the account's settings without
    // testing for null.
    if (!exists(id & 0xFF)) return 1;
    // Clients send ids that only other products have.
    return find_row(rows, id) ? by_row.set(id, value) : 0;
}

// Unlike writing, reading an id without a row isn't passed over here: it goes to by_row, whose
// answer the client gets.
Result get_h323(uint32_t id, Buffer out) { return exists(id & 0xFF) ? by_row.get(id, out) : 1; }

}  // namespace

// Takes the number and the questions about use and account from by_row and replaces just the
// setter and getter, so that requests can't get past the account check.
constinit const SettingGroup h323_group = {by_row.number, set_h323,       get_h323,
                                           nullptr,       by_row.is_used, by_row.is_of_account};

}  // namespace zan

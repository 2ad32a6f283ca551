// What is set for the lines and the stack, and holds at once.

#include <unistd.h>

#include "common/log.h"
#include "common/text.h"
#include "platform/sip/lines/known_senders.h"
#include "platform/sip/lines/line.h"
#include "platform/sip/registrations/deregistration.h"
#include "platform/sip/registrations/local_address.h"
#include "platform/sip/registrations/way_to_server.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// A certificate that can't be used is refused, and what was set before stays.
Result apply(TlsSettings wanted) {
    // Setting the same values again ends here, so the stack doesn't listen anew for nothing.
    if (wanted == settings.tls) return done;
    if (!is_usable(wanted)) return bad_certificate;
    settings.tls = std::move(wanted);
    // A stopped stack just keeps the values; they are used when it starts to listen.
    return is_running() ? listen_again() : done;
}

// One bit for each part, so that parts can be collected with a bitwise or: 1, 2 and 4 together
// make 7.
enum OwnPart : uint32_t { certificate = 1, key = 2, password = 4, all_parts = 7 };

// Certificate, key and password are set one after the other, in any order: they are used once they fit together.
// Whoever sets the last of them, or another password alone, hears when they don't.
Result use_own_certificate(uint32_t part) {
    // Remembers between the calls which parts have come since the last round ended.
    uint32_t& parts = settings.new_own_parts;
    parts |= part;
    const bool fits = fits_together(settings.tls);
    if (!fits)
        LOG_INFO("the telephone's own certificate isn't used: it doesn't fit to the key and the password that are set");
    // Certificate first gives 1, the key then 3: both calls return done even if nothing fits yet.
    // The password makes it 7, and a misfit is now reported. A password alone gives 4 and is
    // judged at once, since it may belong to the files that are set already.
    const bool more_may_come = !fits && parts != all_parts && parts != password;
    if (more_may_come) return done;
    // The round ends here whether the parts fit or not, so the next part set starts a new one.
    parts = 0;
    if (!fits) return bad_certificate;
    return is_running() ? listen_again() : done;
}

Result set_own_file(std::string TlsSettings::* place, OwnPart part, const char* path) {
    const std::string file(text_or_empty(path));
    // An empty path isn't looked up: it takes the file out of the settings.
    if (!file.empty() && access(file.c_str(), R_OK) != 0) {
        LOG_ERROR("%s can't be read", file.c_str());
        return bad_certificate;
    }
    // Stored before it is known to fit, because fits_together judges the settings as they stand.
    settings.tls.*place = file;
    // A certificate file that holds the key as well counts for both parts, 1 and 2, so that just
    // the password is still awaited.
    return use_own_certificate(part == certificate && holds_key(file) ? certificate | key : part);
}

// Copies a whole record into the member of the line that place points to. Nothing is changed when
// the record is null or the account is out of range.
template <typename Record>
Result set_for_line(uint32_t account, const Record* record, Record Line::* place) {
    if (!record) return no_record;
    if (account >= sip_line_count) return no_line;
    lines[account].*place = *record;
    return done;
}

}  // namespace

// ---- Lines

Result set_account(uint32_t account, const SipAccount* record, bool rebuild) {
    if (const uint32_t error = set_for_line(account, record, &Line::account)) return error;
    // The old registration goes before the known senders are learnt from the new account. Without
    // rebuild it stays, although the account is replaced.
    if (rebuild) forget_registration(lines[account]);
    learn_known_senders(lines[account]);
    return done;
}

Result set_signalling_abilities(uint32_t account, const SipSignallingAbilities* record) {
    return set_for_line(account, record, &Line::signalling);
}

Result set_signalling_manner(uint32_t account, const SipSignallingManner* record) {
    return set_for_line(account, record, &Line::manner);
}

Result set_server_choice(uint32_t account, const SipServerChoice* record) {
    if (const uint32_t error = set_for_line(account, record, &Line::service)) return error;
    // The line registers anew only later: until then no call may go in clear when the user wants TLS.
    Line& line = lines[account];
    // The new choice must be stored by now, since the way found earlier is compared with the
    // transport that the line wants from here on.
    if (line.server.transport != line.transport()) forget_way_to_server(line);
    tell_gate_who_is_known();
    return done;
}

// ---- The stack

void set_session_timer(const SessionTimerSettings& timer) { settings.session_timer = timer; }

void set_user_agent(const char* text) { settings.user_agent = printable(text_or_empty(text)); }

Result set_dscp(uint32_t dscp) {
    // Set before the start, this value gives way to the one in SipStartSettings.
    settings.dscp = dscp;
    return is_running() ? listen_again() : done;
}

Result set_trusted_addresses(const IpAddress* addresses, uint32_t count) {
    // Null with a count of 0 is allowed and empties the list.
    if (!addresses && count) return no_record;
    settings.trusted.clear();
    for (uint32_t i = 0; i < count; ++i) settings.trusted.push_back(address_text(addresses[i]));
    tell_gate_who_is_known();
    return done;
}

void set_early_channels(bool on) { settings.opens_channels_early = on; }

void set_codec_choice(uint32_t mode) { settings.far_end_orders_codecs = mode == 0; }

void drop_unused_media_lines(bool on) { settings.drops_unused_lines = on; }

void set_lenient_session_timer(bool on) { settings.lenient_session_timer = on; }

void set_strict_cseq(bool on) { settings.lenient_numbers = !on; }

void set_notify_180_instead(bool on) { settings.never_says_queued = on; }

void clear_dns_cache() { forget_resolved_names(); }

// ---- TLS

Result set_tls_root_certificate(const char* path) {
    // Works on a copy: apply needs the old settings to compare with, and they must stay if the new
    // ones are refused. The other setters that call apply do the same.
    TlsSettings tls = settings.tls;
    tls.root_certificate = text_or_empty(path);
    return apply(tls);
}

Result set_tls_server_certificate(const char* path) {
    return set_own_file(&TlsSettings::certificate, certificate, path);
}

Result set_tls_server_key(const char* path) { return set_own_file(&TlsSettings::key, key, path); }

Result set_tls_server_key_password(const char* password) {
    settings.tls.key_password = text_or_empty(password);
    // The parameter hides the enumerator of the same name, hence the OwnPart in front.
    return use_own_certificate(OwnPart::password);
}

Result set_tls_version(uint32_t client_mask, uint32_t server_mask) {
    TlsSettings tls = settings.tls;
    // tls_context sets the lower of the two minimums for the whole context, and each connection
    // then gets the one for its direction.
    tls.client_versions = client_mask;
    tls.server_versions = server_mask;
    return apply(tls);
}

Result set_tls_anonymous(bool on) {
    TlsSettings tls = settings.tls;
    tls.anonymous = on;
    return apply(tls);
}

Result add_cipher_list(const uint32_t* ciphers, uint32_t count) {
    if (!ciphers && count) return no_record;
    TlsSettings tls = settings.tls;
    // Adds to the ciphers that are set, without looking for duplicates. With a count of 0 nothing
    // differs and apply does nothing.
    tls.ciphers.insert(tls.ciphers.end(), ciphers, ciphers + count);
    return apply(tls);
}

Result set_cipher_list(const uint32_t* ciphers, uint32_t count) {
    if (!ciphers && count) return no_record;
    TlsSettings tls = settings.tls;
    // Replaces the list. A count of 0 empties it, and tls_context then sets no choice of ciphers.
    tls.ciphers.assign(ciphers, ciphers + count);
    return apply(tls);
}

// ---- Encrypted media

void set_srtp_type(uint32_t type) { settings.srtp = type; }

void set_srtp_suite(uint32_t suite, bool on) {
    if (on)
        settings.srtp_suites.insert(suite);
    else
        settings.srtp_suites.erase(suite);
}

void forget_srtp_suites() { settings.srtp_suites.clear(); }

void set_srtp_mki(bool on) { settings.srtp_key_index = on; }

void set_srtp_keys_only_over_tls(bool on) { settings.srtp_only_over_tls = on; }

// ---- The right to present

void set_floor_certificates(const FloorCertificates* files) {
    // Replaces all of the earlier settings, so files must point to a record. One mask of versions
    // serves both directions.
    settings.floor_tls = {.root_certificate = {},
                          .certificate = files->certificate,
                          .key = files->key,
                          .key_password = files->key_password,
                          .client_versions = files->versions,
                          .server_versions = files->versions,
                          .ciphers = {}};
}

void set_floor_dscp(uint32_t dscp) { settings.floor_dscp = dscp; }

}  // namespace zan::sip

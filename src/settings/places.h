// Where a setting lives: which region answers for an account, and what is special about the records in it.
#pragma once

#include <algorithm>
#include <iterator>
#include <type_traits>

#include "config/config_readers.h"
#include "config/store.h"

namespace zan {

// Finds the region by its type. SIP and H.323 regions go by the account, the log, conference and
// paging regions ignore it, and the rest are parts of the user's settings. Null means that the
// account has no such region, so callers must check before they use it.
template <typename Region>
Region* region(uint32_t account) {
    if constexpr (std::is_same_v<Region, SipAccountSettings>) {
        return config::sip_account(account);
    } else if constexpr (std::is_same_v<Region, H323AccountSettings>) {
        return config::h323_account(account);
    } else if constexpr (std::is_same_v<Region, SipSettings>) {
        SipAccountSettings* own = config::sip_account(account);
        // The owner is tested before the address of its part is taken: a part's address worked out
        // from a null owner wouldn't be a usable null.
        return own ? &own->sip : nullptr;
    } else if constexpr (std::is_same_v<Region, SipAccountRecord>) {
        SipAccountSettings* own = config::sip_account(account);
        return own ? &own->account : nullptr;
    } else if constexpr (std::is_same_v<Region, H323AccountRecord>) {
        H323AccountSettings* own = config::h323_account(account);
        return own ? &own->account : nullptr;
    } else if constexpr (std::is_same_v<Region, LogSettings>) {
        return log_settings();
    } else if constexpr (std::is_same_v<Region, ConferenceSettings>) {
        return conference_settings();
    } else if constexpr (std::is_same_v<Region, PagingSettings>) {
        return paging_settings();
    } else {
        // A new part of UserSettings needs its own line below. Without one, its type would reach
        // the end of the function with nothing returned.
        UserSettings* own = user_settings(account);
        if (!own) return nullptr;
        if constexpr (std::is_same_v<Region, PhoneEnvironment>) return &own->environment;
        if constexpr (std::is_same_v<Region, CallSettings>) return &own->call;
        if constexpr (std::is_same_v<Region, LocationSettings>) return &own->call.location;
        if constexpr (std::is_same_v<Region, MediaSettings>) return &own->media;
        if constexpr (std::is_same_v<Region, BfcpSettings>) return &own->bfcp;
    }
}

// Declared for decltype only and never called, so it needs no body. It deduces the class from a
// member pointer: &MediaSettings::video_mtu gives MediaSettings. A member inherited from a base
// would give the base instead.
template <typename Region, typename Type>
Region region_of(Type Region::*);

// Each account has its own, and not only where several users take turns.
template <typename Region>
constexpr bool is_of_account = std::is_same_v<Region, SipAccountSettings> ||
                               std::is_same_v<Region, H323AccountSettings> || std::is_same_v<Region, SipSettings> ||
                               std::is_same_v<Region, SipAccountRecord> || std::is_same_v<Region, H323AccountRecord>;

// Ties a member pointer to its place in the store. The rows turn a null from of() into
// CALL_E_ERR_PARAM_ERROR before they copy anything.
template <auto Member>
struct Field {
    // each_account_has looks for this name. The codec and stream places below don't have it, so
    // their rows count as not belonging to an account.
    static constexpr bool each_account_has_one = is_of_account<decltype(region_of(Member))>;

    static auto* of(uint32_t account) {
        auto* own = region<decltype(region_of(Member))>(account);
        return own ? &(own->*Member) : nullptr;
    }
};

// One sound codec, by its number.
template <uint32_t codec, auto Member>
struct CodecField {
    // The codec is an index fixed when the row is compiled; the account still comes with the call.
    static auto* of(uint32_t account) {
        auto* own = region<MediaSettings>(account);
        return own ? &(own->codecs[codec].*Member) : nullptr;
    }
};

// The main video or the presentation.
template <auto Stream, auto Member>
struct StreamField {
    // Both member operators group from the left: first the stream within the settings, then the
    // member within that stream.
    static auto* of(uint32_t account) {
        auto* own = region<MediaSettings>(account);
        return own ? &(own->*Stream.*Member) : nullptr;
    }
};

// One of its codecs.
template <auto Stream, uint32_t codec, auto Member>
struct StreamCodecField {
    // Here the parentheses are needed, because the index and the dot bind more tightly than ->*.
    static auto* of(uint32_t account) {
        auto* own = region<MediaSettings>(account);
        return own ? &((own->*Stream).codecs[codec].*Member) : nullptr;
    }
};

// A client's texts may lack their NUL: they end here, before anybody reads them.

template <size_t... sizes>
void end(char (&... texts)[sizes]) {
    ((texts[sizes - 1] = 0), ...);
}

// Taken for records that have no overload of their own, and leaves them as they are. A new record
// with texts needs an overload, or put stores those texts without making sure that they end.
template <typename Record>
void tidy(Record&) {}

// People write addresses with blanks.
inline void tidy(CALL_S_CFG_SERVER& r) {
    end(r.address);
    *std::remove(std::begin(r.address), std::end(r.address) - 1, ' ') = 0;
}

// The last byte is overwritten whatever it held, so a text that fills its array loses one
// character: 16 bytes keep 15.
inline void tidy(CALL_S_CFG_ACCOUNT_AUTH& r) { end(r.number, r.username, r.password); }
inline void tidy(CALL_S_CFG_CONTENT_TYPE& r) { end(r.media_type, r.sub_type); }
inline void tidy(CALL_S_CFG_H323_PRODUCT_INFO& r) { end(r.product_id, r.version_id, r.endpoint_id); }
inline void tidy(CALL_S_CFG_SDP_ORIGIN& r) { end(r.user_name, r.session_id, r.session_version); }
inline void tidy(CALL_S_CFG_SIGNAL_VALUE& r) { end(r.country); }
inline void tidy(CALL_S_AUDIO_BAND_LIMIT& r) { end(r.lowest_codec, r.lower_codec); }
inline void tidy(call_s_service_info& r) { end(r.activeaccesscode, r.deactiveaccesscode); }

inline void tidy(CALL_S_CFG_PAGING& r) { end(r.aszPagingIP, r.aszGroupName, r.aszGroupNumber, r.aszPagingCodec); }

inline void tidy(CALL_S_CFG_BFCP_TLS& r) {
    end(r.root_cert_path, r.srv_cert_file, r.srv_private_kfile, r.srv_private_kfile_pw, r.clt_cert_file,
        r.clt_private_kfile, r.clt_private_kfile_pw);
}

// The texts are listed by hand. One that is added to the record but not here would keep whatever
// its last byte held.
inline void tidy(call_s_service_param& r) {
    end(r.callforwardunconditionnum, r.callforwardonbusynum, r.callforwardnoreplynum, r.callforwardofflinenum,
        r.voicemailgetnum, r.turnphonenum, r.turnmobilenum, r.abbrdial, r.voicemailnumber, r.calllimitcode,
        r.hotlinenumber, r.linkagebindnum);
}

}  // namespace zan

// A call's session in the media engine, and where its streams go.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_records.h"

namespace zan {

Result create_media_session(Call& call);
void delete_media_session(Call& call);
void close_preview_in_session(Call& call);

// In: the address' type; out: the address and the ports to offer. Untouched when there is none.
Result get_rtp_receive_port(Call& call, media::MediaType media_type, IpAddress* address, uint16_t* rtp_port,
                            uint16_t* rtcp_port);
Result get_rtcp_send_port(Call& call, media::MediaType media_type, uint32_t address_type, uint16_t* rtcp_port);
// Where the sound goes; "" while it isn't known.
struct SoundAddresses {
    std::string local, remote;
};
SoundAddresses addresses_of(const Call& call);
void tell_media_address(const Call& call);  // to the client, with the engine's version
Result renew_local_srtp_key(Call& call);

}  // namespace zan

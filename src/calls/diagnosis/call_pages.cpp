#include "calls/diagnosis/call_pages.h"

#include "calls/find_call.h"
#include "common/codecs.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

template <size_t size>
const char* name_in(const char* const (&names)[size], size_t index) {
    return index < size ? names[index] : "butt";
}

constexpr const char* protocols[] = {"sip", "h323"};
constexpr const char* call_states[] = {"idle", "in", "out", "live", "hold", "end"};
constexpr const char* token_states[] = {"idle", "req", "breq", "hold", "behold", "rel", "berel"};
constexpr const char* directions[] = {"inactive", "sendonly", "recvonly", "butt", "sendrecv"};

// The code that switches call barring holds its password.
std::string number_of(const Call& call) {
    if (!is_barring(call.feature)) return call.remote.number;
    char masked[256] = "";
    return sip::masked_number(call.remote.number.c_str(), masked, sizeof(masked));
}

void print_what_it_is(const Call& call, TextPage& page) {
    page.print("\r\nCallId       = %#x\r\nRemoteNum    = %s\r\nProtocol     = %s\r\nState        = %s", call.id,
               number_of(call).c_str(), name_in(protocols, as_number(call.protocol)),
               name_in(call_states, as_number(call.state)));
    page.print("\r\nCallType     = %d\r\nisIPCall     = %d\r\nisIn         = %d\r\nConnectionId = %u",
               as_number(call.type), call.from_stranger, call.is_incoming, call.connection);
    page.print("\r\nMediaId      = %u\r\nSipAccountId = %u\r\nAuxToken     = %s", call.media_session, call.account,
               name_in(token_states, as_number(call.media.presentation.token)));
}

void print_channels(const CallMediaState& media, TextPage& page) {
    constexpr struct {
        const char* name;
        media::MediaType type;
    } streams[] = {{"Audio", media::audio}, {"Video", media::main_video}, {"Aux  ", media::presentation}};
    page.print("\r\n==============[ChanInfo]==============");
    for (const auto& stream : streams)
        page.print("\r\n%s: SendRate=%u, RecvRate=%u, SendOpen=%d, RecvOpen=%d", stream.name,
                   media.bandwidth.rates[stream.type][media::send], media.bandwidth.rates[stream.type][media::receive],
                   media.is_open(stream.type, media::send), media.is_open(stream.type, media::receive));
}

void print_offer(const CallCapabilities& own, TextPage& page) {
    page.print("\r\n==============[LocalCap]==============\r\nBandWidth=%u, Audio:", own.total_bandwidth);
    for (const Format& format : own.sound.formats)
        if (format.codec) page.print(" %s(%u)", format.codec->shown.data(), own.sound_priorities[format.codec->number]);
}

void print_common(const CALL_S_USER_CAP_SET& common, TextPage& page) {
    page.print("\r\n==============[Comm Cap]==============\r\nBandWidth=%u, AuxBandWidth=%u", common.totalbandwidth,
               common.aux_comm_bandwidth);
    page.print("\r\nAudio=%s, Video=%s, Aux=%s, Data=%s\r\nAudio:", name_in(directions, common.ulAudioSendMode),
               name_in(directions, common.ulVideoSendMode), name_in(directions, common.ulAuxSendMode),
               name_in(directions, common.ulDataSendMode));
    for (uint32_t codec = 0; codec < std::size(common.abAudio); ++codec)
        if (common.abAudio[codec]) page.print(" %s", shown_name(codec).data());
}

}  // namespace

void print_calls(TextPage& page) {
    page.print("\r\n==============[CallList]==============");
    for (const Call& call : all_calls()) {
        page.print("\r\nCallId=%#x, RemoteNum=%s, Prot=%s, State=%d, Calltype=%d, isIn=%d, ConnectionId=%u, MediaId=%u",
                   call.id, number_of(call).c_str(), name_in(protocols, as_number(call.protocol)),
                   as_number(call.state), as_number(call.type), call.is_incoming, call.connection, call.media_session);
        page.print("\r\nRemDisplay=%s RemProduct=%s RemVersion=%s", call.remote.display_name.c_str(),
                   call.remote.product.c_str(), call.remote.version.c_str());
    }
}

void print_call(size_t place, TextPage& page) {
    const std::span<const Call> places = call_places();
    if (place >= places.size() || !places[place].in_use) return;
    const Call& call = places[place];
    page.print("\r\n==============[CallInfo]==============");
    print_what_it_is(call, page);
    print_channels(call.media, page);
    print_offer(call.media.capabilities, page);
    print_common(call.media.negotiated, page);
}

}  // namespace zan

// What a client took out of the common set isn't used in the call.

#include "calls/media/codec_catalogue.h"
#include "calls/media/user_caps.h"

namespace zan {

void take_user_caps(const CALL_S_USER_CAP_SET& set, PA_S_CAP_SET& caps) {
    AudioCapability& audio = caps.AudioCaps;
    const auto stays = [&](codec::Audio codec) { return set.abAudio[codec] != 0; };

    struct Switch {
        codec::Audio codec;
        uint8_t AudioCapability::*field;
    };
    static constexpr Switch switches[] = {
        {codec::G711A, &AudioCapability::bG711Alaw64k}, {codec::G711A, &AudioCapability::bG711Alaw56k},
        {codec::G711U, &AudioCapability::bG711Ulaw64k}, {codec::G711U, &AudioCapability::bG711Ulaw56k},
        {codec::G722_48K, &AudioCapability::bG722_48k}, {codec::G722_56K, &AudioCapability::bG722_56k},
        {codec::G722_64K, &AudioCapability::bG722_64k}, {codec::G7231, &AudioCapability::bG7231},
        {codec::G728, &AudioCapability::bG728},         {codec::G729, &AudioCapability::bG729},
        {codec::G729AB, &AudioCapability::bG729AnnexA}, {codec::QXALD, &AudioCapability::bQXALD},
        {codec::ILBC, &AudioCapability::bILBC},         {codec::OPUS, &AudioCapability::bOPUS},
        {codec::G7221, &AudioCapability::bG7221Ex},     {codec::G7221, &AudioCapability::bG7221B24},
        {codec::G7221, &AudioCapability::bG7221B32},
    };
    for (const Switch& one : switches)
        if (!stays(one.codec)) audio.*one.field = 0;
    if (!stays(codec::AACLD) && !stays(codec::AACLC)) {
        audio.bAAC = 0;
        audio.nAAC = 0;
    }
    if (!set.rfc2833) {
        audio.bH2833 = 0;
        audio.udwH2833PTValue = 0;
    }
}

}  // namespace zan

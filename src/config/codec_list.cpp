#include "config/codec_list.h"

namespace zan {

CodecList default_codecs() {
    struct Row {
        CodecIndex codec;
        uint32_t enabled;
        uint8_t payload_type;
        uint32_t order;
    };
    constexpr Row rows[] = {
        {codec_aac_ld, 0, 98, 2},      {codec_g722_48k, 1, 9, 3},    {codec_g722_56k, 1, 9, 3},
        {codec_g722_64k, 1, 9, 3},     {codec_g7221, 1, 99, 4},      {codec_g7222, 1, 100, 5},
        {codec_pcma, 1, 8, 8},         {codec_pcmu, 1, 0, 1},        {codec_g729, 1, 18, 6},
        {codec_ilbc, 1, 102, 0},       {codec_opus, 1, 112, 9},      {codec_telephone_event, 0, 97, 0},
        {codec_video_h264, 0, 106, 1}, {codec_video_h263, 0, 34, 2}, {codec_data_h264, 0, 106, 1},
        {codec_data_h263, 0, 34, 2},
    };
    CodecList codecs;
    for (const Row& row : rows) {
        CodecEntry& entry = codecs[row.codec];
        entry.enabled = row.enabled;
        entry.payload_type = row.payload_type;
        entry.order[bandwidth_normal] = row.order;
    }
    codecs[codec_aac_ld].rate = 64;
    codecs[codec_ilbc].mode = 20;
    codecs[codec_opus].sample_rate = 16;
    return codecs;
}

}  // namespace zan

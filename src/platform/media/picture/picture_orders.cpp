#include "platform/media/picture/picture_orders.h"

#include <algorithm>

namespace zan::media {

namespace {

// The far end decodes large pictures more slowly than small ones.
uint32_t most_pictures_a_second(const VideoParams& params, PictureSize size) {
    const auto blocks = [](uint32_t length) { return (length + 15) / 16; };
    const uint32_t of_a_picture = std::max(blocks(size.width) * blocks(size.height), 1u);
    return params.block_rate ? params.block_rate / of_a_picture : UINT32_MAX;
}

// Seconds between whole pictures that nobody has asked for: each makes all blurred for a while. Who asks for what he
// lacks needs none; but some ask only when they can't show anything.
uint32_t usual_gap(const VideoParams& params, bool far_end_has_all) {
    constexpr uint32_t usual = 10, rarely = 60;
    if ((params.rtcp_nack || far_end_has_all) && (params.rtcp_pli || params.rtcp_fir)) return 0;
    // Some ask though it wasn't agreed on, others can't then.
    return far_end_has_all && params.knows_requests ? rarely : usual;
}

}  // namespace

PictureSender::Order sending_order(const VideoParams& agreed, const PictureRules& rules,
                                   const LineShare::Amount& share) {
    constexpr uint32_t usual_packet = 1200, largest_packet = 1400, smallest_packet = 200;
    const VideoParams params = at_rate(agreed, share.kbits, rules.adapts);
    PictureSender::Order order;
    order.codec = find_picture_codec(params.codec);
    order.payload_type = static_cast<uint8_t>(params.payload_type);
    order.resent_type = static_cast<uint8_t>(params.resent_payload_type);
    order.form.size = order.codec->possible_size({params.frame_width, params.frame_height}, params.has_custom_sizes);
    order.form.frame_rate =
        std::clamp(std::min(params.frame_rate, most_pictures_a_second(params, order.form.size)), 1u, 60u);
    order.rate =
        std::clamp(rules.adapts.rate ? std::min(params.max_data_rate, share.room) : params.max_data_rate, 32u, 20000u);
    order.form.bit_rate = order.rate;
    const bool is_h264 = params.codec == &codec_named("H264");
    order.form.key_frame_gap = rules.key_frame_gap.value_or(usual_gap(params, is_h264 && share.far_end_has_all));
    order.form.is_filled = rules.is_filled;
    order.form.whole_units = params.packet_mode == 0 && is_h264;
    order.form.largest_payload =
        rules.largest_packet ? std::clamp(rules.largest_packet, smallest_packet, largest_packet) : usual_packet;
    // Whoever codes whole units begins anew for another size.
    if (is_h264 && !order.form.whole_units && !params.slice_size)
        order.form.largest_payload = std::min<size_t>(order.form.largest_payload, share.largest_packet);
    if (params.corrections.payload_type) {
        order.correction_types = params.corrections;
        order.corrections = share.corrections;
        order.form.bit_rate = left_for_pictures(order.form.bit_rate, share.corrections);
        // A correction is as long as the longest packet, and says which ones it corrects.
        order.form.largest_payload -= PacketSum::longest_head + 1;
    }
    if (!params.corrections.payload_type && !order.resent_type) order.copies = share.copies;
    order.form.bit_rate /= 1 + order.copies;
    if (params.slice_size) {
        order.form.whole_units = is_h264;
        order.form.largest_payload = std::clamp<size_t>(params.slice_size, smallest_packet, order.form.largest_payload);
    }
    return order;
}

PictureReceiver::Order receiving_order(const VideoParams& params, const PictureRules& rules) {
    PictureReceiver::Order order{.patience = std::chrono::milliseconds(rules.patience),
                                 .gets_packets_again = params.rtcp_nack,
                                 .resent = {},
                                 .corrections = params.corrections,
                                 .decoder_setup = params.decoder_setup};
    const auto add_resent = [&](uint32_t resent_type, uint32_t payload_type) {
        if (resent_type)
            order.resent.emplace_back(static_cast<uint8_t>(resent_type), static_cast<uint8_t>(payload_type));
    };
    const auto add = [&](uint32_t payload_type, const Codec* codec, uint32_t resent_type) {
        add_resent(resent_type, payload_type);
        if (const PictureCodec* found = find_picture_codec(codec))
            order.codecs.emplace_back(static_cast<uint8_t>(payload_type), found);
    };
    add(params.payload_type, params.codec, params.resent_payload_type);
    // The far end may switch among all that were agreed.
    const size_t count = std::min<size_t>(params.payload_type_number, params.decode_payload_type.size());
    for (const DecodePayload& other : std::span(params.decode_payload_type).first(count))
        add(other.payload_type, other.codec, other.resent_payload_type);
    add_resent(params.corrections.resent_as, params.corrections.wrapped_as);
    return order;
}

}  // namespace zan::media

// What was agreed on for a stream of pictures, as orders to those who send and receive them.
#pragma once

#include "platform/media/picture/picture_receiver.h"
#include "platform/media/picture/picture_rules.h"
#include "platform/media/picture/picture_sender.h"

namespace zan::media {

// `kbits`: what the line bears of what was agreed on, which also decides about size and frame rate. `room`: what there
// is beside the voice at the moment.
PictureSender::Order sending_order(const VideoParams& params, const PictureRules& rules, uint32_t kbits,
                                   CorrectionRules::Amounts corrections, uint32_t room = ~0U);
PictureReceiver::Order receiving_order(const VideoParams& params, const PictureRules& rules);

}  // namespace zan::media

// What was agreed on for a stream of pictures, as orders to those who send and receive them.
#pragma once

#include "platform/media/picture/line_share.h"
#include "platform/media/picture/picture_receiver.h"
#include "platform/media/picture/picture_rules.h"
#include "platform/media/picture/picture_sender.h"

namespace zan::media {

PictureSender::Order sending_order(const VideoParams& params, const PictureRules& rules,
                                   const LineShare::Amount& share = {});
PictureReceiver::Order receiving_order(const VideoParams& params, const PictureRules& rules);

}  // namespace zan::media

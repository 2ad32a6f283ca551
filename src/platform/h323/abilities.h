// What a side of a call can send and receive: as call control offers it, and as the H.323 stack has it.
#pragma once

#include "common/stream_offer.h"
#include "platform/h323/stack_media_records.h"

namespace zan::h323 {

OwnAbilities own_abilities(const MediaOffer& offer);

// The codecs in the order of the offer; those that aren't in it come last.
SoundOrder sound_order(const MediaOffer& offer);
PictureOrder picture_order(const MediaOffer& offer, media::MediaType kind);

std::vector<StreamOffer> streams_of(const AbilitySet& set);
bool has_picture(const AbilitySet& set);

// Takes out of the set what is missing in the streams.
void keep_only(const std::vector<StreamOffer>& streams, AbilitySet& set);

}  // namespace zan::h323

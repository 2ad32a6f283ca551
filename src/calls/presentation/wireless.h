// A device in the room presents over the air: this client shows its pictures, and hands them on in a call that
// presents.
#pragma once

#include "common/result.h"
#include "common/text_page.h"

struct call_s_codec_info;

namespace zan {

namespace media {
struct ChannelRecord;
}
struct Call;

// ---- What the client wants

Result enable_wireless_presentation(bool on);
// What the device sends (decoder), or how a call hands it on (encoder).
Result set_wireless_codec(uint32_t coder_type, const call_s_codec_info* codec);
Result start_wireless_presentation();
Result stop_wireless_presentation();

void print_wireless_presentation(size_t place_of_call, TextPage& page);

// ---- Beside calls

// A call begins to present: by the device, if that presents already or goes before the user's screen.
void present_device(const Call& call, media::ChannelRecord& channel);
// A call shows something itself, or has stopped presenting.
void make_way_for_call();
void on_device_presented(const Call& call);
bool presents_device(const Call& call);
// The line of the call carries more or less, in kbit/s: the device may send that much.
void tell_device_rate(const Call& call, uint32_t rate);

// The engine needs a whole picture to begin with, and only the client can ask the device.
void ask_device_for_key_frame(uint32_t session);

}  // namespace zan

// Whatever a client gives to a function of the C interface, it has its answer in time, and the service lives on.

#include <gtest/gtest.h>

#include <algorithm>

#include "support/client.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/notifications.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Room for every record and row that a function reads or writes.
alignas(16) std::byte records[65536];

enum class Given { small_numbers, highest_numbers, nothing };

template <typename T>
T argument(Given given, size_t position) {
    static const char text[64] = "12345";  // some functions take several numbers from fields side by side
    if constexpr (std::is_same_v<T, const char*>)
        return given == Given::nothing ? nullptr : text;
    else if constexpr (std::is_pointer_v<T>)
        return given == Given::small_numbers ? reinterpret_cast<T>(records) : nullptr;  // no room fits the highest
    else
        return given == Given::highest_numbers ? static_cast<T>(0xFFFFFFFF) : static_cast<T>(position + 1);
}

template <typename... Arguments>
uint32_t call(uint32_t (*function)(Arguments...), Given given) {
    std::ranges::fill(records, std::byte{0});
    return [&]<size_t... position>(std::index_sequence<position...>) {
        return function(argument<Arguments>(given, position)...);
    }(std::index_sequence_for<Arguments...>());
}

const struct {
    const char* name;
    uint32_t (*call)(Given given);
} functions[] = {
#define FUNCTION(name, ...) {#name, [](Given given) { return call(name, given); }},
#include "api/functions.def"
#undef FUNCTION
};

}  // namespace

TEST(EveryFunction, AnswersInTimeWhateverItIsGiven) {
    Client client;
    for (const auto& [name, call] : functions)
        for (const Given given : {Given::small_numbers, Given::highest_numbers, Given::nothing}) {
            const auto begin = std::chrono::steady_clock::now();
            EXPECT_NE(call(given), static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT)) << name;
            EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(2)) << name;
        }
    uint32_t port = 0;
    EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port), 0u);
}

// Whoever builds one of these takes it out.
constexpr std::string_view refused[] = {
    // A window for each member of a conference
    "zan_call_videoconf_create_wnd",
    "zan_call_videoconf_destroy_wnd",
    "zan_call_videoconf_change_wnd_pos",
    "zan_call_videoconf_change_wnd_size",
    "zan_call_videoconf_change_wnd_zorder",
    "zan_call_videoconf_open_preview",
    "zan_call_videoconf_close_preview",
    "zan_call_videoconf_attach_attend_video_to_wnd",
    "zan_call_videoconf_detach_attend_video_from_wnd",
    "zan_call_videoconf_switch_attend_video_resolution",
    "zan_call_videoconf_pause_attend_local_video",
    "zan_call_videoconf_resume_attend_local_video",
    "zan_call_videoconf_notify_attend_open_video",
    "zan_call_videoconf_notify_attend_close_video",
    "zan_call_videoconf_get_video_device_status",
    "zan_call_serverconf_create_videoconf",
    "zan_call_serverconf_create_confid_brosk",
    // A client moves its windows itself, and the picture fills them
    "zan_call_change_video_window_pos",
    // Cameras are used as they are
    "zan_call_set_hardware_params",
    "zan_call_get_hardware_params",
    // Servers that cannot be reached from here
    "zan_call_connect_tc",
    "zan_call_disconnect_tc",
    // Of older clients: nothing would happen
    "zan_call_progkey_modify_ind",
    "zan_call_switch_DND_type",
    "zan_call_keplo_refresh_token",
    "zan_call_enable_cabac_encode",
    "zan_call_set_h263plus_aux_enc_fmt",
    "zan_call_set_redec_mode",
    "zan_call_set_delayed_sendpkt",
    "zan_call_set_video_collect_mode",
    "zan_call_media_enable_audioengine",
    "zan_call_send_call_audio",
    "zan_call_media_audio_op",
    "zan_call_audio_gain_op",
    "zan_call_huntgroup_getstatus",
    "zan_call_init_vyre_audio",
    "zan_call_uinit_vyre_audio",
};

TEST(EveryFunction, DoesItsWorkUnlessItIsListed) {
    Client client;
    for (const auto& [name, call] : functions) {
        const bool listed = std::ranges::find(refused, name) != std::end(refused);
        EXPECT_EQ(call(Given::small_numbers) == CALL_E_ERR_OPERATION_ERROR, listed) << name;
    }
}

}  // namespace zan::test

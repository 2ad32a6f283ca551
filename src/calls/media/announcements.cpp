/*
 * Follows the paging groups that are configured and tells the client when an announcement begins
 * or ends. follow_paging_groups brings the media engine in line with the settings, and
 * on_announcement takes in what is heard on a group. Both share the record of groups on air, which
 * also decides whether the client may play or end one.
 */
#include "calls/media/announcements.h"

#include <array>
#include <bit>
#include <set>
#include <string>

#include "adapters/protocol/local_network.h"
#include "common/during_run.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "events/telephone_services.h"
#include "platform/call_thread/call_thread.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

struct Announcements {
    // By slot, as last accepted for watching. An empty one stands for a slot where nothing is
    // listened to.
    std::array<media::AnnouncementGroup, std::tuple_size_v<decltype(PagingSettings::groups)>> groups;
    std::set<uint32_t> on_air;  // those that the client knows of
};
DuringRun<Announcements> announcements;

// Clients know a group by a bit: that of its slot.
uint32_t id_of(size_t slot) { return 1U << slot; }

const Codec* codec_of(const CALL_S_CFG_PAGING& group) {
    // The payload number decides if it names a codec; otherwise the name is looked up at 8000 Hz
    // first and then at 48000 Hz.
    if (const Codec* fixed = find_codec(group.payload)) return fixed;
    const std::string_view name = text_of(group.aszPagingCodec);
    const Codec* narrow = find_codec(name, 8000);
    return narrow ? narrow : find_codec(name, 48000);
}

media::AnnouncementGroup group_at(size_t slot) {
    const PagingSettings* paging = paging_settings();
    // Paging that is off and a slot without an address both give an empty group, which ends the
    // listening. The own address is part of a full group, so a change of network makes it differ
    // from the one kept.
    if (!paging || !paging->enabled || !paging->groups[slot].aszPagingIP[0]) return {};
    const CALL_S_CFG_PAGING& group = paging->groups[slot];
    return {std::string(text_of(group.aszPagingIP)), group.port, codec_of(group), group.payload, own_ipv4()};
}

// Whoever doesn't want to be disturbed hears only what is more important than that.
bool wants_to_hear(const CALL_S_CFG_PAGING& group) {
    for (uint32_t account = 0; account < account_count; ++account) {
        // Each account has its bit: 5 stands for accounts 0 and 2. One existing account that may
        // be disturbed is enough, and ignore_dnd makes any existing account of the group count.
        const SipAccountSettings* own = group.ulAccountSet >> account & 1 ? config::sip_account(account) : nullptr;
        if (own && (group.ignore_dnd || !entry_of(ServiceRight::do_not_disturb, own->rights).registered)) return true;
    }
    return false;
}

void forget_announcement(uint32_t group) {
    // A group that the client was never told of, or whose end it knows already, is passed over, so
    // each end is told once.
    if (!announcements->on_air.erase(group)) return;
    (void)media::end_announcement(group);  // perhaps nobody wanted to hear it
    tell(events::announcement_ended, group);
}

}  // namespace

void follow_paging_groups() {
    for (size_t slot = 0; slot < announcements->groups.size(); ++slot) {
        const auto group = group_at(slot);
        // An unchanged group goes on undisturbed. For a changed one the old watch is ended first;
        // if that fails, the old entry stays, and the next call tries again.
        if (group == announcements->groups[slot] || media::watch_announcements(id_of(slot), {})) continue;
        announcements->groups[slot] = group;
        // What was told of the group before is still on its way.
        call_thread::post_news([id = id_of(slot), group] {
            forget_announcement(id);
            logged(media::watch_announcements(id, group));
        });
    }
}

void on_announcement(uint32_t group, bool is_on_air) {
    const PagingSettings* paging = paging_settings();
    if (!is_on_air || !paging) return forget_announcement(group);
    // Turns the bit back into its slot: group 8 has three zeros below its bit and is slot 3. The
    // group must have a bit set, or the index would lie outside the array.
    const CALL_S_CFG_PAGING& settings = paging->groups[std::countr_zero(group)];
    if (!wants_to_hear(settings)) return;
    CALL_S_PAGING_INFO info{};
    copy_text(info.acGroupName, text_of(settings.aszGroupName));
    copy_text(info.acGroupNum, text_of(settings.aszGroupNumber));
    // Entered before the client is told, so that it can ask for the announcement to be played at
    // once.
    announcements->on_air.insert(group);
    tell(events::announcement_begins, group, info);
}

Result play_announcement(uint32_t group) {
    return announcements->on_air.contains(group) ? media::play_announcement(group) : Result{CALL_E_ERR_PARAM_ERROR};
}

Result end_announcement(uint32_t group) {
    return announcements->on_air.contains(group) ? media::end_announcement(group) : Result{CALL_E_ERR_PARAM_ERROR};
}

}  // namespace zan

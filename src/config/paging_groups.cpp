// A server names the paging groups of an account: the common list follows.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "events/service.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan::config {

namespace {

// What a client gets: the kind of news and all groups in their slots.
struct PagingNews {
    uint32_t kind = 11;
    std::array<CALL_S_CFG_PAGING, 10> groups = {};
};
// The record goes out as plain bytes, so its layout must not shift: 4 bytes for the kind and ten
// groups of 436 each.
static_assert(sizeof(PagingNews) == 4364);

constexpr uint32_t feature_news = 2, feature_list_changed = 5;

using NamedGroups = CALL_S_PAGING_GROUP[10];

void tell_client(uint32_t account, const PagingNews& news) {
    tell(events::new_config, account, feature_news, bytes_of(news));
}

// Address and port make a group; label, number and codec may differ and are then renewed. An entry
// without an address matches nothing, or it would be taken for a free slot.
bool same_group(const CALL_S_CFG_PAGING& known, const CALL_S_PAGING_GROUP& named) {
    return named.address[0] && text_of(known.aszPagingIP) == text_of(named.address) && known.port == named.port;
}

CALL_S_CFG_PAGING as_named(const CALL_S_PAGING_GROUP& named, uint32_t accounts) {
    CALL_S_CFG_PAGING group{};
    copy_text(group.aszPagingIP, text_of(named.address));
    copy_text(group.aszGroupName, text_of(named.label));
    copy_text(group.aszGroupNumber, text_of(named.number));
    copy_text(group.aszPagingCodec, text_of(named.codec));
    group.port = named.port;
    group.ptime = named.ptime;
    group.ignore_dnd = named.ignore_dnd;
    group.payload = named.payload;
    group.ulAccountSet = accounts;
    return group;
}

// The group is stored as a setting, with the slot in the low bits of the id. The marks of the
// accounts whose server named it are kept beside it. Callers must have made sure that the paging
// settings exist.
void store(uint32_t slot, const CALL_S_CFG_PAGING& group, uint32_t named_by_server) {
    logged(set(CALL_D_CFG_PAGING | slot, &group));
    paging_settings()->named_by_server[slot] = named_by_server;
}

// What the client has set up itself isn't the server's to take away.
bool is_named(uint32_t slot, uint32_t bit) { return paging_settings()->named_by_server[slot] & bit; }

// The account leaves a group; a group that nobody hears any more frees its slot.
void leave(uint32_t slot, CALL_S_CFG_PAGING& group, uint32_t bit) {
    group.ulAccountSet &= ~bit;
    // With accounts 0b011 and bit 0b001 the group stays for 0b010. With 0b001 alone an empty
    // record is stored, and its missing address marks the slot as free.
    store(slot, group.ulAccountSet ? group : CALL_S_CFG_PAGING{}, paging_settings()->named_by_server[slot] & ~bit);
}

// The account's groups that the server names again follow it; the account leaves the others.
PagingNews keep_named_groups(uint32_t bit, const NamedGroups& named) {
    const PagingSettings& paging = *paging_settings();
    PagingNews kept;
    for (uint32_t slot = 0; slot < paging.groups.size(); ++slot) {
        CALL_S_CFG_PAGING group = paging.groups[slot];
        if (!group.aszPagingIP[0] || !is_named(slot, bit)) continue;
        const auto* still = std::ranges::find_if(named, [&](const auto& entry) { return same_group(group, entry); });
        if (still != std::end(named)) {
            group = as_named(*still, group.ulAccountSet);
            store(slot, group, paging.named_by_server[slot]);
        } else {
            leave(slot, group, bit);
        }
        // A group just left is still reported with its address, only without the account's bit,
        // even if its slot has been emptied.
        kept.groups[slot] = group;
    }
    return kept;
}

// Several accounts share a group that is there already.
PagingNews add_new_groups(uint32_t bit, const NamedGroups& named) {
    const PagingSettings& paging = *paging_settings();
    // Refers to the live settings, so each round looks at the slots as they are by then.
    const auto& groups = paging.groups;
    PagingNews added;
    for (const CALL_S_PAGING_GROUP& entry : named) {
        if (!entry.address[0]) continue;
        auto place = std::ranges::find_if(groups, [&](const auto& group) { return same_group(group, entry); });
        // The account hears this group already: it was renewed by keep_named_groups, or the client
        // set it up. In the second case it stays unmarked, so a later list from the server won't
        // remove it.
        if (place != groups.end() && place->ulAccountSet & bit) continue;
        // Has to be read before place moves on to a free slot. Accounts 0b010 joined by bit 0b001
        // give 0b011.
        const uint32_t others = place != groups.end() ? place->ulAccountSet : 0;
        if (place == groups.end())
            place = std::ranges::find_if(groups, [](const auto& group) { return group.aszPagingIP[0] == 0; });
        if (place == groups.end()) {
            LOG_WARNING("the paging is full now!!");
            // Goes on rather than stopping, as a later entry may share a group that already has a
            // slot.
            continue;
        }
        const auto slot = static_cast<uint32_t>(place - groups.begin());
        added.groups[slot] = as_named(entry, others | bit);
        store(slot, added.groups[slot], paging.named_by_server[slot] | bit);
    }
    return added;
}

}  // namespace

// Brings the account's groups in line with the server's list in two passes, and tells the client
// the outcome of each before announcing that the list has changed.
Result save_paging_groups(uint32_t account, const CALL_S_PAGING_GROUP (*named)[10]) {
    if (!named || !paging_settings() || account >= account_count) {
        LOG_ERROR("param is null!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    // Paging is switched on when the first entry has an address; an empty list leaves the switch
    // as it is.
    if ((*named)[0].address[0]) {
        constexpr uint32_t on = 1;
        logged(set(CALL_D_CFG_PAGING_ENABLE, &on));
    }
    // The range check has to come before this, as a shift by 32 or more is undefined.
    const uint32_t bit = 1U << account;
    // Leaving comes before adding, so that slots freed here can take new groups even when all were
    // in use.
    tell_client(account, keep_named_groups(bit, *named));
    tell_client(account, add_new_groups(bit, *named));
    tell(events::new_config, 0, feature_list_changed, {});
    return 0;
}

void clear_paging_groups(uint32_t account) {
    const PagingSettings* paging = paging_settings();
    if (!paging || account >= account_count) return;
    LOG_INFO("clear account paging cfg now!!!");
    // Only groups that the server named for this account are left; those the client set up stay.
    // leave changes the group it is given, hence the copy.
    for (uint32_t slot = 0; slot < paging->groups.size(); ++slot)
        if (CALL_S_CFG_PAGING group = paging->groups[slot]; is_named(slot, 1U << account))
            leave(slot, group, 1U << account);
}

}  // namespace zan::config

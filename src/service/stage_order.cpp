#include "service/stage_order.h"

#include "calls/incoming/offered_call.h"
#include "calls/stage_tables.h"
#include "conferences/stage_tables.h"
#include "linkage/stage_tables.h"

namespace zan {

namespace {

constexpr OfferRow offer_rows[] = {
    linkage::leave_to_other_telephone,
    conferences::meet_own_conference,
};

const StageTable order[] = {
    // Calls that live on a paired phone or at a server go another way: their rows come first, and stop the others.
    linkage::help_stages,
    linkage::steering_stages,
    linkage::staying_phone_call_stages,
    linkage::click_to_dial_stages,

    linkage::voice_stages,
    conferences::conference_stages,
    conferences::picture_stages,
    call_life_stages,
    conferences::conference_end_stages,
    conferences::two_party_stages,
    key_stages,
    ending_stages,
    change_stages,
    hold_stages,
    hold_result_stages,
    local_conference_stages,
    answering_stages,
    diverting_stages,
    feature_code_stages,
    incoming_stages,
    outgoing_stages,
    peer_transfer_stages,
    replacing_stages,
    transfer_stages,

    // The PC hears of a call as it is afterwards.
    linkage::phone_report_stages,
};

}  // namespace

void put_stages_in_order() {
    use_offer_rows(offer_rows);
    use_stages(order);
}

}  // namespace zan

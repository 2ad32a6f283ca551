// Where conferences are held. These settings exist once, whoever asks.

#include "config/config_readers.h"
#include "config/store.h"

namespace zan::config {

const ConferenceSettings* conferences() { return conference_settings(); }

Result get_local_conference_type(uint32_t* type) {
    const ConferenceSettings* conference = conference_settings();
    if (!conference || !type) return 1;
    *type = conference->type == 0 ? 0 : conference->type == 2 ? 1 : 2;
    return 0;
}

bool uses_kobb_conference_control() {
    const ConferenceSettings* conference = conference_settings();
    return conference ? conference->use_kobb_control : false;
}

}  // namespace zan::config

// Where conferences are held. These settings exist once, whoever asks.

#include "config/config_readers.h"
#include "config/store.h"

namespace zan {

const ConferenceSettings* CallConfigGetConfCfg() { return conference_settings(); }

uint32_t CallConfigGetConfType() {
    const ConferenceSettings* conference = conference_settings();
    return conference ? conference->type : 1;
}

uint32_t CallConfigGetLocalConfType(uint32_t* type) {
    const ConferenceSettings* conference = conference_settings();
    if (!conference || !type) return 1;
    *type = conference->type == 0 ? 0 : conference->type == 2 ? 1 : 2;
    return 0;
}

uint32_t CallConfigGetIsUseKobbConfctrl() {
    const ConferenceSettings* conference = conference_settings();
    return conference ? conference->use_kobb_control : 0;
}

const char* CallConfigGetConfMsAddr() {
    const ConferenceSettings* conference = conference_settings();
    if (!conference) return nullptr;
    for (const auto& address : conference->media_servers)
        if (address[0]) return address;
    return nullptr;
}

const char* CallConfigGetAppAgentAddr(uint32_t* port) {
    const ConferenceSettings* conference = conference_settings();
    if (!conference || !conference->app_agent_address[0]) return nullptr;
    if (port) *port = conference->app_agent_port;
    return conference->app_agent_address;
}

uint32_t CallConfigGetVideoConfResolution(uint32_t* high, uint32_t* low) {
    const ConferenceSettings* conference = conference_settings();
    if (!conference || !high || !low) return 1;
    *high = conference->video_bandwidth.high_resolution;
    *low = conference->video_bandwidth.low_resolution;
    return 0;
}

uint32_t CallConfigGetVideoConfBandWidth(uint32_t* bandwidth) {
    const ConferenceSettings* conference = conference_settings();
    if (!conference || !bandwidth) return 1;
    *bandwidth = conference->video_bandwidth.bandwidth;
    return 0;
}

}  // namespace zan

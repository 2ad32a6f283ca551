#include "support/foreign_exchange.h"

#include <chrono>
#include <filesystem>
#include <thread>

namespace zan::test {

namespace fs = std::filesystem;

namespace {

std::string kamailio_settings(const std::string& server, const std::string& algorithm) {
    return R"(#!KAMAILIO
debug=1
log_stderror=yes
fork=no
children=1
listen=udp:)" +
           server + R"(:5060
listen=tcp:)" +
           server + R"(:5060
loadmodule "kex.so"
loadmodule "tm.so"
loadmodule "sl.so"
loadmodule "rr.so"
loadmodule "pv.so"
loadmodule "usrloc.so"
loadmodule "registrar.so"
loadmodule "auth.so"
loadmodule "textops.so"
loadmodule "siputils.so"
modparam("auth", "algorithm", ")" +
           algorithm + R"(")
request_route {
    if (is_method("CANCEL")) { if (t_check_trans()) t_relay(); exit; }
    if (has_totag()) {
        if (loose_route() || (is_method("ACK") && t_check_trans())) { t_relay(); exit; }
        sl_send_reply("404", "Not here"); exit;
    }
    if (is_method("REGISTER") || from_uri==myself) {
        if (!pv_auth_check("$fd", "secret", "0", "0")) { auth_challenge("$fd", "1"); exit; }
        consume_credentials();
    }
    if (is_method("REGISTER")) { save("location"); exit; }
    record_route();
    if (!lookup("location")) { sl_send_reply("404", "Not Found"); exit; }
    t_relay();
}
)";
}

std::vector<std::string> baresip_command(const Folder& folder, const std::string& number, const std::string& exchange,
                                         const std::string& address, int hertz) {
    folder.write("config", R"(
module_path /usr/lib/baresip/modules
module g711.so
module ausine.so
module sndfile.so
module_tmp account.so
module_app menu.so
ausrc_srate 48000
ausrc_channels 2
call_max_calls 20
rtp_ports 32000-32700
audio_source ausine,)" + std::to_string(hertz) +
                               "\nsip_listen " + address + ":5060\nnet_interface " + address +
                               "\naudio_player none,\naudio_alert none,\nsnd_path " + folder.path("") + "\n");
    folder.write("accounts", "<sip:" + number + "@" + exchange + ">;auth_pass=secret;answermode=auto;regint=60\n");
    folder.write("contacts", "");
    return {"baresip", "-f", folder.path("")};
}

}  // namespace

bool exchange_is_installed() {
    return ForeignProgram::is_installed("kamailio") && ForeignProgram::is_installed("baresip");
}

ForeignExchange::ForeignExchange(const std::string& address, const std::string& algorithm)
    : kamailio_({"kamailio", "-f", folder_.write("kamailio.cfg", kamailio_settings(address, algorithm)), "-m", "32",
                 "-M", "4", "-P", folder_.path("pid"), "-Y", folder_.path("")},
                folder_.path("kamailio.log")) {
    std::this_thread::sleep_for(std::chrono::seconds(1));  // kamailio says nothing when it is ready
}

ForeignPhone::ForeignPhone(const std::string& number, const std::string& exchange, const std::string& address,
                           int hertz)
    : baresip_(baresip_command(folder_, number, exchange, address, hertz), folder_.path("baresip.log")) {}

std::string ForeignPhone::recording() const {
    fs::path newest;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder_.path("")))
        if (entry.path().string().ends_with("-dec.wav") &&
            (newest.empty() || entry.last_write_time() > fs::last_write_time(newest)))
            newest = entry.path();
    return newest;
}

}  // namespace zan::test

/*
 * Writes settings for kamailio and baresip into temporary folders and runs both as child
 * processes. The exchange needs nothing more after its start. A telephone takes commands over TCP,
 * and what it heard or saw is picked up from the files that it leaves in its folder. Ports are
 * fixed, so each exchange and each telephone needs an IP address of its own.
 */
#include "support/foreign_exchange.h"

#include <arpa/inet.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

namespace zan::test {

namespace fs = std::filesystem;

namespace {

std::string kamailio_settings(const std::string& server, const std::string& algorithm,
                              const std::string& conference_server, const std::string& outside) {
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
    if ($rU == "lunqorin") { $du = "sip:)" +
           conference_server + R"(:5060"; t_relay(); exit; }
    if (lookup("location")) { t_relay(); exit; }
    if ("127.0.0.1" == ")" +
           outside + R"(") { sl_send_reply("404", "Not Found"); exit; }
    $du = "sip:)" +
           outside + R"(:5060";
    t_relay();
}
)";
}

// Both source and display are baresip's fake video module, so neither a camera nor a screen is
// needed.
constexpr char camera_settings[] = R"(
module avcodec.so
module fakevideo.so
module snapshot.so
video_source fakevideo,
video_display fakevideo,
video_size 352x288
video_fps 25
video_bitrate 500000
)";

// `sound`: the settings of its codec and of what it says
std::vector<std::string> baresip_command(const Folder& folder, const std::string& number, const std::string& exchange,
                                         const std::string& address, const std::string& sound, bool has_camera) {
    // sndfile writes the sound of the calls into snd_path, where recording() looks for it, and
    // ctrl_tcp opens the port that is_told() connects to. `sound` has to bring its own module
    // lines, for codec and source alike.
    folder.write("config", R"(
module_path /usr/lib/baresip/modules
module sndfile.so
module_tmp account.so
module_app menu.so
module_app ctrl_tcp.so
ausrc_srate 48000
call_max_calls 20
rtp_ports 32000-32700
)" + sound + "\nsip_listen " + address +
                               ":5060\nnet_interface " + address +
                               "\naudio_player none,\naudio_alert none,\nsnd_path " + folder.path("") + "\n" +
                               "ctrl_tcp_listen " + address + ":4444\n" + (has_camera ? camera_settings : ""));
    // The password is the one that the exchange checks. answermode=auto makes the telephone take
    // calls by itself, and regint=60 makes it register every 60 seconds.
    folder.write("accounts", "<sip:" + number + "@" + exchange + ">;auth_pass=secret;answermode=auto;regint=60\n");
    folder.write("contacts", "");
    return {"baresip", "-f", folder.path("")};
}

}  // namespace

// camera_settings loads this module, so without it there can be no pictures.
bool foreign_phones_have_pictures() { return fs::exists("/usr/lib/baresip/modules/avcodec.so"); }

bool exchange_is_installed() {
    return ForeignProgram::is_installed("kamailio") && ForeignProgram::is_installed("baresip");
}

// folder_ is declared before kamailio_: it exists when the settings are written into it, and is
// removed only after the process has ended. The pid file and the runtime directory lie there too,
// so that no system directory is needed.
ForeignExchange::ForeignExchange(const std::string& address, const std::string& algorithm,
                                 const std::string& conference_server, const std::string& outside)
    : kamailio_({"kamailio", "-f",
                 folder_.write("kamailio.cfg", kamailio_settings(address, algorithm, conference_server, outside)), "-m",
                 "32", "-M", "4", "-P", folder_.path("pid"), "-Y", folder_.path("")},
                folder_.path("kamailio.log")) {
    std::this_thread::sleep_for(std::chrono::seconds(1));  // kamailio says nothing when it is ready
}

// ausine takes its frequency as the name of the device: 440 becomes "audio_source ausine,440".
ForeignPhone::ForeignPhone(const std::string& number, const std::string& exchange, const std::string& address,
                           int hertz, bool has_camera)
    : address_(address),
      baresip_(baresip_command(
                   folder_, number, exchange, address,
                   "module g711.so\nmodule ausine.so\nausrc_channels 2\naudio_source ausine," + std::to_string(hertz),
                   has_camera),
               folder_.path("baresip.log")) {}

ForeignPhone::ForeignPhone(const std::string& number, const std::string& exchange, const std::string& address,
                           const std::string& sound)
    : address_(address),
      baresip_(
          baresip_command(folder_, number, exchange, address,
                          "module opus.so\nmodule aufile.so\nausrc_channels 1\naudio_source aufile," + sound, false),
          folder_.path("baresip.log")) {}

// ctrl_tcp expects a netstring: the length, a colon, the JSON text and a comma. "video_dir" with
// "sendrecv" makes a text of 43 characters, sent as "43:{...},". The words are put into the JSON
// as they are, so they must not contain quotes or backslashes.
void ForeignPhone::is_told(const std::string& command, const std::string& parameters) const {
    const std::string text = R"({"command":")" + command + R"(","params":")" + parameters + "\"}";
    const std::string message = std::to_string(text.size()) + ':' + text + ',';
    sockaddr_in door{.sin_family = AF_INET, .sin_port = htons(4444), .sin_addr = {}, .sin_zero = {}};
    inet_pton(AF_INET, address_.c_str(), &door.sin_addr);
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    char answer[1000];
    // Waiting for the answer makes sure that baresip has read the command before the connection
    // closes. A failure is only printed; the caller isn't told.
    if (connect(connection, reinterpret_cast<const sockaddr*>(&door), sizeof door) != 0 ||
        send(connection, message.data(), message.size(), 0) < 0 || recv(connection, answer, sizeof answer, 0) < 0)
        std::perror("the telephone can't be told anything");
    close(connection);
}

// baresip chooses the rest of the file's name, so the folder is searched for the beginning that
// was asked for. It looks up to 100 times, 50 ms apart, so it gives up after about 5 seconds.
std::string ForeignPhone::snapshot() const {
    const std::string begin = folder_.path("seen");
    is_told("snapshot_recv", begin);
    for (int tries = 0; tries < 100; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        for (const fs::directory_entry& entry : fs::directory_iterator(folder_.path("")))
            if (entry.path().string().starts_with(begin) && entry.file_size() > 0) {
                std::this_thread::sleep_for(std::chrono::milliseconds(50));  // it is still being written
                const std::string whole = folder_.path("whole.png");
                // Under its new name the picture no longer begins with "seen", so the next
                // snapshot can't mistake it for its own. That one replaces this file, so a test
                // has to read it before asking again.
                fs::rename(entry.path(), whole);
                return whole;
            }
    }
    return "";
}

// Files ending in "-dec.wav" hold the decoded sound, which is what the telephone heard. The one
// written to last wins; without any, the path is empty.
std::string ForeignPhone::recording() const {
    fs::path newest;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder_.path("")))
        if (entry.path().string().ends_with("-dec.wav") &&
            (newest.empty() || entry.last_write_time() > fs::last_write_time(newest)))
            newest = entry.path();
    return newest;
}

}  // namespace zan::test

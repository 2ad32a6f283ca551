// What the tables of the service don't know: what the numbers of a command or setting mean. The handbook's lists say it
// beside them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

#include "zan_call/config_ids.h"

namespace zan {

// One row of either table below. It is an aggregate that is filled in order, number first, and
// `text` points at a string literal, so nothing is owned or freed and the pointer stays good for
// the whole run of the program.
struct Remark {
    // The two kinds of number are kept apart only by the table a row stands in. Nothing in the row
    // itself says which kind it is.
    uint32_t about;  // a command's number, or a setting's id
    const char* text;
};

// Texts that several commands share stand here once, ahead of the tables that name them. The link
// is relative, so it needs a page that lies beside `telephone_services.md`. The rows of 151 and
// 158 and one setting write this link out themselves: renaming the page means changing those, too.
constexpr const char* services = "[Telephone services](telephone_services.md) shows its use.";
constexpr const char* tones = "[Sound](sound.md) has the numbers of the tones, and their files.";
// The part after `#` has to match a heading in `sound.md`; if that heading is reworded, the link
// still opens the page but misses the place.
constexpr const char* played_files = "[Sound](sound.md#tones) shows how any file is played.";
// Serves commands that take both a device and a volume, which is why the range of `volume` stands
// here and not in `tones`.
constexpr const char* devices = "[Sound](sound.md) has the numbers of the devices; `volume` is 0 to 100.";

// The numbers have a gap: 5 isn't named, so they can't be counted off from the order of the words.
constexpr const char* routes =
    "Where a telephone's sound comes out or goes in: 1 loudspeaker, 2 Bluetooth, 3 handset, 4 headset, 6 HDMI, 7 USB.";

// The values of `module` are single bits, so a sum can be taken apart in one way only: 3 is 1 + 2,
// both pictures, and 12 is 4 + 8, the camera and what is sent. The text allows sums for `module`
// alone, not for `operation`.
constexpr const char* video_control =
    "`operation` is 1 to open, 2 to close, 4 to go on, 8 to stop; `module` is 1 the other side's picture, 2 the own "
    "one, 4 the camera, 8 what is sent, 16 what is received, or the sum of several.";

// The row of command 253 repeats these four window numbers in its own words, because it has no
// `render` or `displaytype` to explain. A change to the numbers belongs in both places.
constexpr const char* windows =
    "The windows are 0 the other side's picture, 1 the own one, 2 the mirror, 3 a presentation; `render` is the X11 "
    "id. With `displaytype` 1 the picture fills its window, and its edges are cut off; with 0 all of it is seen.";

// The number times 90 gives the degrees: 3 is 270 to the right, which looks the same as 90 to the
// left. Command 88 counts its turns the same way, but says so in its own row.
constexpr const char* quarter_turns = "The picture is turned to the right: 0 not, 1 by 90 degrees, 2 by 180, 3 by 270.";

constexpr const char* chosen_device =
    "[Sound](sound.md#microphones-loudspeakers-and-cameras) says which device has which `index`.";

// For commands that are answered with success but have no effect. Rows that can also give a
// reason, such as 135, 203 and 204, have their own text instead.
constexpr const char* nothing = "Answers 0 and changes nothing.";

// Keyed by command number. The rows are in rising order for the reader's sake; the search doesn't
// rely on it. A second row with the same number would never be found, so more to say goes into the
// existing text. Neighbouring literals are joined without a gap, so a piece that goes on in the
// next line has to end with its own space. Similar commands can differ in their units: 16000 for
// 276 is 16 for 278. In 179 `onoff` runs against habit: 0 switches on, 1 off.
constexpr Remark command_remarks[] = {
    {2,
     "`name` is whose password it is, mostly the number again; the name that others see is the setting "
     "`account_label_name`. `drav_text` is the password enciphered, for a client that has no plain one: "
     "[the handbook](handbook.md#passwords-that-nobody-reads) says how. Then `pwd` is empty."},
    {4,
     "`call_type` is 0 for sound, 1 with pictures. An emergency number is called for help; command 123 does so "
     "with any number."},
    {7, "`dtmf_tone` is 0 to 9 for the digits, 10 for `*`, 11 for `#`, 12 to 15 for A to D, 16 for a flash."},
    {8, "A missing `is_on` is `false`, and opens the microphone."},
    {9, routes},
    {11, devices},
    {13, devices},
    {31, routes},
    {32, routes},
    {37, played_files},
    {39, played_files},
    {40, chosen_device},
    {41, chosen_device},
    {42, chosen_device},
    {51, services},
    {53, "Tells the product type, whatever `cfgid` names."},
    {76, "`log_level` counts 0 errors, 1 warnings, 2 what happens, 3 all; the setting of that name counts otherwise."},
    {83, video_control},
    {84, video_control},
    {85, routes},
    {88,
     "`choice` says how the user holds the device: 1 upright, 2 sideways, 3 sideways the other way round. `portrait`, "
     "`landscape` and `seascape` say by how many quarter turns to the right the picture is turned then."},
    {89,
     "`render_type` is 0 the other side's picture, 1 the own one, 3 a presentation. With `display_type` 1 it fills its "
     "window, with `mirror_type` 1 left and right change places."},
    {90, quarter_turns},
    {91, quarter_turns},
    {93, nothing},
    {104, "The same as 51 with `type` 1, for one account: its calls don't disturb any more."},
    {105, "The same as 51 with `type` 2, for one account: its calls ring again."},
    {116,
     "Asks the registrar, 0, or a backup, 1 to 3, whether it is there. `CALL_E_EVT_SERVER_LINK_OK` comes when it "
     "answers."},
    {117, "Tells the first account alone."},
    {119, "Here `account_id` is the id of a call that has been made but not started."},
    {123,
     "Calls for help, whatever else is talked: that is put on hold. `callid` is a call that command 312 has made, "
     "`callee_number` the emergency number."},
    {135, "The far end may take its picture away without being answered: changes nothing."},
    {137, tones},
    {145, services},
    {150,
     "`contactstatus` is 0 offline, 1 online, 2 busy, 3 away, 4 do not disturb. Whoever isn't watched makes the answer "
     "an error, and keeps the status given."},
    {151, "`contact_type` isn't read. [Telephone services](telephone_services.md) shows its use."},
    {156, nothing},
    {158,
     "`type` names the right. Without `call_s_serviceright_cfg` the numbers stay as they are. "
     "[Telephone services](telephone_services.md) lists the rights."},
    {161, "Logs in at a portal: [the handbook](handbook.md#login-at-a-portal) says how."},
    {171, "Fetches them for all accounts. No event follows: that of command 172 names these files, too."},
    {172, "`confsubject` is how many conferences stand in a file, 1 to 10; `curpage` the first one wanted, from 1."},
    {178, services},
    {179,
     "`fwdtype` is 0 always, 1 when busy, 2 without an answer, 3 when offline; `onoff` is 0 to switch it on, 1 off; "
     "`dsttype` is 0 for the number, 1 for the mailbox. `configcount` is 1."},
    {180, services},
    {181, "Calls the mailbox, with a call that command 312 has made."},
    {182, services},
    {203, "Servers do it by themselves, and tell of it: changes nothing."},
    {204, "Servers do it by themselves, and tell of it: changes nothing."},
    {205, windows},
    {206, windows},
    {207, windows},
    {208, "`ctrl_type` is 0 to move the window, 1 to close it, 3 to change its `displaytype`."},
    {217, "`status_type` is 0 offline, 1 online, 2 busy, 3 away, 4 do not disturb."},
    {219, services},
    {220, services},
    {221, services},
    {224, services},
    {231, services},
    {232, services},
    {233, services},
    {234, services},
    {238, tones},
    {239, nothing},
    {240, nothing},
    {243, devices},
    {251,
     "How the camera shows the user to himself, to the others and in recordings: `bright` and `contrast` from 0 to "
     "100, 50 at the start; `digitalzoom` from 100, the whole picture, to 400 percent. All three are needed."},
    {252, "As command 251 has set them; what the command brings along isn't read."},
    {253,
     "Moves a window of the client (0 the other side's picture, 1 the own one, 2 the mirror, 3 a presentation) and "
     "gives it this size; without one it keeps its own. Of several, the one with the higher `CALL_E_COORDINATE_Z` is "
     "in front."},
    {254, windows},
    {276, "`samplefreq` is in Hz, such as 16000."},
    {278, "`samplefreq` is in kHz, such as 16."},
    {283, "[Sound](sound.md#the-equalizer) says what the members mean."},
    {284, "[Sound](sound.md#the-equalizer) says what the members mean."},
    {285, "`preseteqtype` is 0 to 3."},
    {296, services},
    {297, services},
    {304, "`lost_per` counts tenths of a percent."},
    {306, nothing},
    {307, nothing},
    {312,
     "`protocol` is 0 SIP, 1 H.323, 2 either; `call_type` is 0 for sound, 1 with pictures. The call waits for the "
     "command that starts it: 313, or 123 for a call for help."},
    {317,
     "Only tells the other side whether the microphone is off; command 8 mutes it. Over SIP telephones with this "
     "service understand it: their clients get `CALL_E_EVT_MIC_MUTE_STATE_IND`."},
    {330, windows},
};

// Keyed by setting id, in a number space of its own. The texts are phrases without a full stop at
// the end, unlike those of the commands. An id that doesn't fit `uint32_t` wouldn't compile here,
// as braces forbid narrowing. Scales differ from the commands' where names are alike: warnings are
// 4 for this log level, but 1 for command 76. The two SIP times work together: with both at 0 the
// pauses are 500, 1000, 2000 and 4000 ms, and then stay at 4000, except for calls.
constexpr Remark setting_remarks[] = {
    {CALL_D_CFG_ENV_SOLUTION, "0 a plain SIP server, 1 and 6 with a portal"},
    {CALL_D_CFG_ENV_PRODUCT_TYPE, "0 a desk phone, 1 a PC"},
    {CALL_D_CFG_SIP_PORT, "in C set it before the address"},
    {CALL_D_CFG_SIP_LISTEN_PORT_ADAPTIVE, "with 1 the next free port where this one is taken"},
    {CALL_D_CFG_SIP_TRANS_MODE,
     "0 UDP, 1 TLS, 2 TCP; 4 always answers an error. A line for which none is set takes that of the first"},
    {CALL_D_CFG_SIP_SOCKET_USE_All_ZERO_IP, "1 listens at all addresses of the machine, for one with several networks"},
    {CALL_D_CFG_SIP_T1,
     "ms until an unanswered request is sent again by UDP; the pause doubles each time. 100 to 4000 count, 0 is 500"},
    {CALL_D_CFG_SIP_T2, "the longest such pause, except for calls; up to 16000, 0 is 4000"},
    {CALL_D_CFG_MEDIA_SRTP_MODE, "0 never encrypted, 1 where the other side can, 2 always"},
    {CALL_D_CFG_MEDIA_LOOSE_PORT_NEGO, "with 1 sound may come from another port than the far end has said"},
    {CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, "with 1 sound may come from another address than the far end has said"},
    {CALL_D_CFG_AUDIO_CODEC, "payload types, the best first: 112 Opus, 9 G.722, 8 and 0 G.711"},
    {CALL_D_CFG_AUDIO_CLOCKRATE,
     "samples a second of all sound, 16000, 24000 or 48000: [how wide](sound.md#how-wide) it is. With others "
     "`audio_opus_sample` says it"},
    {CALL_D_CFG_AUDIO_OPUS_SAMPLE, "[how wide](sound.md#how-wide) sound is, in kHz: 16, 24 or 48; others count as 16"},
    {CALL_D_CFG_AUDIO_DTMF_MODE, "0 tones in the sound, 1 events beside it"},
    {CALL_D_CFG_ACCOUNT_LABEL_NAME, "the user's name, as others see it"},
    {CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL,
     "in seconds; until it is set, far ends that ask for what they lack get no whole pictures by the clock"},
    {CALL_D_CFG_VIDEO_DATARATE, "in kbit/s; `max_bw` alone limits the picture"},
    {CALL_D_CFG_BFCP_PARAM,
     "`trans_type` 1 UDP, 2 TCP, 4 TLS; `floor_ctrl` 1 asks for the right to present, 2 gives it, 3 either; `setup` 1 "
     "connects, 2 is connected to, 3 either"},
    {CALL_D_CFG_SIP_TRUST_IP_LIST,
     "servers that may call beside the registrar, by their IP addresses: [the handbook](handbook.md#settings) says "
     "how"},
    {CALL_D_CFG_CALLCTRL_CIPHERLIST, "the cipher suites of TLS, for the portal's https and for SIP"},
    {CALL_D_CFG_LOG_LEVEL, "3 errors, 4 warnings, 6 what happens, 7 all"},
    {CALL_D_CFG_CALLOUT_NUMBER_PRINT_RULE, "0 shows whole numbers in the log, 1 only their ends"},
    {CALL_D_CFG_SERVER_REGING_SERVER, "always answers an error; `zan_call_get_registered_server` tells the server"},
    {CALL_D_CFG_AUDIO_NETLOSSRATE, "always answers an error"},
    {CALL_D_CFG_SERVRIGHT_FIRST, "[Telephone services](telephone_services.md) lists the types"},
};

// Null: there is nothing to say.
constexpr const char* remark_on(uint32_t about, std::span<const Remark> remarks) {
    // Goes through the rows from the front and compares `about` alone, so the first match wins. In
    // `command_remarks`, 8 passes 2, 4 and 7 and gives the microphone's text; 3 runs to the end
    // and gives null, as an empty span does at once. The caller has to pass the table that fits
    // its number, since a setting's id looked up among the commands may hit an unrelated row, and
    // has to check for null before printing. The span lets tables of different lengths share this
    // one function.
    const auto found = std::ranges::find(remarks, about, &Remark::about);
    return found == remarks.end() ? nullptr : found->text;
}

}  // namespace zan

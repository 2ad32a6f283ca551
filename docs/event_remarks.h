// What each event means to whoever writes a client: the handbook's list of events says it.
#pragma once

#include "remarks.h"
#include "zan_call/event_ids.h"

namespace zan {

// Pairs each event's id with the sentence or two that the handbook prints for it. The entries are
// grouped by subject, not ordered by id, so whoever looks for an event has to search the table.
// The texts are Markdown: field names and constants stand in backquotes, and some entries link to
// other pages. Many refer to commands by number or spell out the values of a field, and nothing
// here checks them, so they have to be changed together with the interface. Neighbouring string
// literals are joined without a space, which is why broken lines end with one.
constexpr Remark event_remarks[] = {
    // ---- Accounts

    {CALL_E_EVT_SIPACCOUNT_INFO,
     "An account registers, or isn't registered any more. `register_state` is 0 logged out, 1 logging in, 2 logging "
     "out, 3 registered; `reason_code` says why not, as SIP counts it. `server` is empty: command 302 tells it."},
    {CALL_E_EVT_H323ACCOUNT_INFO, "The same as `CALL_E_EVT_SIPACCOUNT_INFO`, at a gatekeeper."},
    {CALL_E_EVT_CALL_AUTHORIZE_SUCCESS, "The user is logged in, with a portal or without, and his line is registered."},
    {CALL_E_EVT_CALL_AUTHORIZE_FAILED,
     "The login has failed, with a portal or without: a wrong password, an unknown name, a server that doesn't answer. "
     "Command 79 explains `result`."},
    {CALL_E_EVT_COMPLETE_LOAD_SERVIE_RIGHT, "After a login at a portal: the user's rights and settings are here."},
    {CALL_E_EVT_MESSAGE_RELOGIN_REQUEST,
     "The server wants the user to log in anew, and no call goes on: the client repeats its login."},
    {CALL_E_EVT_CALL_LOGOUT_NOTIFY,
     "Somebody has logged in to the first account elsewhere: the client is to log out by itself."},
    {CALL_E_EVT_FORCEUNREG_INFO,
     "The server has logged the account out. `is_kick_off` is 1 when somebody logged in elsewhere; `ip_type` is 0 for "
     "IPv6."},
    {CALL_E_EVT_SIP_AUTH_TYPE, "How the server checks this account's user, as that server counts it."},
    {CALL_E_EVT_NEW_SERVICE_RIGHT,
     "The account's rights have changed. Each entry says whether there is the right, and which codes switch the "
     "service "
     "on and off, in the order of [the rights](telephone_services.md)."},
    {CALL_E_EVT_SERVER_LINK_OK, "A server answers again: 0 the first one, 1 to 3 its backups, 4 the local one."},
    {CALL_E_EVT_START_H323_STACK_RESULT, "How command 308 went: 0 when H.323 can be used."},
    {CALL_E_EVT_AUTO_GK_INFO, "A gatekeeper has been found in the network."},
    {CALL_E_EVT_ALT_GK_INFO, "How many gatekeepers stand in for the usual one, and the first of them."},
    {CALL_E_EVT_SIPPORT_CHANGE, "The service speaks SIP from this port now."},

    // ---- Calls

    {CALL_E_EVT_CALL_STARTCALL_RESULT, "Whether a call could be started: 0, or an error that command 79 explains."},
    {CALL_E_EVT_CALL_INCOMING,
     "Somebody calls: `tel_num`, `display_name`. `call_type` is 0 for sound, 1 with pictures. What the server wants "
     "answered at once has `is_auto_answer` 1. `is_fwdcall` 1: he called `fwd_from_num`, who sends his calls here. "
     "`is_replace` 1: the call takes the place of `replace_id`. The `send_mode` of sound, pictures and presentation is "
     "0 nothing, 1 sent, 2 received, 4 both."},
    {CALL_E_EVT_CALL_OUTGOING, "The user's call is on its way."},
    {CALL_E_EVT_CALL_RINGBACK, "It rings at the other side."},
    {CALL_E_EVT_CALL_183_BUSY, "The number is busy; the server plays that first, and refuses the call a moment later."},
    {CALL_E_EVT_CALL_CONNECTED, "The call is answered, and both talk."},
    {CALL_E_EVT_IMS_CONF_JOIN_IND, "It is a conference that has answered the user's call."},
    {CALL_E_EVT_CALL_ENDED,
     "The call is over. `reason_code` says why, as SIP counts it; `is_passive_end` is 1 when the other side hung up, "
     "`complete_else_where` when the call was answered at another telephone."},
    {CALL_E_EVT_CALL_DESTROY, "The last event of a call: its id is free."},
    {CALL_E_EVT_LOCAL_END_CALL_RESULT,
     "Somebody called, or asked for pictures, and was refused without a question to the user. For a call `ul_Cause` is "
     "4 when the user is busy or the call isn't allowed, else 0; for pictures it is an error that command 79 "
     "explains."},
    {CALL_E_EVT_CALL_ENDCALL_FAILED, "The call couldn't be hung up."},
    {CALL_E_EVT_CALL_DIVERT_FAILED, "The call couldn't be sent on, and goes on ringing."},
    {CALL_E_EVT_TEMINAL_CALL_STATE,
     "What goes on at this telephone as a whole, before and now: 0 no call, 1 one call, 2 a conference elsewhere, 3 "
     "two calls, or a conference here."},
    {CALL_E_EVT_CALL_UPATE_REMOTEINFO, "The other side has another number or name, as after a transfer."},
    {CALL_E_EVT_IMS_FORWARD_RESULT,
     "A call was forwarded, the user's or one that comes to him: the numbers that it has gone to so far, the newest "
     "first."},
    {CALL_E_EVT_SESSION_MODIFIED,
     "Sound or pictures of the call have changed, whoever wanted it. `hold_type` is 1 when the other side holds the "
     "user, 2 when it is back; 0 says nothing about that. A call with pictures loses them while it is held: "
     "`CALL_E_EVT_CALL_DEL_VIDEO` comes, too."},
    {CALL_E_EVT_CALL_CALL_REINVITED, "In place of `CALL_E_EVT_SESSION_MODIFIED`, for accounts with remote control."},
    {CALL_E_EVT_REFER_NOTIFY, "The other side sends the user on to somebody else, and this call ends."},
    {CALL_E_EVT_DIALOG_INFO,
     "The other side has sent a text within the call, as command 94 does. Only those of a kind come that "
     "`CALL_D_CFG_SIPGLOBAL_CONTENT_TYPE` names, which C alone can set."},

    {CALL_E_EVT_CALL_HOLD_SUCCESS, "The call is on hold."},
    {CALL_E_EVT_CALL_HOLD_FAILED, "The call couldn't be held, and goes on."},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, "The call goes on."},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, "The call couldn't be resumed, and stays on hold."},
    {CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP, "The other side is ready to call whom it was sent to."},
    {CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, "The other side has reached whom it was sent to; the call ends."},
    {CALL_E_EVT_CALL_BLD_TRANSFER_FAILED,
     "The transfer has failed: the call is on hold, and can be resumed. `reason_code` says why, where the other side "
     "does."},
    {CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, "The two others are connected; the user's calls with them end."},
    {CALL_E_EVT_CALL_ATD_TRANSFER_FAILED,
     "The two others couldn't be connected, and are still here. `reason_code` says why, where one of them does."},
    {CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, "The talk has gone on to the user's mobile telephone."},
    {CALL_E_EVT_CALL_MOBILE_EXTEND_FAILED, "The talk couldn't go on to the user's mobile telephone."},
    {CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_SUCCESS, "The caller is with the voice mailbox."},
    {CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_FAIL, "The caller couldn't be sent to the voice mailbox."},

    // ---- Sound and pictures

    {CALL_E_EVT_CALL_RTP_CREATED, "The streams of the call are being opened."},
    {CALL_E_EVT_CALL_ADD_VIDEO, "The other side wants pictures: command 26 answers."},
    {CALL_E_EVT_CALL_DEL_VIDEO, "The pictures have gone, or the other side doesn't ask for them any more."},
    {CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, "How commands 27 and 28 went: `result` is 0 when the other side agrees."},
    {CALL_E_EVT_DECODE_SUCCESS, "The first picture has come: `media_type` 2 of the camera, 3 of the presentation."},
    {CALL_E_EVT_VIDEO_FRAMESIZE_CHANGE, "The other side's picture has this size now."},
    {CALL_E_EVT_DATA_FRAMESIZE_CHANGE, "The other side's presentation has this size now."},
    {CALL_E_EVT_SESSION_CODEC,
     "A stream runs with this codec: `media_type` 0 sound, 1 pictures, 2 presentation; `codec_type` 0 sent, 1 "
     "received."},
    {CALL_E_EVT_CALL_SRTP_STATE, "Whether the sound of the call is encrypted."},
    {CALL_E_EVT_CHAN,
     "A stream has opened (`action` 0) or closed (1): `media_type` 0 sound, 1 pictures, 2 presentation, 4 presentation "
     "over the air; `coder_type` 0 sent, 1 received."},
    {CALL_E_EVT_MIC_MUTE_STATE_IND, "The other side says whether its microphone is off."},
    {CALL_E_EVT_NO_STREAM_DURATION,
     "For so many seconds nothing has come from the other side of a call with pictures."},
    {CALL_E_EVT_LOOPBACK_REQUEST,
     "The other side wants to have its own stream back, to test it: command 316 answers. `type` is 1 for sound, 3 for "
     "pictures."},
    {CALL_E_EVT_LOOPBACK_REJECT, "The other side refuses such a test."},
    {CALL_E_EVT_LOOPBACK_ON, "Such a test has begun."},
    {CALL_E_EVT_LOOPBACK_OFF, "Such a test is over."},

    // ---- Presentations

    {CALL_E_EVT_DATA_READY, "Whether command 86 can present in this call."},
    {CALL_E_EVT_DATA_SENDING, "The user presents."},
    {CALL_E_EVT_DATA_RECVING, "The other side presents."},
    {CALL_E_EVT_DATA_START_ERR,
     "The user can't present: the other side doesn't give him the right, or doesn't answer."},
    {CALL_E_EVT_DATA_STOPPED, "A presentation is over, whoever gave it."},
    {CALL_E_EVT_AUXVIDEO_TOKEN_RESULT, "Whether the user got the right to present: 0 when he has it."},
    {CALL_E_EVT_IDO_OVER_BFCP, "Whether the conference can be steered over the connection for presentations."},
    {CALL_E_EVT_BFCP_REINITED, "The connection for presentations has been made anew."},

    // ---- Quality

    {CALL_E_EVT_NET_QUALITY_CHANGE,
     "How well the sound comes through: `net_level` goes from 5, the best, to 1. `net_err` is 0."},
    {CALL_E_EVT_VIDEO_QUALITY,
     "How well the pictures come through: `net_level` goes from 5, the best, to 1. `net_err` is 0."},
    {CALL_E_EVT_STATISTIC_NETINFO, "What the line does to the sound: `lost` in percent, `delay` and `jitter` in ms."},
    {CALL_E_EVT_VIDEO_STATISTIC_NETINFO,
     "What the line does to the pictures: `lost` in percent, `delay` and `jitter` in ms."},
    {CALL_E_EVT_STATISTIC_MOS,
     "How good the sound is, from 1000 to 5000; where the account wants levels, from 1 to 5, the best."},
    {CALL_E_EVT_STATISTIC_QOS,
     "The quality so far, and once more at the end of the call: `mos_value` from 1 to 5, what was lost in percent, "
     "`jitter_value` and `delay_value` in ms."},
    {CALL_E_EVT_STATISTIC_LOCAL_QOS, "The same of the last seconds."},

    // ---- Devices

    {CALL_E_EVT_AUDIO_DEVICE_CHANGED, "A microphone or loudspeaker was plugged in or out; these are there now."},
    {CALL_E_EVT_AUDIO_INPUT_DEVICE_CHANGED, "Another microphone is in use."},
    {CALL_E_EVT_AUDIO_OUTPUT_DEVICE_CHANGED, "Another loudspeaker is in use."},
    {CALL_E_EVT_AUDIO_SET_INDEVICE_ERR, "The chosen microphone can't be used."},
    {CALL_E_EVT_AUDIO_SET_OUTDEVICE_ERR, "The chosen loudspeaker can't be used."},
    {CALL_E_EVT_VIDEO_DEVICE_CHANGED,
     "A camera was plugged in or out; these are there now. `is_device_lost` is 1 when the call has lost its own."},
    {CALL_E_EVT_MOBILE_ROUTE_CHANGE, "The sound has gone to another device, by its number in [Sound](sound.md)."},
    {CALL_E_EVT_SPKDEV_VOLUME_CHANGE, "The loudspeaker's volume has changed, from 0 to 100."},
    {CALL_E_EVT_MICDEV_VOLUME_CHANGE, "The microphone's volume has changed, from 0 to 100."},
    {CALL_E_EVT_SPKDEV_MUTE_CHANGE, "The loudspeaker was switched off or on."},
    {CALL_E_EVT_MICDEV_MUTE_CHANGE, "The microphone was switched off or on."},
    {CALL_E_EVT_AUDIO_END_FILE, "A file that was played has ended: `handle` is what command 37 answered."},

    // ---- The conference of three on this machine

    {CALL_E_EVT_LCONF_JOIN_SUCCESS, "The call is in the conference."},
    {CALL_E_EVT_LCONF_JOIN_FAILED, "The call couldn't join the conference."},
    {CALL_E_EVT_CALL_JOIN_CONF, "The call belongs to a conference now."},
    {CALL_E_EVT_LCONF_TALK_STATE_CHANGE, "A member begins to talk (`talk_state` 1), or is silent again (0)."},
    {CALL_E_EVT_LCONF_CONFEREE_DROPED, "A member has left."},
    {CALL_E_EVT_LCONF_CONFER_ENDED, "The conference is over."},
    {CALL_E_EVT_LCONF_HOLD_SUCESS, "The whole conference is on hold."},
    {CALL_E_EVT_LCONF_HOLD_FAILED, "The conference couldn't be held."},
    {CALL_E_EVT_LCONF_UNHOLD_SUCESS, "The conference goes on."},
    {CALL_E_EVT_LCONF_UNHOLD_FAILED, "The conference couldn't be resumed."},

    // ---- Conferences on a server

    {CALL_E_EVT_SERVERCONF_INCOMING, "A conference calls the user: command 68 answers, 66 declines."},
    {CALL_E_EVT_SERVERCONF_CREATE_RESULT, "Whether the server has created the conference; then it calls."},
    {CALL_E_EVT_SERVERCONF_CONNECT_RESULT, "The user is in the conference, or `result` says why not."},
    {CALL_E_EVT_SERVERCONF_REFRESHLIST,
     "Who belongs to the conference. `role` is 1 for the chairman; `state` is 0 invited, 1 not reached, 2 not joined, "
     "3 "
     "present, 4 gone; `right` 1 may speak."},
    {CALL_E_EVT_SERVERCONF_ADDATTENDEE_RESULT,
     "Whether the server invites those of command 61: `attendees` names the first of them."},
    {CALL_E_EVT_SERVERCONF_DROPATTENDEE_RESULT, "Whether a member was removed, as command 62 asks."},
    {CALL_E_EVT_SERVERCONF_MODIFYATTENDEE_RESULT, "A member may speak from now on, or not any more."},
    {CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS, "Somebody has come."},
    {CALL_E_EVT_SERVERCONF_ACCESSCODEJOINED_SUCCESS, "Somebody has come who wasn't invited, with the access code."},
    {CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_FAILED, "Somebody who was invited doesn't come."},
    {CALL_E_EVT_SERVERCONF_ATTENDEEQUIT, "Somebody has left."},
    {CALL_E_EVT_SERVERCONF_ATTENDEEKICKED, "Somebody was removed."},
    {CALL_E_EVT_SERVERCONF_ADDRESSOR, "Who speaks just now."},
    {CALL_E_EVT_SERVERCONF_SUBJECT, "What the conference is about, in Base64."},
    {CALL_E_EVT_SERVERCONF_CHAIRMAN_NUM, "Who leads the conference."},
    {CALL_E_EVT_SERVERCONF_DATACONF_PARAM, "Where the conference shares documents: for the program that shows them."},
    {CALL_E_EVT_SERVERCONF_END_RESULT,
     "The answer to command 67. When the server refuses, the user has left, but the others may go on."},
    {CALL_E_EVT_SERVERCONF_ENDED, "The conference is over."},
    {CALL_E_EVT_SERVERCONF_HOLD_SUCESS, "The conference is on hold."},
    {CALL_E_EVT_SERVERCONF_HOLD_FAILED, "The conference couldn't be held."},
    {CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS, "The conference goes on."},
    {CALL_E_EVT_SERVERCONF_UNHOLD_FAILED, "The conference couldn't be resumed."},
    {CALL_E_EVT_SERVERCONF_MUTE_STATUS_CHANGE, "All members but the chairman are silent, or may speak again."},
    {CALL_E_EVT_SERVERCONF_LOCK_STATUS_CHANGE, "Nobody else can come in, or everybody can again."},
    {CALL_E_EVT_SERVERCONF_BETRANSFERTOCONF, "A call of the user has become one with a conference."},
    {CALL_E_EVT_BETRANSFERTOPRERECECONF, "A call of the user has become one with a conference that was booked."},
    {CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS, "The other side of a call is in the conference."},
    {CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED, "The other side of a call couldn't be brought into the conference."},
    {CALL_E_EVT_SERVERCONF_CONNECT_ONEKEY_TO_CONF_RESULT, "Whether the call has reached the booked conference."},
    {CALL_E_EVT_SERVERCONF_VOICECONF_TO_VIDEOCONF_SUCCESS, "The conference has pictures from now on."},
    {CALL_E_EVT_SERVERCONF_VOICECONF_TO_VIDEOCONF_FAILED, "The conference stays without pictures."},
    {CALL_E_EVT_SERVERCONF_MERGER_RESULT, "Whether another conference was joined with this one."},
    {CALL_E_EVT_SERVERCONF_SPLIT_RESULT, "Whether a conference that was joined is on its own again."},
    {CALL_E_EVT_IMS_CONFINFO_NOITFY, "How to come into the conference that a call has created."},
    {CALL_E_EVT_GET_MEETING_CONF_XML_RESULT,
     "The answer to command 172: the files with the booked conferences, each name followed by a semicolon."},
    {CALL_E_EVT_MEETING_MSG_NOTIFY, "The system tells of a meeting: when, with whom, and how to come in."},

    // ---- Services of the telephone system

    {CALL_E_EVT_SET_IPT_SERVICE_SUCCESS,
     "A service was switched, by the number that [command 51](telephone_services.md) gives it."},
    {CALL_E_EVT_SET_IPT_SERVICE_FAILED, "A service couldn't be switched."},
    {CALL_E_EVT_SET_IPT_SERVICE_BATCH_SUCCESS,
     "A service was switched on at least one account: `result_list` by account."},
    {CALL_E_EVT_SET_IPT_SERVICE_BATCH_FAILED, "A service was switched on no account."},
    {CALL_E_EVT_SWITCH_DND_SUCCESS, "Do-not-disturb was switched on all accounts."},
    {CALL_E_EVT_SWITCH_DND_FAIL, "Do-not-disturb couldn't be switched on all accounts."},
    {CALL_E_EVT_FORWARD_RESULT, "How command 179 went; `fwd_result` is 0 where it worked."},
    {CALL_E_EVT_PICKUP_NOTIFY,
     "A colleague's telephone rings, and the call can be picked up: `callerno` calls `ringno`. With `indicate` 0 it "
     "doesn't ring any more."},
    {CALL_E_EVT_CALL_PICKUP_REMOTE_INFO, "Whose call was picked up."},
    {CALL_E_EVT_CALL_CALLPARK_SUCCESS, "The call is parked, and ends here."},
    {CALL_E_EVT_CALL_CALLPARK_FAILED, "The call couldn't be parked."},
    {CALL_E_EVT_CALL_ACBCALL_REQ, "Who was busy, or didn't answer, can be called back: command 143."},
    {CALL_E_EVT_CALL_ACBCALL_TIMEOUT, "A call-back has expired."},
    {CALL_E_EVT_CALL_ACB_LIST_NOTIFY, "Who is to be called back, as the server remembers it."},
    {CALL_E_EVT_CALL_PICKUP_INTERCOM_SUCCESS, "The user speaks in an intercom call that he only heard before."},
    {CALL_E_EVT_CALL_PICKUP_INTERCOM_FAILED, "The user is only heard in no intercom call: it stays as it was."},
    {CALL_E_EVT_CALL_INTERCOM_BEPICKUP, "The other side of an intercom call answers."},
    {CALL_E_EVT_PAGING_INCOMING, "An announcement to a group begins: command 296 plays it."},
    {CALL_E_EVT_PAGING_ENDED, "The announcement is over."},
    {CALL_E_EVT_CALL_RECORD_SUCCESS, "The server records the call (`id_type` 0) or conference (1)."},
    {CALL_E_EVT_CALL_RECORD_FAILED,
     "The server doesn't record; or a recording here lacks a part, for instance since the disk is full."},
    {CALL_E_EVT_CALL_UNRECORD_SUCCESS, "The server has stopped recording."},
    {CALL_E_EVT_CALL_UNRECORD_FAILED, "The server goes on recording."},
    {CALL_E_EVT_CALL_RECORDINFO_NOTIFY,
     "Somebody records the call, as its server says: `record_status` is 1 while he does, 2 while he pauses, 0 "
     "afterwards. `record_right` is 1 when the user may have it recorded, too."},

    // ---- Shared lines

    {CALL_E_EVT_CALL_CALLINFO_SUB_FAILED, "The server doesn't tell the states of the shared line."},
    {CALL_E_EVT_CALL_CALLINFO_UNSUB_FAILED, "The server goes on telling the states of the shared line."},
    {CALL_E_EVT_CALL_CALLINFO_NOTIFY, "What goes on at the places of a shared line, and with whom."},
    {CALL_E_EVT_CALL_LINESEIZE_SUCCESS, "The place of the shared line is the user's: he can dial."},
    {CALL_E_EVT_CALL_LINESEIZE_FAILED, "Somebody else has the place of the shared line."},
    {CALL_E_EVT_CALL_LINESEIZE_UNSUB_SUCCESS, "The place of the shared line is free again."},
    {CALL_E_EVT_CALL_LINESEIZE_UNSUB_FAILED, "The place of the shared line couldn't be given back."},

    // ---- Messages and other people

    {CALL_E_EVT_SIPACCOUNT_WMI, "How many messages wait in the mailbox, by their kind."},
    {CALL_E_EVT_CALL_VoiceMail_SUB_SUCCESS, "The server tells of waiting messages from now on."},
    {CALL_E_EVT_CALL_VoiceMail_SUB_FAILED, "The server doesn't tell of waiting messages."},
    {CALL_E_EVT_VVM_DOWNLOAD_SUCCESS_NOTIFY,
     "The answer to command 182: the list is in `/var/visualvoicemaillist.xml`. `data` is the message it was asked "
     "from."},
    {CALL_E_EVT_VVM_DOWNLOAD_FAIL_NOTIFY, "The list of voice messages didn't come, or couldn't be saved."},
    {CALL_E_EVT_VVM_FORWARD_SUCCESS_NOTIFY, "The voice message was sent on."},
    {CALL_E_EVT_VVM_FORWARD_FAIL_NOTIFY, "The voice message couldn't be sent on."},
    {CALL_E_EVT_VVM_DELETE_SUCCESS_NOTIFY, "The voice message is gone."},
    {CALL_E_EVT_VVM_DELETE_FAIL_NOTIFY, "The voice message couldn't be deleted."},
    {CALL_E_EVT_VVM_DELETEALL_SUCCESS_NOTIFY, "The mailbox is empty."},
    {CALL_E_EVT_VVM_DELETEALL_FAIL_NOTIFY, "The mailbox couldn't be emptied."},
    {CALL_E_EVT_UM_MSG_NOTIFY,
     "A text message has come. `msg_type` 0 is from somebody, 1 from the system. Who writes from another domain is "
     "named with it: 1002@example.org."},
    {CALL_E_EVT_ONLINESTATE_NOTIFY_INFO, "What other people do whose lamps are watched."},
    {CALL_E_EVT_SUB_ONLINESTATE_RESULT_INFO, "Whether the server tells what other people do."},
    {CALL_E_EVT_SUB_BLF_RESULT_NOTIFY, "Whether the lamp of command 151 is watched: 0 when it is."},
    {CALL_E_EVT_SUB_RLS_RESULT_NOTIFY, "Whether the list of command 153 is watched: 0 when it is."},
    {CALL_E_EVT_NETADDR_NOTIFY_INFO, "Where the company's address book is, and how to open it."},

    // ---- A PC and a desk phone. The handbook says how they play together.

    {CALL_E_EVT_TO_UI_JOINT_START, "The pairing works, or `result` says why not."},
    {CALL_E_EVT_TO_UI_JOINT_CLOSE, "The pairing has ended."},
    {CALL_E_EVT_TO_UI_JOINT_ONLINE, "The other of the two is there."},
    {CALL_E_EVT_TO_UI_JOINT_OFFLINE, "At the PC: the phone isn't paired any more."},
    {CALL_E_EVT_TO_UI_JOINT_STARTCALL, "At the phone: the user wants to call `call_num`."},
    {CALL_E_EVT_TO_UI_JOINT_STARTVIDEOCALL, "At the phone: the user wants to call `call_num`, with pictures."},
    {CALL_E_EVT_TO_UI_JOINT_ACCEPTCALL, "At the phone: the user answers the call."},
    {CALL_E_EVT_TO_UI_JOINT_HUNGUP, "At the phone: the user hangs up."},
    {CALL_E_EVT_TO_UI_JOINT_HOLD, "At the phone: the user wants to hold the call. At the PC: the phone holds it."},
    {CALL_E_EVT_TO_UI_JOINT_UNHOLD, "At the phone: the user wants to resume the call. At the PC: the phone has."},
    {CALL_E_EVT_TO_UI_JOINT_BEHOLD, "At the PC: the other side holds the phone's call."},
    {CALL_E_EVT_TO_UI_JOINT_CANCELBEHOLDED, "At the PC: the other side is back in the phone's call."},
    {CALL_E_EVT_TO_UI_JOINT_DIVERT, "At the phone: the ringing call is to go on to `call_num`."},
    {CALL_E_EVT_TO_UI_JOINT_BLDTRANSFER, "At the phone: the call is to be transferred to `call_num`."},
    {CALL_E_EVT_TO_UP_JOINT_TO_CONF, "At the phone: the call is to become a conference."},
    {CALL_E_EVT_TO_UI_JOINT_OFFHOOK, "At the PC: the phone's handset was lifted."},
    {CALL_E_EVT_TO_UI_JOINT_OUTGOING, "At the PC: the phone calls."},
    {CALL_E_EVT_TO_UI_JOINT_RINGING, "At the PC: the phone's call rings."},
    {CALL_E_EVT_TO_UI_JOINT_ESTABLISHED, "At the PC: the phone's call is answered."},
    {CALL_E_EVT_TO_UI_JOINT_ONHOOK, "At the PC: the phone's call is over."},
    {CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PHONE, "The voice of the call has gone to the phone."},
    {CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PC, "The voice of the call has gone to the PC."},
    {CALL_E_EVT_TO_UI_JOINT_REPLACECALL, "At the PC: another call has taken the place of the phone's."},
    {CALL_E_EVT_TO_UI_JOINT_PEER_CAPS_REPORT, "What the phone can do: `result` is 1 sound, 2 pictures, 3 both."},
    {CALL_E_EVT_TO_UI_JOINT_CREATE_CONFERENCE,
     "At the PC: the phone wants a conference with the numbers in `conf_text`, separated by `#`."},
    {CALL_E_EVT_TO_UI_JOINT_CONFCREATE, "At the PC: the phone is in a conference."},
    {CALL_E_EVT_TO_UI_JOINT_CONF_RESULT, "At the PC: how command 58 went."},
    {CALL_E_EVT_TO_UI_JOINT_REFER_RESULT, "The phone's call has become a conference."},
    {CALL_E_EVT_TO_UI_JOINT_JOINMSCONF, "At the PC: the phone has entered a conference."},
    {CALL_E_EVT_TO_UI_CTD_INFO, "The server calls for the user, or tells at which numbers it can reach him."},

    // ---- The service

    {CALL_E_EVT_EXIT_UI_MSGQUEUE, "The last event: the service stops."},
};

}  // namespace zan

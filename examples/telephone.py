#!/usr/bin/env python3
"""A telephone for the terminal, by JSON texts and with Python's standard library alone.

    examples/telephone.py 10.0.0.1 10.0.0.5 1001 secret

The arguments are the SIP server, this machine's address as the server reaches it, the number and its password. A fifth
one names the library where it isn't in ../build. Then:

    call 1002 | answer | hold | resume | transfer 1003 | end | quit
"""
import ctypes
import json
import pathlib
import select
import sys


class CallService:
    """The library's four functions: commands go in, answers and events come out."""

    def __init__(self, path):
        self.library = ctypes.CDLL(str(path))
        self.library.RecvMsgImport.argtypes = [ctypes.c_char_p, ctypes.c_uint32]
        self.library.RecvMsgImport.restype = ctypes.c_bool
        self.library.SendMsgExport.argtypes = [ctypes.POINTER(ctypes.c_void_p)]
        self.library.SendMsgExport.restype = ctypes.c_bool
        self.free = ctypes.CDLL(None).free
        self.free.argtypes = [ctypes.c_void_p]
        if self.library.ServiceStartup() != 0:
            sys.exit("The service can't start.")

    def send(self, command, /, **param):
        text = json.dumps({"cmd": command, "param": param}).encode()
        self.library.RecvMsgImport(text, len(text))

    def texts(self):
        """Whatever has come since the last time."""
        text = ctypes.c_void_p()
        while self.library.SendMsgExport(ctypes.byref(text)):
            yield json.loads(ctypes.string_at(text))
            self.free(text)


class Telephone:
    REGISTER, CALL, ANSWER, END, HOLD, RESUME, TRANSFER, STOP = 2, 4, 5, 6, 18, 19, 21, 329

    # What to say when something happens to the call.
    WORDS = {
        "CALL_E_EVT_CALL_INCOMMING": "{tel_num} calls.",
        "CALL_E_EVT_CALL_RINGBACK": "It rings.",
        "CALL_E_EVT_CALL_CONNECTED": "Connected with {tel_num}.",
        "CALL_E_EVT_CALL_HOLD_SUCCESS": "On hold.",
        "CALL_E_EVT_CALL_UNHOLD_SUCCESS": "Talking again.",
        "CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS": "Transferred.",
        "CALL_E_EVT_CALL_BLD_TRANSFER_FAILED": "The transfer failed.",
        "CALL_E_EVT_CALL_ENDED": "The call has ended.",
    }

    def __init__(self, service, server, own_address, number, password):
        self.service = service
        self.calls = []  # the last one is the current one
        self.ended = False
        service.send(1, network={"local_ipv4": own_address, "sip_svr_addr": server, "sip_svr_port": 5060},
                     audio={"audio_aec": 1, "audio_anr": 2, "audio_agc": 1, "dtmf_mode": 1})
        service.send(self.REGISTER, number=number, name=number, pwd=password)

    def obey(self, line):
        word, _, number = line.strip().partition(" ")
        if word == "call" and number:
            self.service.send(self.CALL, call_type=0, callee_num=number)
        elif word == "quit":
            self.service.send(self.STOP)
        elif not self.calls:
            print("There is no call.")
        elif word == "answer":
            self.service.send(self.ANSWER, call_id=self.calls[-1], is_video=False)
        elif word == "hold":
            self.service.send(self.HOLD, call_id=self.calls[-1])
        elif word == "resume":
            self.service.send(self.RESUME, call_id=self.calls[-1])
        elif word == "transfer" and number:
            self.service.send(self.TRANSFER, call_id=self.calls[-1], transto_number=number)
        elif word == "end":
            self.service.send(self.END, call_id=self.calls[-1])
        else:
            print("call NUMBER, answer, hold, resume, transfer NUMBER, end, quit")

    def hear(self, text):
        name, param = text["description"], text.get("param") or {}
        if text.get("result", 0) != 0:
            print(f"{name} failed: {text['result']}")
        elif "rsp" in text:
            self.ended = text["rsp"] == self.STOP
        elif name == "CALL_E_EVT_SIPACCOUNT_INFO":
            refusal = param["reason_code"]
            print({0: f"Not registered: {refusal}." if refusal else "Not registered.", 1: "Registering.",
                   3: "Registered."}.get(param["register_state"], ""))
        elif name in self.WORDS:
            self.remember(param["call_id"], name)
            print(self.WORDS[name].format(**param))

    def remember(self, call, event):
        others = [other for other in self.calls if other != call]
        if event == "CALL_E_EVT_CALL_ENDED":
            self.calls = others
        elif call not in self.calls or event in ("CALL_E_EVT_CALL_CONNECTED", "CALL_E_EVT_CALL_UNHOLD_SUCCESS"):
            self.calls = [*others, call]


def main():
    if len(sys.argv) not in (5, 6):
        sys.exit(__doc__)
    built = pathlib.Path(__file__).resolve().parent.parent / "build" / "libzan_call_service.so"
    telephone = Telephone(CallService(sys.argv[5] if len(sys.argv) == 6 else built), *sys.argv[1:5])
    sys.stdout.reconfigure(line_buffering=True)
    typed = open(0, "rb", buffering=0)
    while not telephone.ended:
        for text in telephone.service.texts():
            telephone.hear(text)
        if select.select([typed], [], [], 0.02)[0]:
            telephone.obey(typed.readline().decode() or "quit")


if __name__ == "__main__":
    main()

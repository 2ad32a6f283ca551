"""Writes a stand-in for every function that the headers declare: it notes what it is called with."""
import pathlib
import re
import sys

headers = sorted(pathlib.Path(sys.argv[1]).glob("*.h"))
declaration = re.compile(r"^ZAN_CALL_API(?:_REFUSED)? ([\w ]+?[ *]+)(zan_call_\w+)\(([^;]*)\);", re.M)

out = ['#include "json_commands/heard_calls.h"']
out += [f'#include "zan_call/{header.name}"' for header in headers]
out += ["using zan::test::hear;"]
for header in headers:
    for result, name, given in declaration.findall(header.read_text()):
        names = [] if given.strip() == "void" else [re.search(r"(\w+)$", one).group(1) for one in given.split(",")]
        call = ", ".join([f'"{name}"'] + names)
        signature = f"{result}{name}({' '.join(given.split())})"
        returns = {"void": f"hear({call});", "void*": f"hear({call}); return nullptr;"}
        returns["const char*"] = f'hear({call}); return "a text";'
        out.append(f"{signature} {{ {returns.get(result.replace(' *', '*').strip(), f'return hear({call});')} }}")
print("\n".join(out))

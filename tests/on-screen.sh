#!/usr/bin/env bash
# Runs a command with its own virtual screen and data folder, so that several can run at once, also beside the app. Xvfb
# itself finds a free display number.
set -euo pipefail
coproc SCREEN { exec Xvfb -displayfd 1 -screen 0 1280x800x24 2>/dev/null; }
data=$(mktemp -d)
trap 'kill $SCREEN_PID; rm -r "$data"' EXIT
read -r number <&"${SCREEN[0]}"
XDG_DATA_HOME=$data DISPLAY=":$number" "$@"

#!/usr/bin/env bash
# Runs a command on a screen and with a data folder of its own, so that several can start at once, also beside the app.
# The server itself finds a free number.
set -euo pipefail
coproc SCREEN { exec Xvfb -displayfd 1 -screen 0 1280x800x24 2>/dev/null; }
data=$(mktemp -d)
trap 'kill $SCREEN_PID; rm -r "$data"' EXIT
read -r number <&"${SCREEN[0]}"
XDG_DATA_HOME=$data DISPLAY=":$number" "$@"

#!/usr/bin/env bash
# Runs a command on a screen of its own. The server itself finds a free number, so that several can start at once.
set -euo pipefail
coproc SCREEN { exec Xvfb -displayfd 1 -screen 0 1280x800x24 2>/dev/null; }
trap 'kill $SCREEN_PID' EXIT
read -r number <&"${SCREEN[0]}"
DISPLAY=":$number" "$@"

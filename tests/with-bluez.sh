#!/usr/bin/env bash
# Runs a command, for example the app, with simulated hubs. A stand-in replaces BlueZ, Linux's Bluetooth service:
#     tests/with-bluez.sh build/test/tests/bluez_stand_in build/run/kinetra --hubs real
set -euo pipefail
if [ -z "${BLUETOOTH_FORCE_DBUS_LE_VERSION:-}" ]; then
    export BLUETOOTH_FORCE_DBUS_LE_VERSION=5.66 # otherwise Qt starts BlueZ's program to ask for its version
    exec dbus-run-session -- "$0" "$@"
fi
export DBUS_SYSTEM_BUS_ADDRESS=$DBUS_SESSION_BUS_ADDRESS
coproc BLUEZ { exec "$1"; }
trap 'kill $BLUEZ_PID' EXIT
read -r <&"${BLUEZ[0]}"
"${@:2}"

# Shared by ./run and ./test: installs what is missing, then configures and builds one preset.

# Says what it does in one line; shows the command's output only when it fails.
quietly() {
    echo "$1"
    shift
    local output
    if ! output=$("$@" 2>&1); then
        printf '%s\n' "$output" >&2
        exit 1
    fi
}

as_root() {
    if [ "$(id -u)" = 0 ]; then env DEBIAN_FRONTEND=noninteractive "$@"; else sudo DEBIAN_FRONTEND=noninteractive "$@"; fi
}

install_packages() {
    as_root apt-get update && as_root apt-get install -y --no-install-recommends $missing
}

build() {
    local preset=$1
    local installed
    installed=$(dpkg-query -W -f '${db:Status-Abbrev} ${Package}\n' 2>/dev/null | sed -n 's/^ii  *//p' | sort -u)
    missing=$(comm -23 <(sort -u tools/packages.txt) <(printf '%s\n' "$installed"))
    [ -z "$missing" ] || quietly "Installing $(echo $missing)" install_packages

    [ -f "build/$preset/build.ninja" ] || quietly "Configuring" cmake --preset "$preset"
    quietly "Building" ninja -C "build/$preset"
}

# Shared by ./run and ./test: installs missing packages, then configures and builds a CMake preset.

# --help prints the comment at the top of the calling script, without building anything.
case " $* " in *" --help "* | *" -h "*)
    sed -n '2,/^[^#]/s/^# \{0,1\}//p' "$0"
    exit
    ;;
esac

# quietly MESSAGE COMMAND...: prints the message and runs the command. Shows the command's output only if it fails.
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

# Builds the folder and shows the progress: continuously in a terminal, twice a minute in a log.
compile() {
    local line output='' last=$SECONDS
    printf 'Building'
    while IFS= read -r line; do
        if [[ $line != \[+([0-9])/+([0-9])\]* ]]; then
            output+=$line$'\n'
        elif [ -t 1 ]; then
            printf '\rBuilding %s\e[K' "${line%%]*}]"
        elif ((SECONDS >= last + 30)); then
            last=$SECONDS
            printf '\nBuilding %s' "${line%%]*}]"
        fi
    done < <(NINJA_STATUS='[%f/%t] ' ninja -C "$1" 2>&1)
    echo
    if ! wait $!; then
        printf '%s' "$output" >&2
        exit 1
    fi
}

# When a clone was copied or renamed, its build folder still refers to the old path and has to be configured again.
is_configured() {
    [ -f "$1/build.ninja" ] && [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1/CMakeCache.txt")" -ef . ]
}

build() {
    local preset=$1
    local installed
    # Includes virtual packages: some names in packages.txt are only provided by packages with other names.
    installed=$(dpkg-query -W -f '${db:Status-Abbrev} ${Package} ${Provides}\n' 2>/dev/null | sed -n 's/^ii  *//p' |
        sed 's/([^)]*)//g' | tr -s ', ' '\n' | sort -u)
    missing=$(comm -23 <(sort -u tools/packages.txt) <(printf '%s\n' "$installed"))
    [ -z "$missing" ] || quietly "Installing packages: $(echo $missing)" install_packages

    is_configured "build/$preset" || quietly "Configuring the build" cmake --fresh --preset "$preset"
    compile "build/$preset"
}

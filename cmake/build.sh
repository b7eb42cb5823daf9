# What ./play and ./check share; both stand in the project's folder when they call it.

# missing_packages FILE...: names the Debian packages listed there that are not installed.
missing_packages() {
  dpkg-query -W -f='${db:Status-Status} ${Package}\n' $(cat "$@") 2>/dev/null | sed -n 's/^installed //p' | grep -hvxFf - "$@"
}

# install_packages FILE...: installs those that are missing.
install_packages() {
  local missing sudo=
  missing=$(missing_packages "$@") || return 0
  [ "$(id -u)" -eq 0 ] || sudo=sudo
  echo "Installing" $missing
  $sudo apt-get update -qq && DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends $missing > /dev/null || {
    echo "These packages could not be installed:" $missing; return 1; }
}

# is_configured FOLDER: whether it holds a build of this checkout, and not of a copy or from before the checkout was moved.
is_configured() {
  [ -e "$1/build.ninja" ] && [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1/CMakeCache.txt")" -ef . ]
}

# configure FOLDER [SETTING...]
configure() {
  if ! is_configured "$1"; then
    # What has been built names its old place throughout; the settings remain.
    rm -f "$1"/{build.ninja,.ninja_log,.ninja_deps}
    [ ! -e "$1/CMakeCache.txt" ] || sed -i -E '/^CMAKE_(HOME_DIRECTORY|CACHEFILE_DIR):/d' "$1/CMakeCache.txt"
  fi
  cmake -G Ninja -S . -B "$@"
}

# is_built FOLDER TARGET...: whether there is nothing to do. It writes nothing, so everybody who may read the build can ask.
is_built() {
  local folder=$1; shift
  # ninja itself writes down that it has looked for new sources, so this is done before and taken out of its list.
  is_configured "$folder" && [ -z "$(cmake -P "$folder/CMakeFiles/VerifyGlobs.cmake" 2>&1)" ] &&
    sed 's/^build build.ninja: RERUN_CMAKE [^|]*/build build.ninja: RERUN_CMAKE /' "$folder/build.ninja" |
    ninja -C "$folder" -f /dev/stdin -n build.ninja "$@" 2>&1 | grep -qx 'ninja: no work to do.'
}

# run_ninja FOLDER [TARGET...]: prints what the compiler and other tools have to say, without progress and commands.
run_ninja() (
  set -o pipefail
  ninja --quiet -C "$@" 2>&1 | sed '/^-- /d; /^FAILED: /{n;d}'
)

# What ./play and ./check share; both stand in the project's folder when they call it.

# The compiler's cache lies in the user's home, which a service account may not have.
[ -w "${HOME:-}" ] || export CCACHE_DISABLE=1

# missing_packages FILE...: names the Debian packages listed there that are not installed.
missing_packages() {
  local package packages installed
  packages=$(cat "$@")
  installed=$(dpkg-query -W -f=' ${Package}:${db:Status-Status} ' $packages 2> /dev/null)
  for package in $packages; do
    [[ $installed == *" $package:installed "* ]] || echo "$package"
  done
}

# install_packages FILE...: installs those that are missing.
install_packages() {
  local missing sudo=
  missing=$(missing_packages "$@")
  [ -n "$missing" ] || return 0
  [ "$(id -u)" -eq 0 ] || sudo=sudo
  echo "Installing" $missing
  $sudo apt-get update -qq && DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends $missing > /dev/null || {
    echo "These packages could not be installed:" $missing; return 1; }
}

# is_configured FOLDER: whether it holds a build of its own, and not one that was copied or moved there.
is_configured() {
  local place
  [ -e "$1/build.ninja" ] && { read -r; read -r place; } 2> /dev/null < "$1/CMakeCache.txt" && [ "${place#*: }" -ef "$1" ]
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

# work_left FOLDER TARGET...: tells what there is to do, if anything. It writes nothing, so whoever may read the build can ask.
work_left() {
  local folder=$1; shift
  is_configured "$folder" || { echo "everything"; return; }
  # ninja would write down that it has looked for new sources. So that is done beside it, and taken out of what it reads.
  {
    cmake -P "$folder/CMakeFiles/VerifyGlobs.cmake" &
    sed 's/^build build.ninja: RERUN_CMAKE [^|]*/build build.ninja: RERUN_CMAKE /' "$folder/build.ninja" |
      ninja -C "$folder" -f /dev/stdin -n -d explain build.ninja "$@"
    wait
  } 2>&1 > /dev/null
}

# run_ninja FOLDER [TARGET...]: prints what the compiler and other tools have to say, without progress and commands.
run_ninja() (
  set -o pipefail
  ninja --quiet -C "$@" 2>&1 | sed '/^-- /d; /^FAILED: /{n;d}'
)

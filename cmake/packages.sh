# install_packages FILE...: installs the Debian packages listed there that are missing.
install_packages() {
  local missing=() package sudo=
  while read -r package; do
    [ -z "$package" ] || dpkg-query -W -f='${db:Status-Status}\n' "$package" 2>/dev/null | grep -qx installed || missing+=("$package")
  done < <(cat "$@")
  [ ${#missing[@]} -gt 0 ] || return 0
  [ "$(id -u)" -eq 0 ] || sudo=sudo
  echo "Installing ${missing[*]}"
  $sudo apt-get update -qq && DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends "${missing[@]}" > /dev/null || {
    echo "These packages could not be installed: ${missing[*]}"; return 1; }
}

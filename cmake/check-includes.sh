#!/usr/bin/env bash
# Tells when a folder of src/ includes one that stands above it, or a platform layer anything of src/.
set -u
cd "$(dirname "$0")/.." || exit 1
order=(core math datamodel audio filters/dynamics SkinEngine/model plugin graphics gui SkinEngine script hosting editor rtas)
broken=0

report() { # folder, forbidden folders as a pattern
  local lines
  lines=$(grep -nE "^ *# *include +\"($2)/" "$1"/*.h "$1"/*.cpp "$1"/*/*.h "$1"/*/*.cpp 2>/dev/null)
  [ -z "$lines" ] || { echo "$lines"; broken=1; }
}

for i in "${!order[@]}"; do
  folder=${order[$i]} above=()
  for other in "${order[@]:i+1}"; do
    # SkinEngine stands above its own model folder, whose path begins the same.
    [ "$other" = SkinEngine ] && other='SkinEngine/[^/]*\.h"|SkinEngine/widgets'
    above+=("$other")
  done
  [ ! -d "src/$folder" ] || [ ${#above[@]} -eq 0 ] || report "src/$folder" "$(IFS='|'; echo "${above[*]}")"
done
for folder in platform/*/; do
  report "${folder%/}" "src|$(IFS='|'; echo "${order[*]}")"
done
for folder in host; do
  report "$folder" "src|$(IFS='|'; echo "${order[*]}")"
done
[ "$broken" -eq 0 ] || echo "These includes reach up; what a lower folder needs from a higher one is an interface beside its caller."
exit $broken

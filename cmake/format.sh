#!/usr/bin/env bash
# Brings every source into the form of .clang-format; with --check it only names those that depart from it.
set -u
cd "$(dirname "$0")/.." || exit 1

format() {
  find src platform host data tests bench -name '*.h' -print0 -o -name '*.cpp' -print0 | xargs -0 -n 40 -P "$(nproc)" clang-format-14 "$@"
}

if [ "${1:-}" != --check ]; then
  format -i
elif ! report=$(format --dry-run -Werror 2>&1); then
  sed -n 's/^\([^: ]*\):[0-9]*:[0-9]*: error: .*/\1/p' <<< "$report" | sort -u | grep . || echo "$report"
  echo "These files depart from .clang-format; cmake/format.sh mends them."
  exit 1
fi

#!/usr/bin/env bash
# Tells when a folder of src/ includes one that stands above it, or platform/ or host/ anything of src/.
set -u
cd "$(dirname "$0")/.." || exit 1

grep -rnE '^[[:blank:]]*#[[:blank:]]*include[[:blank:]]*["<]' src platform host | awk '
  BEGIN {
    # Lowest first. A folder belongs to the nearest one here: SkinEngine/model stands below the rest of SkinEngine.
    count = split("core math datamodel audio filters/dynamics SkinEngine/model plugin graphics gui SkinEngine script hosting editor rtas", order)
    for (i = 1; i <= count; ++i) rank[order[i]] = i
    # Nothing of src/ stands below these, nor above them.
    rank["platform"] = rank["host"] = rank["data"] = rank["tests"] = rank["bench"] = 0
  }
  function layer(path) {
    sub("^src/", "", path)
    while (sub("/[^/]*$", "", path)) if (path in rank) return path
    return ""
  }
  {
    file = $0; sub(":.*", "", file)
    path = $0; sub("^[^\"<]*[\"<]", "", path); sub("[\">].*", "", path)
    if (path ~ /^\.\.\//) {
      folder = file; sub("[^/]*$", "", folder)
      for (path = folder path; sub("[^/]+/\\.\\./", "", path);) continue
    }
    from = layer(file); to = layer(path)
    if (to != "" && to != from && to != "platform" && !(0 < rank[to] && rank[to] < rank[from])) { print; broken = 1 }
  }
  END {
    if (broken) print "These includes reach up; what a lower folder needs from a higher one is an interface beside its caller."
    exit broken
  }'

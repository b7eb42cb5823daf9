#!/usr/bin/env bash
# Tries ./play as people live with it, on a small project in the place of this one: its host writes the text of word.h.
set -u
cd "$(dirname "$0")/.." || exit 1
folder=$(mktemp -d) && trap 'chmod -R u+w "$folder"; rm -rf "$folder"' EXIT || exit 1
mkdir "$folder/first" && cp -r play cmake packages.txt "$folder/first" && cd "$folder/first" || exit 1

cat > CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.25)
project(Small LANGUAGES CXX)
set(SETTING plain CACHE STRING "")
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/*.cpp)
add_executable(pluginhost ${sources})
target_compile_definitions(pluginhost PRIVATE SETTING="${SETTING}")
foreach(bundle DynamicsStereo DynamicsMono)
  add_library(${bundle} MODULE bundle/bundle.cpp)
  set_target_properties(${bundle} PROPERTIES
    PREFIX "" SUFFIX "" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bundles/${bundle}.dpm/Contents/MacOS)
endforeach()
END
mkdir bundle && echo 'int bundle;' > bundle/bundle.cpp
echo '#define WORD "one"' > word.h
cat > host.cpp <<'END'
#include <fstream>
#include <iostream>
#include "word.h"
__attribute__((weak)) const char* more() { return ""; }
int main(int count, char** arguments) {
    if (count == 3)  // --info FILE
        std::cout << "2 channels\n";
    else
        std::ofstream(arguments[3]) << SETTING << ' ' << WORD << more();
}
END

failed=0
# try WHEN RESULT [COMMAND...]
try() {
  local when=$1 wanted=$2; shift 2
  [ $# -gt 0 ] || set -- ./play
  "$@" sound.wav out > said 2>&1
  [ "$(cat out 2>/dev/null)" = "$wanted" ] || { echo "./play $when gave '$(cat out 2>/dev/null)' instead of '$wanted':"; cat said; failed=1; }
  rm -f out
}

# The first of many calls is killed while it builds.
./play sound.wav killed > /dev/null 2>&1 & killed=$!
until [ -e build ]; do sleep 0.01; done
seq 6 | xargs -P 6 -I{} ./play sound.wav out{} > said 2>&1 &
{ sleep 0.1; kill -9 $killed; wait; } 2> /dev/null
[ "$(cat out?)" = "$(printf 'plain one%.0s' {1..6})" ] || { echo "./play, six times during the first build:"; cat said; failed=1; }

echo 'const char* more() { return " more"; }' > more.cpp
try "with a new source" "plain one more"
rm more.cpp
echo '#define WORD "two"' > word.h
try "with a source less and a changed one" "plain two"

cmake -DSETTING=own build > /dev/null
try "with a setting" "own two"

# A copy brings the build of the first place with it, and then moves itself.
cp -a . ../copy && cd ../copy || exit 1
echo '#define WORD "copy"' > word.h
try "in a copy" "own copy"
mv ../copy "../new place"
try "after a move" "own copy"

# Called through links by somebody who may only read.
cd .. && ln -s "new place/play" link && ln -s link louder && mkdir -m 777 elsewhere || exit 1
chmod a+rx . && chmod -R a+rX,a-w "new place"
reader=(); [ "$(id -u)" -ne 0 ] || reader=(setpriv --reuid 65534 --regid 65534 --clear-groups)
cd elsewhere; PATH=$folder:$PATH
try "through links, only reading" "own copy" "${reader[@]}" louder

exit $failed

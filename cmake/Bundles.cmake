# Plug-in bundles: NAME.dpm/Contents/MacOS/NAME is the module, Contents/Resources/NAME data holds its files.

# nexel_bundle(name LAYERS folders SOURCES files [DATA folders] [MADE_DATA folders] [OUTPUT folder])
# The module is linked from these layers, everything below them, and the sources that are the plug-in's own: they define
# Nexel::Audio::Plugin::CreateRTASProcessGroup. The contents of the data folders are laid over each other, in their order.
# Those of MADE_DATA come last; each is filled by the command that makes the file FOLDER.stamp.
function(nexel_bundle name)
  cmake_parse_arguments(BUNDLE "" "OUTPUT" "LAYERS;SOURCES;DATA;MADE_DATA" ${ARGN})
  if(NOT BUNDLE_OUTPUT)
    set(BUNDLE_OUTPUT ${CMAKE_BINARY_DIR}/bundles)
  endif()
  set(contents ${BUNDLE_OUTPUT}/${name}.dpm/Contents)
  set(layers "")
  foreach(folder ${BUNDLE_LAYERS})
    nexel_target_name(${folder} layer)
    list(APPEND layers ${layer})
  endforeach()

  add_library(${name} MODULE ${BUNDLE_SOURCES} ${CMAKE_SOURCE_DIR}/platform/rtas/entry/EntryPoints.cpp)
  nexel_link(${name} ${layers})
  set_target_properties(${name} PROPERTIES
    PREFIX "" SUFFIX "" OUTPUT_NAME ${name} LIBRARY_OUTPUT_DIRECTORY ${contents}/MacOS
    LINK_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/bundle.exports)
  # The list hides the standard library's templates too, which are visible whatever the compiler is told.
  target_link_options(${name} PRIVATE -Wl,--version-script=${CMAKE_SOURCE_DIR}/cmake/bundle.exports -Wl,-z,defs)

  if(BUNDLE_DATA)
    set(data "${contents}/Resources/${name} data")
    set(stamp ${CMAKE_BINARY_DIR}/CMakeFiles/${name}-data.stamp)
    list(TRANSFORM BUNDLE_MADE_DATA APPEND .stamp OUTPUT_VARIABLE files)
    foreach(folder ${BUNDLE_DATA})
      file(GLOB_RECURSE found CONFIGURE_DEPENDS ${folder}/*)
      list(APPEND files ${found})
    endforeach()
    # What changes is not only the files: one may go, or an old one come.
    file(CONFIGURE OUTPUT ${stamp}.files CONTENT "${files}" @ONLY)
    add_custom_command(OUTPUT ${stamp}
      COMMAND ${CMAKE_COMMAND} -E rm -rf ${data}
      COMMAND ${CMAKE_COMMAND} -E copy_directory ${BUNDLE_DATA} ${BUNDLE_MADE_DATA} ${data}
      COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
      DEPENDS ${files} ${stamp}.files VERBATIM)
    add_custom_target(${name}-data DEPENDS ${stamp})
    add_dependencies(${name} ${name}-data)
  endif()
endfunction()

include(${CMAKE_SOURCE_DIR}/data/Data.cmake)

foreach(product DynamicsStereo DynamicsMono)
  nexel_bundle(${product} LAYERS src/rtas src/editor
    SOURCES src/rtas/products/${product}.cpp src/rtas/products/Definition.cpp ${${product}_DATA})
endforeach()

# A small plug-in for the tests of the host and of the library.
nexel_bundle(TestGain LAYERS platform/rtas SOURCES tests/host/plugin/TestGain.cpp OUTPUT ${CMAKE_BINARY_DIR}/tests)

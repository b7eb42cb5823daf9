# What a bundle holds beside its module. data/files goes in as it is; the rest is made here, into folders below build/data that are
# laid over it.

set(data_source ${CMAKE_CURRENT_LIST_DIR})
set(data_made ${CMAKE_BINARY_DIR}/data)

# nexel_data(folder COMMAND ... DEPENDS ...): the commands fill build/data/FOLDER, which is empty before them.
function(nexel_data folder)
  add_custom_command(OUTPUT ${data_made}/${folder}.stamp
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${data_made}/${folder}
    COMMAND ${CMAKE_COMMAND} -E make_directory ${data_made}/${folder}
    ${ARGN}
    COMMAND ${CMAKE_COMMAND} -E touch ${data_made}/${folder}.stamp VERBATIM)
endfunction()

# A tool that only calls the drawing libraries, whose threads and caches the sanitizers would take for faults.
function(nexel_drawing_tool name source)
  add_executable(${name} ${data_source}/tools/${source})
  target_link_libraries(${name} PRIVATE PkgConfig::PANGOCAIRO)
  target_compile_options(${name} PRIVATE -fno-sanitize=all)
  target_link_options(${name} PRIVATE -fno-sanitize=all)
endfunction()

nexel_drawing_tool(drawimages DrawImages.cpp)
nexel_data(images COMMAND drawimages ${data_made}/images/Skins/images DEPENDS drawimages)

nexel_drawing_tool(writemanual WriteManual.cpp)
nexel_data(documents
  COMMAND writemanual ${data_source}/manual.md ${data_made}/documents/manual.pdf
  COMMAND ${CMAKE_COMMAND} -DFOLDER=${data_made}/documents/Legal -DVST3_SDK=${VST3_SDK} -P ${data_source}/tools/CollectNotices.cmake
  DEPENDS writemanual ${data_source}/manual.md ${CMAKE_SOURCE_DIR}/docs/editor.png ${data_source}/tools/CollectNotices.cmake)

add_executable(writepresets ${data_source}/tools/WritePresets.cpp)
nexel_link(writepresets filters_dynamics)
foreach(variant stereo mono)
  nexel_data(${variant} COMMAND writepresets ${data_source}/presets.txt ${variant} ${data_made}/${variant}/Presets
    DEPENDS writepresets ${data_source}/presets.txt)
endforeach()

# For nexel_bundle.
set(DynamicsStereo_DATA DATA ${data_source}/files MADE_DATA ${data_made}/images ${data_made}/documents ${data_made}/stereo)
set(DynamicsMono_DATA DATA ${data_source}/files MADE_DATA ${data_made}/images ${data_made}/documents ${data_made}/mono)

# tests/data tries the finished folders in the editor and with the processors.
nexel_layer(data USES src/editor LINKS PkgConfig::SNDFILE)
if(TARGET data_tests)
  add_dependencies(data_tests DynamicsStereo-data DynamicsMono-data)
  target_compile_definitions(data_tests PRIVATE BUNDLES_FOLDER="${CMAKE_BINARY_DIR}/bundles")
endif()

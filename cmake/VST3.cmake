# The VST3 SDK, compiled from where it is installed.

set(VST3_SDK /usr/share/juce/modules/juce_audio_processors/format_types/VST3_SDK CACHE PATH "The folder of the VST3 SDK")
if(NOT EXISTS ${VST3_SDK}/pluginterfaces/base/funknown.h)
  message(FATAL_ERROR "There is no VST3 SDK in ${VST3_SDK}. Install the packages of packages.txt, or set VST3_SDK.")
endif()

set(vst3_sources
  pluginterfaces/base/funknown.cpp pluginterfaces/base/coreiids.cpp
  base/source/baseiids.cpp base/source/fobject.cpp base/source/fstring.cpp base/thread/source/flock.cpp
  public.sdk/source/common/memorystream.cpp public.sdk/source/vst/vstinitiids.cpp
  public.sdk/source/vst/hosting/hostclasses.cpp public.sdk/source/vst/hosting/pluginterfacesupport.cpp)
list(TRANSFORM vst3_sources PREPEND ${VST3_SDK}/)
add_library(vst3sdk STATIC ${vst3_sources})
target_include_directories(vst3sdk SYSTEM PUBLIC ${VST3_SDK})
target_compile_definitions(vst3sdk PUBLIC RELEASE=1)
target_compile_options(vst3sdk PRIVATE -w)
target_link_libraries(vst3sdk PUBLIC Threads::Threads)

# A plug-in's objects need not be made in C++: then there is no type for the sanitizer to look up.
file(GLOB vst3_callers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/hosting/vst3/*.cpp)
set_source_files_properties(${vst3_callers} PROPERTIES COMPILE_OPTIONS -fno-sanitize=vptr)

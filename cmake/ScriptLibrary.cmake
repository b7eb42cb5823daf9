# The script library and its add-ons, as SCRIPT_LIBRARIES: archives, so that every bundle has a library of its own.
find_library(ANGELSCRIPT_ADDONS libangelscript-addon.a REQUIRED)
find_library(ANGELSCRIPT libangelscript.a REQUIRED)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${ANGELSCRIPT_ADDONS} ${ANGELSCRIPT})

# They are copies in which a few calls to the system are led to functions of ours. src/script/ScriptAssertions.h and
# ScriptAddOnCalls.cpp tell why. Another version may call others, and would be left as it is without a word. AngelScript.h
# looks at the headers.
block(PROPAGATE SCRIPT_LIBRARIES)
  set(version 2.35.1)
  set(folder ${CMAKE_BINARY_DIR}/script)
  file(MAKE_DIRECTORY ${folder})
  set(here WORKING_DIRECTORY ${folder} COMMAND_ERROR_IS_FATAL ANY)

  function(refuse archive reason)
    message(FATAL_ERROR "${archive} ${reason}. The scripts need AngelScript ${version} as Debian 12 has it (angelscript-dev): "
                        "cmake/ScriptLibrary.cmake changes what exactly that version calls.")
  endfunction()
  file(STRINGS ${ANGELSCRIPT} found REGEX "^[0-9]+\\.[0-9]+\\.[0-9]+( |$)" LIMIT_COUNT 1)
  if(NOT found STREQUAL version)
    refuse(${ANGELSCRIPT} "is version ${found}")
  endif()

  # redirect(archive file call=function...)
  function(redirect archive file)
    execute_process(COMMAND ${CMAKE_NM} -u ${file} OUTPUT_VARIABLE calls ERROR_QUIET ${here})
    foreach(pair ${ARGN})
      string(REGEX REPLACE "=.*" "" call ${pair})
      if(NOT calls MATCHES " U ${call}\n")
        refuse(${archive} "doesn't call ${call}")
      endif()
      list(APPEND options --redefine-sym ${pair})
    endforeach()
    execute_process(COMMAND ${CMAKE_OBJCOPY} -D ${file} ${options} ${here})
  endfunction()

  file(COPY_FILE ${ANGELSCRIPT} ${folder}/library.new)
  redirect(${ANGELSCRIPT} library.new __assert_fail=NexelScriptAssertionFailed)

  set(objects scriptstdstring.o scriptstdstring_utils.o scriptany.o scripthandle.o)
  execute_process(COMMAND ${CMAKE_AR} x ${ANGELSCRIPT_ADDONS} ${objects} ${here})
  redirect(${ANGELSCRIPT_ADDONS} scriptstdstring.o
    setlocale=NexelScriptSetLocale
    strtod=NexelScriptReadDouble
    __sprintf_chk=NexelScriptFormatNumber
    _ZNSo9_M_insertIdEERSoT_=NexelScriptWriteDouble
    _ZNSo9_M_insertIlEERSoT_=NexelScriptWriteSigned
    _ZNSo9_M_insertImEERSoT_=NexelScriptWriteUnsigned)
  redirect(${ANGELSCRIPT_ADDONS} scriptstdstring_utils.o
    _ZNKSt7__cxx1112basic_stringIcSt11char_traitsIcESaIcEE4findEPKcmm=NexelScriptFindSeparator)
  redirect(${ANGELSCRIPT_ADDONS} scriptany.o __assert_fail=NexelScriptRefuseArgument)
  redirect(${ANGELSCRIPT_ADDONS} scripthandle.o __assert_fail=NexelScriptRefuseArgument)
  file(COPY_FILE ${ANGELSCRIPT_ADDONS} ${folder}/addons.new)
  execute_process(COMMAND ${CMAKE_AR} rsD addons.new ${objects} ${here})

  foreach(archive addons library)
    file(COPY_FILE ${folder}/${archive}.new ${folder}/${archive}.a ONLY_IF_DIFFERENT)
    list(APPEND SCRIPT_LIBRARIES ${folder}/${archive}.a)
  endforeach()
endblock()

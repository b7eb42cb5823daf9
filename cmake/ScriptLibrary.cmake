# The script library and its add-ons, as SCRIPT_LIBRARIES: archives, so that every bundle has a library of its own.
find_library(ANGELSCRIPT_ADDONS libangelscript-addon.a REQUIRED)
find_library(ANGELSCRIPT libangelscript.a REQUIRED)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${ANGELSCRIPT_ADDONS} ${ANGELSCRIPT})

# They are copies in which a few calls to the system are led to functions of ours. src/script/ScriptAssertions.h and
# ScriptAddOnCalls.cpp tell why.
block(PROPAGATE SCRIPT_LIBRARIES)
  set(folder ${CMAKE_BINARY_DIR}/script)
  file(MAKE_DIRECTORY ${folder})
  set(here WORKING_DIRECTORY ${folder} COMMAND_ERROR_IS_FATAL ANY)

  execute_process(COMMAND ${CMAKE_OBJCOPY} -D ${ANGELSCRIPT} library.new --redefine-sym __assert_fail=NexelScriptAssertionFailed ${here})

  set(objects scriptstdstring.o scriptstdstring_utils.o scriptany.o scripthandle.o)
  execute_process(COMMAND ${CMAKE_AR} x ${ANGELSCRIPT_ADDONS} ${objects} ${here})
  execute_process(COMMAND ${CMAKE_OBJCOPY} scriptstdstring.o
    --redefine-sym setlocale=NexelScriptSetLocale
    --redefine-sym strtod=NexelScriptReadDouble
    --redefine-sym __sprintf_chk=NexelScriptFormatNumber
    --redefine-sym _ZNSo9_M_insertIdEERSoT_=NexelScriptWriteDouble
    --redefine-sym _ZNSo9_M_insertIlEERSoT_=NexelScriptWriteSigned
    --redefine-sym _ZNSo9_M_insertImEERSoT_=NexelScriptWriteUnsigned ${here})
  execute_process(COMMAND ${CMAKE_OBJCOPY} scriptstdstring_utils.o
    --redefine-sym _ZNKSt7__cxx1112basic_stringIcSt11char_traitsIcESaIcEE4findEPKcmm=NexelScriptFindSeparator ${here})
  foreach(object scriptany.o scripthandle.o)
    execute_process(COMMAND ${CMAKE_OBJCOPY} ${object} --redefine-sym __assert_fail=NexelScriptRefuseArgument ${here})
  endforeach()
  file(COPY_FILE ${ANGELSCRIPT_ADDONS} ${folder}/addons.new)
  execute_process(COMMAND ${CMAKE_AR} rsD addons.new ${objects} ${here})

  foreach(archive addons library)
    file(COPY_FILE ${folder}/${archive}.new ${folder}/${archive}.a ONLY_IF_DIFFERENT)
    list(APPEND SCRIPT_LIBRARIES ${folder}/${archive}.a)
  endforeach()
endblock()

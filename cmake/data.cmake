# Packaged data: build/<preset>/data, beside the programs that read it. Four ways to fill it:
#   copied(TO FROM)               every file of the project's folder FROM, as it stands
#   licence(FILE)                 of data that is built in, for the screen that shows them
#   library_licences(PACKAGE…)    the copyright files of the Debian packages that the program is linked with
#   made(NAME [FROM files…] [BY code…])   what `datamake NAME` writes: a row of the table in apps/datamake/main.cpp.
#                                 Made again when a file of FROM changes, or the program; with BY, not the whole
#                                 program counts but only that code
set(DATA ${CMAKE_BINARY_DIR}/data)
add_custom_target(data ALL)

function(copied to from)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/${from} ${from}/*)
  set(list ${CMAKE_BINARY_DIR}/made/${to}.list)
  if(EXISTS ${list})
    file(STRINGS ${list} before)
    list(REMOVE_ITEM before ${files})
    foreach(file ${before})  # what was renamed or removed must not linger
      file(REMOVE ${DATA}/${to}/${file})
    endforeach()
  endif()
  string(REPLACE ";" "\n" lines "${files}")
  file(WRITE ${list} "${lines}")
  set(copies)
  foreach(file ${files})
    add_custom_command(OUTPUT ${DATA}/${to}/${file} DEPENDS ${PROJECT_SOURCE_DIR}/${from}/${file}
      COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/${from}/${file} ${DATA}/${to}/${file})
    list(APPEND copies ${DATA}/${to}/${file})
  endforeach()
  add_custom_target(data.${to} DEPENDS ${copies})
  add_dependencies(data data.${to})
endfunction()

function(licence file)
  get_filename_component(name ${file} NAME)
  set(copy ${DATA}/licences/${name})
  add_custom_command(OUTPUT ${copy} DEPENDS ${PROJECT_SOURCE_DIR}/${file}
    COMMAND ${CMAKE_COMMAND} -E make_directory ${DATA}/licences
    COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/${file} ${copy})
  add_custom_target(data.${name} DEPENDS ${copy})
  add_dependencies(data data.${name})
endfunction()

function(library_licences)
  foreach(package ${ARGN})
    set(text /usr/share/doc/${package}/copyright)
    if(EXISTS ${text})  # elsewhere the libraries come with their own
      configure_file(${text} ${DATA}/licences/${package}.txt COPYONLY)
    endif()
  endforeach()
endfunction()

function(made name)
  cmake_parse_arguments(M "" "" "FROM;BY" ${ARGN})
  list(TRANSFORM M_FROM PREPEND ${PROJECT_SOURCE_DIR}/)
  if(NOT M_BY)
    set(M_BY datamake)
  endif()
  set(stamp ${CMAKE_BINARY_DIR}/made/${name})
  add_custom_command(OUTPUT ${stamp} DEPENDS ${M_BY} ${M_FROM}
    COMMAND datamake ${name} ${PROJECT_SOURCE_DIR} ${DATA}
    COMMAND ${CMAKE_COMMAND} -E make_directory ${CMAKE_BINARY_DIR}/made
    COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
    COMMENT "Making data: ${name}")
  add_custom_target(data.${name} DEPENDS ${stamp})
  add_dependencies(data data.${name})
endfunction()

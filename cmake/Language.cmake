# language/ is compiled by build/langc into the language file and into a header for each register and block.
add_executable(langc tools/langc.cpp)
link_rooms(langc definitions)

file(GLOB_RECURSE LANGUAGE_SOURCES CONFIGURE_DEPENDS language/*.txt)
set(LANGUAGE_HEADERS ${CMAKE_BINARY_DIR}/generated/registers/layoutmark.h)
foreach(folder registers blocks classes)
  list(APPEND LANGUAGE_HEADERS ${CMAKE_BINARY_DIR}/generated/${folder}/traits.h)
endforeach()
foreach(source ${LANGUAGE_SOURCES})
  if(source MATCHES "/(registers|blocks|texts|values|messages)/([A-Za-z0-9]+)\\.txt$")
    list(APPEND LANGUAGE_HEADERS ${CMAKE_BINARY_DIR}/generated/${CMAKE_MATCH_1}/${CMAKE_MATCH_2}.h)
  elseif(source MATCHES "/lists/(documents|form-fields|backup)\\.txt$")
    list(APPEND LANGUAGE_HEADERS ${CMAKE_BINARY_DIR}/generated/lists/${CMAKE_MATCH_1}.h)
  elseif(source MATCHES "/windows/([a-z]+)\\.txt$" AND NOT CMAKE_MATCH_1 STREQUAL "common")
    list(APPEND LANGUAGE_HEADERS ${CMAKE_BINARY_DIR}/generated/classes/${CMAKE_MATCH_1}.h)
  endif()
endforeach()

# langc leaves alone what did not change, so that only what uses a changed register is compiled again.
# It reports mistakes in a file that the second command shows: the first one would show them under a list of all
# that it makes.
set(MISTAKES ${CMAKE_BINARY_DIR}/language.mistakes)
add_custom_command(
  OUTPUT ${MISTAKES}
  BYPRODUCTS ${CMAKE_BINARY_DIR}/LOENG.WIN ${CMAKE_BINARY_DIR}/small/LOENG.WIN ${LANGUAGE_HEADERS}
  COMMAND langc language ${CMAKE_BINARY_DIR} ${MISTAKES}
  DEPENDS langc ${LANGUAGE_SOURCES}
  WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
  COMMENT "Making the language file")
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/language.done
  COMMAND cat ${MISTAKES}
  COMMAND test ! -s ${MISTAKES}
  COMMAND ${CMAKE_COMMAND} -E touch language.done
  DEPENDS ${MISTAKES}
  COMMENT "Checking language/")
add_custom_target(language DEPENDS ${CMAKE_BINARY_DIR}/language.done)
include_directories(${CMAKE_BINARY_DIR}/generated)

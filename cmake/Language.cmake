# language/ is compiled by build/langc into the language file and into a header for each register and block.
add_executable(langc tools/langc.cpp)
link_rooms(langc definitions)

file(GLOB_RECURSE LANGUAGE_SOURCES CONFIGURE_DEPENDS language/*.txt)
set(LANGUAGE_HEADERS "")
foreach(source ${LANGUAGE_SOURCES})
  if(source MATCHES "/(registers|blocks)/([A-Za-z0-9]+)\\.txt$")
    list(APPEND LANGUAGE_HEADERS ${CMAKE_BINARY_DIR}/generated/${CMAKE_MATCH_1}/${CMAKE_MATCH_2}.h)
  endif()
endforeach()

# langc leaves alone what did not change, so that only what uses a changed register is compiled again.
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/language.done
  BYPRODUCTS ${LANGUAGE_HEADERS}
  COMMAND langc language ${CMAKE_BINARY_DIR}
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/language.done
  DEPENDS langc ${LANGUAGE_SOURCES}
  WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
  COMMENT "Making the language file"
  VERBATIM)
add_custom_target(language DEPENDS ${CMAKE_BINARY_DIR}/language.done)
include_directories(${CMAKE_BINARY_DIR}/generated)

# language/ is compiled by build/langc into the language file and into a header for each register and block.
include_directories(${CMAKE_BINARY_DIR}/generated)

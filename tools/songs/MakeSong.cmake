# Makes SONG from SCORE with the program SONGS, unless some build on this machine has made it from the same inputs before.
# The cache may be deleted at any time; where it cannot be written, songs are simply made each time.
set(cache "$ENV{XDG_CACHE_HOME}")
if(NOT cache)
  set(cache "$ENV{HOME}/.cache")
endif()
set(cache ${cache}/racing/songs)

file(GLOB sources ${CMAKE_CURRENT_LIST_DIR}/*.h ${CMAKE_CURRENT_LIST_DIR}/*.cpp)
set(inputs ${VERSIONS})
foreach(input ${SCORE} ${SOUND_FONT} ${sources})
  file(MD5 ${input} sum)
  string(APPEND inputs " ${sum}")
endforeach()
string(MD5 key "${inputs}")
set(kept ${cache}/${key}.ogg)

if(EXISTS ${kept})
  file(COPY_FILE ${kept} ${SONG})
  return()
endif()
execute_process(COMMAND ${SONGS} ${SCORE} ${SOUND_FONT} ${SONG} COMMAND_ERROR_IS_FATAL ANY)

# Beside it, then renamed: another build must never find half a song.
string(MD5 writer ${SONG})
execute_process(COMMAND ${CMAKE_COMMAND} -E make_directory ${cache} ERROR_QUIET)
file(COPY_FILE ${SONG} ${kept}.${writer} RESULT failed)
if(NOT failed)
  file(RENAME ${kept}.${writer} ${kept} RESULT failed)
endif()

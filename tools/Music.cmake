# Songs are written as scores. content/Music/Redline.score becomes the stream "Sounds/Music/Redline". Each is a step of its
# own, so they are made side by side and only when they have changed.
pkg_check_modules(SONG_MAKING REQUIRED IMPORTED_TARGET fluidsynth vorbisenc vorbis ogg)
find_file(SOUND_FONT FluidR3Mono_GM.sf3 PATH_SUFFIXES share/sounds/sf3 REQUIRED)

add_library(scores STATIC tools/songs/Score.cpp)
add_executable(songs tools/songs/Main.cpp tools/songs/Mix.cpp)
target_link_libraries(songs PRIVATE scores PkgConfig::SONG_MAKING)

file(GLOB SCORES CONFIGURE_DEPENDS content/Music/*.score)
foreach(score ${SCORES})
  get_filename_component(name ${score} NAME_WE)
  set(song ${CMAKE_BINARY_DIR}/made/Sounds/Music/${name}.ogg)
  add_custom_command(OUTPUT ${song} DEPENDS songs ${score} COMMENT "Playing ${name}" VERBATIM
                     COMMAND ${CMAKE_COMMAND} -DSONGS=$<TARGET_FILE:songs> -DSCORE=${score} -DSOUND_FONT=${SOUND_FONT} -DSONG=${song}
                             -DVERSIONS=${SONG_MAKING_fluidsynth_VERSION}/${SONG_MAKING_vorbisenc_VERSION}
                             -P ${CMAKE_SOURCE_DIR}/tools/songs/MakeSong.cmake)
  list(APPEND MADE_SONGS ${song})
endforeach()
add_custom_target(made_songs DEPENDS ${MADE_SONGS})

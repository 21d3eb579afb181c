# The autopilot drives the cars of the league's computer drivers along each track once, and the runs become "Ghosts/...". That
# takes the whole game, so it is done again only when the cars, the track, a road or the ghosts' version has changed, and all
# builds on this machine share the runs (docs/multiplayer.md).
if(IS_ABSOLUTE "$ENV{XDG_CACHE_HOME}")
  set(GHOST_CACHE "$ENV{XDG_CACHE_HOME}/racing/ghosts")
elseif(IS_DIRECTORY "$ENV{HOME}")
  set(GHOST_CACHE "$ENV{HOME}/.cache/racing/ghosts")
endif()

add_executable(ghosts EXCLUDE_FROM_ALL tools/ghosts/Main.cpp)
target_link_libraries(ghosts PRIVATE playtester)
target_precompile_headers(ghosts REUSE_FROM engine)
set_target_properties(ghosts PROPERTIES LINK_LIBRARY_OVERRIDE WHOLE_ARCHIVE,engine,game)
add_dependencies(ghosts made_clips)

function(make_ghosts)
  set(newLooks src/carmodel/looks/CarCustomizationSaveData.cpp)          # what their cars wear
  set(watched content/Settings/Leagues.json content/Settings/ComputerDrivers.json content/DB/StageMetaVask.json content/Roads.json
      src/race/ghosts/GhostData.h ${newLooks})
  file(READ content/Settings/Leagues.json leagues)
  file(READ content/DB/StageMetaVask.json stages)
  file(READ content/Roads.json roads)
  file(READ content/Settings/ComputerDrivers.json drivers)
  string(JSON cars GET "${drivers}" cars)
  file(MD5 ${CMAKE_SOURCE_DIR}/${newLooks} looks)
  file(STRINGS src/race/ghosts/GhostData.h version REGEX "GHOST_FILE_VERSION =")
  set(format 2)                                                          # raise it when tools/ghosts writes other files
  string(JSON tracks GET "${leagues}" season trackList)
  string(REGEX MATCHALL "[0-9]+" tracks "${tracks}")
  set(made ${CMAKE_BINARY_DIR}/made/Ghosts)

  foreach(track ${tracks})
    if(NOT stages MATCHES "\"levelResourcePath\": \"([^\"]+)\",[ \n]*\"levelSeed\": ${track}")
      message(FATAL_ERROR "The league's track ${track} is no stage with its own id for a seed")
    endif()
    file(GLOB level RELATIVE ${CMAKE_SOURCE_DIR} content/${CMAKE_MATCH_1}.*)
    list(APPEND watched ${level})
    file(READ ${level} course)
    string(REGEX MATCH "\"road\": \"([^\"]+)\"|<road>([^<]+)" road "${course}")
    string(JSON road GET "${roads}" roads "${CMAKE_MATCH_1}${CMAKE_MATCH_2}")
    string(MD5 course "${course}")
    string(REGEX MATCH "#ui_mp_track_name_${track}[^#]*\"levelSeed\": ${track}" stage "${stages}")
    string(MD5 key "${format} ${version} ${looks} ${cars} ${course} ${road} ${stage}")

    set(kept "")
    if(DEFINED GHOST_CACHE)
      set(kept ${GHOST_CACHE}/${key})
    endif()
    if(kept AND EXISTS ${kept}/${track}.json)        # then no program has to be linked for them
      file(COPY ${kept}/ DESTINATION ${made})
      continue()
    endif()
    set(done ${CMAKE_BINARY_DIR}/ghosts-${track}-${key}.done)
    add_custom_command(OUTPUT ${done} COMMENT "Computer drivers race on ${track}" VERBATIM
                       COMMAND ${CMAKE_COMMAND} -DGHOSTS=$<TARGET_FILE:ghosts> -DTRACK=${track} -DMADE=${made} -DKEPT=${kept}
                               -P ${CMAKE_SOURCE_DIR}/tools/ghosts/MakeGhosts.cmake
                       COMMAND ${CMAKE_COMMAND} -E touch ${done})
    list(APPEND due ${done})
  endforeach()
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${watched})
  add_custom_target(made_ghosts DEPENDS ${due})
endfunction()

make_ghosts()
foreach(target racing gameserver playtest)
  add_dependencies(${target} made_ghosts)
endforeach()

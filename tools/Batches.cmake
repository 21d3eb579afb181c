# Most of a compiler's time goes into headers, so neighbours in a folder are compiled together, up to ten at once.
# Hence two files of one folder must not use the same name for private things.
#
# CMake's own unity build writes absolute paths and cuts across folders: worktrees would share nothing through ccache,
# and one new file would move all batches after it.
option(IN_BATCHES "Compile the files of a folder together" ON)

function(compile_in_batches list)
  if(NOT IN_BATCHES)
    return()
  endif()
  set(folders)
  foreach(file ${${list}})
    file(RELATIVE_PATH file ${CMAKE_SOURCE_DIR} ${file})
    get_filename_component(folder ${file} DIRECTORY)
    list(APPEND folders ${folder})
    list(APPEND in_${folder} ${file})
  endforeach()
  list(REMOVE_DUPLICATES folders)

  set(batches)
  foreach(folder ${folders})
    list(LENGTH in_${folder} count)
    math(EXPR parts "(${count} + 9) / 10")
    math(EXPR size "(${count} + ${parts} - 1) / ${parts}")
    foreach(part RANGE 1 ${parts})
      math(EXPR first "(${part} - 1) * ${size}")
      list(SUBLIST in_${folder} ${first} ${size} files)
      list(TRANSFORM files REPLACE "^[a-z]+/(.+)" "#include \"\\1\"\n")
      list(JOIN files "" text)
      set(batch ${CMAKE_BINARY_DIR}/batches/${folder}-${part}.cpp)
      file(CONFIGURE OUTPUT ${batch} CONTENT "${text}" @ONLY)
      list(APPEND batches ${batch})
    endforeach()
  endforeach()
  set(${list} ${batches} PARENT_SCOPE)
endfunction()

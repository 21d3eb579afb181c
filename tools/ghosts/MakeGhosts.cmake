# Puts the runs on TRACK into MADE: from the folder KEPT if another build has left them there, else by the program GHOSTS.
# Without KEPT, or where it cannot be written, they are simply not shared.
if(KEPT AND EXISTS ${KEPT}/${TRACK}.json)
  file(COPY ${KEPT}/ DESTINATION ${MADE})
  return()
endif()
execute_process(COMMAND ${GHOSTS} ${TRACK} ${MADE} OUTPUT_VARIABLE log ERROR_VARIABLE log RESULT_VARIABLE failed)
if(failed)
  message(FATAL_ERROR "${log}")
endif()
if(NOT KEPT)
  return()
endif()

# Beside it, then renamed: another build must never find half of them.
string(MD5 writer ${MADE})
file(GLOB runs ${MADE}/${TRACK}.json ${MADE}/${TRACK}-*.gst)
execute_process(COMMAND ${CMAKE_COMMAND} -E make_directory ${KEPT}.${writer} ERROR_QUIET)
execute_process(COMMAND ${CMAKE_COMMAND} -E copy ${runs} ${KEPT}.${writer} ERROR_QUIET RESULT_VARIABLE failed)
if(NOT failed)
  file(RENAME ${KEPT}.${writer} ${KEPT} RESULT failed)
endif()

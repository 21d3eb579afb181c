# Illustrations are drawn as SVG files. content/Art/Items/gold.svg becomes the sprite "Art/Items/gold", as large as its
# width and height say. Each is a step of its own, so they are made side by side and only when they have changed.
find_program(RSVG_CONVERT rsvg-convert REQUIRED)
file(GLOB_RECURSE DRAWINGS CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/content content/Art/*.svg content/Textures/*.svg content/UI/*.svg)
foreach(drawing ${DRAWINGS})
  string(REGEX REPLACE "svg$" "png" picture ${CMAKE_BINARY_DIR}/made/${drawing})
  add_custom_command(OUTPUT ${picture} DEPENDS content/${drawing} COMMENT "Drawing ${drawing}" VERBATIM
                     COMMAND ${RSVG_CONVERT} --output ${picture} ${CMAKE_SOURCE_DIR}/content/${drawing})
  list(APPEND MADE_ART ${picture})
endforeach()
add_custom_target(made_art DEPENDS ${MADE_ART})
add_dependencies(game made_art)

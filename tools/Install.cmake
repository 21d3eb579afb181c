# cmake --install build/release --prefix ~/.local: the game, its server, what they read, and the desktop's entry and icon.
# Both programs find content/ and made/ beside themselves, so the folder may be moved.
set(GAME_FOLDER lib/racing)
install(TARGETS racing gameserver DESTINATION ${GAME_FOLDER})
install(FILES src/engine/sound/alsoft.conf DESTINATION ${GAME_FOLDER})
install(DIRECTORY content DESTINATION ${GAME_FOLDER} PATTERN "*.svg" EXCLUDE PATTERN "*.score" EXCLUDE)    # those were made into pictures and songs
install(DIRECTORY ${CMAKE_BINARY_DIR}/made DESTINATION ${GAME_FOLDER} PATTERN "*.done" EXCLUDE)
install(FILES NOTICES.txt DESTINATION share/doc/racing)
install(FILES content/Art/program.svg DESTINATION share/icons/hicolor/scalable/apps RENAME racing.svg)
install(CODE "
  set(root \$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX})
  file(MAKE_DIRECTORY \${root}/bin \${root}/share/applications)
  file(CREATE_LINK ../${GAME_FOLDER}/racing \${root}/bin/racing SYMBOLIC)
  configure_file(${CMAKE_SOURCE_DIR}/tools/desktop/racing.desktop.in \${root}/share/applications/racing.desktop @ONLY)
")

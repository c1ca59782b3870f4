# What users install: one folder with programs, libraries and data, the same that runs from a build folder, and a starter.
# "cmake --install" puts it anywhere, scripts/package makes a Debian package of it.
set(home lib/korvan)
set(programs shell webpdf stylesheet)
set(libraries platform module webview)
set_target_properties(${programs} ${libraries} PROPERTIES INSTALL_RPATH "$ORIGIN")
install(TARGETS ${programs} ${libraries} RUNTIME DESTINATION ${home} LIBRARY DESTINATION ${home})
add_custom_target(package_parts DEPENDS ${programs} ${libraries})  # all of it, and no test

install(DIRECTORY ${CMAKE_BINARY_DIR}/XSLT ${CMAKE_BINARY_DIR}/res DESTINATION ${home})
install(DIRECTORY suite DESTINATION ${home} USE_SOURCE_PERMISSIONS FILES_MATCHING REGEX "\\.(css|docx|js|sh|sql|tbl|txt)$"
        PATTERN tests EXCLUDE PATTERN XSLT EXCLUDE)
install(DIRECTORY docs/kilavuz DESTINATION ${home}/docs FILES_MATCHING REGEX "\\.(md|png)$|/sayfalar\\.txt$")

install(CODE "set(place \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}\")
  execute_process(COMMAND find \"\${place}/${home}/suite\" -type d -empty -delete)
  file(MAKE_DIRECTORY \"\${place}/bin\")
  file(CREATE_LINK ../${home}/shell \"\${place}/bin/korvan\" SYMBOLIC)")
install(FILES cmake/package/korvan.desktop DESTINATION share/applications)
install(FILES cmake/package/korvan.svg DESTINATION share/icons/hicolor/scalable/apps)
install(FILES cmake/package/copyright DESTINATION share/doc/korvan)

file(STRINGS module/core/modules/version.h version REGEX "SuiteVersion{")
string(REGEX REPLACE ".*{([0-9]+), ([0-9]+), ([0-9]+)}.*" "\\1.\\2.\\3" CPACK_PACKAGE_VERSION "${version}")
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS module/core/modules/version.h)
set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME korvan)
set(CPACK_PACKAGE_CONTACT "Korvan <korvan@localhost>")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Offers, orders, waybills, invoices, stock and accounts of a company in Turkey")
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_STRIP_FILES ON)
set(CPACK_THREADS 0)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SECTION office)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)  # what the programs link
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS_PRIVATE_DIRS ${CMAKE_BINARY_DIR})
# What they start or read. Only who shares a server works without one of his own.
string(CONCAT CPACK_DEBIAN_PACKAGE_DEPENDS "postgresql-client-15, bubblewrap, xdg-utils, libjs-jquery, libqt6svg6, "
       "qt6-translations-l10n, breeze-icon-theme, fonts-dejavu-core, fonts-dejavu-extra, fonts-inter")
set(CPACK_DEBIAN_PACKAGE_RECOMMENDS "postgresql-15, cups-client")
set(CPACK_DEBIAN_PACKAGE_SUGGESTS "libreoffice-calc, libreoffice-writer, odbc-postgresql")
include(CPack)

# The targets' file includes all whose names begin like its own. Were it this one, that would be the version's
# file, too, which sets the host's PACKAGE_VERSION.
include(${CMAKE_CURRENT_LIST_DIR}/printerdriver-targets.cmake)

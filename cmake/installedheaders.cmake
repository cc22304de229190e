# Puts the name of the project in front of what the installed headers include.
cmake_path(ABSOLUTE_PATH folder BASE_DIRECTORY ${CMAKE_INSTALL_PREFIX})
string(REPLACE "[" "[[]" pattern "$ENV{DESTDIR}${folder}/*.h")  # a bracket is a wildcard
file(GLOB_RECURSE headers ${pattern})
foreach(header ${headers})
    file(READ ${header} text)
    string(REPLACE "#include \"" "#include \"printerdriver/" text "${text}")
    file(WRITE ${header} "${text}")
endforeach()

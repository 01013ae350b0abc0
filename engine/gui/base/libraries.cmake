target_link_libraries(${target} PUBLIC picture_names)

# Builds the style script into the program.
set(styleScript ${CMAKE_SOURCE_DIR}/assets/Fx.js)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${styleScript})
file(READ ${styleScript} styleScriptText)
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/generated/StyleScript.cpp @ONLY CONTENT
"namespace ambrel {
extern const char StyleScriptText[];
const char StyleScriptText[] = R\"script(@styleScriptText@)script\";
} // namespace ambrel
")
target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/generated/StyleScript.cpp)

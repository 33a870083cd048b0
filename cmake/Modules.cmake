# Modules are shared objects under the platform's file names. They are opened by handle only, each keeps its own functions,
# and nothing in them may keep them mapped after unloading. Most are small and loaded while somebody waits, so each is mapped in as
# few pieces as possible. They find the platform's functions in the program that loads them and don't name its library: the system's
# loader would go through all that the library itself stands on, once for each module.
function(make_module target file_name)
    set_target_properties(${target} PROPERTIES PREFIX "" SUFFIX "" OUTPUT_NAME "${file_name}" NO_SONAME ON
        LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/modules)
    target_compile_options(${target} PRIVATE -fvisibility=hidden -fno-gnu-unique)
    target_link_options(${target} PRIVATE -Wl,-Bsymbolic -Wl,-z,noseparate-code)
    target_link_libraries(${target} PRIVATE project_options)
endfunction()

# Compiles SCRIPT into "<module file name>.res" beside the module, where the platform looks for its resources.
# The compiler is given the script's bare name: it takes an absolute path such as "/cache/x.rc" for its option "/C".
find_program(RESOURCE_COMPILER NAMES llvm-rc llvm-rc-19 llvm-rc-16 llvm-rc-15 llvm-rc-14 REQUIRED)
function(add_module_resources target file_name script)
    cmake_path(ABSOLUTE_PATH script)
    cmake_path(GET script PARENT_PATH folder)
    cmake_path(GET script FILENAME name)
    set(result ${PROJECT_BINARY_DIR}/modules/${file_name}.res)
    add_custom_command(OUTPUT ${result}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${PROJECT_BINARY_DIR}/modules
        COMMAND ${RESOURCE_COMPILER} /C 65001 /I ${folder} /I ${PROJECT_SOURCE_DIR} /I ${CMAKE_CURRENT_BINARY_DIR} /FO ${result} ${name}
        WORKING_DIRECTORY ${folder} DEPENDS ${script} ${ARGN} VERBATIM)
    add_custom_target(${target} ALL DEPENDS ${result})
endfunction()

# Each module is a target. It can only include its own headers and those of the targets that it uses, directly or
# through others, because a target's include folder contains nothing but links to its sources.

add_compile_options(-Wall -Wextra -Wpedantic -Wshadow=local -Wconversion -Wno-sign-conversion -Wnon-virtual-dtor)
# Qt requires -fPIC. It is set for all targets, because they can only share a precompiled header if their options match.
add_compile_options(-fPIC)
if(KINETRA_SANITIZE)
    # Leaves out optimisation and some of the checks, because they would slow down the build a lot.
    add_compile_options(-O0 -g1 -fsanitize=address,undefined -fno-sanitize=null,alignment,vptr,object-size -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=address,undefined)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
    add_compile_options(-fpch-preprocess)
endif()
find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# The standard headers, precompiled once for most modules.
add_library(standard_headers OBJECT ${PROJECT_SOURCE_DIR}/cmake/standard.cpp)
target_precompile_headers(standard_headers PRIVATE ${PROJECT_SOURCE_DIR}/cmake/standard.h)

# kinetra_module(NAME [FOLDER path] [EXCEPT sub-folder] [OWN_HEADERS] [USES target...]): builds a library from the sources
# below src/path (default: src/NAME). With OWN_HEADERS, it does not share the precompiled standard headers.
function(kinetra_module name)
    cmake_parse_arguments(ARG "OWN_HEADERS" "FOLDER;EXCEPT" "USES" ${ARGN})
    if(NOT ARG_FOLDER)
        set(ARG_FOLDER ${name})
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${ARG_FOLDER}/*.cpp)
    if(ARG_EXCEPT)
        list(FILTER sources EXCLUDE REGEX "/${ARG_FOLDER}/${ARG_EXCEPT}/")
    endif()
    set(view ${PROJECT_BINARY_DIR}/include/${name})
    # Removes old links first. Otherwise CMake could follow one of them and replace the sources with the new links.
    file(REMOVE_RECURSE ${view})
    if(ARG_EXCEPT)
        file(GLOB parts CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR}/src/${ARG_FOLDER}/*)
        list(REMOVE_ITEM parts ${ARG_FOLDER}/${ARG_EXCEPT})
    else()
        set(parts ${ARG_FOLDER})
    endif()
    foreach(part ${parts})
        get_filename_component(parent ${view}/${part} DIRECTORY)
        file(MAKE_DIRECTORY ${parent})
        file(CREATE_LINK ${PROJECT_SOURCE_DIR}/src/${part} ${view}/${part} SYMBOLIC)
    endforeach()
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${view})
    target_link_libraries(${name} PUBLIC ${ARG_USES})
    if(NOT ARG_OWN_HEADERS)
        target_precompile_headers(${name} REUSE_FROM standard_headers)
    endif()
endfunction()

# Writes every shader program into one C++ source, as SPIR-V and as text.
#
# cmake -DSOURCES=<folder of the programs> -DOUTPUT=<file.cpp> -DGLSLANG=<compiler> -P embed_shaders.cmake
cmake_minimum_required(VERSION 3.25)

# The name in the program, the file, and the switches that it is built with.
set(programs
    "GsVert gs.vert"
    "Vu0Vert vu0.vert"
    "Vu4Vert vu4.vert"
    "Vu6Vert vu6.vert"
    "FxVert fx.vert"
    "GsFrag gs.frag"
    "GsnzFrag gs.frag NO_FRAG_DEPTH"
    "GswbFrag gs.frag NO_FRAG_DEPTH GS_BLOCK"
    "PlainFrag gs.frag PLAIN_TEXTURE"
    "PlainnzFrag gs.frag NO_FRAG_DEPTH PLAIN_TEXTURE"
    "ColourFrag gs.frag NO_TEXTURE"
    "ColournzFrag gs.frag NO_FRAG_DEPTH NO_TEXTURE"
    "OutlineFrag outline.frag"
    "DclutFrag dclut.frag"
    "GradeFrag grade.frag"
    "AvgFrag average.frag")

file(READ ${SOURCES}/vu.glsl shared)
set(result "#include \"gs/backends/shaders/shaders.h\"\n")
foreach(program IN LISTS programs)
    string(REPLACE " " ";" program "${program}")
    list(POP_FRONT program name file)
    file(READ ${SOURCES}/${file} body)
    string(REPLACE "#include \"vu.glsl\"\n" "${shared}" body "${body}")
    # The OpenGL renderer drops the layout of each block with its place, so the layout stands here once for all.
    set(text "#version 450\n")
    foreach(switch IN LISTS program)
        string(APPEND text "#define ${switch}\n")
    endforeach()
    string(APPEND text "layout(std140) uniform;\n" "${body}")

    cmake_path(GET file EXTENSION stage)
    set(assembled ${OUTPUT}.${name}${stage})
    file(WRITE ${assembled} "${text}")
    execute_process(COMMAND ${GLSLANG} -V --quiet -x -o ${assembled}.words ${assembled}
        OUTPUT_VARIABLE messages RESULT_VARIABLE failed)
    if(failed)
        message(FATAL_ERROR "${SOURCES}/${file}:\n${messages}")
    endif()
    file(READ ${assembled}.words words)
    string(APPEND result "\nconst char k${name}Glsl[] = R\"glsl(${text})glsl\";\n"
        "static constexpr u32 k${name}Words[] = {\n${words}};\n"
        "constinit const std::span<const u32> k${name}Spv = k${name}Words;\n")
endforeach()
file(WRITE ${OUTPUT} "${result}")

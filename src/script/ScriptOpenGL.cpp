#include "script/ScriptOpenGL.h"

#include <GL/gl.h>
#include <GL/glext.h>

#include <cstring>
#include <string>

#include "script/AngelScript.h"
#include "script/ScriptException.h"
#include <angelscript/scriptarray.h>

// Later versions have more bits.
#undef GL_ALL_ATTRIB_BITS
#define GL_ALL_ATTRIB_BITS 0x000FFFFF

namespace Nexel::AngelScriptEngine {
namespace {

constexpr const char* kTypes[][2] = {
    {"GLenum", "uint"},   {"GLboolean", "uint8"}, {"GLbitfield", "uint"}, {"GLbyte", "int8"},     {"GLshort", "int16"},
    {"GLint", "int"},     {"GLsizei", "int"},     {"GLubyte", "uint8"},   {"GLushort", "uint16"}, {"GLuint", "uint"},
    {"GLfloat", "float"}, {"GLclampf", "float"},  {"GLdouble", "double"}, {"GLclampd", "double"},
};

struct SConstant {
    const char* name;
    GLuint value;
};

/// Scripts read the values where they are.
#define CONSTANT(NAME) {"GL_" #NAME, GLuint(GL_##NAME)},
constexpr SConstant kConstants[] = {
#include "script/ScriptOpenGLNames.h"
};
#undef CONSTANT

/// Scripts can switch the arrays of vertices on, but cannot say where these are.
bool HasArrays() {
    constexpr GLenum arrays[][2] = {
        {GL_VERTEX_ARRAY, GL_VERTEX_ARRAY_POINTER},
        {GL_NORMAL_ARRAY, GL_NORMAL_ARRAY_POINTER},
        {GL_COLOR_ARRAY, GL_COLOR_ARRAY_POINTER},
        {GL_INDEX_ARRAY, GL_INDEX_ARRAY_POINTER},
        {GL_TEXTURE_COORD_ARRAY, GL_TEXTURE_COORD_ARRAY_POINTER},
        {GL_EDGE_FLAG_ARRAY, GL_EDGE_FLAG_ARRAY_POINTER},
    };
    for (const auto& [array, pointer] : arrays) {
        void* data = nullptr;
        if (!glIsEnabled(array))
            continue;
        glGetPointerv(pointer, &data);
        if (data)
            continue;
        ThrowInScript("The array has no data");
        return false;
    }
    return true;
}

namespace Guarded {

void glArrayElement(GLint i) {
    if (HasArrays())
        ::glArrayElement(i);
}
void glDrawArrays(GLenum mode, GLint first, GLsizei count) {
    if (HasArrays())
        ::glDrawArrays(mode, first, count);
}

}

/// How many numbers GL reads for a parameter of a light or a material.
asUINT GetValueCount(GLenum parameter) {
    switch (parameter) {
    case GL_AMBIENT:
    case GL_DIFFUSE:
    case GL_SPECULAR:
    case GL_POSITION:
    case GL_EMISSION:
    case GL_AMBIENT_AND_DIFFUSE: return 4;
    case GL_SPOT_DIRECTION:
    case GL_COLOR_INDEXES: return 3;
    default: return 1;
    }
}

template <class T, void (*Function)(GLenum, GLenum, const T*)>
void CallWithArray(GLenum object, GLenum parameter, const CScriptArray& values) {
    if (values.GetSize() < GetValueCount(parameter))
        ThrowInScript("The array has too few values");
    else
        Function(object, parameter, static_cast<const T*>(values.At(0)));
}

void RegisterNative(asIScriptEngine& engine) {
    for (const auto& [name, type] : kTypes)
        engine.RegisterTypedef(name, type);

    for (const SConstant& constant : kConstants) {
        const bool isBit = std::string_view(constant.name).ends_with("_BIT");
        engine.RegisterGlobalProperty(((isBit ? "const GLbitfield " : "const GLenum ") + std::string(constant.name)).c_str(),
                                      const_cast<GLuint*>(&constant.value));
    }

    const auto add = [&](const char* declaration, const asSFuncPtr& function) {
        engine.RegisterGlobalFunction(declaration, function, asCALL_CDECL);
    };
    {
        using Guarded::glArrayElement;
        using Guarded::glDrawArrays;
#define FUNCTION(RESULT, NAME, PARAMETERS) \
    add(#RESULT " " #NAME " " #PARAMETERS " ", asFUNCTION(static_cast<RESULT(*) PARAMETERS>(NAME)));
#include "script/ScriptOpenGLNames.h"
#undef FUNCTION
    }

    add("void glLightfv(GLenum light, GLenum pname, const array<GLfloat>& ) ", asFUNCTION((CallWithArray<GLfloat, glLightfv>)));
    add("void glLightiv(GLenum light, GLenum pname, const array<GLint>& ) ", asFUNCTION((CallWithArray<GLint, glLightiv>)));
    add("void glMaterialfv(GLenum light, GLenum pname, const array<GLfloat>& ) ", asFUNCTION((CallWithArray<GLfloat, glMaterialfv>)));
    add("void glMaterialiv(GLenum light, GLenum pname, const array<GLint>& ) ", asFUNCTION((CallWithArray<GLint, glMaterialiv>)));
}

}

void RegisterScriptOpenGL(asIScriptEngine& engine) {
    // Such a library cannot call plain functions.
    if (!std::strstr(asGetLibraryOptions(), "AS_MAX_PORTABILITY"))
        RegisterNative(engine);
}

}

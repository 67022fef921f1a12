#pragma once

#include <QOpenGLExtraFunctions>
#include <QOpenGLShaderProgram>
#include <QSize>

namespace Platform {

// An off-screen surface for antialiasing, with four samples per pixel. Everything is drawn here first and then copied
// to its target.
class SmoothSurface {
public:
    explicit SmoothSurface(QOpenGLContext& newContext);

    QSize Size() const { return size; }
    // Binds the surface for drawing. The caller has to clear it.
    void Begin(QSize newSize);
    // Copies the averaged pixels to a framebuffer. Afterwards, this surface is bound for drawing again, but the vertex
    // array and the shader program may have changed.
    void CopyTo(GLuint target);

private:
    QOpenGLContext& context;
    QOpenGLExtraFunctions& gl;
    GLuint framebuffer = 0, samples = 0, arrays = 0, averagedFramebuffer = 0, averaged = 0;
    // Averages the samples on desktop OpenGL; null on OpenGL ES. glBlitFramebuffer could do it too, but software
    // drivers would compile a shader for that at every start.
    std::unique_ptr<QOpenGLShaderProgram> average;
    QSize size;
};

} // namespace Platform

#pragma once

#include <QOpenGLExtraFunctions>
#include <QOpenGLShaderProgram>
#include <QSize>

namespace Platform {

// An off-screen surface with four samples per pixel, which makes edges look smooth. The renderer draws here first, and
// then copies the result to the window or to a picture.
class SmoothSurface {
public:
    explicit SmoothSurface(QOpenGLContext& newContext);

    QSize Size() const { return size; }
    // Binds the surface for drawing. The caller has to clear it.
    void Begin(QSize newSize);
    // Copies the averaged pixels to a framebuffer, and binds this surface for drawing again. If the caller continues to
    // draw, it has to bind its vertex array and its shader program again.
    void CopyTo(GLuint target);

private:
    QOpenGLContext& context;
    QOpenGLExtraFunctions& gl;
    GLuint framebuffer = 0, samples = 0, arrays = 0, averagedFramebuffer = 0, averaged = 0;
    // Averages the samples on desktop OpenGL; null on OpenGL ES, which uses `glBlitFramebuffer`. On desktop OpenGL,
    // that function would delay every start, because software drivers compile a shader for it.
    std::unique_ptr<QOpenGLShaderProgram> average;
    QSize size;
};

} // namespace Platform

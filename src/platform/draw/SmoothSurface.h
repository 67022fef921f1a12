#pragma once

#include <QOpenGLExtraFunctions>
#include <QOpenGLShaderProgram>
#include <QSize>

namespace Platform {

// Where everything is drawn first: it keeps four samples of each pixel, so that edges are smooth.
class SmoothSurface {
public:
    explicit SmoothSurface(QOpenGLContext& newContext);

    QSize Size() const { return size; }
    // What it shows is to be cleared.
    void Begin(QSize newSize);
    // Drawing goes on here afterwards; the bound arrays and program are others.
    void CopyTo(GLuint target);

private:
    QOpenGLContext& context;
    QOpenGLExtraFunctions& gl;
    GLuint framebuffer = 0, samples = 0, arrays = 0, averagedFramebuffer = 0, averaged = 0;
    // Desktop drivers average by a program of ours; software ones would compile one of their own at every start.
    std::unique_ptr<QOpenGLShaderProgram> average;
    QSize size;
};

} // namespace Platform

/*
 * Renders into a framebuffer with several samples per pixel and averages them into a target. The
 * constructor chooses between two paths: desktop OpenGL keeps the samples in a texture that a
 * small shader program reads, while OpenGL ES keeps them in a renderbuffer that is blitted. Later
 * methods recognize the path by whether `average` is null. `Begin` allocates the storage, so it
 * has to run before `CopyTo`.
 */
#include "SmoothSurface.h"

namespace Platform {

namespace {

constexpr int sampleCount = 4;

// One triangle covers the whole target without a vertex buffer: the vertex numbers 0, 1 and 2 give
// (-1, -1), (3, -1) and (-1, 3), and whatever lies outside -1..1 is clipped.
constexpr char corners[] = R"(#version 330 core
void main() {
    gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0);
}
)";

// The four fetches and the factor 0.25 match `sampleCount`, so they have to change together with
// it.
constexpr char mean[] = R"(#version 330 core
uniform sampler2DMS samples;
layout(location = 0) out vec4 color;

void main() {
    ivec2 place = ivec2(gl_FragCoord.xy);
    color = 0.25 * (texelFetch(samples, place, 0) + texelFetch(samples, place, 1) + texelFetch(samples, place, 2) +
                    texelFetch(samples, place, 3));
}
)";

} // namespace

// The context has to be current here and has to outlive this object, which keeps references to it
// and to its functions.
SmoothSurface::SmoothSurface(QOpenGLContext& newContext) : context(newContext), gl(*newContext.extraFunctions()) {
    gl.glGenFramebuffers(1, &framebuffer);
    if (context.isOpenGLES()) {
        gl.glGenRenderbuffers(1, &samples);
        gl.glGenFramebuffers(1, &averagedFramebuffer);
        gl.glGenRenderbuffers(1, &averaged);
        return;
    }
    gl.glGenTextures(1, &samples);
    gl.glGenVertexArrays(1, &arrays);
    average = std::make_unique<QOpenGLShaderProgram>();
    average->addCacheableShaderFromSourceCode(QOpenGLShader::Vertex, corners);
    average->addCacheableShaderFromSourceCode(QOpenGLShader::Fragment, mean);
    average->link();
}

void SmoothSurface::Begin(QSize newSize) {
    gl.glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    // A default `QSize` is -1 x -1, so the first call with a real size always allocates. Later
    // calls with the same size reuse the storage.
    if (size != newSize) {
        size = newSize;
        if (average) {
            using Allocate = void(QOPENGLF_APIENTRYP)(GLenum, GLsizei, GLenum, GLsizei, GLsizei, GLboolean);
            // This function does not exist in OpenGL ES, whose functions `QOpenGLExtraFunctions`
            // offers, so it is looked up by name.
            auto allocate = reinterpret_cast<Allocate>(context.getProcAddress("glTexImage2DMultisample"));
            gl.glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, samples);
            allocate(GL_TEXTURE_2D_MULTISAMPLE, sampleCount, GL_RGBA8, size.width(), size.height(), GL_TRUE);
            gl.glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D_MULTISAMPLE, samples, 0);
        } else {
            gl.glBindRenderbuffer(GL_RENDERBUFFER, samples);
            gl.glRenderbufferStorageMultisample(GL_RENDERBUFFER, sampleCount, GL_RGBA8, size.width(), size.height());
            gl.glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, samples);
            gl.glBindRenderbuffer(GL_RENDERBUFFER, averaged);
            gl.glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, size.width(), size.height());
            // `averaged` is attached to its own framebuffer, which has to be bound for that.
            // Afterwards, the multisampled one is bound again for drawing.
            gl.glBindFramebuffer(GL_FRAMEBUFFER, averagedFramebuffer);
            gl.glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, averaged);
            gl.glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        }
    }
    gl.glViewport(0, 0, size.width(), size.height());
}

void SmoothSurface::CopyTo(GLuint target) {
    gl.glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    if (average) {
        average->bind();
        gl.glActiveTexture(GL_TEXTURE0);
        gl.glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, samples);
        gl.glBindVertexArray(arrays);
        // With blending, the averages would mix with the old pixels of the target instead of
        // replacing them.
        gl.glDisable(GL_BLEND);
        gl.glDrawArrays(GL_TRIANGLES, 0, 3);
        gl.glEnable(GL_BLEND);
    } else {
        // OpenGL ES can only average the samples into a framebuffer of the same format. The format of `target` may
        // differ, so the averaged pixels are copied to `target` in a second step.
        auto copy = [&](GLuint from, GLuint to) {
            gl.glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
            gl.glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
            gl.glBlitFramebuffer(0, 0, size.width(), size.height(), 0, 0, size.width(), size.height(),
                                 GL_COLOR_BUFFER_BIT, GL_NEAREST);
        };
        copy(framebuffer, averagedFramebuffer);
        copy(averagedFramebuffer, target);
    }
    gl.glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
}

} // namespace Platform

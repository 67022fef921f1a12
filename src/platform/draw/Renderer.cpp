#include "Renderer.h"

#include "Shaders.h"
#include "engine/core/Numbers.h"
#include "engine/services/Screen.h"

namespace Platform {

using namespace Engine;

struct Renderer::Content {
    Ref<Canvas> canvas;
    Geometry geometry;
    unsigned listVersion = 0, picturesVersion = 0, serial = 0;
    float pixelsPerUnit = 0; // that its pictures were chosen for
    GLuint arrays = 0, vertices = 0, indices = 0;
};

Renderer::Renderer(const QSurfaceFormat& format, const Fonts& fonts) {
    context.setFormat(format);
    if (!context.create())
        throw std::runtime_error("There is no OpenGL.");
    hidden.setFormat(context.format());
    hidden.create();
    context.makeCurrent(&hidden);
    gl = context.extraFunctions();

    program = std::make_unique<QOpenGLShaderProgram>();
    QByteArray version = context.isOpenGLES() ? "#version 300 es\nprecision highp float;\nprecision highp int;\n"
                                                "precision highp sampler2D;\nprecision highp sampler2DArray;\n"
                                              : "#version 330 core\n";
    program->addCacheableShaderFromSourceCode(QOpenGLShader::Vertex, version + vertexShader);
    program->addCacheableShaderFromSourceCode(QOpenGLShader::Fragment, version + fragmentShader);
    if (!program->link())
        throw std::runtime_error("The graphics card refuses a shader: " + program->log().toStdString());
    program->bind();
    program->setUniformValue("pictures", 0);
    program->setUniformValue("places", 1);
    viewUniform = program->uniformLocation("view");

    pictures = std::make_unique<Pictures>(*gl, fonts);
    gl->glGenRenderbuffers(1, &samples);
    gl->glGenFramebuffers(1, &samplesFramebuffer);
}

Renderer::~Renderer() {
    // Everything that is left on the graphics card goes with the context.
    context.makeCurrent(&hidden);
    program.reset();
    context.doneCurrent();
}

void Renderer::Activate(QSurface& surface) {
    if (QOpenGLContext::currentContext() != &context || context.surface() != &surface)
        context.makeCurrent(&surface);
}

Renderer::Content& Renderer::ContentOf(Canvas& canvas, float pixelsPerUnit) {
    auto& content = contents[&canvas];
    if (!content || content->canvas.Get() != &canvas) {
        content = std::make_unique<Content>();
        content->canvas = canvas;
    }
    auto& list = canvas.GetDrawList();
    if (content->serial && content->listVersion == list.version && content->picturesVersion == pictures->Version())
        return *content;

    auto& geometry = content->geometry;
    geometry.Build(list, *pictures, pixelsPerUnit);
    content->listVersion = list.version;
    content->picturesVersion = pictures->Version();
    content->pixelsPerUnit = 0;
    content->serial = ++lastSerial;
    ++built;

    if (!content->arrays) {
        gl->glGenVertexArrays(1, &content->arrays);
        gl->glGenBuffers(1, &content->vertices);
        gl->glGenBuffers(1, &content->indices);
    }
    gl->glBindVertexArray(content->arrays);
    gl->glBindBuffer(GL_ARRAY_BUFFER, content->vertices);
    gl->glBufferData(GL_ARRAY_BUFFER, geometry.vertices.size() * sizeof(Geometry::Vertex), geometry.vertices.data(),
                     GL_DYNAMIC_DRAW);
    gl->glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, content->indices);
    gl->glBufferData(GL_ELEMENT_ARRAY_BUFFER, geometry.indices.size() * sizeof(std::uint32_t), geometry.indices.data(),
                     GL_DYNAMIC_DRAW);
    auto attribute = [this](GLuint index, int size, GLenum type, std::size_t offset) {
        gl->glEnableVertexAttribArray(index);
        gl->glVertexAttribPointer(index, size, type, GL_TRUE, sizeof(Geometry::Vertex),
                                  reinterpret_cast<void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, offsetof(Geometry::Vertex, position));
    attribute(1, 2, GL_UNSIGNED_SHORT, offsetof(Geometry::Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Geometry::Vertex, factor));
    attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Geometry::Vertex, light));
    attribute(4, 4, GL_UNSIGNED_BYTE, offsetof(Geometry::Vertex, dark));
    gl->glEnableVertexAttribArray(5);
    gl->glVertexAttribIPointer(5, 1, GL_UNSIGNED_INT, sizeof(Geometry::Vertex),
                               reinterpret_cast<void*>(offsetof(Geometry::Vertex, slot)));
    return *content;
}

void Renderer::AddCamera(Steps& steps, const Camera& camera, const std::vector<Canvas*>& canvases, Vector2 size) {
    View view{camera.Rect().WorldPosition().Flat(), size, size.y / (2 * camera.OrthographicSize())};
    steps.push_back({view, 0, camera.Background(), nullptr, 0});
    for (auto canvas : canvases)
        if (canvas->GetCamera()) {
            auto& content = ContentOf(*canvas, view.pixelsPerUnit);
            steps.push_back({view, camera.LayerMask(), {}, &content, content.serial});
        }
}

void Renderer::CheckSizes(const Steps& steps) {
    auto isOff = [](const Step& step) {
        return step.content && std::abs(step.view.pixelsPerUnit / step.content->pixelsPerUnit - 1) > 0.05f;
    };
    if (std::none_of(steps.begin(), steps.end(), isOff))
        return;
    for (auto& step : steps)
        if (step.content) {
            step.content->pixelsPerUnit = step.view.pixelsPerUnit;
            for (auto& use : step.content->geometry.uses)
                pictures->Demand(use.slot, use.size * step.view.pixelsPerUnit);
        }
    pictures->Settle();
}

void Renderer::Sweep() {
    built = 0;
    std::vector<bool> used(pictures->SlotCount());
    std::erase_if(contents, [&](auto& known) {
        auto& content = *known.second;
        if (content.canvas)
            return false;
        gl->glDeleteVertexArrays(1, &content.arrays);
        gl->glDeleteBuffers(1, &content.vertices);
        gl->glDeleteBuffers(1, &content.indices);
        return true;
    });
    for (auto& [canvas, content] : contents)
        for (auto& use : content->geometry.uses)
            used[use.slot] = true;
    pictures->Sweep(used);
}

void Renderer::Draw(const Steps& steps, Color background, GLuint framebuffer) {
    QSize size(Truncate(steps.front().view.size.x), Truncate(steps.front().view.size.y));
    gl->glBindFramebuffer(GL_FRAMEBUFFER, samplesFramebuffer);
    if (samplesSize != size) {
        samplesSize = size;
        gl->glBindRenderbuffer(GL_RENDERBUFFER, samples);
        gl->glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, GL_RGBA8, size.width(), size.height());
        gl->glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, samples);
    }
    gl->glViewport(0, 0, size.width(), size.height());
    gl->glClearColor(background.r, background.g, background.b, background.a);
    gl->glClear(GL_COLOR_BUFFER_BIT);

    program->bind();
    gl->glEnable(GL_BLEND);
    gl->glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (auto& step : steps) {
        if (!step.content) {
            auto [r, g, b, a] = step.background;
            gl->glClearColor(r * a, g * a, b * a, a);
            if (a > 0)
                gl->glClear(GL_COLOR_BUFFER_BIT);
            continue;
        }
        auto& view = step.view;
        Vector2 scale = Vector2{2, 2} * view.pixelsPerUnit / view.size;
        program->setUniformValue(viewUniform, QVector4D(view.center.x, view.center.y, scale.x, scale.y));
        gl->glBindVertexArray(step.content->arrays);
        for (auto& batch : step.content->geometry.batches) {
            if (!(step.layers >> batch.layer & 1))
                continue;
            pictures->Bind(batch.ownTexture ? pictures->OwnTexture(batch.ownTexture) : 0);
            gl->glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.count), GL_UNSIGNED_INT,
                               reinterpret_cast<void*>(batch.first * sizeof(std::uint32_t)));
        }
    }

    gl->glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    gl->glBlitFramebuffer(0, 0, size.width(), size.height(), 0, 0, size.width(), size.height(), GL_COLOR_BUFFER_BIT,
                          GL_NEAREST);
    gl->glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
}

Picture Renderer::ReadPixels() {
    Picture picture{samplesSize.width(), samplesSize.height(), {}};
    picture.pixels.resize(static_cast<std::size_t>(picture.width) * picture.height);
    gl->glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    for (auto& pixel : picture.pixels)
        if (pixel.a > 0 && pixel.a < 255)
            for (auto channel : {&pixel.r, &pixel.g, &pixel.b})
                *channel = static_cast<std::uint8_t>(std::min(255, (*channel * 255 + pixel.a / 2) / pixel.a));
    return picture;
}

void Renderer::DrawInto(GLuint texture, const Steps& steps, Picture* pixels) {
    GLuint framebuffer;
    gl->glGenFramebuffers(1, &framebuffer);
    gl->glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    gl->glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, 0, 0);
    Draw(steps, {0, 0, 0, 0}, framebuffer);
    if (pixels)
        *pixels = ReadPixels();
    gl->glDeleteFramebuffers(1, &framebuffer);
}

bool Renderer::DrawTargets(const std::vector<Canvas*>& canvases) {
    bool changed = false;
    for (auto camera : Camera::InDrawingOrder()) {
        if (!camera->Target() || !camera->Target()->picture)
            continue;
        GLuint texture = pictures->MakeTarget(camera->Target());
        Steps steps;
        AddCamera(steps, *camera, canvases, camera->PixelSize());
        if (steps == shownInTargets[camera])
            continue;
        DrawInto(texture, steps);
        shownInTargets[camera] = std::move(steps);
        changed = true;
    }
    return changed;
}

bool Renderer::DrawWindow(QWindow& window) {
    Activate(window);
    bool changed = pictures->Refresh();
    auto canvases = Canvas::InDrawingOrder();
    changed |= DrawTargets(canvases);

    Vector2 size = Screen::Current().size;
    Steps steps{{{size / 2, size, 1}, 0, {0, 0, 0, 1}, nullptr, 0}};
    for (auto camera : Camera::InDrawingOrder())
        if (!camera->Target())
            AddCamera(steps, *camera, canvases, size);
    for (auto canvas : canvases)
        if (!canvas->GetCamera()) {
            auto& content = ContentOf(*canvas, 1);
            steps.push_back({{size / 2, size, 1}, ~0u, {}, &content, content.serial});
        }
    CheckSizes(steps);
    if (built > 100)
        Sweep();
    if (!changed && !grab && steps == shown)
        return false;

    Draw(steps, {0, 0, 0, 1}, context.defaultFramebufferObject());
    shown = std::move(steps);
    if (grab)
        std::exchange(grab, nullptr)(ReadPixels());
    context.swapBuffers(&window);
    return true;
}

Picture Renderer::Render(const Camera& camera, int width, int height) {
    if (!QOpenGLContext::currentContext())
        Activate(hidden);
    GLint limit = 0;
    gl->glGetIntegerv(GL_MAX_RENDERBUFFER_SIZE, &limit);
    if (width <= 0 || height <= 0 || width > limit || height > limit)
        throw std::invalid_argument("A picture of this size cannot be rendered.");
    pictures->Refresh();
    Steps steps;
    AddCamera(steps, camera, Canvas::InDrawingOrder(), {float(width), float(height)});
    GLuint texture;
    gl->glGenTextures(1, &texture);
    gl->glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    gl->glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGBA8, width, height, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    Picture picture;
    DrawInto(texture, steps, &picture);
    gl->glDeleteTextures(1, &texture);
    return picture;
}

} // namespace Platform

#pragma once

#include "Geometry.h"
#include "SmoothSurface.h"
#include "engine/draw/Renderer.h"
#include "engine/ui/Canvas.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLShaderProgram>
#include <QWindow>

#include <map>
#include <span>

namespace Platform {

// Draws all canvases. An unchanged canvas only costs its draw calls, and a frame that equals the last one is not drawn
// at all.
class Renderer : public Engine::IRenderer {
public:
    Renderer(const QSurfaceFormat& format, Fonts& fonts);
    ~Renderer() override;

    // Draws a frame in the window. Returns false if there was nothing new to draw.
    bool DrawWindow(QWindow& window);
    // Makes the next frame draw everything again, because the window has lost its content. The OpenGL context may be
    // lost, too, but drivers only report this when the context is made current. So this function releases the context,
    // and the next frame makes it current again.
    void Invalidate() {
        shown.clear();
        context.doneCurrent();
    }
    // Passes the next frame that the window shows to `receiver`.
    void Grab(std::function<void(const Engine::Picture&)> receiver) { grab = std::move(receiver); }

    Engine::Picture Render(const Engine::Camera& camera, int width, int height) override;
    std::size_t PictureCount() const override { return pictures ? pictures->PictureCount() : 0; }

private:
    struct Content;
    // Maps a world to a surface: the world position in the middle of the surface, the surface's size in pixels, and the
    // scale.
    struct View {
        Engine::Vector2 center, size;
        float pixelsPerUnit;
        friend bool operator==(const View&, const View&) = default;
    };
    // Draws one canvas, or clears the background if there is no `content`.
    struct Step {
        View view;
        std::uint32_t layers;
        Engine::Color background;
        Content* content;
        // Changes whenever the triangles of the canvas change, so that the step differs from that of the last frame.
        unsigned serial;
        friend bool operator==(const Step&, const Step&) = default;
    };
    using Steps = std::vector<Step>;

    struct Program {
        std::unique_ptr<QOpenGLShaderProgram> shaders;
        int view = 0, radius = 0, behind = 0;
    };

    // Creates the OpenGL context and everything in it. Called again after the context was lost.
    void Open();
    void Activate(QSurface& surface);
    Program MakeProgram(const char* definitions) const;
    // Returns the triangles of a canvas, after bringing them up to date.
    Content& ContentOf(Engine::Canvas& canvas, float pixelsPerUnit);
    void MakeArrays(Content& content);
    template <class T>
    void Upload(GLenum kind, GLuint buffer, std::size_t& room, const std::vector<T>& data, Geometry::Range changed);
    static View ViewOf(const Engine::Camera& camera, Engine::Vector2 size);
    void AddCamera(Steps& steps, const Engine::Camera& camera, std::span<Engine::Canvas* const> canvases,
                   Engine::Vector2 size);
    // Adds the canvases without the camera's background.
    void AddCanvases(Steps& steps, const Engine::Camera& camera, std::span<Engine::Canvas* const> canvases,
                     Engine::Vector2 size);
    // Queues pictures to be redrawn if they are shown larger or much smaller than they were drawn. Once nothing moves
    // any more, all pictures get their exact size.
    void CheckSizes(const Steps& steps);
    void DemandPictures(const Steps& steps);
    // Frees the contents of destroyed canvases, and pictures that are no longer used.
    void Sweep();

    // Draws the steps into the framebuffer. The first step must be a background, because it clears the surface.
    void Draw(const Steps& steps, SmoothSurface& surface, GLuint framebuffer);
    void DrawBatch(const Step& step, const Geometry::Batch& batch, SmoothSurface& surface);
    // Returns a texture with a copy of what was drawn so far.
    GLuint CopyBehind(SmoothSurface& surface);
    // Reads the pixels that `Draw` has just drawn.
    Engine::Picture ReadPixels(QSize size);
    // Draws the steps into the texture. If `pixels` is not null, it receives a copy of the result.
    void DrawInto(GLuint texture, const Steps& steps, Engine::Picture* pixels = nullptr);
    bool DrawTargets(const std::vector<Engine::Canvas*>& canvases);

    Fonts& fonts;
    QOpenGLContext context;
    QOffscreenSurface hidden;
    QOpenGLExtraFunctions* gl = nullptr;
    Program sharp, blurred; // `blurred` is created when it is first needed
    std::unique_ptr<Pictures> pictures;
    std::unique_ptr<SmoothSurface> windowSurface, pictureSurface;
    GLuint behind = 0, behindFramebuffer = 0;
    QSize behindSize;
    std::map<Engine::Canvas*, std::unique_ptr<Content>> contents;
    unsigned built = 0; // how often canvases were rebuilt since the last `Sweep`, which runs again after 100 times
    unsigned lastSerial = 0;

    Steps shown;
    unsigned stillFrames = 0; // frames since the last change
    std::map<std::pair<Engine::Camera*, GLuint>, Steps> shownInTargets;
    std::function<void(const Engine::Picture&)> grab;
};

} // namespace Platform

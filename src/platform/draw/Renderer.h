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

// Draws all canvases. What did not change costs nothing but its draw calls, and a frame like the last one nothing at
// all.
class Renderer : public Engine::IRenderer {
public:
    Renderer(const QSurfaceFormat& format, Fonts& fonts);
    ~Renderer() override;

    // Answers whether there was anything new to be shown.
    bool DrawWindow(QWindow& window);
    // The window lost what it showed. Maybe all is lost: drivers notice it only when they are to draw there anew.
    void Invalidate() {
        shown.clear();
        context.doneCurrent();
    }
    // The next frame that the window shows.
    void Grab(std::function<void(const Engine::Picture&)> receiver) { grab = std::move(receiver); }

    Engine::Picture Render(const Engine::Camera& camera, int width, int height) override;
    std::size_t PictureCount() const override { return pictures ? pictures->PictureCount() : 0; }

private:
    struct Content;
    // From a world to a surface: the point in its middle, and how many pixels a unit has.
    struct View {
        Engine::Vector2 center, size;
        float pixelsPerUnit;
        friend bool operator==(const View&, const View&) = default;
    };
    // One canvas as seen in a view, or, without one, its background.
    struct Step {
        View view;
        std::uint32_t layers;
        Engine::Color background;
        Content* content;
        unsigned serial; // of the content
        friend bool operator==(const Step&, const Step&) = default;
    };
    using Steps = std::vector<Step>;

    struct Program {
        std::unique_ptr<QOpenGLShaderProgram> shaders;
        int view = 0, radius = 0, behind = 0;
    };

    // Makes everything that lies on the graphics card.
    void Open();
    void Activate(QSurface& surface);
    Program MakeProgram(const char* definitions) const;
    // With its triangles as they are now.
    Content& ContentOf(Engine::Canvas& canvas, float pixelsPerUnit);
    void MakeArrays(Content& content);
    template <class T>
    void Upload(GLenum kind, GLuint buffer, std::size_t& room, const std::vector<T>& data, Geometry::Range changed);
    static View ViewOf(const Engine::Camera& camera, Engine::Vector2 size);
    void AddCamera(Steps& steps, const Engine::Camera& camera, std::span<Engine::Canvas* const> canvases,
                   Engine::Vector2 size);
    // Without its background.
    void AddCanvases(Steps& steps, const Engine::Camera& camera, std::span<Engine::Canvas* const> canvases,
                     Engine::Vector2 size);
    // Pictures that are shown much larger or smaller than they were drawn will be drawn anew; once nothing moves any
    // more, all get exactly their size.
    void CheckSizes(const Steps& steps);
    void DemandPictures(const Steps& steps);
    void Sweep();

    // The first step is a background.
    void Draw(const Steps& steps, SmoothSurface& surface, GLuint framebuffer);
    void DrawBatch(const Step& step, const Geometry::Batch& batch, SmoothSurface& surface);
    // What was drawn so far.
    GLuint CopyBehind(SmoothSurface& surface);
    // Of what was drawn last.
    Engine::Picture ReadPixels(QSize size);
    // Also reads the pixels when there is somewhere to put them.
    void DrawInto(GLuint texture, const Steps& steps, Engine::Picture* pixels = nullptr);
    bool DrawTargets(const std::vector<Engine::Canvas*>& canvases);

    Fonts& fonts;
    QOpenGLContext context;
    QOffscreenSurface hidden;
    QOpenGLExtraFunctions* gl = nullptr;
    Program sharp, blurred; // the second one is made when it is first needed
    std::unique_ptr<Pictures> pictures;
    std::unique_ptr<SmoothSurface> windowSurface, pictureSurface;
    GLuint behind = 0, behindFramebuffer = 0;
    QSize behindSize;
    std::map<Engine::Canvas*, std::unique_ptr<Content>> contents;
    unsigned built = 0; // contents since the last sweep
    unsigned lastSerial = 0;

    Steps shown;
    unsigned stillFrames = 0; // that showed the same
    std::map<std::pair<Engine::Camera*, GLuint>, Steps> shownInTargets;
    std::function<void(const Engine::Picture&)> grab;
};

} // namespace Platform

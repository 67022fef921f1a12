/*
 * Draws canvases with OpenGL, into the window, into the textures of cameras that have a target, or
 * into a picture in memory. Each of these paths first collects a list of steps, where a step is a
 * background or one canvas seen through one camera, and then passes the list to `Draw`. Collecting
 * the steps also rebuilds and uploads outdated triangles, so the context must already be current.
 * The window and the target textures keep their last list, and an equal new list means that
 * drawing can be skipped. The steps point into `contents`, so the two must be dropped together
 * when the context is lost.
 */
#include "Renderer.h"

#include "Shaders.h"
#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"
#include "engine/services/Screen.h"

namespace Platform {

using namespace Engine;

// The triangles of one canvas and the buffers that hold them. The two versions record what the
// triangles were built from, and `serial` is 0 until the first build.
struct Renderer::Content {
    Ref<Canvas> canvas;
    Geometry geometry;
    unsigned listVersion = 0, picturesVersion = 0, serial = 0;
    float pixelsPerUnit = 0; // the scale at which `CheckSizes` last checked the pictures; 0 before the first check
    GLuint arrays = 0, vertices = 0, indices = 0;
    // Both rooms count elements, not bytes.
    std::size_t vertexRoom = 0, indexRoom = 0;
};

Renderer::Renderer(const QSurfaceFormat& format, Fonts& newFonts) : fonts(newFonts) {
    context.setFormat(format);
    Open();
}

void Renderer::Open() {
    // A lost context takes all textures and buffers with it, so drop everything that refers to them.
    contents.clear();
    // These steps point to the contents that were just destroyed. Empty lists also differ from
    // every new list, so everything is drawn again.
    shown.clear();
    shownInTargets.clear();
    blurred = {};
    behind = behindFramebuffer = 0;
    behindSize = {};

    if (!context.create())
        throw std::runtime_error("There is no OpenGL.");
    // Takes the format that the context really got, which can differ from the requested one, so
    // that the surface fits the context.
    hidden.setFormat(context.format());
    hidden.create();
    context.makeCurrent(&hidden);
    gl = context.extraFunctions();

    sharp = MakeProgram("");
    pictures = std::make_unique<Pictures>(*gl, fonts);
    for (auto surface : {&windowSurface, &pictureSurface})
        *surface = std::make_unique<SmoothSurface>(context);
}

Renderer::~Renderer() {
    // Only deletes what needs the current context. The remaining textures and buffers are freed together with the
    // context.
    context.makeCurrent(&hidden);
    windowSurface.reset();
    pictureSurface.reset();
    sharp.shaders.reset();
    blurred.shaders.reset();
    context.doneCurrent();
}

Renderer::Program Renderer::MakeProgram(const char* definitions) const {
    // GLSL wants the version line before all other code, so `definitions` can only follow this
    // head.
    QByteArray head = context.isOpenGLES() ? "#version 300 es\nprecision highp float;\nprecision highp int;\n"
                                             "precision highp sampler2D;\nprecision highp sampler2DArray;\n"
                                           : "#version 330 core\n";
    auto shaders = std::make_unique<QOpenGLShaderProgram>();
    shaders->addCacheableShaderFromSourceCode(QOpenGLShader::Vertex, head + vertexShader);
    shaders->addCacheableShaderFromSourceCode(QOpenGLShader::Fragment, head + definitions + fragmentShader);
    if (!shaders->link())
        throw std::runtime_error("The graphics card refuses a shader: " + shaders->log().toStdString());
    shaders->bind();
    // The samplers get texture units 0 and 1. Uniform values stay with the program, so setting
    // them once is enough, but the program must be bound for it.
    shaders->setUniformValue("pictures", 0);
    shaders->setUniformValue("places", 1);
    // The locations are read before the return statement, because moving `shaders` leaves the
    // pointer empty.
    int view = shaders->uniformLocation("view"), radius = shaders->uniformLocation("radius"),
        behindUniform = shaders->uniformLocation("behind");
    return {std::move(shaders), view, radius, behindUniform};
}

void Renderer::Activate(QSurface& surface) {
    // Restores everything if the context is lost. makeCurrent can also fail because the window is not ready. So the
    // context only counts as lost if makeCurrent fails for the hidden surface, too.
    if (context.makeCurrent(&surface) || (context.isValid() && context.makeCurrent(&hidden)))
        return;
    Report(MessageKind::Warning, "The graphics card has lost everything; all is drawn anew.");
    Open();
    // `Open` leaves the hidden surface current, so the requested one has to be activated again.
    context.makeCurrent(&surface);
}

// The returned reference stays valid while other canvases are added, because the map holds
// pointers. The steps rely on this.
Renderer::Content& Renderer::ContentOf(Canvas& canvas, float pixelsPerUnit) {
    auto& content = contents[&canvas];
    if (!content)
        content = std::make_unique<Content>();
    if (content->canvas.Get() != &canvas) {
        // Starts from scratch, because the content is new or belongs to an earlier canvas at the same address.
        content->canvas = canvas;
        content->geometry.Forget();
        content->serial = 0;
    }
    auto& list = canvas.GetDrawList();
    // A serial of 0 never passes this test, so new contents are always built.
    if (content->serial && content->listVersion == list.version && content->picturesVersion == pictures->Version())
        return *content;

    auto& geometry = content->geometry;
    if (content->picturesVersion != pictures->Version())
        geometry.Forget();
    content->listVersion = list.version;
    // `Build` can move visible pictures to other textures, which changes the version. Storing the version before
    // `Build` makes the next frame rebuild everything in that case.
    content->picturesVersion = pictures->Version();
    geometry.Build(list, *pictures, pixelsPerUnit);
    // Dividing by this 0 gives infinity in `CheckSizes`, so the pictures of the new triangles are
    // checked in any case.
    content->pixelsPerUnit = 0;
    // The counter is shared by all contents and is not reset by `Open`. So a new content at the
    // address of a deleted one still makes its step differ from the old step.
    content->serial = ++lastSerial;
    ++built;

    if (!content->arrays)
        MakeArrays(*content);
    // The vertex array remembers which index buffer is bound. It must be bound before the uploads,
    // or the index buffer would be attached to another canvas.
    gl->glBindVertexArray(content->arrays);
    Upload(GL_ARRAY_BUFFER, content->vertices, content->vertexRoom, geometry.Vertices(), geometry.ChangedVertices());
    Upload(GL_ELEMENT_ARRAY_BUFFER, content->indices, content->indexRoom, geometry.Indices(),
           geometry.ChangedIndices());
    return *content;
}

// Copies the changed elements into the buffer and enlarges it if necessary. The spare quarter
// avoids a new allocation for each small growth: 1000 elements make room for 1250. New storage has
// no content, so the range then widens to all of the data.
template <class T>
void Renderer::Upload(GLenum kind, GLuint buffer, std::size_t& room, const std::vector<T>& data,
                      Geometry::Range changed) {
    gl->glBindBuffer(kind, buffer);
    if (data.size() > room) {
        room = data.size() + data.size() / 4;
        gl->glBufferData(kind, static_cast<GLsizeiptr>(room * sizeof(T)), nullptr, GL_DYNAMIC_DRAW);
        changed = {0, data.size()};
    }
    gl->glBufferSubData(kind, static_cast<GLintptr>(changed.begin * sizeof(T)),
                        static_cast<GLsizeiptr>((changed.end - changed.begin) * sizeof(T)),
                        data.data() + changed.begin);
}

void Renderer::MakeArrays(Content& content) {
    gl->glGenVertexArrays(1, &content.arrays);
    gl->glGenBuffers(1, &content.vertices);
    gl->glGenBuffers(1, &content.indices);
    gl->glBindVertexArray(content.arrays);
    gl->glBindBuffer(GL_ARRAY_BUFFER, content.vertices);
    auto attribute = [this](GLuint index, int size, GLenum type, std::size_t offset) {
        gl->glEnableVertexAttribArray(index);
        // GL_TRUE scales integers to the range from 0 to 1, so a byte of 255 arrives as 1.0. It
        // has no effect on floats.
        gl->glVertexAttribPointer(index, size, type, GL_TRUE, sizeof(Geometry::Vertex),
                                  reinterpret_cast<void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, offsetof(Geometry::Vertex, position));
    attribute(1, 2, GL_UNSIGNED_SHORT, offsetof(Geometry::Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Geometry::Vertex, factor));
    attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Geometry::Vertex, light));
    attribute(4, 4, GL_UNSIGNED_BYTE, offsetof(Geometry::Vertex, dark));
    gl->glEnableVertexAttribArray(5);
    // The slot is an index, so it uses the variant of the call that keeps integers unscaled.
    gl->glVertexAttribIPointer(5, 1, GL_UNSIGNED_INT, sizeof(Geometry::Vertex),
                               reinterpret_cast<void*>(offsetof(Geometry::Vertex, slot)));
}

// The camera's orthographic size is half of the visible height. With a size of 5 and 1080 pixels,
// the scale is 1080 / 10 = 108 pixels per unit.
Renderer::View Renderer::ViewOf(const Camera& camera, Vector2 size) {
    return {camera.Rect().WorldPosition().Flat(), size, size.y / (2 * camera.OrthographicSize())};
}

void Renderer::AddCamera(Steps& steps, const Camera& camera, std::span<Canvas* const> canvases, Vector2 size) {
    steps.push_back({ViewOf(camera, size), 0, camera.Background(), nullptr, 0});
    AddCanvases(steps, camera, canvases, size);
}

void Renderer::AddCanvases(Steps& steps, const Camera& camera, std::span<Canvas* const> canvases, Vector2 size) {
    auto view = ViewOf(camera, size);
    // Canvases without a camera are skipped. The others get a step for each camera, and `Draw`
    // later filters their batches by the camera's layers.
    for (auto canvas : canvases)
        if (canvas->GetCamera()) {
            auto& content = ContentOf(*canvas, view.pixelsPerUnit);
            steps.push_back({view, camera.LayerMask(), {}, &content, content.serial});
        }
}

void Renderer::CheckSizes(const Steps& steps) {
    auto isOff = [](const Step& step) {
        // Tolerates 5 percent: pictures checked at 100 pixels per unit are left alone between 95
        // and 105.
        return step.content && std::abs(step.view.pixelsPerUnit / step.content->pixelsPerUnit - 1) > 0.05f;
    };
    // Both numbers are compared for equality with a counter that grows by one per unchanged frame,
    // so each action happens once per period of rest.
    constexpr int framesToRest = 12, framesToShrink = 600;
    if (stillFrames == framesToShrink)
        pictures->Shrink();
    bool rests = stillFrames == framesToRest;
    if (!rests && std::none_of(steps.begin(), steps.end(), isOff))
        return;
    // Covers all steps, even if only one is off, because `Settle` needs the demand of everything
    // visible.
    for (auto& step : steps)
        if (step.content) {
            step.content->pixelsPerUnit = step.view.pixelsPerUnit;
            if (rests)
                step.content->geometry.CountUses(*pictures);
        }
    DemandPictures(steps);
    pictures->Settle(!rests);
}

// Converts world units to pixels: a picture 2 units wide needs 216 pixels at 108 pixels per unit.
// If several steps show the same slot, the largest demand wins.
void Renderer::DemandPictures(const Steps& steps) {
    for (auto& step : steps)
        if (step.content)
            for (auto& use : step.content->geometry.Uses())
                pictures->Demand(use.slot, use.size * step.view.pixelsPerUnit);
}

void Renderer::Sweep() {
    built = 0;
    std::vector<bool> used(pictures->SlotCount());
    std::erase_if(contents, [&](auto& known) {
        auto& content = *known.second;
        if (content.canvas)
            return false;
        // `Content` has no destructor that frees its OpenGL objects, so this must happen before
        // the entry is erased.
        gl->glDeleteVertexArrays(1, &content.arrays);
        gl->glDeleteBuffers(1, &content.vertices);
        gl->glDeleteBuffers(1, &content.indices);
        return true;
    });
    auto cameras = Camera::InDrawingOrder();
    std::erase_if(shownInTargets, [&](auto& known) { return std::ranges::count(cameras, known.first.first) == 0; });
    std::vector<const void*> owners;
    for (auto& [canvas, content] : contents) {
        // The address of the geometry identifies the canvas as owner. It stays the same as long as
        // the content exists.
        owners.push_back(&content->geometry);
        content->geometry.CountUses(*pictures);
        for (auto& use : content->geometry.Uses())
            used[use.slot] = true;
    }
    pictures->Sweep(used, owners);
}

void Renderer::Draw(const Steps& steps, SmoothSurface& surface, GLuint framebuffer) {
    auto clear = [this](Color color) {
        // Colors are multiplied by their alpha, as the blend function below expects: white with an
        // alpha of 0.5 becomes 0.5 in all four channels.
        gl->glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
        gl->glClear(GL_COLOR_BUFFER_BIT);
    };
    Vector2 size = steps.front().view.size;
    surface.Begin({Truncate(size.x), Truncate(size.y)});

    gl->glEnable(GL_BLEND);
    gl->glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (auto& step : steps) {
        if (!step.content) {
            // The first step clears even with a transparent color, to remove the previous picture.
            // A later background with an alpha of 0 keeps what earlier cameras drew; otherwise it
            // replaces everything.
            if (&step == &steps.front() || step.background.a > 0)
                clear(step.background);
            continue;
        }
        // Half of the visible area in world units, for skipping batches that lie completely
        // outside.
        Vector2 reach = step.view.size / (2 * step.view.pixelsPerUnit);
        Vector2 low = step.view.center - reach, high = step.view.center + reach;
        auto& geometry = step.content->geometry;
        Geometry::Batch joined;
        for (auto& batch : geometry.Batches()) {
            if (!(step.layers >> batch.layer & 1) || batch.low.x > high.x || batch.low.y > high.y ||
                batch.high.x < low.x || batch.high.y < low.y)
                continue;
            bool coversAll =
                batch.low.x <= low.x && batch.low.y <= low.y && batch.high.x >= high.x && batch.high.y >= high.y;
            // Clearing replaces a full-screen rectangle and hides all that came before, so the
            // batches waiting in `joined` are dropped undrawn. The color comes from the first
            // vertex, so this only works for plates that are opaque and have a single color.
            if (batch.isPlate && coversAll) {
                clear(ToColor(geometry.Vertices()[geometry.Indices()[batch.first]].factor));
                joined = {};
            } else if (joined.Joins(batch)) {
                joined.Add(batch);
            } else {
                DrawBatch(step, joined, surface);
                joined = batch;
            }
        }
        // Draws the last waiting batch. Batches cannot be joined across steps, because the next
        // step has its own vertex array and view.
        DrawBatch(step, joined, surface);
    }

    surface.CopyTo(framebuffer);
    // `ReadPixels` reads from the bound framebuffer, so the finished picture must be bound here.
    gl->glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
}

void Renderer::DrawBatch(const Step& step, const Geometry::Batch& batch, SmoothSurface& surface) {
    if (batch.count == 0)
        return;
    // A negative blur means a sharp batch. A blurred batch without a texture of its own blurs what
    // was drawn behind it. `ownTexture` is a slot, and 0 stands for none.
    bool isBlurred = batch.blur >= 0, isBehind = isBlurred && !batch.ownTexture;
    GLuint texture = isBehind ? CopyBehind(surface) : batch.ownTexture ? pictures->OwnTexture(batch.ownTexture) : 0;
    if (isBlurred && !blurred.shaders)
        blurred = MakeProgram("#define BLURRED\n");
    auto& program = isBlurred ? blurred : sharp;
    pictures->Bind(texture);
    program.shaders->bind();
    gl->glBindVertexArray(step.content->arrays);
    auto& view = step.view;
    // Scales world units to OpenGL's range from -1 to 1. At 108 pixels per unit and a height of
    // 1080, the factor is 0.2, so a point 5 units above the center lands on the upper edge.
    Vector2 scale = Vector2{2, 2} * view.pixelsPerUnit / view.size;
    program.shaders->setUniformValue(program.view, QVector4D(view.center.x, view.center.y, scale.x, scale.y));
    if (isBlurred) {
        // These calls affect the texture that `Bind` has just bound. The smaller levels are made
        // again for each blurred batch, because the texture may have new pixels since the last
        // time.
        gl->glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
        gl->glGenerateMipmap(GL_TEXTURE_2D_ARRAY);
        program.shaders->setUniformValue(program.radius, batch.blur);
        program.shaders->setUniformValue(program.behind, isBehind);
    }
    // OpenGL expects the offset in bytes: an index position of 6 becomes 24.
    gl->glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.count), GL_UNSIGNED_INT,
                       reinterpret_cast<void*>(batch.first * sizeof(std::uint32_t)));
}

// The texture is only replaced when the size changes, but the copy is made for every call, since
// batches drawn in between change the surface. `DrawBatch` continues drawing afterwards, so
// `CopyTo` must leave the surface bound as the drawing target.
GLuint Renderer::CopyBehind(SmoothSurface& surface) {
    if (behindSize != surface.Size()) {
        behindSize = surface.Size();
        if (!behindFramebuffer)
            gl->glGenFramebuffers(1, &behindFramebuffer);
        // OpenGL ignores the name 0, which `behind` has the first time.
        gl->glDeleteTextures(1, &behind);
        behind = pictures->MakeTexture(behindSize.width(), behindSize.height(), 1);
        gl->glBindFramebuffer(GL_DRAW_FRAMEBUFFER, behindFramebuffer);
        gl->glFramebufferTextureLayer(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, behind, 0, 0);
    }
    surface.CopyTo(behindFramebuffer);
    return behind;
}

Picture Renderer::ReadPixels(QSize size) {
    Picture picture{size.width(), size.height(), {}};
    picture.pixels.resize(static_cast<std::size_t>(picture.width) * picture.height);
    gl->glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    // Divides the colors by alpha again, with rounding: a channel of 64 with an alpha of 128
    // becomes (16320 + 64) / 128 = 128. Alpha 0 would divide by zero, and 255 needs no change. The
    // limit catches channels that are slightly larger than their alpha.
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
    Draw(steps, *pictureSurface, framebuffer);
    if (pixels)
        *pixels = ReadPixels(pictureSurface->Size());
    gl->glDeleteFramebuffers(1, &framebuffer);
}

bool Renderer::DrawTargets(const std::vector<Canvas*>& canvases) {
    bool changed = false;
    for (auto camera : Camera::InDrawingOrder()) {
        if (!camera->Target() || !camera->Target()->picture)
            continue;
        // Comes before collecting the steps, so that the triangles are built with the slot's
        // current texture.
        GLuint texture = pictures->MakeTarget(camera->Target());
        Steps steps;
        AddCamera(steps, *camera, canvases, camera->PixelSize());
        // A camera or texture that is new here gets an empty list. The new steps contain at least
        // a background, so the first comparison always leads to drawing.
        auto& shownBefore = shownInTargets[{camera, texture}];
        if (steps == shownBefore)
            continue;
        DrawInto(texture, steps);
        shownBefore = std::move(steps);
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
    // Starts with opaque black over the whole window, because there may be no camera. One unit is
    // one pixel here, and the origin is the lower left corner.
    Steps steps{{{size / 2, size, 1}, 0, {0, 0, 0, 1}, nullptr, 0}};
    auto cameras = Camera::InDrawingOrder();
    std::erase_if(cameras, [](auto camera) { return camera->Target() != nullptr; });
    auto isFixed = [](auto canvas) { return !canvas->GetCamera(); };
    // Splits the canvases into those before the first fixed one, the run of fixed ones, and the
    // rest. In the order A, B, F, G, C with F and G fixed, `fixed` points to F and `above` to C.
    // Fixed canvases must be adjacent, because `AddCanvases` skips those in the last group.
    auto fixed = std::ranges::find_if(canvases, isFixed), above = std::find_if_not(fixed, canvases.end(), isFixed);
    for (auto camera : cameras)
        AddCamera(steps, *camera, {canvases.begin(), fixed}, size);
    for (auto canvas : std::span(fixed, above)) {
        auto& content = ContentOf(*canvas, 1);
        steps.push_back({{size / 2, size, 1}, ~0u, {}, &content, content.serial});
    }
    // Leaves out the backgrounds, which would wipe out everything below.
    for (auto camera : cameras)
        AddCanvases(steps, *camera, {above, canvases.end()}, size);
    stillFrames = steps == shown ? stillFrames + 1 : 0;
    // This only queues pictures. `Refresh` redraws them in later frames and then reports a change,
    // so the window is drawn although the steps are equal.
    CheckSizes(steps);
    if (built > 100)
        Sweep();
    if (!changed && !grab && stillFrames > 0)
        return false;

    Draw(steps, *windowSurface, context.defaultFramebufferObject());
    shown = std::move(steps);
    // Empties `grab` before the call, so that the receiver can request another frame. The pixels
    // are read before the buffers are swapped, because the back buffer is undefined afterwards.
    if (grab)
        std::exchange(grab, nullptr)(ReadPixels(windowSurface->Size()));
    context.swapBuffers(&window);
    return true;
}

Picture Renderer::Render(const Camera& camera, int width, int height) {
    Activate(hidden);
    GLint limit = 0;
    gl->glGetIntegerv(GL_MAX_RENDERBUFFER_SIZE, &limit);
    if (width <= 0 || height <= 0 || width > limit || height > limit)
        throw std::invalid_argument("A picture of this size cannot be rendered.");
    pictures->Refresh();
    auto canvases = Canvas::InDrawingOrder();
    // Brings the pictures of other cameras up to date first, because the canvases may show them.
    DrawTargets(canvases);
    Vector2 size{float(width), float(height)};
    Steps steps;
    AddCamera(steps, camera, canvases, size);
    // There is no later frame in which pictures could become sharp, so they are enlarged at once.
    DemandPictures(steps);
    pictures->Enlarge();
    // Enlarged pictures may have moved to textures of their own, so collect the steps again.
    steps.clear();
    AddCamera(steps, camera, canvases, size);
    GLuint texture = pictures->MakeTexture(width, height, 1);
    Picture picture;
    DrawInto(texture, steps, &picture);
    gl->glDeleteTextures(1, &texture);
    return picture;
}

} // namespace Platform

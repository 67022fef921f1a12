#include "WidgetsProjectHandle.h"

#include "engine/draw/PictureCodec.h"
#include "engine/scene/World.h"
#include "engine/services/Saving.h"

namespace Kinetra {

using namespace Engine;

// The name of an empty file that exists while the preview picture is outdated. If the app ends before a new picture is
// saved, this file shows that the old picture has to be replaced.
constexpr std::string_view outdatedMark = "controller-preview.outdated";

void WidgetsProjectHandle::Open(Programming::ProjectFolderPtr newFolder, ILayoutSpace& newLayoutSpace,
                                WidgetFactory& newFactory) {
    folder = std::move(newFolder);
    layoutSpace = &newLayoutSpace;
    factory = &newFactory;
    auto items = WidgetMapReader::Read(*folder);
    WidgetConfigurationReader::Upgrade(*folder, items);
    widgets = std::make_unique<WidgetPersistence>(items);
    for (auto& definition : widgets->Definitions())
        Instantiate(definition);
}

void WidgetsProjectHandle::Instantiate(const WidgetDefinitionPtr& definition) {
    auto widget = factory->Create(definition->Item().WidgetId);
    if (!widget)
        return; // a widget of an unknown kind is not shown, but its file is kept for newer versions of the app
    widget->Definition = definition;
    widget->BindToChannel(definition->Item().ChannelId);
    layoutSpace->Place(*widget);
    live.emplace_back(widget);
    widget->Initialize();
}

void WidgetsProjectHandle::AddWidget(int widgetId, const WidgetCreationOptions& options) {
    Instantiate(widgets->Create(widgetId, options));
}

void WidgetsProjectHandle::RemoveWidget(const Common::Guid& removed) {
    widgets->Delete(removed);
    for (auto& widget : std::vector(live))
        if (widget && widget->Definition->GetGuid() == removed)
            layoutSpace->Remove(*widget);
    std::erase_if(live, [](auto& widget) { return !widget; });
}

void WidgetsProjectHandle::ClearWidgets() {
    for (auto& widget : std::exchange(live, {}))
        if (widget)
            layoutSpace->Remove(*widget);
}

void WidgetsProjectHandle::SaveMap() {
    auto save = [this] {
        WidgetMapWriter::Write(widgets->Items(), *folder);
        if (widgets->IsStored)
            return;
        if (!folder->FileExists(outdatedMark))
            folder->SaveText(outdatedMark, "");
        // Saves the new date now, because the app may be killed. The lobby sorts the activities by this date.
        if (Info) {
            Info->UpdateModificationDate();
            Info->SaveToDisk();
        }
    };
    widgets->IsStored =
        folder->SaveStrategy() != Programming::SaveStrategy::NormalSave || GuardSaving("saving the control pad", save);
    // After a failure, tries again 10 seconds later than usual, because a full disk is not fixed at once.
    unsavedSeconds = widgets->IsStored ? 0 : -10;
}

void WidgetsProjectHandle::SaveWholeMap() {
    Guard("the last widgets of the control pad", [this] { Saving(); });
    SaveMap();
}

void WidgetsProjectHandle::SavePreview() {
    bool isCurrent = !widgets->IsDirty && folder->FileExists(WidgetConstants::ControllerPreview) &&
                     !folder->FileExists(outdatedMark);
    if (isCurrent || folder->SaveStrategy() != Programming::SaveStrategy::NormalSave)
        return;
    if (preview.valid())
        WritePreview();
    if (auto sprite = layoutSpace->GeneratePreview())
        preview = std::async(std::launch::async,
                             [picture = sprite->picture] { return IPictureCodec::Current().EncodePng(*picture); });
}

void WidgetsProjectHandle::WritePreview() {
    GuardSaving("saving the picture of the control pad", [this] {
        folder->SaveBinaryData(WidgetConstants::ControllerPreview, preview.get());
        if (folder->FileExists(outdatedMark))
            folder->DeleteFile(outdatedMark);
    });
}

void WidgetsProjectHandle::Update() {
    // Saves soon after each change, so that a crash loses hardly any work. The delay lets the animation of a dropped
    // widget end first, because writing blocks the frame.
    constexpr float rest = 0.3f;
    if (!widgets->IsStored) {
        unsavedSeconds += Time().DeltaTime();
        if (unsavedSeconds > rest)
            SaveMap();
    }
    if (preview.valid() && preview.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        WritePreview();
    if (preview.valid())
        return;
    for (auto& action : std::exchange(afterPreview, {}))
        action();
}

void WidgetsProjectHandle::Quitting() {
    SaveWholeMap();
    SavePreview();
    if (preview.valid())
        WritePreview();
}

void WidgetsProjectHandle::Save(Programming::ProjectLifespan::SaveOptions options, Action onDone) {
    SaveWholeMap();
    if (options.GenerateThumbnail)
        SavePreview();
    Program->Save(options, [self = Ref(this), onDone = std::move(onDone)] {
        if (onDone && self)
            self->afterPreview.push_back(onDone);
        else if (onDone)
            onDone();
    });
}

void WidgetsProjectHandle::Close(Action onDone) {
    bool isClosing = whenClosed != nullptr;
    if (!isClosing)
        whenClosed = std::make_shared<std::vector<Action>>();
    if (onDone)
        whenClosed->push_back(std::move(onDone));
    if (isClosing)
        return;
    auto finish = [self = Ref(this), callbacks = whenClosed] {
        if (self) {
            self->ClearWidgets();
            self->GetObject().Destroy();
        }
        for (auto& callback : std::exchange(*callbacks, {}))
            Guard("closing an activity", callback);
    };
    auto close = [self = Ref(this), finish] {
        if (!self)
            return finish();
        self->Program->Close([self, finish] {
            if (self)
                self->afterPreview.push_back(finish);
            else
                finish();
        });
    };
    SaveWholeMap();
    SavePreview();
    // Saves everything before closing. Otherwise the screen would be empty during saving, because closing removes the
    // pad and the program.
    Program->Save({.Force = widgets->IsDirty, .GenerateThumbnail = true}, close);
}

WidgetsProjectHandle* QbeBridgeFacade::OpenProject(const Programming::ProjectInfo& project,
                                                   const OpenProjectOptions& options) const {
    auto& handle = World::Current().Scene().AddChild("Open activity").Add<WidgetsProjectHandle>();
    try {
        // Opens the widgets first, so that no program stays open if they cannot be read.
        handle.Open(project.ProjectLocation, layoutSpace, factory);
        handle.Program = projects.OpenProject(project, options.OnClose, options.IsUpgradeAllowed);
    } catch (...) {
        handle.ClearWidgets();
        handle.GetObject().Destroy();
        throw;
    }
    if (handle.Program) {
        handle.Info = handle.Program->Info();
        return &handle;
    }
    handle.ClearWidgets();
    handle.GetObject().Destroy();
    return nullptr;
}

} // namespace Kinetra

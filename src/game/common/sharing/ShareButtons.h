#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

/// A button that takes a picture of the screen and offers to keep it. While the screen is recorded, its panel
/// shows the last seconds, and a touch of that ends the recording and shows all of it.
class SimpleShareButton final : public Engine::Component {
public:
    static const Engine::Type<SimpleShareButton> type;

    // To try out the recorder, by keys beside this one for example.
    void TestRecord();
    /// Time runs faster in that film.
    void TestFasterRecord();
    void TestStop();

private:
    void OnStart() override;
    void TellErrors();
    void ShowThumbnail();

    // Saved. A button too, with a RawImage below it or on it.
    Engine::Ref<Engine::SceneObject> panel;

    // This run only.
    Engine::Ref<Engine::RawImage> image;
    int thumbnailIndex = 0;
    bool isShown = false;
};

/// Says which film the buttons of its scene show that have no link of their own.
class PlayYoutubeURL final : public Engine::Component {
public:
    static const Engine::Type<PlayYoutubeURL> type;
    std::string URL;  // Saved.
};

/// A button that shows a film from the web: see VideoPlayer for what may stand behind the link.
class PlayYoutubeButton final : public Engine::Component {
public:
    static const Engine::Type<PlayYoutubeButton> type;

private:
    void OnStart() override;
    std::string URL;  // Saved.
};

/// A button that begins to record the screen, and ends it.
class RecordButton final : public Engine::Component {
public:
    static const Engine::Type<RecordButton> type;

private:
    void OnStart() override;
};

#include "zelk/ui/scripts/AsyncUtil.h"

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/ui/Text.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/time/TimeScaleManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {
namespace {

/// Withdraws a request at the end of the scope.
struct Requested {
    std::shared_ptr<IControlToken> token;
    explicit Requested(std::shared_ptr<IControlToken> token) : token(std::move(token)) {}
    Requested(const Requested&) = delete;
    ~Requested() { token->Dispose(); }
};

/// Remembers whether the world was touched.
class TouchMonitor final : public Object {
public:
    static const Type<TouchMonitor> type;
    static const Ref<TouchMonitor>& Instance() { return SingletonUtil::Require<TouchMonitor>(); }
    TouchMonitor() {
        ScreenTouchPanel::Instance()->OnSingleUpOrCancel().Subscribe(
            this, [this](const TouchEventData&) { touched = true; });
    }

    bool CheckTouched() { return std::exchange(touched, false); }
    bool IsTouched() const { return touched; }

private:
    bool touched = false;
};
const Type<TouchMonitor> TouchMonitor::type{"Zelk::AsyncUtil2.TouchMonitor", Object::type};

Task<> Fade(float from, float to, float sec, CancellationToken token) {
    const Ref<ScreenFadeUnderUI>& shade = ScreenFadeUnderUI::Instance();
    if (sec <= 0) {
        shade->SetAlpha(to);
        co_return;
    }
    for (float alpha = from;; co_await Yield(token)) {
        alpha += (to - from) * Time::Delta() / sec;
        shade->SetAlpha(alpha);
        if (to > from ? alpha >= to : alpha <= to) co_return;
    }
}

Task<> RunCovered(Function<Task<>()> function) {
    Requested mark(LoadingMark::Instance()->Register(true));
    Requested cover(ScreenCover::Instance()->Register(0, true));
    co_await function();
}

/// In seconds.
constexpr float timeOfLetter = .01f;
/// Letters of Japanese stand for themselves, others are shown in words.
constexpr char32_t firstLoneLetter = 512;
constexpr int longestWord = 21;

/// Takes the letters that appear together off a text, and answers how many they are.
int TakeChunk(std::string_view& rest) {
    auto isAlone = [](char32_t letter) {
        return letter >= firstLoneLetter || letter == ' ' || letter == '\n';
    };
    if (isAlone(TakeCodePoint(rest))) return 1;
    for (int count = 1;; count++) {
        std::string_view after = rest;
        if (rest.empty() || count == longestWord || isAlone(TakeCodePoint(after))) return count;
        rest = after;
    }
}

Task<> ShowPages(Ref<Text> text, std::string textString, Function<bool()> skip, Function<bool()> finish,
                 CancellationToken token) {
    // The next text is seen at once, also when this one is broken off.
    struct Revealed {
        Ref<Text> text;
        ~Revealed() {
            if (text) text->SetMaxVisibleCharacters(-1);
        }
    } revealed{text};
    for (int page = 0;; page++) {
        int count = TextUtil::SetTextSegment(text, textString, page);
        if (page > 0 && count == 0) co_return;
        text->SetMaxVisibleCharacters(0);
        double next = Time::UnscaledNow();
        bool isSkipped = false;
        for (int i = 0; i < count && !isSkipped; i++, next += timeOfLetter) {
            while (Time::UnscaledNow() < next && !isSkipped) {
                text->SetMaxVisibleCharacters(i);
                co_await Yield(token);
                isSkipped = skip();
            }
        }
        text->SetMaxVisibleCharacters(count);
        while (!finish()) co_await Yield(token);
    }
}

Task<> ShowWords(Ref<SceneObject> text, std::string textString, Function<bool()> skip,
                 Function<bool()> finish, CancellationToken token) {
    std::string_view rest = textString;
    std::size_t shown = 0;
    double next = Time::UnscaledNow();
    bool isSkipped = false;
    while (!rest.empty() && !isSkipped) {
        if (rest.front() == '<') {
            std::size_t end = rest.find('>');
            if (end == std::string_view::npos) break;
            rest.remove_prefix(end + 1);
            continue;
        }
        int count = TakeChunk(rest);
        while (Time::UnscaledNow() < next && !isSkipped) {
            TextUtil::SetText(text, std::string_view(textString).substr(0, shown));
            co_await Yield(token);
            isSkipped = skip();
        }
        next += float(count) * timeOfLetter;
        shown = textString.size() - rest.size();
    }
    TextUtil::SetText(text, textString);
    while (!finish()) co_await Yield(token);
    // Others may have written there meanwhile.
    TextUtil::SetText(text, textString);
}

}  // namespace

Task<> AsyncUtil::WaitForTouch() {
    Requested cover(ScreenGuard::Instance()->Register(0, true));
    co_await First(ScreenGuard::Instance()->OnClicked());
}

Task<> AsyncUtil::WaitTween(Tween tween, CancellationToken token) {
    struct Killed {
        Tween tween;
        ~Killed() { tween.Kill(); }
    } killed{tween};
    while (tween.IsPlaying()) co_await Yield(token);
}

Task<> AsyncUtil::ChangeTimeScale(float scale, float sec, CancellationToken token) {
    auto request = TimeScaleManager::Instance()->Register({.timeScale = scale}, true);
    Requested withdrawn(request);
    // A clock that stands still would never end this.
    if (scale <= 0) co_return co_await WaitSecUnscaled(sec, token);
    request->SetLifetime(sec);
    co_await WaitWhile([request] { return request->Enabled(); }, token);
}

Task<> AsyncUtil::Fadein(float sec, CancellationToken token) { return Fade(1, 0, sec, std::move(token)); }
Task<> AsyncUtil::Fadeout(float sec, CancellationToken token) { return Fade(0, 1, sec, std::move(token)); }

Task<> AsyncUtil::ChangeCamera(Ref<VirtualCamera> camera, float sec, CancellationToken token) {
    VirtualCameraManager::Instance()->SetDefaultBlendTime(sec);
    VirtualCameraManager::Instance()->SetTopPriority(camera);
    co_await WaitSecUnscaled(sec, token);
}

void AsyncUtil2::AsyncForgetWithScreenCover(const Ref<Component>& component, Function<Task<>()> function) {
    AsyncForget(component, [function] { return RunCovered(function); });
}

Task<> AsyncUtil2::WaitTouch(CancellationToken token) {
    TouchMonitor::Instance()->CheckTouched();
    co_await WaitUntil([] { return TouchMonitor::Instance()->IsTouched(); }, token);
}

Task<> AsyncUtil2::Transition(std::string name, CancellationToken token) {
    const Ref<SceneTransitionManager>& transitions = SceneTransitionManager::Instance();
    transitions->Execute(name);
    co_await WaitWhile([transitions] { return transitions->IsTransitionNow(); }, token);
}

Task<> AsyncUtil2::PlayText2(Ref<SceneObject> text, std::string textString, Function<bool()> skip,
                             Function<bool()> finish, CancellationToken token) {
    Ref<Text> shown = text->TryGetComponent<Text>();
    return shown
               ? ShowPages(shown, std::move(textString), std::move(skip), std::move(finish), std::move(token))
               : ShowWords(text, std::move(textString), std::move(skip), std::move(finish), std::move(token));
}

Task<> AsyncUtil2::PlayText(Ref<SceneObject> panel, Ref<SceneObject> text, std::string textString,
                            CancellationToken token) {
    UIAnimUtil::UIAnimIn(panel);
    TouchMonitor::Instance()->CheckTouched();
    auto isTouched = [] { return TouchMonitor::Instance()->CheckTouched(); };
    co_await PlayText2(text, std::move(textString), isTouched, isTouched, std::move(token));
    UIAnimUtil::UIAnimOut(panel, .05f);
}

Task<> AsyncUtil2::PlayText(Ref<SceneObject> text, std::string textString, CancellationToken token) {
    TouchMonitor::Instance()->CheckTouched();
    return PlayText2(
        text, std::move(textString), [] { return TouchMonitor::Instance()->CheckTouched(); },
        [] { return true; }, std::move(token));
}

}  // namespace Zelk

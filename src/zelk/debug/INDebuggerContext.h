#pragma once

#include <algorithm>
#include <optional>

#include "engine/assets/AssetBundle.h"
#include "engine/base/Task.h"
#include "zelk/json_datamap/json/JsonBuilder.h"

namespace Zelk {

enum class NDebuggerContentType : std::int32_t {
    ImageXIcon,
    ImageJpeg,
    ImageGif,
    ImagePng,
    TextHtml,
    TextCss,
    ApplicationJavascript,
    ApplicationOctetStream,
    ApplicationJson,
    TextPlain,
};

/// The parameters of a request, by name. A name may have several values.
struct NDebuggerParameters {
    std::vector<std::pair<std::string, std::string>> values;

    /// All values of the name, joined by commas.
    std::optional<std::string> TryGet(std::string_view name) const;
    std::optional<std::vector<std::string>> TryGetAll(std::string_view name) const;
};

/// One request to a debugger server inside the running game, and the way to answer it. The server is up to
/// whoever needs one; its handlers answer with the functions of INDebuggerContextExt.
class INDebuggerContext {
public:
    /// Sends the next bytes of an answer.
    using Stream = Function<Task<>(std::string)>;
    virtual ~INDebuggerContext() = default;

    virtual void HideUI() = 0;
    virtual Task<Ref<AssetBundle>> GetAssetBundleAsync() = 0;
    virtual const NDebuggerParameters& GetParameters() const = 0;
    /// Announces so many bytes, then calls `callback` once to send them.
    virtual Task<> ReturnAsync(Function<Task<>(Stream)> callback, std::size_t dataLength,
                               NDebuggerContentType contentType) = 0;
};

/// What handlers of requests do with them:
///
///     int layout = GetParameter(*context, "layout", 1);
///     co_await ReturnSerializedJsonAsync(context, Describe(layout));
///
/// What fails is thrown where the task is waited for.
namespace INDebuggerContextExt {

using Context = std::shared_ptr<INDebuggerContext>;

namespace Detail {
bool Parse(std::string_view text, bool& value);
bool Parse(std::string_view text, std::int32_t& value);
bool Parse(std::string_view text, std::int64_t& value);
bool Parse(std::string_view text, float& value);
bool Parse(std::string_view text, double& value);
bool Parse(std::string_view text, std::string& value);
}  // namespace Detail

/// The default when there is no such parameter, or it is of another kind.
template <class T>
T GetParameter(const INDebuggerContext& context, std::string_view name, T defaultValue) {
    if (auto text = context.GetParameters().TryGet(name)) Detail::Parse(*text, defaultValue);
    return defaultValue;
}
inline std::string GetParameter(const INDebuggerContext& context, std::string_view name,
                                const char* defaultValue) {
    return GetParameter(context, name, std::string(defaultValue));
}
/// All values of the name. One of another kind is replaced by the default at its place.
template <class T>
std::vector<T> GetParameter(const INDebuggerContext& context, std::string_view name,
                            std::vector<T> defaultValue) {
    auto texts = context.GetParameters().TryGetAll(name);
    if (!texts) return defaultValue;
    defaultValue.resize(texts->size());
    for (std::size_t i = 0; i < texts->size(); i++) {
        T value = defaultValue[i];
        Detail::Parse((*texts)[i], value);
        defaultValue[i] = value;
    }
    return defaultValue;
}

/// By the ending of a file's name, in small letters.
NDebuggerContentType GetFileType(std::string_view path);
/// As browsers know it, like "image/png".
std::string_view GetFileType(NDebuggerContentType contentType);

Task<> ReturnAsync(Context context, std::string data, NDebuggerContentType contentType);
/// Any file.
Task<> ReturnFileAsync(Context context, std::string path);
// For paths that come with a request. Those that lead out of the content throw an ArgumentError.
/// A text of the content by its name, with or without the ending.
Task<> ReturnResourcesAssetsAsync(Context context, std::string path);
/// A file below the program's content folder.
Task<> ReturnStreamingAssetsAsync(Context context, std::string path);

template <class T>
Task<> ReturnSerializedJsonAsync(Context context, T value,
                                 NDebuggerContentType contentType = NDebuggerContentType::ApplicationJson) {
    return ReturnAsync(std::move(context), JsonBuilder().Build(value).ToString(), contentType);
}

}  // namespace INDebuggerContextExt

}  // namespace Zelk

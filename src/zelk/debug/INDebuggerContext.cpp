/*
 * Reads the parameters of a request and answers it with text or files. TryGet and TryGetAll find
 * values by name, and the Parse overloads turn text into typed values. The Return functions build
 * on each other: each finds its content and a type by the ending of the path, and all end in the
 * first ReturnAsync, which hands the context a writer, the length and the type. Both functions for
 * assets send the path through Below first.
 */
#include "zelk/debug/INDebuggerContext.h"

#include <filesystem>

#include "engine/assets/TextAsset.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "zelk/core/lookups/CargonUtil.h"

namespace Zelk {
namespace {

namespace fs = std::filesystem;
using enum NDebuggerContentType;

constexpr std::pair<std::string_view, NDebuggerContentType> fileTypes[] = {
    {".ico", ImageXIcon},       {".jpg", ImageJpeg}, {".jpeg", ImageJpeg},
    {".gif", ImageGif},         {".png", ImagePng},  {".htm", TextHtml},
    {".html", TextHtml},        {".css", TextCss},   {".js", ApplicationJavascript},
    {".json", ApplicationJson},
};
/// In the order of NDebuggerContentType. Written so that nobody takes one for the id of a text.
constexpr std::string_view mimeTexts[] = {
    "image/x-icon",
    "image/jpeg",
    "image/gif",
    "image/png",
    R"(text/html)",
    R"(text/css)",
    "application/javascript",
    "application/octet-stream",
    "application/json",
    R"(text/plain)",
};

/// The path of a request below a folder. Links are followed, so that none leads out of it.
fs::path Below(const fs::path& folder, const std::string& path) {
    // The weak form also takes a path whose last parts do not exist, so a missing file is reported
    // later, by whoever reads it.
    fs::path root = fs::weakly_canonical(folder), whole = fs::weakly_canonical(root / path);
    // Compares part by part, so the folder "web" does not match "web2", as it would by letters. An
    // absolute path replaces the root when joined, and fails here unless it leads below it.
    if (std::ranges::mismatch(root, whole).in1 != root.end())
        throw ArgumentError("'" + path + "' leads out of the content.");
    return whole;
}

}  // namespace

// Several values become one text: 1 and 2 under the same name give "1,2". A parameter with an
// empty value gives empty text, a missing one nothing.
std::optional<std::string> NDebuggerParameters::TryGet(std::string_view name) const {
    auto all = TryGetAll(name);
    return all ? std::optional(Join(*all, ",")) : std::nullopt;
}

std::optional<std::vector<std::string>> NDebuggerParameters::TryGetAll(std::string_view name) const {
    std::vector<std::string> found;
    for (const auto& [each, value] : values)
        if (each == name) found.push_back(value);
    return found.empty() ? std::nullopt : std::optional(std::move(found));
}

namespace INDebuggerContextExt {

bool Detail::Parse(std::string_view text, bool& value) {
    // Only these two words count, in any case and with space around them; "1" is refused. On
    // failure the value stays as it was.
    bool isTrue = EqualsIgnoringCase(Trim(text), "true");
    if (!isTrue && !EqualsIgnoringCase(Trim(text), "false")) return false;
    value = isTrue;
    return true;
}
bool Detail::Parse(std::string_view text, std::int32_t& value) {
    std::int64_t wide = 0;
    // Read wide first, to notice what does not fit: 3000000000 would turn into -1294967296,
    // differs and is refused.
    if (!ParseNumber(Trim(text), wide) || wide != std::int32_t(wide)) return false;
    value = std::int32_t(wide);
    return true;
}
bool Detail::Parse(std::string_view text, std::int64_t& value) { return ParseNumber(Trim(text), value); }
bool Detail::Parse(std::string_view text, float& value) { return ParseNumber(Trim(text), value); }
bool Detail::Parse(std::string_view text, double& value) { return ParseNumber(Trim(text), value); }
bool Detail::Parse(std::string_view text, std::string& value) {
    // Taken as it is, with its spaces, so this one cannot fail.
    value = text;
    return true;
}

NDebuggerContentType GetFileType(std::string_view path) {
    std::string ending = fs::path(path).extension();
    // Compares exactly, with the dot: "page.html" is TextHtml, while "page.HTML" or a name without
    // an ending falls to ApplicationOctetStream.
    auto found = std::ranges::find(fileTypes, ending, [](const auto& type) { return type.first; });
    return found == std::end(fileTypes) ? ApplicationOctetStream : found->second;
}

std::string_view GetFileType(NDebuggerContentType contentType) {
    auto place = std::size_t(contentType);
    // A value outside the table is sent as plain bytes; a negative one becomes huge as std::size_t
    // and ends there too.
    return mimeTexts[place < std::size(mimeTexts) ? place : std::size_t(ApplicationOctetStream)];
}

Task<> ReturnAsync(Context context, std::string data, NDebuggerContentType contentType) {
    // Taken before the call, since the order of arguments is open: after the move into the lambda,
    // the size could be 0.
    std::size_t length = data.size();
    co_await context->ReturnAsync(
        [data = std::move(data)](const INDebuggerContext::Stream& stream) { return stream(data); }, length,
        contentType);
}

Task<> ReturnFileAsync(Context context, std::string path) {
    co_await ReturnAsync(std::move(context), Files::Read(path), GetFileType(path));
}

Task<> ReturnResourcesAssetsAsync(Context context, std::string path) {
    // Called for its exception alone; the assets are loaded by the path as given.
    Below(Assets::FolderOfProgram(), path);
    Ref<TextAsset> text = co_await CargonUtil::LoadAsset<TextAsset>(path);
    // Second try without the ending, "help/index" for "help/index.html". The type still comes from
    // the full path, so it remains TextHtml.
    if (!text) text = co_await CargonUtil::LoadAsset<TextAsset>(fs::path(path).replace_extension());
    if (!text) throw IoError("There is no text '" + path + "'.");
    co_await ReturnAsync(std::move(context), text->Content(), GetFileType(path));
}

Task<> ReturnStreamingAssetsAsync(Context context, std::string path) {
    co_await ReturnFileAsync(std::move(context), Below(Assets::FolderOfProgram(), path));
}

}  // namespace INDebuggerContextExt

}  // namespace Zelk

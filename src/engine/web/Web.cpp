/*
 * Fetches a file over http or https with libcurl and returns its bytes as one string. Get makes a
 * request of its own for each call and blocks in curl_easy_perform, which calls Append for the
 * pieces that arrive and Tell for the progress.
 */
#include "engine/web/Web.h"

#include <curl/curl.h>

#include <memory>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

constexpr std::size_t mostBytes = 64 << 20;

// The sum is checked before a piece is added, so the content may reach mostBytes exactly but never
// pass it.
std::size_t Append(const char* bytes, std::size_t /*one*/, std::size_t count, void* target) {
    std::string& content = *static_cast<std::string*>(target);
    // Anything but `count` ends the transfer.
    if (content.size() + count > mostBytes) return 0;
    content.append(bytes, count);
    return count;
}

// The total is 0 while the length is unknown; the progress then stays as it was. Returning
// anything but 0 would end the transfer.
int Tell(void* progress, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    if (total > 0) *static_cast<std::atomic<float>*>(progress) = float(double(now) / double(total));
    return 0;
}

}  // namespace

std::string Web::Get(const std::string& link, const WebOptions& options) {
    // Once, before any request; safe on any thread as a static.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> request(curl_easy_init(), curl_easy_cleanup);
    if (started != CURLE_OK || !request) throw IoError(link + ": requests cannot be made");
    std::string content;
    curl_easy_setopt(request.get(), CURLOPT_URL, link.c_str());
    curl_easy_setopt(request.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request.get(), CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(request.get(), CURLOPT_MAXREDIRS, long(options.redirectLimit));
    // Without this, a 404 would count as success and its page be returned as the file.
    curl_easy_setopt(request.get(), CURLOPT_FAILONERROR, 1L);
    // Keeps libcurl from using signals for its timeouts, which do not go well with threads.
    curl_easy_setopt(request.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request.get(), CURLOPT_TIMEOUT, long(options.timeout));
    curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, Append);
    curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &content);
    if (options.progress) {
        curl_easy_setopt(request.get(), CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(request.get(), CURLOPT_XFERINFOFUNCTION, Tell);
        curl_easy_setopt(request.get(), CURLOPT_XFERINFODATA, options.progress);
    }
    if (CURLcode result = curl_easy_perform(request.get()); result != CURLE_OK)
        throw IoError(link + ": " + curl_easy_strerror(result));
    return content;
}

}  // namespace Engine

#include "engine/system/http.h"
#include <curl/curl.h>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <map>
#include <mutex>
#include <thread>
#include "engine/system/codecs.h"
#include "engine/system/main_thread.h"
#include "engine/system/plain_text.h"

namespace {
constexpr int kRedirects = 5;
constexpr long kConnectSeconds = 15;
using Steady = std::chrono::steady_clock;

// A request and its response. Until the response is posted, only the network thread uses it; the main thread only
// accesses the atomic members.
struct Exchange {
    std::uint64_t id = 0;
    HttpRequest request;
    HttpResponse answer;
    std::atomic<bool> aborted = false;
    std::atomic<std::int64_t> received = 0, expected = 0;

    CURL* easy = nullptr;
    curl_slist* headers = nullptr;
    curl_mime* parts = nullptr;
    std::string body, error = std::string(CURL_ERROR_SIZE, '\0');
    std::optional<Steady::time_point> end;
    int redirects = 0;
    const char* refused = nullptr;  // The reason why we rejected the request or response.

    ~Exchange() { Clear(); }
    void Clear() {
        curl_easy_cleanup(std::exchange(easy, nullptr));
        curl_mime_free(std::exchange(parts, nullptr));
        curl_slist_free_all(std::exchange(headers, nullptr));
    }
};
using Shared = std::shared_ptr<Exchange>;

std::size_t OnBytes(char* bytes, std::size_t, std::size_t size, void* to) {
    auto& e = *static_cast<Exchange*>(to);
    if (size > e.request.most - e.answer.body.size()) {
        e.refused = "the response is too large";
        return 0;
    }
    e.answer.body.append(bytes, size);
    e.received = static_cast<std::int64_t>(e.answer.body.size());
    return size;
}

std::size_t OnHeader(char* bytes, std::size_t, std::size_t size, void* to) {
    auto& e = *static_cast<Exchange*>(to);
    const std::string_view line(bytes, size);
    // Each response begins with "HTTP/". Removes the headers of an earlier response, such as a proxy's.
    if (line.starts_with("HTTP/")) e.answer.headers = {};
    else if (const auto colon = line.find(':'); colon != line.npos)
        e.answer.headers.Set(line.substr(0, colon), std::string(Trimmed(line.substr(colon + 1))));
    return size;
}

int OnProgress(void* to, curl_off_t expected, curl_off_t, curl_off_t, curl_off_t) {
    auto& e = *static_cast<Exchange*>(to);
    e.expected = expected;
    return e.aborted ? 1 : 0;
}

bool IsOneLine(std::string_view text) {
    return std::none_of(text.begin(), text.end(), [](char c) { return c == '\r' || c == '\n' || c == '\0'; });
}

void SetBody(Exchange& e) {
    const HttpRequest& r = e.request;
    if (r.method == "HEAD") {
        curl_easy_setopt(e.easy, CURLOPT_NOBODY, 1L);
        return;
    }
    if (r.method == "GET") return;
    const auto is_bytes = [](const HttpRequest::Field& f) { return f.value && f.bytes; };
    if (r.form && (r.multipart || std::any_of(r.form->begin(), r.form->end(), is_bytes))) {
        e.parts = curl_mime_init(e.easy);
        for (const auto& field : *r.form) {
            if (!field.value) continue;
            curl_mimepart* part = curl_mime_addpart(e.parts);
            curl_mime_name(part, field.name.c_str());
            curl_mime_data(part, field.value->data(), field.value->size());
            if (!field.bytes) continue;
            curl_mime_filename(part, (field.name + ".bin").c_str());
            curl_mime_type(part, "application/octet-stream");
        }
        curl_easy_setopt(e.easy, CURLOPT_MIMEPOST, e.parts);
    } else {
        e.body = r.body;
        if (r.form) {
            e.body.clear();
            for (const auto& field : *r.form)
                if (field.value)
                    e.body += (e.body.empty() ? "" : "&") + Codecs::UrlEncode(field.name) + '=' +
                              Codecs::UrlEncode(*field.value);
        } else e.request.headers.AddMissing("Content-Type", "application/octet-stream");
        curl_easy_setopt(e.easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(e.body.size()));
        curl_easy_setopt(e.easy, CURLOPT_POSTFIELDS, e.body.data());
    }
    if (r.method != "POST") curl_easy_setopt(e.easy, CURLOPT_CUSTOMREQUEST, r.method.c_str());
}

// Returns false if a header is invalid, for example if a line break in it would add another header.
bool SetHeaders(Exchange& e) {
    e.headers = curl_slist_append(nullptr, "Expect:");  // Don't wait for "100 Continue" before sending the body.
    for (const auto& [name, value] : e.request.headers) {
        if (name.empty() || !IsOneLine(name) || name.find(':') != name.npos || (value && !IsOneLine(*value)))
            return false;
        const bool sent = value && !value->empty();
        e.headers = curl_slist_append(e.headers, (name + (sent ? ": " + *value : ":")).c_str());
    }
    curl_easy_setopt(e.easy, CURLOPT_HTTPHEADER, e.headers);
    return true;
}

// Returns false if the request is invalid. Each request needs a new curl handle: libcurl 7.88 doesn't work correctly if
// a handle still has headers of an earlier response.
bool Prepare(Exchange& e) {
    e.Clear();
    if (!IsOneLine(e.request.url) || !IsOneLine(e.request.method)) return false;
    e.easy = curl_easy_init();
    curl_easy_setopt(e.easy, CURLOPT_URL, e.request.url.c_str());
    curl_easy_setopt(e.easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(e.easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(e.easy, CURLOPT_QUICK_EXIT, 1L);  // Otherwise, timeouts wait until the name server responds.
    // A proxy can't reach a server on this machine.
    if (e.request.url.starts_with("http://127.0.0.1")) curl_easy_setopt(e.easy, CURLOPT_PROXY, "");
    curl_easy_setopt(e.easy, CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
    curl_easy_setopt(e.easy, CURLOPT_ERRORBUFFER, e.error.data());
    curl_easy_setopt(e.easy, CURLOPT_WRITEFUNCTION, &OnBytes);
    curl_easy_setopt(e.easy, CURLOPT_WRITEDATA, &e);
    curl_easy_setopt(e.easy, CURLOPT_HEADERFUNCTION, &OnHeader);
    curl_easy_setopt(e.easy, CURLOPT_HEADERDATA, &e);
    curl_easy_setopt(e.easy, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(e.easy, CURLOPT_XFERINFOFUNCTION, &OnProgress);
    curl_easy_setopt(e.easy, CURLOPT_XFERINFODATA, &e);
    curl_easy_setopt(e.easy, CURLOPT_PRIVATE, &e);
    SetBody(e);
    if (e.request.timeout > 0 && !e.end)
        e.end = Steady::now() +
                std::chrono::duration_cast<Steady::duration>(std::chrono::duration<double>(e.request.timeout));
    return SetHeaders(e);
}

// Returns scheme, host and port: they are equal if two URLs lead to the same server.
std::string Origin(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), &curl_url_cleanup);
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return {};
    std::string origin;
    for (const auto part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
        char* text = nullptr;
        if (curl_url_get(parts.get(), part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK) origin += std::string(text) + ' ';
        curl_free(text);
    }
    return origin;
}

// Changes the request to follow a redirect. Returns false if there is none to follow, or if it isn't allowed. Headers
// and body are only meant for the first server: they are never sent to another one.
bool Redirected(Exchange& e) {
    char* to = nullptr;
    curl_easy_getinfo(e.easy, CURLINFO_REDIRECT_URL, &to);
    if (!to || e.aborted || !e.request.follows) return false;
    const bool same_server = Origin(to) == Origin(e.request.url);
    const bool repeats = e.answer.status == 307 || e.answer.status == 308;
    const bool has_body = e.request.method != "GET" && e.request.method != "HEAD";
    if (++e.redirects > kRedirects) e.refused = "redirected too often";
    else if (has_body && repeats && !same_server) e.refused = "redirected to another server";
    if (e.refused) return false;
    e.request.url = to;
    if (!same_server) e.request.headers = {};
    if (has_body && !repeats) e.request.method = "GET";
    e.answer = {};
    e.received = 0;
    return true;
}

void Answer(Shared e);  // Passes the response to the main thread.

class Network {
public:
    Network() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi_ = curl_multi_init();
        thread_ = std::thread([this] { Loop(); });
    }
    ~Network() {
        stop_ = true;
        curl_multi_wakeup(multi_);
        thread_.join();
        for (auto& [easy, e] : running_) curl_multi_remove_handle(multi_, easy);
        running_.clear();
        curl_multi_cleanup(multi_);
    }
    void Add(Shared e) {
        {
            const std::lock_guard lock(mutex_);
            added_.push_back(std::move(e));
        }
        curl_multi_wakeup(multi_);
    }
    void Wake() { curl_multi_wakeup(multi_); }

private:
    void Loop() {
        while (!stop_) {
            Begin();
            int count = 0;
            curl_multi_perform(multi_, &count);
            while (const CURLMsg* m = curl_multi_info_read(multi_, &count))
                if (m->msg == CURLMSG_DONE) End(m->easy_handle, m->data.result);
            EndAborted();
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
    }
    void Begin() {
        std::vector<Shared> added;
        {
            const std::lock_guard lock(mutex_);
            added.swap(added_);
        }
        for (Shared& e : added) Start(std::move(e));
    }
    void Start(Shared e) {
        if (!Prepare(*e)) e->refused = "the address or a header contains a line break";
        if (e->aborted || e->refused) return Finish(std::move(e), CURLE_OK);
        if (e->end) {
            const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(*e->end - Steady::now()).count();
            curl_easy_setopt(e->easy, CURLOPT_TIMEOUT_MS, std::max<long>(left, 1));
        }
        CURL* easy = e->easy;
        running_[easy] = std::move(e);
        curl_multi_add_handle(multi_, easy);
    }
    void End(CURL* easy, CURLcode result) {
        Shared e = std::move(running_.extract(easy).mapped());
        curl_multi_remove_handle(multi_, easy);
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        e->answer.status = static_cast<int>(status);
        if (result == CURLE_OK && Redirected(*e)) return Start(std::move(e));
        Finish(std::move(e), result);
    }
    // Ends aborted requests at once. OnProgress() would end them, too, but curl may not call it while a request waits
    // for its server.
    void EndAborted() {
        std::vector<CURL*> aborted;
        for (const auto& [easy, e] : running_)
            if (e->aborted) aborted.push_back(easy);
        for (CURL* easy : aborted) End(easy, CURLE_ABORTED_BY_CALLBACK);
    }
    static void Finish(Shared e, CURLcode result) {
        using Outcome = HttpResponse::Outcome;
        HttpResponse& a = e->answer;
        const auto fail = [&a](Outcome outcome, std::string why) {
            a = {};  // Drops an incomplete response.
            a.outcome = outcome;
            a.error = std::move(why);
        };
        if (e->aborted) fail(Outcome::Aborted, "aborted");
        else if (e->refused) fail(Outcome::Failed, e->refused);
        else if (result != CURLE_OK) {
            const char* why = *e->error.c_str() ? e->error.c_str() : curl_easy_strerror(result);
            fail(result == CURLE_OPERATION_TIMEDOUT ? Outcome::TimedOut : Outcome::Failed, why);
        } else {
            a.outcome = Outcome::Answered;
            if (a.status >= 400) a.error = "the server responded with status " + std::to_string(a.status);
        }
        Answer(std::move(e));
    }

    CURLM* multi_;
    std::mutex mutex_;
    std::vector<Shared> added_;
    std::map<CURL*, Shared> running_;
    std::atomic<bool> stop_ = false;
    std::thread thread_;
};

Network& TheNetwork() {
    static Network network;
    return network;
}

// A request whose callback hasn't run yet. For the main thread only.
struct Waiting {
    Shared exchange;
    Http::Done done;
    Http::Progress progress;
};
std::map<std::uint64_t, Waiting> waiting;
std::uint64_t last_id = 0;

void Answer(Shared e) {
    MainThread::Post([e = std::move(e)] {
        const auto node = waiting.extract(e->id);
        if (!node) return;
        node.mapped().done(e->answer);
    });
}

void ReportProgress(std::uint64_t id) {
    const auto at = waiting.find(id);
    if (at == waiting.end()) return;
    const std::int64_t received = at->second.exchange->received, expected = at->second.exchange->expected;
    const auto report = at->second.progress;
    MainThread::Post([id] { ReportProgress(id); });  // Reports again in the next frame.
    report(expected > 0 ? std::min(1.0f, static_cast<float>(received) / static_cast<float>(expected)) : 0, received);
}
}  // namespace

void HttpHeaders::Set(std::string_view name, Value value) {
    for (auto& [n, v] : all_)
        if (EqualIgnoringCase(n, name)) {
            v = std::move(value);
            return;
        }
    all_.emplace_back(name, std::move(value));
}

const HttpHeaders::Value* HttpHeaders::Find(std::string_view name) const {
    for (const auto& [n, v] : all_)
        if (EqualIgnoringCase(n, name)) return &v;
    return nullptr;
}

std::string HttpHeaders::Get(std::string_view name) const {
    const Value* v = Find(name);
    return v ? v->value_or("") : "";
}

HttpCall Http::Send(HttpRequest request, Done done, Progress progress) {
    const auto e = std::make_shared<Exchange>();
    e->id = ++last_id;
    e->request = std::move(request);
    const bool has_progress = static_cast<bool>(progress);
    waiting[e->id] = {e, std::move(done), std::move(progress)};
    if (has_progress) MainThread::Post([id = e->id] { ReportProgress(id); });
    TheNetwork().Add(e);
    return HttpCall(e->id);
}

HttpCall Http::Get(std::string url, Done done, double timeout) {
    HttpRequest request;
    request.url = std::move(url);
    request.timeout = timeout;
    return Send(std::move(request), std::move(done));
}

void HttpCall::Abort() const {
    const auto at = waiting.find(id_);
    if (at == waiting.end()) return;
    at->second.exchange->aborted = true;
    TheNetwork().Wake();
}

bool HttpCall::Finished() const { return !waiting.contains(id_); }

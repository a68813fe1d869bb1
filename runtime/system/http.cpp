#include "system/http.h"

#include "files/file.h"
#include "scene/tree.h"

#include <cstdio>
#include <cstdlib>
#include <curl/curl.h>

struct Http::Transfer {
    explicit Transfer(HttpRequest request) : request(std::move(request)) {}
    ~Transfer()
    {
        curl_easy_cleanup(easy);
        curl_slist_free_all(headers);
        if (file)
            std::fclose(file);
    }

    HttpRequest request;
    HttpAnswer result{};
    Answer<HttpAnswer> answer{};
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;
    std::FILE* file = nullptr;
    long long received = 0;

    static std::size_t take(char* data, std::size_t, std::size_t count, void* place)
    {
        auto& transfer = *static_cast<Transfer*>(place);
        transfer.received += static_cast<long long>(count);
        if (transfer.file)
            return std::fwrite(data, 1, count, transfer.file);
        if (transfer.result.body.size() + count > transfer.request.longest)
            return 0;
        transfer.result.body.append(data, count);
        return count;
    }

    void prepare()
    {
        auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
        for (const std::string& line : request.headers)
            headers = curl_slist_append(headers, line.c_str());
        set(CURLOPT_PRIVATE, this);
        set(CURLOPT_URL, request.url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
        set(CURLOPT_FOLLOWLOCATION, request.is_post ? 0L : 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        set(CURLOPT_HTTPHEADER, headers);
        set(CURLOPT_USERAGENT, "Wendelmoor");
        // Besides the machine's own, as for game servers, which don't mind either when there is no such file.
        if (const char* trusted = std::getenv("SSL_CERT_FILE"); trusted && file_exists(trusted))
            set(CURLOPT_CAINFO, trusted);
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_CONNECTTIMEOUT, 20L);
        set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.time_out * 1000));
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, 30L);
        set(CURLOPT_WRITEFUNCTION, &take);
        set(CURLOPT_WRITEDATA, this);
        if (request.is_post) {
            set(CURLOPT_POST, 1L);
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            set(CURLOPT_POSTFIELDS, request.body.data());
        }
    }

    void finish(CURLcode code)
    {
        bool is_written = !file || std::fclose(std::exchange(file, nullptr)) == 0;
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        if (code != CURLE_OK || !is_written)
            result = {0, "", code != CURLE_OK ? curl_easy_strerror(code) : "file not written",
                code != CURLE_OK ? static_cast<int>(code) : static_cast<int>(CURLE_WRITE_ERROR)};
        else
            result.status = static_cast<int>(status);
        answer.give(std::move(result));
    }
};

struct Http::Inside {
    CURLM* multi = curl_multi_init();
    std::vector<Owned<Transfer>> transfers;
};

Http::Http() : Node("Http"), _inside(make<Inside>()) {}

Http::~Http()
{
    for (Owned<Transfer>& transfer : _inside->transfers)
        curl_multi_remove_handle(_inside->multi, transfer->easy);
    _inside->transfers.clear();
    curl_multi_cleanup(_inside->multi);
}

Http& Http::of(const Node& node) { return node.tree().keep_node<Http>(); }

Task<HttpAnswer> Http::send(HttpRequest request)
{
    Owned<Transfer> transfer = make<Transfer>(std::move(request));
    Task<HttpAnswer> task = transfer->answer.task();
    if (!transfer->request.to_file.empty())
        transfer->file = std::fopen(transfer->request.to_file.c_str(), "wb");
    if (!transfer->request.to_file.empty() && !transfer->file) {
        transfer->answer.give({0, "", "file can't be opened", static_cast<int>(CURLE_FAILED_INIT)});
        return task;
    }
    transfer->prepare();
    curl_multi_add_handle(_inside->multi, transfer->easy);
    _inside->transfers.push_back(std::move(transfer));
    return task;
}

void Http::frame(double)
{
    if (_inside->transfers.empty())
        return;
    int running = 0, left = 0;
    curl_multi_perform(_inside->multi, &running);
    for (std::size_t i = 0; i < _inside->transfers.size(); ++i)
        if (Transfer& transfer = *_inside->transfers[i]; transfer.request.progress)
            transfer.request.progress(transfer.received);
    while (CURLMsg* message = curl_multi_info_read(_inside->multi, &left)) {
        if (message->msg != CURLMSG_DONE)
            continue;
        CURLcode code = message->data.result;
        CURL* easy = message->easy_handle;
        curl_multi_remove_handle(_inside->multi, easy);
        for (std::size_t i = 0; i < _inside->transfers.size(); ++i)
            if (_inside->transfers[i]->easy == easy) {
                Owned<Transfer> done = std::move(_inside->transfers[i]);
                _inside->transfers.erase(_inside->transfers.begin() + static_cast<std::ptrdiff_t>(i));
                done->finish(code);
                break;
            }
    }
}

#include "Curl.h"

#include <arpa/inet.h>

#include <csignal>
#include <cstdlib>
#include <memory>

namespace BSS {
namespace {
bool Prepare() {
  static const bool prepared = [] {
    // Writing to a peer that is gone would end the program, deep in the TLS library.
    struct sigaction before {};
    if (sigaction(SIGPIPE, nullptr, &before) == 0 && before.sa_handler == SIG_DFL) std::signal(SIGPIPE, SIG_IGN);
    return curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
  }();
  return prepared;
}
}

CURL* NewTransfer() {
  CURL* transfer = Prepare() ? curl_easy_init() : nullptr;
  if (!transfer) return nullptr;
  curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(transfer, CURLOPT_QUICK_EXIT, 1L);  // a name server that is silent holds up nobody
  curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "http,https,smtp,smtps");
  if (const char* certificates = std::getenv("SSL_CERT_FILE")) curl_easy_setopt(transfer, CURLOPT_CAINFO, certificates);
  return transfer;
}

CURLM* NewTransfers() { return Prepare() ? curl_multi_init() : nullptr; }

bool IsThisMachine(const std::string& url) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  char* name = nullptr;
  if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK ||
      curl_url_get(parts.get(), CURLUPART_HOST, &name, 0) != CURLUE_OK)
    return false;
  const std::string host = name;
  curl_free(name);
  in_addr address{};
  const bool isNumber = inet_pton(AF_INET, host.c_str(), &address) == 1;
  return host == "localhost" || host == "[::1]" || (isNumber && ntohl(address.s_addr) >> 24 == 127);
}
}

#include "Curl.h"

#include <csignal>
#include <cstdlib>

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
}

#pragma once
#include <curl/curl.h>

#include <string>

namespace BSS {
// A transfer with what holds for all of them: certificates are verified, no signals, nothing but the network protocols.
CURL* NewTransfer();
CURLM* NewTransfers();  // several, or one that is driven step by step
// Whether what is sent there stays on this machine. "http://127.0.0.1:8080/path"
bool IsThisMachine(const std::string& url);
}

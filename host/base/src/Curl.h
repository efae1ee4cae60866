#pragma once
#include <curl/curl.h>

namespace BSS {
// A transfer with what holds for all of them: certificates are verified, no signals, nothing but the network protocols.
CURL* NewTransfer();
CURLM* NewTransfers();  // several, or one that is driven step by step
}

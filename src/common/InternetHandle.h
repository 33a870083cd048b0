// Web sessions, connections and requests, closed at the end of their scope.
#pragma once
#include <memory>
#include "platform/network.h"

struct InternetCloser {
    void operator()(HINTERNET hInternet) const { WinHttpCloseHandle(hInternet); }
};
using InternetHandle = std::unique_ptr<void, InternetCloser>;

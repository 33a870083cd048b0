// A thread that keeps this module loaded for as long as it runs. It can be left alone: what its work holds goes with it.
#pragma once
#include <functional>
#include "common/Handles.h"

SystemHandle StartModuleThread(std::function<void()> work);   // empty when it can't be started

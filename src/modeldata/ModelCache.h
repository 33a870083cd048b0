// Model files as they are loaded: descriptions, each with a cache "<name>.bin" in one folder for all users of the machine,
// and compiled model data.
#pragma once
#include <span>
#include <vector>
#include "modeldata/LoadedModel.h"
#include "platform/base.h"

bool IsModelDescription(const WCHAR* szPath);   // by its name; any other file is compiled model data

// The records of compiled model data, not yet checked; empty when there are none.
std::vector<BYTE> ReadCompiledModel(const WCHAR* szPath);

// The model of a file of either kind; null without records. szClass names the caller in the debug log.
SharedModel LoadModel(const char* szClass, const WCHAR* szPath);

// The model data of a description: from its cache, else compiled and then cached. Empty when there is neither.
std::vector<BYTE> LoadModelDescription(const char* szClass, const WCHAR* szDescription);

// No cache counts that is empty, cut short, damaged or made from another description than the one that is there now.
std::vector<BYTE> ReadModelCache(const char* szClass, const WCHAR* szDescription);
bool WriteModelCache(const char* szClass, const WCHAR* szDescription, std::span<const BYTE> block);
bool DeleteModelCache(const WCHAR* szDescription);   // true when none is left

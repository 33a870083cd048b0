// What a module DLL exports, and what the driver tells and asks it there. GetClass hands out its objects: see PFN_GETCLASS.
#pragma once
#include "api/ApiForward.h"
#include "platform/kernel.h"

inline constexpr DWORD MODULE_INTERFACE_VERSION = 14;   // given to GetClass
inline constexpr LONG NEWEST_SDK_VERSION = 124;         // of a plug-in; newer ones expect more than this driver offers

// A module keeps its own registration: it writes its MODULE_REG_ENTRY through the manager when it is told to.
enum ModuleCommand : DWORD {
    MODULE_REGISTER = 601,     // flag 1, no data
    MODULE_UNREGISTER = 602,   // flag 1, no data
    MODULE_DESCRIBE = 604,     // flag 0, fills the MODULE_ATTRIBUTES
};

// Answers to the commands; any other number is a module's own error.
enum ModuleResult : DWORD {
    MODULE_DONE = 0,
    MODULE_PLUGINS_OFF = 1,
    MODULE_REFUSED = 2,   // can't be loaded, or doesn't fit this driver
    MODULE_NOT_STORED = 5,
    MODULE_NO_PRINTER = 8,
    MODULE_UNKNOWN_COMMAND = 10,
    MODULE_NOT_FOUND = 11,
    MODULE_NOTHING_DONE = 65535,
};

using PFN_RUNQZMODULECMD = DWORD (*)(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD dwFlag, void* pData);   // "RunQZModuleCmd"
using PFN_APPLYCONSTRAINTS = BOOL (*)(CApiPrinterData* pPrinterData, DEVMODEW* pDevMode);   // the driver's own "ApplyConstraints"
using PFN_GETQZPSDKVERSION = INT (*)();                                                     // "GetQzpSDKVersion"
using PFN_PLUGINSTARTDOCPRE = void (*)(CApiPlugInFeatureSet* pFeatureSet);   // "PluginStartDocPre"; null for a plug-in without one

// Names of the interfaces and functions that this module and the modules around it share.
#pragma once
#include "platform/types.h"

class CApiCommonFeatureSet;
class CApiControlSet;
class CApiCtrlSetCollection;
class CApiDeviceFonts;
class CApiFeatureSet;
class CApiFeatureSetOwner;
class CApiModuleMgr;
class CApiPlugInFSHelper_110;
class CApiPlugInFSHelper_111;
class CApiPlugInFSHelper_121;
class CApiPlugInFeatureSet;
class CApiPlugInModule;
class CApiPlugInUtil_110;
class CApiPlugInUtil_122;
class CApiPlugInUtil_123;
class CApiPlugInWrapFS;
class CApiPrinterData;
class CApiRenderBitmap;
class CApiRenderBrush;
class CApiRenderClip;
class CApiRenderDevice;
class CApiRenderPath;
class CApiRenderTarget;
class CApiTabPrint;
class CApiUIManager;
class CApiUserPlugInInstaller_110;
class CApiUserPlugInMgr;
class QvpmClient;

using PFN_GETCLASS = void* (*)(const char* szClassName, DWORD dwVersion);   // the export by which a module hands out its objects
using PFN_PLUGIN_DELETER = void (*)(void* pObject);

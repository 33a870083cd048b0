// Installs and removes a user plug-in. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "api/ModuleRecords.h"
#include "platform/base.h"

class CApiUserPlugInInstaller_110 {
public:
    virtual DWORD RunCommand(DWORD dwCommand, CApiModuleMgr* pModuleMgr, const PlugInDescriptor* pDescriptor, HMODULE hPlugIn,
                             DWORD dwUnused, void* pData) = 0;   // 0
protected:
    ~CApiUserPlugInInstaller_110() = default;
};

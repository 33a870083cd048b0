// Keeps the registrations of user plug-ins, which install themselves through it: feature sets from number 2 on.
#pragma once
#include "api/CApiUserPlugInInstaller.h"

class CUserPlugInInstaller final : public CApiUserPlugInInstaller_110 {
public:
    DWORD RunCommand(DWORD dwCommand, CApiModuleMgr* pModuleMgr, const PlugInDescriptor* pDescriptor, HMODULE hPlugIn, DWORD dwUnused,
                     void* pData) override;
};

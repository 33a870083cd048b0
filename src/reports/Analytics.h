// Tells the server that the installation names which settings people use. Without such a server nothing is sent. Reports name neither
// the user nor the computer.
#pragma once
#include <string>
#include "api/PrivateBlocks.h"
#include "common/InternetHandle.h"
#include "platform/devmode.h"

struct ANALYTICS_EVENT {
    std::string category, action;
    std::string label, value;   // left out when empty
};

class Analytics {
public:
    DWORD Setup(BOOL bPartner, DWORD dwPartnerCode);   // the system's last error

    void SetSettings(const PD_MAIN* pMain, const DEVMODEW& devMode);
    void SendSettingsReport(const char* szCategory, const char* szAction);   // up to the first event that fails

    void SetJobInfo(const char* szApplication, const char* szDocument, DWORD dwTotalPages, DWORD dwPrintedPages);
    void SendJobReport(const char* szCategory, const char* szAction);

    // FALSE: the server didn't answer.
    BOOL SendEvent(const ANALYTICS_EVENT& event);
    DWORD SendPageView(const char* szPage);   // the system's last error, like the next one
    DWORD SendException(const char* szDescription, const char* szFatal);

private:
    struct ANALYTICS_SETTINGS {
        WORD wColorMode = 0, wDuplex = 1;
        bool bTonerSaving = false;
        WORD wPagesPerSheet = 1, wPDL = 0, wCopies = 1;
        bool bCollate = false;
        SHORT nPaperSize = 0;
    };
    struct ANALYTICS_JOB {
        std::string application, fileFormat;
        DWORD dwTotalPages = 0, dwPrintedPages = 0;
    };

    void SendEvents(const char* szCategory, const char* szAction, std::initializer_list<std::pair<std::string, const char*>> events);
    BOOL SendData(const std::string& hit);

    std::string m_propertyId, m_clientId;
    ANALYTICS_SETTINGS m_settings;
    ANALYTICS_JOB m_job;
    InternetHandle m_hSession, m_hConnection;   // the connection goes first
};

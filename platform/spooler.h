// The spooler: printers, their drivers, data and ports.
#pragma once
#include "platform/base.h"

inline constexpr int SERVER_ACCESS_ADMINISTER = 1;
inline constexpr int PRINTER_ACCESS_ADMINISTER = 4;
inline constexpr int PRINTER_ACCESS_USE = 8;
inline constexpr int READ_CONTROL = 0x20000;
// Holds both printer rights, 4 and 8, and within 0xF0000 also READ_CONTROL.
inline constexpr int PRINTER_ALL_ACCESS = 0xF000C;

struct PRINTER_DEFAULTSW {
    WCHAR* pDatatype;
    DEVMODEW* pDevMode;
    DWORD DesiredAccess;
};
// In answers, the texts and other data that such records point to lie in the caller's buffer
// behind the records, so they last only as long as that buffer.
struct PRINTER_INFO_2W {
    WCHAR *pServerName, *pPrinterName, *pShareName, *pPortName, *pDriverName, *pComment, *pLocation;
    DEVMODEW* pDevMode;
    WCHAR *pSepFile, *pPrintProcessor, *pDatatype, *pParameters;
    void* pSecurityDescriptor;
    DWORD Attributes, Priority, DefaultPriority, StartTime, UntilTime, Status, cJobs, AveragePPM;
};
struct PRINTER_INFO_4W {
    WCHAR *pPrinterName, *pServerName;
    DWORD Attributes;
};
struct PRINTER_INFO_5W {
    WCHAR *pPrinterName, *pPortName;
    DWORD Attributes, DeviceNotSelectedTimeout, TransmissionRetryTimeout;
};
// Has the same layout as PRINTER_INFO_9W; only the level passed along tells whose settings are
// meant.
struct PRINTER_INFO_8W {
    DEVMODEW* pDevMode;
};   // the printer's default
struct PRINTER_INFO_9W {
    DEVMODEW* pDevMode;
};   // the user's own
struct DRIVER_INFO_1W {
    WCHAR* pName;
};
struct DRIVER_INFO_2W {
    DWORD cVersion;
    WCHAR *pName, *pEnvironment, *pDriverPath, *pDataFile, *pConfigFile;
};
// Begins with the members of DRIVER_INFO_2W under the same names, which lets one template fill
// both.
struct DRIVER_INFO_3W {
    DWORD cVersion;
    WCHAR *pName, *pEnvironment, *pDriverPath, *pDataFile, *pConfigFile, *pHelpFile, *pDependentFiles, *pMonitorName, *pDefaultDataType;
};
struct PORT_INFO_2W {
    WCHAR *pPortName, *pMonitorName, *pDescription;
    DWORD fPortType, Reserved;
};
struct PORT_INFO_2A {
    char *pPortName, *pMonitorName, *pDescription;
    DWORD fPortType, Reserved;
};
// Callers lay out these records themselves, so the sizes must stay as they are with 8-byte
// pointers. PRINTER_INFO_2W has 13 pointers and 8 DWORDs, 104 + 32 = 136; PRINTER_INFO_4W has 20
// bytes, padded to 24.
static_assert(sizeof(PRINTER_DEFAULTSW) == 24 && sizeof(PRINTER_INFO_2W) == 136 && sizeof(PRINTER_INFO_4W) == 24 &&
              sizeof(PRINTER_INFO_5W) == 32);
// cVersion is followed by 4 bytes of padding, so DRIVER_INFO_2W takes 8 + 5 * 8 = 48 bytes and
// DRIVER_INFO_3W 8 + 9 * 8 = 80.
static_assert(sizeof(DRIVER_INFO_2W) == 48 && sizeof(DRIVER_INFO_3W) == 80 && sizeof(PORT_INFO_2W) == 32);

// Holds its texts in place instead of pointing to them, so it can be passed as one block of bytes.
// Each array's length includes the final zero of its text.
struct PORT_DATA_1 {
    WCHAR sztPortName[64];
    DWORD dwVersion, dwProtocol, cbSize, dwReserved;
    WCHAR sztHostAddress[49], sztSNMPCommunity[33];
    DWORD dwDoubleSpool;
    WCHAR sztQueue[33], sztIPAddress[16];
    BYTE Reserved[540];
    DWORD dwPortNumber, dwSNMPEnabled, dwSNMPDevIndex;
};
// Reserved ends at 950, and 2 bytes of padding bring dwPortNumber to 952; three DWORDs then make
// 964. A change to any array before it would move the port number.
static_assert(sizeof(PORT_DATA_1) == 964 && offsetof(PORT_DATA_1, dwPortNumber) == 952);

BOOL OpenPrinterW(WCHAR* szPrinterName, HANDLE* phPrinter, PRINTER_DEFAULTSW* pDefaults);
BOOL ClosePrinter(HANDLE hPrinter);
HANDLE AddPrinterW(WCHAR* szServerName, DWORD dwLevel, BYTE* pInfo);   // level 2; open with full access
BOOL DeletePrinter(HANDLE hPrinter);                                   // the handle is still to be closed

// Commands to monitors and ports, found by name only, in "Winspool.drv". TRUE: they heard it; their own code is the status.
BOOL XcvDataW(HANDLE hXcv, const WCHAR* szCommand, BYTE* pInput, DWORD cbInput, BYTE* pOutput, DWORD cbOutput, DWORD* pcbNeeded,
              DWORD* pdwStatus);

// Size queries of these answer FALSE with ERROR_INSUFFICIENT_BUFFER and the size needed.
BOOL GetPrinterW(HANDLE hPrinter, DWORD dwLevel, BYTE* pInfo, DWORD cbInfo, DWORD* pcbNeeded);
BOOL SetPrinterW(HANDLE hPrinter, DWORD dwLevel, BYTE* pInfo, DWORD dwCommand);
// Levels 1 to 3. The environment may be null or must be "Windows ARM64"; another one gives
// ERROR_INVALID_ENVIRONMENT.
BOOL GetPrinterDriverW(HANDLE hPrinter, WCHAR* szEnvironment, DWORD dwLevel, BYTE* pInfo, DWORD cbInfo, DWORD* pcbNeeded);
// The size needed covers the records and their texts, so it can't be worked out from the number of
// ports. Callers ask for it first and then call again with a buffer.
BOOL EnumPortsW(WCHAR* szServerName, DWORD dwLevel, BYTE* pPorts, DWORD cbPorts, DWORD* pcbNeeded, DWORD* pcReturned);
BOOL EnumPortsA(char* szServerName, DWORD dwLevel, BYTE* pPorts, DWORD cbPorts, DWORD* pcbNeeded, DWORD* pcReturned);

// Printer data: these answer their result code and leave the last error alone.
DWORD GetPrinterDataW(HANDLE hPrinter, WCHAR* szValueName, DWORD* pdwType, BYTE* pData, DWORD cbData, DWORD* pcbNeeded);
DWORD SetPrinterDataW(HANDLE hPrinter, WCHAR* szValueName, DWORD dwType, BYTE* pData, DWORD cbData);
DWORD DeletePrinterDataW(HANDLE hPrinter, WCHAR* szValueName);
// The name's size is in bytes here, while RegEnumValueW counts characters: a buffer of 64 WCHARs
// is passed as 128.
DWORD EnumPrinterDataW(HANDLE hPrinter, DWORD dwIndex, WCHAR* szValueName, DWORD cbValueName, DWORD* pcbValueName, DWORD* pdwType,
                       BYTE* pData, DWORD cbData, DWORD* pcbData);

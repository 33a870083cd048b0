// Jobs that become a file: a PDF or an XPS document in a fixed folder, or where the user wants it.
#pragma once
#include "printerdata/CPrinterData.h"
#include "printerdata/PrinterTexts.h"
#include "prompts/CPrintOption.h"

class OutputFile {
public:
    struct Kind;   // what differs between the two
    static const Kind PDF, XPS;

    OutputFile(CPrinterData& printerData, const Kind& kind, const DOCINFOW& document);
    DWORD Choose();   // CANCEL_JOB, or IDOK when the job may go on

private:
    bool IsAsked();
    bool IsDefaultPort(const std::u16string& folder) const;
    bool IsOwnFolder(const std::u16string& folder) const;
    DWORD UseFolder(const std::u16string& folder);
    DWORD AskInsteadOf(const std::u16string& folder);
    DWORD ForgetFolder();
    DWORD AskForFile(const std::u16string& folder = u"");
    bool MayReplace(const std::u16string& path) const;
    std::u16string ProposeName(SIZE_T cchMost, bool bOthersToo) const;
    std::u16string GetText(WORD wStringID) const { return GetPlainPrinterText(m_printerData, wStringID); }
    int Tell(WORD wText, WORD wCaption, UINT uStyle) const;
    void Keep(const WCHAR* szValueName, std::span<const BYTE> data) const;

    CPrinterData& m_printerData;
    const Kind& m_kind;
    const std::u16string m_document, m_output;
    std::u16string m_port;
};

/*
 * Answers an application's questions about what a printer can do. DrvDeviceCapabilities looks the
 * question up in CAPABILITIES, whose entry says how much of the printer must be loaded and which
 * function answers. Questions that need nothing are answered at once; the others go through
 * AskPrinter, which fills in the Question and checks it before the answer function sees it.
 * Failures of all kinds come out as DC_ERROR.
 */
#include "entry/DeviceCaps.h"
#include <algorithm>
#include "api/Exports.h"
#include "common/DebugLog.h"
#include "common/PrinterKeys.h"
#include "constraint/CDMConstraint.h"
#include "entry/AskedPrinter.h"
#include "modeldata/ModelTables.h"

namespace {

// Lives for one call. The pointers to the printer's data are borrowed from the AskedPrinter in
// AskPrinter and mustn't be used after that returns.
struct Question {
    WORD wIndex;
    void* pOutput;
    // Of the printer; only the answers that need one see them.
    CPrinterData* pPrinterData = nullptr;
    const PRINTER_SETUP* pSetup = nullptr;
    const DEVMODEW* pDevMode = nullptr;
    const MD_BASE* pModel = nullptr;
};

// Adapts a list function to the table's signature. Entry is deduced from the function's own second
// parameter, so the untyped buffer gets the right type without naming it in the table. A null
// buffer stays null, and the list then only counts.
template<auto DCList>
DWORD GetList(const Question& question) {
    const auto call = [&]<class Entry>(DWORD (*pfnList)(CPrinterData&, Entry*)) {
        return pfnList(*question.pPrinterData, static_cast<Entry*>(question.pOutput));
    };
    return call(DCList);
}

// Both extents come from paper source record 0 alone. The width goes into the low word and the
// length into the high one: 2100 by 2970 gives 0x0B9A0834.
DWORD DCMinMaxExtent(const Question& question) {
    const auto source = DecodePaperSource(question.pPrinterData->GetModelRecord(MD_KIND_PAPERSOURCE, 0), 0);
    return question.wIndex == DC_MINEXTENT ? MAKELONG(source.wMinWidth, source.wMinLength) : MAKELONG(source.wMaxWidth, source.wMaxLength);
}

DWORD DCNup(const Question& question) {
    static constexpr DWORD PAGES_PER_SHEET[] = {1, 2, 4, 6, 9, 12, 16, 25};
    // No buffer size is passed in, so the caller must have made room for all eight numbers, as
    // told by an earlier call without a buffer.
    if (question.pOutput) std::ranges::copy(PAGES_PER_SHEET, static_cast<DWORD*>(question.pOutput));
    return std::size(PAGES_PER_SHEET);
}

// No files.
DWORD GetFileDependencies(const Question& question) {
    if (question.pOutput) *static_cast<WCHAR*>(question.pOutput) = 0;
    return 0;
}

// What a printer publishes of its media in the directory counts more than the settings.
DWORD GetMediaReady(const Question& question) {
    const std::u16string path = GetPrinterKeyPath(GetPrinterKeyName(question.pPrinterData->GetFullPrinterName())) + u"\\DsDriver";
    const RegKey hKey = OpenRegKey(HKEY_LOCAL_MACHINE, path.c_str(), KEY_READ);
    // Only the presence of the value counts, so neither its type nor its data is fetched. If the
    // key can't be opened, the list from the settings is used.
    if (hKey && RegQueryValueExW(hKey.get(), u"printMediaReady", nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS) return 0;
    return GetList<DCMediaReady>(question);
}

// What must exist before an answer function runs. PRINTER guarantees the data and the setup, but
// pModel may still be null, so such entries test it themselves. DEVMODE and MODEL also guarantee
// their own pointer, which is then used without a test. An entry that reads pDevMode must say
// DEVMODE, as it isn't fetched otherwise.
enum Need { NOTHING, PRINTER, DEVMODE, MODEL };

struct Capability {
    WORD wIndex;
    Need need;
    // Used as a format string with the answer as its one argument, so it may hold one conversion
    // for a DWORD at most.
    const char* szLog;
    DWORD (*pfnAnswer)(const Question& question);
};
// Wraps an expression in a lambda without captures, which converts to the plain function pointer
// of the table. The variadic form lets an expression contain commas.
#define ANSWER(...) [](const Question& q [[maybe_unused]]) -> DWORD { return __VA_ARGS__; }

// Searched by index, so the order is free, but a second entry with the same index would never be
// found. The need also decides about failure: an entry marked PRINTER whose answer is a constant
// still gives DC_ERROR when there is no printer setup.
constexpr Capability CAPABILITIES[] = {
    {DC_FIELDS, DEVMODE, "DC_FIELDS: %d", ANSWER(q.pDevMode->dmFields)},
    {DC_PAPERS, PRINTER, "DC_PAPERS: %d", GetList<DCPapers>},
    {DC_PAPERSIZE, PRINTER, "DC_PAPERSIZE: %d", GetList<DCPaperSize>},
    {DC_MINEXTENT, PRINTER, "DC_MIN/MAXEXTENT(idevcap=4): %x", DCMinMaxExtent},
    {DC_MAXEXTENT, PRINTER, "DC_MIN/MAXEXTENT(idevcap=5): %x", DCMinMaxExtent},
    {DC_BINS, PRINTER, "DC_BINS: %d", GetList<DCBins>},
    {DC_DUPLEX, PRINTER, "DC_DUPLEX: %d", ANSWER(q.pSetup->DeviceFlags.bDuplexUnit)},
    {DC_SIZE, DEVMODE, "DC_SIZE: %d", ANSWER(q.pDevMode->dmSize)},
    {DC_EXTRA, DEVMODE, "DC_EXTRA: %d", ANSWER(q.pDevMode->dmDriverExtra)},
    {DC_VERSION, DEVMODE, "DC_VERSION: %d", ANSWER(q.pDevMode->dmSpecVersion)},
    {DC_DRIVER, DEVMODE, "DC_DRIVER: %d", ANSWER(q.pDevMode->dmDriverVersion)},
    {DC_BINNAMES, PRINTER, "DC_BINNAMES: %d", GetList<DCBinNames>},
    {DC_ENUMRESOLUTIONS, PRINTER, "DC_ENUMRESOLUTIONS", GetList<DCEnumResolutions>},
    {DC_FILEDEPENDENCIES, NOTHING, "DC_FILEDEPENDENCIES: %d", GetFileDependencies},
    {DC_TRUETYPE, NOTHING, "DC_TRUETYPE: %d", ANSWER(DCTT_BITMAP | DCTT_DOWNLOAD | DCTT_SUBDEV)},
    {DC_PAPERNAMES, PRINTER, "DC_PAPERNAMES: %d", GetList<DCPaperNames>},
    {DC_ORIENTATION, NOTHING, "DC_ORIENTATION: %d", ANSWER(90)},
    {DC_COPIES, MODEL, "DC_COPIES: %d", ANSWER(q.pModel->Max_Copy)},
    {DC_BINADJUST, NOTHING, "DC_BINADJUST(19): %d", ANSWER(0)},
    {DC_EMF_COMPLIANT, PRINTER, "DC_EMF_COMPLIANT(20): %d",
     ANSWER(q.pModel && (q.pModel->Flags5.EMFcheckBox || q.pModel->Flags5.EMFcheckBox2))},
    {DC_DATATYPE_PRODUCED, PRINTER, "DC_DATATYPE_PRODUCED(21): %d", ANSWER(0)},
    {DC_COLLATE, NOTHING, "DC_COLLATE(22): %d", ANSWER(1)},
    {DC_MANUFACTURER, NOTHING, "DC_MANUFACTURER(23): %d", ANSWER(0)},
    {DC_MODEL, NOTHING, "DC_MODEL(24): %d", ANSWER(0)},
    {DC_PERSONALITY, PRINTER, "DC_PERSONALITY(25): %d", GetList<DCPersonality>},
    {DC_PRINTRATE, PRINTER, "DC_PRINTRATE(26): %d", ANSWER(q.pModel ? q.pModel->PrintSpeed : 0)},
    {DC_PRINTRATEUNIT, NOTHING, "DC_PRINTRATEUNIT(27): %d", ANSWER(PRINTRATEUNIT_PPM)},
    {DC_PRINTERMEM, PRINTER, "DC_PRINTERMEM(28): %d", ANSWER(q.pSetup->dwMemorySize * 1024)},
    {DC_MEDIAREADY, PRINTER, "DC_MEDIAREADY(29): %d", GetMediaReady},
    {DC_STAPLE, PRINTER, "DC_STAPLE(30 ): %d", ANSWER(CDMConstraint(q.pPrinterData).IsStapleAvailable() && q.pSetup->bPdlID != PDL_PDF)},
    {DC_PRINTRATEPPM, PRINTER, "DC_PRINTRATEPPM(31): %d", ANSWER(q.pModel ? q.pModel->PrintSpeed : 0)},
    {DC_COLORDEVICE, PRINTER, "DC_COLORDEVICE(32): %d", ANSWER(q.pModel&& q.pModel->Flags1.ColorDevice)},
    {DC_NUP, NOTHING, "DC_NUP(33): %d", DCNup},
    {DC_MEDIATYPENAMES, PRINTER, "DC_MEDIATYPENAMES(34): %d", GetList<DCMediaTypeNames>},
    {DC_MEDIATYPES, PRINTER, "DC_MEDIATYPES(35): %d", GetList<DCMediaTypes>},
    {DC_QZ_OUTBINS, PRINTER, "DC_QZ_OUTBINS(1001): %d", GetList<DCOutBins>},
};
#undef ANSWER

DWORD AskPrinter(const Capability& capability, Question& question, HANDLE hPrinter, const WCHAR* szDeviceName, const DEVMODEW* pDevMode) {
    // Must stay alive until the answer is complete, since everything put into the question below
    // belongs to it.
    const AskedPrinter printer(hPrinter, szDeviceName, pDevMode);
    question.pPrinterData = printer.Get();
    if (!question.pPrinterData) return DC_ERROR;
    question.pSetup = question.pPrinterData->ViewPrinterSetup();
    question.pModel = question.pPrinterData->GetModelHeader();
    if (capability.need == DEVMODE) question.pDevMode = question.pPrinterData->GetDevModeW();
    // The table's expressions rely on this test when they dereference pDevMode or pModel.
    if ((capability.need == DEVMODE && !question.pDevMode) || (capability.need == MODEL && !question.pModel)) return DC_ERROR;
    // The buffer may already be filled when the check that follows turns the answer into DC_ERROR.
    const DWORD dwAnswer = capability.pfnAnswer(question);
    // Whoever is told a number now makes room for as many, and the next answer writes all.
    return question.pPrinterData->IsReadWhole() ? dwAnswer : DC_ERROR;
}

}   // namespace

DWORD DrvDeviceCapabilities(HANDLE hPrinter, WCHAR* szDeviceName, WORD wCapability, void* pOutput, DEVMODEW* pDevMode) try {
    const CTraceScope trace("ZqNtUI.dll: DrvDeviceCapabilities()", "hPrinter = %08x", hPrinter);
    const auto pCapability = std::ranges::find(CAPABILITIES, wCapability, &Capability::wIndex);
    if (pCapability == std::end(CAPABILITIES)) {
        DebugLogPrint("ZqNtUI.dll: DrvDeviceCapabilities(): Not handled, iDevCap = %d\n", wCapability);
        return DC_ERROR;
    }
    Question question = {wCapability, pOutput};
    // With NOTHING the handle and the name aren't looked at, so such a question succeeds even for
    // a printer that can't be opened.
    const DWORD dwAnswer = pCapability->need == NOTHING ? pCapability->pfnAnswer(question)
                                                        : AskPrinter(*pCapability, question, hPrinter, szDeviceName, pDevMode);
    // The text is put together only when someone logs it, as programs ask many questions in a row.
    if (IsDebugLogEnabled())
        DebugLogPrint((std::string("ZqNtUI.dll: DrvDeviceCapabilities(): ") + pCapability->szLog + "\n").c_str(), dwAnswer);
    return dwAnswer;
} catch (...) {
    // Exceptions from the settings or the lists stop here; the calling program gets an error value
    // instead.
    DebugLogPrint(" *** DrvDeviceCapabilities() Caught any exception!\n");
    return DC_ERROR;
}

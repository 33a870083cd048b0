/*
 * Prints a document of empty pages as a program would, and records what the driver does meanwhile.
 * PrintDocument leads a PrintingProgram through the events of a job, which go to the driver's
 * DrvDocumentEvent. The same object stands in for the renderer: escapes arrive in Render, which
 * notes each as a step and answers from the job's settings. Settings, user and watermark outline
 * are kept in the PrintedJob on the way, and later answers depend on the settings stored there by
 * then.
 */
#include "host/PrintedJob.h"
#include <algorithm>
#include <cstring>
#include "api/ModelIds.h"
#include "api/RendererBlocks.h"
#include "host/JobEntries.h"
#include "host/PlatformText.h"
#include "host/TicketProvider.h"
#include "platform/graphics.h"
#include "platform/host.h"

namespace {

// The driver's own part of a job's settings, where the renderer finds what it is asked about.
const PD_MAIN* FindMain(const DEVMODEW* settings) {
    if (!settings) return nullptr;
    // The driver's part begins right behind the public one, at dmSize, and is dmDriverExtra bytes
    // long.
    auto* const area = reinterpret_cast<BYTE*>(const_cast<DEVMODEW*>(settings)) + settings->dmSize;
    return AsWholeBlock<PD_MAIN>(FindPrivateBlockInArea(area, settings->dmDriverExtra, PD_ID_MAIN, 0));
}

// Answers whole or not at all: with too little room it returns 0 and writes nothing. Room beyond
// the block stays as it was.
template<class Block>
int Give(std::span<BYTE> out, const Block& block) {
    if (out.size() < sizeof block) return 0;
    std::memcpy(out.data(), &block, sizeof block);
    return 1;
}

// An escape that the driver may send, the words that are noted for it, and the function that fills
// the output. The lambdas of the table capture nothing, which lets them become plain function
// pointers.
struct Question {
    int escape;
    const char* words;
    int (*answer)(const PD_MAIN& main, const DEVMODEW& settings, std::span<BYTE> out);   // null: a message to the renderer
};

// The mode counts only while retention is on, so one that is still stored after it was switched
// off has no effect on the answers.
bool IsHeldAs(const PD_MAIN& main, DWORD mode) { return main.JobStorage.bJobRetention && main.JobStorage.wJobRetentionMode == mode; }

// Render looks escapes up here. Those without a function get 0, except QZ_DEVMODE_ESC, which
// Render passes on to ExchangeSettings.
constexpr Question QUESTIONS[] = {
    {QZ_QVPM_GET_ESC, "asks who is signed in", nullptr},
    {QZ_QVPM_SET_ESC, "tells who prints", nullptr},
    {QZ_OUTLINE_ESC, "hands over outlines of texts", nullptr},
    {QZ_DEVMODE_ESC, "shows the settings to plug-ins", nullptr},
    {QZ_CUSTOMBOXSET_ESC, "tells that the box is chosen", nullptr},
    {QZ_CUSTOMBOXINFO_ESC, "asks how the job is kept",
     [](const PD_MAIN& main, const DEVMODEW&, std::span<BYTE> out) {
         // Starts with zeros, since Give hands over the whole block, including any member that
         // isn't set here.
         CUSTOM_BOX_INFO info{};
         info.bJobRetention = main.JobStorage.bJobRetention;
         info.wJobRetentionMode = static_cast<WORD>(main.JobStorage.wJobRetentionMode);
         info.wUserBoxMode = main.wUserBoxMode;
         return Give(out, info);
     }},
    {QZ_MAILBOXINFO_ESC, "asks for the mailboxes",
     [](const PD_MAIN& main, const DEVMODEW&, std::span<BYTE> out) {
         return Give(out, MAILBOX_INFO{.bListRead = main.bVirtualMailBoxListRead,
                                       .bAsk = IsHeldAs(main, STORAGE_VIRTUAL_MAILBOX) && main.PrintFlags.bAskVirtualMailBox,
                                       .wJobRetentionMode = static_cast<WORD>(main.JobStorage.wJobRetentionMode)});
     }},
    {QZ_DUPLEXINFO_ESC, "asks about both sides",
     [](const PD_MAIN& main, const DEVMODEW&, std::span<BYTE> out) {
         return Give(out, DUPLEX_INFO{.bManualDuplex = static_cast<BYTE>(main.DuplexFlags.bManualDuplex),
                                      .bInstruction = static_cast<BYTE>(main.DuplexFlags.bDuplexInstruction),
                                      .wDuplex = main.Duplex.wDuplex});
     }},
    {QZ_BOOKLETINFO_ESC, "asks about the booklet",
     [](const PD_MAIN& main, const DEVMODEW&, std::span<BYTE> out) {
         return Give(out, BOOKLET_INFO{.bBooklet = main.Booklet.bBooklet, .nEdge = main.Booklet.nBookletEdge});
     }},
    {QZ_MEDIAINFO_ESC, "asks about the paper",
     [](const PD_MAIN& main, const DEVMODEW& settings, std::span<BYTE> out) {
         return Give(out, MEDIA_INFO{.wMediaTypeIndex = main.wMediaTypeIndex, .wReserved2 = 0, .dwMediaType = settings.dmMediaType});
     }},
    {QZ_MONITORINFO_ESC, "asks about the status monitor",
     [](const PD_MAIN& main, const DEVMODEW&, std::span<BYTE> out) {
         return Give(out, MONITOR_INFO{.nStatusMonitor = main.StatusMonitor.nMode, .nNotify = main.Notify.nMode});
     }},
    {QZ_PRIVATEPRINTINFO_ESC, "asks whether the job is private",
     [](const PD_MAIN& main, const DEVMODEW&, std::span<BYTE> out) {
         PRIVATE_PRINT_INFO info{};
         info.bAskCode = IsHeldAs(main, STORAGE_PRIVATE_PRINT) && main.PrivatePrint.bAskCode;
         return Give(out, info);
     }},
    {QZ_JOBSTORAGEINFO_ESC, "asks whether the job is stored",
     [](const PD_MAIN& main, const DEVMODEW&, std::span<BYTE> out) {
         const bool asks = main.Notify.bAskJobStorageId || main.PrivatePrint.bAskCode;   // plug-ins set only the second one
         return Give(out, JOB_STORAGE_INFO{.bAskId = IsHeldAs(main, STORAGE_JOB_STORAGE) && asks});
     }},
};

std::string ReadUser(const QVPM_INFO& info) {
    // One unit longer than the field and filled with zeros, so that a name that takes up the whole
    // field still has an end.
    WCHAR name[std::extent_v<decltype(QVPM_INFO::wszUsernameQvpm)> + 1] = {};
    std::memcpy(name, &info.wszUsernameQvpm, sizeof info.wszUsernameQvpm);
    return ToUtf8(name);
}

// Plays the printing program for as long as it lives. It holds references to the driver and the
// job, so both must outlive it. Its destructor takes away whatever renderer is set, so two of
// these mustn't overlap.
class PrintingProgram {
public:
    PrintingProgram(PrinterDriver& driver, DeviceMode& settings, PrintedJob& job)
        : m_driver(driver), m_job(job), m_event(driver.GetModule().Find<PFN_DRVDOCUMENTEVENT>("DrvDocumentEvent")) {
        if (!m_event) throw std::runtime_error("The printer's driver doesn't export DrvDocumentEvent.");
        m_hdc = CreateDCW(u"WINSPOOL", GetPrinterName(driver.GetHandle()).c_str(), nullptr, settings.Get());
        // Must be in place before Create, whose events may already bring escapes. The job has no
        // settings at first, so questions get 0 until Create has stored them.
        host::SetRenderer([this](HDC, int escape, std::span<const BYTE> in, std::span<BYTE> out) { return Render(escape, in, out); });
        Create(settings);
    }
    ~PrintingProgram() {
        // The driver may still use the device context and send escapes during this event, so both
        // are taken away only afterwards.
        Tell(DOCUMENTEVENT_DELETEDC);
        host::SetRenderer(nullptr);
        DeleteDC(m_hdc);
    }

    // Takes each pointer before its size, while the driver's function wants the size first.
    INT Tell(INT event, void* in = nullptr, ULONG sizeIn = 0, void* out = nullptr, ULONG sizeOut = 0) {
        return m_event(m_driver.GetHandle(), m_hdc, event, sizeIn, in, sizeOut, out);
    }
    bool Start(const std::u16string& document) {
        DOCINFOW info{.cbSize = sizeof info, .lpszDocName = document.c_str(), .lpszOutput = nullptr, .lpszDatatype = nullptr, .fwType = 0};
        DOCINFOW* pInfo = &info;
        // The event's input is a pointer to the pointer, hence the size of a pointer. Every result
        // but DOCUMENTEVENT_FAILURE counts as a start, even that of a driver which doesn't support
        // the event.
        return Tell(DOCUMENTEVENT_STARTDOC, &pInfo, sizeof pInfo) != DOCUMENTEVENT_FAILURE;
    }

    // What the driver told the device context last, if it did.
    void TakeNewSettings(DeviceMode& settings) const {
        const DEVMODEW* const given = host::ResetMode(m_hdc);
        // The caller's buffer can't grow here, so settings of another size are passed over and the
        // caller keeps its own.
        if (given && GetDevModeSize(given) == settings.Size()) std::memcpy(settings.Get(), given, settings.Size());
    }

private:
    // The driver completes the program's settings; the system hands them back to it once the device context has taken them.
    void Create(DeviceMode& settings) {
        DOCEVENT_CREATEDCPRE create{.pszDriver = nullptr, .pszDevice = nullptr, .pdm = settings.Get(), .bIC = FALSE};
        DEVMODEW* made = nullptr;
        // The result alone isn't enough: a driver that doesn't handle the event reports no failure
        // but leaves the pointer null.
        if (Tell(DOCUMENTEVENT_CREATEDCPRE, &create, sizeof create, &made, sizeof made) == DOCUMENTEVENT_FAILURE || !made)
            throw std::runtime_error("The driver refuses the settings of the document.");
        const std::size_t size = std::size_t{made->dmSize} + made->dmDriverExtra;
        // Copied before the next event, at which the driver may free the memory that it made for
        // these settings.
        m_job.settings.assign(reinterpret_cast<const BYTE*>(made), reinterpret_cast<const BYTE*>(made) + size);
        Tell(DOCUMENTEVENT_CREATEDCPOST, &made, sizeof made);
    }

    int Render(int escape, std::span<const BYTE> in, std::span<BYTE> out) {
        const auto* const settings = reinterpret_cast<const DEVMODEW*>(m_job.settings.data());
        // Looked up anew for every escape, because ExchangeSettings may have replaced the bytes
        // that an earlier pointer led to. Null while there are no settings, and then no question
        // is answered.
        const PD_MAIN* const main = m_job.settings.empty() ? nullptr : FindMain(settings);
        const auto question = std::ranges::find(QUESTIONS, escape, &Question::escape);
        // An escape that isn't in the table is noted by its number and gets 0.
        if (question == std::end(QUESTIONS)) return m_job.steps.push_back("sends escape " + std::to_string(escape)), 0;
        // With input, this escape brings settings; without, it only asks for them.
        std::string step = escape == QZ_DEVMODE_ESC && !in.empty() ? "takes over what a plug-in made of them" : question->words;
        // The size is checked before the bytes are read as a QVPM_INFO. A shorter block is noted
        // without a name, and the user stays as it was.
        if (escape == QZ_QVPM_SET_ESC && in.size() >= sizeof(QVPM_INFO)) {
            m_job.user = ReadUser(*reinterpret_cast<const QVPM_INFO*>(in.data()));
            step += m_job.user.empty() ? ": nobody by name" : ": " + m_job.user;
        }
        m_job.steps.push_back(step);
        if (escape == QZ_OUTLINE_ESC) KeepWatermark(in);
        if (escape == QZ_DEVMODE_ESC) return ExchangeSettings(in, out);
        return question->answer && main ? question->answer(*main, *settings, out) : 0;
    }

    // One call can bring settings and fetch them: input is stored first, so the output already
    // shows it. Input of another size than the job's settings is ignored. The result tells only
    // about the output, so a call that just brings settings gets 0 although they were stored.
    int ExchangeSettings(std::span<const BYTE> in, std::span<BYTE> out) {
        if (in.size() == m_job.settings.size()) m_job.settings.assign(in.begin(), in.end());
        if (out.size() != m_job.settings.size()) return 0;
        std::ranges::copy(m_job.settings, out.begin());
        return 1;
    }

    void KeepWatermark(std::span<const BYTE> block) {
        constexpr std::size_t HEAD = sizeof(VESC_PATHDATA) + sizeof(DWORD);   // with the number of points
        // The size comes first, as dwKind lies in the bytes that it vouches for. Outlines of other
        // kinds leave the kept one alone.
        if (block.size() < HEAD || reinterpret_cast<const VESC_PATHDATA*>(block.data())->dwKind != OUTLINE_TEXT) return;
        // Replaces the outline of an earlier text. Without the head, these are the bytes that
        // DrawPage later has read as a TextOutline.
        m_job.watermark.assign(block.begin() + HEAD, block.end());
    }

    PrinterDriver& m_driver;
    PrintedJob& m_job;
    const PFN_DRVDOCUMENTEVENT m_event;
    HDC m_hdc = nullptr;
};

// As everything that follows the renderer finds it.
std::vector<std::string> ReadCharged(PrinterDriver& driver, DeviceMode& settings) {
    const XmlDocumentPtr ticket = TicketProvider(driver).GetTicket(settings);
    std::vector<std::string> charged;
    const std::pair<const char*, const char*> PARAMETERS[] = {{"JobUserLoginID", "login "}, {"JobAccountID", "account "}};
    // The search asks for a colon before the name, so "ns0:JobAccountID" is found whatever its
    // prefix is, but not a bare "JobAccountID". A parameter that is missing or empty adds nothing.
    for (const auto& [parameter, words] : PARAMETERS)
        if (const std::string value = FindText(*ticket.Get(), std::string("//psf:ParameterInit[contains(@name, ':") + parameter + "')]");
            !value.empty())
            charged.push_back(words + value);
    return charged;
}

}   // namespace

PrintedJob PrintDocument(PrinterDriver& driver, DeviceMode& settings, const std::string& document, int pages) {
    // Stands before the program, which refers to it and may still write to it during the last
    // event in its destructor.
    PrintedJob job;
    const JobEntries entries(driver);
    PrintingProgram program(driver, settings, job);
    job.started = program.Start(ToPlatform(document));
    // Done even when the start failed, so that the caller gets what the driver changed until then.
    // It also has to come before ReadCharged, whose ticket is made from these settings.
    program.TakeNewSettings(settings);
    // From here, only the program's destructor still tells the driver something: that the device
    // context goes.
    if (!job.started) return job;
    program.Tell(DOCUMENTEVENT_STARTDOCPOST);
    job.charged = ReadCharged(driver, settings);
    // Nothing is drawn between the two events. With no pages, the job still starts and ends in the
    // usual order.
    for (int page = 0; page < pages; ++page) {
        program.Tell(DOCUMENTEVENT_STARTPAGE);
        program.Tell(DOCUMENTEVENT_ENDPAGE);
    }
    program.Tell(DOCUMENTEVENT_ENDDOC);
    program.Tell(DOCUMENTEVENT_ENDDOCPOST);
    return job;
}

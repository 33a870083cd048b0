// A server is busy or memory short for a moment, and one call of the platform fails. Whoever asks the driver meanwhile gets the answer
// that he would have got without, or none; afterwards all is as it was.
#include <functional>
#include <optional>
#include "api/ModelIds.h"
#include "tests/StoredValues.h"
#include "tests/docevent/JobTest.h"
#include "tests/entry/DriverTest.h"
#include "tests/printticket/provider/ProviderTest.h"

namespace {

using Bytes = host::Bytes;
using Answers = std::vector<std::optional<Bytes>>;   // nothing: the driver refuses

// Copies the value's bytes as they lie in memory, the form in which SetUp stores it and the
// answers are compared.
template<class Value>
Bytes ToBytes(const Value& value) {
    const BYTE* const pValue = reinterpret_cast<const BYTE*>(&value);
    return {pValue, pValue + sizeof value};
}

// Sets up a printer with options, a language and two papers of its own, so that the driver has
// stored values to read. TryEachCall then repeats a question with a failure at one place after
// another, and each test only supplies the question.
class OneFailure : public DriverTest {
protected:
    void SetUp() override {
        DriverTest::SetUp();
        // Paired with CoUninitialize in TearDown, which runs before the base class clears up.
        CoInitialize(nullptr);
        const PrinterData pPrinter = Open();
        EXPECT_TRUE(pPrinter->InstallDriver());
        PRINTER_SETUP& setup = *pPrinter->GetSetupToChange();
        setup.dwInstalledOptions = 3;
        setup.bPdlID = PDL_PCL5C;
        // The language is held twice, as its ID and as its index in the list, and both have to
        // name the same one.
        setup.bPdlEntry = static_cast<BYTE>(pPrinter->GetPDLIndex(PDL_PCL5C));
        EXPECT_TRUE(pPrinter->SavePrinterSetup());
        const CUSTOM_PAPER_ENTRY papers[] = {{"Poster", 8500, 11000, PAPERUNIT_MILLI_INCH, 0}, {"Card", 1000, 2000, PAPERUNIT_TENTH_MM, 0}};
        // The number and the entries are separate values that must agree: two papers, so
        // ZqCPSCount is 2.
        WriteValue("ZqCPSCount", ToBytes(DWORD{std::size(papers)}), REG_DWORD);
        WriteValue("ZqCPSData", ToBytes(papers));
    }
    void TearDown() override {
        CoUninitialize();
        DriverTest::TearDown();
    }

    // It has two uses: the limit for the rounds, and the default for skipped calls, which lies so
    // far out that a question is answered undisturbed.
    static constexpr int MOST_CALLS = 20'000;
    // Asks undisturbed first, then with the failure after 0, 1, 2 and so on skipped calls, until a
    // round passes in which none failed. The function must answer with as many entries as in the
    // undisturbed run, also when it breaks off, because entries are compared by index.
    static void TryEachCall(const std::function<Answers()>& askNow) {
        constexpr DWORD BUSY = static_cast<DWORD>(E_OUTOFMEMORY);
        const auto ask = [&](int nSkipped = MOST_CALLS) {
            // The number below is written under HKEY_LOCAL_MACHINE as administrator; the former
            // setting comes back before the question, which is thus asked with the test's own
            // rights.
            const bool bAdministrator = std::exchange(host::Settings().administrator, true);
            SetRegistryNumber(HKEY_LOCAL_MACHINE, DRIVER_KEY, "Changed", 1);   // all is read again
            host::Settings().administrator = bAdministrator;
            // Set only after the registry was written, so that the preparation doesn't use up the
            // failure.
            host::Fail("", BUSY, nSkipped);
            const Answers answers = askNow();
            // Switched off at once, or reading the stored values for the comparison could fail as
            // well.
            host::Fail("", 0, 0, 0);
            return answers;
        };
        // The answers are dropped. Values that the first question stores would otherwise count as
        // changes against the state read next.
        ask();   // what is made once is there
        const StoredValues before = StoredValues::ReadAll();
        const Answers expected = ask();
        // Without a failure nothing may be refused, else there would be nothing to compare with.
        EXPECT_TRUE(std::ranges::all_of(expected, [](const auto& answer) { return answer.has_value(); }));
        EXPECT_EQ(StoredValues::ReadAll().GetDifferences(before), std::vector<std::string>());
        int nCalls = 0, nRefusals = 0;
        // "all" only lets the loop begin. Afterwards it holds the name of the call that failed,
        // and an empty name means that the question took fewer calls than were skipped.
        for (std::string failed = "all"; !failed.empty() && nCalls < MOST_CALLS; ++nCalls) {
            const Answers answers = ask(nCalls);
            failed = host::TakeFailed();
            for (SIZE_T n = 0; n < expected.size(); ++n) {
                // A refusal is allowed and only counted; an answer that differs from the
                // undisturbed one is an error.
                if (!answers[n]) ++nRefusals;
                if (answers[n] && *answers[n] != *expected[n]) ADD_FAILURE() << failed << " " << nCalls << ": another answer " << n;
            }
            const std::vector<std::string> changed = StoredValues::ReadAll().GetDifferences(before);
            EXPECT_EQ(changed, std::vector<std::string>()) << failed << " " << nCalls;
            // Puts the values back, so that one damage isn't reported again in all later rounds.
            if (!changed.empty()) before.Restore();
        }
        // If nothing was ever refused, the failures didn't reach the driver and the rounds proved
        // nothing.
        EXPECT_GT(nRefusals, 0);
        // One more undisturbed question shows that no failure left a lasting mark.
        EXPECT_TRUE(ask() == expected);
    }

    // The output begins as a copy of the input and so has its size. Nothing is answered when the
    // driver returns FALSE.
    std::optional<Bytes> Convert(DWORD dwMode, Bytes& devMode) const {
        Bytes converted = devMode;
        LONG cbNeeded = DEVMODEW_FULL_SIZE;
        const auto pfnConvert = Export<PFN_DRVCONVERTDEVMODE>("DrvConvertDevMode");
        const BOOL bDone = pfnConvert(const_cast<WCHAR*>(COLOUR), DevModeOf(devMode), DevModeOf(converted), &cbNeeded, dwMode);
        return bDone ? std::optional(converted) : std::nullopt;
    }
    // As programs do: the number first, then as many.
    std::optional<Bytes> AskList(HANDLE hPrinter, WORD wCapability, SIZE_T cbEntry) const {
        const auto ask = [&](void* pOutput) {
            return Export<PFN_DRVDEVICECAPABILITIES>("DrvDeviceCapabilities")(hPrinter, const_cast<WCHAR*>(COLOUR), wCapability, pOutput,
                                                                              nullptr);
        };
        const DWORD dwCount = ask(nullptr);
        if (dwCount == DC_ERROR) return {};
        // Where an entry has no size, the number itself is the answer.
        if (!cbEntry) return ToBytes(dwCount);
        // Three names of 48 bytes would take 144 bytes; the driver isn't told the size, so the
        // first count has to be right.
        Bytes list(dwCount * cbEntry);
        const DWORD dwWritten = ask(list.data());
        if (dwWritten == DC_ERROR) return {};
        // A count that changes between the two calls is an error even if both succeed.
        EXPECT_EQ(dwWritten, dwCount) << wCapability;
        return list;
    }
};

TEST_F(OneFailure, WhileAProgramAsksWhatThePrinterCanDo) {
    constexpr struct {
        WORD wCapability;
        SIZE_T cbEntry;   // 0: a number
    } QUESTIONS[] = {
        {DC_PAPERS, 2}, {DC_PAPERNAMES, 128}, {DC_PAPERSIZE, 8}, {DC_BINS, 2},         {DC_BINNAMES, 48},  {DC_ENUMRESOLUTIONS, 8},
        {DC_DUPLEX, 0}, {DC_FIELDS, 0},       {DC_STAPLE, 0},    {DC_MEDIAREADY, 128}, {DC_MEDIATYPES, 4}, {DC_MEDIATYPENAMES, 128},
    };
    // Opened before the rounds, so that the failure falls into the questions and not into the
    // opening.
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    TryEachCall([&] {
        Answers answers;
        for (const auto& [wCapability, cbEntry] : QUESTIONS) answers.push_back(AskList(hPrinter.get(), wCapability, cbEntry));
        return answers;
    });
}

TEST_F(OneFailure, WhileSettingsAreMerged) {
    Bytes wanted = Merge({});
    DevModeOf(wanted)->dmCopies = 3;
    const auto merge = [&] {
        Answers answers;
        // The empty input makes Merge pass no settings at all, which asks for the driver's own.
        for (const Bytes& input : {wanted, Bytes()}) {
            const Bytes merged = Merge(input);
            answers.push_back(merged.empty() ? std::nullopt : std::optional(merged));
        }
        return answers;
    };
    TryEachCall(merge);
}

TEST_F(OneFailure, WhileSettingsAreConverted) {
    Bytes settings = Merge({});
    TryEachCall([&] {
        Answers answers;
        for (const DWORD dwMode : {CDM_CONVERT, CDM_CONVERT351, CDM_DRIVER_DEFAULT}) answers.push_back(Convert(dwMode, settings));
        return answers;
    });
}

TEST_F(OneFailure, WhileTicketsAreMade) {
    constexpr char16_t EMPTY[] =
        u"<psf:PrintTicket xmlns:psf='http://schemas.microsoft.com/windows/2003/08/printing/printschemaframework'/>";
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    Bytes settings = Merge({});
    const DocumentPtr pTicket = NewDocument();
    const auto getText = [](HRESULT hr, const DocumentPtr& pDocument) -> std::optional<Bytes> {
        if (FAILED(hr) || !pDocument) return {};
        const std::string xml = GetXml(pDocument.Get());
        return Bytes(xml.begin(), xml.end());
    };
    TryEachCall([&] {
        Answers answers(4);
        VARIANT_BOOL bLoaded = VARIANT_FALSE;
        // The ticket is shared by all rounds and the provider writes into it, so each round begins
        // with an empty one.
        pTicket->loadXML(BStr(EMPTY).Get(), &bLoaded);
        void *pFactory = nullptr, *pObject = nullptr;
        if (Export<HRESULT (*)(REFCLSID, REFIID, void**)>("DllGetClassObject")(CLSID_QzPTProvider, IID_IClassFactory, &pFactory) != S_OK)
            return answers;
        const ComPtr<IClassFactory> factory(static_cast<IClassFactory*>(pFactory));
        if (factory->CreateInstance(nullptr, IID_IPrintTicketProvider, &pObject) != S_OK) return answers;
        const ComPtr<IPrintTicketProvider> provider(static_cast<IPrintTicketProvider*>(pObject));
        DWORD dwOptions = 0, dwFields = 0;
        INT cNamespaces = 0;
        BSTR* pNamespaces = nullptr;
        // The provider has to be bound to a printer before it can convert anything.
        if (provider->BindPrinter(hPrinter.get(), 1, &dwOptions, &dwFields, &cNamespaces, &pNamespaces) != S_OK) return answers;
        const ULONG cbSettings = static_cast<ULONG>(settings.size());
        answers[0] = getText(provider->ConvertDevModeToPrintTicket(cbSettings, DevModeOf(settings), pTicket.Get()), pTicket);
        DocumentPtr pCapabilities;
        answers[1] = getText(provider->GetPrintCapabilities(nullptr, pCapabilities.Out()), pCapabilities);
        // The two steps below read the ticket made above; the capabilities were asked without one
        // and don't depend on it.
        if (!answers[0]) return answers;
        ULONG cbRead = 0;
        DEVMODEW* pRead = nullptr;
        if (SUCCEEDED(provider->ConvertPrintTicketToDevMode(pTicket.Get(), cbSettings, DevModeOf(settings), &cbRead, &pRead)))
            answers[2] = CopyDevMode(pRead);
        // The provider allocates these settings and the caller frees them, after the copy was
        // taken.
        GlobalFree(pRead);
        // Validation may change the ticket in place, so it comes last and the text is read from
        // the same document.
        answers[3] = getText(provider->ValidatePrintTicket(pTicket.Get()), pTicket);
        return answers;
    });
}

TEST_F(OneFailure, WhileAJobStarts) {
    TryEachCall([&] {
        Answers answers(2);
        TestJob job(COLOUR);
        // A job without printer or context leaves both answers empty, which counts as two
        // refusals.
        if (!job.GetPrinterHandle() || !job.GetContext()) return answers;
        Bytes settings = job.Create();
        if (settings.empty()) return answers;
        answers[0] = settings;
        if (job.Start() == DOCUMENTEVENT_SUCCESS) answers[1] = CopyDevMode(job.GetPrinter().GetDevModeW());
        return answers;
    });
    EndAllJobs();
}

}   // namespace

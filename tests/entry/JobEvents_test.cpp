/*
 * Calls the driver's job functions as a spooler would, with -1 in place of a device context, and
 * compares answers and output. Buffers are filled with 0xEE beforehand, so that a byte written too
 * many or too few shows. The filter query has a test of its own, because its output is a structure
 * with a list of events.
 */
#include <cstddef>
#include <numeric>
#include "tests/entry/DriverTest.h"

namespace {

class JobEvents : public DriverTest {
protected:
    // The buffer is exactly as large as the driver is told.
    INT Tell(INT nEscape, Bytes& output, HDC hdc = reinterpret_cast<HDC>(-1)) const {
        const auto pfnTell = Export<PFN_DRVDOCUMENTEVENT>("DrvDocumentEvent");
        return pfnTell(nullptr, hdc, nEscape, 0, nullptr, static_cast<ULONG>(output.size()), output.empty() ? nullptr : output.data());
    }
};

TEST_F(JobEvents, EveryJobIsAccepted) {
    DEVQUERYPRINT_INFO info{};
    EXPECT_TRUE(Export<PFN_DEVQUERYPRINTEX>("DevQueryPrintEx")(&info));
}

TEST_F(JobEvents, WithoutADeviceContextAreAnsweredAtOnce) {
    for (INT nEscape = 0; nEscape <= 15; ++nEscape) {
        if (nEscape == DOCUMENTEVENT_QUERYFILTER) continue;
        // Supported are 1 to 13 except DOCUMENTEVENT_STARTPAGE; 0, 14 and 15 test both ends of the
        // range.
        const bool bSupported = nEscape >= 1 && nEscape <= 13 && nEscape != DOCUMENTEVENT_STARTPAGE;
        const bool bHasResult = nEscape >= DOCUMENTEVENT_ENDPAGE && nEscape <= DOCUMENTEVENT_ABORTDOC;
        for (const SIZE_T cbOut : {0, 7, 8, 9}) {
            Bytes output(cbOut, 0xEE), expected = output;
            // A result takes 8 bytes: of 9 the last one keeps 0xEE, and of 7 none is touched,
            // while the returned answer stays the same.
            if (bHasResult && cbOut >= 8) std::fill_n(expected.begin(), 8, 0);
            EXPECT_EQ(Tell(nEscape, output), bSupported) << nEscape;
            EXPECT_EQ(output, expected) << nEscape;
        }
    }
}

TEST_F(JobEvents, AreAllWantedAsFarAsTheirListHasRoom) {
    constexpr SIZE_T HEADER_SIZE = offsetof(DOCEVENT_FILTER, aDocEventCall);
    constexpr UINT UNTOUCHED = 0xEEEEEEEE;
    // The smaller of allocated count and real room limits the list: {4, 13} and {13, 4} both
    // return 4 and report 13 as needed. Where all 13 fit, the needed count isn't written.
    const struct {
        UINT nAllocated;
        SIZE_T nRoom;
        UINT nReturned, nNeeded;
    } cases[] = {{13, 13, 13, UNTOUCHED}, {20, 20, 13, UNTOUCHED}, {4, 13, 4, 13}, {13, 4, 4, 13}, {0, 1, 0, 13}};
    for (const auto& [nAllocated, nRoom, nReturned, nNeeded] : cases) {
        Bytes output(HEADER_SIZE + nRoom * sizeof(DWORD), 0xEE);
        auto* const pFilter = reinterpret_cast<DOCEVENT_FILTER*>(output.data());
        pFilter->cElementsAllocated = nAllocated;
        EXPECT_EQ(Tell(DOCUMENTEVENT_QUERYFILTER, output), DOCUMENTEVENT_SUCCESS);
        EXPECT_EQ(pFilter->cElementsReturned, nReturned);
        EXPECT_EQ(pFilter->cElementsNeeded, nNeeded);
        std::vector<DWORD> events(nRoom), expected(nRoom, UNTOUCHED);
        std::memcpy(events.data(), output.data() + HEADER_SIZE, nRoom * sizeof(DWORD));
        // Events are listed as 1, 2, 3 and so on; entries behind the returned ones must still be
        // 0xEEEEEEEE.
        std::iota(expected.begin(), expected.begin() + nReturned, 1);
        EXPECT_EQ(events, expected);
    }
    // One byte less than the header is refused just as an empty buffer is.
    for (const SIZE_T cbOut : {SIZE_T{0}, HEADER_SIZE - 1}) {
        Bytes output(cbOut, 0xEE);
        EXPECT_EQ(Tell(DOCUMENTEVENT_QUERYFILTER, output), DOCUMENTEVENT_UNSUPPORTED);
    }
}

}   // namespace

// Printers with models of the test's own.
#pragma once
#include "api/ModelIds.h"
#include "common/Files.h"
#include "modeldata/ModelRecordArray.h"
#include "tests/printerdata/PrinterTest.h"

// A test puts records together, and they become a data file in the driver's folder, a driver that
// names the file and a queue that uses the driver. OpenWithModel does all of it in this order,
// since the file must exist when the printer is opened.
class ModelTest : public PrinterTest {
protected:
    static constexpr char16_t PRINTER[] = u"Test Printer";

    static std::vector<BYTE> Join(const ModelRecordArray& records) {
        std::vector<BYTE> block(records.GetSize());
        records.Join(block.data());
        return block;
    }

    static void WriteDriverFile(const host::Text& name, const std::vector<BYTE>& bytes) {
        // A failed ASSERT leaves only this function; the test goes on and may then fail to open
        // its printer.
        ASSERT_TRUE(ReplaceFileBytes((DRIVER_FOLDER + name).c_str(), {bytes}));
    }
    static void WriteDriverFile(const host::Text& name, std::string_view text) {
        WriteDriverFile(name, std::vector<BYTE>(text.begin(), text.end()));
    }
    static void WriteModel(const host::Text& name, const std::vector<BYTE>& block) {
        std::vector<BYTE> file(16);   // times of the files it was made from
        file.insert(file.end(), block.begin(), block.end());
        WriteDriverFile(name, file);
    }

    // Without a driver name the driver is called like the printer. Other names allow a driver
    // whose name differs from that of its queue.
    static void AddPrinter(const host::Text& dataFile, const host::Text& driver = PRINTER, const std::vector<host::Text>& otherFiles = {}) {
        host::AddDriver({driver, u"QVUU60_X.dll", dataFile, u"QVUU60_X.dll", otherFiles});
        host::AddQueue({.name = PRINTER, .driver = driver, .port = PORT, .server = u""});
    }

    static PrinterData OpenWithModel(const ModelRecordArray& records) {
        WriteModel(u"TEST.MDX", Join(records));
        AddPrinter(u"TEST.MDX");
        return Open(PRINTER);
    }
};

// Printers whose models have help files of their own.
#pragma once
#include <cstring>
#include <fstream>
#include "modeldata/ModelCache.h"
#include "tests/printerdata/PrinterTest.h"

// Each test gets the sample model with entries for help files added, and puts the files themselves
// into the driver's folder with AddFile, so a model can name a file that isn't there.
class HelpFiles : public PrinterTest {
protected:
    // A printer whose model names help files by locale.
    static PrinterData OpenWithHelp(const std::vector<std::pair<WORD, host::Text>>& files) {
        std::vector<BYTE> model = LoadModelDescription("Test", (DRIVER_FOLDER + host::Text(u"SMPC1412.XML")).c_str());
        reinterpret_cast<MD_BASE*>(model.data())->Flags3.HelpSupport = TRUE;
        for (WORD i = 0; i < files.size(); ++i) {
            MD_HELPFILE entry{{MD_KIND_HELPFILE, i, sizeof(MD_HELPFILE), MD_SIGNATURE}, {}, files[i].first};
            // The cleared entry supplies the null behind the name, which must therefore be shorter
            // than the field.
            std::memcpy(&entry.FileName, files[i].second.data(), files[i].second.size() * sizeof(WCHAR));
            const BYTE* const pEntry = reinterpret_cast<const BYTE*>(&entry);
            model.insert(model.end(), pEntry, pEntry + sizeof entry);
        }
        std::ofstream out(GetFile(u"Help.mdx"), std::ios::binary);
        // The model starts behind 16 bytes of file times; their values don't matter here.
        out << std::string(16, ' ');
        out.write(reinterpret_cast<const char*>(model.data()), static_cast<std::streamsize>(model.size()));
        // Closed before the printer is opened, or the end of the model might still be unwritten.
        out.close();
        host::AddDriver({COLOUR, u"QVUU60_X.dll", u"Help.mdx", u"QVUU60_X.dll", {u"QVRc60_X.dll"}});
        return Open();
    }
    static std::filesystem::path GetFile(const host::Text& name) { return PlatformPath(DRIVER_FOLDER + name); }
    static void AddFile(const host::Text& name) { std::ofstream(GetFile(name)) << "help"; }
};

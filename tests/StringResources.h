// Writes the resources of a module: the texts that a test wants it to have.
#pragma once
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include "platform/base.h"

inline std::string Utf16Bytes(const std::u16string& text) { return {reinterpret_cast<const char*>(text.data()), text.size() * 2}; }

class StringResources {
public:
    // The "Strings" resources by their number. They replace what the module had.
    static void Write(const std::filesystem::path& module, const std::map<WORD, std::string>& texts) {
        const std::filesystem::path file = module.string() + ".res";
        std::filesystem::remove(file);
        std::ofstream out(file, std::ios::binary);
        WriteResource(out, u"", 0, "");
        for (const auto& [wId, text] : texts) WriteResource(out, u"STRINGS", wId, text);
    }

private:
    static void Write(std::ostream& out, DWORD value) { out.write(reinterpret_cast<const char*>(&value), sizeof value); }
    static void Pad(std::ostream& out) {
        while (out.tellp() % 4) out.put(0);
    }
    static void WriteResource(std::ostream& out, const std::u16string& type, WORD wId, const std::string& data) {
        const DWORD cbType = type.empty() ? 4 : static_cast<DWORD>(type.size() + 1) * 2;
        Write(out, static_cast<DWORD>(data.size()));
        Write(out, 8 + (cbType + 4 + 3) / 4 * 4 + 16);
        if (type.empty())
            Write(out, 0x0000FFFF);
        else
            out.write(reinterpret_cast<const char*>(type.c_str()), cbType);
        Write(out, 0xFFFF | wId << 16);
        Pad(out);
        for (int i = 0; i < 4; ++i) Write(out, 0);
        out << data;
        Pad(out);
    }
};

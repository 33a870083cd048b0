// write_universal FOLDER: what the universal driver has beside the descriptions of the sample models in that folder. These are the
// database from which it makes the file of the model that it has met, and the files that serve where a model isn't known.
#include <filesystem>
#include <fstream>
#include <iostream>
#include "host/TemporaryFolder.h"
#include "modeldata/ModelCache.h"
#include "modeldata/ModelTests.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "samples/writers/ModelWriters.h"

namespace fs = std::filesystem;

namespace {

constexpr DWORD OWN_BRAND = 0, PARTNER_BRAND = 2;
constexpr char COLOUR_MODEL[] = "SMPC1412", MONO_MODEL[] = "SMPM1120";

FileBytes LoadModel(const fs::path& folder, const std::string& name, DWORD brand) {
    const std::u16string path = u"C:\\Windows\\" + fs::path(name + ".XML").u16string();
    fs::copy_file(folder / (name + ".XML"), PlatformPath(path.c_str()), fs::copy_options::overwrite_existing);
    FileBytes model = LoadModelDescription("write_universal", path.c_str());
    MD_RECORD* const header = ModelBlock(model).Find(MD_KIND_BASE, 0);
    if (!header) throw std::runtime_error(name + ".XML can't be compiled");
    auto& base = reinterpret_cast<MD_BASE&>(*header);
    base.Flags1.OEM_ID = brand != OWN_BRAND;
    base.Flags2.OEM_Res_ID = brand;
    return model;
}

void Write(const fs::path& path, const FileBytes& bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (!file.flush()) throw std::runtime_error(path.string() + " can't be written");
}

void WriteDatabase(const fs::path& folder) {
    UdmWriter database;
    const auto add = [&](const char* name, const char* description, DWORD brand) {
        FileBytes model = LoadModel(folder, description, brand);
        database.AddModel(name, ModelBlock(model));
    };
    add(COLOUR_MODEL, COLOUR_MODEL, OWN_BRAND);
    add(MONO_MODEL, MONO_MODEL, OWN_BRAND);
    add("PTNC1412", COLOUR_MODEL, PARTNER_BRAND);
    add("PTNM1120", MONO_MODEL, PARTNER_BRAND);
    Write(folder / "SMPUNIV.MDU", database.GetRecordFile());
    Write(folder / "SMPUNIV.BIN", database.GetModelIndex());
}

void WriteFilesForUnknownModels(const fs::path& folder) {
    constexpr std::size_t HEADER_SIZE = 16;   // times of the files that such a file was made from
    for (const DWORD brand : {0, 1, 2})
        for (const bool colour : {false, true}) {
            FileBytes file = LoadModel(folder, colour ? COLOUR_MODEL : MONO_MODEL, brand);
            file.insert(file.begin(), HEADER_SIZE, 0);
            Write(folder / GetUniversalModelFileName(brand, colour), file);
        }
}

}   // namespace

int main(int argc, char** argv) try {
    if (argc != 2) return 2;
    const TemporaryFolder root;
    host::Start(root.GetPath());
    WriteDatabase(argv[1]);
    WriteFilesForUnknownModels(argv[1]);
    host::Stop();
    return 0;
} catch (const std::exception& failure) {
    std::cerr << failure.what() << "\n";
    return 1;
}

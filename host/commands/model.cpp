/*
 * Compiles an XML model description and lists the compiled data. The parser is given a path of the
 * platform, so Run starts the platform on a temporary folder and copies the file there first. The
 * parser then makes one block of bytes, which is printed with the parser's help.
 */
#include <iostream>
#include <memory>
#include "host/Command.h"
#include "host/GivenFile.h"
#include "host/ModelListing.h"
#include "host/NewFile.h"
#include "host/TemporaryFolder.h"
#include "platform/host.h"
#include "platform/kernel.h"

namespace {

// The platform at work on an empty folder: a description can be looked at before any printer is installed.
class ScratchHost {
public:
    // The folder is a member, so it exists before the platform starts and is destroyed only after
    // the destructor's body has stopped it.
    ScratchHost() { host::Start(m_folder.GetPath()); }
    ~ScratchHost() { host::Stop(); }
    ScratchHost(const ScratchHost&) = delete;

private:
    const TemporaryFolder m_folder;
};

void Run(const Arguments& arguments) {
    static constexpr char16_t COPY[] = u"C:\\model.XML";
    const std::string& file = arguments.operands[0];
    const ScratchHost platform;
    std::ifstream given = OpenGivenFile(file);
    // Stream buffer iterators copy the bytes as they are; formatted reading would skip white
    // space.
    WriteWholeFile(PlatformPath(COPY), {std::istreambuf_iterator(given), {}});

    CXMLParser parser;
    parser.LoadXMLFile(COPY);
    if (!parser.CompileModelData()) throw std::runtime_error(file + ": " + parser.GetError());
    BYTE* data = nullptr;
    DWORD size = 0;
    parser.GetCompiledData(&data, &size, nullptr);
    // The block belongs to the caller from here on and is freed even if PrintModel throws.
    const std::unique_ptr<BYTE[]> owner(data);
    std::cout << file << ": " << size << " bytes of model data\n";
    PrintModel(std::cout, ModelBlock({data, size}), parser);
}

}   // namespace

extern const Command modelCommand{
    .name = "model",
    .operands = "FILE",
    .summary = "Compile a model description and list what it says",
    .details = "FILE is an XML file like those in samples/models.\n",
    .options = {},
    .run = Run,
};

// The colour sample with a description that says something else.
#pragma once
#include <sstream>
#include <string>
#include "modeldata/ModelCache.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

class ChangedModelTest : public PrinterTest {
protected:
    // What the model has in place of the sample's, "element=value" or "item/element=value". Lists have "|" between their items; without
    // a value the model lacks the element. What only counts together has ";" between it.
    static void ChangeModel(const std::string& changes) {
        std::istringstream words(changes);
        for (std::string change; std::getline(words, change, ';');) ChangeElement(change);
    }

private:
    static void ChangeElement(const std::string& change) {
        const SIZE_T nValue = std::min(change.find('='), change.size()), nElement = change.rfind('/', nValue) + 1;
        const std::string item = nElement ? change.substr(0, nElement - 1) : Utf8FromUtf16(COLOUR);
        const std::string element = change.substr(nElement, nValue - nElement);
        const std::string start = "<" + element + ">", end = "</" + element + ">";
        const host::Text path = host::Text(DRIVER_FOLDER) + u"SMPC1412.XML";
        const Bytes former = LoadModelDescription("ChangedModel", path.c_str());
        std::string model = Content(path);
        const SIZE_T nInside = model.find('>', model.find("name=\"" + item + "\"")) + 1, nOld = model.find(start, nInside);
        if (nOld != model.npos) model.erase(nOld, model.find(end, nOld) + end.size() - nOld);
        if (nValue < change.size()) model.insert(nInside, start + MakeItems(change.substr(nValue + 1)) + end);
        Put(path, model);
        EXPECT_NE(LoadModelDescription("ChangedModel", path.c_str()), former) << "the model is the sample's";
    }
    static std::string MakeItems(const std::string& value) {   // elements that are no lists only have a text, in an item or not
        std::string items;
        std::istringstream words(value);
        for (std::string item; std::getline(words, item, '|');) items += "<Item>" + item + "</Item>";
        return items;
    }
};

// What a compiled model says, for people.
#pragma once
#include <iosfwd>
#include "modeldata/CXMLParser.h"
#include "modeldata/ModelBlock.h"

// The records carry no names: those come from the description that they were made of.
void PrintModel(std::ostream& out, const ModelBlock& model, const CXMLParser& description);

// XPath over a tree, with the prefixes that its document was told.
#pragma once
#include "platform/com/XmlTree.h"

std::shared_ptr<xmlDoc> ParseSelectionNames(BSTR declarations);   // null: not a list of declarations

#pragma once
#include "brannlib/files/IO_XmlStreamWriter.h"

namespace SAU {
// Writes a file of the data folder. The user is asked before it replaces one, and told when it can't be written. False:
// nothing was written.
bool WriteXmlFile(const StringC& name, const char* root, const std::function<void(IO::XmlStreamWriterC&)>& write);
}

#pragma once
#include "brannlib/files/IO_XmlStreamWriter.h"
#include "design/Ifc.h"

// What reports and the log file say about building objects.
namespace SAU {
void WritePlace(IO::XmlStreamWriterC&, const char* element, const ZETA::Vector3T&);  // with its end
// Attribute "type".
void WriteElementType(IO::XmlStreamWriterC&, const ABL::IfcEngineI&, const ABL::IfcObjectApi&, const char* prefix);
void WriteAttributes(IO::XmlStreamWriterC&, ABL::IfcObjectApi&);
void WriteBox(IO::XmlStreamWriterC&, const ABL::IfcElementApiI&);

struct ProfileNamesS {
  const char *element = "IfcProfileApi", *description = "ProfileDescription";
  const char *type = "", *parameter = "";  // prefixes of values
  int decimals = 6;
};
// Nothing when it is none.
void WriteProfile(IO::XmlStreamWriterC&, ABL::IfcEngineI&, ABL::IfcObjectApi&, const ProfileNamesS&);

struct AttributeVisitorS {
  std::function<void(const StringC& name, const double&)> real;
  std::function<void(const StringC& name, const int&)> integer;
  std::function<void(const StringC& name, const StringC&)> text;
};
void VisitAttributes(ABL::IfcObjectApi&, const AttributeVisitorS&);  // in that order
}

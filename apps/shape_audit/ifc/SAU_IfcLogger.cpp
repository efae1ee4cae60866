/*
 * Writes building objects as XML: type, identity, attributes, body and profile.
 * LogIfcCommand::Execute puts the selected objects side by side, or walks the whole tree with
 * WriteNode if no object is selected; both ways lead to WriteObject. All functions share one
 * writer and open and close elements by hand, so a StartElement without its EndElement would shift
 * the nesting of all that follows.
 */
#include "ifc/SAU_IfcLogger.h"

#include "app/Registry.h"
#include "gui/Message.h"
#include "ifc/SAU_IfcCommand.h"
#include "ifc/SAU_IfcXml.h"
#include "report/SAU_XmlFile.h"

namespace SAU {
namespace {
using WriterC = IO::XmlStreamWriterC;

// Names from the model become legal ones, and each stands once.
void WriteNamedAttributes(WriterC& writer, ABL::IfcObjectApi& object) {
  // Lives for one call, so the numbering starts anew with each object. XML forbids the same
  // attribute twice in an element: a second "Width" becomes "Width_2", a third "Width_3".
  std::map<std::string, int> used;
  const auto write = [&](const StringC& name, const auto& value) {
    std::string legal = WriterC::XmlName(name);
    if (const int count = ++used[legal]; count > 1) legal += "_" + std::to_string(count);
    writer.WriteAttribute(legal.c_str(), value);
  };
  writer.StartElement("Attrs");
  // One generic lambda serves as all three callbacks. Its copies refer to the same map, so names
  // are counted across them.
  VisitAttributes(object, {write, write, write});
  writer.EndElement();
}

void WriteBody(WriterC& writer, const ABL::IfcElementApiI& body) {
  const auto& vertices = body.GetVertices();
  const auto writePoint = [&](const char* element, const char* number, size_t i, const ZETA::Vector3T& p) {
    writer.StartElement(element).WriteAttribute(number, i);
    writer.WriteAttribute("x", p.x).WriteAttribute("y", p.y).WriteAttribute("z", p.z).EndElement();
  };
  const auto writeAll = [&](const char* list, const char* element, const std::vector<ZETA::Vector3T>& points) {
    writer.StartElement(list).WriteAttribute("count", points.size());
    for (size_t i = 0; i < points.size(); ++i) writePoint(element, "id", i, points[i]);
    writer.EndElement();
  };
  writer.StartElement("IfcElementApiI");
  WriteBox(writer, body);
  writeAll("Vertices", "V", vertices);
  writeAll("Normals", "N", body.GetNormals());
  writer.StartElement("Faces").WriteAttribute("count", body.GetFaces().size());
  // Each entry is an index into the vertices and is written with the coordinates found there. An
  // index past their end is left out, while the count above is that of the whole list.
  for (const uint32_t i : body.GetFaces()) {
    if (i < vertices.size()) writePoint("F", "vId", i, vertices[i]);
  }
  // Closes the faces, then the body.
  writer.EndElement().EndElement();
}

void WriteObject(WriterC& writer, ABL::IfcEngineI& engine, ABL::IfcObjectApi& object) {
  writer.StartElement("IfcObject");
  WriteElementType(writer, engine, object, "eET_");
  writer.StartElement("IfcObjectApi").WriteAttribute("name", object.GetName());
  writer.WriteAttribute("className", object.GetClassName()).WriteAttribute("globalID", object.GetGlobalId());
  writer.WriteAttribute("uniqueID", object.GetUniqueId()).EndElement();
  WriteNamedAttributes(writer, object);
  const ABL::IfcElementApiI* const body = object.GetElement();
  if (body && !body->GetVertices().empty()) WriteBody(writer, *body);
  WriteProfile(writer, engine, object, {"IfcProfileInstanceApiI", "ProfileDescriptionApiI", "ePD_", "ePP_", 9});
  writer.EndElement();
}

void WriteNode(WriterC& writer, ABL::IfcEngineI& engine, ABL::IfcNodeApiI& node) {
  writer.StartElement("Ifc").WriteAttribute("childs", node.GetChildCount());
  if (ABL::IfcObjectApi* object = node.GetObject()) WriteObject(writer, engine, *object);
  // The parent keeps the position among its children, so nothing called in this loop may start
  // another walk over the same node. The recursion walks the child instead.
  for (ABL::IfcNodeApiI* child = node.FirstChild(); child; child = node.NextChild()) WriteNode(writer, engine, *child);
  writer.EndElement();
}
}

// Keeps only the pointer: the map has to outlive the command.
LogIfcCommand::LogIfcCommand(GSV::GeospatialViewCtrlC* map) : m_map(map) {}

bool LogIfcCommand::Execute() {
  const StringC name = L"IfcLogger.xml";
  ABL::IfcEngineI* const engine = ABL::InterfaceAccessorC::GetIfcEngine();
  // Without an engine no file is begun, and the result is false.
  const bool isWritten = engine && WriteXmlFile(name, "IfcLogger", [&](WriterC& writer) {
                           const IfcChoiceS choice = GetIfcChoice(*m_map);
                           for (const uint32_t id : choice.objects) {
                             ABL::IfcObjectApi* const object = engine->GetObject(id);
                             if (!object || !object->GetElement()) continue;
                             writer.StartElement("Ifc");
                             WriteObject(writer, *engine, *object);
                             writer.EndElement();
                           }
                           // Selected faces don't count here: with faces but no objects chosen,
                           // the whole tree is written.
                           if (choice.objects.empty()) WriteNode(writer, *engine, *engine->GetAll());
                         });
  if (isWritten) GUI::ShowMessage(GUI::MessageDialogC::MT_Info, -1, StringC::Formatted(L"Created file '%s'", name));
  return isWritten;
}
}

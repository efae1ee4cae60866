#include "ifc/SAU_IfcXml.h"

namespace SAU {
namespace {
using WriterC = IO::XmlStreamWriterC;
constexpr int UNKNOWN = 65535;
using NamesT = std::map<int, const char*>;

const NamesT ELEMENTS{{0, "WallStandardCase"},
                      {1, "Wall"},
                      {2, "Window"},
                      {3, "Member"},
                      {4, "Column"},
                      {5, "FlowSegment"},
                      {6, "FlowFitting"},
                      {8, "Slab"},
                      {9, "Beam"},
                      {10, "BuildingElementProxy"},
                      {11, "ReinforcementBar"},
                      {12, "Grid"},
                      {13, "Sphere"},
                      {14, "RightCircularCone"},
                      {15, "RightCircularCylinder"},
                      {UNKNOWN, "Unknown"}};
const NamesT PROFILES{{0, "ArbitraryClosed"},  {1, "ArbitraryOpen"},   {2, "Composite"},         {3, "Derived_PD"},
                      {4, "AsymmetricIShape"}, {5, "Circle"},          {6, "CircleHollow"},      {7, "Ellipse"},
                      {8, "Rectangle"},        {9, "RectangleHollow"}, {10, "RectangleRounded"}, {11, "Trapezium"},
                      {12, "CShape"},          {13, "IShape"},         {14, "LShape"},           {15, "TShape"},
                      {16, "UShape"},          {17, "ZShape"},         {18, "ClosedShell"},      {UNKNOWN, "Unknown"}};
constexpr std::pair<int, const char*> PARAMETERS[] = {{0, "Radius"},
                                                      {1, "WallThickness"},
                                                      {2, "SemiAxis1"},
                                                      {3, "SemiAxis2"},
                                                      {4, "XDim"},
                                                      {5, "YDim"},
                                                      {6, "InnerFilletRadius"},
                                                      {7, "OuterFilletRadius"},
                                                      {8, "RoundingRadius"},
                                                      {9, "BottomXDim"},
                                                      {10, "TopXDim"},
                                                      {11, "TopXOffset"},
                                                      {12, "Depth"},
                                                      {13, "Width"},
                                                      {14, "Girth"},
                                                      {15, "InternalFilletRadius"},
                                                      {16, "OverallDepth"},
                                                      {17, "OverallWidth"},
                                                      {27, "FlangeEdgeRadius"},
                                                      {30, "FlangeSlope"},
                                                      {18, "FlangeThickness"},
                                                      {25, "FlangeWidth"},
                                                      {19, "FilletRadius"},
                                                      {20, "Thickness"},
                                                      {21, "EdgeRadius"},
                                                      {22, "LegSlope"},
                                                      {23, "CentreOfGravityInX"},
                                                      {24, "CentreOfGravityInY"},
                                                      {26, "WebThickness"},
                                                      {28, "WebEdgeRadius"},
                                                      {29, "WebSlope"},
                                                      {31, "TopFlangeWidth"},
                                                      {32, "TopFlangeThickness"},
                                                      {33, "TopFlangeFilletRadius"},
                                                      {UNKNOWN, "Unknown"}};

void WriteType(WriterC& writer, const NamesT& names, int type, const char* prefix) {
  const auto name = names.find(type);
  writer.WriteAttribute("type", name == names.end() ? std::to_string(type) : std::string(prefix) + name->second);
}
void WriteCoordinates(WriterC& writer, const ZETA::Vector3T& point) {
  writer.WriteAttribute("x", point.x).WriteAttribute("y", point.y).WriteAttribute("z", point.z);
}
template <class T>
void Visit(ABL::IfcObjectApi& object, bool (ABL::IfcObjectApi::*first)(StringC&, T&),
           bool (ABL::IfcObjectApi::*next)(StringC&, T&), const std::function<void(const StringC&, const T&)>& take) {
  StringC name;
  T value{};
  for (bool more = (object.*first)(name, value); more; more = (object.*next)(name, value)) take(name, value);
}
}

void WritePlace(WriterC& writer, const char* element, const ZETA::Vector3T& point) {
  writer.StartElement(element);
  WriteCoordinates(writer, point);
  writer.EndElement();
}

void WriteElementType(WriterC& writer, const ABL::IfcEngineI& engine, const ABL::IfcObjectApi& object,
                      const char* prefix) {
  WriteType(writer, ELEMENTS, engine.GetElementType(object), prefix);
}

void VisitAttributes(ABL::IfcObjectApi& object, const AttributeVisitorS& visitor) {
  using ObjectT = ABL::IfcObjectApi;
  Visit<double>(object, &ObjectT::FirstRealAttribute, &ObjectT::NextRealAttribute, visitor.real);
  Visit<int>(object, &ObjectT::FirstIntegerAttribute, &ObjectT::NextIntegerAttribute, visitor.integer);
  Visit<StringC>(object, &ObjectT::FirstTextAttribute, &ObjectT::NextTextAttribute, visitor.text);
}
void WriteAttributes(WriterC& writer, ABL::IfcObjectApi& object) {
  const auto write = [&](const StringC& name, const auto& value) {
    writer.StartElement("Attr").WriteAttribute("name", name).WriteAttribute("value", value).EndElement();
  };
  writer.StartElement("Attrs");
  VisitAttributes(object, {write, write, write});
  writer.EndElement();
}

void WriteBox(WriterC& writer, const ABL::IfcElementApiI& body) {
  ZETA::Vector3T low, high;
  body.GetBoundingBox(low, high);
  writer.StartElement("BBox");
  WritePlace(writer, "Max", high);
  WritePlace(writer, "Min", low);
  writer.EndElement();
}

void WriteProfile(WriterC& writer, ABL::IfcEngineI& engine, ABL::IfcObjectApi& object, const ProfileNamesS& names) {
  if (!engine.QueryProfile(object)) return;
  if (const ABL::IfcProfileInstanceApiI* profile = object.GetProfileInstance()) {
    writer.StartElement(names.element);
    WritePlace(writer, "Location", profile->GetLocation());
    writer.StartElement("Extrusion").WriteAttribute("length", profile->GetLength());
    WriteCoordinates(writer, profile->GetDirection());
    writer.EndElement().StartElement("Transf");
    for (int i = 0; i < 16; ++i) {
      const char name[] = {'d', char('0' + i / 4), char('0' + i % 4), 0};
      writer.WriteAttribute(name, profile->GetTransformation()[i]);
    }
    writer.EndElement();
    if (const ABL::ProfileDescriptionApiI* description = profile->GetDescription()) {
      writer.StartElement(names.description);
      WriteType(writer, PROFILES, description->GetType(), names.type);
      double value = 0;
      for (const auto& [code, name] : PARAMETERS) {
        if (!description->GetParameter(code, value)) continue;
        writer.StartElement("Prop").WriteAttribute("name", std::string(names.parameter) + name);
        writer.WriteAttribute("value", value, names.decimals).EndElement();
      }
      writer.EndElement();
    }
    writer.EndElement();
  }
  engine.ReleaseProfile(object);
}
}

/*
 * Turns IFC model files into the objects, trees and shapes that the ABL engine interface hands
 * out. MakeEngine adds the files one by one to an EngineC: a StepC parses the file, then a
 * ModelReaderC fills deques of ObjectC and NodeC, which move into the engine when the whole file
 * could be read. Objects are found by ids that run on across the files, and the interfaces pass
 * out plain pointers into the engine, so it has to outlive their use. An UnknownS costs an object
 * its shape when thrown while that is made, and otherwise the file.
 */
#include "ifc/Model.h"

#include "app/Registry.h"
#include "base/Log.h"
#include "files/DataJob.h"
#include "ifc/Openings.h"
#include "surface/Vectors.h"

namespace IFC {
namespace {
using Point3T = ZETA::Vector3T;
constexpr int UNKNOWN = 65535;
LOG::ChannelC& Log() { return LOG::ChannelC::Get("Design"); }

// The proper spelling of a class name and the number that GetElementType gives for it. Several
// classes can share a number, as pipe and duct segments share 5. An entry without a number keeps
// UNKNOWN but still makes its entities objects.
struct ClassS {
  const char* name;
  int type = UNKNOWN;
};
// IsProduct takes an entity whose type is listed here as an object without looking at its
// attributes, so a new entry changes which entities become objects as well as their type.
const std::map<std::string, ClassS, std::less<>>& GetClasses() {  // files have the names in capitals
  // Built once, at the first call. std::less<> lets the map be searched with a string view,
  // without a std::string made for each search.
  static const std::map<std::string, ClassS, std::less<>> classes = [] {
    std::map<std::string, ClassS, std::less<>> all;
    for (const ClassS entry : std::initializer_list<ClassS>{{"IfcWallStandardCase", 0},
                                                            {"IfcWall", 1},
                                                            {"IfcWallElementedCase", 1},
                                                            {"IfcWindow", 2},
                                                            {"IfcWindowStandardCase", 2},
                                                            {"IfcMember", 3},
                                                            {"IfcMemberStandardCase", 3},
                                                            {"IfcColumn", 4},
                                                            {"IfcColumnStandardCase", 4},
                                                            {"IfcFlowSegment", 5},
                                                            {"IfcPipeSegment", 5},
                                                            {"IfcDuctSegment", 5},
                                                            {"IfcCableSegment", 5},
                                                            {"IfcCableCarrierSegment", 5},
                                                            {"IfcFlowFitting", 6},
                                                            {"IfcPipeFitting", 6},
                                                            {"IfcDuctFitting", 6},
                                                            {"IfcCableFitting", 6},
                                                            {"IfcCableCarrierFitting", 6},
                                                            {"IfcSlab", 8},
                                                            {"IfcSlabStandardCase", 8},
                                                            {"IfcSlabElementedCase", 8},
                                                            {"IfcBeam", 9},
                                                            {"IfcBeamStandardCase", 9},
                                                            {"IfcBuildingElementProxy", 10},
                                                            {"IfcReinforcingBar", 11},
                                                            {"IfcGrid", 12},
                                                            {"IfcSite"},
                                                            {"IfcBuilding"},
                                                            {"IfcBuildingStorey"},
                                                            {"IfcSpace"},
                                                            {"IfcDoor"},
                                                            {"IfcDoorStandardCase"},
                                                            {"IfcStair"},
                                                            {"IfcStairFlight"},
                                                            {"IfcRamp"},
                                                            {"IfcRampFlight"},
                                                            {"IfcRoof"},
                                                            {"IfcRailing"},
                                                            {"IfcCovering"},
                                                            {"IfcCurtainWall"},
                                                            {"IfcPlate"},
                                                            {"IfcPlateStandardCase"},
                                                            {"IfcFooting"},
                                                            {"IfcPile"},
                                                            {"IfcFurnishingElement"},
                                                            {"IfcFurniture"},
                                                            {"IfcFlowTerminal"},
                                                            {"IfcFlowController"},
                                                            {"IfcSanitaryTerminal"},
                                                            {"IfcElementAssembly"},
                                                            {"IfcDiscreteAccessory"},
                                                            {"IfcMechanicalFastener"},
                                                            {"IfcReinforcingMesh"},
                                                            {"IfcTendon"},
                                                            {"IfcCivilElement"},
                                                            {"IfcGeographicElement"},
                                                            {"IfcBridge"},
                                                            {"IfcBridgePart"},
                                                            {"IfcRoad"},
                                                            {"IfcRoadPart"},
                                                            {"IfcRailway"},
                                                            {"IfcFacility"},
                                                            {"IfcFacilityPart"},
                                                            {"IfcDistributionElement"},
                                                            {"IfcDistributionFlowElement"},
                                                            {"IfcDistributionChamberElement"},
                                                            {"IfcTransportElement"},
                                                            {"IfcAnnotation"},
                                                            {"IfcCourse"},
                                                            {"IfcPavement"},
                                                            {"IfcKerb"}}) {
      std::string capitals = entry.name;
      std::transform(capitals.begin(), capitals.end(), capitals.begin(),
                     [](unsigned char c) { return char(std::toupper(c)); });
      all[capitals] = entry;
    }
    return all;
  }();
  return classes;
}

// --- objects

class ElementC : public ABL::IfcElementApiI {
 public:
  // Moves the triangles to their final place and gives the three corners their own vertices, so
  // triangle t has the vertices 3t to 3t + 2 and the indices simply count up. FindParts and
  // GetSurfacePart rely on this layout; sharing vertices between triangles would break both.
  ElementC(const std::vector<TriangleT>& triangles, const MatrixT& place) {
    for (const auto& triangle : triangles) {
      std::array<Point3T, 3> p;
      std::transform(triangle.begin(), triangle.end(), p.begin(),
                     [&](const Point3T& corner) { return place.Apply(corner); });
      // The corners run counter-clockwise seen from outside, so this points outwards as long as
      // the place doesn't mirror.
      const Point3T normal = QTN::Unit(Cross(p[1] - p[0], p[2] - p[0]));
      // A triangle without area has no direction and is left out, so the numbers of the triangles
      // here can differ from those in the body.
      if (Length(normal) == 0) continue;
      for (const auto& corner : p) {
        m_faces.push_back(uint32_t(m_vertices.size()));
        m_vertices.push_back(corner), m_normals.push_back(normal);
        m_box.Add(corner);
      }
    }
  }
  const std::vector<Point3T>& GetVertices() const override { return m_vertices; }
  const std::vector<Point3T>& GetNormals() const override { return m_normals; }
  const std::vector<uint32_t>& GetFaces() const override { return m_faces; }
  void GetBoundingBox(Point3T& min, Point3T& max) const override { min = m_box.low, max = m_box.high; }

 private:
  std::vector<Point3T> m_vertices, m_normals;  // each triangle has its own
  std::vector<uint32_t> m_faces;
  QTN::BoxS m_box;
};

// An extrusion in its final place, which is at the same time the description of its own profile.
// Both interfaces are served by one object, so a description lives just as long as its instance.
class InstanceC : public ABL::IfcProfileInstanceApiI, public ABL::ProfileDescriptionApiI {
 public:
  InstanceC(const ExtrusionS& extrusion, const MatrixT& place)
      : m_type(extrusion.profile.type),
        m_parameters(extrusion.profile.parameters),
        m_outlines(extrusion.profile.outlines),
        m_place(place * extrusion.place) {
    m_location = m_place.Apply({});
    // Apply moves points, so the location is taken off again to get a pure direction. Measuring
    // after the move lets the length follow the scale of the map: 3 m at a scale of 0.9996 become
    // 2.9988 m.
    const Point3T way = m_place.Apply(extrusion.length * extrusion.direction) - m_location;
    m_length = Length(way);
    m_direction = QTN::Unit(way);
  }
  double GetLength() const override { return m_length; }
  Point3T GetDirection() const override { return m_direction; }
  Point3T GetLocation() const override { return m_location; }
  // Points into this object. The rows follow one another, and the shift is in the fourth column.
  const double* GetTransformation() const override { return &m_place.m[0][0]; }
  const ABL::ProfileDescriptionApiI* GetDescription() const override { return this; }
  int GetType() const override { return m_type; }
  // Leaves the value untouched when the profile has no such parameter.
  bool GetParameter(int code, double& value) const override {
    const auto found = m_parameters.find(code);
    if (found == m_parameters.end()) return false;
    value = found->second;
    return true;
  }
  const OutlinesT& GetOutlines() const override { return m_outlines; }

 private:
  int m_type;
  std::map<int, double> m_parameters;
  OutlinesT m_outlines;
  MatrixT m_place;
  Point3T m_location, m_direction;
  double m_length = 0;
};

// A list with one reading position, as the First and Next calls of the interface need it. Two
// walks over the same list at the same time would disturb each other. At the end the arguments
// keep their old values.
template <class T>
struct AttributesS {
  std::vector<std::pair<StringC, T>> all;
  size_t next = 0;
  bool Next(StringC& name, T& value) {
    if (next >= all.size()) return false;
    std::tie(name, value) = all[next++];
    return true;
  }
  bool First(StringC& name, T& value) { return next = 0, Next(name, value); }
};

// What is known of one entity. ReadObject fills it and the engine owns it. The element is null
// when there is no shape, and the profile is null too when the shape is more than one plain
// extrusion.
class ObjectC : public ABL::IfcObjectApi {
 public:
  StringC GetName() const override { return name; }
  StringC GetClassName() const override { return className; }
  StringC GetGlobalId() const override { return globalId; }
  uint32_t GetUniqueId() const override { return id; }
  bool FirstTextAttribute(StringC& n, StringC& v) override { return texts.First(n, v); }
  bool NextTextAttribute(StringC& n, StringC& v) override { return texts.Next(n, v); }
  bool FirstRealAttribute(StringC& n, double& v) override { return reals.First(n, v); }
  bool NextRealAttribute(StringC& n, double& v) override { return reals.Next(n, v); }
  bool FirstIntegerAttribute(StringC& n, int& v) override { return integers.First(n, v); }
  bool NextIntegerAttribute(StringC& n, int& v) override { return integers.Next(n, v); }
  const ABL::IfcElementApiI* GetElement() const override { return element.get(); }
  // The profile shows between QueryProfile and ReleaseProfile; before and after that the answer is
  // null, even when there is one.
  const ABL::IfcProfileInstanceApiI* GetProfileInstance() const override { return isQueried ? profile.get() : nullptr; }

  uint32_t id = 0;
  int type = UNKNOWN;
  StringC name, className, globalId;
  AttributesS<StringC> texts;
  AttributesS<double> reals;
  AttributesS<int> integers;
  std::unique_ptr<ElementC> element;
  std::unique_ptr<InstanceC> profile;
  bool isQueried = false;
  std::vector<uint32_t> parts;  // of its triangles; empty until one is asked for
};

// A place in the tree. It owns neither its object nor its children, which live in the deques of
// the model. The root of a file and the root above all files have no object. The position of the
// walk is kept in the node, so a nested walk over the same children would upset the outer one.
class NodeC : public ABL::IfcContainerApiI {
 public:
  int GetChildCount() const override { return int(children.size()); }
  ABL::IfcObjectApi* GetObject() override { return object; }
  ABL::IfcNodeApiI* FirstChild() override { return next = 0, NextChild(); }
  ABL::IfcNodeApiI* NextChild() override { return next < children.size() ? children[next++] : nullptr; }
  ObjectC* object = nullptr;
  std::vector<NodeC*> children;
  size_t next = 0;
};

// --- a file

using ReportT = std::function<bool(double part)>;

// Reads one parsed file. The relations are gathered in maps before the objects are made, because
// an object needs its openings, additions and property sets at that moment, wherever they stand in
// the file. The step data is held by reference and has to outlive the reader.
class ModelReaderC {
 public:
  ModelReaderC(const StepC& step, uint32_t firstId) : m_step(step), m_nextId(firstId) {}

  // How many objects have a body that can't be made
  int Read(std::deque<ObjectC>& objects, std::deque<NodeC>& nodes, NodeC& root, const ReportT& report) {
    // The units come first, since the map conversion and the shapes are computed with them. A
    // failure in either of these two steps gives up the whole file, as no shape could be placed
    // properly.
    ReadUnits();
    ReadMapConversion();
    for (const uint32_t id : m_step.GetAll("IFCRELVOIDSELEMENT")) {
      const EntityS relation = m_step.Get(id);
      m_openings[relation[4].ref].push_back(relation[5].ref);
    }
    // Something is added to these elements by another entity. Their own body alone would be wrong,
    // so ReadObject refuses to make one.
    for (const uint32_t id : m_step.GetAll("IFCRELPROJECTSELEMENT")) m_extended.insert(m_step.Get(id)[4].ref);
    for (const uint32_t id : m_step.GetAll("IFCRELDEFINESBYPROPERTIES")) {
      const EntityS relation = m_step.Get(id);
      for (const auto& object : relation[4].items) m_properties[object.ref].push_back(relation[5].ref);
    }
    // The pointers stay good while more nodes are added, because a deque doesn't move its elements
    // when it grows at the end.
    std::map<uint32_t, NodeC*> byNumber;
    std::vector<uint32_t> order;
    size_t done = 0;
    for (const uint32_t id : m_step.GetAll()) {
      ++done;
      if (!IsProduct(id)) continue;
      // A false from the report leaves by exception, so nothing of a cancelled file gets into the
      // engine. The part counts the entities passed, not just the products.
      if (!report(double(done) / double(m_step.GetAll().size()))) throw UnknownS{"cancelled"};
      auto& object = objects.emplace_back();
      ReadObject(m_step.Get(id), object);
      auto& node = nodes.emplace_back();
      node.object = &object;
      byNumber[id] = &node;
      order.push_back(id);
    }
    std::map<uint32_t, uint32_t> parents;
    // emplace keeps the first parent that is found, so the order of the calls below is a ranking:
    // a part of an assembly that is also listed in a storey stays with its assembly.
    const auto relate = [&](const char* type, size_t parent, size_t children) {
      for (const uint32_t id : m_step.GetAll(type)) {
        const EntityS relation = m_step.Get(id);
        for (const auto& child : relation[children].items) parents.emplace(child.ref, relation[parent].ref);
      }
    };
    // The last relation names its children before the parent, hence the swapped positions.
    relate("IFCRELAGGREGATES", 4, 5), relate("IFCRELNESTS", 4, 5), relate("IFCRELCONTAINEDINSPATIALSTRUCTURE", 5, 4);
    // A second pass, since a parent can stand later in the file than its child. Objects whose
    // parent is no object here, such as the project, hang at the root.
    for (const uint32_t id : order) {
      const auto parent = parents.find(id);
      const bool isInside =
          parent != parents.end() && byNumber.contains(parent->second) && !IsAbove(id, parent->second, parents);
      (isInside ? byNumber[parent->second] : &root)->children.push_back(byNumber[id]);
    }
    return m_withoutBody;
  }

 private:
  // Whether following the parents from `other` leads to `id` or into a ring. With A in B and B in
  // A, both answer true and go to the root; hung under each other they couldn't be reached from
  // there. Something below such a ring goes to the root too. `seen` makes the walk end.
  static bool IsAbove(uint32_t id, uint32_t other, const std::map<uint32_t, uint32_t>& parents) {  // a ring of parents
    std::set<uint32_t> seen;
    while (other != id && seen.insert(other).second) {
      const auto parent = parents.find(other);
      if (parent == parents.end()) return false;
      other = parent->second;
    }
    return true;
  }
  // Decides whether an entity becomes an object. Openings are kept out because ReadOpenings takes
  // them as holes of their element, and relations because they are no things at all.
  bool IsProduct(uint32_t id) const {
    const auto type = m_step.GetType(id);
    if (type == "IFCOPENINGELEMENT" || type == "IFCOPENINGSTANDARDCASE" || type == "IFCVIRTUALELEMENT" ||
        type.starts_with("IFCREL"))
      return false;
    if (GetClasses().contains(type)) return true;
    const auto known = m_productTypes.find(type);
    if (known != m_productTypes.end()) return known->second;
    const EntityS entity = m_step.Get(id);  // a class of later editions shows by what it refers to
    const bool isRooted = entity[0].kind == ValueS::Text && entity[0].text.size() > 1;
    const bool isProduct = isRooted && m_step.GetType(entity[5].ref) == "IFCLOCALPLACEMENT" &&
                           m_step.GetType(entity[6].ref) == "IFCPRODUCTDEFINITIONSHAPE";
    // A no is remembered just for types without a global id. A rooted entity may merely lack its
    // shape or placement, while the next one of the same type has both, so that type is looked at
    // again.
    if (isProduct || !isRooted) m_productTypes[type] = isProduct;
    return isProduct;
  }

  // Follows converted units down to an SI unit and multiplies the factors on the way. An inch
  // given as 25.4 millimetres makes 25.4 * 0.001 = 0.0254. The depth limit ends units that refer
  // to themselves.
  double ReadUnit(const EntityS& unit, int depth = 0) const {  // in metres or radians
    constexpr int deepest = 5;
    static const std::map<std::string, double> prefixes{
        {"EXA", 1e18},  {"PETA", 1e15},  {"TERA", 1e12},   {"GIGA", 1e9},   {"MEGA", 1e6},   {"KILO", 1e3},
        {"HECTO", 1e2}, {"DECA", 10},    {"DECI", 0.1},    {"CENTI", 1e-2}, {"MILLI", 1e-3}, {"MICRO", 1e-6},
        {"NANO", 1e-9}, {"PICO", 1e-12}, {"FEMTO", 1e-15}, {"ATTO", 1e-18}};
    // No prefix is given, so it is the plain unit.
    if (unit.type == "IFCSIUNIT" && unit[2].kind != ValueS::Enum) return 1;
    if (unit.type == "IFCSIUNIT") {
      const auto prefix = prefixes.find(unit[2].text);
      if (prefix == prefixes.end()) throw UnknownS{"its units"};
      return prefix->second;
    }
    const EntityS measure = m_step.Get(unit[3]);  // a foot, a degree
    if (!measure || depth > deepest) throw UnknownS{"its units"};
    return measure[0][0].number * ReadUnit(m_step.Get(measure[1]), depth + 1);
  }
  void ReadUnits() {
    for (const uint32_t id : m_step.GetAll("IFCUNITASSIGNMENT")) {
      for (const auto& ref : m_step.Get(id)[0].items) {
        const EntityS unit = m_step.Get(ref);
        if (unit[1].text == "LENGTHUNIT") m_units.length = ReadUnit(unit);
        if (unit[1].text == "PLANEANGLEUNIT") m_units.angle = ReadUnit(unit);
      }
    }
    // Written with a negation so that a NaN is refused as well as zero and negative numbers.
    if (!(m_units.length > 0) || !(m_units.angle > 0)) throw UnknownS{"its units"};
  }
  // From the model's own system into the grid
  void ReadMapConversion() {
    if (m_step.GetAll("IFCMAPCONVERSION").empty()) return;
    const EntityS map = m_step.Get(m_step.GetAll("IFCMAPCONVERSION").front());
    // The unit belongs to the target system of the conversion. When it names none, the map is
    // taken to use the unit of the model.
    const EntityS unit = m_step.Get(m_step.Get(map[1])[6]);
    const double mapUnit = unit ? ReadUnit(unit) : m_units.length,
                 given = map[7].kind == ValueS::Number ? map[7].number : 1;
    // The scale should hold the change of units, but often has just that of the projection
    const bool isUnitLeftOut = std::abs(given - 1) < 0.01 && mapUnit != m_units.length;
    // Shapes are already in metres when they meet this matrix, so the change of units is taken out
    // of the scale. For a model in millimetres and a map in metres, a given 0.001 makes 0.001 * 1
    // / 0.001 = 1. A given 0.9996 can't hold that change and is used as it is.
    const double scale = isUnitLeftOut ? given : given * mapUnit / m_units.length;
    const double x = map[5].kind == ValueS::Number ? map[5].number : 1, y = map[6].number, size = std::hypot(x, y);
    const bool isPlaced = map[2].kind == ValueS::Number && map[3].kind == ValueS::Number;
    if (!(size > 0) || !(scale > 0) || !isPlaced) throw UnknownS{"its place on the map"};
    // x and y are the direction of the model's x axis in the grid and may have any length: 3 and 4
    // have the size 5 and give a cosine of 0.6 and a sine of 0.8. The turn is about the vertical
    // axis alone.
    m_toGrid.m[0][0] = m_toGrid.m[1][1] = scale * x / size;
    m_toGrid.m[1][0] = scale * y / size, m_toGrid.m[0][1] = -scale * y / size;
    m_toGrid.m[2][2] = scale;
    // The shift is in units of the map and is not scaled.
    for (int i = 0; i < 3; ++i) m_toGrid.m[i][3] = map[size_t(2 + i)].number * mapUnit;
  }
  // Multiplies the placements from the outermost down to this one: a wall at 0.5 m in a storey at
  // 3 m ends up at 3.5 m. An entity that isn't there ends the chain. The depth limit turns a ring
  // of placements into an UnknownS, which costs the object its shape but not the file.
  MatrixT GetPlace(const EntityS& placement, int depth = 0) const {
    constexpr int deepest = 100;
    if (!placement) return {};
    if (placement.type != "IFCLOCALPLACEMENT" || depth > deepest) throw UnknownS{placement.type};
    return GetPlace(m_step.Get(placement[0]), depth + 1) * ReadPlacement(m_step, m_step.Get(placement[1]), m_units);
  }

  // Text and properties are read before the shape, so an object whose shape fails still has its
  // name, attributes and place in the tree. The id is taken first, so that ids and positions in
  // the deque keep in step.
  void ReadObject(const EntityS& entity, ObjectC& object) {
    object.id = m_nextId++;
    object.globalId = DecodeText(entity[0].text);
    object.name = DecodeText(entity[2].text);
    const auto known = GetClasses().find(entity.type);
    std::string className = entity.type;
    if (known != GetClasses().end()) {
      className = known->second.name;
      object.type = known->second.type;
    } else {
      // The file has capitals throughout, so the inner ones of an unlisted class can't be
      // restored: IFCSIGNAL becomes Ifcsignal.
      std::transform(className.begin() + 1, className.end(), className.begin() + 1,
                     [](unsigned char c) { return char(std::tolower(c)); });
    }
    object.className = StringC(className);
    constexpr std::array<std::pair<size_t, const wchar_t*>, 3> own{
        {{3, L"Description"}, {4, L"ObjectType"}, {7, L"Tag"}}};
    for (const auto& [at, name] : own) {
      if (entity[at].kind == ValueS::Text && !entity[at].text.empty())
        object.texts.all.emplace_back(name, DecodeText(entity[at].text));
    }
    for (const uint32_t id : m_properties[entity.id]) ReadProperties(m_step.Get(id), object);
    if (entity.type == "IFCSPACE") return;  // a room is no part of the building
    try {
      const auto body = ReadBody(m_step, m_step.Get(entity[6]), m_units);
      if (!body) return;
      // Checked after the body, so that an element without any body isn't counted as a failure.
      if (m_extended.contains(entity.id)) throw UnknownS{"additions"};
      const MatrixT own = GetPlace(m_step.Get(entity[5]));
      const auto openings = ReadOpenings(entity.id, own);
      if (!openings.empty() && !body->extrusion) throw UnknownS{"openings in what is no extrusion"};
      // The openings are cut in the element's own place, and the result is then moved into the
      // grid as a whole.
      object.element = std::make_unique<ElementC>(
          openings.empty() ? body->triangles : CutOpenings(*body->extrusion, openings), m_toGrid * own);
      // Nothing may be left after the cutting. An element that exists therefore has at least one
      // triangle, on which FindSurfacePart relies.
      if (object.element->GetFaces().empty()) object.element.reset();
      // With openings the profile and its length would describe the uncut piece, so there is none.
      if (object.element && body->extrusion && openings.empty())
        object.profile = std::make_unique<InstanceC>(*body->extrusion, m_toGrid * own);
    } catch (const UnknownS& unknown) {
      Log().Write(LOG::Warning, "%s %s has no body: %s", object.className, object.name, unknown.what);
      ++m_withoutBody;
    }
  }

  // An opening that can't be made into one extrusion fails the whole element, rather than leaving
  // it with a hole missing.
  std::vector<ExtrusionS> ReadOpenings(uint32_t element, const MatrixT& place) const {  // in the place of the element
    std::vector<ExtrusionS> openings;
    const auto found = m_openings.find(element);
    if (found == m_openings.end()) return openings;
    for (const uint32_t id : found->second) {
      const EntityS opening = m_step.Get(id);
      const auto body = ReadBody(m_step, m_step.Get(opening[6]), m_units);
      if (!body || !body->extrusion) throw UnknownS{"an opening that is no extrusion"};
      openings.push_back(*body->extrusion);
      // Read from the right: from the profile to the opening, out into the model, then into the
      // element. With the element at x = 10 and the opening at x = 12, the hole lies at 2.
      openings.back().place = place.Inverse() * GetPlace(m_step.Get(opening[5])) * body->extrusion->place;
    }
    return openings;
  }

  // Sorts the values of one set into the three lists of the object. Lengths are turned into
  // metres, so 2500 in a file in millimetres becomes 2.5; other numbers stay as written.
  void ReadProperties(const EntityS& set, ObjectC& object) const {
    const bool areQuantities = set.type == "IFCELEMENTQUANTITY";
    for (const auto& ref : set[areQuantities ? 5 : 4].items) {
      const EntityS property = m_step.Get(ref);
      const StringC name = DecodeText(property[0].text);
      if (areQuantities && property[3].kind == ValueS::Number) {
        object.reals.all.emplace_back(name,
                                      property[3].number * (property.type == "IFCQUANTITYLENGTH" ? m_units.length : 1));
      }
      const ValueS& typed = property[2];
      // Properties without a single typed value, such as lists and tables, are passed over.
      if (areQuantities || typed.kind != ValueS::Typed) continue;
      const ValueS& value = typed[0];
      if (value.kind == ValueS::Text)
        object.texts.all.emplace_back(name, DecodeText(value.text));
      else if (value.kind == ValueS::Enum)
        object.texts.all.emplace_back(name, StringC(value.text));
      else if (value.kind == ValueS::Number && typed.text == "IFCINTEGER")
        object.integers.all.emplace_back(name, int(std::clamp(value.number, -2e9, 2e9)));
      else if (value.kind == ValueS::Number)
        object.reals.all.emplace_back(name,
                                      value.number * (typed.text.ends_with("LENGTHMEASURE") ? m_units.length : 1));
    }
  }

  const StepC& m_step;
  uint32_t m_nextId;
  // The keys are views, so the text that GetType refers to has to outlive this reader.
  mutable std::map<std::string_view, bool> m_productTypes;  // those that are decided
  UnitsS m_units;
  MatrixT m_toGrid;
  std::map<uint32_t, std::vector<uint32_t>> m_openings;  // of elements
  std::set<uint32_t> m_extended;                         // elements to which something is added
  std::map<uint32_t, std::vector<uint32_t>> m_properties;
  int m_withoutBody = 0;
};

// --- all files

class EngineC : public ABL::IfcEngineI {
 public:
  // Everything is built in local variables and joined to the engine at the end, so a file that
  // fails leaves no trace but the message, and its ids go to the next one.
  void Add(const std::filesystem::path& file, const ReportT& report) {
    StepC step;
    std::string reason;
    std::deque<ObjectC> objects;
    std::deque<NodeC> nodes;
    auto root = std::make_unique<NodeC>();
    try {
      // Parsing fills the first half of the progress and building the objects the second.
      if (!step.Read(file, reason, [&](double part) { return report(part / 2); })) throw UnknownS{reason};
      const int withoutBody =
          ModelReaderC(step, m_nextId).Read(objects, nodes, *root, [&](double part) { return report((1 + part) / 2); });
      if (withoutBody > 0)
        RCL::DataJobFilesC::TellUnread(file, "Objects whose shape is missing: " + std::to_string(withoutBody));
    } catch (const UnknownS& unknown) {
      RCL::DataJobFilesC::TellUnread(file, "It can't be read: " + unknown.what);
      return;
    }
    // The count and the raw pointer have to be taken before the moves below empty their sources.
    // Moving a deque hands over its storage, so the pointers between nodes and objects stay good.
    m_nextId += uint32_t(objects.size());
    m_all.children.push_back(root.get());
    m_models.push_back({StringC::FromPath(file.stem()), std::move(root), std::move(objects), std::move(nodes)});
    // Keeps object id n at position n - 1. When a first file has 3 objects, the next file starts
    // with id 4 at position 3.
    for (auto& object : m_models.back().objects) m_objects.push_back(&object);
  }
  bool IsEmpty() const { return m_models.empty(); }

  // The name is that of the file without its extension. Of two files with the same name the first
  // one is found.
  ABL::IfcContainerApiI* GetContainer(const StringC& name) override {
    const auto model = std::find_if(m_models.begin(), m_models.end(), [&](const auto& m) { return m.name == name; });
    return model == m_models.end() ? nullptr : model->root.get();
  }
  ABL::IfcContainerApiI* GetAll() override { return &m_all; }
  ABL::IfcObjectApi* GetObject(uint32_t id) override { return Find(id); }
  int GetElementType(const ABL::IfcObjectApi& object) const override {
    const ObjectC* own = Find(object.GetUniqueId());
    return own ? own->type : UNKNOWN;
  }
  // Queries aren't counted: one ReleaseProfile hides the profile again, however often it was
  // queried.
  bool QueryProfile(ABL::IfcObjectApi& object) override {
    ObjectC* own = Find(object.GetUniqueId());
    return own && (own->isQueried = own->profile != nullptr);
  }
  void ReleaseProfile(ABL::IfcObjectApi& object) override {
    if (ObjectC* own = Find(object.GetUniqueId())) own->isQueried = false;
  }

  // The parts of an object are worked out at the first question and then kept. The triangle counts
  // as in the faces of the element; 0 means that there is no part.
  uint32_t FindSurfacePart(uint32_t objectId, uint32_t triangle) override {
    ObjectC* object = Find(objectId);
    if (!object || !object->element) return 0;
    if (object->parts.empty()) FindParts(*object);
    return triangle < object->parts.size() ? object->parts[triangle] : 0;
  }
  // Knows just the parts that FindSurfacePart has already made. The faces count within the
  // returned vertices, not within those of the element.
  bool GetSurfacePart(uint32_t partId, std::vector<Point3T>& vertices, std::vector<uint32_t>& faces) override {
    vertices.clear(), faces.clear();
    const auto part = m_parts.find(partId);
    if (part == m_parts.end()) return false;
    const ObjectC& object = *part->second;
    for (size_t t = 0; t < object.parts.size(); ++t) {
      for (size_t i = 3 * t; object.parts[t] == partId && i < 3 * t + 3; ++i) {
        faces.push_back(uint32_t(vertices.size()));
        vertices.push_back(object.element->GetVertices()[i]);
      }
    }
    return true;
  }

 private:
  struct ModelS {
    StringC name;
    std::unique_ptr<NodeC> root;
    std::deque<ObjectC> objects;  // these never move: pointers to them are handed out
    std::deque<NodeC> nodes;
  };
  ObjectC* Find(uint32_t id) const { return id >= 1 && id <= m_objects.size() ? m_objects[id - 1] : nullptr; }

  // Triangles that hang together and lie within a degree of the first one's plane
  void FindParts(ObjectC& object) {
    using PlaceT = std::array<long long, 3>;
    // About 0.99985, compared with the dot product of two unit normals.
    const double sameDirection = std::cos(std::numbers::pi / 180);
    const auto &vertices = object.element->GetVertices(), &normals = object.element->GetNormals();
    // Corners are compared on a raster of a tenth of a millimetre, so that small rounding errors
    // don't separate neighbours: 1.23456 becomes 12346.
    const auto place = [&](size_t i) {
      return PlaceT{std::llround(vertices[i].x * 1e4), std::llround(vertices[i].y * 1e4),
                    std::llround(vertices[i].z * 1e4)};
    };
    std::map<std::pair<PlaceT, PlaceT>, std::vector<size_t>> sides;
    const auto side = [&](size_t t, size_t i) {
      const PlaceT a = place(3 * t + i), b = place(3 * t + (i + 1) % 3);
      // Neighbouring triangles run along their common side in opposite directions. Sorting the two
      // ends gives both the same key.
      return std::pair(std::min(a, b), std::max(a, b));
    };
    const size_t count = vertices.size() / 3;
    for (size_t t = 0; t < count; ++t) {
      for (size_t i = 0; i < 3; ++i) sides[side(t, i)].push_back(t);
    }
    object.parts.assign(count, 0);
    for (size_t first = 0; first < count; ++first) {
      if (object.parts[first] != 0) continue;
      const uint32_t id = m_nextPart++;
      m_parts[id] = &object;
      object.parts[first] = id;
      // A list of triangles still to be looked at instead of recursion, which could go very deep
      // on a fine mesh. Triangles get their part before they enter it, so none enters twice.
      std::vector<size_t> open{first};
      while (!open.empty()) {
        const size_t t = open.back();
        open.pop_back();
        for (size_t i = 0; i < 3; ++i) {
          for (const size_t other : sides[side(t, i)]) {
            // The comparison is with the first triangle, not with the neighbour; otherwise a part
            // could creep around a curve. With facets 0.9 degrees apart, the second joins the
            // first, but the third is 1.8 degrees off and starts a new part.
            if (object.parts[other] != 0 || Dot(normals[3 * first], normals[3 * other]) < sameDirection) continue;
            object.parts[other] = id;
            open.push_back(other);
          }
        }
      }
    }
  }

  std::deque<ModelS> m_models;
  std::vector<ObjectC*> m_objects;
  NodeC m_all;
  uint32_t m_nextId = 1;
  // Object ids count from 1, so part ids that start this high don't get mixed up with them, and 0
  // stays free for no part.
  static constexpr uint32_t FIRST_PART = 0x40000000;
  uint32_t m_nextPart = FIRST_PART;
  std::map<uint32_t, ObjectC*> m_parts;
};

// The first function builds the engine; the one it returns puts it into use. When no file could be
// read the engine is null, and so is what gets registered.
RCL::DataJobFilesC s_files("Ifc", ".ifc", [](const auto& files, const auto& report) {
  std::shared_ptr<ABL::IfcEngineI> engine = MakeEngine(files, report);
  return [engine] {
    static std::shared_ptr<ABL::IfcEngineI> present;
    // The new engine is registered before `present` lets go of the old one, so the registered
    // pointer doesn't refer to a destroyed engine in between.
    ABL::InterfaceAccessorC::SetIfcEngine(engine.get());
    present = engine;
  };
});
// The variable exists for its initialiser, which registers the source when the program starts.
const bool s_source = (ABL::InterfaceAccessorC::SetIfcSource([] { s_files.Update(); }), true);
}

// Files that can't be read are left out, and the result is null when none is left. An empty report
// means that nobody wants to cancel.
std::unique_ptr<ABL::IfcEngineI> MakeEngine(const std::vector<std::filesystem::path>& files, const ReportT& report) {
  auto engine = std::make_unique<EngineC>();
  for (size_t i = 0; i < files.size(); ++i) {
    // Spreads the progress evenly over the files: half of the second of two files is (1 + 0.5) / 2
    // = 0.75.
    engine->Add(files[i], [&](double part) { return !report || report((double(i) + part) / double(files.size())); });
  }
  if (engine->IsEmpty()) return nullptr;
  return engine;
}
}

namespace ABL {
// The destructors of the interfaces need one definition in the program, because those of the
// classes above call them.
ProfileDescriptionApiI::~ProfileDescriptionApiI() = default;
IfcProfileInstanceApiI::~IfcProfileInstanceApiI() = default;
IfcElementApiI::~IfcElementApiI() = default;
IfcObjectApi::~IfcObjectApi() = default;
IfcNodeApiI::~IfcNodeApiI() = default;
IfcEngineI::~IfcEngineI() = default;
}

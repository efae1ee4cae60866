#pragma once
#include "export/run/EXP_BaseConfig.h"
#include "shapes/SHP_Attributes.h"

namespace SHP {
enum ShapeTypeT { ST_PointZ = 11, ST_ArcZ = 13, ST_PolygonZ = 15 };

// One object of the job: a shape with its record.
struct ShpEntityC : AttributesC {
  explicit ShpEntityC(ShapeTypeT shapeType) : type(shapeType) {}
  void AddVertex(double x, double y, double z);  // a missing height counts as 0: shapes have one everywhere
  void BeginPart();                              // of a line or area, before its first vertex

  ShapeTypeT type;
  StringC code;  // names the layer
  std::vector<double> xs, ys, zs;
  std::vector<int> parts;  // their first vertices
};

// Shapes of one type and a table with one record for each. It is collected first, since a table gets all its fields
// before its first record.
class ShpLayerC {
 public:
  explicit ShpLayerC(ShapeTypeT type) : m_type(type) {}
  void Add(const ShpEntityC&);
  uint64_t GetSize() const;  // bytes that its files take, rather more than less

  // Writes NAME.shp with .shx, .dbf and .cpg beside it. `step` comes before each shape, another answer than 8001 ends
  // it. 8003: something could not be written. 8011: the fields are too many for a table.
  EXP::ResultT Write(const std::filesystem::path& shp, bool withHeights,
                     const std::function<EXP::ResultT()>& step) const;

 private:
  struct FieldT {
    std::string name;
    int type;            // 0: nothing is in it
    size_t longest = 0;  // of its texts, bytes
  };
  struct ShapeT {  // where its data begin
    size_t vertex, part, value;
  };
  struct ColumnT {
    size_t place, width;
  };
  size_t GetField(const std::string& name, int type, size_t expected);
  std::vector<ColumnT> GetColumns() const;  // one for each field and one for the end
  void FillRecord(size_t shape, const std::vector<ColumnT>&, std::string& record) const;

  ShapeTypeT m_type;
  std::vector<FieldT> m_fields;
  std::vector<ShapeT> m_shapes = std::vector<ShapeT>(1);  // and the end of the last one
  std::vector<double> m_xs, m_ys, m_zs;
  std::vector<int> m_parts;
  std::string m_values;  // of all records: two bytes for the field, one for the length, the text
};
}

#pragma once
#include "export/content/EXP_CommonFunctions.h"
#include "export/dxf/EXP_DxfFile.h"
#include "records/Media.h"

namespace EXP {
// Colour, line style and layer of an entity, and the page that it leads to.
class DxfAttributesC : public SDI::DisplayAttributesC {
 public:
  DxfAttributesC() = default;  // black, solid, layer "0"
  explicit DxfAttributesC(const SDI::DisplayAttributesC& display) : DisplayAttributesC(display) {}
  const StringC& GetLayer() const { return m_layer; }
  void SetLayer(const StringC&);  // characters that a layer cannot have become "_"; an empty name is layer "0"
  void SetLink(const StringC& link) { m_link = link; }  // relative to the drawing
  void Write(DxfFileC&) const;
  void WriteLink(DxfFileC&) const;  // after all other groups of the entity

 private:
  StringC m_layer = L"0", m_link;
};

class DxfEntityC {
 public:
  virtual ~DxfEntityC() = default;
  virtual void Write(DxfFileC&) const = 0;
};
using DxfEntitiesT = std::vector<std::unique_ptr<DxfEntityC>>;

class DxfPointC : public DxfEntityC {
 public:
  DxfPointC(const GMP::VertexC& place, const DxfAttributesC& attributes) : m_place(place), m_attributes(attributes) {}
  void Write(DxfFileC&) const override;

 private:
  GMP::VertexC m_place;
  DxfAttributesC m_attributes;
};

class DxfLineC : public DxfEntityC {
 public:
  DxfLineC(const GMP::VertexC& from, const GMP::VertexC& to, const DxfAttributesC& attributes)
      : m_from(from), m_to(to), m_attributes(attributes) {}
  void Write(DxfFileC&) const override;

 private:
  GMP::VertexC m_from, m_to;
  DxfAttributesC m_attributes;
};

class DxfArcC : public DxfEntityC {  // lies at the height of its start
 public:
  DxfArcC(const GMP::CircularArcC& arc, const DxfAttributesC& attributes) : m_arc(arc), m_attributes(attributes) {}
  void Write(DxfFileC&) const override;

 private:
  GMP::CircularArcC m_arc;
  DxfAttributesC m_attributes;
};

class DxfSplineC : public DxfEntityC {  // a polyline; closed when it ends exactly where it began
 public:
  DxfSplineC(std::vector<VertexT> vertices, const DxfAttributesC& attributes)
      : m_vertices(std::move(vertices)), m_attributes(attributes) {}
  void Write(DxfFileC&) const override;

 private:
  std::vector<VertexT> m_vertices;
  DxfAttributesC m_attributes;
};

enum HorizontalT { HJ_Left = 0, HJ_Centre = 1, HJ_Right = 2 };
enum VerticalT { VJ_Baseline = 0, VJ_Middle = 1, VJ_Top = 2 };

class DxfTextC : public DxfEntityC {
 public:
  DxfTextC(const GMP::VertexC& place, const DxfAttributesC& attributes, const StringC& text, HorizontalT horizontal,
           VerticalT vertical, double height)  // written three times as high
      : m_place(place),
        m_attributes(attributes),
        m_text(text),
        m_horizontal(horizontal),
        m_vertical(vertical),
        m_height(height) {}
  void Write(DxfFileC&) const override;

 protected:
  int GetVerticalCode() const;
  GMP::VertexC m_place;
  DxfAttributesC m_attributes;
  StringC m_text;
  HorizontalT m_horizontal;
  VerticalT m_vertical;
  double m_height;
};

class BlockAttributeC : public DxfTextC {  // the definition in a block, and its value at an insert
 public:
  BlockAttributeC(const DxfTextC& text, const StringC& tag) : DxfTextC(text), m_tag(tag) {}
  void Write(DxfFileC&) const override;  // the definition
  void WriteValue(DxfFileC&) const;

 private:
  void WriteFrame(DxfFileC&, const char* entity) const;
  StringC m_tag;
};

class DxfInsertC : public DxfEntityC {  // a block at a place
 public:
  DxfInsertC(const StringC& block, const GMP::VertexC& place, const DxfAttributesC& attributes, double rotation = 0)
      : m_block(block), m_place(place), m_attributes(attributes), m_rotation(rotation) {}  // counter-clockwise, radians
  void AddAttributes(const DxfEntitiesT&);  // those that are block attributes
  void Write(DxfFileC&) const override;

 private:
  StringC m_block;
  GMP::VertexC m_place;
  DxfAttributesC m_attributes;
  double m_rotation;
  std::vector<BlockAttributeC> m_values;
};

class BlockC : public DxfEntityC {
 public:
  BlockC(const StringC& name, const GMP::VertexC& base) : m_name(name), m_base(base) {}
  void Add(std::unique_ptr<DxfEntityC> entity) { m_entities.push_back(std::move(entity)); }
  void Write(DxfFileC&) const override;

 private:
  StringC m_name;
  GMP::VertexC m_base;
  DxfEntitiesT m_entities;
};
}

#include "export/dxf/EXP_DxfConverter.h"

namespace EXP {
namespace {
// "Fence" of Fence_012; empty when the name has no such counter.
StringC GetNameWithoutCounter(const StringC& name) {
  const std::wstring& text = name.str();
  const size_t size = text.size();
  const auto isDigit = [](wchar_t c) { return c >= L'0' && c <= L'9'; };
  if (size < 5 || text[size - 4] != L'_' || !std::all_of(text.end() - 3, text.end(), isDigit)) return {};
  return text.substr(0, size - 4);
}
}

GMP::VertexC DxfConverterC::Mirror(const GMP::VertexC& place) const {
  return {m_axes.east * place.GetX(), m_axes.north * place.GetY(), place.GetZ()};
}
std::vector<VertexT> DxfConverterC::Mirror(std::vector<VertexT> vertices) const {
  for (VertexT& vertex : vertices) {
    vertex.x *= m_axes.east;
    vertex.y *= m_axes.north;
    vertex.bulge *= m_axes.east * m_axes.north;
  }
  return vertices;
}

StringC DxfConverterC::GetFeatureLayerName(const ODM::DbFeatureC& feature, const GMP::PolycurveC& curve) const {
  const StringC name = GetNameWithoutCounter(feature.GetName());
  if (feature.IsClosed() || name.IsEmpty()) return L"0";
  switch (m_config.GetLayerMode()) {
    case LM_One:
      return L"0";
    case LM_Code:
    case LM_Attributes:
      return DxfFileC::EscapeName(name, DxfFileC::EN_LayerName);
    case LM_LineNumber:
      return DxfFileC::EscapeName(feature.GetName(), DxfFileC::EN_LayerName);
    case LM_CodeGroup:
    case LM_Description: {
      const int start = curve.GetFromPoint()->GetID();
      if (start <= 0) return L"0";
      const auto point = m_config.GetJobDataBase()->Get<ODM::DbTechnicalPointC>(uint32_t(start));
      return GetPointLayerName(QVB::ReadCodes(point), m_config.GetLayerMode() != LM_Description);
    }
  }
  QTN_REPORT("false");
  return L"0";
}

bool DxfConverterC::WriteLine(const ODM::DbFeatureRefC& line) { return WriteFeature(line); }
bool DxfConverterC::WriteArea(const ODM::DbFeatureRefC& area) { return WriteFeature(area); }

bool DxfConverterC::WriteFeature(const ODM::DbFeatureRefC& feature) {
  const Ptr<GMP::GeometryBaseC> geometry = feature.IsNull() ? nullptr : feature->GetGeometry();
  const auto* curve = dynamic_cast<const GMP::PolycurveC*>(geometry.Get());
  if (!curve || curve->IsEmpty()) return false;
  DxfAttributesC attributes(feature->GetDisplayAttributes());
  attributes.SetLayer(GetFeatureLayerName(*feature, *curve));
  if (IsWithImages()) attributes.SetLink(m_pages.WriteFeaturePage(feature));
  const bool isWritten = m_config.GetLineMode() == LM_Segments ? WriteSegments(*curve, feature->IsClosed(), attributes)
                                                               : WritePolyline(*curve, feature->IsClosed(), attributes);
  if (!isWritten) return false;
  const unsigned segments = unsigned(curve->GetSegmentCount());
  if (feature->IsClosed())
    m_config.GetDataInfo().AddArea(segments);
  else
    m_config.GetDataInfo().AddLine(segments);
  return true;
}

// Vertices of a polyline with heights lie on its arcs: the curved form has one height only.
bool DxfConverterC::WritePolyline(const GMP::PolycurveC& curve, bool isArea, const DxfAttributesC& attributes) {
  std::vector<DxfSplineC> figures;
  for (const auto& part : GetParts(curve, isArea, IsWithHeights())) {
    VertexListC vertices;
    if (!vertices.Build(m_config.GetJobDataBase(), *part, !IsWithHeights())) return false;
    figures.emplace_back(Mirror(vertices.Get()), attributes);
  }
  for (const DxfSplineC& figure : figures) figure.Write(*m_pFile);
  return true;
}

bool DxfConverterC::WriteSegments(const GMP::PolycurveC& curve, bool isArea, const DxfAttributesC& attributes) {
  DxfEntitiesT entities;
  for (const auto& part : GetParts(curve, isArea, IsWithHeights())) {
    std::optional<GMP::VertexC> start, end;
    for (int i = 0; i < part->GetSegmentCount(); ++i) {
      Ptr<GMP::SegmentC> segment;
      if (part->GetSegment(i, segment) < 0 || segment->IsEmpty()) return false;
      segment = CommonFunctionsC::ToLocalGrid(m_config.GetJobDataBase(), segment);
      auto entity = CreateSegment(*segment, attributes);
      if (!entity) return false;
      entities.push_back(std::move(entity));
      end = Mirror(*segment->GetToPoint());
      if (!start) start = Mirror(*segment->GetFromPoint());
    }
    if (isArea && !part->IsClosed() && start)  // an area may lack its last side
      entities.push_back(std::make_unique<DxfLineC>(*end, *start, attributes));
  }
  for (const auto& entity : entities) entity->Write(*m_pFile);
  return true;
}

std::unique_ptr<DxfEntityC> DxfConverterC::CreateSegment(const GMP::SegmentC& segment,
                                                         const DxfAttributesC& attributes) const {
  const GMP::VertexC from = Mirror(*segment.GetFromPoint()), to = Mirror(*segment.GetToPoint());
  if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(&segment)) {
    const bool isTurned = m_axes.east * m_axes.north < 0;
    GMP::CircularArcC drawn;
    constexpr double rounding = 0.02;  // an imported arc may have two decimals
    if (drawn.Create(from, to, Mirror(arc->GetCentrePoint()), arc->IsClockwise() != isTurned, rounding) < 0)
      return nullptr;
    return std::make_unique<DxfArcC>(drawn, attributes);
  }
  if (dynamic_cast<const GMP::LineC*>(&segment)) return std::make_unique<DxfLineC>(from, to, attributes);
  GMP::PolycurveC single;
  VertexListC vertices;
  if (single.AddSegment(segment) < 0 || !vertices.Build(m_config.GetJobDataBase(), single)) return nullptr;
  return std::make_unique<DxfSplineC>(Mirror(vertices.Get()), attributes);
}
}

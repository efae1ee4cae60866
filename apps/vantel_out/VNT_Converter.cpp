#include "VNT_Converter.h"

#include "VNT_Texts.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "export/content/EXP_CommonFunctions.h"
#include "job/Features.h"

namespace VNT {
namespace {
StringC ToText(double metres) { return StringC::Formatted(L"%.3f", metres); }

StringC ToField(StringC text) {  // what would end a field or a record becomes a blank
  for (const wchar_t* end : {L";", L"\r", L"\n"}) text.Replace(end, L" ");
  if (text.Left(1) != L"\"") return text;
  text.Replace(L"\"", L"\"\"");  // at the start it would open a field that goes on over the next lines
  return L"\"" + text + L"\"";
}
}

StringC VantelConverterC::GetClosingText() {
  const EXP::BaseDataInfoC& info = m_roExportConfig.GetDataInfo();
  return Text(M_VNT_EXPORT_COMPLETE, info.GetLines(), info.GetSkipped());
}

EXP::ResultT VantelConverterC::ExportData() {
  m_text.clear();
  return BaseConverterC::ExportData();
}

bool VantelConverterC::WriteFooter() {
  IO::StreamWriterC file(StringC::FromPath(NewFile()), !IO::FitsWindows1252(m_text));
  file.Create();
  file.WriteString(m_text);
  file.Close();
  return true;
}

EXP::ResultT VantelConverterC::ExportLines() {
  const EXP::ResultT result = BaseConverterC::ExportLines();
  return result == EXP::RC_Ok ? BaseConverterC::ExportAreas() : result;  // only to count the closed lines
}

bool VantelConverterC::WriteLinesHeader() {
  for (unsigned token = L_VNT_HEADER1; token <= L_VNT_HEADER5; ++token) {
    const StringC line = Text(TextTokenT(token));
    if (!line.IsEmpty()) m_text += line.str() + L"\r\n";
  }
  return true;
}

StringC VantelConverterC::GetPointId(const GMP::VertexC& vertex) const {
  if (vertex.GetID() == 0) return {};
  const auto point = m_roExportConfig.GetJobDataBase()->Get<ODM::DbTechnicalPointC>(uint32_t(vertex.GetID()));
  return point.IsNull() ? StringC() : ToField(point->GetPointId());  // null: it was deleted, its corner stays
}

bool VantelConverterC::WriteLine(const ODM::DbFeatureRefC& line) {
  const Ptr<GMP::GeometryBaseC> geometry = line.IsNull() ? nullptr : line->GetGeometry();
  const auto* curve = dynamic_cast<const GMP::PolycurveC*>(geometry.Get());
  if (!curve) return false;
  ODM::DbDatabaseC* job = m_roExportConfig.GetJobDataBase();
  const StringC name = ToField(line->GetName());
  double total2d = 0, total3d = 0;
  const int count = curve->GetSegmentCount();
  for (int i = 0; i < count; ++i) {
    m_text += name.str() + L';';
    Ptr<GMP::SegmentC> segment;
    if (curve->GetSegment(i, segment) >= 0 && !segment->IsEmpty()) {
      segment = EXP::CommonFunctionsC::ToLocalGrid(job, segment);
      const GMP::Point3DC &from = *segment->GetFromPoint(), &to = *segment->GetToPoint();
      double length2d = 0, length3d = 0;
      const bool has2d = from.GetClosestDistance(to, length2d, GMP::GeometryC::e2D) >= 0;
      const bool has3d = from.GetClosestDistance(to, length3d, GMP::GeometryC::e3D) >= 0;
      if (!has2d) length2d = 0;
      if (has2d && !dynamic_cast<const GMP::LineC*>(segment.Get())) {  // a kerb in a bend is as long as the bend
        length2d = segment->GetLength();
        length3d = std::hypot(length2d, to.GetZ() - from.GetZ());
      }
      if (!has3d) length3d = length2d;  // without heights
      total2d += length2d;
      total3d += length3d;
      m_text += StrFormat(L"%d;%s;%s;%s;%s;%s;%s", i + 1, GetPointId(from), GetPointId(to),
                          has2d || has3d ? ToText(length3d) : StringC(), has2d ? ToText(length2d) : StringC(),
                          ToText(total3d), ToText(total2d));
    }
    m_text += L'\n';
  }
  m_roExportConfig.GetDataInfo().AddLine(unsigned(count));
  return true;
}

bool VantelConverterC::WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) { return true; }
bool VantelConverterC::WriteArea(const ODM::DbFeatureRefC& closed) {
  const int kind = closed.IsNull() ? 0 : closed->GetFeatureKind();
  return kind != ODM::DbFeatureC::FK_Line && kind != ODM::DbFeatureC::FK_Line3D;
}
}

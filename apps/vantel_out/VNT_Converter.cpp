#include "VNT_Converter.h"

#include "VNT_Texts.h"
#include "export/content/EXP_CommonFunctions.h"
#include "job/Features.h"

namespace VNT {
namespace {
constexpr int c_Decimals = 3;

StringC ToField(StringC text) {  // what would end a field or a record becomes a blank
  for (const wchar_t* end : {L";", L"\r", L"\n"}) text.Replace(end, L" ");
  if (text.Left(1) != L"\"") return text;
  text.Replace(L"\"", L"\"\"");  // at the start it would open a field that goes on over the next lines
  return L"\"" + text + L"\"";
}
}

StringC VantelConverterC::GetClosingText() {
  const EXP::BaseDataInfoC& info = m_roExportConfig.GetDataInfo();
  StringC text;
  text.Format(Text(M_VNT_EXPORT_COMPLETE), info.GetLines(), info.GetSkipped());
  return text;
}

EXP::ResultT VantelConverterC::ExportData() {
  IO::StreamWriterC file(StringC::FromPath(NewFile()), false);
  file.Create();
  m_file = &file;
  const EXP::ResultT result = BaseConverterC::ExportData();
  m_file = nullptr;
  if (result != EXP::RC_Ok) file.Close();  // cancelled: it goes with the run
  return result;
}

bool VantelConverterC::WriteFooter() {
  m_file->Close();
  return true;
}

bool VantelConverterC::WriteLinesHeader() {
  for (unsigned token = L_VNT_HEADER1; token <= L_VNT_HEADER5; ++token) {
    const StringC line = Text(TextTokenT(token));
    if (!line.IsEmpty()) m_file->WriteString(line).WriteNewLine();
  }
  return true;
}

StringC VantelConverterC::GetPointId(const GMP::VertexC& vertex) const {
  if (vertex.GetID() == 0) return {};
  const auto point = m_roExportConfig.GetJobDataBase()->Get<ODM::DbTechnicalPointC>(uint32_t(vertex.GetID()));
  return QTN_ASSERT(!point.IsNull()) ? ToField(point->GetPointId()) : StringC();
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
    m_file->WriteString(name).WriteChar(';');
    Ptr<GMP::SegmentC> segment;
    if (curve->GetSegment(i, segment) >= 0 && !segment->IsEmpty()) {
      segment = EXP::CommonFunctionsC::ToLocalGrid(job, segment);
      const GMP::Point3DC &from = *segment->GetFromPoint(), &to = *segment->GetToPoint();
      double length2d = 0, length3d = 0;
      const bool has2d = from.GetClosestDistance(to, length2d, GMP::GeometryC::e2D) >= 0;
      const bool has3d = from.GetClosestDistance(to, length3d, GMP::GeometryC::e3D) >= 0;
      if (!has2d) length2d = 0;
      if (!has3d) length3d = length2d;  // without heights
      total2d += length2d;
      total3d += length3d;
      m_file->WriteString(StringC(std::to_wstring(i + 1))).WriteChar(';');
      m_file->WriteString(GetPointId(from)).WriteChar(';').WriteString(GetPointId(to)).WriteChar(';');
      if (has2d || has3d) m_file->WriteReal(length3d, c_Decimals);
      m_file->WriteChar(';');
      if (has2d) m_file->WriteReal(length2d, c_Decimals);
      m_file->WriteChar(';').WriteReal(total3d, c_Decimals).WriteChar(';').WriteReal(total2d, c_Decimals);
    }
    m_file->WriteChar('\n');
  }
  m_roExportConfig.GetDataInfo().AddLine(unsigned(count));
  return true;
}

bool VantelConverterC::WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) { return true; }
bool VantelConverterC::WriteArea(const ODM::DbFeatureRefC&) { return true; }
}

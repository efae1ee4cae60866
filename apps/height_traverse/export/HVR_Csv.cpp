#include "export/HVR_Csv.h"

#include "HVR_Texts.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/files/IO_TextRecord.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "line/HVR_Model.h"
#include "line/HVR_Sights.h"
#include "lists/HVR_LineList.h"

namespace HVR {
namespace {
constexpr wchar_t DELIMITER = L',';
using FieldsT = std::vector<StringC>;

StringC ToText(double metres, bool withUnit = false) {
  return std::isnan(metres) ? StringC() : GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance, withUnit);
}

// A real number has one decimal at least, and no zeros behind the others.
StringC ToText(const QVB::AttributeT& attribute) {
  using VariantT = ODM::DbVariantC;
  const int type = attribute.value.GetValueType();
  std::wstring text = attribute.text.str();
  if ((type == VariantT::VT_Real || type == VariantT::VT_Float) && !text.empty())
    text.erase(std::max(text.find_last_not_of(L'0'), text.find(L'.') + 1) + 1);
  return StringC(text);
}

void WriteRow(IO::StreamWriterC& file, FieldsT fields) {
  while (fields.size() > 1 && fields.back().IsEmpty()) fields.pop_back();
  std::string row;
  for (const StringC& field : fields) {
    if (&field != &fields.front()) row += char(DELIMITER);
    row += IO::CsvField(field, DELIMITER);
  }
  file.Write(row.c_str()).WriteNewLine();
}

void WriteHeader(IO::StreamWriterC& file, const ODM::DbApplicationRefC& line) {
  const ACS::DbApplSettingsAccessorC record(line);
  const std::pair<StringC, StringC> entries[] = {
      {Text(P_HVR_LINE_ID), record.GetLineID()},
      {Text(P_HVR_DESCRIPTION), record.GetDescription()},
      {Text(P_HVR_OPERATOR), record.GetOperator()},
      {HostText(HOST_Date), GUI::Date2String(line->GetTime())},
      {HostText(HOST_Time), GUI::Time2String(line->GetTime())},
      {Text(P_HVR_STATUS), GetStatusText(record.GetStatus())},
      {Text(P_HVR_TOTAL_DISTANCE), ToText(record.GetTotalDistance(), true)},
      {Text(P_HVR_DISTANCE_BALANCE), ToText(record.GetDistanceBalance(), true)}};
  for (const auto& [label, value] : entries) WriteRow(file, {value.IsEmpty() ? label + L":" : label + L": " + value});
  file.WriteNewLine();
  WriteRow(file, {HostText(HOST_PointId), Text(T_HVR_COL_ROLE), HostText(HOST_Date), HostText(HOST_Time),
                  HostText(HOST_ReflectorHeight), Text(T_HVR_COL_HEIGHT_DIFFERENCE), Text(P_HVR_ELEVATION),
                  HostText(HOST_Annotation1), HostText(HOST_Annotation2), HostText(HOST_Annotation3),
                  HostText(HOST_Annotation4), Text(T_HVR_CSV_CODE), Text(T_HVR_CSV_ATTRIBUTES)});
}

void WritePoint(IO::StreamWriterC& file, const ODM::DbTechnicalPointRefC& point, const StringC& role,
                const StringC& reflectorHeight, const StringC& difference, const StringC& height) {
  FieldsT fields{{}, role, {}, {}, reflectorHeight, difference, height};
  if (point.IsValid()) {
    fields[0] = point->GetPointId();
    fields[2] = GUI::Date2String(point->GetTime());
    fields[3] = GUI::Time2String(point->GetTime());
    constexpr int annotations = 4;
    const ODM::DbTechnicalPointGenResultAccessorC notes(point);
    for (int i = 0; i < annotations; ++i) {
      StringC text;
      notes.GetPointAnnotation(i, text);
      fields.push_back(text);
    }
    if (const QVB::CodeT code = QVB::ReadCode(point); !code.name.IsEmpty()) {
      fields.push_back(code.name);
      for (const QVB::AttributeT& attribute : code.attributes) fields.push_back(ToText(attribute));
    }
  }
  WriteRow(file, std::move(fields));
}
}

int WriteCsv(const StringC& path, const std::vector<ODM::DbApplicationRefC>& lines) {
  IO::StreamWriterC file(path);
  file.Create();
  int rows = 0;
  for (const ODM::DbApplicationRefC& line : lines) {
    if (&line != &lines.front()) file.WriteNewLine();
    WriteHeader(file, line);
    ForEachSight(line, [&](const SightS& sight) {
      const ACS::DbPointResultAccessorC record(sight.result);
      const double reflector =
          sight.measurement.IsValid() ? double(sight.measurement->GetMeasData().GetReflectorHeight()) : NAN;
      WritePoint(file, sight.point, GetRoleText(sight.type), ToText(reflector), ToText(record.GetHeightDiffAvg()),
                 ToText(ReadPointHeight(sight.point)));
      ++rows;
      if (sight.type != ST_Backsight) return;
      WritePoint(file, sight.station, Text(V_HVR_STATION), {}, {}, ToText(record.GetInstrElevation()));
      ++rows;
    });
  }
  file.Close();
  return rows;
}
}

#include "config/SHP_ConfigModel.h"

#include "SHP_Texts.h"

namespace SHP {
namespace {
constexpr unsigned FIRST_VERSION = 5, VERSION = 7;

constexpr struct {
  FieldConfig::IdT id;
  const char* name;
  TextTokenT title;
} FIELDS[] = {{FieldConfig::FI_PointId, "Point Id", V_SHP_ATT_POINT_ID},
              {FieldConfig::FI_PointRole, "Point Role", V_SHP_ATT_POINT_ROLE},
              {FieldConfig::FI_Easting, "Easting", V_SHP_ATT_EASTING},
              {FieldConfig::FI_Northing, "Northing", V_SHP_ATT_NORTHING},
              {FieldConfig::FI_Height, "Height", V_SHP_ATT_HEIGHT},
              {FieldConfig::FI_Quality3D, "Quality 3D", V_SHP_ATT_QUALITY_3D},
              {FieldConfig::FI_Quality2D, "Quality 2D", V_SHP_ATT_QUALITY_2D},
              {FieldConfig::FI_Quality1D, "Quality 1D", V_SHP_ATT_QUALITY_1D},
              {FieldConfig::FI_QualityEasting, "Quality E", V_SHP_ATT_QUALITY_EASTING},
              {FieldConfig::FI_QualityNorthing, "Quality N", V_SHP_ATT_QUALITY_NORTHING},
              {FieldConfig::FI_LineId, "Line Id", V_SHP_ATT_LINE_ID},
              {FieldConfig::FI_PointCount, "Points", V_SHP_ATT_LINE_PTS_NUMBER},
              {FieldConfig::FI_Length, "Length", V_SHP_ATT_LINE_LENGTH},
              {FieldConfig::FI_AreaId, "Area Id", V_SHP_ATT_AREA_ID},
              {FieldConfig::FI_Area, "Area", V_SHP_ATT_AREA},
              {FieldConfig::FI_Perimeter, "Perimeter", V_SHP_ATT_PERIMETER},
              {FieldConfig::FI_DateTime, "Date/Time", V_SHP_ATT_DATE_TIME},
              {FieldConfig::FI_Date, "Date", V_SHP_ATT_DATE},
              {FieldConfig::FI_Time, "Time", V_SHP_ATT_TIME},
              {FieldConfig::FI_Code, "Code", V_SHP_ATT_CODE},
              {FieldConfig::FI_CodeDescription, "Code Descr", V_SHP_ATT_CODE_DES},
              {FieldConfig::FI_CodeGroup, "Code Group", V_SHP_ATT_CODE_GROUP},
              {FieldConfig::FI_CodeAttributes, "Attr.", V_SHP_ATT_CODE_ATTRIBUTES},
              {FieldConfig::FI_CodeInfo, "Code Info", V_SHP_ATT_CODE_INFO},
              {FieldConfig::FI_Annotation1, "Annot. 1", V_SHP_ATT_ANNOTATION},
              {FieldConfig::FI_Annotation2, "Annot. 2", V_SHP_ATT_ANNOTATION},
              {FieldConfig::FI_Annotation3, "Annot. 3", V_SHP_ATT_ANNOTATION},
              {FieldConfig::FI_Annotation4, "Annot. 4", V_SHP_ATT_ANNOTATION},
              {FieldConfig::FI_JobName, "Job Name", V_SHP_JOB_NAME},
              {FieldConfig::FI_Images, "Images", V_SHP_ATT_IMAGES}};

StringC GetTitle(FieldConfig::IdT id, TextTokenT token) {
  StringC title = Text(token);
  if (token == V_SHP_ATT_ANNOTATION) title.Format(title, id - FieldConfig::FI_Annotation1 + 1);
  return title;
}
}

ShpConfigModelC::ShpConfigModelC()
    : BaseConfigModelC(SHP_APP_ID, VERSION, JM_SHP_APP_NAME, EXP::EF_Points | EXP::EF_Lines | EXP::EF_Areas) {
  for (const auto& [id, name, title] : FIELDS) m_Fields.push_back({id, name, GetTitle(id, title)});
  Keep(isEncodeField);
  Keep(isExportEmpty);
  Keep([this](CPI::ArchiveC* archive) { ReadFields(archive); },
       [this](CPI::ArchiveC& archive) { WriteFields(archive); });
  Keep(
      [this](CPI::ArchiveC* archive) {
        int dimensions = 0;
        SetOptionValue(archive && archive->Read(dimensions) ? dimensions : 1);
      },
      [this](CPI::ArchiveC& archive) { archive.Write(GetOptionValue()); });
  for (bool* setting : {&isJobNameInLayerName, &areAllPointsInOneLayer, &areAllLinesInOneLayer, &areAllAreasInOneLayer})
    Keep(*setting);
}

// Each version has added values behind those of the one before.
bool ShpConfigModelC::CanRead(unsigned version) const { return version >= FIRST_VERSION && version <= VERSION; }

void ShpConfigModelC::ReadFields(CPI::ArchiveC* archive) {
  for (FieldConfig& field : m_Fields) field.isExported = true;
  int count = 0;
  if (!archive || !archive->Read(count) || !QTN_ASSERT(count < FieldConfig::FI_Last)) return;
  for (int i = 0; i < count; ++i) {
    int id = 0;
    bool isExported = false;
    if (!archive->Read(id) || !archive->Read(isExported) || !QTN_ASSERT(id < FieldConfig::FI_Last)) return;
    if (FieldConfig* field = GetField(id)) field->isExported = isExported;
  }
}

void ShpConfigModelC::WriteFields(CPI::ArchiveC& archive) const {
  archive.Write(int(m_Fields.size()));
  for (const FieldConfig& field : m_Fields) {
    archive.Write(field.id);
    archive.Write(field.isExported);
  }
}

FieldConfig* ShpConfigModelC::GetField(int id) {
  const auto itr = std::find_if(m_Fields.begin(), m_Fields.end(), [id](const FieldConfig& f) { return f.id == id; });
  return QTN_ASSERT(itr != m_Fields.end()) ? &*itr : nullptr;
}

const std::string* ShpConfigModelC::GetExportedName(FieldConfig::IdT id) const {
  const auto field = std::find_if(m_Fields.begin(), m_Fields.end(), [id](const FieldConfig& f) { return f.id == id; });
  return field != m_Fields.end() && field->isExported ? &field->name : nullptr;
}
}

#pragma once
#include "export/app/EXP_BaseModel.h"

namespace SHP {
// a field that records can have
struct FieldConfig {
  enum IdT {  // stored
    FI_DateTime = 1,
    FI_Code,
    FI_CodeDescription,
    FI_CodeGroup,
    FI_CodeInfo,
    FI_Annotation1,
    FI_Annotation2,
    FI_Annotation3,
    FI_Annotation4,
    FI_CodeAttributes,
    FI_PointId,
    FI_PointRole,
    FI_Easting,
    FI_Northing,
    FI_Height,
    FI_Quality3D,
    FI_Quality2D,
    FI_Quality1D,
    FI_QualityEasting,
    FI_QualityNorthing,
    FI_LineId,
    FI_PointCount,
    FI_Length,
    FI_AreaId,
    FI_Area,
    FI_Perimeter,
    FI_Images,
    FI_Date,
    FI_Time,
    FI_JobName,
    FI_Last
  };

  int id;
  std::string name;  // in the table
  StringC title;     // for the user
  bool isExported = true;
};

class ShpConfigModelC : public EXP::BaseConfigModelC {
 public:
  ShpConfigModelC();
  FieldConfig* GetField(int id);                               // null and an assertion for an unknown one
  const std::string* GetExportedName(FieldConfig::IdT) const;  // null: not exported

  // each code attribute in a field of its name, else "name=value" in "Attr. 1" and so on
  bool isEncodeField = true;
  bool isExportEmpty = false;  // attributes without value get their field too
  bool isJobNameInLayerName = true, areAllPointsInOneLayer = false, areAllLinesInOneLayer = false,
       areAllAreasInOneLayer = false;
  std::vector<FieldConfig> m_Fields;

 protected:
  bool CanRead(unsigned version) const override;

 private:
  void ReadFields(CPI::ArchiveC*);  // null: all are exported
  void WriteFields(CPI::ArchiveC&) const;
};
}

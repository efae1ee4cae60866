#pragma once
#include "config/WHK_SurveySettings.h"
#include "files/WHK_Parameters.h"
#include "gui/Model.h"
#include "measure/Sensor.h"

namespace WHK {
enum OrientationTypeT { OT_Point = 1, OT_Bearing = 2 };

// A station of the traverse. NaN: not set.
struct SetupInfoC {
  int orientation = OT_Point;
  bool isDone = false;
  StringC stationId;                      // in the instrument
  CsvPointC setup, backsight, foresight;  // by bearing the backsight has only a name
  double instrumentHeight = GMP::NaN(), targetHeight = GMP::NaN();
  double backsightAzimuth = GMP::NaN(), backsightDistance = GMP::NaN();
  std::vector<TPI::MeasDataC> face1, face2;  // to the backsight, directions counted from it
};

// Names in the data folder.
struct FilesInfoC {
  StringC strParameters, strLayout, strTiePoints, strTraversePoints, strMeasures, strSunShots;
};

// What all steps of the survey share: one a run.
class ConfigModelC : public GUI::ModelC {
 public:
  ConfigModelC();

  FilesInfoC files;
  StringC surveyor;
  double reflectorHeight = 1.3;
  double poleHeight = GMP::NaN();  // at the last point; until there is one, that of the settings
  ParametersC parameters;
  CsvPointCollectionC points;
  SetupInfoC setup;  // in force; while one is measured the traverse works on a copy
  SurveySettingsC settings;

  // ---- Settings, kept over runs. Each with the device of the files

  bool LoadCfgSetData();  // false: none were stored
  bool StoreCfgSetData() const;

  // Copies into the internal memory, each in the place of the former one.
  bool BackupFiles(bool measures, bool sunShots) const;

  // The name in the files: of the measures file, without its extension.
  StringC GetJobName() const;
  double GetPoleHeight() const { return std::isfinite(poleHeight) ? poleHeight : reflectorHeight; }
  // How the files count horizontal directions: from the backsight.
  double CountFromBacksight(double azimuth) const;
};

// LINE12.SUV has its stations in LINE12.STA.
StringC GetTraverseFileName(const StringC& measuresFile);

// ---- What the user reads about a file

void TellNotWritten(const StringC& fileName);  // nothing was stored
void TellUnreadable(const StringC& fileName);
void TellSkippedRows(const StringC& fileName, int count);  // unless there are none
}

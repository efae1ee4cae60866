#pragma once
#include "app/JobHelper.h"
#include "gui/Model.h"
#include "model/GVM_GridCalculator.h"
#include "model/GVM_ReferenceLine.h"

namespace GVM {
// Metres. The smallest still differs from 0 in every unit that the user may have chosen.
constexpr double SPACING_MIN = 0.01, SPACING_MAX = 100000;

struct GVM_API GroveMarkModelDataC {
  ReferenceLineC m_oRefLine;
  GMP::LineC shiftedRefLine;

  GridFormatT gridFormat = GF_Rectangular;
  double rectangleLength = 10, rectangleWidth = 10, triangleSide = 10;
  bool applyShifts = false;
  double shiftAlong = 0, shiftAcross = 0;  // forward and to the right

  double definedChainage = GMP::NaN(), definedOffset = GMP::NaN();          // of the current grid point
  double m_dActDistAlongLine = GMP::NaN(), m_dActOffFromLine = GMP::NaN();  // of the measured position
};

class GVM_API GroveMarkModelC : public GUI::ModelC {
 public:
  GroveMarkModelC();
  ~GroveMarkModelC() override;

  GroveMarkModelDataC* GetData() { return &m_data; }
  GridCalculatorC* GetGridCalculator() { return &m_calculator; }
  std::vector<ODM::DbDatabaseC*> GetDataJobs();  // the jobs with the design points
  ODM::DbDatabaseC* GetStoringDatabase();        // the first of them; null without a job

  bool CreateShiftedRefLine();  // false without shifts or without a line

  // ---- What each job with design points keeps. The grid of a new one is that of the last run

  bool StoreGrid();
  bool StoreGridPoint();  // the current one of the calculator

  // The definition of the line, kept by record, id and job name.
  void LoadRefLine();   // with its grid and grid point. A point whose job is not at hand stays empty
  bool StoreRefLine();  // a line other than the one before starts without shifts and at its first point

 private:
  void TakeGrid(std::span<const double>);
  void LoadSettings();

  Ptr<ODM::DbDatabaseC> m_settingsJob;  // whose grid this is, also when another one was chosen since
  GroveMarkModelDataC m_data;
  GridCalculatorC m_calculator;
  ABL::JobHelperC m_oDataJob;
};

// The models of a run of the app, for its parts in three libraries.
class GVM_API ModelManagerC {
 public:
  static ModelManagerC* Instance();
  static void Cleanup();  // at the end of the run

  bool AddModel(GUI::ModelC* model) { return m_model.SetModel(model); }
  bool AddTpsStakeoutModel(GUI::ModelC* model) { return m_tps.SetModel(model); }
  bool AddGpsStakeoutModel(GUI::ModelC* model) { return m_gps.SetModel(model); }
  GroveMarkModelC* GetModel() const { return dynamic_cast<GroveMarkModelC*>(m_model.GetModel()); }
  GUI::ModelC* GetTpsStakeoutModel() const { return m_tps.GetModel(); }
  GUI::ModelC* GetGpsStakeoutModel() const { return m_gps.GetModel(); }

 private:
  ModelManagerC() = default;
  static std::unique_ptr<ModelManagerC> m_poSingleton;
  GUI::ModelHandlerC m_model, m_tps, m_gps;
};
}

#pragma once
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "map/HYB_GsvCanvas.h"

namespace HYB {
// Measures the corners or flanges of one column and shows on the map what they make. F5 stores the centre and closes
// with EC_KEY_CONT; until then the column in the job stays as it is. Back takes the points of this run out one by one.
class ColumnCentreMeasController final : public TBLEx::TpsSurveyT<> {
 public:
  ColumnCentreMeasController(AppModel&, const Column&, bool goesOn = false);  // with one that LoadOpenColumn has found
  const ColumnPtrT& GetColumn() const { return m_column; }
  bool HasNewPoints() const { return !m_added.empty(); }
  bool HasPoint(uint32_t id) const;
  void DeletePoint(uint32_t id);

  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF5Pressed() override;

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void TakeReference(const ODM::DbApplicationRefC&) override;
  void RefreshSurveyScreen() override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool CheckStore() override;
  void OnStored(ABL::MeasResultsC&) override;
  bool OnBack() override;

 private:
  void ShowCount();
  void Draw(const Column&);
  void OnPointsChanged();
  void KeepInJob();

  AppModel& m_model;
  const ColumnPtrT m_column;  // a copy: the list keeps the former one until the new one is stored
  ODM::DbApplicationRefC m_record;
  Column::PointsT m_added, m_outdated;  // stored by this run; of the former column and no longer wanted
  std::map<uint32_t, ODM::DbTechnicalPointRefC> m_former;  // by the id of the corner that has its place now
  GsvCanvas m_canvas;
  bool m_isBlocked = false;
};
}

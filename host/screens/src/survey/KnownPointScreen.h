#pragma once
#include "Lines.h"
#include "app/SystemState.h"
#include "gui/Message.h"
#include "measure/Backsight.h"
#include "measure/TblMeasurement.h"
#include "screens/Marks.h"
#include "screens/PointLines.h"

namespace ABL::Screens {
// A screen that measures towards known points and stores nothing by itself.
class KnownPointScreenC : public TBL::MeasuringT<GUI::ControllerC> {
 public:
  KnownPointScreenC() {
    SetSurveyModel(new TBL::SurveyModelC);
    SetModel(GetSurveyModel());
  }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (m_page) return;
    m_page = AddDialog(1, std::make_unique<GUI::StandardDialogC>());
    Fill(*m_page);
  }
  void OnControllerActivated() override {  // also after the marks were measured by satellites
    AddActivateListener(m_formerPole.emplace());
    TakeTotalStation();
    MeasuringT::OnControllerActivated();
  }
  bool CheckBeforeMeas() override {  // it may have been switched on since
    TakeTotalStation();
    return MeasuringT::CheckBeforeMeas();
  }
  bool Store() override {  // the end of the measuring key
    const bool isUsed = UseMeasurement();
    TPI::Sensor()->ResetDistance();
    FinishMeas();
    return isUsed;
  }
  virtual bool HoldsJob() const { return false; }  // it has measured marks of this job

 protected:
  virtual void Fill(GUI::StandardDialogC&) = 0;
  virtual bool UseMeasurement() = 0;
  DataManagementPointCtrlC* AddPointLine(int id, const StringC& caption) {
    auto line = std::make_unique<StationPointCtrlC>();
    line->SetId(id);
    line->SetCaption(caption);
    if (const auto mark = GetMarks(line->GetDatabase()).GetPointRef(); mark.IsValid()) line->SetPointRef(mark);
    return m_page->AddCtrl(std::move(line));
  }
  // The office may have it. False after the user has read what is wrong with it.
  bool FindMark(DataManagementPointCtrlC& line, SDI::PositionC& place) {
    line.SetPointId(TakeFromDataJob(line.GetPointId(), line.GetPointRef()));
    return FindPlace(*m_page, line, place);
  }
  // The same in the coordinates of the station. Where it has none there, the user says whether they fit.
  bool FindBacksight(const ODM::DbTechnicalPointRefC& station, DataManagementPointCtrlC& line, SDI::PositionC& place) {
    if (!FindMark(line, place)) return false;
    if (place.GetNumOfDimensions() < 2) return true;
    const SDI::PositionC seen = TBL::STP::FindBacksight(station, line.GetPointRef());
    if (seen.GetNumOfDimensions() > 0) place = seen;
    return seen.GetNumOfDimensions() > 0 || GUI::Ask(0, Text(TXT_AskAssumed, line.GetPointId()));
  }
  double GetMeasuredDistance() {
    const TPI::MeasDataC& data = GetSurveyModel()->GetMeasData();
    return data.IsHorizontalDistValid() ? data.GetHorizontalDist() : GMP::NaN();
  }
  GUI::StandardDialogC* m_page = nullptr;
  std::optional<FormerPoleC> m_formerPole;

 private:
  static void TakeTotalStation() {
    if (TPI::Sensor()->IsConnected()) SystemStateC::Instance()->SetMeasSys(SystemStateC::MS_Tps);
  }
};

// The two ways to a station.
std::unique_ptr<GUI::ControllerC> MakeKnownStation();
std::unique_ptr<GUI::ControllerC> MakeResection();
}

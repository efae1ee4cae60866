#include "QRB_Survey.h"

#include "QRB_Map.h"
#include "QRB_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"

namespace QRB {
using VerdictT = CoronaModelC::VerdictT;

class SurveyDialogC : public GUI::StandardDialogC {
 public:
  explicit SurveyDialogC(GBL::SurveyModelC* model) {
    for (const int kind : {ABL::LINE_POINT_ID, ABL::LINE_QUALITY_3D}) {
      auto* line = GUIEx::AddHostLine(*this, kind, model);
      if (!QTN_ASSERT(line)) return;
      line->SetId(kind);
      line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    }
    const auto [first, second] = GUI::InPlanOrder(std::pair{1, HOST_Easting}, std::pair{2, HOST_Northing});
    for (const auto& [id, caption] : {first, second, std::pair{3, HOST_Height}})
      GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, HostText(caption))->SetId(id);
    QTN_ASSERT(Group(first.first, 3));
  }
  void Show(const SDI::PositionC& position) {
    SDI::PositionC grid;
    const GMP::Point3DC place = CVT::TryToLocalGrid(position, grid) ? GMP::ToPoint(grid) : GMP::Point3DC();
    for (const auto& [id, value] :
         {std::pair{1, place.GetX()}, std::pair{2, place.GetY()}, std::pair{3, place.GetZ()}}) {
      GUI::EditValueCtrlC* input = GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetValueInputCtrl();
      if (GMP::IsNAN(value))
        input->SetEmpty();
      else
        input->SetValue(value);
    }
  }
};

SurveyControllerC::SurveyControllerC(CoronaModelC* model)
    : GpsSurveyT({.AppId = QRB_APP_ID,
                  .RecordName = L"Corona",
                  .ResultKind = 0,
                  .ToolsId = 3,
                  .AverageId = 1,
                  .Tools = {1},
                  .Masks = false,
                  .CodingPage = false}),
      m_model(model) {}
SurveyControllerC::~SurveyControllerC() = default;

void SurveyControllerC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  m_page = dialog.AddPage(std::make_unique<SurveyDialogC>(GetSurveyModel()), Text(TT_QRB_SURVEY));
}
std::unique_ptr<GSV::GeospatialViewCtrlC> SurveyControllerC::CreateMap() { return QRB::CreateMap(); }

void SurveyControllerC::RefreshSurveyScreen() {
  const MeasStatusT status = m_model->GetMeasStatus();
  SetTitle(Text(TextTokenT(T_QRB_MEASURE_MIC1 + int(status))));
  if (!(GetSurveyModel()->GetPointId() == POINT_IDS[status])) GetSurveyModel()->SetPointId(POINT_IDS[status], false);
  if (auto* map = GetMapCtrl()) DrawArray(*map, *m_model);
}

void SurveyControllerC::UpdateCurrentPoint(const SDI::PositionC& position, bool) { m_page->Show(position); }

bool SurveyControllerC::CheckStore() {
  m_verdict = m_model->HandleMeasuredPoint(GetSurveyModel()->GetPosition());
  return m_verdict == VerdictT::Accepted;
}

void SurveyControllerC::OnStored(ABL::MeasResultsC& results) { m_model->TakeMeasuredPoint(results.GetTechPointRef()); }

void SurveyControllerC::OnReturned() {
  if (GetMeasState() == GBL::SS_Ready) m_model->MeasureMissing();  // else once this point is stored
  GpsSurveyT::OnReturned();
}

bool SurveyControllerC::Store() {
  m_verdict = VerdictT::Accepted;
  if (!GpsSurveyT::Store()) {
    if (m_verdict == VerdictT::Accepted) return false;  // the occupation can still be stored
    if (m_verdict == VerdictT::AgainFromMic2) m_model->PrevMeasStatus();
    AbortOccupation();
    SetMeasState(GBL::SS_Ready);
    return false;
  }
  m_isPointDone = true;
  if (!GetActiveController()) GoOn();
  return true;
}

void SurveyControllerC::OnActiveControllerClosed(int id, int result) {
  GpsSurveyT::OnActiveControllerClosed(id, result);
  if (!GetActiveController()) GoOn();
}

void SurveyControllerC::GoOn() {
  if (!std::exchange(m_isPointDone, false)) return;
  m_model->ReadPoints();  // the mean may have been edited
  if (m_model->NextMeasStatus())
    RefreshSurveyScreen();
  else
    Close(GUI::EC_KEY_CONT);
}

bool SurveyControllerC::OnBack() {
  if (!m_model->PrevMeasStatus()) return true;
  RefreshSurveyScreen();
  return false;
}
}

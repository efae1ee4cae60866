// Inverse between two points. Azimuth lines of the apps drive it from outside: they press its F1 and read the azimuth.
#include "Lines.h"
#include "Show.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"
#include "screens/PointLines.h"

namespace ABL {
namespace {
using namespace Screens;

class InverseC : public GUI::TabbedControllerC {
 public:
  void OnInitController() override {
    GUI::TabbedControllerC::OnInitController();
    if (m_page) return;
    SetTitle(Text(TXT_Inverse));
    m_page = GetTabbedDialog()->AddPage(std::make_unique<GUI::StandardDialogC>(), Text(TXT_Inverse));
    m_from = AddPointLine(CTRL_From, Text(TXT_From));
    m_to = AddPointLine(CTRL_To, Text(TXT_To));
    m_to->StepForward();
    m_azimuth = GUI::AddOutput(*m_page, LineT::IC_Azimuth, HostText(HOST_Azimuth));
    m_distance = GUI::AddOutput(*m_page, LineT::IC_Distance, HostText(HOST_Distance));
    m_height = GUI::AddOutput(*m_page, LineT::IC_Distance, HostText(HOST_DeltaHeight));
    m_grade = GUI::AddOutput(*m_page, LineT::IC_Grade, Text(TXT_Grade));
    SetFunctionKey(GUI::FK1, Text(TXT_Compute), this);
  }
  void OnShown() override {  // the points may lie elsewhere now
    if (m_distance->IsEmpty() && m_height->IsEmpty()) return;
    ClearResults();
    OnF1Pressed();
  }
  void OnF1Pressed() override {  // computes and stays open
    SDI::PositionC from, to;
    if (!FindPlace(*m_page, *m_from, from) || !FindPlace(*m_page, *m_to, to)) return;
    double azimuth = 0, zenith = 0, slope = 0, distance = 0, height = 0;
    MAT::Inverse(azimuth, zenith, slope, distance, height, from, to);
    m_azimuth->GetValueInputCtrl()->SetValue(azimuth);
    m_distance->GetValueInputCtrl()->SetValue(distance);
    m_height->GetValueInputCtrl()->SetValue(height);
    m_grade->GetValueInputCtrl()->SetValue(zenith);
  }

 private:
  enum { CTRL_From = 1, CTRL_To };
  DataManagementPointCtrlC* AddPointLine(int id, const StringC& caption) {
    ODM::DbDatabaseC* job = GetMeasJob();
    auto line = std::make_unique<DataManagementPointCtrlC>(job);
    line->SetId(id);
    line->SetCaption(caption);
    m_pointEvents.Attach(line->GetSubject());
    return m_page->AddCtrl(std::move(line));
  }
  void OnPoint(int event, int) {
    if (event == GUI::CE_SelectionChanged) ClearResults();
  }
  void ClearResults() {  // they belong to the points before
    for (LineT* line : {m_azimuth, m_distance, m_height, m_grade}) line->GetValueInputCtrl()->SetEmpty();
  }
  GUI::StandardDialogC* m_page = nullptr;
  DataManagementPointCtrlC *m_from = nullptr, *m_to = nullptr;
  LineT *m_azimuth = nullptr, *m_distance = nullptr, *m_height = nullptr, *m_grade = nullptr;
  OBS::ObserverC m_pointEvents{this, &InverseC::OnPoint};
};

const HostCommandC s_inverse(
    CMD_INVERSE, [] { return JobScreenC::Show(CMD_INVERSE, std::make_unique<InverseC>, APP_INVERSE); },
    [] {
      return GUI::AppMgntC::Instance()->IsRunning(APP_INVERSE) ? GUI::GetHostMessage(MESSAGE_AppRunsAlready, 0)
                                                               : StringC();
    });
}
}

#include "survey/ATH_ThrowCentre.h"

#include "gui/ComboLine.h"
#include "gui/Inputs.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/TabbedDialog.h"

namespace ATH {
namespace {
constexpr int DID_CentreTabbedDlg = 1, MSG_CentreFirst = 8604;
enum PageT { PAGE_Centre, PAGE_Check };
}

class ThrowCentreCheckPageC : public GUI::StandardDialogC {
 public:
  explicit ThrowCentreCheckPageC(const ThrowModelC& model) : m_model(model) {
    m_stored = Add(P_ATH_THR_R_STORED);
    m_measured = Add(P_ATH_THR_R_MEAS);
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_ATH_THR_CHECK));
  }
  void OnShow() override {
    StandardDialogC::OnShow();
    m_stored->SetValue(m_model.GetRadius());
  }
  void ShowRadius(double radius) { m_measured->SetValue(radius); }  // NaN: none

 private:
  GUI::EditValueCtrlC* Add(TextTokenT caption) {
    auto* input = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, Text(caption))->GetDistanceInputCtrl();
    input->SetDecimalPlaces(RADIUS_DECIMALS);
    return input;
  }
  const ThrowModelC& m_model;
  GUI::EditValueCtrlC *m_stored, *m_measured;
};

class ThrowCentreDialogC : public GUI::TabbedDialogC {
 public:
  ThrowCentreDialogC(const ThrowModelC& model, ThrowCentreControllerC& owner) : m_model(model), m_owner(owner) {
    SetTitle(Text(T_ATH_THR_MEASURE_CENTRE_POINT));
    AddPage(std::make_unique<MeasurePointsDialogC>(owner.GetSurveyModel(), Text(L_ATH_THR_AIN_CENTRE), true),
            Text(TT_ATH_THR_CENTRE_MEAS));
    m_check = AddPage(std::make_unique<ThrowCentreCheckPageC>(model), Text(TT_ATH_THR_CENTRE_CHECK));
  }
  void OnTabChange(int newTab, int oldTab) override {
    if (newTab == PAGE_Check && !m_model.IsFoulMeasured()) {
      GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_CentreFirst, Text(M_ATH_CHECK_ERR));
      return;
    }
    m_check->ShowRadius(GMP::NaN());
    m_owner.ForgetSight();
    TabbedDialogC::OnTabChange(newTab, oldTab);
  }
  ThrowCentreCheckPageC& GetCheck() const { return *m_check; }

 private:
  const ThrowModelC& m_model;
  ThrowCentreControllerC& m_owner;
  ThrowCentreCheckPageC* m_check;
};

ThrowCentreControllerC::ThrowCentreControllerC(ThrowModelC* model)
    : MeasuringControllerC(model, Text(L_ATH_PID_CENTRE)),
      m_throw(*model),
      m_dialog(AddDialog(DID_CentreTabbedDlg, std::make_unique<ThrowCentreDialogC>(*model, *this), true)) {
  SetFunctionKey(GUI::FK2, HostText(HOST_Distance), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
}

void ThrowCentreControllerC::ForgetSight() { ForgetDistance(); }

void ThrowCentreControllerC::OnDistance(const GMPEx::Point& place) {
  if (m_dialog->GetActivePage() == PAGE_Check)
    m_dialog->GetCheck().ShowRadius(TruncateMark(m_throw.GetDistance(place), 4));
}

bool ThrowCentreControllerC::Store() {
  const auto place = GetTarget();
  if (!place) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  bool isLogged = false;
  if (m_dialog->GetActivePage() == PAGE_Check) {
    isLogged = m_throw.LogCheck(*place);
    StoreInJob(Text(L_ATH_PID_RIM));
  } else {
    m_throw.SetCentre(*place);
    m_throw.SetFoulMeasured(true);
    GetConfig().Store();
    isLogged = m_throw.LogCentre();
    StoreInJob(Text(L_ATH_PID_CENTRE));
    SetFunctionKey(GUI::FK4, Text(K_ATH_DONE), this);
    RefreshFunctionKeys();
  }
  m_isUnsaved = false;
  ForgetDistance();
  TellLog(isLogged);
  return true;
}
}

#include "setup/MIG_SetupPages.h"

#include "MIG_Texts.h"
#include "app/JobHelper.h"
#include "base/HostTexts.h"
#include "geometry/Mat.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"
#include "map/MapCtrl.h"
#include "model/MIG_Messages.h"

namespace MIG {
namespace {
using LineC = GUI::ComboLineCtrlC;

bool Ask(TextTokenT question) { return GUI::Ask(MSG_Mining, Text(question)); }

void Show(LineC* line, double value) { line->GetValueInputCtrl()->SetValue(value); }

// A list of pegs, and lines about the one that is chosen.
class PegPageC : public GUI::StandardDialogC {
 public:
  PegPageC(const TraverseC& traverse, size_t first) : m_traverse(traverse), m_first(first) {}

 protected:
  void AddPegs(TextTokenT caption) {
    m_peg = AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
    m_peg->SetCaption(Text(caption));
    for (size_t i = m_first; i < m_traverse.Pegs.size(); ++i)
      m_peg->GetComboBoxInputCtrl()->AddItem(m_traverse.Pegs[i].Aim.Id, int(i));
    m_peg->GetComboBoxInputCtrl()->SetSelectedId(int(m_first));
    if (m_traverse.Pegs.size() - m_first == 1) m_peg->SetCtrlState(LineC::CS_FocusUnable);
    m_onPeg.Attach(m_peg->GetSubject());
  }
  const TraversePegC& GetPeg() const {
    const int chosen = m_peg->GetComboBoxInputCtrl()->GetSelectedId();
    return m_traverse.Pegs[chosen < 0 ? m_first : size_t(chosen)];
  }
  const TraverseC& m_traverse;

 private:
  const size_t m_first;
  LineC* m_peg = nullptr;
  OBS::ObserverC m_onPeg{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken) RefreshControls();
  }};
};

// ---- after each set

class DifferencesPageC : public PegPageC {
 public:
  DifferencesPageC(const TraverseC& traverse, size_t set) : PegPageC(traverse, 0), m_set(set) {
    Show(GUI::AddOutput(*this, LineC::IC_Int, Text(P_MIG_POINTS_OUTSIDE_TOLERANCE)), CountExceeded());
    AddPegs(P_MIG_PEG);
    m_exceeded = AddCtrl(std::make_unique<GUI::TextCtrlC>());
    m_hz = GUI::AddOutput(*this, LineC::IC_Angle, Text(P_MIG_HZ_ANGLE_ERR));
    m_v = GUI::AddOutput(*this, LineC::IC_Angle, Text(P_MIG_VT_ANGLE_ERR));
    m_distance = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_MIG_HZ_DIST_ERR));
    m_height = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_MIG_HEIGHT_ERR));
    QTN_ASSERT(Group(m_hz, m_height));
  }
  int CountExceeded() const {
    return int(std::count_if(m_traverse.Pegs.begin(), m_traverse.Pegs.end(),
                             [this](const TraversePegC& peg) { return peg.Sets[m_set].Exceeded != 0; }));
  }
  void RefreshControls() override {
    const TraversePointC& point = GetPeg().Sets[m_set];
    m_exceeded->SetText(point.Exceeded ? Text(P_MIG_POINT_OUTSIDE_OF_TOLERANCE) : StringC());
    Show(m_hz, point.Differences.Hz);
    Show(m_v, point.Differences.V);
    Show(m_distance, point.Differences.HorizontalDist);
    Show(m_height, point.Differences.Height);
  }

 private:
  const size_t m_set;
  GUI::TextCtrlC* m_exceeded;
  LineC *m_hz, *m_v, *m_distance, *m_height;
};

std::unique_ptr<GUI::StandardDialogC> MakeProfilePage(const ConfigModelC& config) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  const ConfigTolerancesC& profile = config.GetCurrentProfile();
  GUI::AddOutput(*page, LineC::IC_String, Text(P_MIG_PROFILE_TOLERANCE))
      ->GetStringInputCtrl()
      ->SetString(GetProfileName(config.SelectedProfile));
  Show(GUI::AddOutput(*page, LineC::IC_Angle, Text(P_MIG_CNF_HZ_ANGLE)), profile.Hz);
  Show(GUI::AddOutput(*page, LineC::IC_Angle, Text(P_MIG_CNF_VT_ANGLE)), profile.V);
  Show(GUI::AddOutput(*page, LineC::IC_Distance, Text(P_MIG_CNF_HZ_DIST)), profile.HorDist);
  Show(GUI::AddOutput(*page, LineC::IC_Distance, Text(P_MIG_CNF_HEIGHT)), profile.Height);
  return page;
}

class TraverseToleranceControllerC : public GUI::TabbedControllerC {
 public:
  TraverseToleranceControllerC(const TraverseC& traverse, size_t set, const ConfigModelC& config) {
    SetTitle(Text(T_MIG_TOLERANCE_INFORMATION));
    m_page =
        GetTabbedDialog()->AddPage(std::make_unique<DifferencesPageC>(traverse, set), Text(TT_MIG_MEASURED_POINTS));
    GetTabbedDialog()->AddPage(MakeProfilePage(config), Text(TT_PROFILE_TOLERANCE));
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  bool ConfirmClose(bool esc) override {
    return TabbedControllerC::ConfirmClose(esc) && (!esc || Ask(M_MIG_CANCEL_CURRENT_TRAVERSE_MEAS));
  }
  void OnF1Pressed() override {
    if (m_page->CountExceeded() == 0 || Ask(M_MIG_FORE_OR_BACK_OUT_OF_TOLERANCE)) Close(GUI::EC_KEY_CONT);
  }

 private:
  DifferencesPageC* m_page;
};

// ---- after the last one

class ForeSightResultsDialogC : public PegPageC {
 public:
  explicit ForeSightResultsDialogC(const TraverseC& traverse) : PegPageC(traverse, 1) {
    AddPegs(P_MIG_FORESIGHT_POINT);
    m_angle = GUI::AddOutput(*this, LineC::IC_AngleHz, Text(P_MIG_DELTA_HZ_ANGLE));
    m_hz = GUI::AddOutput(*this, LineC::IC_AngleHz, Text(P_MIG_DRIVE_AZIMUTH));
    m_distance = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_MIG_CNF_HZ_DIST));
    m_height = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_MIG_CNF_HEIGHT));
    m_grade = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_MIG_GRADE_HEIGHT));
  }
  void RefreshControls() override {
    const TraversePegC& peg = GetPeg();
    Show(m_angle, peg.HzAngle);
    Show(m_hz, peg.Mean.GetAzimuth() + m_traverse.GetHzCorrection());
    Show(m_distance, peg.Mean.GetHorizontalDist());
    Show(m_height, peg.Position.GetNumOfDimensions() == 3 ? peg.Position.GetOrd3() : GMP::NaN());
    Show(m_grade, peg.GradeHeight);
  }

 private:
  LineC *m_angle, *m_hz, *m_distance, *m_height, *m_grade;
};

std::unique_ptr<GUI::StandardDialogC> MakeBacksightPage(const TraverseC& traverse) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  const TraversePegC& peg = traverse.Pegs.front();
  GUI::AddOutput(*page, LineC::IC_String, Text(P_MIG_BACKSIGHT_POINT))->GetStringInputCtrl()->SetString(peg.Aim.Id);
  Show(GUI::AddOutput(*page, LineC::IC_AngleHz, Text(P_MIG_DRIVE_AZIMUTH)),
       peg.Mean.GetAzimuth() + traverse.GetHzCorrection());
  Show(GUI::AddOutput(*page, LineC::IC_Distance, Text(P_MIG_CNF_HZ_DIST)), peg.Mean.GetHorizontalDist());
  Show(GUI::AddOutput(*page, LineC::IC_Distance, Text(P_MIG_CNF_HEIGHT)),
       peg.Position.GetNumOfDimensions() == 3 ? peg.Position.GetOrd3() : GMP::NaN());
  return page;
}

// The sights from the peg above the instrument, and the new pegs.
class TraverseResultsDialogMapC : public GSV::GeospatialViewDialogC {
 public:
  TraverseResultsDialogMapC(const TraverseC& traverse, const SetupT& setup, ModelC& model)
      : m_traverse(traverse), m_setup(setup) {
    QTN_ASSERT(
        GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(*GetGsvCtrl(), ABL::JobHelperRefC(model.GetJob()), {}));
    m_onShown.Attach(GetGsvCtrl()->GetShownSubject());
  }

 private:
  void DrawOnce(int, int) {
    GSV::AppDataManagerI* data = GetGsvCtrl()->GetViewAppDataManager(GSV::GSV_Plan);
    if (!data || std::exchange(m_isDrawn, true)) return;
    for (const TraversePegC& peg : m_traverse.Pegs) {
      if (peg.Position.GetNumOfDimensions() < 2) continue;
      const GMP::Point3DC place = GMP::ToPoint(peg.Position);
      data->AddLine(GSV::CoordPntVecT(m_setup.SetupPeg.GetPosition(), place), GSV::LS_Solid, "black", GSV::ADF_None);
      if (&peg != &m_traverse.Pegs.front()) data->AddPoint(place, GSV::SYM_MeasuredPoint, peg.Aim.Id, GSV::ADF_None);
    }
    GetGsvCtrl()->ZoomAll();
  }
  const TraverseC& m_traverse;
  const SetupT& m_setup;
  bool m_isDrawn = false;
  OBS::ObserverC m_onShown{this, &TraverseResultsDialogMapC::DrawOnce};
};

class TraverseResultsControllerC : public GUI::TabbedControllerC {
 public:
  TraverseResultsControllerC(const TraverseC& traverse, const SetupT& setup, ModelC& model, std::function<bool()> store)
      : m_setup(setup), m_pegs(setup.SetupPeg, setup.BacksightPeg), m_store(std::move(store)) {
    SetTitle(Text(T_MIG_TRAVERSE_RESULTS));
    GUI::TabbedDialogC& pages = *GetTabbedDialog();
    pages.AddPage(std::make_unique<ForeSightResultsDialogC>(traverse),
                  Text(traverse.Pegs.size() > 2 ? TT_MIG_FORESIGHT_POINTS : TT_MIG_FORESIGHT_POINT));
    pages.AddPage(MakeBacksightPage(traverse), Text(TT_MIG_BACKSIGHT_POINT));
    pages.AddPage(std::make_unique<TraverseResultsDialogMapC>(traverse, setup, model), HostText(HOST_Map));
    SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  }
  bool ConfirmClose(bool esc) override {
    return TabbedControllerC::ConfirmClose(esc) && (!esc || Ask(M_MIG_TRAVERSE_RESULTS_CANCEL_CONFIRM));
  }
  void OnReturned() override {
    TabbedControllerC::OnReturned();
    if (m_pegs != std::pair(m_setup.SetupPeg, m_setup.BacksightPeg)) Close(RESULT_PegsEdited);
  }
  void OnF1Pressed() override {
    if (m_store()) Close(GUI::EC_KEY_CONT);
  }

 private:
  const SetupT& m_setup;
  const std::pair<PegPointC, PegPointC> m_pegs;  // that the pages were computed with
  const std::function<bool()> m_store;
};
}

std::unique_ptr<GUI::ControllerC> MakeToleranceController(const TraverseC& traverse, size_t set,
                                                          const ConfigModelC& config) {
  return std::make_unique<TraverseToleranceControllerC>(traverse, set, config);
}
std::unique_ptr<GUI::ControllerC> MakeResultsController(const TraverseC& traverse, const SetupT& setup, ModelC& model,
                                                        std::function<bool()> store) {
  return std::make_unique<TraverseResultsControllerC>(traverse, setup, model, std::move(store));
}
}

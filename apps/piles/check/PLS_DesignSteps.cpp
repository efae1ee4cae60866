#include "check/PLS_DesignSteps.h"

#include "PLS_Texts.h"
#include "app/SettingsPage.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "gui/Application.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "map/PLS_PilesGsvHelper.h"
#include "measure/TblMeasurement.h"
#include "model/PLS_DatabaseHelper.h"

namespace PLS {
namespace {
using PageT = ABL::SettingsPageC;
using LineT = GUI::ComboLineCtrlC;
constexpr double TURN = 2 * std::numbers::pi, SHORTEST = 0.01, LONGEST = 100000;
enum { KEY_LastPile = 106, VERSION_LastPile = 2, DLG_Page = 1, LINE_Pile = 1 };

void AddSides(PageT& page, DesignPileSize& size) {
  auto* a = page.AddLength(Text(P_PLS_LENGTH_SIDE_A), SHORTEST, LONGEST, size.LengthSideA);
  auto* b = page.AddLength(Text(P_PLS_LENGTH_SIDE_B), SHORTEST, LONGEST, size.LengthSideB);
  page.Group(a, b);
}

// What was typed for the pile before.
class LastPileC : public ABL::AppConfigModelC {
 public:
  LastPileC() {
    SetApplicationId(PLS_APP_ID);
    SetArchiveKey(KEY_LastPile);
    SetArchiveVersion(VERSION_LastPile);
    Keep(Name);
    Keep(Direction, -TURN, TURN);
    Keep(ZenithAngle, -FARTHEST_LEAN, FARTHEST_LEAN);
    Load();
  }
  StringC Name;
  double Direction = 0, ZenithAngle = 0;
};

class DefineDesignPileControllerC : public CheckStepT<GUI::ControllerC> {
 public:
  explicit DefineDesignPileControllerC(CheckRunS& run) : CheckStepT(run), m_size(run.model.GetDesignPileSize()) {
    auto page = std::make_unique<PageT>();
    page->SetTitle(Text(T_PLS_DEFINE_DESIGN_PILE));
    m_name = page->AddText(Text(P_PLS_PILE_NAME), ODM::DbAbstractPointC::MAX_POINT_ID_SIZE, m_pile.Name);
    QTN_ASSERT(m_name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId));
    if (run.check.GetMethod() == PM_NoCorners) AddSides(*page, m_size);
    auto* angle = page->AddNumber(LineT::IC_Angle, Text(P_PLS_PILE_SLANTED_ANGLE), -FARTHEST_LEAN, FARTHEST_LEAN,
                                  m_pile.ZenithAngle);
    auto* direction = page->AddNumber(LineT::IC_AngleHz, Text(P_PLS_PILE_DIRECTION), 0, TURN, m_pile.Direction);
    page->Group(angle, direction);
    m_page = AddDialog(DLG_Page, std::move(page));
    SetActiveDialog(DLG_Page, false);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }

  void OnF1Pressed() override {
    if (!m_page->ConfirmInput()) return;
    m_page->UpdateData();
    if (m_pile.Name.IsEmpty()) {
      GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, Text(M_PLS_PILE_NAME_EMPTY));
      m_name->SetFocus();
      return;
    }
    DesignPileC pile;
    pile.Name = m_pile.Name;
    pile.Direction = m_pile.Direction;
    pile.ZenithAngle = m_pile.ZenithAngle;
    m_run.model.SetDesignPile(pile);
    m_run.model.SetDesignPileSize(m_size);
    QTN_ASSERT(m_pile.Store());
    Close(GUI::EC_KEY_CONT);
  }

 protected:
  void OnSettingsChanged() override {
    if (m_run.GetSettings().DesignPosKnown) Close(EC_DESIGN_MODE_CHANGED);
  }

 private:
  LastPileC m_pile;
  DesignPileSize m_size;
  PageT* m_page;
  LineT* m_name;
};

// Chosen from the list, on the map, or by a shot at it.
class SelectDesignTabbedControllerC : public CheckStepT<TBL::MeasuringT<GUI::TabbedControllerC>> {
 public:
  explicit SelectDesignTabbedControllerC(CheckRunS& run) : CheckStepT(run), m_size(run.model.GetDesignPileSize()) {
    SetSurveyModel(MakePtr<TBL::SurveyModelC>());
    constexpr int guard = 50;
    QTN_ASSERT(AddGuardController(guard, CreateMeasStartController()));
    run.model.RestoreDesignPile();
    SetTitle(Text(T_PLS_SELECT_DESIGN_PILE));
    m_page = GetTabbedDialog()->AddPage(MakePage(), Text(P_PLS_PILE));
    m_map = GetTabbedDialog()->SetMapCtrl(std::make_unique<GSV::GeospatialViewCtrlC>());
    SetUpPilesMap(*m_map, run.model);
    m_piles = std::make_unique<PilesGsvHelperC>(run.model, *m_map,
                                                PilesGsvHelperC::SHOW_AllPiles | PilesGsvHelperC::SHOW_NoOtherPoints);
    m_onModel.Attach(run.model.GetSubject());
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    SetFunctionKey(GUI::FK5, Text(K_PLS_NEAREST), this);
    SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
    AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  }

  void OnUserEvent(int event, int ctrlId) override {
    const bool isChosen = event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken;
    if (isChosen && ctrlId == LINE_Pile) TakeChoice();
    CheckStepT::OnUserEvent(event, ctrlId);
  }

  void OnF1Pressed() override {
    if (IsSightComing()) return;  // it finds the pile
    if (!m_run.model.GetDesignPile().IsValid()) {
      GUI::ShowHostMessage(HOST_EnterValueFor, 0, Text(P_PLS_PILE));
      return;
    }
    if (!m_page->ConfirmInput()) return;
    m_page->UpdateData();
    m_run.model.SetDesignPileSize(m_size);
    Close(GUI::EC_KEY_CONT);
  }

  void OnF5Pressed() override {
    TPI::MeasConfigC config = GetSurveyModel()->GetMeasConfig();
    m_distanceMode.Keep(TBLEx::MeasConfigGuardC::EdmMode);
    if (config.GetEDMMode() != SDI::TPSMeasDataC::EM_Standard && config.SetEDMMode(SDI::TPSMeasDataC::EM_Standard))
      GetSurveyModel()->SetMeasConfig(config, false, true);
    if (!StartDist()) m_distanceMode.Restore();
  }

  void OnSHF2Pressed() override { m_map->OnSHF2Pressed(); }

  void UpdateDisplay(TBL::SurveyStateT) override {}  // nothing is stored here
  void OnDistMeasMethodEvent(int event, int op) override {
    constexpr int distance = 1;
    if (op == distance && event != ABL::OE_Start) m_distanceMode.Restore();
    DesignPileC nearest;
    GMP::Point3DC place;
    if (event == ABL::OE_Success && op == distance &&
        ABL::DBCommonFunctionsC::MapPosition2GeoPoint(GetSurveyModel()->GetPosition(), place) &&
        m_run.model.FindNearestDesignPile(place, false, nearest))
      m_run.model.SetDesignPile(nearest);
  }

  void OnControllerClosed(int result) override {
    CheckStepT::OnControllerClosed(result);
    if (result != GUI::EC_KEY_QUIT) DatabaseHelperC::StoreCurrentDesignPile(m_run.model.GetDesignPoint());
  }

 protected:
  void OnSettingsChanged() override {
    if (!m_run.GetSettings().DesignPosKnown) Close(EC_DESIGN_MODE_CHANGED);
  }

 private:
  using PileLineT = ABLEx::SelectFixPointComboLineC;

  std::unique_ptr<PageT> MakePage() {
    auto page = std::make_unique<PageT>();
    m_pileLine = page->AddOwnLine(
        Text(P_PLS_PILE), std::make_unique<PileLineT>(m_run.catalogue),
        [this](PileLineT& line) { line.SetSelectedPoint(m_run.model.GetDesignPoint()); }, [](PileLineT&) {});
    if (m_run.check.GetMethod() == PM_NoCorners) AddSides(*page, m_size);
    const auto show = [&](int kind, TextTokenT caption, double DesignPileC::*value) {
      return GUIEx::AddOutput(*page, kind, Text(caption), [=, this] { return m_run.model.GetDesignPile().*value; });
    };
    auto* first = show(LineT::IC_Angle, P_PLS_PILE_SLANTED_ANGLE, &DesignPileC::ZenithAngle);
    show(LineT::IC_AngleHz, P_PLS_PILE_DIRECTION, &DesignPileC::Direction);
    page->Group(first, show(LineT::IC_Distance, P_PLS_LENGTH, &DesignPileC::Length));
    return page;
  }

  void TakeChoice() {
    StopMeas();  // a shot would replace it by the nearest one
    ODM::DbTechnicalPointRefC point;
    if (m_pileLine->GetSelectedPoint(point)) m_run.model.TakeDesignPoint(point);
  }

  DesignPileSize m_size;
  TBLEx::MeasConfigGuardC m_distanceMode;
  PageT* m_page;
  PileLineT* m_pileLine;
  GSV::GeospatialViewCtrlC* m_map;
  std::unique_ptr<PilesGsvHelperC> m_piles;
  OBS::ObserverC m_onModel{[this](int, int) {
    m_page->UpdateData();  // sides that were typed
    m_page->RefreshControls();
  }};
};
}

std::unique_ptr<GUI::ControllerC> MakeDesignStep(CheckRunS& run) {
  if (run.GetSettings().DesignPosKnown) return std::make_unique<SelectDesignTabbedControllerC>(run);
  return std::make_unique<DefineDesignPileControllerC>(run);
}
}

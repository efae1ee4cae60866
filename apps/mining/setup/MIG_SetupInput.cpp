#include "MIG_Texts.h"
#include "app/HostNumbers.h"
#include "base/HostTexts.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "config/MIG_InFront.h"
#include "measure/TblMeasurement.h"
#include "model/MIG_Messages.h"
#include "setup/MIG_SetupMenu.h"
#include "setup/MIG_SetupSurvey.h"

namespace MIG {
namespace {
using LineC = GUI::ComboLineCtrlC;
using MeasT = TPI::MeasDataC;
enum { CTL_MeasStart = 1, CTL_Survey = 2, DLG_Input = 1, KEY_SetupPeg = 2 };
constexpr double STRAIGHT_UP = 0.02;  // 2 cm aside for each metre

// Comes back the next time.
class LastPegC : public ABL::AppConfigModelC {
 public:
  LastPegC() {
    SetApplicationId(MIG_APP_ID);
    SetArchiveKey(KEY_SetupPeg);
    SetArchiveVersion(1);
    Keep(Id);
    Load();
  }
  StringC Id;
};

bool IsStraightUp(double v) { return std::abs(std::sin(v)) < STRAIGHT_UP && std::cos(v) > 0; }

class SetupInputControllerC : public TBL::MeasuringT<GUI::ControllerC> {
 public:
  SetupInputControllerC(ModelC& model, const UserRestrictModelC& allowed, ABLEx::PointCatalogueI& pegs)
      : m_model(model), m_allowed(allowed), m_catalogue(pegs) {
    QTN_ASSERT(ModelHandlerC::SetModel(m_survey.p));
    SetSurveyModel(m_survey);
    QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null)));
    AddActivateListener(
        std::make_unique<WhileInFrontC>([this] { UseReflectorless(); }, [this] { m_settings.Restore(); }));
  }

  void OnInitController() override {
    auto page = std::make_unique<GUI::StandardDialogC>();
    page->SetTitle(Text(T_MIG_ENTER_SETUP_DATA));
    m_peg = page->AddCtrl(std::make_unique<ABLEx::SelectFixPointComboLineC>(m_catalogue));
    m_peg->SetCaption(HostText(HOST_PointId));
    m_backsight = GUI::AddOutput(*page, LineC::IC_String, Text(P_MIG_BACKSIGHT_POINT));
    QTN_ASSERT(page->Group(m_peg, m_backsight));
    // What the instrument measures by itself is its height above the floor.
    const bool isAbovePeg = m_model.GetConfig().ReflHeightMode == ConfigModelC::RH_Classic;
    m_height = page->AddCtrl(std::make_unique<TBLEx::InstrumentHeightCtrl>(isAbovePeg ? page.get() : nullptr));
    m_height->SetEmptyAllowed(true);  // asked for when the user goes on
    auto* v = GUIEx::AddHostLine(*page, ABL::LINE_V, m_survey.p);
    m_azimuth = GUI::AddOutput(*page, LineC::IC_Azimuth, Text(P_MIG_COMPUTED_DIRECTION));
    QTN_ASSERT(page->Group(v, m_azimuth));
    AddDialog(DLG_Input, std::move(page));
    SetActiveDialog(DLG_Input, false);
    SelectLastPeg();
    m_height->GetValueInputCtrl()->SetValue(GetInput().InstrumentHeight);
    m_onPeg.Attach(m_peg->GetSubject());
    TakePeg();
    MeasuringT::OnInitController();
  }
  void OnReturned() override {
    ODM::DbTechnicalPointRefC peg;
    m_peg->GetSelectedPoint(peg);
    m_peg->SetSelectedPoint(peg);  // with the id that it has by now, if it is still there
    TakePeg();
    MeasuringT::OnReturned();
  }
  void OnActiveControllerClosed(int id, int result) override {
    MeasuringT::OnActiveControllerClosed(id, result);
    RemoveController(id);
    if (id != CTL_Survey) return;
    if (result == GUI::EC_KEY_CONT)
      Close(result);
    else
      UseReflectorless();
  }

  void OnF1Pressed() override {
    if (!ValidateSetupInput()) return;
    m_last.Id = GetInput().SetupPeg.PointId;
    QTN_ASSERT(m_last.Store());
    m_settings.Restore();
    QTN_ASSERT(Run(CTL_Survey, [this] { return std::make_unique<SetupSurveyControllerC>(m_model, m_allowed); }));
  }
  void OnF2Pressed() override {
    double hz, v;
    if (IsMeasuring() || !CheckSensor(true) || !TPI::Sensor()->GetAngles(hz, v)) return;
    if (!IsStraightUp(v)) return Warn(Text(M_MIG_NOT_STRAIGHT_UP));
    UseReflectorless();
    StartDist();
  }
  void OnF3Pressed() override {
    double hz, v;
    if (IsMeasuring() || !CheckSensor(true) || !TPI::Sensor()->GetAngles(hz, v)) return;
    TPI::SensorC::ConvertToFace(1, hz, v);
    StartMeas({TBL::STEP_TurnToFace1}, hz, 0);
  }

  void UpdateDisplay(TBL::SurveyStateT) override {
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    SetFunctionKey(GUI::FK2, Text(K_MIG_MEAS_INSTRUMENT_HEIGHT), this);
    SetFunctionKey(GUI::FK3, Text(K_MIG_POSIT_TO_TOP), this);
    RefreshFunctionKeys();
  }
  void OnOperationDistEvent(int event, int op) override {
    MeasuringT::OnOperationDistEvent(event, op);
    constexpr int distance = 1;
    const MeasT& data = m_survey->GetMeasData();
    if (event != ABL::OE_Success || op != distance || !data.IsSlopeDistValid() || !IsStraightUp(data.GetVAngle()))
      return;
    m_height->GetValueInputCtrl()->SetValue(-data.GetSlopeDist() * std::cos(data.GetVAngle()));
  }

 private:
  SetupT& GetInput() { return m_model.GetSetup().GetInput(); }

  // To the rock: no prism hangs right above the instrument. The user's settings come back for the pegs.
  void UseReflectorless() {
    using GuardT = TBLEx::MeasConfigGuardC;
    if (GetController(CTL_Survey)) return;
    m_settings.Keep(GuardT::Edm | GuardT::Reflector | GuardT::Atr);
    TPI::MeasConfigC config;
    if (!config.Get()) return;
    const bool isReady = config.GetEDMKind() == MeasT::EK_RL && config.GetEDMMode() == MeasT::EM_Standard;
    if (!isReady)
      QTN_ASSERT(config.SetEDMKind(MeasT::EK_RL) && config.SetEDMMode(MeasT::EM_Standard) && config.Activate());
  }

  void SelectLastPeg() {
    const PegPointC* last = m_model.GetPegs().Find(GetInput().SetupPeg.Id);
    for (const PegPointC& peg : m_model.GetPegs().GetAll())
      if (!last && peg.PointId == m_last.Id) last = &peg;
    m_peg->SetSelectedPoint(last ? m_model.GetJob()->Get<ODM::DbTechnicalPointC>(last->Id)
                                 : ODM::DbTechnicalPointRefC());
  }

  // With its backsight, as far as it is there, and the direction to it.
  void TakePeg() {
    SetupT& setup = GetInput();
    ODM::DbTechnicalPointRefC point;
    const PegPointC* peg = m_peg->GetSelectedPoint(point) ? m_model.GetPegs().Find(point.GetUniqueId()) : nullptr;
    setup.SetupPeg = peg ? *peg : PegPointC();
    ExpectedSightT sight;
    if (!peg || !m_model.GetBacksight(*peg, setup.BacksightPeg))
      setup.BacksightPeg = {};
    else
      GetExpectedSight(setup.SetupPeg, setup.BacksightPeg, sight);
    m_backsight->GetStringInputCtrl()->SetString(setup.SetupPeg.BacksightPointId);
    m_azimuth->GetValueInputCtrl()->SetValue(sight.Azimuth);
  }

  bool ValidateSetupInput() {
    TakePeg();
    SetupT& setup = GetInput();
    const PegPointC &peg = setup.SetupPeg, &backsight = setup.BacksightPeg;
    const auto refuse = [](TextTokenT format, const StringC& id = {}) {
      Warn(Text(format, id));
      return false;
    };
    if (peg.PointId.IsEmpty()) return refuse(M_MIG_SETUP_PEG_MISSING);
    if (!peg.IsValid3D()) return refuse(P_MIG_SETUP_COOORD_NO_VALID);
    if (std::isnan(peg.GradeHeight)) return refuse(M_MIG_SETUP_NOT_GRADE_HGT, peg.PointId);
    if (peg.BacksightPointId.IsEmpty()) return refuse(M_MIG_BACKSIGHT_NOT_DEFINED, peg.PointId);
    if (backsight.PointId.IsEmpty()) return refuse(M_MIG_BACKSIGHT_NOT_EXIST, peg.BacksightPointId);
    if (!backsight.IsValid3D()) return refuse(M_MIG_BACKSIGHT_NOT_VALID_COORD, backsight.PointId);
    if (std::isnan(backsight.GradeHeight)) return refuse(M_MIG_BACKSIGHT_NOT_GRADE_HGT, backsight.PointId);
    if (ExpectedSightT sight; !GetExpectedSight(peg, backsight, sight))
      return refuse(M_MIG_SETUP_AND_BACKSIGHT_EQUAL, peg.PointId);
    if (m_height->IsEmpty()) {
      GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, m_height->GetCaption());
      m_height->SetFocus();
      return false;
    }
    setup.InstrumentHeight = m_height->GetValueInputCtrl()->GetValue();
    return true;
  }

  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
  ABLEx::PointCatalogueI& m_catalogue;
  const Ptr<TBL::SurveyModelC> m_survey{new TBL::SurveyModelC};
  TBLEx::MeasConfigGuardC m_settings;
  LastPegC m_last;
  ABLEx::SelectFixPointComboLineC* m_peg = nullptr;
  LineC *m_backsight = nullptr, *m_height = nullptr, *m_azimuth = nullptr;
  OBS::ObserverC m_onPeg{[this](int, int) { TakePeg(); }};
};
}

std::unique_ptr<GUI::ControllerC> MakeSetupInputController(ModelC& model, const UserRestrictModelC& allowed,
                                                           ABLEx::PointCatalogueI& pegs) {
  return std::make_unique<SetupInputControllerC>(model, allowed, pegs);
}
}

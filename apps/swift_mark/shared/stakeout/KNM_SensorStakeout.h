#pragma once
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "check/KNM_StakeCheck.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"
#include "stakeout/KNM_Stakeout.h"

// The quick stake-out over the total-station or the satellite form of the host's stake-out. Both sensor modules
// complete it.
namespace KNM {
template <class HostModelT, class ConfigT>
class SensorStakeoutModelT : public HostModelT, public StakeoutModelC {
 public:
  SensorStakeoutModelT(SwiftMarkModelC* model, ConfigT* config) : HostModelT(config), StakeoutModelC(model) {}
};

// Host page with the code of the next point and, on a line, its chainage and offset.
template <class HostPageT, class ControllerT>
class StakePageT : public HostPageT {
 public:
  template <class... A>
  explicit StakePageT(ControllerT* controller, A... args)
      : HostPageT(ODM::DbApplicationC::AT_Stakeout, controller, args...), m_own(*controller) {
    this->SetManPtId(true);  // the title names the design point, and nobody chooses it in a list
  }

  void BuildDialog() override {
    for (GUI::ComboLineCtrlC** line : {&m_code, &m_angle, &m_distance, &m_chainage, &m_offset}) {
      if (*line) this->DeleteCtrl(std::exchange(*line, nullptr));
    }
    HostPageT::BuildDialog();
    this->GetManPtIdCtrl()->SetHidden(true);
    this->GetDesignPointCodeCtrl()->SetHidden(true);
    auto* survey = dynamic_cast<GUI::ModelC*>(this->GetStakeModel()->GetSurveyModel());
    m_code = this->InsertBeforeCtrl(this->GetHtCtrl(),
                                    ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_CODE, survey));
    if (m_own.HasStation() && !m_own.GetDesignChainage().Valid) {  // a line needs the room
      m_angle = AddInput(GUI::ComboLineCtrlC::IC_AngleHz, CTRL_Angle, P_KNM_ANGLE_TO_DESIGN);
      m_distance = AddInput(GUI::ComboLineCtrlC::IC_Distance, CTRL_Distance, P_KNM_DISTANCE_FROM_INSTRUMENT);
      for (GUI::ComboLineCtrlC* line : {m_angle, m_distance}) line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    }
    if (m_own.GetDesignChainage().Valid) {
      m_chainage = AddInput(GUI::ComboLineCtrlC::IC_Chainage, CTRL_Chainage, P_KNM_CHAINAGE);
      m_offset = AddInput(GUI::ComboLineCtrlC::IC_Distance, CTRL_Offset, P_KNM_OFFSET);
      this->Group(m_chainage, m_offset);
    }
    UpdateCtrlStates();
    ShowDesign();
  }

  void RefreshControls() override {
    HostPageT::RefreshControls();
    ShowDesign();
  }
  void UpdateCtrlStates() override {
    using CtrlT = GUI::BaseCtrlC;
    const bool follows = m_own.IsFollowing();
    const int source = m_own.GetHtSource();
    if (this->GetHtCtrl())
      this->GetHtCtrl()->SetCtrlState(follows && source != HTU_User && source != HTU_LineStart ? CtrlT::CS_FocusUnable
                                                                                               : CtrlT::CS_ReadWrite);
    if (m_chainage) m_chainage->SetCtrlState(follows ? CtrlT::CS_FocusUnable : CtrlT::CS_ReadWrite);
    if (m_offset) m_offset->SetCtrlState(m_own.IsOffsetOfPoint() ? CtrlT::CS_FocusUnable : CtrlT::CS_ReadWrite);
    auto& model = *this->GetStakeModel();  // a peg that is called after its point is not called otherwise
    const StringC name =
        STO::StakeoutControllerC::GetPegId(*model.GetConfigModel(), model.GetStakePt(), model.GetStakePtId());
    if (this->GetStoredIdCtrl())
      this->GetStoredIdCtrl()->SetCtrlState(name.IsEmpty() ? CtrlT::CS_ReadWrite : CtrlT::CS_FocusUnable);
  }
  // A height that was typed holds for this design point, and for a line without heights.
  void OnHeightChanged(int event, int id) override {
    GUI::ComboLineCtrlC* line = this->GetHtCtrl();
    if (event == GUI::CE_EditEnd && line && !line->GetValueInputCtrl()->IsEditCancelled())
      m_own.TypeHeight(line->IsEmpty() ? ABL::DoubleValueC()
                                       : ABL::DoubleValueC(line->GetValueInputCtrl()->GetValue()));
    HostPageT::OnHeightChanged(event, id);
  }

 private:
  enum { CTRL_Chainage = 300, CTRL_Offset = 301, CTRL_Angle = 302, CTRL_Distance = 303 };

  GUI::ComboLineCtrlC* AddInput(int kind, int id, TextTokenT caption) {
    auto line = std::make_unique<GUI::ComboLineCtrlC>(kind);
    line->SetId(id);
    line->SetCaption(Text(caption));
    if (id == CTRL_Offset) line->GetValueInputCtrl()->SetRangeStd(-2000, 2000);
    m_onLine.Attach(line->GetSubject());
    return this->InsertBeforeCtrl(this->GetTargetHeightCtrl(), std::move(line));
  }
  void ShowDesign() {
    if (this->GetHtCtrl()) this->GetHtCtrl()->SetCaption(m_own.GetHtSourceText());
    const auto [angle, distance] = m_own.GetSight();
    for (const auto& [line, value] :
         {std::pair(m_angle, angle), std::pair(m_distance, distance), std::pair(m_chainage, m_own.GetDesignChainage()),
          std::pair(m_offset, m_own.GetDesignOffset())})
      if (line && !line->GetValueInputCtrl()->IsEditing())
        line->GetValueInputCtrl()->SetValue(value.Valid ? value.Value : GMP::NaN());
  }
  void OnLine(int event, int id) {
    GUI::ComboLineCtrlC* line = id == CTRL_Chainage ? m_chainage : m_offset;
    if (!line) return;
    const double value = line->GetValueInputCtrl()->GetValue();
    if (event == GUI::CE_EditBegin) m_before = value;
    if (event != GUI::CE_EditEnd) return;
    if (line->IsEmpty() || value == m_before) return ShowDesign();  // what counts comes back, or was only looked at
    if (id == CTRL_Chainage)
      m_own.SetDesignChainage(value);
    else
      m_own.SetDesignOffset(value);
  }

  ControllerT& m_own;
  GUI::ComboLineCtrlC *m_code = nullptr, *m_angle = nullptr, *m_distance = nullptr, *m_chainage = nullptr,
                      *m_offset = nullptr;
  double m_before = 0;
  OBS::ObserverC m_onLine{this, &StakePageT::OnLine};
};

template <class HostDialogT, class PageT, class ControllerT, class ModelT>
class StakeoutDialogT : public HostDialogT {
 public:
  StakeoutDialogT(ControllerT* controller, ModelT* model)
      : HostDialogT(controller, model), m_own(*controller), m_model(*model) {}
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override { return std::make_unique<PageT>(&m_own, &m_model); }
  void SetDialogTitle() override { this->SetTitle(m_own.GetStakeTitle()); }
  bool OnKeyPress(GUI::Key key) override {
    const bool isDone = HostDialogT::OnKeyPress(key);
    m_own.TakeQuickCode();
    return isDone;
  }
  void OnInitDialog() override {
    HostDialogT::OnInitDialog();
    auto page = std::make_unique<MeasuredOffsetPageDialogC>(m_model, [this] { return m_own.GetSight(); });
    page->SetId(PAGE_App);
    QTN_ASSERT(this->AddPage(std::move(page), Text(TT_KNM_MEASURED)));
    m_own.OnMapReady();
  }

 private:
  ControllerT& m_own;
  ModelT& m_model;
};

template <class HostT, class HostDialogT, class HostPageT, class ModelT>
class SensorStakeoutT : public HostT, public StakeoutControllerC {
 public:
  explicit SensorStakeoutT(ModelT* model)
      : HostT(model->GetConfigModel(), model, false, false), StakeoutControllerC(*this, *model) {
    this->SetTextApplId(KNM_APP_ID);
    using PageT = StakePageT<HostPageT, SensorStakeoutT>;
    using DialogT = StakeoutDialogT<HostDialogT, PageT, SensorStakeoutT, ModelT>;
    DialogT* dialog = this->AddDialog(DLG_STAKEOUT, std::make_unique<DialogT>(this, model), false);
    if (!QTN_ASSERT(dialog)) return;
    this->SetActiveDialog(DLG_STAKEOUT, false);
    this->EnableQuickCode(dialog->GetQuickCodeSubject());
  }
  void OnMapReady() { InitMap(); }
  bool IsFollowing() const { return GetSwiftMark().IsDynamicStaking(); }
  bool HasStation() const {
    GMP::Point3DC place;
    return this->GetStation(place);
  }
  // From the instrument to the design point: the angle that it shows there, and the distance. Not valid: there is none.
  SightT GetSight() {
    const SDI::PositionC& design = this->GetStakeModel()->GetStakePos();
    GMP::Point3DC station;
    if (!this->GetStation(station) || design.GetNumOfDimensions() < 2) return {};
    const double east = design.GetOrd2() - station.GetX(), north = design.GetOrd1() - station.GetY();
    return {TPI::SensorC::AzimuthToHz(std::atan2(east, north)), std::hypot(east, north)};
  }

  // Once for each stake-out, so that the design point survives everything that opens over it.
  void InitStakePoint() override { InitStakeout(); }
  void OnControllerActivated() override {
    HostT::OnControllerActivated();
    OnNewDesignPoint();
  }
  void OnReturned() override {  // the settings may have been over it, or a survey
    HostT::OnReturned();
    dynamic_cast<StakeoutModelC&>(*this->GetStakeModel()).RenewPointId();
    this->GetStakeDialog()->SetDialogTitle();  // has a chainage, in the user's unit
    this->UpdateGraphics(this->GetGsvCtrl());
    this->UpdateGraphicsOrientation();
    this->RecomputeAndRefresh();
  }
  void OnActiveControllerClosed(int id, int result) override {
    HostT::OnActiveControllerClosed(id, result);
    if (id != CTL_StakeBacksight && id != CTL_StakeCheck) return;
    this->RemoveController(id);
    if (id == CTL_StakeCheck && result != GUI::EC_KEY_QUIT) EndCheck(result == GUI::EC_KEY_CONT);
  }

  // Opens the check. Once the user has agreed there, the host stores.
  bool Store() override {
    if (m_isChecked) return HostT::Store();
    if (this->IsBusy()) return false;
    this->CalcResults();
    if (!HasDesignPlace()) return false;
    HoldMeasurement();
    QTN_ASSERT(
        this->Run(CTL_StakeCheck, [this] { return std::make_unique<StakeCheckControllerC>(*this->GetStakeModel()); }));
    return false;
  }
  bool CheckDifferences() override { return true; }  // has been done there

  bool UsesDtmHeight() override { return false; }  // the stake position has its height already
  void CalcResults() override {
    if (IsFollowing()) BeforeResults();
    FaceAlongLine();
    HostT::CalcResults();
    AfterResults();
    ShowLineLimits();
  }
  void RefreshResultControls() override {
    HostT::RefreshResultControls();
    GUI::BaseDialogC* page = this->GetStakeDialog() ? this->GetStakeDialog()->GetDialogForId(PAGE_App) : nullptr;
    if (page) page->RefreshControls();
  }
  StringC GetStakeName() override {
    const ABL::DoubleValueC chainage = GetDesignChainage();
    if (chainage.Valid) return GUI::Value2String(chainage.Value, GUI::ComboLineCtrlC::IC_Chainage);
    return GetSwiftMark().GetPointByDirection() ? GetStakeTitle() : GetSwiftMark().GetPointIdDefinition();
  }
  void RefreshTrackPos() override {
    if (!IsFollowing()) HostT::RefreshTrackPos();
    RefreshNavigationLines();
  }
  void UpdateGraphics(GSV::GeospatialViewCtrlC* map) override {
    HostT::UpdateGraphics(map);
    UpdateLineGraphics();
  }
  void UpdateGraphicsOrientation() override {
    if (!FaceAlongLine()) HostT::UpdateGraphicsOrientation();
  }
  void OnStakeoutConfigChanged(int event, int arg) override {
    OnSettings(event);
    HostT::OnStakeoutConfigChanged(event, arg);
  }
  void OnGsvItemSelected(int id, int type) override { TakeTappedPoint(id, type); }

  bool StorePointResults(const ODM::DbPointResultRefC& result) override {
    return HostT::StorePointResults(result) && StoreResult(result, *this->GetStoreResults());
  }
  bool SelectNextPoint() override {  // after a store
    m_isDone = !GoToNextPoint();
    if (m_isDone) this->Close(GUI::EC_KEY_CONT);
    return !m_isDone;
  }
  void OnF5Pressed() override { SelectNeighbourPoint(false); }

 protected:
  // The keys know whether there is a next one; the telescope turns there when the settings want it. After a store the
  // host does both.
  void OnNewDesignPoint() override {
    this->UpdateDisplay(this->GetMeasState());
    if (!this->IsStoring()) this->AutoPositTelescope();
  }

  // ---- What the sensors do beside the check

  virtual void HoldMeasurement() {}    // what was measured stays until the check has ended
  virtual void ResumeMeasurement() {}  // for the same point, or for the next one

  // The app's key for the settings shows through where this screen has none.
  void OfferSettings(bool offered) {
    offered ? this->RemoveFunctionKey(GUI::SHFK1) : this->SetFunctionKey(GUI::SHFK1, StringC(), nullptr, false);
  }

  // Of the design points: the previous one on F4, the next one on F5.
  void SetNeighbourKeys(bool isReady) {
    const bool isLine = GetDesignChainage().Valid;
    const auto set = [&](int key, bool previous, const StringC& text) {
      if (isReady && HasNeighbour(previous))
        this->SetFunctionKey(key, text, this);
      else
        this->RemoveFunctionKey(key);
    };
    set(GUI::FK4, true, isLine ? Text(K_KNM_PREVIOUS_CHAINAGE) : HostText(HOST_Previous));
    set(GUI::FK5, false, isLine ? Text(K_KNM_NEXT_CHAINAGE) : HostText(HOST_Next));
  }

 private:
  void EndCheck(bool isAccepted) {
    m_isChecked = isAccepted;
    m_isDone = false;
    if (isAccepted) {
      ABL::SurveyModelDelegatorC& survey = *this->GetStakeModel()->GetSurveyModel();
      survey.SetPointId(survey.GetPointId(), false);  // surveys don't go on from it, typed or not
      if (HostT::Store()) ShowStoredHeights();
    } else {
      this->RefuseMeasurement();
    }
    m_isChecked = false;
    GetSwiftMark().SetMultipleHeights({});
    if (!m_isDone) ResumeMeasurement();
  }
  bool m_isChecked = false, m_isDone = false;
};
}

#pragma once
#include "gui/ComboLine.h"
#include "gui/TabbedDialog.h"
#include "stakeout/Dialog.h"
#include "stakeout/GVM_GridSelection.h"
#include "stakeout/GVM_StakeoutCommon.h"

// The stake-out of trees over the total-station or the satellite form of the host's stake-out. Both sensor modules
// complete it.
namespace GVM {
// Host page with the number of the grid line and of the point on it, in place of a design point.
template <class HostPageT>
class GridStakePageT : public HostPageT {
 public:
  using HostPageT::HostPageT;

  void BuildDialog() override {
    for (GUI::ComboLineCtrlC** line : {&m_pLineNumCtrl, &m_pPointNumCtrl}) {
      if (*line) this->DeleteCtrl(std::exchange(*line, nullptr));
    }
    HostPageT::BuildDialog();
    this->GetDesignPointCodeCtrl()->SetHidden(true);  // a tree has none; the results need the place
    m_pLineNumCtrl = AddNumber(CTRL_LineNumber, P_GVM_LINE_NUMBER);
    m_pPointNumCtrl = AddNumber(CTRL_PointNumber, P_GVM_POINT_NUMBER);
    this->Group(m_pLineNumCtrl, m_pPointNumCtrl);
    ShowNumbers();
    UpdateCtrlStates();
  }
  void ReplacePtIdControl() override {}  // nobody chooses a design point

  void UpdateCtrlStates() override {
    HostPageT::UpdateCtrlStates();
    const bool follows = this->GetStakeModel()->GetConfigModel()->GetClosestPt() == STO::Yes;
    for (GUI::ComboLineCtrlC* line : {m_pLineNumCtrl, m_pPointNumCtrl}) {
      if (line) line->SetCtrlState(follows ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_ReadWrite);
    }
  }
  void ShowNumbers() {
    const GridCalculatorC& calculator = *GetCalculator();
    if (m_pLineNumCtrl) m_pLineNumCtrl->GetValueInputCtrl()->SetValue(calculator.GetLineIndex());
    if (m_pPointNumCtrl) m_pPointNumCtrl->GetValueInputCtrl()->SetValue(calculator.GetPointIndex());
  }
  void OnHeightChanged(int event, int id) override {
    GUI::ComboLineCtrlC* height = this->GetHtCtrl();
    const bool isEditable = this->GetStakeModel()->GetConfigModel()->GetEditHeight() == STO::Yes;
    if (event == GUI::CE_EditEnd && isEditable && height)  // it holds for the trees that follow
      GetCalculator()->SetUserHeight(height->IsEmpty() ? GMP::NaN() : height->GetValueInputCtrl()->GetValue());
    HostPageT::OnHeightChanged(event, id);
  }

 private:
  enum { CTRL_LineNumber = 300, CTRL_PointNumber = 301 };
  static GridCalculatorC* GetCalculator() { return ModelManagerC::Instance()->GetModel()->GetGridCalculator(); }

  GUI::ComboLineCtrlC* AddNumber(int id, TextTokenT caption) {
    auto line = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Int);
    line->SetId(id);
    line->SetCaption(Text(caption));
    line->GetValueInputCtrl()->SetRangeStd(-GridCalculatorC::MAX_INDEX, GridCalculatorC::MAX_INDEX);
    m_onNumber.Attach(line->GetSubject());
    return this->InsertBeforeCtrl(this->GetTargetHeightCtrl(), std::move(line));
  }
  void OnNumberChanged(int event, int id) {
    if (event != GUI::CE_EditEnd) return;
    GUI::ComboLineCtrlC* line = id == CTRL_LineNumber ? m_pLineNumCtrl : m_pPointNumCtrl;
    if (line->IsEmpty()) return ShowNumbers();  // the tree stays
    const int number = int(line->GetValueInputCtrl()->GetValue());
    const int now = id == CTRL_LineNumber ? GetCalculator()->GetLineIndex() : GetCalculator()->GetPointIndex();
    if (number == now) return;  // only looked at
    id == CTRL_LineNumber ? GetCalculator()->SetLineIndex(number) : GetCalculator()->SetPointIndex(number);
    this->GetStakeModel()->GetSubject().Notify(SE_GridPointTyped);
  }

  GUI::ComboLineCtrlC *m_pLineNumCtrl = nullptr, *m_pPointNumCtrl = nullptr;
  OBS::ObserverC m_onNumber{this, &GridStakePageT::OnNumberChanged};
};

template <class HostDialogT, class HostPageT, class HostControllerT, class ModelT>
class GridStakeoutDialogT : public HostDialogT {
 public:
  GridStakeoutDialogT(HostControllerT* controller, ModelT* model)
      : HostDialogT(controller, model), m_controller(controller), m_model(model) {
    this->GetGsvCtrl()->GetSelection()->SetSelectableTypes({});  // trees are no points of a job
  }
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override {
    return std::make_unique<GridStakePageT<HostPageT>>(ABL::APP_STAKEOUT, m_controller, m_model);
  }
  void SetDialogTitle() override { this->SetTitle(Text(T_GVM_TITLE)); }
  void OnInitDialog() override {
    HostDialogT::OnInitDialog();
    auto page = std::make_unique<StakeoutInfoDialogC>(*m_model);
    page->SetId(PAGE_App);
    const StringC icon = GUI::GetAppResourceUrl(GVM_APP_ID, L"TabIcons/Info_$SCALEFACTOR$.png");
    QTN_ASSERT(this->AddPage(std::move(page), Text(TT_GVM_INFO), icon));
  }

 private:
  HostControllerT* m_controller;
  ModelT* m_model;
};

template <class HostT, class HostDialogT, class HostPageT, class ModelT, class ConfigControllerT>
class GridStakeoutControllerT : public HostT, public StakeoutCommonC {
 public:
  explicit GridStakeoutControllerT(ModelT* model)
      : HostT(model->GetConfigModel(), model, false, false), StakeoutCommonC(*this, model), m_stakeModel(model) {
    this->SetManualStakeout(true);
    model->Set("HideSHFK3", true);  // no list of points to step back in
    using DialogT = GridStakeoutDialogT<HostDialogT, HostPageT, HostT, ModelT>;
    DialogT* dialog = this->AddDialog(DLG_STAKEOUT, std::make_unique<DialogT>(this, model), false);
    if (!QTN_ASSERT(dialog)) return;
    this->SetActiveDialog(DLG_STAKEOUT, false);
    this->EnableQuickCode(dialog->GetQuickCodeSubject());
  }

  void OnInitController() override {
    QTN_ASSERT(
        this->AddController(CTL_CONFIG, std::make_unique<ConfigControllerT>(m_stakeModel->GetConfigModel()), false));
    HostT::OnInitController();
  }
  // Once for each stake-out, so that the chosen tree and its id survive everything that opens over it.
  void InitStakePoint() override {
    InitializeGridCalculator();
    SeletedGridPointChanged();
    DrawReferenceLine();
  }
  void OnControllerActivated() override {
    HostT::OnControllerActivated();
    SetGridKeys();
  }
  void OnControllerClosed(int result) override {
    HostT::OnControllerClosed(result);
    StoreLastestSelectedPoint();
  }
  void OnActiveControllerClosed(int id, int result) override {
    HostT::OnActiveControllerClosed(id, result);
    if (id == CTL_GridSelectionMenu && result == GUI::EC_KEY_CONT) OnGridPointChanged();
  }

  void OnModelDataChanged(int item, int value) override {
    HostT::OnModelDataChanged(item, value);
    if (item == SE_GridPointTyped) OnGridPointChanged();
    if (item == SE_StakePosition) ShowNumbers();
  }
  void OnStakeoutConfigChanged(int item, int value) override {
    HostT::OnStakeoutConfigChanged(item, value);
    SetGridKeys();
    if (item == STO::CFG_Height || item == STO::CFG_HeightOffset) {
      UpdateHeightMode();
      SeletedGridPointChanged();
      this->RecomputeAndRefresh();
    }
    if (item == SE_PointIdTypeChanged) SeletedGridPointChanged();
  }

  void CalcResults() override {
    const bool isNew = FollowsPosition() && !m_isInStore && FollowMeasuredPosition();
    if (isNew) SeletedGridPointChanged();
    ProjectMeasuredPosition();
    HostT::CalcResults();
    if (isNew) OnNewTarget();
  }
  void RefreshResultControls() override {
    HostT::RefreshResultControls();
    GUI::BaseDialogC* info = this->GetStakeDialog() ? this->GetStakeDialog()->GetDialogForId(PAGE_App) : nullptr;
    if (info) info->RefreshControls();
  }
  StringC GetStakeName() override { return GetGridPointName(); }
  void UpdateGraphicsOrientation() override {
    if (!AlignGraphics()) HostT::UpdateGraphicsOrientation();
  }

  // The tree stays the same from the measurement to the end of the store, whatever the readings in between say.
  bool Store() override {
    struct FlagS {
      bool& isSet;
      ~FlagS() { isSet = false; }
    } const inStore{m_isInStore = true};
    return HostT::Store();
  }
  bool SelectNextPoint() override {  // after a store
    if (!FollowsPosition() && GetGridConfig().IsShowSelectMenuAfterStore()) OpenSelectionMenu();
    return false;
  }
  bool FindClosestStakePoint(const SDI::PositionC&, bool, ODM::DbTechnicalPointRefC&) override {
    if (SelectClosestGridPoint()) OnGridPointChanged();
    return false;  // it is no point of a job
  }

  StringC NamePeg() override { return NameTree(); }

 protected:
  void OnGridPointChanged() {
    m_isNextChosen = this->IsSightToStore();
    if (m_isNextChosen) return ShowNumbers();
    SeletedGridPointChanged();
    StoreLastestSelectedPoint();  // the next start goes on there, also after a power cut
    this->RecomputeAndRefresh();
    OnNewTarget();
  }
  bool TakeNextPoint() override {
    if (!std::exchange(m_isNextChosen, false)) return false;
    OnGridPointChanged();
    return true;
  }
  virtual void OnNewTarget() {}
  virtual void SetGridKeys() = 0;  // after each change of the host's keys
  bool IsInStore() const { return m_isInStore; }

 private:
  void ShowNumbers() {
    if (auto* page = dynamic_cast<GridStakePageT<HostPageT>*>(this->GetStakePage())) page->ShowNumbers();
  }
  ModelT* m_stakeModel;
  bool m_isInStore = false, m_isNextChosen = false;
};
}

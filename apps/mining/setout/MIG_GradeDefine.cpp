#include "MIG_Texts.h"
#include "app/AppConfig.h"
#include "base/HostTexts.h"
#include "base/Zeta.h"
#include "gui/Application.h"
#include "gui/StandardDialog.h"
#include "setout/MIG_GradeModel.h"

namespace MIG {
namespace {
using M = GradeModelC;
using LineT = GUI::ComboLineCtrlC;
constexpr double STEEPEST = 99 * ZETA::PI / 200, LEVEL = ZETA::PI / 2;
enum { DLG_Grade = 1, CTL_Next = 1, KEY_ChainageStep = 109 };

// Kept for the next time.
class ChainageStepC : public ABL::AppConfigModelC {
 public:
  ChainageStepC() {
    SetApplicationId(MIG_APP_ID);
    SetArchiveKey(KEY_ChainageStep);
    SetArchiveVersion(1);
    Keep(Value, 0.001, 10000);
    Load();
  }
  double Value = 1;
};

class GradeDefineDialogC : public GUI::StandardDialogC {
 public:
  explicit GradeDefineDialogC(bool fromSetup) {
    AddCheck(M::MI_DefUseManualGrade, P_MIG_ENTER_MANUAL_GRADE_VALUES);
    AddZenith(M::MI_DefGradeVH, LineT::IC_SlopeRatio)->SetEmptyAllowed(true);  // a level drive has none
    AddZenith(M::MI_DefGradePercent, LineT::IC_Slope);
    AddLine(M::MI_DefGradeAngle, LineT::IC_Angle, P_MIG_GRADE)->GetValueInputCtrl()->SetRangeStd(0, STEEPEST);
    auto* direction = AddLine(M::MI_DefGradeDirection, LineT::IC_ComboBox, P_MIG_GRADE_DIRECTION);
    direction->GetComboBoxInputCtrl()->AddItem(Text(V_MIG_GRADE_UP), M::GD_Positive);
    direction->GetComboBoxInputCtrl()->AddItem(Text(V_MIG_GRADE_DOWN), M::GD_Negative);
    AddLine(M::MI_DefGradeHgtShf, LineT::IC_Distance, P_MIG_GRADE_VERTICAL_SHIFT);
    QTN_ASSERT(Group(M::MI_DefUseManualGrade, M::MI_DefGradeDirection));
    if (fromSetup) return;
    AddCheck(M::MI_DefUseDefChainage, P_MIG_USE_DEFINE_CHAINAGE);
    AddLine(M::MI_DefChainage, LineT::IC_Distance, P_MIG_CHAINAGE_LENGTH);
    AddLine(M::MI_DefChainageInc, LineT::IC_Distance, P_MIG_CHAINAGE_INCREMENT)
        ->GetValueInputCtrl()
        ->SetRangeStd(0.001, 10000);
    QTN_ASSERT(Group(M::MI_DefUseDefChainage, M::MI_DefChainageInc));
  }

 private:
  void AddCheck(int item, TextTokenT text) {
    auto* box = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    box->SetId(item);
    box->SetText(Text(text));
  }
  LineT* AddLine(int item, int kind, TextTokenT caption) {
    auto* line = AddCtrl(std::make_unique<LineT>(kind));
    line->SetId(item);
    line->SetCaption(Text(caption));
    return line;
  }
  LineT* AddZenith(int item, int kind) {
    auto* line = AddLine(item, kind, P_MIG_GRADE);
    line->GetValueInputCtrl()->SetRangeStd(LEVEL - STEEPEST, LEVEL);
    return line;
  }
};

// The three forms of the slope stay in step.
class GradeDefineControllerC : public GUI::GControllerC {
 public:
  GradeDefineControllerC(Ptr<GradeModelC> grade, double standard, NextScreenT next)
      : m_grade(std::move(grade)), m_standard(standard), m_next(std::move(next)) {
    QTN_ASSERT(SetModel(m_grade.p));
    if (m_next) m_grade->SetItemVal(M::MI_DefChainageInc, m_step.Value);
  }

  void OnInitController() override {
    m_page = AddDialog(DLG_Grade, std::make_unique<GradeDefineDialogC>(!m_next));
    SetActiveDialog(DLG_Grade, false);
    SetTitle(Text(T_MIG_DEFINE_GRADE));
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
    GControllerC::OnInitController();
  }
  void OnControllerActivated() override {
    GControllerC::OnControllerActivated();
    UpdateControlStates();
  }

  void OnUserEvent(int event, int item) override {
    const double before = m_grade->GetNumber(item);
    GControllerC::OnUserEvent(event, item);
    const bool isGrade = item == M::MI_DefGradeAngle || item == M::MI_DefGradePercent || item == M::MI_DefGradeVH;
    if (isGrade && before != m_grade->GetNumber(item)) m_grade->TakeGrade(item);
    if (item == M::MI_DefUseManualGrade && !m_grade->IsOn(item)) m_grade->SetDefinedGrade(m_standard, false);
    UpdateControlStates();
  }

  void OnF1Pressed() override {
    if (!m_page->ConfirmInput()) return;
    if (!m_next) {
      Close(GUI::EC_KEY_CONT);
      return;
    }
    m_step.Value = m_grade->GetNumber(M::MI_DefChainageInc);
    QTN_ASSERT(m_step.Store());
    if (auto next = m_next(); next && QTN_ASSERT(AddController(CTL_Next, std::move(next))))
      QTN_ASSERT(SetActiveController(CTL_Next));
  }
  void OnActiveControllerClosed(int id, int result) override {
    GControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
  }

 private:
  void UpdateControlStates() {
    const auto enable = [this](std::initializer_list<int> items, bool on) {
      for (const int item : items)
        if (auto* line = m_page->GetCtrlAs<GUI::BaseCtrlC>(item))
          line->SetCtrlState(on ? LineT::CS_ReadWrite : LineT::CS_Disabled);
    };
    enable({M::MI_DefGradeAngle, M::MI_DefGradePercent, M::MI_DefGradeVH, M::MI_DefGradeDirection},
           m_grade->IsOn(M::MI_DefUseManualGrade));
    enable({M::MI_DefChainage, M::MI_DefChainageInc}, m_grade->IsOn(M::MI_DefUseDefChainage));
  }
  const Ptr<GradeModelC> m_grade;
  const double m_standard;
  const NextScreenT m_next;
  ChainageStepC m_step;
  GradeDefineDialogC* m_page = nullptr;
};
}

std::unique_ptr<GUI::ControllerC> MakeGradeDefineController(Ptr<GradeModelC> grade, double standard, NextScreenT next) {
  return std::make_unique<GradeDefineControllerC>(std::move(grade), standard, std::move(next));
}
}

#include "config/OBT_ConfigController.h"

#include "OBT_DistanceLines.h"
#include "base/HostTexts.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/TabbedDialog.h"
#include "screens/SurveyPages.h"

namespace OBT {
namespace {
enum GeneralCtrlT {
  ID_ShowUserPage = 1,
  ID_DisplayMask,
  ID_Tolerance,
  ID_DeleteAuxiliary,
  ID_ReflectorCount,
  ID_AutoPosition,
  ID_RodLength,
  ID_DistR1R2,
  ID_DistR1R3
};
constexpr int ID_UseAuxiliaryRod = 1;

std::unique_ptr<GUI::CheckBoxCtrlC> MakeCheckBox(int id, TextTokenT text) {
  auto box = std::make_unique<GUI::CheckBoxCtrlC>();
  box->SetId(id);
  box->SetText(Text(text));
  return box;
}
}

GeneralDialogC::GeneralDialogC(ConfigModelC* model) : m_model(model), m_changes(this, &GeneralDialogC::OnChanged) {}

void GeneralDialogC::OnInitDialog() {
  m_changes.Attach(AddCtrl(MakeCheckBox(ID_ShowUserPage, P_OBT_SHOW_USER_PAGE))->GetSubject());
  auto* mask = AddCtrl(std::make_unique<ABL::DisplayMaskCtrlC>(m_model.Get()));
  mask->SetId(ID_DisplayMask);
  m_changes.Attach(mask->GetSubject());
  AddDistanceLine(*this, ID_Tolerance, P_OBT_MEAS_TOLERANCE);
  AddCtrl(MakeCheckBox(ID_DeleteAuxiliary, P_OBT_DEL_AUX_PT));
  auto* count = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  count->SetId(ID_ReflectorCount);
  count->SetCaption(Text(P_OBT_NO_OF_REFLECTORS));
  count->GetComboBoxInputCtrl()->AddItem(L"2", 2);
  count->GetComboBoxInputCtrl()->AddItem(L"3", 3);
  m_changes.Attach(count->GetSubject());
  AddCtrl(MakeCheckBox(ID_AutoPosition, P_OBT_AUTO_POSITION));
  AddDistanceLine(*this, ID_RodLength, P_OBT_ROD_LENGTH);
  AddDistanceLine(*this, ID_DistR1R2, P_OBT_DIST_R1R2);
  AddDistanceLine(*this, ID_DistR1R3, P_OBT_DIST_R1R3);
  QTN_ASSERT(Group(ID_ShowUserPage, ID_DisplayMask));
  QTN_ASSERT(Group(ID_Tolerance, ID_DeleteAuxiliary));
  QTN_ASSERT(Group(ID_ReflectorCount, ID_DistR1R3));
  StandardDialogC::OnInitDialog();
}

void GeneralDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const auto showFlag = [&](int id, bool value) {
    if (auto* box = GetCtrlAs<GUI::CheckBoxCtrlC>(id); QTN_ASSERT(box)) box->SetChecked(value);
  };
  showFlag(ID_ShowUserPage, m_model->showUserPage);
  showFlag(ID_DeleteAuxiliary, m_model->deleteAuxiliaryPoints);
  showFlag(ID_AutoPosition, m_model->autoPosition);
  if (auto* mask = GetCtrlAs<GUI::ComboLineCtrlC>(ID_DisplayMask); mask && mask->GetComboBoxInputCtrl())
    mask->GetComboBoxInputCtrl()->SetSelectedStr(m_model->GetDisplayMask());
  if (auto* count = GetCtrlAs<GUI::ComboLineCtrlC>(ID_ReflectorCount); QTN_ASSERT(count))
    count->GetComboBoxInputCtrl()->SetSelectedId(m_model->reflectorCount);
  ShowDistance(*this, ID_Tolerance, m_model->tolerance);
  ShowDistance(*this, ID_RodLength, m_model->rod.length);
  ShowDistance(*this, ID_DistR1R2, m_model->rod.r1r2);
  ShowDistance(*this, ID_DistR1R3, m_model->rod.r1r3);
  UpdateControlStates();
}

namespace {
int ReadReflectorCount(const GUI::DialogC& dialog) {
  auto* line = dialog.GetCtrlAs<GUI::ComboLineCtrlC>(ID_ReflectorCount);
  return line ? line->GetComboBoxInputCtrl()->GetSelectedId() : 2;
}
bool IsTicked(const GUI::DialogC& dialog, int id) {
  auto* box = dialog.GetCtrlAs<GUI::CheckBoxCtrlC>(id);
  return box && box->IsChecked();
}
RodGeometryC ReadRod(const GUI::DialogC& dialog) {
  return {ReadDistance(dialog, ID_RodLength), ReadDistance(dialog, ID_DistR1R2), ReadDistance(dialog, ID_DistR1R3)};
}
StringC ReadMask(const GUI::DialogC& dialog) {
  auto* line = dialog.GetCtrlAs<GUI::ComboLineCtrlC>(ID_DisplayMask);
  return line ? line->GetShownText() : StringC();
}
}

void GeneralDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_model->showUserPage = IsTicked(*this, ID_ShowUserPage);
  m_model->SetDisplayMask(ReadMask(*this));
  m_model->tolerance = ReadDistance(*this, ID_Tolerance);
  m_model->deleteAuxiliaryPoints = IsTicked(*this, ID_DeleteAuxiliary);
  m_model->reflectorCount = int16_t(ReadReflectorCount(*this));
  m_model->autoPosition = IsTicked(*this, ID_AutoPosition);
  m_model->rod = ReadRod(*this);
}

void GeneralDialogC::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  m_focused = ctrlId;
  UpdateMaskKey();
}

void GeneralDialogC::OnChanged(int, int) { UpdateControlStates(); }

void GeneralDialogC::UpdateControlStates() {
  const bool three = ReadReflectorCount(*this) == 3;
  const auto enable = [&](int id, bool on) {
    if (GUI::CtrlC* ctrl = GetCtrl(id)) ctrl->SetEnabled(on);
  };
  enable(ID_DisplayMask, IsTicked(*this, ID_ShowUserPage));
  enable(ID_AutoPosition, m_model->motorised && three);
  enable(ID_DistR1R3, three);
  UpdateMaskKey();
}

void GeneralDialogC::UpdateMaskKey() {
  const StringC mask = ReadMask(*this);
  const bool edit =
      IsTicked(*this, ID_ShowUserPage) && !mask.IsEmpty() && mask != L"<None>" && m_focused == ID_DisplayMask;
  if (edit)
    SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  else
    SetFunctionKey(GUI::FK3, HostText(NO_TEXT), nullptr, false);
}

bool GeneralDialogC::ValidateRodDefinition(bool showMessages, bool fromModel) {
  const RodFaultT fault =
      fromModel ? CheckRod(m_model->reflectorCount, m_model->rod) : CheckRod(ReadReflectorCount(*this), ReadRod(*this));
  if (fault == RodFaultT::None) return true;
  struct {
    int number;
    TextTokenT text;
    int wrong;
  } const faults[] = {{5305, M_OBT_ERROR_5305, ID_RodLength},
                      {5310, M_OBT_ERROR_5310, ID_RodLength},
                      {5304, M_OBT_ERROR_5304, ID_DistR1R2}};
  const auto& told = faults[int(fault) - 1];
  if (showMessages) GUI::ShowMessage(GUI::MessageDialogC::MT_Question, told.number, Text(told.text));
  SetChildFocus(told.wrong);
  return false;
}

AuxiliaryRodCnfDialogC::AuxiliaryRodCnfDialogC(ConfigModelC* model) : m_model(model) {}

void AuxiliaryRodCnfDialogC::OnInitDialog() {
  AddCtrl(MakeCheckBox(ID_UseAuxiliaryRod, P_OBT_USE_AUXILIARY_ROD));
  StandardDialogC::OnInitDialog();
}

void AuxiliaryRodCnfDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  if (auto* box = GetCtrlAs<GUI::CheckBoxCtrlC>(ID_UseAuxiliaryRod)) box->SetChecked(m_model->useAuxiliaryRod);
}

void AuxiliaryRodCnfDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  const bool use = IsTicked(*this, ID_UseAuxiliaryRod);
  if (use == m_model->useAuxiliaryRod) return;
  m_model->useAuxiliaryRod = use;
  m_model->GetConfigSubject().Notify(CFG_AuxiliaryRod);
}

ConfigControllerC::ConfigControllerC(GUI::ApplicationC* application, ConfigModelC* model)
    : AppConfigControllerC(application, OBT_APP_ID) {
  QTN_ASSERT(SetModel(model));
  SetTitle(Text(T_OBT_CONFIGURATION));
  m_general = GetTabbedDialog()->AddPage(std::make_unique<GeneralDialogC>(model), Text(TT_OBT_GENERAL));
  QTN_ASSERT(m_general);
  QTN_ASSERT(GetTabbedDialog()->AddPage(std::make_unique<AuxiliaryRodCnfDialogC>(model), Text(TT_OBT_AUXILIARY_ROD)));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, HostText(NO_TEXT), nullptr, false);
  LoadConfigData();
}

ConfigControllerC::~ConfigControllerC() = default;

ConfigModelC& ConfigControllerC::GetConfig() const { return dynamic_cast<ConfigModelC&>(*GetModel()); }

bool ConfigControllerC::ValidateRodDefinition(bool showMessages, bool fromModel) {
  return m_general && m_general->ValidateRodDefinition(showMessages, fromModel);
}

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  if (key != 0) return;
  if (archive)
    GetConfig().Read(*archive);
  else
    GetConfig().SetDefaults();
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (key == 0 && archive) GetConfig().Write(*archive);
}

void ConfigControllerC::OnF1Pressed() {
  if (ValidateRodDefinition(true, false))
    Close(GUI::EC_KEY_CONT, true);
  else
    GetTabbedDialog()->SetActivePage(0);
}

void ConfigControllerC::OnControllerClosed(int result) {
  StoreConfigData();  // tells when it fails
  if (result != GUI::EC_KEY_ESC && result != GUI::EC_KEY_QUIT) GetConfig().GetConfigSubject().Notify(CFG_Confirmed);
  AppConfigControllerC::OnControllerClosed(result);
}
}

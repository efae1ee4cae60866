#include "model/RLK_Config.h"

#include "RLK_Texts.h"
#include "gui/TabbedDialog.h"

namespace RLK {
namespace {
enum LineT { L_Method = 1, L_HeightDiff, L_Ratio, L_Limit, L_LimitInfo };
constexpr int ARCHIVE_KEY = 1;
constexpr double SMALLEST = 0.001, LARGEST_TOLERANCE = 100, LARGEST_LIMIT = 1000;

GUI::EditValueCtrlC& Input(const GUI::DialogC& dialog, int id) {
  return *dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetValueInputCtrl();
}
void ReadInRange(CPI::ArchiveC& archive, double& value, double largest) {
  double stored = 0;
  if (archive.Read(stored) && stored >= SMALLEST && stored <= largest) value = stored;
}
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(RLK_APP_ID);
  SetName(Text(T_RLK_TITLE));
  SetCaption(Text(T_RLK_TITLE));
  SetArchiveKey(ARCHIVE_KEY);
  SetArchiveVersion(1);
  SetReleaseDate(53887);  // 1 June 2006
}
ConfigModelC::~ConfigModelC() = default;

GeneralDialogC::GeneralDialogC(ConfigModelC* config) : m_config(config) {
  const auto add = [this](LineT id, int kind, TextTokenT caption) {
    auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(kind));
    line->SetId(id);
    line->SetCaption(Text(caption));
    return line;
  };
  auto* method = add(L_Method, GUI::ComboLineCtrlC::IC_ComboBox, P_RLK_COMPACTION_METHOD)->GetComboBoxInputCtrl();
  method->AddItem(Text(V_RLK_RATIO_METHOD), METHOD_Ratio);
  if (config->Method == METHOD_HeightDiff) method->AddItem(Text(V_RLK_HEIGHT_DIFF_METHOD), METHOD_HeightDiff);
  add(L_HeightDiff, GUI::ComboLineCtrlC::IC_Distance, P_RLK_HEIGHT_DIFF_TOLERANCE);
  add(L_Ratio, GUI::ComboLineCtrlC::IC_Value, P_RLK_RATIO_TOLERANCE);
  auto* info = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  info->SetId(L_LimitInfo);
  info->SetText(Text(L_RLK_POSITION_LIMIT_INFO));
  add(L_Limit, GUI::ComboLineCtrlC::IC_Distance, P_RLK_POSITION_LIMIT);
  Input(*this, L_HeightDiff).SetRangeStd(SMALLEST, LARGEST_TOLERANCE);
  Input(*this, L_Ratio).SetRangeStd(SMALLEST, LARGEST_TOLERANCE);
  Input(*this, L_Ratio).SetDecimalPlaces(1);
  Input(*this, L_Ratio).SetUnitText(L"%");
  Input(*this, L_Limit).SetRangeStd(SMALLEST, LARGEST_LIMIT);
  QTN_ASSERT(Group(L_Method, L_Ratio));
  QTN_ASSERT(Group(L_LimitInfo, L_Limit));
}

void GeneralDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  GetCtrlAs<GUI::ComboLineCtrlC>(L_Method)->GetComboBoxInputCtrl()->SetSelectedId(m_config->Method);
  Input(*this, L_HeightDiff).SetValue(m_config->HeightDiffTolerance);
  Input(*this, L_Ratio).SetValue(m_config->RatioTolerance);
  Input(*this, L_Limit).SetValue(m_config->PositionLimit);
  GetCtrl(L_HeightDiff)->SetEnabled(m_config->Method == METHOD_HeightDiff);
  GetCtrl(L_Ratio)->SetEnabled(m_config->Method == METHOD_Ratio);
}

void GeneralDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_config->Method = GetCtrlAs<GUI::ComboLineCtrlC>(L_Method)->GetComboBoxInputCtrl()->GetSelectedId();
  m_config->HeightDiffTolerance = Input(*this, L_HeightDiff).GetValue();
  m_config->RatioTolerance = Input(*this, L_Ratio).GetValue();
  m_config->PositionLimit = Input(*this, L_Limit).GetValue();
}

void ConfigControllerC::SetUp(ConfigModelC* config) {
  if (!Open(config, Text(T_RLK_TITLE))) return;
  GetTabbedDialog()->AddPage(std::make_unique<GeneralDialogC>(config), HostText(HOST_General));
}

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  auto& config = dynamic_cast<ConfigModelC&>(*GetModel());
  if (key != ARCHIVE_KEY || !archive || config.GetStoredVersion() != config.GetArchiveVersion()) return;
  int method = 0;
  if (archive->Read(method) && (method == METHOD_HeightDiff || method == METHOD_Ratio)) config.Method = method;
  ReadInRange(*archive, config.HeightDiffTolerance, LARGEST_TOLERANCE);
  ReadInRange(*archive, config.RatioTolerance, LARGEST_TOLERANCE);
  ReadInRange(*archive, config.PositionLimit, LARGEST_LIMIT);
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (key != ARCHIVE_KEY || !archive) return;
  const auto& config = dynamic_cast<ConfigModelC&>(*GetModel());
  archive->Write(config.Method);
  archive->Write(config.HeightDiffTolerance);
  archive->Write(config.RatioTolerance);
  archive->Write(config.PositionLimit);
}
}

#include "inventory/rules/ATY_CodeData.h"

#include "app/Registry.h"
#include "base/HostTexts.h"
#include "inventory/files/ATY_Merge.h"
#include "inventory/rules/ATY_Messages.h"
#include "inventory/rules/ATY_RulesFile.h"
#include "job/Filters.h"

namespace ATY {
namespace {
enum { CTL_Merge = 2 };
enum LineT { L_Rules = 1, L_UseItemId, L_DataFile, L_Increment };

bool HasPointCodes(ODM::DbDatabaseC& job) {
  ODM::DbCodeKindFilterC kind(ODM::DbCodeDescriptorC::POINT_CODES);
  const ODM::DbCodeDescriptorFilterListC filters{&kind};
  return ODM::DbCodeDescriptorExtentC(job).Exists(&filters);
}

// The file that a line shows. "": none.
PlaceS GetPlace(const GTK::GtkFileComboLineC& line) {
  return {line.GetDevice(), PlaceS::OwnFolder, line.GetPathToFile().IsEmpty() ? StringC() : line.GetFileName()};
}
}

CodeDataControllerC::CodeDataControllerC(InventoryModelC* model) {
  SetModel(model);
  m_dialog = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
  m_dialog->SetTitle(Text(T_ATY_CODE_DATA, ABL::AppLibrariesC::GetName(model->GetSetup().appId)));
  const SettingsS& settings = model->settings;
  const auto add = [this](auto line, LineT id, TextTokenT caption) {
    auto* added = m_dialog->AddCtrl(std::move(line));
    added->SetId(id);
    added->SetCaption(Text(caption));
    return added;
  };
  const auto addFile = [&](const PlaceS& place, const wchar_t* extension, LineT id, TextTokenT caption,
                           TextTokenT title) {
    auto line = std::make_unique<GTK::GtkFileComboLineC>(model->GetSetup().folder, extension);
    line->SetTitle(Text(title));
    line->GetModel()->SetNoneEntry(true);
    line->Select(place.device, place.name);
    if (line->GetPathToFile().IsEmpty()) line->GetComboBoxDynInputCtrl()->SetSelectedStr(HostText(HOST_None));
    return add(std::move(line), id, caption);
  };
  auto* codelist = GUI::AddOutput(*m_dialog, GUI::ComboLineCtrlC::IC_String, Text(P_ATY_CODELIST));
  if (auto* job = model->GetDatabase()) codelist->GetStringInputCtrl()->SetString(job->GetJob()->GetName());
  m_rules = addFile(settings.rules, L"xml", L_Rules, P_ATY_CODE_RULES_FILE, T_ATY_CHOOSE_CODE_RULES);
  m_useItemId = m_dialog->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  m_useItemId->SetId(L_UseItemId);
  m_useItemId->SetText(Text(P_ATY_USE_ITEM_ID));
  m_useItemId->SetChecked(settings.useItemId);
  m_dataFile =
      addFile(settings.dataFile, L"aty", L_DataFile, P_ATY_INVENTORY_INPUT_DATA_FILE, T_ATY_CHOOSE_INVENTORY_DATA);
  m_increment = add(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox), L_Increment,
                    P_ATY_ITEM_ID_INCREMENT);
  auto* modes = m_increment->GetComboBoxInputCtrl();
  modes->AddItem(HostText(HOST_None), SettingsS::Typed);
  modes->AddItem(Text(V_ATY_ASCENDING), SettingsS::CountingUp);
  modes->AddItem(Text(V_ATY_DESCENDING), SettingsS::CountingDown);
  modes->SetSelectedId(settings.itemIdMode);
  m_onTick.Attach(m_useItemId->GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  ShowIdLines(GUI::CE_Toggled, 0);
}

InventoryModelC& CodeDataControllerC::GetInventoryModel() const { return dynamic_cast<InventoryModelC&>(*GetModel()); }

void CodeDataControllerC::ShowIdLines(int event, int) {
  if (event != GUI::CE_Toggled) return;
  m_dataFile->SetHidden(!m_useItemId->IsChecked());
  m_increment->SetHidden(!m_useItemId->IsChecked());
  if (m_useItemId->IsChecked() || GetInventoryModel().GetSetup().mergesWithoutItemIds)
    SetFunctionKey(GUI::FK5, Text(K_ATY_MERGE), this);
  else
    RemoveFunctionKey(GUI::FK5);
  RefreshFunctionKeys();
}

void CodeDataControllerC::OnF5Pressed() {
  QTN_ASSERT(Run(CTL_Merge, [this] { return std::make_unique<MergeFilesControllerC>(&GetInventoryModel()); }));
}
void CodeDataControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (const auto* merge = dynamic_cast<MergeFilesControllerC*>(GetController(id))) {
    const PlaceS merged = GetInventoryModel().settings.mergeTo;
    m_dataFile->RefreshFileList();
    if (merge->IsToBeUsed()) m_dataFile->Select(merged.device, merged.name);
    GetInventoryModel().StoreApplConfigData();
  }
  RemoveController(id);
}

SettingsS CodeDataControllerC::GetChoice() const {
  SettingsS chosen = GetInventoryModel().settings;
  chosen.rules = GetPlace(*m_rules);
  chosen.useItemId = m_useItemId->IsChecked();
  chosen.dataFile = GetPlace(*m_dataFile);
  chosen.itemIdMode = m_increment->GetComboBoxInputCtrl()->GetSelectedId();
  return chosen;
}

bool CodeDataControllerC::ReadChosenRules(CodeRulesS& rules) const {
  const StringC name = GetPlace(*m_rules).name;
  return name.IsEmpty() || (ReadCodeRules(m_rules->GetPathToFile(), rules) &&
                            CheckCodeRules(rules, *GetInventoryModel().GetDatabase(), name));
}

bool CodeDataControllerC::IsInputValid() {
  InventoryModelC& model = GetInventoryModel();
  ODM::DbDatabaseC* job = model.GetDatabase();
  if (!QTN_ASSERT(job)) return false;
  if (!HasPointCodes(*job)) return Warn(8427, M_ATY_WRN_8427, job->GetJob()->GetName());
  const SettingsS chosen = GetChoice();
  CodeRulesS rules;
  if (!ReadChosenRules(rules)) return false;
  DataFileC known;
  if (chosen.useItemId && !chosen.dataFile.name.IsEmpty()) {
    const StringC& name = chosen.dataFile.name;
    const auto status = known.Read(m_dataFile->GetPathToFile());
    if (status == DataFileC::OtherVersion)
      return Warn(8424, M_ATY_WRN_8425, name, known.version, StringC(DATA_FILE_VERSION));
    if (status != DataFileC::Ok) return Warn(8424, M_ATY_WRN_8424, name);
    if (!known.Check(*job, rules.codelist, name, chosen.rules.name)) return false;
  }
  const SettingsS former = std::exchange(model.settings, chosen);
  if (!model.SetCodeRules(std::move(rules))) {
    model.settings = former;
    return false;
  }
  model.SetDataFile(std::move(known));
  model.ResetItemIdGenerator();
  return true;
}

void CodeDataControllerC::OnF1Pressed() {
  if (IsInputValid()) Close(GUI::EC_KEY_CONT);
}
}

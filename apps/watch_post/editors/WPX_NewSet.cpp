#include "editors/WPX_NewSet.h"

#include "WPX_Texts.h"
#include "editors/WPX_NewPositions.h"
#include "gui/Message.h"

namespace WPX {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum { C_Name = 1, C_Copy, C_Job, C_Set };
constexpr int LONGEST_NAME = 32;
}

PositionSetNewCtl::PositionSetNewCtl(MonitoringModel* model) : m_model(model) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_POINTGRP_NEW));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_name = page->AddCtrl(std::make_unique<LineC>(LineC::IC_String));
  m_name->SetId(C_Name);
  m_name->SetCaption(Text(P_WPX_SET_ID));
  m_name->GetStringInputCtrl()->SetCharsCountMax(LONGEST_NAME);
  m_copy = page->KeepCtrl(std::make_unique<GUIEx::CheckBoxContainerCtrl>());
  m_copy->SetId(C_Copy);
  m_copy->SetText(Text(P_WPX_COPY_FROM_POINT_GROUP));
  m_job = m_copy->AddChild(std::make_unique<ABL::JobComboLineC>());
  m_job->SetId(C_Job);
  m_job->SetCaption(HostText(HOST_Job));
  m_set = m_copy->AddChild(std::make_unique<LineC>(LineC::IC_ComboBox));
  m_set->SetId(C_Set);
  m_set->SetCaption(Text(P_WPX_POINT_GROUP));
  m_copy->AddToDialog(page.get());
  QTN_ASSERT(AddDialog(1, std::move(page), true));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);

  m_job->GetJobBox()->SelectJobInUse(ABL::AppSystemInfoC::JM_MeasJob);
  ShowSets();
  m_onSource.Attach(m_job->GetSubject());
  m_onSet.Attach(m_set->GetSubject());
  m_onSet.Attach(m_copy->GetSubject());
}

void PositionSetNewCtl::ShowSets(int, int) {
  GUI::ComboBoxCtrlC& box = *m_set->GetComboBoxInputCtrl();
  box.RemoveAllItems();
  m_sets.clear();
  if (const auto* info = m_job->GetJobBox()->GetSelectedDbInfo();
      info && m_source.Open(*info, m_job->GetJobBox()->GetSelectedDevice()))
    m_sets = m_model->GetRecords(*m_source.GetDatabase());
  for (const auto& set : m_sets) box.AddItem(PositionSetModel::GetName(set));
  const auto current = m_model->GetSet() ? std::ranges::find(m_sets, m_model->GetSet()->Record) : m_sets.end();
  if (!m_sets.empty()) box.SetSelectedId(current == m_sets.end() ? 0 : int(current - m_sets.begin()));
  ProposeName();
}

// Until the user has typed a name.
void PositionSetNewCtl::ProposeName(int, int) {
  GUI::EditStringCtrlC& name = *m_name->GetStringInputCtrl();
  if (!(name.GetString() == m_proposed)) return;
  const StringC source = m_copy->IsChecked() ? m_set->GetComboBoxInputCtrl()->GetSelectedStr() : StringC();
  const bool isMarked = source.IsEmpty() || source.GetAt(0) == L'~';
  m_proposed = m_model->MakeUniqueSetName((isMarked ? source : L"~" + source).Left(LONGEST_NAME));
  name.SetString(m_proposed);
}

void PositionSetNewCtl::OnF1Pressed() {
  const StringC name = m_name->GetStringInputCtrl()->GetString();
  if (!dynamic_cast<GUI::StandardDialogC&>(*GetDialog(1)).ConfirmInput()) return;
  if (!(m_model->MakeUniqueSetName(name) == name)) {
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, name);
    return;
  }
  if (m_copy->IsChecked()) {
    if (!Copy(name)) return;
  } else {
    m_model->CreateNew();
    m_model->GetSet()->Name = name;
  }
  Close(GUI::EC_KEY_CONT);
}

bool PositionSetNewCtl::Copy(const StringC& name) {
  const int selected = m_set->GetComboBoxInputCtrl()->GetSelectedId();
  if (selected < 0 || m_model->LoadFromApplication(m_sets[size_t(selected)]) != PositionSetModel::E_Ok) return false;
  const auto set = m_model->GetSet();
  GUIEx::OverwriteQuestionC question;
  set->Name = name;
  set->Record.Reset();
  for (const PositionPtr& position : set->Positions) {
    position->Record.Reset();
    if (m_source.GetDatabase() != ABL::GetMeasJob()) TakeOwnPoint(question, *position);
  }
  return true;
}
}

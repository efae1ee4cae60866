#include "editors/WPX_NewSet.h"

#include "WPX_Texts.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "editors/WPX_NewPositions.h"
#include "gui/Message.h"
#include "screens/Marks.h"
#include "sets/WPX_SetList.h"

namespace WPX {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum { C_Name = 1, C_Copy, C_Job, C_Set };
constexpr int LONGEST_NAME = 32;
using SetsT = std::vector<ODM::DbApplicationRefC>;

struct SetNameT : StringC {
  explicit SetNameT(const ODM::DbApplicationRefC& set) : StringC(PositionSetModel::GetName(set)) {}
};

// Closes with EC_KEY_CONT on the chosen one.
class SetChoiceCtl : public GUI::ControllerC {
 public:
  SetChoiceCtl(const PositionSetModel& kind, const ODM::DbApplicationRefC& chosen)
      : m_list(AddDialog(1, std::make_unique<SetListPage>(kind, chosen->GetDatabase()), true)) {
    SetTitle(Text(T_WPX_POINTS_SETS));
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    m_list->Reload();
    m_list->SelectSet(chosen);
  }
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  ODM::DbApplicationRefC GetChosen() const { return m_list->GetSelectedSet(); }

 private:
  SetListPage* m_list;
};
}

// The choice of a set. Its list tells sets of like names apart by their prisms, cycles and times.
class SetBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
 public:
  SetBoxC(const PositionSetModel& kind, SetsT& sets) : m_kind(kind), m_sets(sets), m_rows(&sets) {}
  void Show(const ODM::DbApplicationRefC& set) {  // or the first one
    const auto found = std::ranges::find(m_sets, set);
    m_rows.Reset();
    if (found != m_sets.end()) m_rows.SetIndex(size_t(found - m_sets.begin()));
    RefreshItems();
  }
  ODM::DbApplicationRefC GetSet() const { return m_sets.empty() ? ODM::DbApplicationRefC() : m_rows.GetElement(); }
  void OnActiveControllerClosed(int id, int result) override {
    const auto chosen = dynamic_cast<SetChoiceCtl&>(*GetController(id)).GetChosen();
    ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
    if (result != GUI::EC_KEY_CONT) return;
    Show(chosen);
    NotifyUser(GUI::CE_SelectionChanged);
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return &m_rows; }
  void OnListCreated() override {}
  GUI::BaseDialogC* ActivateSelection() override {
    constexpr int page = 1;
    if (m_sets.empty() || !AddController(page, std::make_unique<SetChoiceCtl>(m_kind, GetSet())) ||
        !SetActiveController(page))
      return nullptr;
    return GetController(page)->GetActiveDialog();
  }

 private:
  const PositionSetModel& m_kind;
  SetsT& m_sets;
  GUIEx::VectorListIterator<ODM::DbApplicationRefC, SetNameT> m_rows;
};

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
  m_set = m_copy->AddChild(std::make_unique<LineC>(LineC::IC_None));
  m_box = m_set->SetInputCtrl(std::make_unique<SetBoxC>(*m_model, m_sets), LineC::IC_ComboBoxDyn);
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
  m_sets.clear();
  if (const auto* info = m_job->GetJobBox()->GetSelectedDbInfo();
      info && m_source.Open(*info, m_job->GetJobBox()->GetSelectedDevice()))
    m_sets = m_model->GetRecords(*m_source.GetDatabase());
  m_box->Show(m_model->GetSet() ? m_model->GetSet()->Record : ODM::DbApplicationRefC());
  ProposeName();
}

// Until the user has typed a name.
void PositionSetNewCtl::ProposeName(int, int) {
  GUI::EditStringCtrlC& name = *m_name->GetStringInputCtrl();
  if (!(name.GetString() == m_proposed)) return;
  const StringC source = m_copy->IsChecked() ? m_box->GetSelectedStr() : StringC();
  const bool isMarked = source.IsEmpty() || source.GetAt(0) == L'~';
  m_proposed = m_model->MakeUniqueSetName((isMarked ? source : L"~" + source).Left(LONGEST_NAME));
  name.SetString(m_proposed);
}

void PositionSetNewCtl::OnF1Pressed() {
  if (!dynamic_cast<GUI::StandardDialogC&>(*GetDialog(1)).ConfirmInput()) return;
  const StringC name = m_name->GetStringInputCtrl()->GetString();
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
  if (!ABL::MayUsePlacesOf(*m_source.GetDatabase()) ||
      m_model->LoadFromApplication(m_box->GetSet()) != PositionSetModel::E_Ok)
    return false;
  const auto set = m_model->GetSet();
  TellDeleted(*set);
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

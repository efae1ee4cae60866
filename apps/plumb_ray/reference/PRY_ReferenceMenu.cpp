#include "reference/PRY_ReferenceMenu.h"

#include "PRY_Texts.h"
#include "app/AppSystemInfo.h"
#include "gui/Complaint.h"
#include "gui/Message.h"
#include "job/Points.h"
#include "measure/Setup.h"
#include "screens/Marks.h"

namespace PRY {
namespace {
constexpr int DLG_Menu = 1, CTRL_MeasJobPoint = 3, CTRL_DataJobPoint = 5;
constexpr unsigned ARCHIVE_KEY = 4, ARCHIVE_VERSION = 1;
using JobsT = ABL::AppSystemInfoC;
}

ReferenceMenuController::ReferenceMenuController(AppModel* model) : m_model(model) {
  SetTitle(Text(T_PRY_POSITION_MENU));
  auto menu = std::make_unique<GUIEx::RadioButtonMenuDialog>();
  m_menu = menu.get();
  m_menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_PRY_DEFINE_POSITION));
  m_menu->AddItem(Text(P_PRY_POSITION_CURRENT_SETUP), ITEM_Station);
  m_menu->AddItem(Text(P_PRY_POSITION_PT_MEASJOB), ITEM_MeasJob);
  AddPointField(ITEM_MeasJob, CTRL_MeasJobPoint, std::make_unique<ABL::DataManagementPointCtrlC>(ABL::GetMeasJob()));
  if (ABL::ControlDataC::Instance()->IsUsed()) {
    m_menu->AddItem(Text(P_PRY_POSITION_PT_DATASETJOBS), ITEM_DataJob);
    AddPointField(ITEM_DataJob, CTRL_DataJobPoint, std::make_unique<ABL::CdatPointSelectionCtrlC>());
  } else if (JobsT::Instance()->IsJobUsed(JobsT::JM_DataJob)) {
    m_menu->AddItem(Text(P_PRY_POSITION_PT_DATAJOB), ITEM_DataJob);
    AddPointField(
        ITEM_DataJob, CTRL_DataJobPoint,
        std::make_unique<ABL::DataManagementPointCtrlC>(JobsT::Instance()->GetJobDatabase(JobsT::JM_DataJob)));
  }
  m_menuEvents.Attach(m_menu->GetSubject());
  LoadState();
  QTN_ASSERT(AddDialog(DLG_Menu, std::move(menu)));
}

void ReferenceMenuController::AddPointField(ItemT item, int id, std::unique_ptr<ABL::PointSelectionCtrlC> field) {
  field->SetId(id);
  field->SetCaption(L"      " + Text(P_PRY_POSITION_REFERENCEPT));
  m_points[item] = m_menu->AddCtrl(std::move(field));
}

void ReferenceMenuController::OnMenuEvent(int event, int) {
  if (event == GUIEx::MENU_Confirmed)
    DefineReference();
  else
    EnableItemControls();
}

void ReferenceMenuController::EnableItemControls() {
  m_menu->SetMessageText({});
  for (const auto& [item, field] : m_points) field->SetEnabled(item == m_menu->GetSelectedId());
}

// ---- the choice

void ReferenceMenuController::DefineReference() {
  const int item = m_menu->GetSelectedId();
  ReferenceT reference{.sourceKind = item == ITEM_DataJob};
  if (!(m_points.contains(item) ? TakePoint(item, reference) : TakeStation(reference))) return;
  m_model->SetReference(reference);
  StoreState();
  Close(GUI::EC_KEY_CONT);
}

bool ReferenceMenuController::TakeStation(ReferenceT& reference) const {
  TPI::InstrumentSetupC setup;
  if (!setup.Get() || setup.GetStationId().IsEmpty()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(M_PRY_NO_STATION));
    return false;
  }
  reference.name = TBL::STP::SetupHelperC::GetStationId();
  reference.place = GMPEx::Point(setup.GetStationPosition());
  reference.point = TBL::STP::SetupHelperC::GetStationPoint();
  return true;
}

bool ReferenceMenuController::TakePoint(int item, ReferenceT& reference) {
  ABL::PointSelectionCtrlC& field = *m_points.at(item);
  try {
    const ODM::DbTechnicalPointRefC point = field.GetPointRef();
    if (!point.IsValid()) {
      GUI::Complain(*m_menu, HostText(HOST_ValueMissing));
      field.SetFocus();
      return false;
    }
    reference.name = point->GetPointId();
    reference.point = point;
    reference.place = GetPlace(point);
    if (!GMP::IsNAN(reference.place.x)) return ABL::MayUsePlacesOf(*point->GetDatabase());
  } catch (const ODM::DbErrorC& error) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error.GetText());
    Close(GUI::EC_KEY_QUIT);
    return false;
  }
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, PRY_APP_ID, M_PRY_NOT_IN_GRID, GUI::MessageDialogC::MBR_Ok, -1,
                   reference.name);
  return false;
}

// ---- remembered

void ReferenceMenuController::LoadState() {
  CPI::SystemArchiveC archive(PRY_APP_ID, ARCHIVE_KEY);
  unsigned long version = 0;
  int item = 0;
  StringC kept;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != ARCHIVE_VERSION || !archive.Read(item) ||
      !archive.Read(kept) || !m_menu->SelectItem(item) || !m_points.contains(item))
    return;
  const ODM::KeptPointC point = FindReferencePoint(item == ITEM_DataJob, kept);
  const StringC namesake = point.GetId().IsEmpty() ? ODM::KeptPointC::ReadId(kept) : StringC();  // in another job
  ABL::PointSelectionCtrlC& field = *m_points[item];
  if (!field.SetPointRef(point.Get()) && !field.SetPointId(namesake)) field.SetPointId({});
}

void ReferenceMenuController::StoreState() const {
  const int item = m_menu->GetSelectedId();
  CPI::SystemArchiveC archive(PRY_APP_ID, ARCHIVE_KEY);
  archive.SetVersionNumber(ARCHIVE_VERSION);
  archive.Write(item);
  archive.Write(m_model->GetReference().point.ToText());
  QTN_ASSERT(archive.Store());
}
}

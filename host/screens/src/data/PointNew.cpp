#include "app/AppSystemInfo.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "data/PointPage.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Complaint.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/NewPoint.h"
#include "screens/DataManagement.h"

namespace ABL {
namespace {
using namespace Screens;
enum { CO_ChooseAnother = 1, CO_Overwrite = 2 };

// A measured point of that id: nobody would see its place any more.
bool LiesElsewhere(ODM::DbDatabaseC& job, const StringC& id, const SDI::PositionC& now) {
  SDI::PositionC place;
  GMP::Point3DC known;  // NaN: it has no plan
  double planLimit = 0, heightLimit = 0;
  AppSystemInfoC::Instance()->GetAverageLimits(planLimit, heightLimit);
  if (!CVT::TryToLocalGrid(now, place)) return false;
  DBCommonFunctionsC::GetPoint3dFromTechPointRef(job.FindTechnicalPoint(id, SDI::PositionC::CCF_All), known, false);
  return MAT::GetPlanDistance(GMP::ToPoint(place), known) > planLimit;
}

// Who types just another height for a point leaves it where it lies.
void KeepPlan(ODM::DbDatabaseC& job, const StringC& id, SDI::PositionC& typed) {
  using P = SDI::PositionC;
  const auto known = job.FindTechnicalPoint(id, P::CCF_All & ~(P::CCF_Navigated | P::CCF_Estimated));
  P place;
  if (typed.GetNumOfDimensions() != 1 || !known.IsValid() || !CVT::TryToLocalGrid(known->GetPosition(), place) ||
      place.GetNumOfDimensions() < 2)
    return;
  const double height = typed.GetOrd3();
  typed.GetCRS().SetSystemKind(SDI::CrsC::CS_Grid);
  typed.SetCoordinates({place.GetOrd1(), place.GetOrd2(), height});
}
}

PointIdModelC* DMPointNewModelC::GetPoint() {
  if (!m_id) m_id = new PointIdModelC;
  return m_id.p;
}
ODM::DbTechnicalPointRefC DMPointNewModelC::GetTechPointToOverwrite() const { return m_toOverwrite; }

DMPointNewControllerC::DMPointNewControllerC(DMPointNewModelC* model) {
  if (model) SetModel(model);
}
DMPointNewModelC* DMPointNewControllerC::GetPointModel() const { return dynamic_cast<DMPointNewModelC*>(GetModel()); }
void DMPointNewControllerC::SetPosition(const SDI::PositionC& position) {
  m_position = position;
  if (m_page) m_page->ShowPosition(position);
}
ODM::DbTechnicalPointRefC DMPointNewControllerC::GetStoredPoint() const { return m_stored; }

void DMPointNewControllerC::OnInitController() {
  GUI::TabbedControllerC::OnInitController();
  DMPointNewModelC* model = GetPointModel();
  if (m_page || !QTN_ASSERT(model)) return;
  SetTitle(HostText(HOST_New));
  if (model->GetPoint()->GetPointId().IsEmpty()) {
    m_ids = std::make_unique<IdGeneratorC>(IdGeneratorC::GK_Design, model->GetPoint(), model->GetDatabase());
    m_ids->Init();
  }
  m_page = GetTabbedDialog()->AddPage(std::make_unique<PointPageC>(model->GetDatabase()), HostText(HOST_Coordinates));
  m_page->ShowId(model->GetPoint()->GetPointId());
  m_page->ShowPosition(m_position);
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
}

int DMPointNewControllerC::ConfirmOverwrite(const StringC& pointName) {
  const int answer = GUI::ShowHostMessage(MESSAGE_AskOverwriteIn, 0, HostText(HOST_Point), pointName,
                                          GetPointModel()->GetDatabase()->GetJob()->GetName(), HostText(HOST_Point));
  return answer == GUI::MessageDialogC::MBR_Yes ? CO_Overwrite : CO_ChooseAnother;
}
void DMPointNewControllerC::OnOverwritePoint() {}
bool DMPointNewControllerC::WriteRecords(const ODM::DbTechnicalPointRefC&) { return true; }
void DMPointNewControllerC::OnPointStored() {}

void DMPointNewControllerC::OnF1Pressed() {
  DMPointNewModelC* model = GetPointModel();
  if (!m_page || !QTN_ASSERT(model && model->GetDatabase()) || !m_page->ConfirmInput()) return;
  SDI::PositionC position = m_position;
  if (!m_page->ReadPosition(position)) {
    GUI::Complain(*m_page, HostText(HOST_ValueMissing));
    return;
  }
  if (!(position == m_position)) position.SetQuality({});  // typed numbers have none
  if (position.GetCoordinateClass() == SDI::PositionC::CC_Null) {
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    position.SetCoordinateSubClass(SDI::PositionC::CSC_User);
    position.SetCoordinateSourcePos(SDI::PositionC::CSRC_Entered);
    position.SetCoordinateSourceHgt(SDI::PositionC::CSRC_Entered);
  }
  const StringC id = m_page->GetId();
  ODM::DbDatabaseC& job = *model->GetDatabase();
  KeepPlan(job, id, position);
  m_position = position;
  model->GetPoint()->SetPointId(id);
  model->m_toOverwrite = job.FindTechnicalPoint(id, SDI::PositionC::ClassToMask(position.GetCoordinateClass()));
  const bool overwrites = !model->m_toOverwrite.IsNull();
  if (overwrites ? ConfirmOverwrite(id) != CO_Overwrite
                 : LiesElsewhere(job, id, position) && !CheckPointId(id, SI_Any, &job)) {
    model->m_toOverwrite.Reset();
    m_page->FocusId();
    return;
  }
  if (overwrites) OnOverwritePoint();
  if (!Store()) return;
  OnPointStored();
  Close(GUI::EC_KEY_CONT);
}

bool DMPointNewControllerC::Store() {
  DMPointNewModelC* model = GetPointModel();
  ODM::DbDatabaseC* job = model->GetDatabase();
  auto point = model->m_toOverwrite;
  bool isRefused = false;
  const bool isWritten = CorrectPoints(job, [&] {
    if (point.IsNull()) point = ODM::CreateTechnicalPoint(*job, m_page->GetId(), {});  // it hides a measured one
    MovePoint(point, m_position);
    point->SetTime(BSS::ClockC::Instance().Now());
    isRefused = !QTN_ASSERT(m_page->StoreCode(point)) || !WriteRecords(point);
    return !isRefused;
  });
  if (isRefused) GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, m_page->GetId());
  if (!isWritten) return false;
  m_stored = point;
  model->SetSelectedPoint(m_stored);
  model->SetStored(true);
  return true;
}
}

#include "brannlib/survey/points/ABLEx_PointEditor.h"

#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "geometry/Cvt.h"
#include "gui/Binding.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/KeptPoint.h"
#include "job/NewPoint.h"
#include "job/Transaction.h"
#include "measure/TblMeasurement.h"
#include "screens/Marks.h"

namespace ABLEx {
namespace {
using PositionT = SDI::PositionC;
enum SubControllerT { CTL_Survey = 121, CTL_JobPoints = 122 };
constexpr double NOTHING = std::numeric_limits<double>::quiet_NaN();

// Points that were measured keep their position whatever is typed.
bool IsTyped(const ODM::DbTechnicalPointRefC& point) {
  return point.IsNull() || point->GetCoordinateClass() == PositionT::CC_Control;
}

// All that was measured of a point goes with it, a typed place alone.
void Rename(const ODM::DbTechnicalPointRefC& point, const StringC& id) {
  std::vector<ODM::DbTechnicalPointRefC> positions;
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (IsTyped(one) == IsTyped(point)) positions.push_back(one);
  ABL::RenamePositions(positions, id);
}
}

int PointEditorModelC::GetMode() const { return m_mode; }
void PointEditorModelC::SetMode(int mode) { m_mode = mode; }
ODM::DbTechnicalPointRefC PointEditorModelC::GetPoint() const { return m_point; }
void PointEditorModelC::SetPoint(const ODM::DbTechnicalPointRefC& point) { m_point = point; }
void PointEditorModelC::SetIterator(ABL::PointListIteratorC* iterator) { m_iterator = iterator; }
ABL::PointListIteratorC* PointEditorModelC::GetIterator() const { return m_iterator; }
bool PointEditorModelC::IsModified() const { return m_modified; }
void PointEditorModelC::SetModified(bool modified) { m_modified = modified; }
void PointEditorModelC::Reset() {
  m_point.Reset();
  m_modified = false;
}
bool PointEditorModelC::LoadFromPoint(const ODM::DbTechnicalPointRefC&) { return true; }

PointEditorControllerC::PointEditorControllerC(PointCatalogueI& catalogue, Ptr<PointEditorModelC> model,
                                               std::vector<FieldT> fields, std::array<int, 3> eastingNorthingHeight)
    : m_catalogue(catalogue), m_fields(std::move(fields)), m_place(eastingNorthingHeight) {
  QTN_ASSERT(model && !m_fields.empty() && SetModel(model.p));
}
PointEditorModelC& PointEditorControllerC::GetEditorModel() const {
  return dynamic_cast<PointEditorModelC&>(*GetModel());
}
GUI::StandardDialogC* PointEditorControllerC::GetFieldsPage() const { return m_page; }
ODM::DbTechnicalPointRefC PointEditorControllerC::GetStoredPoint() const { return m_stored; }

void PointEditorControllerC::OnInitController() {
  using LineT = GUI::ComboLineCtrlC;
  auto page = std::make_unique<GUI::StandardDialogC>();
  for (const FieldT& field : m_fields) {
    auto* line = page->AddCtrl(std::make_unique<LineT>(field.Kind));
    line->SetId(field.Id);
    line->SetCaption(field.Caption);
    line->SetEmptyAllowed(true);  // what is required is asked for when it is stored
  }
  for (const int item : m_place)
    if (auto* line = page->GetCtrlAs<LineT>(item)) line->GetValueInputCtrl()->SetRangeStd(-FARTHEST, FARTHEST);
  if (auto* id = page->GetCtrlAs<LineT>(m_fields.front().Id)->GetStringInputCtrl()) {
    id->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
    id->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  }
  m_page = GetTabbedDialog()->InsertPage(0, std::move(page), HostText(HOST_Point));
  GetTabbedDialog()->SetActivePage(0);
  AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  Load(GetEditorModel().GetPoint());
  LayOutKeys();
  TabbedControllerC::OnInitController();
}

void PointEditorControllerC::LayOutKeys() {
  const PointEditorModelC& model = GetEditorModel();
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  if (model.GetMode() == EDITOR_New && OffersPositions()) {
    SetFunctionKey(GUI::FK5, HostText(HOST_Measure), this);
    SetFunctionKey(GUI::SHFK5, HostText(HOST_Points), this);
  }
  if (const auto* points = model.GetIterator(); model.GetMode() == EDITOR_Edit && points) {
    SetFunctionKey(GUI::FK3, L"<", this, !points->IsAtBegin());
    SetFunctionKey(GUI::FK4, L">", this, !points->IsAtEnd());
  }
  RefreshFunctionKeys();
}

// ---- from the job and from the user

void PointEditorControllerC::Load(const ODM::DbTechnicalPointRefC& point) {
  PointEditorModelC& model = GetEditorModel();
  SetTitle(point.IsValid() ? point->GetPointId() : HostText(HOST_NewPoint));
  model.Reset();
  for (const int item : m_place) model.SetItemEmpty(item);
  model.SetPoint(point);
  if (point.IsValid()) {
    m_loadedId = point->GetPointId();
    m_loadedPosition = point->GetPosition();
    QTN_ASSERT(model.SetItemVal(m_fields.front().Id, m_loadedId));
    TakePosition(m_loadedPosition);
    QTN_ASSERT(model.LoadFromPoint(point));
  } else {
    ProposeId();
  }
  const bool isLocked = point.IsValid() && !m_catalogue.MayChange();
  const auto lock = [this](int item, bool locked) {
    if (auto* line = m_page->GetCtrlAs<GUI::BaseCtrlC>(item))
      line->SetCtrlState(locked ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_ReadWrite);
  };
  lock(m_fields.front().Id, isLocked && IsTyped(point));
  for (const int item : m_place) lock(item, isLocked || !IsTyped(point));
  model.SetModified(false);
  GUI::ItemsToDialog(model, *m_page);
}

void PointEditorControllerC::OnReturned() {
  TabbedControllerC::OnReturned();
  PointEditorModelC& model = GetEditorModel();
  const auto point = model.GetPoint();
  if (point.IsNull()) return;
  if (!point.IsValid()) {
    Close(GUI::EC_KEY_ESC);
    return;
  }
  const auto typed = GetPlace();
  TakePosition(m_loadedPosition);
  const auto former = GetPlace();
  TakePosition(m_loadedPosition = point->GetPosition());
  for (size_t i = 0; i < m_place.size(); ++i)
    if (typed[i] != former[i] && !(std::isnan(typed[i]) && std::isnan(former[i]))) SetNumber(m_place[i], typed[i]);
  StringC id;
  model.GetItemVal(m_fields.front().Id, id);
  const bool isIdTyped = id != m_loadedId;
  SetTitle(m_loadedId = point->GetPointId());
  if (!isIdTyped) model.SetItemVal(m_fields.front().Id, m_loadedId);
  GUI::ItemsToDialog(model, *m_page);
}

void PointEditorControllerC::ProposeId() {
  if (!m_ids) {
    m_idModel = new ABL::PointIdModelC;
    m_ids = std::make_unique<ABL::IdGeneratorC>(ABL::IdGeneratorC::GK_Design, m_idModel.p, m_catalogue.GetDatabase());
  }
  m_ids->Init();
  GetEditorModel().SetItemVal(m_fields.front().Id, m_idModel->GetPointId());
}

void PointEditorControllerC::SetNumber(int item, double value) {
  std::isnan(value) ? GetEditorModel().SetItemEmpty(item) : GetEditorModel().SetItemVal(item, value);
}
double PointEditorControllerC::GetNumber(int item) const {
  double value = NOTHING;
  GetEditorModel().GetItemVal(item, value);
  return value;
}

void PointEditorControllerC::TakePosition(const PositionT& position) {
  PositionT grid;
  const int dimensions = CVT::TryToLocalGrid(position, grid) ? grid.GetNumOfDimensions() : 0;
  SetNumber(m_place[0], dimensions >= 2 ? grid.GetOrd2() : NOTHING);
  SetNumber(m_place[1], dimensions >= 2 ? grid.GetOrd1() : NOTHING);
  SetNumber(m_place[2], dimensions == 1 || dimensions == 3 ? grid.GetOrd3() : NOTHING);
}

std::array<double, 3> PointEditorControllerC::GetPlace() const {
  return {GetNumber(m_place[0]), GetNumber(m_place[1]), GetNumber(m_place[2])};
}
PositionT PointEditorControllerC::GetTypedPosition() const {
  const auto [easting, northing, height] = GetPlace();
  return MakeEnteredPosition(easting, northing, height);
}

void PointEditorControllerC::OnUserEvent(int event, int ctrlId) {
  PointEditorModelC& model = GetEditorModel();
  const auto* ctrl = m_page ? m_page->GetCtrl(ctrlId) : nullptr;
  if (ctrl && model.HasItem(ctrlId)) {
    const auto before = model.GetItem(ctrlId);
    GUI::CtrlToItem(model, *ctrl, event);
    const auto& after = model.GetItem(ctrlId);
    const bool isSame = before.index() == after.index() && std::visit(
                                                               [&after](const auto& value) {
                                                                 using T = std::decay_t<decltype(value)>;
                                                                 if constexpr (std::is_same_v<T, std::any>)
                                                                   return false;
                                                                 else
                                                                   return value == std::get<T>(after);
                                                               },
                                                               before);
    if (!isSame) model.SetModified(true);
  }
  TabbedControllerC::OnUserEvent(event, ctrlId);
}

// ---- storing

bool PointEditorControllerC::Validate() {
  GUI::BaseCtrlC* wrong = nullptr;
  if (m_page->ValidateInput(wrong) != 0) {
    if (wrong) wrong->SetFocus();
    return false;
  }
  const PointEditorModelC& model = GetEditorModel();
  for (const FieldT& field : m_fields) {
    StringC text;
    const bool isEmptyText = model.GetItemVal(field.Id, text) && text.IsEmpty();
    const bool isNeeded = field.Required || field.Id == m_fields.front().Id;
    if (!isNeeded || (!model.IsItemEmpty(field.Id) && !isEmptyText)) continue;
    GUI::ShowHostMessage(HOST_EnterValueFor, 0, field.Caption);
    m_page->SetChildFocus(field.Id);
    return false;
  }
  return true;
}

bool PointEditorControllerC::WriteRecords(const ODM::DbTechnicalPointRefC&, bool) { return true; }
bool PointEditorControllerC::OffersPositions() const { return true; }

bool PointEditorControllerC::Store() {
  PointEditorModelC& model = GetEditorModel();
  StringC id;
  model.GetItemVal(m_fields.front().Id, id);
  if (!Validate()) return false;
  const bool isNew = model.GetPoint().IsNull();
  const auto known = m_catalogue.GetDatabase()->FindTechnicalPoint(id, PositionT::CCF_Control);
  if (known.IsValid() && !(known == model.GetPoint())) {
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id);
    m_page->SetChildFocus(m_fields.front().Id);
    return false;
  }
  const auto former = model.GetPoint();
  if (!Write(id)) {
    model.SetPoint(former);
    return false;
  }
  m_stored = model.GetPoint();
  model.SetModified(false);
  m_catalogue.OnChanged(isNew ? CHANGE_New : CHANGE_Edited, m_stored.GetUniqueId());
  return true;
}

bool PointEditorControllerC::Write(const StringC& id) {
  PointEditorModelC& model = GetEditorModel();
  ODM::DbDatabaseC* job = m_catalogue.GetDatabase();
  auto point = model.GetPoint();
  bool isRefused = false;
  const bool isWritten = ABL::CorrectPoints(job, [&] {
    const bool isNew = point.IsNull(), isTyped = IsTyped(point);
    if (isTyped) ABL::MakeRoom(*job, GetTypedPosition(), id);
    if (isNew) point = job->Create<ODM::DbTechnicalPointC>();
    if (isNew)
      point->SetAbstractPoint(ODM::GetOrCreatePoint(*job, id));
    else if (point->GetPointId() != id)
      Rename(point, id);
    if (isTyped) ABL::MovePoint(point, GetTypedPosition());
    if (isNew) point->SetTime(BSS::ClockC::Instance().Now());
    isRefused = !WriteRecords(point, isNew);
    return !isRefused;
  });
  if (isRefused) GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, id);
  if (isWritten) model.SetPoint(point);
  return isWritten;
}

// ---- keys

void PointEditorControllerC::OnF1Pressed() {
  if (Store()) Close(GUI::EC_KEY_CONT);
}
void PointEditorControllerC::OnF3Pressed() { Move(false); }
void PointEditorControllerC::OnF4Pressed() { Move(true); }

// To the one that stands beside it before it is stored: another id may lead elsewhere in the list.
void PointEditorControllerC::Move(bool forward) {
  PointEditorModelC& model = GetEditorModel();
  ABL::PointListIteratorC* points = model.GetIterator();
  if (!points) return;
  const auto stand = [&] { points->SearchUnique(StringC(std::to_wstring(model.GetPoint().GetUniqueId()))); };
  stand();
  const bool isThere = forward ? points->Advance() : points->StepBack();
  const auto next = isThere ? points->GetPointRef() : ODM::DbTechnicalPointRefC();
  if ((!model.IsModified() || Store()) && next.IsValid()) Load(next);
  stand();
  LayOutKeys();
}

void PointEditorControllerC::OnF5Pressed() {
  ABL::TellOtherSystemOf(m_catalogue.GetDatabase());
  Ptr<TBL::SurveyModelC> model = new TBL::SurveyModelC;
  model->SetOptions(ABL::SO_OnePoint | ABL::SO_NoCode);
  auto survey = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_MEASURE_TPS_POINTS, model.p);
  if (QTN_ASSERT(survey) && QTN_ASSERT(AddController(CTL_Survey, std::move(survey))))
    QTN_ASSERT(SetActiveController(CTL_Survey, true));
}
void PointEditorControllerC::OnSHF5Pressed() {
  auto points = std::make_unique<ABL::DataManagementControllerC>(m_catalogue.GetDatabase(), ABL::DMSettingsC(1 | 4));
  if (QTN_ASSERT(AddController(CTL_JobPoints, std::move(points)))) QTN_ASSERT(SetActiveController(CTL_JobPoints, true));
}

void PointEditorControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_Survey && id != CTL_JobPoints) return;
  ODM::DbTechnicalPointRefC source;
  if (auto* survey = dynamic_cast<TBL::MeasurementC*>(GetController(id)))
    source = ODM::GetMeanOrSelf(survey->GetSurveyModel()->GetStoredPoint());
  else if (auto* points = dynamic_cast<ABL::DataManagementControllerC*>(GetController(id)))
    source = points->GetModel()->GetSelectedPoint();
  PositionT place;
  if (result == GUI::EC_KEY_CONT && ABL::DBCommonFunctionsC::GetPosition(source, place)) {
    TakePosition(place);
    GetEditorModel().SetModified(true);
    GUI::ItemsToDialog(GetEditorModel(), *m_page);
  }
  if (id == CTL_JobPoints && m_catalogue.Reload()) m_catalogue.OnChanged(CHANGE_All, 0);  // some may be edited there
  RemoveController(id);
}
}

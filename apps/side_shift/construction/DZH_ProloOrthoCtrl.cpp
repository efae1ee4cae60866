#include "construction/DZH_ProloOrthoCtrl.h"

#include "DZH_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/CoveredApps.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "base/Rsc.h"
#include "brannlib/survey/screen/ABLEx_SurveyPointAveraging.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "job/NewPoint.h"
#include "job/Values.h"
#include "measure/Setup.h"

namespace DZH {
using enum MeasMethodC::OffsetKindT;
using ABLEx::CodeRequestC;

namespace {
constexpr int DID_ProloOrthoDlg = 1, CID_PointAveringCtrl = 2;

GUI::ComboLineCtrlC& Line(const GUI::DialogC& dialog, int id) { return *dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id); }
}

// ---- dialog

ProloOrthoDlgC::ProloOrthoDlgC(PointOffModelC* model)
    : m_model(model), m_changes([this](int event, int) {
        if (event == GUI::CE_SelectionChanged || event == GUI::CE_EditEnd) m_input.Notify(event);
      }) {
  SetTitle(Text(model->GetMeasMethod().GetKind() == OFF_Ortho ? T_DZH_ORTHO_DISTANCE : T_DZH_PROLO_DISTANCE));
  AddPointLine(F_First, Text(P_FIRST_POINT));
  AddPointLine(F_Second, Text(P_SECOND_POINT));
  const auto add = [this](FieldT id, int kind, const StringC& caption) {
    auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(kind));
    line->SetId(id);
    line->SetCaption(caption);
    return line;
  };
  auto* distance = add(F_Distance, GUI::ComboLineCtrlC::IC_Distance, Text(P_PROLO_ORTHO_DISTANCE));
  auto* height = add(F_Height, GUI::ComboLineCtrlC::IC_ComboBox, Text(P_DZH_Z_CHOICE));
  height->GetComboBoxInputCtrl()->AddItem(Text(V_DZH_HEIGHT_NO), Z_None);
  height->GetComboBoxInputCtrl()->AddItem(Text(V_DZH_HEIGHT_FIRST_PT), Z_First);
  height->GetComboBoxInputCtrl()->AddItem(Text(V_DZH_HEIGHT_SECOND_PT), Z_Second);
  m_changes.Attach(distance->GetSubject());
  m_changes.Attach(height->GetSubject());
  const auto [first, second] =
      GUI::InPlanOrder(std::pair(F_Easting, HOST_Easting), std::pair(F_Northing, HOST_Northing));
  for (const auto& [id, caption] : {first, second, std::pair(F_NewHeight, HOST_Height)})
    GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, HostText(caption))->SetId(id);
  QTN_ASSERT(Group(F_First, F_Second));
  QTN_ASSERT(Group(first.first, F_NewHeight));
}

void ProloOrthoDlgC::AddPointLine(FieldT id, const StringC& caption) {
  auto* line = AddCtrl(std::make_unique<ABL::DataManagementPointCtrlC>(ABL::GetMeasJob()));
  line->SetId(id);
  line->SetCaption(caption);
  m_changes.Attach(line->GetSubject());
}

ABL::DataManagementPointCtrlC& ProloOrthoDlgC::GetPointCtrl(FieldT id) const {
  return *GetCtrlAs<ABL::DataManagementPointCtrlC>(id);
}

void ProloOrthoDlgC::OnInitDialog() {
  StandardDialogC::OnInitDialog();
  const int state = m_model->proloOrthoState;
  SetChildFocus(state == POS_ProloSecond || state == POS_OrthoSecond ? F_Second : F_First);
}

void ProloOrthoDlgC::OnDialogActivated() {
  StandardDialogC::OnDialogActivated();
  m_input.Notify(GUI::CE_SelectionChanged);
}

void ProloOrthoDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  GetPointCtrl(F_First).SetPointId(m_model->firstPointId);
  GetPointCtrl(F_Second).SetPointId(m_model->secondPointId);
  Line(*this, F_Distance).GetDistanceInputCtrl()->SetValue(m_model->proloOrthoDistance);
  Line(*this, F_Height).GetComboBoxInputCtrl()->SetSelectedId(m_model->zChoice);
  ShowPosition();
}

void ProloOrthoDlgC::ShowPosition() {
  const auto& position = m_model->proloOrthoPosition;
  const auto show = [this](FieldT id, std::optional<double> value) {
    auto* input = Line(*this, id).GetDistanceInputCtrl();
    value ? input->SetValue(*value) : input->SetEmpty();
  };
  using ValueT = std::optional<double>;
  show(F_Easting, position ? ValueT(position->GetOrd2()) : ValueT());
  show(F_Northing, position ? ValueT(position->GetOrd1()) : ValueT());
  show(F_NewHeight, position && position->GetNumOfDimensions() == 3 ? ValueT(position->GetOrd3()) : ValueT());
}

void ProloOrthoDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  m_model->firstPointId = GetPointCtrl(F_First).GetPointId();
  m_model->secondPointId = GetPointCtrl(F_Second).GetPointId();
  m_model->proloOrthoDistance = Line(*this, F_Distance).GetDistanceInputCtrl()->GetValue();
  m_model->zChoice = Line(*this, F_Height).GetComboBoxInputCtrl()->GetSelectedId();
}

void ProloOrthoDlgC::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  m_focused = ctrlId;
  if (ctrlId == F_First || ctrlId == F_Second)
    SetFunctionKey(GUI::FK5, HostText(HOST_Measure), this);
  else
    RemoveFunctionKey(GUI::FK5);
  RefreshFunctionKeys();
}

void ProloOrthoDlgC::OnF5Pressed() {
  if (m_focused != F_First && m_focused != F_Second) return;
  UpdateData();
  const int first = m_model->GetMeasMethod().GetKind() == OFF_Ortho ? POS_OrthoFirst : POS_ProloFirst;
  m_model->proloOrthoState = first + (m_focused == F_Second);
  m_model->otherPoint = GetPointCtrl(m_focused == F_Second ? F_First : F_Second).GetPointRef();
  Close(GUI::EC_KEY_CONT);
}

void ProloOrthoDlgC::OnDialogClosed(int result) {
  StandardDialogC::OnDialogClosed(result);
  if (result != GUI::EC_KEY_CONT) m_model->proloOrthoState = POS_None;
}

// ---- controller

ProloOrthoCtrlC::ProloOrthoCtrlC(PointOffModelC* model, ABL::IdGeneratorC& ids, ODM::DbApplicationRefC application,
                                 bool takeLatestPoints)
    : m_model(model),
      m_ids(ids),
      m_application(std::move(application)),
      m_codes([this](CodeRequestC::WhenT when) {
        if (when == CodeRequestC::Before && IsThere()) StoreAndClose();
      }),
      m_inputs([this](int, int) { Recalculate(); }),
      m_configEvents(
          [this](int, int) { m_codes.Set(m_model->GetConfigModel().CodeMode, m_model->GetConfigModel().RecordCode); }) {
  if (takeLatestPoints) TakeLatestPoints();
  m_dialog = AddDialog(DID_ProloOrthoDlg, std::make_unique<ProloOrthoDlgC>(model));
  m_inputs.Attach(m_dialog->GetInputSubject());
  m_codes.Set(model->GetConfigModel().CodeMode, model->GetConfigModel().RecordCode);
  m_configEvents.Attach(model->GetConfigModel().GetChangeSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK4, Text(K_LASTEST_POINTS), this);
}

void ProloOrthoCtrlC::OnControllerActivated() {
  SetActiveDialog(DID_ProloOrthoDlg, false);
  ControllerC::OnControllerActivated();
}

// Its points may have been corrected in front.
void ProloOrthoCtrlC::OnReturned() {
  ControllerC::OnReturned();
  Recalculate();
}

ProloOrthoCtrlC::ResultT ProloOrthoCtrlC::CalculateProloOrtho() const {
  ConstructionT c{
      .kind = m_model->GetMeasMethod().GetKind(), .distance = m_model->proloOrthoDistance, .zChoice = m_model->zChoice};
  for (const auto field : {ProloOrthoDlgC::F_First, ProloOrthoDlgC::F_Second}) {
    const auto point = m_dialog->GetPointCtrl(field).GetPointRef();
    if (!point.IsValid()) return ConstructionFaultT{field, MESSAGE_NoSuchPoint};
    ABL::DBCommonFunctionsC::GetPosition(point, field == ProloOrthoDlgC::F_First ? c.first : c.second);
  }
  return Construct(c);
}

ProloOrthoCtrlC::ResultT ProloOrthoCtrlC::Recalculate() {
  m_dialog->UpdateData();
  const ResultT result = CalculateProloOrtho();
  const auto* position = std::get_if<SDI::PositionC>(&result);
  m_model->proloOrthoPosition = position ? std::optional(*position) : std::nullopt;
  m_dialog->RefreshControls();
  return result;
}

bool ProloOrthoCtrlC::IsThere() {
  const ResultT result = Recalculate();
  const auto* fault = std::get_if<ConstructionFaultT>(&result);
  if (!fault) return true;
  GUI::ShowHostMessage(fault->message);
  if (fault->failedPoint) m_dialog->SetChildFocus(fault->failedPoint);
  return false;
}

void ProloOrthoCtrlC::OnF1Pressed() {
  if (!m_dialog->ConfirmInput() || !IsThere()) return;
  if (m_model->GetPointId().IsEmpty()) return m_model->HandleEmptyPointId();
  if (!ABL::CheckPointId(m_model->GetPointId(), ABL::SI_Any)) return;  // that point would move to the mean of both
  if (!m_codes.Ask(CodeRequestC::Before)) StoreAndClose();
}

void ProloOrthoCtrlC::StoreAndClose() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) return;
  ABLEx::SurveyPointAveraging averaging;
  const bool isStored = ABL::CorrectPoints(job, [&] {
    ABL::CorrectionC correction(job->FindPoint(m_model->GetPointId()));
    if (!StoreProloOrthoPoint()) return false;
    averaging.CheckPoint(m_stored, job);
    correction.Follow(!averaging.GetResult());
    return true;
  });
  if (!isStored) return;
  m_ids.GenerateNextPointIdAfterStore();
  if (averaging.GetResult() && AddController(CID_PointAveringCtrl, averaging.CreateEditor()))
    QTN_ASSERT(SetActiveController(CID_PointAveringCtrl, true));
  else
    Close(GUI::EC_KEY_CONT);
}

void ProloOrthoCtrlC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (id == CID_PointAveringCtrl) Close(result == GUI::EC_KEY_QUIT ? GUI::EC_KEY_QUIT : GUI::EC_KEY_CONT);
}

bool ProloOrthoCtrlC::StoreProloOrthoPoint() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job || !m_model->proloOrthoPosition) return false;
  ODM::MeasuredPointS point;
  point.pointId = m_model->GetPointId();
  point.position = *m_model->proloOrthoPosition;
  point.time = BSS::ClockC::Instance().Now();
  point.application = m_application;
  point.tps = ObserveFromStation(point.position);
  if (point.tps) point.tps->SetTime(point.time);
  const bool hasNotes = m_model->GetConfigModel().RecordOffsetInfo;
  if (hasNotes) m_model->WriteOffsetInfo();
  if (const auto code = m_model->GetCode(); code.IsValid()) {
    point.codes.push_back(code);
    for (const QVB::AttributeT& attribute : m_model->GetCodeValues()) point.attributes.push_back(attribute.value);
  }
  auto* lines = ABL::LinesAreasManagerC::Instance();
  lines->KeepOpenForApp(DZH_APP_ID);
  const bool isStored = ABL::WriteToJob(job, [&] {
    if (point.tps) {
      point.setup = TBL::STP::CurrentRecordsC::GetSetup();
      point.correction = TBL::STP::CurrentRecordsC::GetCorrection();
      point.calibration = TBL::STP::CurrentRecordsC::GetCalibration();
    }
    ABL::IdGeneratorC::KeepRunningId(*job, *m_model);
    m_stored = job->StoreMeasuredPoint(point).point;
    WriteOrigins();
    if (hasNotes) WriteNotes();
    QTN_ASSERT(lines->AddPoint(ABL::GetAppWithLines(DZH_APP_ID), m_stored));
    return true;
  });
  if (!isStored) return false;
  StringC text = HostText(HOST_PointStored);
  text.Format(text, point.pointId);
  RSC::Announce(6, "POINT_STORED", text);
  lines->TellShapeOf(m_stored);
  m_model->proloOrthoState = POS_None;
  return true;
}

// ---- where it came from

namespace {
constexpr const char *ORIGINS = "Construction", *FIRST = "_First", *SECOND = "_Second", *HEIGHT = "_Height";

// Who corrects one of its points reads that it stays.
StringC DescribeConstructed(ODM::DbDatabaseC& job, const ABL::CorrectionsT& corrected) {
  std::set<StringC> from;
  int count = 0;
  for (const auto& record : ODM::FindRecords(job, ORIGINS)) {
    bool stays = false;
    for (const auto& [name, givesHeight] :
         {std::pair(FIRST, false), std::pair(SECOND, false), std::pair(HEIGHT, true)}) {
      ODM::DbVariantC origin;
      const auto* one = record->GetField(name, origin) ? corrected.Find(origin.GetTechPointRef()) : nullptr;
      if (one && (givesHeight || one->IsMovedInPlan())) from.insert(one->point->GetPointId()), stays = true;
    }
    count += stays;
  }
  return count > 0 ? Text(I_DZH_CONSTRUCTED_STAY, ABL::ListIds(from), count) : StringC();
}
const bool s_stay = ABL::AddDependent({.describeWhatStays = DescribeConstructed});
}

void ProloOrthoCtrlC::WriteOrigins() {
  using enum ProloOrthoDlgC::FieldT;
  const auto write = [this](const char* name, ProloOrthoDlgC::FieldT field) {
    m_stored->GetGenericResult(ORIGINS, true)
        ->SetField(name, ODM::DbVariantC(m_dialog->GetPointCtrl(field).GetPointRef()));
  };
  write(FIRST, F_First), write(SECOND, F_Second);
  if (m_model->zChoice != Z_None) write(HEIGHT, m_model->zChoice == Z_First ? F_First : F_Second);
}

// They don't hold for the point any more when it is measured itself.
void ProloOrthoCtrlC::WriteNotes() {
  ODM::DbTechnicalPointGenResultAccessorC notes(m_stored);
  for (const int i : {0, 1}) notes.SetComputedAnnotation(i, m_model->GetAnnotation(i).c_str());
  notes.SetComputedAnnotation(2, m_model->firstPointId.c_str());
  notes.SetComputedAnnotation(3, m_model->secondPointId.c_str());
}

void ProloOrthoCtrlC::OnF4Pressed() {
  if (!TakeLatestPoints()) return;
  m_dialog->RefreshControls();
  Recalculate();
}

bool ProloOrthoCtrlC::TakeLatestPoints() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) return false;
  try {
    ODM::DbTechPointStatusFilterC notDeleted(0, ODM::DbTechnicalPointC::TS_Deleted);
    const ODM::DbTechnicalPointFilterListC filters{&notDeleted};
    const ODM::DbTechnicalPointSortCriterionC newestFirst(true, 2);
    StringC second;
    for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select(&filters, &newestFirst)) {
      if (!point.IsValid() || point->GetCoordinateClass() == SDI::PositionC::CC_Null) continue;
      const StringC id = point->GetPointId();
      if (second.IsEmpty()) {
        m_model->secondPointId = second = id;
      } else if (id != second) {
        m_model->firstPointId = id;
        break;
      }
    }
    return true;
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(job).HandleError(error);
    return false;
  }
}
}

#include "inverse/MMR_InverseController.h"

#include "MMR_Texts.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "inverse/MMR_InverseRecords.h"
#include "job/CoordSystem.h"

namespace MMR {
namespace {
enum ResultIdT {
  ID_Azimuth = 105,
  ID_HorizontalDist,
  ID_HeightDiff,
  ID_SlopeDist,
  ID_Grade,
  ID_DeltaEast,
  ID_DeltaNorth,
  ID_TrueAzimuth
};
constexpr int QUADRANT_BEARING = 3;
using LineC = GUI::ComboLineCtrlC;
}

CogoInverseDialogC::CogoInverseDialogC(InverseModelC& model, ODM::DbDatabaseC* job)
    : m_model(model),
      m_job(job),
      m_lineEvents([this](int event, int id) {
        if (event != GUI::CE_SelectionChanged && event != GUI::CE_SelectionTaken && event != GUI::CE_EditEnd) return;
        UpdateData();
        m_pointsSubject.Notify(0, id);
      }),
      m_settings(this, &CogoInverseDialogC::OnSettings) {
  m_settings.Attach(GUI::ConfigC::Instance()->GetSubject());
}

void CogoInverseDialogC::OnInitDialog() {
  const bool control = ABL::ControlDataC::Instance()->IsUsed();
  const auto addPoint = [&](int id, TextTokenT caption) {
    std::unique_ptr<ABL::PointSelectionCtrlC> line;
    if (control)
      line = std::make_unique<ABL::CdatPointSelectionCtrlC>();
    else
      line = std::make_unique<ABL::DataManagementPointCtrlC>(m_job);
    line->SetId(id);
    line->SetCaption(Text(caption));
    m_lineEvents.Attach(line->GetSubject());
    AddCtrl(std::move(line));
  };
  const auto addResult = [&](int id, int kind, TextTokenT caption) {
    GUI::AddOutput(*this, kind, Text(caption))->SetId(id);
  };
  addPoint(ID_From, TXT_From);
  addPoint(ID_To, TXT_To);
  QTN_ASSERT(Group(ID_From, ID_To));
  addResult(ID_Azimuth, LineC::IC_Azimuth, TXT_Azimuth);
  addResult(ID_TrueAzimuth, LineC::IC_Azimuth, TXT_TrueAzimuth);
  addResult(ID_HorizontalDist, LineC::IC_Distance, TXT_HorizontalDist);
  addResult(ID_HeightDiff, LineC::IC_Distance, TXT_HeightDiff);
  addResult(ID_SlopeDist, LineC::IC_Distance, TXT_SlopeDist);
  addResult(ID_Grade, LineC::IC_Slope, TXT_Grade);
  QTN_ASSERT(Group(ID_Azimuth, ID_Grade));
  addResult(ID_DeltaEast, LineC::IC_Distance, TXT_DeltaEast);
  addResult(ID_DeltaNorth, LineC::IC_Distance, TXT_DeltaNorth);
  OnSettings(0, 0);
  StandardDialogC::OnInitDialog();
}

// The differences stand in the user's order of coordinates, the azimuth is named as the user reads it.
void CogoInverseDialogC::OnSettings(int, int) {
  const GUI::ConfigC& config = *GUI::ConfigC::Instance();
  if (auto* azimuth = GetCtrlAs<LineC>(ID_Azimuth))
    azimuth->SetCaption(Text(config.GetDirectionFormat() == QUADRANT_BEARING ? TXT_Bearing : TXT_Azimuth));
  GUI::CtrlC *east = GetCtrl(ID_DeltaEast), *north = GetCtrl(ID_DeltaNorth);
  if (!east || !north || config.GetCoordinateOrder() == m_coordinateOrder) return;
  m_coordinateOrder = config.GetCoordinateOrder();
  const auto [first, second] = GUI::InPlanOrder(east, north);
  for (GUI::CtrlC* line : {first, second}) {
    RemoveCtrl(line);
    AddCtrl(line);
  }
  QTN_ASSERT(Group(first, second));
}

ABL::PointSelectionCtrlC* CogoInverseDialogC::GetPointLine(int id) const {
  return GetCtrlAs<ABL::PointSelectionCtrlC>(id);
}

void CogoInverseDialogC::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  if (ctrlId == ID_From || ctrlId == ID_To) m_active = ctrlId;
}

void CogoInverseDialogC::SetFocusLine(int id) { SetChildFocus(m_active = id); }

void CogoInverseDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const auto show = [&](int id, const InverseModelC::EndC& end) {
    auto* line = GetPointLine(id);
    if (!line) return;
    if (end.point.IsNull())
      line->SetPointId(end.name);
    else
      line->SetPointRef(end.point);
  };
  show(ID_From, m_model.from);
  show(ID_To, m_model.to);
  ShowResults();
}

void CogoInverseDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  const auto read = [&](int id, InverseModelC::EndC& end) {
    auto* line = GetPointLine(id);
    if (!line) return;
    // Control jobs lack what was measured in this one.
    if (line->GetPointRef().IsNull() && m_job)
      line->SetPointRef(m_job->FindTechnicalPoint(line->GetPointId(), SDI::PositionC::CCF_All));
    end = {line->GetPointId(), line->GetPointRef()};
  };
  read(ID_From, m_model.from);
  read(ID_To, m_model.to);
}

void CogoInverseDialogC::ShowResults() {
  const InverseC& result = m_model.result;
  const auto grade = result.vertical ? std::nullopt : result.zenith;  // of a plumb line there is none
  const std::pair<int, std::optional<double>> values[] = {{ID_Azimuth, result.azimuth},
                                                          {ID_TrueAzimuth, result.trueAzimuth},
                                                          {ID_HorizontalDist, result.horizontalDist},
                                                          {ID_HeightDiff, result.heightDiff},
                                                          {ID_SlopeDist, result.slopeDist},
                                                          {ID_Grade, grade},
                                                          {ID_DeltaEast, result.deltaEast},
                                                          {ID_DeltaNorth, result.deltaNorth}};
  for (const auto& [id, value] : values) {
    auto* line = GetCtrlAs<LineC>(id);
    if (!line) continue;
    if (value)
      line->GetValueInputCtrl()->SetValue(*value);
    else
      line->GetValueInputCtrl()->SetEmpty();
  }
}

CogoInverseControllerC::CogoInverseControllerC(MmrModelC* model)
    : m_mmrModel(*model),
      m_inverse(new InverseModelC),
      m_job(m_jobHelper.Open(ABL::JobHelperC::JUT_MeasJob)),
      m_pointEvents([this](int, int) { OnPointsChanged(); }),
      m_mapEvents(this, &CogoInverseControllerC::OnMapSelection) {
  QTN_ASSERT(SetModel(m_inverse.Get()));
  SetTitle(Text(TXT_TitleInverse));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK3, Text(TXT_Swap), this);
  m_page = GetTabbedDialog()->AddPage(std::make_unique<CogoInverseDialogC>(*m_inverse, m_job), Text(TXT_MenuInverse));
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(*map, ABL::JobHelperRefC(m_job), {}));
  map->GetSelection()->SetMultiSelectionMode(false);
  map->GetSelection()->SetSelectableTypes({GSV::OT_Point});
  m_mapEvents.Attach(map->GetSelection()->GetSubject());
  m_map = GetTabbedDialog()->SetMapCtrl(std::move(map));
  m_pointEvents.Attach(m_page->GetPointsSubject());
  ProposePoints();
}

CogoInverseControllerC::~CogoInverseControllerC() = default;

void CogoInverseControllerC::ProposePoints() {  // what is selected, else the job's first ones
  if (!m_job) return;
  std::vector<InverseModelC::EndC> ends;
  const auto add = [&ends](const ODM::DbTechnicalPointRefC& point) {
    if (point.IsInDB() && (ends.empty() || !(ends[0].point == point))) ends.push_back({point->GetPointId(), point});
  };
  const auto* selections = ABL::SelectionManagerC::Instance();
  if (const auto selected = selections ? selections->GetSelection() : nullptr)
    for (const auto& item : selected->Items)
      if (item.Database == m_job) add(m_job->Get<ODM::DbTechnicalPointC>(item.UniqueId));
  ODM::DbTechnicalPointIteratorC points;
  ODM::DbTechnicalPointExtentC(*m_job).Select(points);
  for (bool more = points.First(); more && ends.size() < 2; more = points.Next())
    add(m_job->FindTechnicalPoint(points.GetCurrent()->GetPointId(), SDI::PositionC::CCF_All));
  if (ends.size() < 2) return;
  m_inverse->from = ends[0];
  m_inverse->to = ends[1];
}

void CogoInverseControllerC::OnControllerActivated() {
  if (m_job) {
    ABL::WriteToJob(m_job, [this] {
      m_inverse->application = WriteApplicationRecord(*m_job, m_mmrModel.setupType);
      return true;
    });
  }
  TabbedControllerC::OnControllerActivated();
}

void CogoInverseControllerC::OnShown() {  // another app may have measured the points anew
  m_page->UpdateData();
  OnPointsChanged();
}

void CogoInverseControllerC::OnPointsChanged() {
  int message = 0;
  m_inverse->Compute(message);
  m_page->ShowResults();
  StringC otherSystem;
  for (const auto& end : {m_inverse->from, m_inverse->to})
    if (end.point.IsValid() && ODM::HasOtherCoordSystem(*end.point->GetDatabase()))
      otherSystem = Text(TXT_OtherSystem, end.point->GetDatabase()->GetJob()->GetName());
  m_page->SetMessageText(otherSystem);
  DrawLine();
}

void CogoInverseControllerC::DrawLine() {
  GSV::AppDataManagerI* drawing = m_map->GetViewAppDataManager(GSV::GSV_Plan);
  if (!QTN_ASSERT(NULL != drawing)) return;
  drawing->RemoveAll();
  GMP::Point3DC from, to;
  if (ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(m_inverse->from.point, from, false) &&
      ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(m_inverse->to.point, to, false))
    drawing->AddArrow(GSV::CoordPntVecT(from, to), GSV::LS_Solid, GSV::AHP_End, "black");
}

void CogoInverseControllerC::OnMapSelection(int, int type) {
  const GSV::SelectionC& selection = *m_map->GetSelection();
  if (type != GSV::OT_Point || selection.GetItemCount() == 0) return;
  const GSV::ItemT item = selection.GetItem(0);
  const auto point = item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId());
  if (!point.IsInDB()) return;
  const bool from = m_page->IsFromActive();
  (from ? m_inverse->from : m_inverse->to) = {point->GetPointId(), point};
  GUI::ShowInfo(Text(from ? TXT_FromChosen : TXT_ToChosen));
  m_map->GetSelection()->Clear();
  m_page->RefreshControls();
  OnPointsChanged();
}

void CogoInverseControllerC::OnF3Pressed() {
  m_page->UpdateData();
  std::swap(m_inverse->from, m_inverse->to);
  m_page->RefreshControls();
  OnPointsChanged();
}

void CogoInverseControllerC::Refuse(int focus, int message) {
  GetTabbedDialog()->SetActivePage(0);
  m_page->SetFocusLine(focus);
  GUI::ShowHostMessage(message);
}

void CogoInverseControllerC::OnF1Pressed() {
  m_page->UpdateData();
  if (m_inverse->from.point.IsNull()) return Refuse(CogoInverseDialogC::ID_From, MESSAGE_NoSuchPoint);
  if (m_inverse->to.point.IsNull()) return Refuse(CogoInverseDialogC::ID_To, MESSAGE_NoSuchPoint);
  int message = 0;
  const InverseResultT result = m_inverse->Compute(message);
  OnPointsChanged();
  if (result != InverseResultT::Computed)
    return Refuse(result == InverseResultT::ToNotConverted ? CogoInverseDialogC::ID_To : CogoInverseDialogC::ID_From,
                  message ? message : MESSAGE_NoUsableCoordinates);
  if (m_inverse->application.IsNull()) return;  // the database error was told when the page opened
  const bool isWritten = ABL::WriteToJob(m_job, [&] {
    WriteInverseRecord(*m_job, m_mmrModel, *m_inverse);
    return true;
  });
  if (!isWritten) return;
  GUI::ShowInfo(Text(TXT_Stored));
  Close(GUI::EC_KEY_CONT);
}
}

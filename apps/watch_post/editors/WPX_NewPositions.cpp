#include "editors/WPX_NewPositions.h"

#include "WPX_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "editors/WPX_PointImport.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/Measurement.h"
#include "job/SightedPoint.h"
#include "measure/Setup.h"
#include "screens/Marks.h"

namespace WPX {
namespace {
using BoxT = GUI::MessageDialogC;
enum { E_MeasJob = 1, E_DataJob = 2, C_Job = 3, E_File = 5, C_File = 6, CTL_CfgImportAscii = 412 };
constexpr int ARCHIVE_LastFile = 55, PAGE_Points = 1, TICKS = 8;

// What new prisms of the set begin with.
void TakeSettings(const PositionSet& set, Position& position) {
  if (const auto* monitoring = dynamic_cast<const MonitoringSet*>(&set)) {
    position.MeasConfig = monitoring->MeasConfig;
    position.AtrFovReduct = monitoring->AtrFovReduct;
  }
  position.SetReflectorByName(set.DfltReflector);
  position.MeasConfig.SetReflectorHeight(float(set.DfltReflectorHt));
}

// What stood on the point when it was measured last. Its coordinates lie below it by its height. One that was never
// measured with a reflector keeps its own.
void TakeReflector(ODM::DbDatabaseC& job, Position& position) {
  const auto point = job.FindPoint(position.Name);
  if (!point.IsValid()) return;
  auto places = point->GetTechnicalPoints().Select();
  for (bool more = places.Last(); more; more = places.Previous()) {
    auto sights = ODM::GetSights(places.GetCurrent());
    if (!sights.Last()) continue;
    const SDI::TPSMeasDataC& sight = sights.GetCurrent()->GetMeasData();
    if (!sight.IsSlopeDistValid() || sight.GetEDMKind() == SDI::TPSMeasDataC::EK_RL) continue;
    TPI::MeasConfigC config = position.MeasConfig;
    if (config.SetReflector(sight.GetReflectorName())) position.SetReflectorByName(sight.GetReflectorName());
    position.MeasConfig.SetReflectorHeight(sight.GetReflectorHeight());
    return;
  }
}
}

bool IsAtStation(const GMPEx::Point& place) {
  constexpr double near = 0.1, tall = 3;  // an instrument on its tripod or pillar
  TPI::InstrumentSetupC setup;
  setup.Get();
  if (setup.GetStationId().IsEmpty()) return false;
  const GMPEx::Point station(setup.GetStationPosition());
  return place.Distance2DTo(station) < near && !(std::abs(place.z - station.z) > tall);
}

bool TakeOwnPoint(GUIEx::OverwriteQuestionC& question, Position& position) {
  position.Point = ABL::GetMeasJob()->FindTechnicalPoint(position.Name, SDI::PositionC::CCF_All);
  if (!position.Point.IsValid() || question.Ask(Text(M_WPX_POINT_EXIST, position.Name))) return false;
  position.TakePoint(position.Point);
  return true;
}

// ---- Points of a job

PointManagementController::PointManagementController(ODM::DbDatabaseC* job, const ABL::DMSettingsC& settings)
    : PointListController(job, settings) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_POINT_SELECTION));
}

void PointManagementController::OnF1Pressed() {
  const auto ticked = CreateCheckedIterator();
  if (!ticked || GetIterator()->IsEmpty()) return;
  if (ticked->IsEmpty()) {
    GUI::ShowMessage(BoxT::MT_Warning, 0, Text(M_WPX_NO_PTS_SELECTED));
    return;
  }
  ticked->Reset();
  do {
    const auto point = ticked->GetPointRef();
    const GMPEx::Point place(point->GetPosition());
    const bool hasPlan = !std::isnan(place.x);
    if (hasPlan && !IsAtStation(place)) continue;
    GetIterator()->SearchUnique(ticked->GetUniqueStr());
    GetTabbedDialog()->RefreshControls();
    GUI::ShowMessage(BoxT::MT_Warning, 0, WPX_APP_ID, hasPlan ? M_POINT_IS_STATION : M_POINT_WITHOUT_PLAN, BoxT::MBR_Ok,
                     -1, point->GetPointId());
    return;
  } while (ticked->Advance());
  PointListController::OnF1Pressed();
}

// ---- The choice

PositionNewCtl::PositionNewCtl(PositionSetModel* model)
    : m_model(model), m_menu(AddDialog(1, std::make_unique<GUIEx::RadioButtonMenuDialog>(), true)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_POINTS_FROM));
  m_menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(P_WPX_POINTS_FROM));
  m_menu->AddItem(Text(P_WPX_POINTS_FROM_MEASJOB), E_MeasJob);
  m_menu->AddItem(Text(P_WPX_POINTS_FROM_DATAJOB), E_DataJob);
  m_job = m_menu->AddCtrl(std::make_unique<ABL::JobComboLineC>());
  m_job->SetId(C_Job);
  m_job->SetCaption(HostText(HOST_Job));
  m_menu->AddItem(Text(P_WPX_IMPORT_POINTS_FROM_FILE), E_File);
  m_file = m_menu->AddCtrl(std::make_unique<GUIEx::FileComboLineCtrlC>());
  m_file->SetId(C_File);
  m_file->SetCaption(HostText(HOST_File));
  m_file->GetModel()->SetFolder(IO::F_Data);
  m_file->GetModel()->SetFilter(L"*.*");
  m_file->GetModel()->SetOption(GUIEx::FileComboModelC::FO_Show);
  m_file->SetPersistenceKey(ARCHIVE_LastFile, WPX_APP_ID);
  m_menu->SelectItem(E_MeasJob);
  m_job->GetJobBox()->SelectJobInUse(ABL::AppSystemInfoC::JM_DataJob);
  m_onMenu.Attach(m_menu->GetSubject());
  ShowLines(E_MeasJob);
}

void PositionNewCtl::ShowLines(int entry) {
  m_job->SetHidden(entry != E_DataJob);
  m_file->SetHidden(entry != E_File);
  if (entry == E_File)
    SetFunctionKey(GUI::SHFK1, Text(K_LAYOUT), this);
  else
    RemoveFunctionKey(GUI::SHFK1);
  RefreshFunctionKeys();
}

void PositionNewCtl::OnMenu(int event, int entry) {
  if (event == GUIEx::MENU_Chosen) ShowLines(entry);
  if (event != GUIEx::MENU_Confirmed) return;
  if (entry == E_MeasJob) OpenPoints(m_source.Open(ABL::JobHelperC::JUT_MeasJob));
  if (entry == E_File) OpenFile();
  if (entry != E_DataJob) return;
  const auto* info = m_job->GetJobBox()->GetSelectedDbInfo();
  if (info && m_source.Open(*info, m_job->GetJobBox()->GetSelectedDevice()) &&
      ABL::MayUsePlacesOf(*m_source.GetDatabase()))
    OpenPoints(m_source.GetDatabase());
}

void PositionNewCtl::OpenPoints(ODM::DbDatabaseC* job) {
  if (job)
    QTN_ASSERT(Run(E_DataJob, [job] {
      return std::make_unique<PointManagementController>(job, ABL::DMSettingsC(PAGE_Points, TICKS));
    }));
}

void PositionNewCtl::OpenFile() {
  const StringC path = m_file->GetModel()->GetPathToFile();
  if (!m_menu->ConfirmInput() || path.IsEmpty()) return;
  m_file->StoreLastSelection();
  const PointFileT read = ReadPointFile(path);
  if (read.Positions.empty()) {
    GUI::ShowMessage(BoxT::MT_Warning, 0, Text(M_WPX_NO_POINTS_IN_FILE));
    return;
  }
  GUI::ShowMessage(BoxT::MT_Info, 0, WPX_APP_ID, M_WPX_IMPORT_COMPLETED, BoxT::MBR_Ok, -1, read.Positions.size(),
                   read.CountIncomplete(), read.Rejected);
  QTN_ASSERT(Run(E_File, [&] { return std::make_unique<PointTableCtl>(path, read.Positions); }));
}

void PositionNewCtl::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_CfgImportAscii, [] { return std::make_unique<CfgImportAsciiCtl>(); }));
}

// ---- What was chosen

void PositionNewCtl::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_CONT) {
    // The list of what was chosen has the ids of today.
    FollowAndTell(*m_model->GetSet());
    if (const auto* points = dynamic_cast<PointManagementController*>(GetController(id))) TakePoints(*points);
    if (const auto* table = dynamic_cast<PointTableCtl*>(GetController(id))) TakeFile(*table);
  }
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT && id != CTL_CfgImportAscii && !m_model->GetSet()->Positions.empty())
    Close(GUI::EC_KEY_CONT);
}

void PositionNewCtl::TakePoints(const PointManagementController& points) {
  const auto ticked = points.CreateCheckedIterator();
  if (!ticked || ticked->IsEmpty()) return;
  GUIEx::OverwriteQuestionC question;
  PositionSet& set = *m_model->GetSet();
  ticked->Reset();
  do {
    const auto source = ticked->GetPointRef();
    const PositionPtr known = set.Positions.FindByName(source->GetPointId());
    const PositionPtr position = known ? known : std::make_shared<Position>();
    position->TakePoint(source);
    const bool isOwn = source->GetDatabase() == ABL::GetMeasJob() || TakeOwnPoint(question, *position);
    if (known) continue;  // what was typed for it stays
    TakeSettings(set, *position);
    TakeReflector(isOwn ? *ABL::GetMeasJob() : *source->GetDatabase(), *position);
    set.Positions.push_back(position);
  } while (ticked->Advance());
}

void PositionNewCtl::TakeFile(const PointTableCtl& table) {
  GUIEx::OverwriteQuestionC question;
  PositionSet& set = *m_model->GetSet();
  for (const FilePositionT& read : table.GetTicked()) {
    const PositionPtr known = set.Positions.FindByName(read.Position->Name);
    const PositionPtr position = known ? known : std::make_shared<Position>(*read.Position);
    known ? known->SetDesign(read.Position->Design) : TakeSettings(set, *position);
    if (TakeOwnPoint(question, *position) && !known) TakeReflector(*ABL::GetMeasJob(), *position);
    const TPI::MeasConfigC& inFile = read.Position->MeasConfig;
    if (read.HasReflector) position->SetReflectorByName(inFile.GetReflectorName());
    if (read.HasHeight) position->MeasConfig.SetReflectorHeight(inFile.GetReflectorHeight());
    if (!known) set.Positions.push_back(position);
  }
}
}

#include "stakeout/LYT_Stakeout.h"

#include "LYT_Texts.h"
#include "app/Helpers.h"
#include "geometry/Mat.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/ValueText.h"
#include "stakeout/LYT_Notes.h"
#include "zonepages/LYT_ZonePages.h"

namespace LYT {
namespace {
enum ChildT {
  CTL_MeasStart = 99,
  CTL_ControlInsideZone = 100,
  CTL_StakeInsideZone = 101,
  CTL_DefaultLineWidth = 102,
  CTL_OffsettingAnnotation = 103,
  CTL_AzimuthCorrection = 104
};
enum NoteT { NOTE_Offset = 0, NOTE_Zones = 1, NOTE_LineWidth = 3 };
constexpr int FIRST_POSITION = 1000, NAVIGATION_PERIOD = 2000;  // ms
constexpr unsigned TICKS_BETWEEN_MESSAGES = 4;
constexpr double PART_OF_RADIUS = 0.75;  // the user may walk so far before the zones around him are sought again
constexpr double MIN_RADIUS = 10, MIN_RANGE = 3000;  // metres: of the zones on the map, of those that are tested

StringC Shorten(const StringC& text) {
  constexpr int KEPT = 20;
  return text.GetLength() > MAX_ANNOTATION ? text.Left(KEPT) + L"..." : text;
}
}

ShotLayoutControllerC::ShotLayoutControllerC(ShotLayoutModelC* model)
    : GpsStakeoutControllerC(model->GetConfigModel(), model, false, false), m_model(*model) {
  ShotLayoutDialogC* dialog = AddDialog(DLG_STAKEOUT, std::make_unique<ShotLayoutDialogC>(this, model), false);
  SetActiveDialog(DLG_STAKEOUT, false);
  EnableQuickCode(dialog->GetQuickCodeSubject());
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController()));
  m_onTimer.Attach(m_oNavigationTimer.GetSubject());
  m_onDesignPoint.Attach(m_oDesignPointSubject);
  m_onRepeatStore.Attach(m_oRepeatStoreSubject);
}

void ShotLayoutControllerC::OnInitController() {
  QTN_ASSERT(AddController(CTL_CONFIG, std::make_unique<ConfigControllerC>(&GetConfig()), false));
  GpsStakeoutControllerC::OnInitController();
  ShowTracks();
}
void ShotLayoutControllerC::OnControllerActivated() {
  GpsStakeoutControllerC::OnControllerActivated();
  m_oNavigationTimer.StartDelayed(FIRST_POSITION, NAVIGATION_PERIOD);
}
void ShotLayoutControllerC::OnReturned() {
  const SDI::PositionC design = m_model.GetStakePos();
  const bool isTrackMoved = m_model.IsTracking() && GetStakeJob() &&
                            m_model.m_tracks.FollowPoints(*GetStakeJob(), GetConfig().m_unTrackPointOrder);
  if (isTrackMoved && GetTrackPage()) GetTrackPage()->OfferTrackPoints();
  GpsStakeoutControllerC::OnReturned();
  if (GetTrackPage()) GetTrackPage()->FollowPoints();
  if (isTrackMoved) {
    ShowTracks();
    OnStakeoutConfigChanged(CE_Zones, 0);  // the track may lead through others now
    UpdateGraphicsOrientation();
    RecomputeAndRefresh();
  }
  if (m_model.GetStakePos() != design) TestDesignPoint();
}
void ShotLayoutControllerC::OnControllerClosed(int result) {
  m_oNavigationTimer.Stop();
  GpsStakeoutControllerC::OnControllerClosed(result);
}

// ---- keys and settings

void ShotLayoutControllerC::SetMeasFunctionKeys(GBL::SurveyStateT state) {
  GpsStakeoutControllerC::SetMeasFunctionKeys(state);
  SetFunctionKey(GUI::SHFK5, Text(K_LYT_REVERSE), this, state == GBL::SS_Ready);
  RefreshFunctionKeys();
}
void ShotLayoutControllerC::OnSHF5Pressed() {
  if (GetTrackPage()) GetTrackPage()->ReversePointOrder();
  QTN_ASSERT(GetConfig().StoreState());
  UpdateGraphicsOrientation();
  RecomputeAndRefresh();
}
void ShotLayoutControllerC::OnStakeoutConfigChanged(int event, int value) {
  GpsStakeoutControllerC::OnStakeoutConfigChanged(event, value);
  if (event != CE_Zones) return;
  const GUI::BusyC busy;
  m_model.m_bZoneCheckSuspended = false;
  if (!m_model.LoadControlZones()) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8002, Text(M_LYT_ZONES_NOT_LOADED));
  SDI::PositionC here;
  if (GetMeasured(here)) UpdateZonesAround(GMP::ToPoint(here), true);
}
void ShotLayoutControllerC::OnZonesEdited() {
  MarkZones({});
  m_model.m_navigationZones = {};
  OnStakeoutConfigChanged(CE_Zones, 0);
  TestDesignPoint();
}
SeismicStakePageDialogC* ShotLayoutControllerC::GetTrackPage() {
  return dynamic_cast<SeismicStakePageDialogC*>(GetStakePage());
}

// ---- the next point

bool ShotLayoutControllerC::UsesControlJobs() const {
  return !m_model.IsTracking() && GpsStakeoutControllerC::UsesControlJobs();
}
ODM::DbDatabaseC* ShotLayoutControllerC::GetStakeJob() {
  ODM::DbDatabaseC* job = GpsStakeoutControllerC::GetStakeJob();  // the first control job, if there are some
  const bool isInControlJob = m_model.IsTracking() && GpsStakeoutControllerC::UsesControlJobs();
  return isInControlJob ? m_model.m_oStakeJobHelper.GetDatabase() : job;
}

// A run that goes on begins with the first point that is not staked.
void ShotLayoutControllerC::InitStakePoint() {
  ODM::DbDatabaseC* job = GetStakeJob();
  if (m_model.IsTracking() && job) {
    const std::vector<TrackPointS>& points = m_model.m_tracks.GetCurrent().points;
    SDI::PositionC here;
    const TrackPointS* first = nullptr;
    if (GetConfig().GetClosestPt() == STO::Yes && GetMeasured(here))
      first = m_model.m_tracks.FindClosest(*job, GMP::ToPoint(here), true);
    for (size_t i = 0; !first && i < points.size(); ++i) {
      const auto record = job->Get<ODM::DbTechnicalPointC>(points[i].id);
      if (record.IsValid() && !(record->GetStatus() & ODM::DbTechnicalPointC::TS_Staked)) first = &points[i];
    }
    SetFirstStakePoint({first ? first->id : points.front().id, 0, job});
  }
  GpsStakeoutControllerC::InitStakePoint();
}

bool ShotLayoutControllerC::FindClosestStakePoint(const SDI::PositionC& from, bool skipStaked,
                                                  ODM::DbTechnicalPointRefC& point) {
  if (!m_model.IsTracking()) return GpsStakeoutControllerC::FindClosestStakePoint(from, skipStaked, point);
  if (from.GetNumOfDimensions() < 2 || !GetStakeJob()) return false;
  const TrackPointS* found = m_model.m_tracks.FindClosest(*GetStakeJob(), GMP::ToPoint(from), skipStaked);
  if (found) point = GetStakeJob()->Get<ODM::DbTechnicalPointC>(found->id);
  return found;
}

bool ShotLayoutControllerC::SelectNextPoint() {
  SeismicStakePageDialogC* page = GetTrackPage();
  if (!m_model.IsTracking() || !page) return GpsStakeoutControllerC::SelectNextPoint();
  if (GetConfig().GetClosestPt() != STO::Yes) return page->IncrementPointId();
  const TrackPointS* here = m_model.m_tracks.GetCurrent().Find(page->GetShownPoint().GetUniqueId());
  if (!here) return page->IncrementPointId();
  const auto findNext = [&] { return m_model.m_tracks.FindClosest(*GetStakeJob(), here->place, true, m_passedOver); };
  m_passedOver.insert(here->id);
  const TrackPointS* next = findNext();
  if (!next) {  // round once more
    m_passedOver = {here->id};
    next = findNext();
  }
  if (!next) return page->RefreshPointList(), false;
  page->ChoosePoint(GetStakeJob()->Get<ODM::DbTechnicalPointC>(next->id));
  return true;
}

void ShotLayoutControllerC::SkipPoint() {
  const ODM::DbTechnicalPointRefC skipped = m_model.GetStakePt();
  RefuseMeasurement();  // chooses the next one, if the user did so while he measured
  if (m_model.GetStakePt() == skipped) SelectNextPoint();
}

// ---- tracks

void ShotLayoutControllerC::ShowTracks() {
  if (GetGsvCtrl()) LYT::ShowTracks(*GetGsvCtrl(), GetStakeJob(), m_model.m_tracks);
}

void ShotLayoutControllerC::OnGsvItemSelected(int id, int type) {
  const uint32_t pointId = uint32_t(id);
  const TracksC& tracks = m_model.m_tracks;
  const bool isStaked = GetGsvCtrl()->GetSelection()->GetItem(GSV::OT_Point, 0).GetDatabase() != GetStakeJob();
  if (type != GSV::OT_Point || isStaked || tracks.IsEmpty() || tracks.GetCurrent().Find(pointId))
    return GpsStakeoutControllerC::OnGsvItemSelected(id, type);
  const TrackC* track = tracks.GetPrevious().Find(pointId) ? &tracks.GetPrevious()
                        : tracks.GetNext().Find(pointId)   ? &tracks.GetNext()
                                                           : nullptr;
  if (!track) return;
  const auto point = GetStakeJob()->Get<ODM::DbTechnicalPointC>(pointId);
  if (!point.IsValid()) return;
  const StringC question = Text(M_LYT_ASK_CHANGE_TRACK, point->GetPointId(), tracks.GetCurrent().number, track->number);
  if (GUI::Ask(8017, question)) MoveToTrack(StringC(track->number), pointId);
}

// Who begins at the far end of the other track goes through it backwards.
void ShotLayoutControllerC::MoveToTrack(const StringC& number, uint32_t pointId) {
  ConfigModelC& config = GetConfig();
  {
    const GUI::BusyC busy;
    if (m_model.m_tracks.Load(*GetStakeJob(), number, config.m_unTrackPointOrder, true) != TracksC::TR_Ok) return;
    config.m_strTrackNumber = number;
    const std::vector<TrackPointS>& points = m_model.m_tracks.GetCurrent().points;
    if (points.size() > 1 && points.back().id == pointId) {
      m_model.m_tracks.Reverse();
      config.m_unTrackPointOrder = config.m_unTrackPointOrder == PO_Rising ? PO_Falling : PO_Rising;
    }
  }
  QTN_ASSERT(config.StoreState());
  ShowTracks();
  GetGsvCtrl()->ZoomAll();  // to the one behind it, too
  OnStakeoutConfigChanged(CE_Zones, 0);
  UpdateGraphicsOrientation();
  if (SeismicStakePageDialogC* page = GetTrackPage()) {
    page->SelectTrackPoint(pointId);
    page->OnPointIdChanged(1, 0);
  }
}

void ShotLayoutControllerC::UpdateGraphicsOrientation() {
  if (GetConfig().GetOrientation() != STO::OR_App) return GpsStakeoutControllerC::UpdateGraphicsOrientation();
  using CalculatorT = MAT::StakeCalculatorC;
  GMP::LineC track;
  const bool isThere = m_model.m_tracks.GetLine(track) && GetStakeCalculator()->SetAlignment(track);
  GetStakeCalculator()->SetOrientationMode(isThere ? CalculatorT::OM_Alignment : CalculatorT::OM_North);
}
bool ShotLayoutControllerC::RetrieveOriLine() const {
  GMP::LineC line;
  const ConfigModelC& config = GetConfig();
  const bool isTrack = config.GetOrientation() == STO::OR_LineStake && config.GetOrientLineStake().IsEmpty();
  if (!isTrack || !m_model.m_tracks.GetLine(line)) return GpsStakeoutControllerC::RetrieveOriLine();
  m_model.SetOriLine(line);
  return true;
}

// ---- offsets

void ShotLayoutControllerC::CalcResults() {
  GpsStakeoutControllerC::CalcResults();
  SDI::PositionC here;
  m_model.CalcOffsetResults(GetMeasured(here) ? &here : nullptr);
}
void ShotLayoutControllerC::RefreshResultControls() {
  GpsStakeoutControllerC::RefreshResultControls();
  if (GetOffsetPage()) GetOffsetPage()->RefreshControls();
}
SeismicOffsetPageDialogC* ShotLayoutControllerC::GetOffsetPage() {
  STO::StakeoutDialogC* dialog = GetStakeDialog();
  return dialog ? dynamic_cast<SeismicOffsetPageDialogC*>(dialog->GetDialogForId(PAGE_App)) : nullptr;
}
void ShotLayoutControllerC::ShowTrackAzimuth() {
  if (GetOffsetPage()) GetOffsetPage()->ApplyAzimuth();
}
void ShotLayoutControllerC::OpenAzimuthCorrection() {
  QTN_ASSERT(AddController(CTL_AzimuthCorrection, std::make_unique<AzimuthCorrectionControllerC>(m_model), true));
}

// ---- zones: questions

ShotLayoutControllerC::AnswerT ShotLayoutControllerC::AskAboutZones(const ZonesT& zones, bool beforeStore) {
  const StringC point = m_model.GetStakePtId();
  StringC text;
  if (zones.size() == 1)
    text.Format(Text(beforeStore ? M_LYT_STORE_IN_ZONE : M_LYT_POINT_IN_ZONE), point, zones[0]->GetDisplayName());
  else
    text.Format(Text(beforeStore ? M_LYT_STORE_IN_ZONES : M_LYT_POINT_IN_ZONES), point, zones.size());
  GUI::MessageDialogC question;
  const int number = beforeStore ? (zones.size() == 1 ? 8001 : 8011) : (zones.size() == 1 ? 8009 : 8010);
  question.SetType(GUI::MessageDialogC::MT_Warning, number);
  question.SetText(text);
  question.SetButtons(0);
  std::map<int, AnswerT> answers{{GUI::FK4, A_ShowZones}, {GUI::FK6, A_Quit}};
  if (beforeStore) {
    question.SetFunctionKey(GUI::FK1, Text(K_LYT_BACK), nullptr);
    question.SetFunctionKey(GUI::FK2, HostText(HOST_Store), nullptr);
    question.SetFunctionKey(GUI::FK3, Text(K_LYT_NEXT_POINT), nullptr);
    answers.insert({{GUI::FK2, A_GoOn}, {GUI::FK3, A_NextPoint}});
  } else {
    question.SetFunctionKey(GUI::FK1, Text(K_LYT_STAKE), nullptr);
    question.SetFunctionKey(GUI::FK2, Text(K_LYT_NEXT_POINT), nullptr);
    answers.insert({{GUI::FK1, A_GoOn}, {GUI::FK2, A_NextPoint}});
  }
  question.SetFunctionKey(GUI::FK4, Text(K_LYT_SHOW_ZONES), nullptr);
  question.SetFunctionKey(GUI::FK6, HostText(HOST_Quit), nullptr);
  const auto answer = answers.find(question.DoModal());
  return answer == answers.end() ? A_Back : answer->second;
}

void ShotLayoutControllerC::ShowZones(int controllerId, const ZoneSetC& set, const ZonesT& zones,
                                      const GMP::Point3DC& place) {
  m_model.m_bZoneCheckSuspended = true;
  const TextTokenT title = controllerId == CTL_StakeInsideZone ? T_LYT_ZONES_AT_POSITION : T_LYT_ZONES_AT_POINT;
  QTN_ASSERT(AddController(controllerId,
                           std::make_unique<ZoneSelectionControllerC>(Text(title), m_model, set, zones, place), true));
}

// A box over a store, or over another page, would be answered for the wrong point.
void ShotLayoutControllerC::TestDesignPoint() {
  if (IsSightToStore()) return;  // this one was tested; the next one is when its turn has come
  m_isDesignTestDue = true;
  m_oDesignPointSubject.Post(0, 0);
}
void ShotLayoutControllerC::CheckDesignPointInZone(int, int) {
  if (!m_isDesignTestDue || IsStoring() || m_isFollowUpDue || GetActiveController() || !IsActive()) return;
  m_isDesignTestDue = false;
  const SDI::PositionC& design = m_model.GetStakePos();
  if (!m_model.m_bZonesInUse || !GetConfig().m_bControlTest || design.GetNumOfDimensions() < 2) return;
  const GMP::Point3DC place = GMP::ToPoint(design);
  const ZoneSetC set = m_model.m_controlZones;
  const ZonesT zones = set.FindContaining(place);
  if (zones.empty()) return;
  switch (AskAboutZones(zones, false)) {
    case A_NextPoint:
      return SkipPoint();
    case A_ShowZones:
      return ShowZones(CTL_ControlInsideZone, set, zones, place);
    case A_Quit:
      Close(GUI::EC_KEY_QUIT);
      return;
    default:
      return;
  }
}

bool ShotLayoutControllerC::MayStoreHere() {
  m_zoneNames.Empty();
  if (!m_model.m_bZonesInUse) return true;
  SDI::PositionC here;
  if (!GetMeasured(here) || !UpdateZonesAround(GMP::ToPoint(here), false)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8002, Text(M_LYT_ZONES_UNKNOWN));
    return false;
  }
  const GMP::Point3DC place = GMP::ToPoint(here);
  const ZoneSetC set = m_model.m_navigationZones;  // the box below lets time pass
  const ZonesT zones = set.FindContaining(place);
  if (zones.empty()) return true;
  for (const ZoneC* zone : zones) m_zoneNames += (m_zoneNames.IsEmpty() ? L"" : L" ") + zone->GetDisplayName();
  switch (AskAboutZones(zones, true)) {
    case A_GoOn:
      return true;
    case A_NextPoint:
      SkipPoint();
      break;
    case A_ShowZones:
      ShowZones(CTL_StakeInsideZone, set, zones, place);
      break;
    case A_Quit:
      Close(GUI::EC_KEY_QUIT);
      break;
    default:
      RefuseMeasurement();
  }
  return false;
}

// ---- store

bool ShotLayoutControllerC::Store() {
  if (IsStoring() || GetMeasState() == GBL::SS_Measuring) return false;
  if (!MayStoreHere()) return false;
  m_stored = {};
  m_isOffsetNoteDue = false;
  if (!GpsStakeoutControllerC::Store()) return false;
  if (GetOffsetPage()) GetOffsetPage()->TakeSlopePoint();
  RecomputeAndRefresh();
  if (!m_zoneNames.IsEmpty()) WriteNote(NOTE_Zones, Shorten(m_zoneNames));
  if (GetConfig().m_bLineWidthReminder) WriteLineWidth();  // who quits on the pages that follow has it, too
  m_isFollowUpDue = true;
  if (!GetController(CTL_PointAveraging)) FollowUp();
  return true;
}

// The note after the store says that the point was moved: nobody is asked for it twice.
bool ShotLayoutControllerC::CheckDifferences() {
  if (GetConfig().GetDelta2DCheck() != STO::Yes) return GpsStakeoutControllerC::CheckDifferences();
  const ABL::DoubleValueC moved = m_model.GetDelta2D();
  m_model.SetDelta2D({});
  const bool isAccepted = GpsStakeoutControllerC::CheckDifferences();
  m_model.SetDelta2D(moved);
  return isAccepted;
}

bool ShotLayoutControllerC::StorePointResults(const ODM::DbPointResultRefC& result) {
  const ConfigModelC& config = GetConfig();
  const ABL::DoubleValueC moved = m_model.GetDelta2D();
  m_isOffsetNoteDue = config.GetPosCheck() == STO::Yes && config.GetDelta2DCheck() == STO::Yes && moved.Valid &&
                      std::abs(moved.Value) > config.GetPosLimit();
  if (result.IsValid()) m_stored = result->GetTechnicalPoint();
  SDI::PositionC here;
  m_storedPlace = GetMeasured(here) ? GMP::ToPoint(here) : GMP::Point3DC();
  return GpsStakeoutControllerC::StorePointResults(result);
}

void ShotLayoutControllerC::WriteNote(int index, const StringC& note) {
  if (!m_stored.IsValid()) return;  // the user has just deleted it
  ABL::WriteToJob(m_stored->GetDatabase(), [&] {
    using AccessorT = ODM::DbTechnicalPointGenResultAccessorC;
    const auto set = index == NOTE_Offset ? &AccessorT::SetComputedAnnotation : &AccessorT::SetPointAnnotation;
    return (AccessorT(m_stored).*set)(index, note.Left(MAX_ANNOTATION).c_str()) == AccessorT::RARC_OK;
  });
}
void ShotLayoutControllerC::WriteLineWidth() { WriteNote(NOTE_LineWidth, MakeLineWidthNote(GetConfig())); }

bool ShotLayoutControllerC::IsReminderDue() const {
  const ConfigModelC& config = GetConfig();
  if (m_model.m_usLineWidthCount == 0) return true;
  if (config.m_unLineWidthReminderBy == LWR_Points)
    return m_model.m_usLineWidthCount >= config.m_usLineWidthReminderPoints;
  return MAT::GetPlanDistance(m_storedPlace, m_model.m_lineWidthPlace) >= config.m_dLineWidthReminderDistance;
}

// First why the point was moved, then the width of the line.
void ShotLayoutControllerC::FollowUp() {
  if (std::exchange(m_isOffsetNoteDue, false)) {
    QTN_ASSERT(
        AddController(CTL_OffsettingAnnotation, std::make_unique<OffsettingAnnotationControllerC>(GetConfig()), true));
    return;
  }
  m_isFollowUpDue = false;
  if (GetConfig().m_bLineWidthReminder && m_storedPlace.HasPlan()) {
    if (IsReminderDue()) {
      m_model.m_usLineWidthCount = 1;
      m_model.m_lineWidthPlace = m_storedPlace;
      QTN_ASSERT(AddController(CTL_DefaultLineWidth, std::make_unique<DefaultLineWidthControllerC>(GetConfig()), true));
      return;
    }
    ++m_model.m_usLineWidthCount;
  }
  m_oDesignPointSubject.Post(0, 0);
}

void ShotLayoutControllerC::OnActiveControllerClosed(int id, int result) {
  GpsStakeoutControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_CONFIG) RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) return;
  if (result == GUI::EC_KEY_CONT) QTN_ASSERT(GetConfig().StoreState());  // a cut must not take it back
  switch (id) {
    case CTL_PointAveraging:
      return FollowUp();
    case CTL_OffsettingAnnotation:
      if (result == GUI::EC_KEY_CONT) WriteNote(NOTE_Offset, MakeOffsetNote(GetConfig()));
      return FollowUp();
    case CTL_DefaultLineWidth:
      WriteLineWidth();
      break;
    case CTL_AzimuthCorrection:
      ShowTrackAzimuth();
      RecomputeAndRefresh();
      break;
    case CTL_StakeInsideZone:
      m_model.m_bZoneCheckSuspended = false;
      m_oRepeatStoreSubject.Post(0, 0);
      break;
    case CTL_ControlInsideZone:
      m_model.m_bZoneCheckSuspended = false;
      m_isDesignTestDue = true;
      break;
    default:
      break;
  }
  m_oDesignPointSubject.Post(0, 0);
}

// ---- zones: where the user walks

void ShotLayoutControllerC::OnNavigationTimer(int, int) {
  SDI::PositionC here;
  if (!m_model.m_bZonesInUse || IsStoring() || !GetMeasured(here)) return;
  const GMP::Point3DC place = GMP::ToPoint(here);
  if (!UpdateZonesAround(place, false)) {
    if (m_warningTicks++ % TICKS_BETWEEN_MESSAGES == 0) GUI::ShowInfo(Text(M_LYT_ZONES_NOT_LOADED));
    return ShowIcon(L"WarningOff");
  }
  const ConfigModelC& config = GetConfig();
  const bool isTested = config.m_bNavigationTest && !m_model.m_bZoneCheckSuspended;
  const ZonesT zones = isTested ? m_model.m_navigationZones.FindContaining(place) : ZonesT();
  MarkZones(zones);
  if (zones.empty()) {
    m_warningTicks = 0;
    return ShowIcon(config.m_bNavigationTest ? nullptr : L"WarningOff");
  }
  if (m_warningTicks++ == 0 && config.m_bNavigationTestMessage) {
    StringC text = Text(I_LYT_IN_ZONES);
    if (zones.size() == 1) text.Format(Text(I_LYT_IN_ZONE), Shorten(zones[0]->GetDisplayName()));
    GUI::ShowInfo(text);
  }
  if (m_warningTicks == TICKS_BETWEEN_MESSAGES) m_warningTicks = 0;
  ShowIcon(L"NoPeg");
}

// The file is read again only after a long way, however few of the zones the map can show.
bool ShotLayoutControllerC::UpdateZonesAround(const GMP::Point3DC& place, bool force) {
  const ConfigModelC& config = GetConfig();
  ZoneSetC& set = m_model.m_navigationZones;
  if (!m_model.m_bZonesInUse) return true;
  const double range = std::max(MIN_RANGE, config.m_dNavigationTestRadius);
  const auto isNear = [&place](const GMP::Point3DC& centre, double radius) {
    return centre.HasPlan() && MAT::GetPlanDistance(centre, place) < PART_OF_RADIUS * radius;
  };
  if (force || !isNear(m_zonesCentre, range) || !set.Covers(place)) {
    MarkZones({});
    if (!set.Load(m_model.m_strZoneCache, WindowS::Around(place, range), config.m_bInnerPolygonZones))
      return set.Covers(place);
    m_zonesCentre = place;
    m_drawnCentre = {};
  }
  if (!isNear(m_drawnCentre, config.m_dNavigationTestRadius)) DrawZones(place);
  return true;
}

void ShotLayoutControllerC::DrawZones(const GMP::Point3DC& centre) {
  GSV::AppDataManagerI* drawing = GetGsvCtrl() ? GetGsvCtrl()->GetViewAppDataManager(GSV::GSV_Plan) : nullptr;
  if (!QTN_ASSERT(drawing)) return;
  ConfigModelC& config = GetConfig();
  const auto find = [&] {
    return m_model.m_navigationZones.FindTouching(WindowS::Around(centre, config.m_dNavigationTestRadius));
  };
  ZonesT zones = find();
  if (zones.size() > config.m_unNavigationTestMaxZones && config.m_dNavigationTestRadius > MIN_RADIUS) {
    const double part = double(config.m_unNavigationTestMaxZones) / double(zones.size());
    config.m_dNavigationTestRadius = std::max(MIN_RADIUS, part * config.m_dNavigationTestRadius);
    GUI::ShowInfo(Text(I_LYT_RADIUS_REDUCED,
                       GUI::Value2String(config.m_dNavigationTestRadius, GUI::ComboLineCtrlC::IC_Distance, true),
                       config.m_unNavigationTestMaxZones));
    m_warningTicks = TICKS_BETWEEN_MESSAGES / 2;  // time to read it before the next one
    zones = find();
  }
  m_drawnCentre = centre;
  MarkZones({});
  drawing->BeginUpdate();
  for (const auto& [zone, item] : m_items) drawing->RemoveAppData(item);
  m_items.clear();
  for (const ZoneC* zone : zones) m_items[zone] = DrawZone(*drawing, *zone, GSV::ADF_NotInExtents);
  drawing->EndUpdate();
}

void ShotLayoutControllerC::MarkZones(const ZonesT& zones) {
  GSV::AppDataManagerI* drawing = GetGsvCtrl() ? GetGsvCtrl()->GetViewAppDataManager(GSV::GSV_Plan) : nullptr;
  const auto paint = [&](const ZoneC* zone, const char* colour) {
    const auto item = m_items.find(zone);
    if (drawing && item != m_items.end()) drawing->UpdateAppData(item->second, colour);
  };
  if (zones == m_marked) return;
  for (const ZoneC* zone : m_marked) paint(zone, ZONE_COLOUR);
  for (const ZoneC* zone : zones) paint(zone, "red");
  m_marked = zones;
}

void ShotLayoutControllerC::ShowIcon(const wchar_t* name) {
  if (m_icon == name || !GetGsvCtrl()) return;
  if (name) GetGsvCtrl()->SetStatusIcon(GUI::GetAppResourceUrl(LYT_APP_ID, StringC(name) + L"_$SCALEFACTOR$.png"));
  GetGsvCtrl()->ShowStatusIcon(name);
  m_icon = name;
}
}

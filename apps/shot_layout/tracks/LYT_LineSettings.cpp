#include "tracks/LYT_LineSettings.h"

#include "LYT_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/SystemState.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "job/Filters.h"
#include "job/Transaction.h"
#include "tracks/LYT_NearestTrack.h"

namespace LYT {
namespace {
using LineT = GUI::ComboLineCtrlC;
enum { CTL_NearestTrack = 1, DLG_LineSettings = 1 };
constexpr double OLDEST_POSITION = 1;  // seconds

struct AskC final : ODM::DbAbortTesterI {
  bool TestAbort() override { return !goOn(); }
  std::function<bool()> goOn = GUI::AskUserToGoOn();
};
}

LineSettingsDialogC::LineSettingsDialogC(ConfigModelC& config) {
  SetTitle(Text(T_LYT_LINE_SETTINGS));
  SetContext(693);
  m_useTrack = AddCheck(Text(P_LYT_USE_TRACK), config.m_bTrackNumberActive);
  m_number = AddText(Text(P_LYT_TRACK_NUMBER), MAX_TRACK_NUMBER, config.m_strTrackNumber);
  m_order =
      AddChoice(Text(P_LYT_POINT_ORDER), {{PO_Rising, HostText(HOST_Forwards)}, {PO_Falling, HostText(HOST_Backwards)}},
                config.m_unTrackPointOrder);
  Group(m_useTrack, m_order);
  for (GUI::BaseCtrlC* line : {m_number, m_order}) EnableWhile(line, [this] { return IsTrackChosen(); });
  auto* remind = AddCheck(Text(P_LYT_REMINDER), config.m_bLineWidthReminder);
  auto* by =
      AddChoice(Text(P_LYT_REMINDER_BY), {{LWR_Points, Text(V_LYT_BY_POINTS)}, {LWR_Distance, Text(V_LYT_BY_DISTANCE)}},
                config.m_unLineWidthReminderBy);
  auto* points = AddNumber(
      LineT::IC_Int, Text(P_LYT_REMINDER_POINTS), 1, 20,
      [&config] { return double(config.m_usLineWidthReminderPoints); },
      [&config](double value) { config.m_usLineWidthReminderPoints = uint16_t(value); });
  auto* distance = AddLength(Text(P_LYT_REMINDER_DISTANCE), 1, 1000, config.m_dLineWidthReminderDistance);
  Group(remind, distance);
  EnableWhile(by, [=] { return remind->IsChecked(); });
  const auto isBy = [=](int kind) {
    return remind->IsChecked() && by->GetComboBoxInputCtrl()->GetSelectedId() == kind;
  };
  ShowWhile(points, [=] { return isBy(LWR_Points); });
  ShowWhile(distance, [=] { return isBy(LWR_Distance); });
}

void LineSettingsDialogC::OnChildFocusGot(int ctrlId) {
  SettingsPageC::OnChildFocusGot(ctrlId);
  if (!GetController() || !GetController()->HasFunctionKey(GUI::FK3)) return;
  GetController()->EnableFunctionKey(GUI::FK3, ctrlId == m_number->GetId());
  GetController()->RefreshFunctionKeys();
}
StringC LineSettingsDialogC::GetTrackNumber() const { return m_number->GetStringInputCtrl()->GetString(); }
unsigned LineSettingsDialogC::GetPointOrder() const {
  return unsigned(m_order->GetComboBoxInputCtrl()->GetSelectedId());
}
void LineSettingsDialogC::ShowTrackNumber(const StringC& number) {
  m_number->GetStringInputCtrl()->SetString(number);
  FocusTrackNumber();
}

LineSettingsControllerC::LineSettingsControllerC(ShotLayoutModelC& model)
    : m_model(model),
      m_page(AddDialog(DLG_LineSettings, std::make_unique<LineSettingsDialogC>(*model.GetConfigModel()), true)) {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, StringC(), nullptr);
  if (!ABL::SystemStateC::Instance()->Query1()) return;
  std::shared_ptr<ABL::BusinessI> business;
  ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_GNSS_POSITION, business);
  m_poGpsPosHelper = std::dynamic_pointer_cast<ABL::GpsPositionHelperI>(business);
  if (m_poGpsPosHelper) SetFunctionKey(GUI::FK3, Text(K_LYT_NEAREST), this, false);
}
LineSettingsControllerC::~LineSettingsControllerC() {
  if (m_poGpsPosHelper) m_poGpsPosHelper->Stop();
}

void LineSettingsControllerC::OnControllerActivated() {
  if (m_poGpsPosHelper) {
    m_onPosition.Attach(m_poGpsPosHelper->GetSubject());
    m_poGpsPosHelper->Start();
  }
  ControllerC::OnControllerActivated();
}
void LineSettingsControllerC::OnGpsPositionEvent(int event, int arg) {
  SDI::GPSMeasDataC data;
  m_positionTime.reset();
  if (m_poGpsPosHelper->GetPosition(uint16_t(event), arg, m_position, data))
    m_positionTime = BSS::ClockC::Instance().Tick();
}

bool LineSettingsControllerC::LoadTrackPoints() {
  if (!m_page->IsTrackChosen()) return m_model.m_tracks.Clear(), true;
  const StringC number = m_page->GetTrackNumber();
  const std::vector<ODM::DbDatabaseC*> jobs = m_model.GetTrackJobs();
  if (number.IsEmpty()) {
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, Text(P_LYT_TRACK_NUMBER));
  } else if (QTN_ASSERT(!jobs.empty())) {
    const GUI::BusyC busy;
    auto result = TracksC::TR_NoPoints;
    for (const bool withPegs : {false, true}) {  // a job of yesterday may have nothing else
      for (size_t i = 0; i < jobs.size() && result == TracksC::TR_NoPoints; ++i) {
        result = m_model.m_tracks.Load(*jobs[i], number, m_page->GetPointOrder(), withPegs);
        if (result == TracksC::TR_Ok) return m_model.m_oStakeJobHelper.AttachDatabase(jobs[i]);
      }
    }
    if (result == TracksC::TR_NoPoints)
      GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8012, Text(M_LYT_NO_TRACK_POINTS, number));
  }
  m_page->FocusTrackNumber();
  return false;
}

void LineSettingsControllerC::OnF1Pressed() {
  if (!LoadTrackPoints() || !m_page->ConfirmInput()) return;
  m_model.m_usLineWidthCount = 0;
  m_page->UpdateData();
  const GUI::BusyC busy;
  if (!m_model.LoadControlZones()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8002, Text(M_LYT_ZONES_NOT_LOADED));
    return;
  }
  Close(GUI::EC_KEY_CONT);
}

bool LineSettingsControllerC::FindNearestPoint(const SDI::PositionC& here) {
  using PointT = ODM::DbTechnicalPointC;
  std::pair closest{true, std::numeric_limits<double>::infinity()};  // pegs come after the points to stake
  for (ODM::DbDatabaseC* job : m_model.GetTrackJobs()) {
    ABL::TransactionManagerC reading(job);
    try {
      reading.Begin(false);
      ODM::DbTechPointStatusFilterC present(0, PointT::TS_Deleted | PointT::TS_Filtered);
      ODM::DbTechPointCoordinateClassFilterC stakeable(SDI::PositionC::CCF_All & ~SDI::PositionC::CCF_Reference);
      ODM::DbTechPointDistanceFilterC near(here, 0);
      const ODM::DbTechnicalPointFilterListC filter{&present, &stakeable, &near};
      const ODM::DbTechnicalPointSortCriterionC byDistance(false, 4);
      AskC user;
      ODM::DbTechnicalPointIteratorC it;
      ODM::DbTechnicalPointExtentC(*job).Select(it, &filter, &byDistance, &user);
      bool isThere = it.First();
      while (isThere && IsStakeoutResult(it.GetCurrent())) isThere = it.Next();
      GMP::Point3DC place;
      if ((isThere || it.First()) &&
          ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(it.GetCurrent(), place, false)) {
        const std::pair distance{!isThere, MAT::GetPlanDistance(place, GMP::ToPoint(here))};
        if (distance < closest) closest = distance, m_model.m_strNearestPointId = it.GetCurrent()->GetPointId();
      }
      const bool isStopped = !user.goOn();
      reading.End();
      if (isStopped) return false;
    } catch (const ODM::DbErrorC& error) {
      reading.HandleError(error);
      return false;
    }
  }
  if (!m_model.m_strNearestPointId.IsEmpty()) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8018, Text(M_LYT_NO_NEAREST_POINT));
  return false;
}

void LineSettingsControllerC::OnF3Pressed() {
  m_model.m_strNearestPointId.Empty();
  const auto age = [this] {
    return std::chrono::duration<double>(BSS::ClockC::Instance().Tick() - *m_positionTime).count();
  };
  if (!m_positionTime || age() >= OLDEST_POSITION) return GUI::ShowInfo(Text(I_LYT_NO_POSITION));
  SDI::PositionC here = m_position;
  try {
    CVT::ConverterC().ToLocalGrid(here);
  } catch (const CVT::ErrorC& error) {
    GUI::ShowHostMessage(CVT::ErrorC::ToMessageNumber(error.GetErrorCode()));
    return;
  }
  if (!FindNearestPoint(here)) return;
  RemoveController(CTL_NearestTrack);
  QTN_ASSERT(AddController(CTL_NearestTrack, std::make_unique<NearestTrackControllerC>(m_model), true));
}
void LineSettingsControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_NearestTrack && result == GUI::EC_KEY_CONT)
    m_page->ShowTrackNumber(m_model.GetConfigModel()->m_strTrackNumber);
}
}

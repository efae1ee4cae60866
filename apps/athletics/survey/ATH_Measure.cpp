#include "survey/ATH_Measure.h"

#include "ATH_Texts.h"
#include "app/HostNumbers.h"
#include "gui/ComboLine.h"
#include "gui/Inputs.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "map/ATH_Map.h"
#include "measure/IdGenerator.h"

namespace ATH {
namespace {
constexpr int DID_MeasureDlg = 1, MSG_NotSent = 8605, MSG_SentAlready = 8606, MSG_BadId = 8608;
constexpr int FINE_DECIMALS = 3, FINE_MS = 10000;
using LineT = GUI::ComboLineCtrlC;
using BoxT = GUI::MessageDialogC;
}

bool CheckAthleteId(TBL::MeasurementC& measurement) {
  if (measurement.IsPointIdEmpty()) return false;
  const std::wstring& id = measurement.GetSurveyModel()->GetPointId().str();
  if (std::none_of(id.begin(), id.end(), [](wchar_t c) { return c == L',' || c < L' '; })) return true;
  GUI::ShowMessage(BoxT::MT_Error, MSG_BadId, Text(M_ATH_BAD_ATHLETE_ID));
  return false;
}

bool SendAndLog(AppModelC& model, const StringC& done, bool& isLogged) {
  const bool isSent = model.SendMark();
  if (!isSent) {
    StringC text = Text(M_ATH_UNABLE_SEND_TO_INTERFACE);
    if (model.GetConfig().Connection == CT_DeviceByName)
      text.Format(Text(M_ATH_UNABLE_SEND_TO_DEVICE_NAME), model.GetConfig().DeviceName);
    if (!model.GetConfig().IsLogWritten) return GUI::ShowMessage(BoxT::MT_Error, MSG_NotSent, text), false;
    if (!GUI::Ask(MSG_NotSent, text + L" " + Text(M_ATH_KEEP_UNSENT))) return false;
  } else {
    GUI::ShowInfo(done);
  }
  isLogged = model.LogMark();
  model.StoreCurrentMark();
  model.SetState(isSent ? AppModelC::MS_Sent : AppModelC::MS_Measuring);
  return true;
}

void ProposeNextAthlete(TBL::SurveyModelC& survey) {
  StringC next;
  if (ABL::IdGeneratorC::Increment(survey.GetPointId(), next)) survey.SetPointId(next, false);
}

// The mark, and below it the one before.
class MeasureTextPageC : public GUI::StandardDialogC {
 public:
  MeasureTextPageC(AppModelC* model, std::unique_ptr<LineT> athlete) : m_model(model) {
    const StringC caption = Text(model->GetEvent() == EV_LongJump ? P_ATH_MEAS_DIST_JUMPED : P_ATH_MEAS_DIST_EVENT);
    athlete->SetId(uxId);
    athlete->SetCaption(Text(L_ATH_MEAS_ATHLETEID));
    AddCtrl(std::move(athlete));
    GUI::AddOutput(*this, LineT::IC_Distance, caption)->SetId(uxDist);
    GUI::AddOutput(*this, LineT::IC_String, Text(P_ATH_EVENT_TIME))->SetId(uxTimeStamp);
    m_sent = AddCtrl(std::make_unique<GUI::TextCtrlC>());
    m_sent->SetId(uxSent);
    AddCtrl(std::make_unique<GUI::TextCtrlC>(1))->SetText(Text(P_ATH_MEAS_PREV));
    GUI::AddOutput(*this, LineT::IC_String, Text(L_ATH_MEAS_ATHLETEID))->SetId(uxId2);
    GUI::AddOutput(*this, LineT::IC_Distance, caption)->SetId(uxDist2);
    GUI::AddOutput(*this, LineT::IC_String, Text(P_ATH_EVENT_TIME))->SetId(uxTimeStamp2);
    m_icon = AddCtrl(std::make_unique<GUI::ImageCtrlC>());  // last: the mark that was sent needs the room above
    QTN_ASSERT(Group(uxId, uxTimeStamp));
    QTN_ASSERT(Group(uxId2, uxTimeStamp2));
    m_onState.Attach(model->GetSubject());
  }

  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    const AppModelC::MarkData &mark = m_model->GetCurrentMark(), &saved = m_model->GetSavedMark();
    ShowMark(mark, uxDist, uxTimeStamp);
    ShowMark(saved, uxDist2, uxTimeStamp2);
    GetCtrlAs<LineT>(uxId2)->GetStringInputCtrl()->SetString(saved.Athlete);
    const bool isSent = m_model->GetState() == AppModelC::MS_Sent && !saved.IsEmpty();
    m_icon->SetHidden(!isSent);
    m_sent->SetHidden(!isSent);
    m_sent->SetText(Text(saved.Mark > 0 ? I_ATH_MEASURE_ALREADY_SENT : I_ATH_FOUL_ALREADY_SENT));
    m_icon->SetImage(GUI::GetAppResourceUrl(
        ATH_APP_ID, saved.Mark > 0 ? L"EventValid_$SCALEFACTOR$.png" : L"EventFoul_$SCALEFACTOR$.png"));
  }
  void SetFine(bool fine) {
    m_isFine = fine;
    RefreshControls();
  }
  bool IsFine() const { return m_isFine; }

 private:
  enum LineIdT { uxId = 1, uxDist, uxTimeStamp, uxSent, uxId2, uxDist2, uxTimeStamp2 };

  void ShowMark(const AppModelC::MarkData& mark, int distanceId, int timeId) {
    const int decimals = m_isFine ? FINE_DECIMALS : m_model->GetDecimals();
    auto* distance = GetCtrlAs<LineT>(distanceId)->GetDistanceInputCtrl();
    distance->SetDecimalPlaces(decimals);
    if (mark.Mark > 0)
      distance->SetValue(TruncateMark(mark.Mark, decimals));
    else
      distance->SetEmpty();
    auto* time = GetCtrlAs<LineT>(timeId)->GetStringInputCtrl();
    time->SetString(mark.Time > 0 ? GUI::Date2String(mark.Time) + L" " + GUI::Time2String(mark.Time) : StringC());
  }

  Ptr<AppModelC> m_model;
  GUI::ImageCtrlC* m_icon;
  GUI::TextCtrlC* m_sent;
  bool m_isFine = false;
  OBS::ObserverC m_onState{[this](int, int) { RefreshControls(); }};
};

MeasureControllerC::MeasureControllerC(AppModelC* model) : MeasuringControllerC(model, L"1") {
  constexpr std::array<TextTokenT, EV_LongJump> titles = {P_ATH_THROW_DISCUS, P_ATH_THROW_HAMMER, P_ATH_THROW_SHOT_PUTT,
                                                          P_ATH_THROW_JAVELIN, P_ATH_LONG_JUMP};
  auto dialog = std::make_unique<GUI::TabbedDialogC>();
  dialog->SetTitle(Text(titles.at(size_t(model->GetEvent() - 1))));
  m_page =
      dialog->AddPage(std::make_unique<MeasureTextPageC>(model, CreateLine(ABL::LINE_POINT_ID)), Text(TT_ATH_MEASURE));
  dialog->SetMapCtrl(std::make_unique<GsvCtrlC>(model));
  QTN_ASSERT(AddDialog(DID_MeasureDlg, std::move(dialog), true));
  SetFunctionKey(GUI::FK2, HostText(HOST_Distance), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK5, Text(K_ATH_FOUL), this);
  SetFunctionKey(GUI::SHFK2, HostText(HOST_Previous), this);
  SetFunctionKey(GUI::SHFK3, Text(K_ATH_SAVE), this);
  SetFunctionKey(GUI::SHFK4, Text(K_ATH_FINE), this);
  m_onFineTimer.Attach(m_fineTimer.GetSubject());
}

void MeasureControllerC::OnShown() {  // the settings may be others now
  const auto state = GetAppModel().GetState();
  const bool isOfThrow = state == AppModelC::MS_Ready || state == AppModelC::MS_NoMark;
  if (isOfThrow && m_radius != GetRadius()) TakeMark(GetAppModel().GetPlace());
  SetResultsKey(GUI::SHFK5);
  m_page->RefreshControls();
}

void MeasureControllerC::OnControllerClosed(int result) {
  SetFine(false);
  MeasuringControllerC::OnControllerClosed(result);
}

void MeasureControllerC::OnOperationDistEvent(int event, int op) {
  if (event == ABL::OE_Start && op == OPERATION_Distance) {
    GetAppModel().SetMark({}, -1, NO_MARK, {});
    GetAppModel().SetState(AppModelC::MS_Measuring);
  }
  MeasuringControllerC::OnOperationDistEvent(event, op);
}

void MeasureControllerC::OnDistance(const GMPEx::Point& place) {
  m_time = BSS::ClockC::Instance().Now();
  TakeMark(place);
}

void MeasureControllerC::TakeMark(const GMPEx::Point& place) {
  const double mark = GetAppModel().ComputeMark(place);
  const bool isMark = mark > 0;
  m_radius = GetRadius();
  GetAppModel().SetMark(GetSurveyModel()->GetPointId(), isMark ? m_time : -1, isMark ? mark : NO_MARK, place);
  GetAppModel().SetState(isMark ? AppModelC::MS_Ready : AppModelC::MS_NoMark);
}

bool MeasureControllerC::Store() {
  if (!(GetAppModel().GetCurrentMark().Mark > 0)) {  // none, or a foul that could not be sent
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  return Send(AppModelC::MS_Valid, Text(I_ATH_MEASURE_SEND_OK));
}

void MeasureControllerC::OnF5Pressed() {
  if (!IsSightComing()) Send(AppModelC::MS_Foul, Text(I_ATH_FOUL_SENT_OK));
}

bool MeasureControllerC::Send(AppModelC::StateT state, const StringC& done) {
  AppModelC& model = GetAppModel();
  if ((IsMeasuring() && GetMeasState() != TBL::SS_Tracking) || !CheckAthleteId(*this)) return false;
  const StringC athlete = GetSurveyModel()->GetPointId();
  const bool isSentAlready = model.GetState() == AppModelC::MS_Sent &&
                             (state == AppModelC::MS_Valid || model.GetSavedMark().Athlete == athlete);
  if (isSentAlready && !AskQuestion(Text(M_ATH_MEASURE_SENT), MSG_SentAlready)) return false;
  model.SetAthlete(athlete);
  model.SetState(state);
  bool isLogged = true;
  if (!SendAndLog(model, done, isLogged)) return false;
  m_isFormerSent = model.GetState() == AppModelC::MS_Sent;
  ProposeNextAthlete(*GetSurveyModel());
  ForgetDistance();
  m_isUnsaved = false;
  TellLog(isLogged);
  return true;
}

void MeasureControllerC::OnSHF2Pressed() {
  if (IsSightComing() || IsMeasuring() || GetAppModel().GetSavedMark().IsEmpty())
    return;  // that mark would get the former athlete
  GetAppModel().RestoreSavedMark();
  GetSurveyModel()->SetPointId(GetAppModel().GetCurrentMark().Athlete, false);
  GetAppModel().SetState(m_isFormerSent ? AppModelC::MS_Sent : AppModelC::MS_Ready);
}

void MeasureControllerC::OnSHF3Pressed() {
  if (IsSightComing() || IsMeasuring() || !IsMark(GetAppModel().GetCurrentMark().Mark) || !CheckAthleteId(*this))
    return;
  GetAppModel().SetAthlete(GetSurveyModel()->GetPointId());
  TellLog(GetAppModel().LogMark());
}

void MeasureControllerC::OnSHF4Pressed() { SetFine(!m_page->IsFine()); }

void MeasureControllerC::SetFine(bool fine) {
  SetFunctionKey(GUI::SHFK4, Text(fine ? K_ATH_COARS : K_ATH_FINE), this);
  RefreshFunctionKeys();
  if (fine)
    m_fineTimer.Start(FINE_MS, false);
  else
    m_fineTimer.Stop();
  m_page->SetFine(fine);
}
}

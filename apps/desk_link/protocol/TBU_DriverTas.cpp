#include "protocol/TBU_DriverTas.h"

#include "TBU_Texts.h"
#include "app/CoveredApps.h"
#include "app/Helpers.h"
#include "app/SystemState.h"
#include "base/Zeta.h"
#include "brannlib/files/Encoding.h"
#include "gui/Unattended.h"
#include "job/TBU_DbHelper.h"
#include "job/TBU_ProjectFile.h"
#include "measure/Setup.h"
#include "protocol/TBU_Communicator.h"

namespace TBU {
namespace {
using ABL::SystemStateC;
constexpr int PING_MS = 3000, BUSY_MS = 500;
constexpr double SAME_HEIGHT = 1e-5, SAME_ANGLE = 1e-9;

// Measurements for a station, which are no points.
bool IsConnectionType(const StringC& type) {
  return type == L"Anschluss" || type == L"AnschlussLage" || type == L"AnschlussHoehe";
}

std::pair<StringC, StringC> SplitAtComma(const std::string& text) {
  const size_t comma = text.find(',');
  if (comma == std::string::npos) return {IO::DecodeText(text), {}};
  return {IO::DecodeText(text.substr(0, comma)), IO::DecodeText(text.substr(comma + 1))};
}
}

DriverTasC::DriverTasC(DeskLinkModelC& model) : DriverCommonC("Project"), m_model(model) {
  m_onNoAnswer.Attach(m_answerTimer.GetSubject());
  m_onNoPing.Attach(m_pingTimer.GetSubject());
}

void DriverTasC::Connect() { Open(Net::TransportT::TcpClient, m_model.GetConfig().ProjectPort); }

void DriverTasC::ConnectNow() {
  Close();
  OnLink(false);
  Connect();
}

// ---- registration

void DriverTasC::OnLink(bool isConnected) {
  m_pingTimer.Stop();
  SetRegistered(false);
  if (!isConnected) return;
  m_pingTimer.Start(PING_MS, false);  // who doesn't answer gets a new connection
  Ask(L"Ping", [this](const std::string& answer) {
    if (answer == "OK") Register();
  });
}

void DriverTasC::Register() {
  m_pingTimer.Stop();
  for (const wchar_t* line :
       {L"TBUProjectAdmin(YES)", L"ClientLink(yes,\"Vireo\",yes)", L"DeviceDriver(Polar,\"VIREO_TPS\")",
        L"DeviceDriver(GNSS,\"VIREO_GNSS\")", L"CADSERVER(DOT)"})
    SendMessage(line);
  if (!m_model.GetProjectInfo().JobName.IsEmpty()) SwitchNoticesOn();  // the link was lost for a while
  SetRegistered(true);
}

void DriverTasC::SwitchNoticesOn() {
  for (const wchar_t* line :
       {L"DOTNOTIFICATION(YES)", L"DotQuery(yes)", L"PROGRAMNOTIFICATION(YES)", L"getinformation(projektattribute)",
        L"AxisNotification(yes)", L"GetInformation(PROJEKT)"})
    SendMessage(line);
}

void DriverTasC::SetRegistered(bool registered) {
  if (!registered) {
    m_isOpening = false;
    GiveUp();
  }
  if (std::exchange(m_isRegistered, registered) != registered) GetSubject().Notify(registered ? LE_Connected : LE_Lost);
}

// ---- questions: one after the other

void DriverTasC::Ask(const StringC& text, std::function<void(const std::string&)> done, int waitMs) {
  m_questions.push_back({text, std::move(done), waitMs});
  if (m_questions.size() == 1) AskNext();
}

void DriverTasC::AskNext() {
  if (m_questions.empty()) return;
  m_answerTimer.Start(m_questions.front().waitMs, false);
  SendMessage(m_questions.front().text);
}

void DriverTasC::OnAnswer(const std::string& answer) {
  m_answerTimer.Stop();
  if (m_questions.empty()) return;
  const auto done = std::move(m_questions.front().done);
  m_questions.pop_front();
  AskNext();
  done(answer);
}

void DriverTasC::EndWait(bool result) {
  if (const DoneT done = std::exchange(m_waiting, nullptr)) done(result);
}

void DriverTasC::GiveUp() {
  m_answerTimer.Stop();
  for (const QuestionS& question : std::exchange(m_questions, {})) question.done({});
  EndWait(false);
}

void DriverTasC::AskBusy(DoneT done) {
  Ask(
      L"DialogState", [done](const std::string& answer) { done(answer == "BUSY"); }, BUSY_MS);
}

void DriverTasC::OpenProject(const StringC& file, const StringC& job, DoneT done) {
  m_waiting = [this, job, done](bool isOpen) {
    if (isOpen) {
      m_model.GetProjectInfo().JobName = job;
      m_openFile = {};
      SwitchNoticesOn();
    }
    done(isOpen);
  };
  Ask(L"PROJECT(OPEN," + file + L")", [this](const std::string& answer) {
    if (answer != "OK") EndWait(false);
  });
}

void DriverTasC::CloseProject(DoneT done) {
  const auto ignore = [](const std::string&) {};
  m_waiting = std::move(done);
  Ask(L"DOTNOTIFICATION(NO)", ignore);
  Ask(L"PROGRAMNOTIFICATION(NO)", ignore);
  Ask(L"PROJECT(CLOSE)", [this](const std::string& answer) {
    if (answer != "OK") EndWait(answer == "NOPROJECT");
  });
}

bool DriverTasC::NotifyPointSelected(const StringC& name) {
  return SendMessage(L"CADSELECTIONANSWER(DOT," + name + L")");
}

// ---- lines of Tabuloplan

// NAME(parameters), NAME=value, or an answer. The last bracket ends the parameters: names may have some too.
void DriverTasC::HandleLine(const std::string& line) {
  if (!line.starts_with("DOTNOTIFICATION(")) StorePoints();  // what comes next may be about them
  const size_t open = line.find('('), close = line.rfind(')'), equals = line.find('=');
  if (equals < open) {
    const std::string name = line.substr(0, equals), value = line.substr(equals + 1);
    if (name == "PROJEKT") return TakeProject(IO::DecodeText(value));
    if (name != "PROJEKTATTRIBUTE") return;
    const auto project = XmlC::FromText(value);
    if (!project) return;
    const XmlC* attributes = project->GetTag() == "Attribute" ? &*project : project->Find("Attribute");
    if (!attributes) return;
    m_model.GetProjectInfo().PositionSystem = attributes->GetText("BEZUGLAGESYSTEM").value_or(StringC());
    m_model.GetProjectInfo().HeightSystem = attributes->GetText("BEZUGHOEHENSYSTEM").value_or(StringC());
  } else if (open != std::string::npos) {
    HandleNotice(line.substr(0, open), close > open && close != std::string::npos
                                           ? line.substr(open + 1, close - open - 1)
                                           : line.substr(open + 1));
  } else if (line == "CLIENTLINK") {
    GetSubject().Notify(LE_ToFront);
  } else if (line == "AXISNOTIFICATION") {
    TakeAxis({});
  } else {
    if (line == "NOPROJECT") {
      m_model.GetProjectInfo().JobName = {};
      EndWait(true);
    }
    OnAnswer(line);
  }
}

void DriverTasC::HandleNotice(const std::string& name, const std::string& parameters) {
  if (name == "PROJECTCHANGED") {
    m_isOpening = parameters == "OPEN";
    if (parameters == "CLOSED") m_model.GetProjectInfo().JobName = {};  // what is opened there now is another one
    if (parameters == "OPENED" && !m_waiting) SendMessage(L"GetInformation(PROJEKT)");  // by the user there: which?
    if (parameters == "OPENED" || parameters == "CLOSED") EndWait(true);
    return;
  }
  if (m_isOpening) return;  // the whole project is being told: the file has it
  // Another job may be the working one by now: then its points are not those of the project.
  const bool isOfJob = m_model.GetProjectInfo().JobName == DbHelperC::GetJobName();
  if (name == "DOTQUERY") return OnPointQuery(isOfJob ? parameters : "");
  if (name.starts_with("DOT") && !isOfJob) return;
  if (name == "DOTNOTIFICATION") return OnPointNotice(parameters);
  if (name == "PROGRAMNOTIFICATION") {
    CommunicatorC& links = m_model.GetCommunicator();
    const bool isSurveying = links.GetDriverTps().IsServed() || links.GetDriverGps().IsServed();
    if (isSurveying && !isOfJob) return GetSubject().Notify(LE_OtherProject);
    return OnProgramNotice(parameters);
  }
  if (name == "AXISNOTIFICATION") return TakeAxis(parameters);
  if (name == "DOTRENAMED") {
    const auto names = SplitAtComma(parameters);
    ABL::EditBeneath(TBU_APP_ID, [&names] { DbHelperC::RenamePoint(names.first, names.second); });
  } else if (name == "CADSHOW") {
    const auto [kind, point] = SplitAtComma(parameters);
    if (kind != L"DOT") return;
    m_model.ShownPoint = point;
    GetSubject().Notify(LE_ShowPoint);
  } else if (name == "CADSELECTION" && parameters == "DOT") {
    m_model.IsPointWanted = true;
    GetSubject().Notify(LE_SelectPoint);
  }
}

// The user may have closed the project of the job and opened it again, or another one after a new start of Tabuloplan,
// which tells no closing.
void DriverTasC::TakeProject(const StringC& file) {
  StringC& openJob = m_model.GetProjectInfo().JobName;
  if (file.IsEmpty()) return void(openJob = {});
  if (!openJob.IsEmpty() && m_openFile.IsEmpty()) m_openFile = file;  // the first answer has its way to write the path
  if (!(file == m_openFile)) openJob = {};
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job || !openJob.IsEmpty() || !(FindProjectFile(*job) == file)) return;
  openJob = DbHelperC::GetJobName();
  m_openFile = file;
}

void DriverTasC::OnPointNotice(const std::string& text) {
  const auto point = XmlC::FromText(text);
  if (point && point->GetTag() == "Punkt") m_points.push_back(ReadPoint(*point));
}

// Thousands, one by one, would hold up the screen. One that cannot be stored doesn't stop the others.
void DriverTasC::StorePoints() {
  const auto points = std::exchange(m_points, {});
  if (points.empty()) return;
  const auto storeAll = [&points] {
    const GUI::UnattendedC silent(0);
    return points.size() > 1 && DbHelperC::StorePoints(points);
  };
  const bool wasOfJob = TBL::STP::SetupHelperC::IsStationOfJob();
  ABL::EditBeneath(TBU_APP_ID, [&] {
    if (storeAll()) return;
    for (const PointInfoC& point : points) DbHelperC::StorePoints({point});
  });
  if (wasOfJob && !TBL::STP::SetupHelperC::IsStationOfJob()) FollowStation(points);
}

// The desk has corrected the point on which the instrument stands. It sends no new station for a height.
void DriverTasC::FollowStation(const std::vector<PointInfoC>& points) {
  const StringC id = TBL::STP::SetupHelperC::GetStationId();
  SetupInfoC& station = m_model.GetSetupInfo();
  if (station.IsWaiting || std::ranges::find(points, id, &PointInfoC::m_strName) == points.end()) return;
  station = {.StationId = id, .InstrumentHeight = GMP::NaN(), .IsWaiting = true};
  GetSubject().Notify(LE_Station, SystemStateC::MS_Tps);
  station.IsWaiting = false;  // without a survey: the instrument may stand elsewhere when one begins
}

void DriverTasC::OnPointQuery(const std::string& text) {
  const auto point = DbHelperC::GetPoint(IO::DecodeText(text));
  SendMessage(L"DotQueryAnswer(" + (point ? WritePoint(*point, m_model.GetProjectInfo()) : StringC()) + L")");
}

void DriverTasC::TakeAxis(const std::string& text) {
  auto& line = m_model.GetProjectInfo().Axis;
  line.reset();
  const auto axis = text.empty() ? std::nullopt : XmlC::FromText(text);
  const XmlC* node = !axis ? nullptr : axis->GetTag() == "Achse" ? &*axis : axis->Find("Achse");
  if (node) {
    const auto end = [node](const std::string& name) {
      return GMP::Point3DC(DbHelperC::RemoveZone(node->GetNumber(name + "/Y")), node->GetNumber(name + "/X"), 0);
    };
    const GMP::Point3DC from = end("Anfang"), to = end("Ende");
    if (std::isfinite(from.GetX() + from.GetY() + to.GetX() + to.GetY())) line.emplace(from, to);
  }
  GetSubject().Notify(LE_Axis);
}

// ---- what the measuring programs of Tabuloplan do

void DriverTasC::OnProgramNotice(const std::string& text) {
  const auto program = XmlC::FromText(text);
  if (!program || program->GetTag() != "Programm") return;
  const StringC name = program->GetAttribute("Name").value_or(StringC());
  if (name == L"Polar") {
    GetSubject().Notify(LE_Program, SystemStateC::MS_Tps);
    if (TakeStation(*program)) return;
    if (const XmlC* measurement = program->FindLast("Messung")) TakeMeasurement(*measurement, SystemStateC::MS_Tps);
  } else if (name == L"GNSS") {
    GetSubject().Notify(LE_Program, SystemStateC::MS_Gps);
    if (const XmlC* measurement = program->FindLast("GNSSPunkt")) TakeMeasurement(*measurement, SystemStateC::MS_Gps);
  }
}

// False: it is the one in force, or the one that waits already. One that the job has elsewhere by now is set up anew,
// and the notice may be about the distance that was measured from there.
bool DriverTasC::TakeStation(const XmlC& program) {
  const SetupInfoC station{.StationId = program.GetText("Kennzeichen").value_or(StringC()),
                           .InstrumentHeight = program.GetNumber("Instrumentenhoehe"),
                           .Orientation = ZETA::ConvertAngle(program.GetNumber("Werte/Orientierung"), 1, 0),
                           .IsWaiting = true};
  if (station.StationId.IsEmpty()) return false;
  const auto isSame = [&station](const StringC& id, double height, double orientation) {
    const double rise = station.InstrumentHeight - height,
                 turn = std::remainder(station.Orientation - orientation, 2 * ZETA::PI);
    return id == station.StationId && (!std::isfinite(station.InstrumentHeight) || std::abs(rise) < SAME_HEIGHT) &&
           (!std::isfinite(station.Orientation) || std::abs(turn) < SAME_ANGLE);
  };
  SetupInfoC& known = m_model.GetSetupInfo();
  TPI::InstrumentSetupC setup;
  const auto isInForce = [&](const StringC& id) {
    return isSame(id, double(setup.GetInstrumentHeight()), setup.GetHzOrientationCorr());
  };
  const bool isKnown =
      known.IsWaiting ? isSame(known.StationId, known.InstrumentHeight, known.Orientation)
                      : setup.Get() && (isInForce(setup.GetStationId()) ||
                                        isInForce(TBL::STP::SetupHelperC::GetStationId()));  // its point was renamed
  if (isKnown && (known.IsWaiting || TBL::STP::SetupHelperC::IsStationOfJob())) return false;
  known = station;
  GetSubject().Notify(LE_Station, SystemStateC::MS_Tps);
  return !isKnown || !m_model.GetTpsSurveyModel()->GetMeasData().IsSlopeDistValid();
}

void DriverTasC::TakeMeasurement(const XmlC& measurement, int system) {
  const auto id = measurement.GetText("Kennzeichen");
  const bool isPoint = id && !IsConnectionType(measurement.GetText("Messungstyp").value_or(StringC()));
  // Another survey in front keeps the height of its pole: the point is stored with HeightToStore all the same.
  const ABL::SurveyModelC* front = ABL::SurveyModelC::GetActive();
  const bool isFree = !front || front == m_model.GetTpsSurveyModel() || front == m_model.GetGpsSurveyModel();
  if (system == SystemStateC::MS_Tps) {
    if (id) m_model.GetTpsSurveyModel()->SetPointId(*id);
    const double height = m_model.HeightToStore = measurement.GetNumber("Reflektorhoehe");
    TPI::MeasConfigC config;
    if (isFree && std::isfinite(height) && config.Get()) {
      config.SetReflectorHeight(float(height));
      config.Activate();
    }
  } else {
    if (id) m_model.GetGpsSurveyModel()->SetPointId(*id);
    const double height = m_model.HeightToStore = measurement.GetNumber("Antennenhoehe");
    if (isFree && std::isfinite(height)) m_model.GetGpsSurveyModel()->SetAntennaHeight(float(height));
  }
  GetSubject().Notify(isPoint ? LE_Store : LE_Connection, system);
}
}

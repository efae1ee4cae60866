#include "protocol/TBU_DriverTps.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "base/Zeta.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_Files.h"
#include "geometry/Mat.h"
#include "measure/Business.h"

namespace TBU {
namespace {
using ABL::SystemStateC;
using DataT = TPI::MeasDataC;

const std::map<std::string, int> s_reflectors = {{"360", 3},     {"FOLIE", 7},   {"SCAN", 11}, {"MINI", 4},
                                                 {"MINI0MM", 5}, {"MINI360", 6}, {"RL", 1},    {"RUND", 2}};

const std::map<std::string, int> s_measurements = {{"HZ;", LE_MeasureHz},
                                                   {"VZ;", LE_MeasureV},
                                                   {"VZ;SD;", LE_MeasureVDistance},
                                                   {"HZ;VZ;", LE_MeasureHzV},
                                                   {"HZ;VZ;SD;", LE_MeasureHzVDistance}};

struct ActionS {
  int event;
  bool toFront;
};
const std::map<std::string, ActionS> s_actions = {{"JOYSTICK", {LE_Joystick, true}},
                                                  {"LEVEL", {LE_Level, true}},
                                                  {"LAYERPOINTER", {LE_LaserPointer, false}},
                                                  {"TRACKLIGHT", {LE_GuideLight, false}},
                                                  {"SEARCH", {LE_Search, true}},
                                                  {"SEARCHRIGHT", {LE_Search, true}},
                                                  {"SEARCHLEFT", {LE_SearchLeft, true}},
                                                  {"SEARCHPARAMETER", {LE_SearchParameter, true}},
                                                  {"TARGETFOLLOW", {LE_Follow, false}},
                                                  {"TARGETADJUST", {LE_FineAim, false}}};

const char* GetErrorName(int error) {
  static const std::map<int, const char*> names = {{0, "Unknown"},
                                                   {1, "Void"},
                                                   {2, "AbortedOrOccupied"},
                                                   {3, "EDMGeneral"},
                                                   {4, "EDMDistRangeExceeded"},
                                                   {5, "EDMEcho"},
                                                   {6, "EDMMeasTimeExceeded"},
                                                   {7, "EDMSignalTooWeak"},
                                                   {8, "EDMMultiTarget"},
                                                   {9, "EDMFluctuation"},
                                                   {10, "EDMDistOutOfTol"},
                                                   {11, "EDMNoiseTooStrong"},
                                                   {12, "EDMRatioSignalNoise"},
                                                   {13, "EDMSignalTooStrong"},
                                                   {14, "AngleGeneral"},
                                                   {15, "InclineOutOfRange"},
                                                   {16, "InclineMeasFail"},
                                                   {17, "ATRGeneral"},
                                                   {18, "ATRNoPrismFoundSmallRange"},
                                                   {19, "ATRNoPrismFoundWideRange"},
                                                   {20, "ATRAccuracyExceeded"},
                                                   {21, "LossOfLock"},
                                                   {22, "LockedInAfterLossOfLock"},
                                                   {23, "MOTPositGeneral"},
                                                   {24, "MOTPositNotAchieved"},
                                                   {25, "MotorStopReached"},
                                                   {26, "ATRBackgroundTooBright"},
                                                   {27, "MOTSideCoverError"},
                                                   {30, "EDMNoPreciseMeasPossible"},
                                                   {31, "EDMDistNotAllowed"},
                                                   {32, "EDMDistanceTooShort"},
                                                   {33, "LockingIn"}};
  const auto name = names.find(error);
  return name != names.end() ? name->second : "Unknown2";
}

// The folder that Tabuloplan names, when it lies in the one of the settings. Empty: it doesn't.
std::filesystem::path GetPictureFolder(const StringC& root, const StringC& wanted) {
  std::error_code error;
  if (root.IsEmpty()) return {};
  std::filesystem::create_directories(root.ToPath(), error);
  const auto allowed = std::filesystem::canonical(root.ToPath(), error);
  if (error) return {};
  const auto folder = std::filesystem::weakly_canonical(allowed / wanted.ToPath(), error);
  const auto [end, below] = std::mismatch(allowed.begin(), allowed.end(), folder.begin(), folder.end());
  return !error && end == allowed.end() ? folder : std::filesystem::path();
}
}

DriverTpsC::DriverTpsC(DeskLinkModelC& model) : DriverCommonC("Total station"), m_model(model) {}

// ---- requests

void DriverTpsC::HandleLine(const std::string& line) {
  const size_t equals = line.find('=');
  const std::string name = line.substr(0, equals), value = equals == std::string::npos ? "" : line.substr(equals + 1);
  const bool hasValue = equals != std::string::npos;
  if (name == "MEASURE" && s_measurements.contains(value)) return Request(s_measurements.at(value));
  if (name == "TRACKING" && (value == "YES" || value == "NO"))
    return Request(value == "YES" ? LE_TrackingOn : LE_TrackingOff);
  if (name == "CHANGEFACE" && value == "SWAP") return Request(LE_OtherFace);
  if (name == "CHANGEFACE" && (value == "I" || value == "II")) return Request(value == "I" ? LE_FaceI : LE_FaceII);
  if (name == "POSITION" && hasValue) return OnPosition(value);
  if (name == "ACTION") return OnAction(value);
  if (line.starts_with("PICTURE=SOURCE ")) return OnPicture(value);
  if (name == "REFLECTORTYPE" && hasValue) return OnReflectorType(value);
  if (name == "REFLECTOR" && (value == "YES" || value == "NO")) return OnReflector(value == "YES");
  if (line == "STATE") return SendState();
  if (line == "PROPERTIES") return OnProperties();
  if (line == "REFLECTOR") {
    TPI::MeasConfigC config;
    config.Get();
    SendMessage(config.GetEDMKind() == DataT::EK_RL ? L"REFLECTOR=NO" : L"REFLECTOR=YES");
  } else if (line == "DRIVER") {
    SendMessage(L"DRIVER=VIREO_TPS");
    SendMessage(L"ACTIVE=YES");
  } else if (line == "ACTIVE") {
    SendMessage(L"ACTIVE=NO");
    SendMessage(L"ACTIVE=YES");
  } else if (line == "NAME" || line == "REFLECTORTYPE" || line == "REFLECTORNAME") {
    SendMessage(StringC(line) + L"=");
  } else if (line == "CLOSE" || line == "BRINGTOTOP" || line == "MINIMIZE") {
    SendMessage(L"OK");
    if (line != "MINIMIZE") GetSubject().Notify(line == "CLOSE" ? LE_Close : LE_ToFront, SystemStateC::MS_Tps);
  }
}

void DriverTpsC::OnLink(bool isConnected) {
  if (!isConnected) GetSubject().Notify(LE_Lost, SystemStateC::MS_Tps);
}

void DriverTpsC::Request(int event, bool toFront) {
  if (!m_isServed) return SendFailure(event);
  SendMessage(L"OK");
  if (toFront) GetSubject().Notify(LE_ToFront, SystemStateC::MS_Tps);
  GetSubject().Notify(event, SystemStateC::MS_Tps);
}

void DriverTpsC::SendState() {
  m_model.SetTpsStatus(DeskLinkModelC::TS_Laser, TPI::Sensor()->IsLaserPointerOn(), false);
  m_model.SetTpsStatus(DeskLinkModelC::TS_GuideLight, TPI::Sensor()->IsGuideLightOn(), false);
  SendMessage(m_model.BuildTpsState());
}

void DriverTpsC::SendReflectorType(int type) {
  if (m_isChoosing) return;
  const auto known =
      std::find_if(s_reflectors.begin(), s_reflectors.end(), [=](const auto& r) { return r.second == type; });
  SendMessage(L"REFLECTORTYPE=" + StringC(known != s_reflectors.end() ? known->first : std::string()));
}

void DriverTpsC::OnProperties() {
  StringC properties = L"PROPERTIES=TRACKING;REFLECTORCONTROL;";
  std::shared_ptr<ABL::BusinessI> business;
  ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_TPS_SENSOR, business);
  if (auto* sensor = dynamic_cast<ABL::TpsSensorHelperI*>(business.get())) {
    constexpr std::array<std::pair<int, const wchar_t*>, 5> features = {{{1, L"POSITION;"},
                                                                         {0, L"REFLECTORLESS;"},
                                                                         {2, L"REFLECTORSEARCH;"},
                                                                         {6, L"LASERPOINTER;"},
                                                                         {3, L"GUIDELIGHT;"}}};
    for (const auto& [feature, word] : features)
      if (sensor->HasFeature(feature)) properties += word;
  }
  SendMessage(properties);
}

bool DriverTpsC::Activate(const TPI::MeasConfigC& config) {
  m_isChoosing = true;
  const bool isActive = config.Activate();
  m_isChoosing = false;
  return isActive;
}

void DriverTpsC::OnReflector(bool withReflector) {
  TPI::MeasConfigC config;
  if (!config.Get() || !config.SetEDMKind(withReflector ? DataT::EK_IR : DataT::EK_RL) || !Activate(config)) return;
  m_model.IsReflectorChosen = false;
  SendMessage(L"OK");
}

void DriverTpsC::OnReflectorType(const std::string& name) {
  const auto type = s_reflectors.find(name.substr(0, name.find_first_of(" ;")));
  TPI::MeasConfigC config;
  if (type == s_reflectors.end() || !config.Get()) return;
  const std::vector<TPI::ReflectorC> reflectors = config.GetReflectors();
  const auto found = std::find_if(reflectors.begin(), reflectors.end(),
                                  [&](const TPI::ReflectorC& r) { return r.GetType() == type->second; });
  if (found == reflectors.end() || !config.SetReflector(*found) || !Activate(config)) return;
  m_model.IsReflectorChosen = true;
  SendMessage(L"OK");
}

// SOURCE OVERVIEW;NAME folder;
void DriverTpsC::OnPicture(const std::string& value) {
  const auto pairs = SplitPairs(value);
  if (pairs.size() < 2) return;
  const bool isOverview = pairs[0].second == "OVERVIEW";
  if (!isOverview && pairs[0].second != "TELESCOPE") return;
  const int event = isOverview ? LE_PictureOverview : LE_PictureTelescope;
  const auto folder = GetPictureFolder(m_model.GetConfig().PictureFolder, IO::DecodeText(pairs[1].second));
  if (folder.empty() ||
      !CPI::Sensor()->HasFeature(isOverview ? CPI::FEATURE_OverviewCamera : CPI::FEATURE_TelescopeCamera))
    return SendFailure(event);
  m_model.PictureFolder = StringC::FromPath(folder);
  Request(event, true);
}

void DriverTpsC::OnAction(const std::string& action) {
  const auto known = s_actions.find(action);
  if (known != s_actions.end()) return Request(known->second.event, known->second.toFront);
  if (action != "VIDEO" || !CPI::Sensor()->HasFeature(CPI::FEATURE_OverviewCamera)) return;
  SendMessage(L"OK");
  GetSubject().Notify(LE_ToFront, SystemStateC::MS_Tps);
}

void DriverTpsC::OnPosition(const std::string& value) {
  m_model.TargetHz = m_model.TargetV = GMP::NaN();
  for (const auto& [key, angle] : SplitPairs(value)) {
    const double radians = ParseAngle(angle).value_or(GMP::NaN());
    if (key == "HZ") m_model.TargetHz = radians;
    if (key == "VZ") m_model.TargetV = radians;
    if (!std::isfinite(radians)) return SendFailure(LE_Position);
  }
  if (!std::isfinite(m_model.TargetHz)) return SendFailure(LE_Position);
  Request(LE_Position);
}

// ---- answers of the screen

StringC FormatMeasurement(const DataT& data, int event, double orientation, bool isReflectorChosen) {
  constexpr double standardConstant = 0.0344;
  const auto gon = [](double radians) { return ZETA::ConvertAngle(radians, 0, 1); };
  double circle = data.GetHzAngle() - orientation, distance = data.GetSlopeDist();
  MAT::AdjustAngle(circle);
  if ((data.GetValidFlags() & DataT::V_SlopeDist) && isReflectorChosen && data.GetEDMKind() != DataT::EK_RL)
    distance += std::abs(data.GetReflectorConstant() - standardConstant);
  const StringC hz = StringC::Formatted(L"HZ %.5fGon;", gon(circle)),
                v = StringC::Formatted(L"VZ %.5fGon;", gon(data.GetVAngle())),
                sd = StringC::Formatted(L"SD %.4f;", distance);
  switch (event) {
    case LE_MeasureHz:
      return L"MEASUREVALUES=" + hz;
    case LE_MeasureV:
      return L"MEASUREVALUES=" + v;
    case LE_MeasureVDistance:
      return L"MEASUREVALUES=" + v + sd;
    case LE_MeasureHzV:
      return L"MEASUREVALUES=" + hz + v;
    case LE_TrackingOn:
      return L"TRACKINGVALUES=" + hz + v + sd;
    default:
      return L"MEASUREVALUES=" + hz + v + sd;
  }
}

void DriverTpsC::SendMeasurementValues(const DataT& data, int event) {
  TPI::InstrumentSetupC setup;
  setup.Get();
  SendMessage(FormatMeasurement(data, event, setup.GetHzOrientationCorr(), m_model.IsReflectorChosen));
}

void DriverTpsC::SendMeasurementTpsError(int error) { SendMessage(L"MEASURERROR=" + StringC(GetErrorName(error))); }

void DriverTpsC::SendFailure(int event) {
  if (event <= LE_TrackingOff)
    SendMeasurementTpsError(TPI::ME_AbortedOrOccupied);
  else if (event <= LE_FaceII)
    SendMessage(L"CHANGEFACEERROR");
  else if (event <= LE_PictureTelescope)
    SendMessage(L"CAMERAERROR=");
  else if (event == LE_Position)
    SendMessage(L"POSITIONERROR");
}

void DriverTpsC::SendPicture(const StringC& file, int event) {
  std::error_code error;
  std::filesystem::create_directories(m_model.PictureFolder.ToPath(), error);
  const StringC name = IO::Path::GetFileName(file);
  if (name.IsEmpty() || !IO::File::Copy(file, IO::Path::Combine(m_model.PictureFolder, name)))
    return SendFailure(event);
  SendMessage(StringC(L"PICTURE=SOURCE ") + (event == LE_PictureOverview ? L"OVERVIEW" : L"TELESCOPE") + L";NAME " +
              name + L";");
}
}

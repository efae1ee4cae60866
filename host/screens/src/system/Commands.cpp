// The field software's own commands by number, as far as they are no measuring.
#include "Form.h"
#include "Pictures.h"
#include "Show.h"
#include "app/AppSystemInfo.h"
#include "app/Controls.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "base/Secret.h"
#include "design/Scan.h"
#include "gui/Complaint.h"
#include "gui/FrontEnd.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/TabbedDialog.h"
#include "job/Codes.h"
#include "job/Media.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"
#include "measure/Sensor.h"
#include "measure/Setup.h"
#include "screens/DataManagement.h"
#include "system/CloudSettings.h"
#include "system/Menus.h"

namespace ABL {
namespace {
using namespace Screens;

bool Ended(int command, bool done) {
  if (done) GUI::AppMgntC::Instance()->CommandEnded(command);
  return done;
}

StringC NeedsFreeCodes() {
  if (!GetMeasJob()) return NeedsJob();
  CodesIteratorC codes(ODM::DbCodeDescriptorC::FREE_CODES);
  codes.SetDatabase(GetMeasJob());
  return codes.IsEmpty() ? Text(TXT_NoFreeCodes) : StringC();
}

bool StoreFreeCode(const std::function<ODM::DbCodeDescriptorRefC(ODM::DbDatabaseC&)>& getCode) {
  ODM::DbDatabaseC* job = GetMeasJob();
  return WriteToJob(job, [&] {
    const auto code = getCode(*job);
    auto record = job->Create<ODM::DbFreeCodeC>();
    record->SetTime(BSS::ClockC::Instance().Now());
    record->SetCodeInstance(job->Add(ODM::DbCodeInstanceC(code)));
    return true;
  });
}

// 19: one of the job's free codes.
class ChooseFreeCodeC : public FormC {
 public:
  ChooseFreeCodeC() : FormC(HostText(HOST_Code)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_code = AddLine(page, 1, HostText(HOST_Code), LineT::IC_ComboBox);
    CodesIteratorC codes(ODM::DbCodeDescriptorC::FREE_CODES);
    codes.SetDatabase(GetMeasJob());
    for (bool more = !codes.IsEmpty(); more; more = codes.Advance()) {
      m_code->GetComboBoxInputCtrl()->AddItem(codes.GetElementStr(), int(codes.GetCode().GetUniqueId()));
    }
  }
  bool Take() override {
    const auto id = uint32_t(GetChoice(m_code));
    return StoreFreeCode([id](ODM::DbDatabaseC& job) { return job.Get<ODM::DbCodeDescriptorC>(id); });
  }

 private:
  LineT* m_code = nullptr;
};

// 32: a code that the job may not know yet.
class TypeFreeCodeC : public FormC {
 public:
  TypeFreeCodeC() : FormC(HostText(HOST_Code)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override { m_code = AddLine(page, 1, HostText(HOST_Code), LineT::IC_String); }
  bool Take() override {
    const StringC name = GetText(m_code);
    return StoreFreeCode([&name](ODM::DbDatabaseC& job) {
      CodesIteratorC codes(ODM::DbCodeDescriptorC::FREE_CODES);
      codes.SetDatabase(&job);
      if (codes.Search(name, false)) return codes.GetCode();
      auto code = job.Create<ODM::DbCodeDescriptorC>();
      code->SetName(name);
      code->SetCodeKind(ODM::DbCodeDescriptorC::CK_Free);
      return code;
    });
  }

 private:
  LineT* m_code = nullptr;
};

// 38 and 39 when no quick code has chosen the code: a line or area that gets the points stored from now on. Without a
// code of its own it can take that of its points later.
class BeginFeatureC : public FormC {
 public:
  explicit BeginFeatureC(int command)
      : FormC(AppLibrariesC::GetName(command)), m_isArea(command == CMD_FUNC_CREATE_NEW_AREA_QUICK_ID) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_code = AddLine(page, 1, HostText(HOST_Code), LineT::IC_ComboBox);
    auto* box = m_code->GetComboBoxInputCtrl();
    CodesIteratorC codes(ODM::DbCodeDescriptorC::LINE_CODES);
    codes.SetDatabase(GetMeasJob());
    for (bool more = !codes.IsEmpty(); more; more = codes.Advance()) box->AddItem(codes.GetElementStr());
    box->AddItem(HostText(HOST_None), NO_CODE);
  }
  bool Take() override {
    ODM::DbDatabaseC& job = *GetMeasJob();
    const StringC code = GetChoice(m_code) == NO_CODE ? StringC() : m_code->GetComboBoxInputCtrl()->GetSelectedStr();
    const StringC stem = !code.IsEmpty() ? code : HostText(m_isArea ? HOST_Area : HOST_Line);
    StringC name;
    for (int number = 1; name.IsEmpty() || !job.FindFeature(name, ~0u).IsNull(); ++number)
      name = StringC::Formatted(L"%s %d", stem, number);
    auto* features = LinesAreasManagerC::Instance();
    return !(m_isArea ? features->OpenArea(&job, name, code) : features->OpenLine(&job, name, code)).IsNull();
  }

 private:
  static constexpr int NO_CODE = 10000;
  const bool m_isArea;
  LineT* m_code = nullptr;
};

bool BeginFeature(int command) {
  const bool isArea = command == CMD_FUNC_CREATE_NEW_AREA_QUICK_ID;
  QuickFeatureC quick;
  quick.Load();
  if ((isArea ? quick.GetAreaCode() : quick.GetLineCode()).IsEmpty())
    return JobScreenC::Show(command, [command] { return std::make_unique<BeginFeatureC>(command); });
  auto* features = LinesAreasManagerC::Instance();
  return Ended(command, (isArea ? features->BeginQuickArea() : features->BeginQuickLine()).IsValid());
}

// Where outside devices are plugged in.
class InterfacesC : public FormC {
 public:
  InterfacesC() : FormC(HostText(HOST_Interface)) {}

 protected:
  using RemoteT = ApplRemoteInterfaceC;
  void Fill(GUI::StandardDialogC& page) override {
    for (int i = RemoteT::AI_Port1; i <= RemoteT::AI_ParlanceMode; ++i) {
      m_ports.push_back(AddLine(page, i, Text(TXT_Port, i), LineT::IC_String, true));
      m_ports.back()->GetStringInputCtrl()->SetString(RemoteT::GetInterfacePort(RemoteT::ApplInterfaceT(i)));
    }
  }
  bool Take() override {
    for (size_t i = 0; i < m_ports.size(); ++i) {
      const auto port = RemoteT::ApplInterfaceT(RemoteT::AI_Port1 + int(i));
      if (!QTN_ASSERT(RemoteT::SetInterfacePort(port, GetText(m_ports[i])))) return false;
    }
    return true;
  }

 private:
  std::vector<LineT*> m_ports;
};

// Mail server, its login and the drive.
class InternetC : public FormC {
 public:
  InternetC() : FormC(Text(TXT_Internet)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    const std::array captions{Text(TXT_MailServer), Text(TXT_MailSender), Text(TXT_Drive), HostText(HOST_Password)};
    for (const auto i : {CS_Server, CS_Sender, CS_Password, CS_Drive}) {
      m_lines[i] = AddLine(page, int(i) + 1, captions[i], LineT::IC_String, true);
      m_lines[i]->GetStringInputCtrl()->SetString(GetCloudSetting(i));
    }
    BSS::SecretC::Reveal(GetCloudSetting(CS_Password), m_password);
    m_lines[CS_Password]->GetStringInputCtrl()->SetString(m_password);
    m_lines[CS_Password]->GetStringInputCtrl()->SetHiddenText(true);
  }
  bool Take() override {
    const StringC server = GetText(m_lines[CS_Server]), sender = GetText(m_lines[CS_Sender]),
                  password = m_lines[CS_Password]->GetStringInputCtrl()->GetString();
    if (!m_password.IsEmpty() && password == m_password && !(server == GetCloudSetting(CS_Server))) {
      m_password.Empty();
      m_lines[CS_Password]->GetStringInputCtrl()->SetString(m_password);
      GUI::Complain(*m_page, Text(TXT_PasswordAnew));
      return false;
    }
    if (server.IsEmpty() && !sender.IsEmpty()) GUI::ShowInfo(Text(TXT_MailsStay));
    return QTN_ASSERT(
        StoreCloudSettings({server, sender, GetText(m_lines[CS_Drive]), BSS::SecretC::Protect(password)}));
  }

 private:
  std::array<LineT*, 4> m_lines{};
  StringC m_password;  // as it is kept
};

// 48: the map of the page in front, as a picture among the job's.
GSV::GeospatialViewCtrlC* GetMapInFront() {
  auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(GUI::AppMgntC::Instance()->GetCurrentDialog());
  return tabs ? dynamic_cast<GSV::GeospatialViewCtrlC*>(tabs->GetMapCtrl()) : nullptr;
}
StringC NeedsMap() { return GetMeasJob() && !GetMapInFront() ? Text(TXT_NoMap) : NeedsJob(); }
bool StoreScreenshot() {
  const auto* map = GetMapInFront();
  constexpr int width = 800, height = 480;
  if (!map || !GetMeasJob() ||
      !StorePicture("Screen", GUI::Screen().title, width, height, GSV::Render(*map, width, height)))
    return false;
  GUI::ShowInfo(Text(TXT_PictureStored));
  return true;
}

constexpr int DEFINED = 1, MEASURED = 2;
StringC NeedsScanner() {
  TPI::InstrumentInfoC info;
  const bool hasScanner = info.Get() && (info.GetCapabilities() & TPI::CAP_Scanner);
  return hasScanner ? NeedsJob() : Text(TXT_NoScanner);
}
ODM::DbScanRefC FindDefinedScan() {
  ODM::DbScanIteratorC scans;
  ODM::DbScanExtentC(*GetMeasJob()).Select(scans);
  for (bool more = scans.Last(); more; more = scans.Previous()) {
    if (scans.GetCurrent()->GetState() == DEFINED) return scans.GetCurrent();
  }
  return {};
}
StringC NeedsDefinedScan() {
  const StringC whyNot = NeedsScanner();
  return whyNot.IsEmpty() && FindDefinedScan().IsNull() ? Text(TXT_NoScan) : whyNot;
}
bool DefineScan() {
  return WriteToJob(GetMeasJob(), [&] {
    auto scan = GetMeasJob()->Create<ODM::DbScanC>();
    scan->SetName(Text(TXT_ScanName, int(ODM::DbScanExtentC(*GetMeasJob()).Count())));
    scan->SetTime(BSS::ClockC::Instance().Now());
    scan->SetState(DEFINED);
    return true;
  });
}
// The window of the prism search about the telescope's axis, a point each tenth of a gon.
bool MeasureScan() {
  constexpr double step = 0.1 * ZETA::PI / 200;
  constexpr uint32_t pointsPerStep = 1000;
  ODM::DbDatabaseC* job = GetMeasJob();
  auto scan = FindDefinedScan();
  TPI::PrismSearchConfigC window;
  if (scan.IsNull() || !window.Get()) return false;
  if (TBL::STP::SetupHelperC::GetStationId().IsEmpty()) {
    GUI::ShowInfo(Text(TXT_NoStation));
    return false;
  }
  SDI::ScanC file;
  file.SetScanDataFilePath(L"Scans");
  file.SetScanDataFileName(SIO::MakeScanFileName(*job, scan->GetName()));
  const auto path = SIO::GetScanPath(*job, file);
  std::error_code error;
  std::filesystem::create_directories(path.parent_path(), error);
  const double rangeHz = window.GetSearchWindowRangeHz(), rangeV = window.GetSearchWindowRangeV();
  const double expected = std::max(1.0, rangeHz / step * rangeV / step);
  SIO::SdbWriterC writer;
  if (writer.Create(path) != SIO::RC_OK) {
    GUI::ShowInfo(HostText(HOST_FileNotWritten));
    return false;
  }
  GUI::ProgressDialogC progress;
  progress.ShowCancelKey(true);
  uint32_t count = 0;
  const bool isComplete = TPI::Sensor()->Scan(
      {rangeHz, rangeV, step}, [&](const SDI::CoordinatePointC& place, uint16_t intensity, uint32_t colour) {
        if (++count % pointsPerStep == 0) progress.SetProgress(std::min(99, int(100 * count / expected)));
        const SIO::SdbPointC point{place.GetOrd2(),      place.GetOrd1(), place.GetOrd3(), uint8_t(colour >> 16),
                                   uint8_t(colour >> 8), uint8_t(colour), intensity};
        return writer.Add(&point, 1) == SIO::RC_OK && !progress.IsAborted();
      });
  if (writer.Close() != SIO::RC_OK || !isComplete) {
    std::filesystem::remove(path, error);
    return false;
  }
  return WriteToJob(job, [&] {
    scan->SetPointCount(count);
    scan->SetScanDataFilePath(file.GetScanDataFilePath());
    scan->SetScanDataFileName(file.GetScanDataFileName());
    scan->SetState(MEASURED);
    return true;
  });
}

const HostCommandC s_check(
    CMD_FUNC_CHECK_PT_ID,
    [] {
      return JobScreenC::Show(CMD_FUNC_CHECK_PT_ID,
                              [] { return ControllerFactoryContainerC::Instance()->Create(CTL_CHECK_POINT); });
    },
    NeedsJob);
const HostCommandC s_chooseCode(
    CMD_FUNC_FREE_CODE_ID,
    [] { return JobScreenC::Show(CMD_FUNC_FREE_CODE_ID, [] { return std::make_unique<ChooseFreeCodeC>(); }); },
    NeedsFreeCodes);
const HostCommandC s_typeCode(
    CMD_TYPE_FREE_CODE, [] { return Show(std::make_unique<TypeFreeCodeC>(), CMD_TYPE_FREE_CODE); }, NeedsJob);
const HostCommandC s_line(
    CMD_FUNC_CREATE_NEW_LINE_QUICK_ID, [] { return BeginFeature(CMD_FUNC_CREATE_NEW_LINE_QUICK_ID); }, NeedsJob);
const HostCommandC s_area(
    CMD_FUNC_CREATE_NEW_AREA_QUICK_ID, [] { return BeginFeature(CMD_FUNC_CREATE_NEW_AREA_QUICK_ID); }, NeedsJob);
const HostCommandC s_screenshot(
    CMD_SCREENSHOT, [] { return Ended(CMD_SCREENSHOT, StoreScreenshot()); }, NeedsMap);
const FunctionCommandFactoryC s_interfaces(CMD_INTERFACES,
                                           [] { return Show(std::make_unique<InterfacesC>(), CMD_INTERFACES); });
const HostCommandC s_data(
    CMD_DATA_MANAGEMENT,
    [] {
      return JobScreenC::Show(CMD_DATA_MANAGEMENT,
                              [] { return std::make_unique<DataManagementControllerC>(GetMeasJob(), DMSettingsC()); });
    },
    NeedsJob);
const HostCommandC s_defineScan(
    CMD_DEFINE_SCAN, [] { return Ended(CMD_DEFINE_SCAN, DefineScan()); }, NeedsScanner);
const HostCommandC s_scan(
    CMD_MEASURE_SCAN, [] { return Ended(CMD_MEASURE_SCAN, MeasureScan()); }, NeedsDefinedScan);
const FunctionCommandFactoryC s_internet(CMD_INTERNET,
                                         [] { return Show(std::make_unique<InternetC>(), CMD_INTERNET); });
}
}

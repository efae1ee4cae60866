#include "config/WHK_ConfigController.h"

#include "WHK_Texts.h"
#include "app/Controls.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/UTLEx_Space.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace WHK {
namespace {
using BoxC = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
enum { DID_Files = 1, DID_Device = 2, CID_TPSCorrections = 1 };
constexpr int PAGE_Refraction = 1;
enum MessageT {
  MSG_FileExists = 8655,
  MSG_ParametersUnreadable = 8672,
  MSG_Levelling = 8675,
  MSG_ReflectorHeight = 8676,
  MSG_Leave = 8680
};

// On which device the files lie.
class DeviceDialogC : public GUI::StandardDialogC {
 public:
  explicit DeviceDialogC(bool isFixed) : m_device(AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>())) {
    SetTitle(HostText(HOST_Device));
    m_device->SetId(1);
    m_device->SetCaption(HostText(HOST_Device));
    if (isFixed) m_device->SetCtrlState(LineC::CS_FocusUnable);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    for (const int key : {GUI::FK4, GUI::SHFK1}) SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    m_device->SetSelectedMemDevice(ABL::AppSystemInfoC::eDevicesT(DataDeviceInfoC::GetDevice()));
  }
  void OnF1Pressed() override {
    const unsigned chosen = m_device->GetSelectedMemDevice();
    const bool isNew = chosen != DataDeviceInfoC::GetDevice();
    if (isNew) DataDeviceInfoC::SetDevice(chosen);
    Close(isNew ? GUI::EC_KEY_CONT : GUI::EC_KEY_ESC);
  }

 private:
  ABL::MemoryDeviceCtrlC* m_device;
};

StringC GetDeviceName() {
  StringC name;
  CPI::Sensor()->GetDeviceName(DataDeviceInfoC::GetDevice(), 0, name);
  return name;
}

// Stations of another survey must not go on in a new one.
bool IsFree(const StringC& measuresFile) {
  const StringC stations = GetTraverseFileName(measuresFile), path = GetDataPath(stations);
  if (path.IsEmpty() || !IO::File::Exists(path)) return true;
  GUI::ShowMessage(BoxC::MT_Error, MSG_FileExists, WHK_APP_ID, M_WHK_FILE_ALREADY_EXISTS, BoxC::MBR_Ok, -1, stations);
  return false;
}
}

// ---- the page

ConfigDialogC::ConfigDialogC(ConfigModelC& model) : m_model(model) {}

void ConfigDialogC::OnInitDialog() {
  int id = 0;
  const auto add = [&](auto line) {
    line->SetId(++id);
    return AddCtrl(std::move(line));
  };
  const auto addFile = [&](TextTokenT caption, const wchar_t* pattern, TextTokenT title) {
    return add(std::make_unique<FileLineC>(Text(caption), pattern, Text(title)));
  };
  m_pclFileParameters = addFile(P_WHK_FILE_PARAMETERS, L"*.PAR", T_WHK_FILES_PAR);
  m_pclFileLayout = addFile(P_WHK_FILE_LAYOUT, L"*.CSV", T_WHK_FILES_LAYOUT);
  m_pclFileTie = addFile(P_WHK_FILE_TIE, L"*.CAL", T_WHK_FILES_TIE);
  m_pclFileCHE = addFile(P_WHK_FILE_CHE, L"*.SUV", T_WHK_FILES_CHE);
  m_pclFileLayout->OfferNone();
  m_pclFileTie->OfferNone();
  m_pclFileCHE->OfferNew(Text(T_WHK_FILES_NEW), IsFree);
  QTN_ASSERT(Group(m_pclFileParameters, m_pclFileCHE));
  m_pclSurveyor = add(std::make_unique<LineC>(LineC::IC_String));
  m_pclSurveyor->SetCaption(Text(P_WHK_FILE_SURVEYOR));
  m_pclReflectorHgt = add(std::make_unique<LineC>(LineC::IC_Distance));
  m_pclReflectorHgt->SetCaption(Text(P_WHK_REFLECTOR_HGT));
  m_pclReflectorHgt->GetDistanceInputCtrl()->SetRangeStd(-100, 100);
  StandardDialogC::OnInitDialog();
}

void ConfigDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  SetTitle(Text(T_WHK_FILE_OPTIONS) + L" " + GetDeviceName());
  ShowFiles();
  m_pclFileCHE->SetCtrlState(m_model.setup.isDone ? LineC::CS_FocusUnable : LineC::CS_ReadWrite);
  m_pclSurveyor->GetStringInputCtrl()->SetString(m_model.surveyor);
  m_pclReflectorHgt->GetDistanceInputCtrl()->SetValue(m_model.reflectorHeight);
}

void ConfigDialogC::ShowFiles() {
  m_pclFileParameters->SetFileName(m_model.files.strParameters);
  m_pclFileLayout->SetFileName(m_model.files.strLayout);
  m_pclFileTie->SetFileName(m_model.files.strTiePoints);
  m_pclFileCHE->SetFileName(m_model.files.strMeasures);
}

void ConfigDialogC::FollowDevice() {
  for (FileLineC* line : {m_pclFileParameters, m_pclFileLayout, m_pclFileTie, m_pclFileCHE}) line->FollowDevice();
  SetTitle(Text(T_WHK_FILE_OPTIONS) + L" " + GetDeviceName());
}

bool ConfigDialogC::ConfirmClose(bool esc) {
  if (!esc || m_bQuitConfirmed) return true;
  m_bQuitConfirmed = GUI::Ask(MSG_Leave, Text(M_WHK_LEAVE_APP));
  return m_bQuitConfirmed;
}

bool ConfigDialogC::Refuse(LineC* line, unsigned text) {
  GUI::ShowInfo({WHK_APP_ID, text});
  line->SetFocus();
  return false;
}

bool ConfigDialogC::CheckReflectorHeight(const ParametersC& parameters) {
  const auto& input = *m_pclReflectorHgt->GetDistanceInputCtrl();
  if (!input.IsEmpty() && parameters.IsReflectorHeight(input.GetValue())) return true;
  const auto show = [](double height) { return GUI::Value2String(height, LineC::IC_Distance, true); };
  GUI::ShowMessage(BoxC::MT_Error, MSG_ReflectorHeight, WHK_APP_ID, M_WHK_REFL_HGT_OUT_LIMITS, BoxC::MBR_Ok, -1,
                   show(parameters.reflectorHeightMax), show(parameters.reflectorHeightMin));
  m_pclReflectorHgt->SetFocus();
  return false;
}

// The traverse file is there already, so it is the tie points that may fail.
bool ConfigDialogC::ReadPoints(const FilesInfoC& files) {
  if (!MakeFile(files.strTraversePoints)) return TellNotWritten(files.strTraversePoints), false;
  CsvPointCollectionC& points = m_model.points;
  if (!points.ReadFrom(files.strTiePoints, files.strTraversePoints)) {
    TellUnreadable(files.strTiePoints.IsEmpty() ? files.strTraversePoints : files.strTiePoints);
    return false;
  }
  for (const PointFileKindT kind : {PF_Tie, PF_Traverse})
    TellSkippedRows(points.GetFilename(kind), points.GetSkippedCount(kind));
  return true;
}

bool ConfigDialogC::Accept() {
  if (m_model.setup.isDone && !(m_pclFileCHE->GetFileName() == m_model.files.strMeasures)) {  // the card was out
    if (!UTLEx::RequestDevice(DataDeviceInfoC::GetDevice())) return false;
    FollowDevice();
    ShowFiles();
  }
  FilesInfoC files = m_model.files;
  files.strParameters = m_pclFileParameters->GetFileName();
  files.strLayout = m_pclFileLayout->GetFileName();
  files.strTiePoints = m_pclFileTie->GetFileName();
  files.strMeasures = m_pclFileCHE->GetFileName();
  files.strTraversePoints = GetTraverseFileName(files.strMeasures);
  const StringC surveyor = m_pclSurveyor->GetStringInputCtrl()->GetString();
  if (files.strParameters.IsEmpty()) return Refuse(m_pclFileParameters, I_WHK_SELECT_PARAMETER_FILE);
  if (files.strMeasures.IsEmpty()) return Refuse(m_pclFileCHE, I_WHK_SELECT_FILE);
  if (surveyor.IsEmpty()) return Refuse(m_pclSurveyor, I_WHK_SET_SURVEYOR);
  ParametersC parameters = m_model.parameters;
  if (!parameters.Read(files.strParameters)) {
    GUI::ShowMessage(BoxC::MT_Error, MSG_ParametersUnreadable, Text(M_WHK_UNABLE_READ_PARAMETER_FILE));
    return false;
  }
  if (!CheckReflectorHeight(parameters) || !ReadPoints(files)) return false;
  m_model.files = files;
  m_model.surveyor = surveyor;
  const double height = m_pclReflectorHgt->GetDistanceInputCtrl()->GetValue();
  if (std::exchange(m_model.reflectorHeight, height) != height) m_model.poleHeight = GMP::NaN();
  m_model.parameters = parameters;
  m_model.points.SetPrefix(parameters.stationPrefix);
  m_model.settings.ShowUnits(parameters.units);
  QTN_ASSERT(m_model.StoreCfgSetData());
  return true;
}

// ---- the controller

ConfigControllerC::ConfigControllerC(ConfigModelC& model, bool isStart) : m_model(model), m_bStartup(isStart) {}

void ConfigControllerC::OnInitController() {
  m_model.LoadCfgSetData();
  if (m_model.setup.isDone)
    UTLEx::RequestDevice(DataDeviceInfoC::GetDevice());  // a survey that has begun needs its card
  else if (!(CPI::Sensor()->GetPresentDevices() & DataDeviceInfoC::GetDevice()))
    DataDeviceInfoC::SetDevice(CPI::deviceLocalMemory);  // the title says where the files are looked for
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Ppm), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Device), this);
  m_files = AddDialog(DID_Files, std::make_unique<ConfigDialogC>(m_model), true);
  ControllerC::OnInitController();
}

void ConfigControllerC::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  if (std::exchange(m_bStartup, false))
    GUI::ShowMessage(BoxC::MT_Warning, MSG_Levelling, Text(M_WHK_LEVELING_INSTRUMENT));
}

void ConfigControllerC::OnF1Pressed() {
  if (m_files->Accept()) Close(GUI::EC_KEY_CONT);
}

void ConfigControllerC::OnF4Pressed() {
  auto corrections = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_ATMOSPHERE);
  if (!corrections) return;
  corrections->OnInitController();
  if (auto* pages = dynamic_cast<GUI::TabbedDialogC*>(corrections->GetDialog(0)))
    QTN_ASSERT(pages->RemovePage(PAGE_Refraction));
  QTN_ASSERT(AddController(CID_TPSCorrections, std::move(corrections), true));
}

void ConfigControllerC::OnSHF1Pressed() {
  AddDialog(DID_Device, std::make_unique<DeviceDialogC>(m_model.setup.isDone), true);
}

void ConfigControllerC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (id != DID_Device) return;
  if (result == GUI::EC_KEY_CONT) m_files->FollowDevice();
  RemoveDialog(id);
}

void ConfigControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result != GUI::EC_KEY_QUIT) RemoveController(id);
}
}

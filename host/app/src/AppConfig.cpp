#include "app/AppConfig.h"

#include "base/HostTexts.h"
#include "base/Queue.h"
#include "gui/Application.h"
#include "gui/Binding.h"
#include "gui/Complaint.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace ABL {
namespace {
constexpr int COMMON_KEY_OFFSET = 1000;  // the base's own values lie beside the app's
constexpr unsigned COMMON_VERSION = 1;

bool ReadCommon(CPI::ArchiveC& archive, int& writeLog, StringC& file, StringC& format, StringC& mask) {
  return archive.Read(writeLog) && archive.Read(file) && archive.Read(format) && archive.Read(mask);
}

void TellNotStored() {  // over the page that comes next, once: some apps store twice
  static bool s_isWaiting = false;
  if (std::exchange(s_isWaiting, true)) return;
  BSS::EventQueueC::Ui().Post([] {
    s_isWaiting = false;
    GUI::ShowHostMessage(MESSAGE_SettingsNotStored);
  });
}
}

AppConfigBaseC::AppConfigBaseC(int key, int appId, int version) : m_key(key), m_appId(appId), m_version(version) {}

bool AppConfigBaseC::Load() {
  CPI::ConfigSetArchiveC archive{unsigned(m_appId), unsigned(m_key)};
  unsigned long stored = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&stored)) {
    ReadArchive(nullptr);
  } else if (stored <= unsigned(m_version)) {
    ReadArchive(&archive);  // tells older records by their version itself
  } else if (!MigrateArchive(&archive, unsigned(stored))) {
    ReadArchive(nullptr);
  }
  return true;
}
bool AppConfigBaseC::Store() {
  CPI::ConfigSetArchiveC archive{unsigned(m_appId), unsigned(m_key)};
  archive.SetVersionNumber(unsigned(m_version));
  WriteArchive(&archive);
  return archive.Store();
}
void AppConfigBaseC::ReadArchive(CPI::ArchiveC*) {}
bool AppConfigBaseC::MigrateArchive(CPI::ArchiveC*, unsigned) { return false; }
void AppConfigBaseC::WriteArchive(CPI::ArchiveC*) {}

AppConfigModelC::AppConfigModelC() = default;
bool AppConfigModelC::ReadAppVersion(int, SDI::VersionC& version) {
  version = SDI::VersionC(8, 0);
  return true;
}
void AppConfigModelC::SetArchiveKey(int key) { m_key = key; }
int AppConfigModelC::GetArchiveKey() const { return m_key; }
void AppConfigModelC::SetArchiveVersion(unsigned version) { m_version = version; }
unsigned AppConfigModelC::GetArchiveVersion() const { return m_version; }
unsigned AppConfigModelC::GetStoredVersion() const { return m_storedVersion; }
void AppConfigModelC::SetApplicationId(int id) { m_appId = id; }
int AppConfigModelC::GetApplicationId() const { return m_appId; }
void AppConfigModelC::SetCaption(const StringC& caption) { m_caption = caption; }
void AppConfigModelC::SetName(const StringC& name) { m_name = name; }
void AppConfigModelC::SetSensorKind(int kind) { m_sensorKind = kind; }
void AppConfigModelC::SetReleaseDate(double date) { m_releaseDate = date; }
bool AppConfigModelC::IsConfigLoaded() const { return m_isLoaded; }
bool AppConfigModelC::IsChanged() const { return m_isChanged; }
void AppConfigModelC::SetChanged(bool changed) { m_isChanged = changed; }
void AppConfigModelC::SetWriteLog(int write) { m_writeLog = write; }
void AppConfigModelC::SetLogFile(const StringC& file) { m_logFile = file; }
void AppConfigModelC::SetLogFormat(const StringC& format) { m_logFormat = format; }
int AppConfigModelC::GetWriteLog() const { return m_writeLog; }
StringC AppConfigModelC::GetLogFile() const { return m_logFile; }
StringC AppConfigModelC::GetLogFormat() const { return m_logFormat; }
void AppConfigModelC::SetDisplayMask(const StringC& mask) { m_displayMask = mask; }
StringC AppConfigModelC::GetDisplayMask() const { return m_displayMask; }

unsigned AppConfigModelC::GetKey() const {
  QTN_ASSERT(m_key >= 0);  // hooks compare the key with their own and would read nothing
  return unsigned(std::max(0, m_key));
}

void AppConfigModelC::Keep(ReadT read, WriteT write) { m_kept.push_back({std::move(read), std::move(write)}); }
bool AppConfigModelC::CanRead(unsigned version) const { return version == m_version; }
void AppConfigModelC::ReadArchive(CPI::ArchiveC* archive) {
  if (!CanRead(m_storedVersion)) archive = nullptr;
  for (const KeptS& kept : m_kept) kept.read(archive);
}
void AppConfigModelC::WriteArchive(CPI::ArchiveC& archive) const {
  for (const KeptS& kept : m_kept) kept.write(archive);
}

void AppConfigModelC::Load() {
  const auto read = [this](CPI::ArchiveC* archive) { ReadArchive(archive); };
  Load(read, [&](CPI::ArchiveC* archive) { return read(archive), true; });
}
bool AppConfigModelC::Store() {
  return Store([this](CPI::ArchiveC& archive) { WriteArchive(archive); });
}

void AppConfigModelC::Load(const ReadT& read, const MigrateT& migrate) {
  LoadCommon();
  CPI::ConfigSetArchiveC archive(unsigned(m_appId), GetKey());
  unsigned long stored = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&stored)) {
    read(nullptr);
  } else {
    m_storedVersion = unsigned(stored);
    if (stored == m_version)
      read(&archive);
    else if (!migrate(&archive))
      read(nullptr);
  }
  m_isLoaded = true;
  SetChanged(false);
}

bool AppConfigModelC::Store(const WriteT& write) {
  CPI::ConfigSetArchiveC archive(unsigned(m_appId), GetKey());
  archive.SetVersionNumber(m_version);
  write(archive);
  const bool isStored = archive.Store() && StoreCommon();
  if (isStored)
    SetChanged(false);
  else
    TellNotStored();
  return isStored;
}

void AppConfigModelC::LoadCommon() {
  CPI::ConfigSetArchiveC archive(unsigned(m_appId), unsigned(m_key + COMMON_KEY_OFFSET));
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != COMMON_VERSION) return;
  ReadCommon(archive, m_writeLog, m_logFile, m_logFormat, m_displayMask);
}
bool AppConfigModelC::StoreCommon() const {
  CPI::ConfigSetArchiveC archive(unsigned(m_appId), unsigned(m_key + COMMON_KEY_OFFSET));
  return archive.SetVersionNumber(COMMON_VERSION) && archive.Write(m_writeLog) && archive.Write(m_logFile) &&
         archive.Write(m_logFormat) && archive.Write(m_displayMask) && archive.Store();
}

AppConfigControllerC::AppConfigControllerC(int appId) {
  SetApplId(appId);
  AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());  // pages are bound to the model's items
}

bool AppConfigControllerC::Open(AppConfigModelC* config, const StringC& title) {
  if (!QTN_ASSERT(SetModel(config))) return false;
  SetTitle(title);
  if (!config->IsConfigLoaded()) QTN_ASSERT(LoadConfigData());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, StringC(), nullptr, false);  // the app's key for the settings, which are open
  return true;
}

AppConfigModelC* AppConfigControllerC::GetConfig() const { return dynamic_cast<AppConfigModelC*>(GetModel()); }

bool AppConfigControllerC::SetModel(GUI::ModelC* model) {
  Ptr<GUI::ModelC> keep(model);
  auto* config = dynamic_cast<AppConfigModelC*>(model);
  if (model && !config) return false;
  if (config && config->GetApplicationId() == 0) config->SetApplicationId(GetTextApplId());
  return GUI::TabbedControllerC::SetModel(model);
}

bool AppConfigControllerC::LoadConfigData() {
  AppConfigModelC* model = GetConfig();
  if (!model) return false;
  const unsigned key = model->GetKey();
  model->Load([&](CPI::ArchiveC* archive) { UpdateModel(key, archive); },
              [&](CPI::ArchiveC* archive) {
                return UpdateModelMigrated(key, archive, model->GetStoredVersion(), model->GetArchiveVersion());
              });
  return true;
}

bool AppConfigControllerC::StoreConfigData() {
  AppConfigModelC* model = GetConfig();
  return model && model->Store([&](CPI::ArchiveC& archive) { ReadModel(model->GetKey(), &archive); });
}

void AppConfigControllerC::UpdateModel(unsigned, CPI::ArchiveC* archive) {
  if (AppConfigModelC* model = GetConfig()) model->ReadArchive(archive);
}
void AppConfigControllerC::ReadModel(unsigned, CPI::ArchiveC* archive) {
  const AppConfigModelC* model = GetConfig();
  if (model && archive) model->WriteArchive(*archive);
}
bool AppConfigControllerC::UpdateModelMigrated(unsigned key, CPI::ArchiveC* archive, unsigned, unsigned) {
  UpdateModel(key, nullptr);  // a shorter record leaves the defaults where it ends
  UpdateModel(key, archive);
  return true;
}

void AppConfigControllerC::OnControllerActivated() {
  GUI::TabbedControllerC::OnControllerActivated();
  m_shown = {GetTabbedDialog()->GetPage(GetTabbedDialog()->GetActivePage())};  // none of a former opening
  if (const AppConfigModelC* model = GetConfig()) GUI::ItemsToDialog(*model, *GetTabbedDialog());
}

void AppConfigControllerC::OnUserEvent(int event, int ctrlId) {
  GUI::TabbedControllerC::OnUserEvent(event, ctrlId);
  AppConfigModelC* model = GetConfig();
  GUI::TabbedDialogC* dialog = GetTabbedDialog();
  auto* page = dynamic_cast<GUI::DialogC*>(dialog ? dialog->GetPage(dialog->GetActivePage()) : nullptr);
  const GUI::CtrlC* ctrl = model && page ? page->GetCtrl(ctrlId) : nullptr;
  if (ctrl && GUI::CtrlToItem(*model, *ctrl, event)) model->SetChanged(true);
}

void AppConfigControllerC::OnTabChange(int newPage, int oldPage) {
  m_shown.insert(GetTabbedDialog()->GetPage(newPage));  // not the old one: apps choose a page before any is shown
  GUI::TabbedControllerC::OnTabChange(newPage, oldPage);
}

void AppConfigControllerC::OnF1Pressed() {
  GUI::TabbedDialogC* dialog = GetTabbedDialog();
  m_shown.insert(dialog->GetPage(dialog->GetActivePage()));
  for (int i = 0; i < dialog->GetPageCount(); ++i) {
    auto* page = dynamic_cast<GUI::StandardDialogC*>(dialog->GetPage(i));
    GUI::BaseCtrlC* wrong = nullptr;
    const auto result = page && m_shown.contains(page) ? page->ValidateInput(wrong) : GUI::InputValidationC::VR_Ok;
    if (result == GUI::InputValidationC::VR_Ok) continue;
    dialog->SetActivePage(i);
    if (result == GUI::InputValidationC::VR_Empty) GUI::Complain(*page, HostText(HOST_ValueMissing));
    if (wrong) wrong->SetFocus();
    return;
  }
  dialog->UpdateData();
  StoreConfigData();
  Close(GUI::EC_KEY_CONT);
}
}

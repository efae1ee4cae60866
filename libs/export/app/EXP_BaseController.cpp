#include "export/app/EXP_BaseController.h"

#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/UTLEx_Space.h"
#include "export/run/EXP_Failure.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "screens/DataManagement.h"
#include "screens/Drive.h"

namespace EXP {
namespace {
using MessageT = GUI::MessageDialogC;
constexpr int CONTROLLER = 1;
constexpr int MAIL_MODE = 0;
constexpr wchar_t MAIL_NOT_SENT[] = L"The mail was not sent.";

struct FailureT {
  ResultT first, last;  // codes
  int number;           // of the message
  unsigned text;
};
constexpr FailureT FAILURES[] = {{RC_File, RC_File, RC_File, HOST_FileNotWritten},
                                 {RC_NoJob, RC_NoJob, RC_NoJob, HOST_JobNotExported},
                                 {RC_Database, RC_Database, RC_Database, HOST_JobNotExported},
                                 {RC_Data, RC_Data, RC_Data, HOST_FormatNotPossible},
                                 {RC_NoSpace, RC_NoSpace, RC_NoSpace, HOST_DeviceNearlyFull},
                                 {RC_NoCoordSystem, RC_NoCoordSystem, RC_NoCoordSystem, HOST_SystemNotExported},
                                 {8014, 8017, 8016, HOST_FormatNotPossible},
                                 {8023, 8023, 8023, HOST_FormatNotPossible}};

constexpr std::pair<int, unsigned> ITEM_FLAGS[] = {
    {E_EXP_Points, EF_Points},       {E_EXP_Lines, EF_Lines},
    {E_EXP_Areas, EF_Areas},         {E_EXP_Images, EF_Images},
    {E_EXP_Scans, EF_Scans},         {E_EXP_TpsMeasurements, EF_TpsMeasurements},
    {E_EXP_Item8, EF_Item8},         {E_EXP_GpsMeasurements, EF_GpsMeasurements},
    {E_EXP_FreeCodes, EF_FreeCodes}, {E_EXP_ApplicationResults, EF_ApplicationResults}};

// The list of exports, where this one was chosen: the user wants no other one.
void CloseList() {
  if (GUI::ApplicationC* list = GUI::AppMgntC::Instance()->GetApp(-ABL::CMD_EXPORTS)) list->Close(GUI::EC_KEY_QUIT);
}

// As the user finds it on the device, also when that is a link: paths of jobs lead past it.
StringC GetPlace(const StringC& path) {
  StringC root;
  if (!CPI::Sensor()->GetPath(IO::Utils::GetDeviceCPI(path), CPI::ftRoot, root)) return path;
  std::error_code error;
  return StringC::FromPath(std::filesystem::relative(path.ToPath(), root.ToPath(), error));
}
}

// ---------------------------------------------------------------- application

void BaseApplicationC::OnInitApplication() {
  const Ptr<BaseModelC> model = CreateModel();
  std::unique_ptr<BaseControllerC> controller = CreateController();
  if (!QTN_ASSERT(model && controller)) return;
  SetApplId(int(model->GetApplicationId()));
  ApplicationC::OnInitApplication();
  SetModel(model.Get());
  controller->SetModel(model.Get());
  QTN_ASSERT(AddController(CONTROLLER, std::move(controller), true));
}

void BaseApplicationC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || (id == CONTROLLER && result == GUI::EC_KEY_ESC)) Close(result);
}

// ---------------------------------------------------------------- controller

struct BaseControllerC::StateT {
  explicit StateT(BaseControllerC& owner)
      : mail(&owner), drive([&owner] { owner.AskClosingQuestion(); }), mailDone(&owner, &BaseControllerC::OnMailDone) {
    mailDone.Attach(mail.GetDoneSubject());
  }
  std::unique_ptr<BaseConverterC> converter;
  ABL::JobHelperC job;
  ABL::SendToMailC mail;
  ABL::DriveUploadC drive;
  OBS::ObserverC mailDone;
  std::vector<StringC> files;  // that the last run produced
  StringC closingText;
  bool isBusy = false;  // from F1 to the closing question
};

BaseControllerC::BaseControllerC() : m(std::make_unique<StateT>(*this)) {}
BaseControllerC::~BaseControllerC() = default;

BaseConverterC* BaseControllerC::GetConverter() const { return m->converter.get(); }
BaseModelC* BaseControllerC::GetBaseModel() const { return dynamic_cast<BaseModelC*>(GetModel()); }
BaseConfigC& BaseControllerC::GetExportConfig() { return GetBaseModel()->m_ExportConfig; }
BaseDialogC* BaseControllerC::GetMainDialog() const { return dynamic_cast<BaseDialogC*>(GetDialog(DID_Dialog)); }
void BaseControllerC::OnInitController() {
  ControllerC::OnInitController();
  if (!QTN_ASSERT(GetBaseModel() && GetBaseModel()->GetConfigModel())) return;
  SetApplId(int(GetBaseModel()->GetApplicationId()));
  GetBaseModel()->GetConfigModel()->Load();
  m->converter = CreateConverter();
  QTN_ASSERT(m->converter);
  std::unique_ptr<BaseDialogC> dialog = CreateMainDialog();
  QTN_ASSERT(dialog && dialog->SetModel(GetModel()) && AddDialog(DID_Dialog, std::move(dialog), true));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  SetFunctionKey(GUI::SHFK4, HostText(HOST_Filter), this);
}

void BaseControllerC::OnReturned() {
  ControllerC::OnReturned();
  BaseDialogC* dialog = GetMainDialog();
  if (!dialog || m->isBusy) return;
  dialog->FollowJob();
  dialog->UpdateData();
  AddHandOverLines(*dialog);  // the mail server may be known now
}

void BaseControllerC::AddHandOverLines(BaseDialogC& dialog) {
  m->mail.CreateSendToMailGui(&dialog);
  m->drive.AddTo(&dialog);
}

void BaseControllerC::OnSHF1Pressed() {
  BaseDialogC* dialog = GetMainDialog();
  if (m->isBusy || !QTN_ASSERT(dialog)) return;
  dialog->UpdateData();
  GetBaseModel()->GetConfigModel()->Store();
  QTN_ASSERT(Run(CID_Config, [this] { return CreateConfigController(); }));
}

void BaseControllerC::OnSHF4Pressed() {
  BaseConfigModelC* config = GetBaseModel()->GetConfigModel();
  if (m->isBusy || !QTN_ASSERT(config)) return;
  RemoveController(CID_Filter);  // it shows what holds now
  QTN_ASSERT(
      Run(CID_Filter, [=] { return std::make_unique<ABL::DMFilterControllerC>(config->GetPointFilterSetting()); }));
}

// ---------------------------------------------------------------- what a run needs

bool BaseControllerC::PrepareOutput() {
  BaseModelC& model = *GetBaseModel();
  const ODM::DbDatabaseInfoC job = model.GetJobDataBaseInfo();
  if (job.IsEmpty()) return true;  // told with the preconditions
  const StringC name = model.GetOutputFileName();
  if (name.IsEmpty() || name.GetAt(0) == L'.') {  // an extension alone
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, HostText(HOST_FileName));
    return false;
  }
  if (!IO::Path::IsValidFileName(name)) {
    GUI::ShowHostMessage(MESSAGE_BadFileName, 0, name);
    return false;
  }
  const bool isWithJob = model.GetOutputFolderType() == E2D_JobFolder;
  const auto device = isWithJob ? model.GetJobDataBaseDevice() : model.GetExportDevice();
  if (!UTLEx::RequestDevice(device)) return false;
  std::filesystem::path folder;
  if (!GetOutputFolder(device, model.GetOutputFolderType(), &job, folder)) {
    ShowResult(RC_File);
    return false;
  }
  model.SetOutputPath(StringC::FromPath(folder / ""));
  return true;
}

bool BaseControllerC::CheckExportPreconditions() {
  constexpr int NO_JOB = 8012;
  const BaseModelC& model = *GetBaseModel();
  if (!model.GetJobDataBaseInfo().IsEmpty()) return AskOverwrite(model.GetOutputPathPlusFileName().ToPath());
  GUI::ShowMessage(MessageT::MT_Error, NO_JOB, StringC(model.GetApplicationId(), HOST_ChooseJobFirst));
  return false;
}

bool BaseControllerC::AskOverwrite(const std::filesystem::path& path, const StringC& text) {
  constexpr int EXISTS = 8004;
  std::error_code error;
  if (!std::filesystem::exists(path, error)) return true;
  StringC question = text;
  if (question.IsEmpty()) question.Format(HostText(HOST_AskOverwrite), StringC::FromPath(path.filename()));
  return GUI::Ask(EXISTS, question);
}

bool BaseControllerC::SetupExportConfig() {
  BaseModelC& model = *GetBaseModel();
  BaseConfigC& config = GetExportConfig();
  ODM::DbDatabaseC* job = m->job.Open(model.GetJobDataBaseInfo(), model.GetJobDataBaseDevice());
  config.SetJobDataBase(job);
  if (!job) return false;
  model.SetDatabasePath(job->GetPath());
  config.SetJobDataBaseInfo(model.GetJobDataBaseInfo());
  config.SetApplicationId(model.GetApplicationId());
  config.SetOutputFileName(model.GetOutputFileName());
  config.SetOutputPath(model.GetOutputPath());
  const BaseConfigModelC* settings = model.GetConfigModel();
  if (!QTN_ASSERT(settings)) return false;
  for (const auto& [item, flag] : ITEM_FLAGS) config.SetExportItem(item, settings->IsExportFlagOn(flag));
  static_cast<BaseConfigSharedC&>(config) = *settings;
  return true;
}

bool BaseControllerC::CloseExport() {
  GetExportConfig().SetJobDataBase(nullptr);
  m->job.Close();
  return true;
}

// ---------------------------------------------------------------- the run

void BaseControllerC::OnF1Pressed() {
  BaseDialogC* dialog = GetMainDialog();
  if (m->isBusy || m->mail.IsBusy(m->mail.GetSendMode()) || !QTN_ASSERT(dialog && GetConverter())) return;
  struct BusyT {
    bool& flag;
    ~BusyT() { flag = false; }
  };
  ResultT result = RC_Cancelled;
  {
    m->isBusy = true;
    const BusyT busy{m->isBusy};
    dialog->UpdateData();
    if (!PrepareOutput() || !CheckExportPreconditions()) return;
    result = RunExport();
    if (result != RC_Ok) ShowResult(result);
  }
  if (result == RC_Ok) OnSuccess();
  if (result == RC_Cancelled || result == RC_Again) GetConverter()->Reset();
  if (result == RC_Close) Close(GUI::EC_KEY_QUIT);
}

ResultT BaseControllerC::RunExport() {
  GetBaseModel()->GetConfigModel()->Store();
  struct ScopeT {
    BaseControllerC& owner;
    ~ScopeT() {
      owner.GetConverter()->SetProgressListener(nullptr);
      owner.CloseExport();
    }
  } const scope{*this};
  try {
    if (!SetupExportConfig()) return RC_NoJob;
    ExportProgress progress(GetBaseModel()->GetApplicationId());
    BaseConverterC& converter = *GetConverter();
    converter.SetProgressListener(&progress);
    converter.SetPointFilter(*GetBaseModel()->GetConfigModel()->GetPointFilterSetting());
    const ResultT result = converter.Convert();
    if (result == RC_Ok) m->closingText = converter.GetClosingText();
    return result;
  } catch (...) {  // what an exporter does before and after the run of the base
    return ToResult(GetExportConfig().GetOutputPath());
  }
}

StringC BaseControllerC::GetFailureText(ResultT) { return {}; }

void BaseControllerC::ShowResult(ResultT result) {
  constexpr uint64_t KI_B = 1024;
  if (result == RC_Cancelled || result == RC_Close || result == RC_Again) return;
  const auto failure = std::find_if(std::begin(FAILURES), std::end(FAILURES),
                                    [result](const FailureT& f) { return result >= f.first && result <= f.last; });
  const bool isKnown = failure != std::end(FAILURES);
  StringC text = GetFailureText(result);
  if (text.IsEmpty() && isKnown) text = HostText(failure->text);
  if (result == RC_NoSpace) text.Format(text, long((SPACE_MARGIN + GetConverter()->m_bytesToWrite + KI_B - 1) / KI_B));
  if (text.IsEmpty()) text.Format(L"Unexpected termination %d", result);
  GUI::ShowMessage(MessageT::MT_Error, isKnown ? failure->number : result, text);
}

// ---------------------------------------------------------------- after a good run

void BaseControllerC::OnSuccess() {
  GUI::ShowInfo(HostText(HOST_ExportFinished));
  m->files.clear();
  for (const auto& file : GetConverter()->m_output.m_committed) m->files.push_back(StringC::FromPath(file));

  if (m->mail.GetSendMode() != MAIL_MODE) return Upload();
  m->isBusy = true;
  m->mail.Send(m->files, {}, {});
}

void BaseControllerC::OnMailDone(int session, int result) {
  const bool isTold = session == 0;  // it never left
  if (result != MAIL_MODE && !isTold) GUI::ShowMessage(MessageT::MT_Error, 0, MAIL_NOT_SENT);
  Upload();
}

void BaseControllerC::Upload() {
  m->isBusy = true;
  if (m->drive.IsWanted())
    m->drive.Upload(m->files);
  else
    AskClosingQuestion();
}

void BaseControllerC::AskClosingQuestion() {
  m->isBusy = false;
  const StringC place = GetPlace(GetExportConfig().GetOutputPathPlusFileName());
  const StringC heading = m->files.empty() ? StringC() : place + L"\n";
  if (!m->closingText.IsEmpty()) {
    if (AskAnother(heading + m->closingText))
      GetConverter()->Reset();
    else
      Close(GUI::EC_KEY_QUIT);
    return;
  }
  BaseDataInfoC& info = GetExportConfig().GetDataInfo();
  const bool showsFiles =
      GUI::Ask(RC_Ok, heading + HostText(HOST_ExportSummary, long(info.GetPoints()), long(info.GetLines()),
                                         long(info.GetClosedLines() + info.GetAreas()), long(info.GetImageCount()),
                                         long(info.GetSkipped())));
  Close(GUI::EC_KEY_QUIT);
  if (!showsFiles) return CloseList();
  ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_EXPORTS);
}

bool AskAnother(const StringC& text) {
  const bool isWanted = GUI::Ask(RC_Ok, text, MessageT::MT_Info);
  if (!isWanted) CloseList();
  return isWanted;
}

bool GetOutputFolder(ABL::AppSystemInfoC::eDevicesT device, Export2DeviceDirectoryT type,
                     const ODM::DbDatabaseInfoC* job, std::filesystem::path& folder, const wchar_t* subFolder) {
  StringC data;
  if (type == E2D_JobFolder) {
    if (!job || job->GetPath().empty()) return false;
    folder = job->GetPath().parent_path() / StringC(subFolder).ToPath();
  } else {
    if (!CPI::Sensor()->GetPath(device, CPI::ftUserAscii, data)) return false;
    folder = data.ToPath();
  }
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  return std::filesystem::is_directory(folder, error);
}
}

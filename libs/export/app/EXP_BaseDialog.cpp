#include "app/Controls.h"
#include "app/JobHelper.h"
#include "app/Jobs.h"
#include "base/HostTexts.h"
#include "export/app/EXP_BaseController.h"
#include "job/CoordSystem.h"

namespace EXP {
namespace {
using LineT = GUI::ComboLineCtrlC;
using DeviceT = ABL::AppSystemInfoC::eDevicesT;

ABL::JobComboBoxC* GetJobBox(const BaseDialogC& dialog) {
  auto* line = dynamic_cast<ABL::JobComboLineC*>(dialog.GetComboLineCtrl(BaseDialogC::CTRL_MeasJob));
  return line ? line->GetJobBox() : nullptr;
}
ABL::MemoryDeviceCtrlC* GetDeviceLine(const BaseDialogC& dialog) {
  return dynamic_cast<ABL::MemoryDeviceCtrlC*>(dialog.GetComboLineCtrl(BaseDialogC::CTRL_OutputDevice));
}
GUI::ComboBoxCtrlC* GetFolderBox(const BaseDialogC& dialog) {
  LineT* line = dialog.GetComboLineCtrl(BaseDialogC::CTRL_OutputFolder);
  return line ? line->GetComboBoxInputCtrl() : nullptr;
}
GUI::EditStringCtrlC* GetTextInput(const BaseDialogC& dialog, int id) {
  LineT* line = dialog.GetComboLineCtrl(id);
  return line ? line->GetStringInputCtrl() : nullptr;
}
}

BaseDialogC::BaseDialogC() = default;
BaseModelC* BaseDialogC::GetBaseModel() const { return dynamic_cast<BaseModelC*>(GetModel()); }
GUI::ComboLineCtrlC* BaseDialogC::GetComboLineCtrl(int id) const { return GetCtrlAs<LineT>(id); }

StringC BaseDialogC::GetText(unsigned token) const {
  const BaseModelC* model = GetBaseModel();
  return {model ? model->GetApplicationId() : 0, token};
}

std::unique_ptr<LineT> BaseDialogC::MakeChoice(std::initializer_list<unsigned> tokens) const {
  auto line = std::make_unique<LineT>(LineT::IC_ComboBox);
  for (const unsigned token : tokens) line->GetComboBoxInputCtrl()->AddItem(GetText(token));
  line->GetComboBoxInputCtrl()->SetSelectedId(0);
  return line;
}

std::unique_ptr<LineT> BaseDialogC::CreateCtrl(int id) {
  std::unique_ptr<LineT> line;
  unsigned caption = 0;
  switch (id) {
    case CTRL_MeasJob:
      line = std::make_unique<ABL::JobComboLineC>(ABL::AppSystemInfoC::JM_MeasJob);
      caption = HOST_Job;
      break;
    case CTRL_CoordSysName:
      line = std::make_unique<LineT>(LineT::IC_String);
      line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
      caption = HOST_CoordinateSystem;
      break;
    case CTRL_FileName:
      line = std::make_unique<LineT>(LineT::IC_String);
      QTN_ASSERT(line->GetStringInputCtrl()->SetCharsCountMax(MAX_FILE_NAME_SIZE));
      QTN_ASSERT(line->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName));
      caption = HOST_FileName;
      break;
    case CTRL_OutputFolder:
      line = MakeChoice({HOST_Data, HOST_SameAsJob});
      caption = HOST_Folder;
      break;
    case CTRL_OutputDevice:
      line = std::make_unique<ABL::MemoryDeviceCtrlC>();
      caption = HOST_Device;
      break;
    case CTRL_Option:
      line = MakeChoice({HOST_Choice1, HOST_Choice2, HOST_Choice3, HOST_Choice4});
      caption = HOST_Selection;
      break;
    default:
      QTN_REPORT("false");
      return nullptr;
  }
  line->SetId(id);
  line->SetCaption(GetText(caption));
  m_changed.Attach(line->GetSubject());
  return line;
}

void BaseDialogC::AddUsualLines(int titleToken, int fileNameToken) {
  const BaseModelC* model = GetBaseModel();
  if (!QTN_ASSERT(model)) return;
  SetTitle(StringC(model->GetApplicationId(), unsigned(titleToken)));
  for (const int id : {CTRL_MeasJob, CTRL_CoordSysName, CTRL_OutputDevice, CTRL_OutputFolder, CTRL_FileName})
    QTN_ASSERT(AddCtrl(CreateCtrl(id)));
  GetComboLineCtrl(CTRL_MeasJob)->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  if (fileNameToken != 0)
    GetComboLineCtrl(CTRL_FileName)->SetCaption(StringC(model->GetApplicationId(), unsigned(fileNameToken)));
  QTN_ASSERT(Group(CTRL_MeasJob, CTRL_CoordSysName));
  QTN_ASSERT(Group(CTRL_OutputDevice, CTRL_FileName));
}

// ---------------------------------------------------------------- between model and lines

void BaseDialogC::OnDialogActivated() {
  if (auto* controller = dynamic_cast<BaseControllerC*>(GetController())) controller->AddHandOverLines(*this);
  StandardDialogC::OnDialogActivated();
}

void BaseDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const BaseModelC* model = GetBaseModel();
  if (!QTN_ASSERT(model)) return;
  if (GUI::ComboBoxCtrlC* folder = GetFolderBox(*this)) folder->SetSelectedId(model->GetOutputFolderType());
  if (ABL::MemoryDeviceCtrlC* device = GetDeviceLine(*this)) device->SetSelectedMemDevice(model->GetExportDevice());
  OnValueChanged(CTRL_MeasJob, -1);
}

void BaseDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  BaseModelC* model = GetBaseModel();
  if (!QTN_ASSERT(model)) return;
  if (const ABL::JobComboBoxC* jobs = GetJobBox(*this)) {
    const ODM::DbDatabaseInfoC* job = jobs->GetSelectedDbInfo();
    model->SetJobDataBaseInfo(job ? *job : ODM::DbDatabaseInfoC());
    model->SetJobDataBaseDevice(jobs->GetSelectedDevice());
  }
  if (const GUI::ComboBoxCtrlC* folder = GetFolderBox(*this))
    model->SetOutputFolderType(Export2DeviceDirectoryT(folder->GetSelectedId()));
  if (const ABL::MemoryDeviceCtrlC* device = GetDeviceLine(*this))
    model->SetExportDevice(device->GetSelectedMemDevice());
  TakeFileName();
}

void BaseDialogC::OnCtrlEvent(int event, int id) {
  if (event != (id == CTRL_FileName ? GUI::CE_EditEnd : GUI::CE_SelectionChanged)) return;
  const LineT* line = GetComboLineCtrl(id);
  const GUI::ComboBoxCtrlC* choice = line ? const_cast<LineT*>(line)->GetComboBoxInputCtrl() : nullptr;
  OnValueChanged(id, choice ? choice->GetSelectedId() : -1);
}

void BaseDialogC::OnValueChanged(int lineId, int) {
  BaseModelC* model = GetBaseModel();
  if (!QTN_ASSERT(model)) return;
  switch (lineId) {
    case CTRL_MeasJob:
      OnJobChanged();
      ShowCoordSystem();
      LockDevice();
      break;
    case CTRL_FileName:
      TakeFileName();
      break;
    case CTRL_OutputFolder:
      if (const GUI::ComboBoxCtrlC* folder = GetFolderBox(*this))
        model->SetOutputFolderType(Export2DeviceDirectoryT(folder->GetSelectedId()));
      LockDevice();
      break;
    case CTRL_OutputDevice:
      if (const ABL::MemoryDeviceCtrlC* device = GetDeviceLine(*this))
        model->SetExportDevice(device->GetSelectedMemDevice());
      break;
    default:
      break;
  }
}

void BaseDialogC::FollowJob() {
  ABL::JobComboBoxC* jobs = GetJobBox(*this);
  if (jobs && GetComboLineCtrl(CTRL_MeasJob)->GetCtrlState() == GUI::BaseCtrlC::CS_FocusUnable)
    jobs->SelectJobInUse(ABL::AppSystemInfoC::JM_MeasJob);
  OnValueChanged(CTRL_MeasJob, -1);
}

void BaseDialogC::LockDevice() {
  ABL::MemoryDeviceCtrlC* device = GetDeviceLine(*this);
  if (!device) return;
  const bool isWithJob = GetBaseModel()->GetOutputFolderType() == E2D_JobFolder;
  const ABL::JobComboBoxC* jobs = GetJobBox(*this);
  if (isWithJob && jobs) device->SetSelectedMemDevice(jobs->GetSelectedDevice());
  device->SetCtrlState(isWithJob ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_ReadWrite);
}

void BaseDialogC::ShowCoordSystem() {
  GUI::EditStringCtrlC* name = GetTextInput(*this, CTRL_CoordSysName);
  const ABL::JobComboBoxC* jobs = GetJobBox(*this);
  if (!name || !jobs) return;
  ABL::JobHelperC job;
  ODM::DbTransformationSetC system;
  const ODM::DbDatabaseInfoC* info = jobs->GetSelectedDbInfo();
  const bool hasSystem = info && job.Open(*info, jobs->GetSelectedDevice()) && job.GetJobTrfSet(system);
  name->SetString(hasSystem ? system.GetName() : StringC());
}

// ---------------------------------------------------------------- file name

void BaseDialogC::OnJobChanged() {
  GUI::EditStringCtrlC* line = GetTextInput(*this, CTRL_FileName);
  const ABL::JobComboBoxC* jobs = GetJobBox(*this);
  if (!line || !jobs) return;
  const ODM::DbDatabaseInfoC* job = jobs->GetSelectedDbInfo();
  if (!job) {
    line->SetString({});
    m_namedJob = {};
    return;
  }
  if (m_namedJob.IsEmpty() || !(m_namedJob == *job)) return ProposeFileName();
  // the same job: a typed name stays, only the settings may have brought another extension
  const StringC former = StringC(L".") + m_extension, name = line->GetString();
  if (m_extension != GetBaseModel()->GetFileExtension() && name.Right(former.GetLength()) == former)
    line->SetString(name.Left(name.GetLength() - former.GetLength()));
  TakeFileName();
}

void BaseDialogC::ProposeFileName() {
  GUI::EditStringCtrlC* line = GetTextInput(*this, CTRL_FileName);
  const ABL::JobComboBoxC* jobs = GetJobBox(*this);
  const ODM::DbDatabaseInfoC* job = jobs ? jobs->GetSelectedDbInfo() : nullptr;
  if (!line || !job) return;
  m_namedJob = *job;
  StringC name = job->GetJobName();
  name.ReplaceInvalidFileChars();
  line->SetString(name);
  TakeFileName();
}

void BaseDialogC::TakeFileName() {
  BaseModelC* model = GetBaseModel();
  GUI::EditStringCtrlC* line = GetTextInput(*this, CTRL_FileName);
  if (!model || !line) return;
  m_extension = model->GetFileExtension();
  model->SetOutputFileName(line->GetString());
  const bool isLonger = model->AppendFileExtension();
  if (isLonger && model->GetOutputFileName().GetLength() <= MAX_FILE_NAME_SIZE)
    QTN_ASSERT(line->SetString(model->GetOutputFileName()));
}
}

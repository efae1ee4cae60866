#include "export/HVR_Export.h"

#include "HVR_Texts.h"
#include "app/Controls.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/UTLEx_Space.h"
#include "export/HVR_Csv.h"
#include "export/app/EXP_BaseController.h"
#include "export/landxml/EXPT_Lxml.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "line/HVR_Sights.h"

namespace HVR {
namespace {
using BoxC = GUI::MessageDialogC;
using DeviceT = ABL::AppSystemInfoC::eDevicesT;
enum MessageT { MSG_Overwrite = 8216, MSG_Failed = 8217, MSG_Exported = 8218 };
constexpr int DLG_Export = 1, LONGEST_NAME = 64;
}

ExportControllerC::ExportControllerC(ModelC& model, LineListIteratorC& lines)
    : m_model(model), m_lines(lines), m_state(model.GetState()), m_jobName(model.GetMeasJobHelper().GetJobName()) {
  m_jobName.ReplaceInvalidFileChars();
  m_fileName = m_jobName;
}

void ExportControllerC::OnInitController() {
  SetTitle(Text(T_HVR_EXPORT));
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddChoice(Text(P_HVR_EXPORT_FORMAT),
                  {{StateC::EF_Csv, Text(V_HVR_FORMAT_CSV)}, {StateC::EF_Xml, Text(V_HVR_FORMAT_XML)}},
                  m_state.ExportFormat);
  auto* directory = page->AddChoice(
      Text(P_HVR_EXPORT_DIRECTORY),
      {{StateC::ED_Data, HostText(HOST_Data)}, {StateC::ED_Job, HostText(HOST_SameAsJob)}}, m_state.ExportDirectory);
  auto* device = page->AddOwnLine(
      HostText(HOST_ToDevice), std::make_unique<ABL::MemoryDeviceCtrlC>(),
      [this](ABL::MemoryDeviceCtrlC& line) {
        if (!line.SetSelectedMemDevice(DeviceT(m_state.ExportDevice)))
          line.SetSelectedMemDevice(ABL::AppSystemInfoC::GetDefaultDevice());
      },
      [this](ABL::MemoryDeviceCtrlC& line) { m_state.ExportDevice = line.GetSelectedMemDevice(); });
  page->ShowWhile(device, [=] { return directory->GetComboBoxInputCtrl()->GetSelectedId() == StateC::ED_Data; });
  auto* name = page->AddText(Text(P_HVR_EXPORT_FILE_NAME), LONGEST_NAME, m_fileName);
  name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  name->SetEmptyAllowed(false);
  page->AddCheck(Text(P_HVR_EXPORT_ALL_LINES), m_state.ExportAllLines);
  m_dialog = AddDialog(DLG_Export, std::move(page));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  QTN_ASSERT(SetActiveDialog(DLG_Export, false));
  ControllerC::OnInitController();
}

bool ExportControllerC::FindPath(StringC& path) const {
  StringC name = m_fileName;
  const bool hasEnding = name != m_jobName && name.Find(L'.') >= 0;
  if (!hasEnding) name += m_state.ExportFormat == StateC::EF_Xml ? L".xml" : L".csv";
  if (!IO::Path::IsValidFileName(name)) {
    GUI::ShowHostMessage(MESSAGE_BadFileName, 0, name);
    return false;
  }
  const bool isWithJob = m_state.ExportDirectory == StateC::ED_Job;
  const DeviceT device = isWithJob ? ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob)
                                   : DeviceT(m_state.ExportDevice);
  if (!UTLEx::RequestDevice(device)) return false;
  const ODM::DbDatabaseInfoC job = m_model.GetMeasJobHelper().GetDatabase()->GetInfo();
  std::filesystem::path folder;
  if (!EXP::GetOutputFolder(device, isWithJob ? EXP::E2D_JobFolder : EXP::E2D_UserAsciiFolder, &job, folder)) {
    GUI::ShowMessage(BoxC::MT_Error, MSG_Failed, Text(M_HVR_EXPORT_FAILED, name));
    return false;
  }
  path = StringC::FromPath(folder / name.ToPath());
  std::error_code error;
  if (!std::filesystem::exists(path.ToPath(), error)) return true;
  return GUI::Ask(MSG_Overwrite, Text(M_HVR_OVERWRITE_FILE, name), BoxC::MT_Warning);
}

int ExportControllerC::WriteXml(const StringC& path, const std::vector<ODM::DbApplicationRefC>& lines) const {
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(HVR_APP_ID, version));
  EXPT::LxmlModelC file(version);
  file.ReadUnits();
  ODM::DbDatabaseC* job = m_model.GetMeasJobHelper().GetDatabase();
  file.SetJobDataBase(job);
  file.SetJobDataBaseInfo(job->GetInfo());
  file.SetOutputFileName(path);
  const auto addPoint = [&file](const ODM::DbTechnicalPointRefC& point) {
    if (point.IsValid()) file.AddPointId(point.GetUniqueId());
  };
  for (const ODM::DbApplicationRefC& line : lines) {
    file.AddLineId(line.GetUniqueId());
    addPoint(ACS::DbApplSettingsAccessorC(line).GetFirstBacksight());
    ForEachSight(line, [&](const SightS& sight) {
      addPoint(sight.point);
      if (sight.type == ST_Backsight) addPoint(sight.station);
    });
  }
  constexpr int written = 1;
  return EXPT::LxmlConverterC(file).Convert() == written ? int(file.GetDataInfo().GetPoints()) : -1;
}

int ExportControllerC::Write(const StringC& path) const {
  const GUI::BusyC busy;
  std::vector<ODM::DbApplicationRefC> lines;
  if (m_state.ExportAllLines)
    for (size_t i = 0; i < size_t(m_lines.GetItemCount()); ++i)
      lines.push_back(static_cast<const LineRowDataC*>(m_lines.GetRowData(i))->line);
  else
    lines.push_back(m_model.GetApplication());
  std::erase_if(lines, [](const ODM::DbApplicationRefC& line) { return line->GetPointResults().IsEmpty(); });
  if (lines.empty()) return 0;
  try {
    return m_state.ExportFormat == StateC::EF_Xml ? WriteXml(path, lines) : WriteCsv(path, lines);
  } catch (const IO::IOException&) {
    return -1;
  } catch (const ODM::DbErrorC&) {
    return -1;
  }
}

void ExportControllerC::OnF1Pressed() {
  if (!m_dialog->ConfirmInput()) return;
  m_dialog->UpdateData();
  StringC path, text;
  if (!FindPath(path)) return;
  const int count = Write(path);
  const StringC name = IO::Path::GetFileName(path);
  if (count < 0) {
    text.Format(Text(M_HVR_EXPORT_FAILED), name);
    GUI::ShowMessage(BoxC::MT_Error, MSG_Failed, text);
  } else if (count == 0) {
    GUI::ShowMessage(BoxC::MT_Warning, MSG_Failed, Text(M_HVR_NOTHING_EXPORTED));
  } else {
    text.Format(Text(M_HVR_EXPORTED), count, name);
    GUI::ShowMessage(BoxC::MT_Info, MSG_Exported, text);
    Close(GUI::EC_KEY_CONT);
  }
}
}

#include "targets/FAR_TargetsFromFile.h"

#include "FAR_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "gui/Message.h"
#include "targets/FAR_ReadTargets.h"

namespace FAR {
namespace {
constexpr int KEY_LastFile = 4;
}

DefineSetFromFileController::DefineSetFromFileController(AppModel& model) : m_model(model) {}

void DefineSetFromFileController::OnInitController() {
  SetTitle(Text(T_FAR_DEFINE_SET));
  m_page = AddDialog(1, std::make_unique<ABL::SettingsPageC>());
  m_type = m_page->AddChoice(Text(P_FAR_FILE_TYPE),
                             {{AppModel::TFT_Meo, Text(V_FAR_MEO_FILE)},
                              {AppModel::TFT_IdXyz, Text(V_FAR_ID_XYZ_FILE)},
                              {AppModel::TFT_Rlx, Text(V_FAR_RLX_FILE)}},
                             m_model.TargetsFileType);
  auto* device = m_page->AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  device->SetCaption(HostText(HOST_Device));
  m_file = m_page->AddCtrl(std::make_unique<GUIEx::FileComboLineCtrlC>());
  m_file->SetCaption(HostText(HOST_File));
  m_file->SetDeviceCtrl(device);
  m_file->SetPersistenceKey(KEY_LastFile, FAR_APP_ID);
  m_onType.Attach(m_type->GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  QTN_ASSERT(SetActiveDialog(1, false));
  m_page->RefreshControls();
  m_file->GetComboBoxDynInputCtrl()
      ->GetSelectedStr();  // finds the last file now; its folder may be that of another kind
  ListFiles();
  ControllerC::OnInitController();
}

void DefineSetFromFileController::ListFiles() {
  struct KindS {
    TextTokenT title;
    unsigned folder;
    const wchar_t* pattern;
  };
  static constexpr KindS kinds[] = {{T_FAR_MEO_FILES, IO::F_Data, L"*.meo"},
                                    {T_FAR_TXT_FILES, IO::F_Data, L"*.txt"},
                                    {T_FAR_RLX_FILES, IO::F_Rlx, L"*.rlx"}};
  const KindS& kind = kinds[std::clamp(m_type->GetComboBoxInputCtrl()->GetSelectedId(), 1, 3) - 1];
  GUIEx::FileComboModelC& files = *m_file->GetModel();
  files.SetTitle(Text(kind.title));
  files.SetFolder(kind.folder);
  files.SetFilter(kind.pattern);
  m_file->RefreshFileList();
}

void DefineSetFromFileController::OnF1Pressed() {
  const StringC path = m_file->GetModel()->GetPathToFile();
  if (!m_page->ConfirmInput() || path.IsEmpty()) return;
  m_page->UpdateData();
  TPI::MeasConfigC config = m_model.GetSurveyModel().GetMeasConfig();
  config.SetReflectorHeight(0);
  FileTargetsS file = ReadTargets(path, m_model.TargetsFileType, m_model.Station.Id, config);
  if (file.targets.empty()) {
    const bool hasStations = m_model.TargetsFileType != AppModel::TFT_IdXyz;
    const StringC& station = m_model.Station.Id;
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0,
                     !hasStations        ? Text(M_FAR_ERR_NO_POINTS)
                     : station.IsEmpty() ? Text(M_FAR_ERR_STATION_NAME)
                                         : Text(M_FAR_NO_OBSERVATIONS_TO_IMPORT, station));
    return;
  }
  const StringC text = Text(I_FAR_POINTS_READ, int(file.targets.size()));
  m_model.SetTargets(std::move(file.targets));
  m_file->StoreLastSelection();
  GUI::ShowInfo(text);
  if (file.badLines > 0)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text + L"\n" + Text(M_FAR_BAD_LINES, file.badLines));
  Close(GUI::EC_KEY_CONT);
}
}

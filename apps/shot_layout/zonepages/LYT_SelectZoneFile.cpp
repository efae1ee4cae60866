#include "zonepages/LYT_SelectZoneFile.h"

#include "LYT_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "geometry/Cvt.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "job/CoordSystem.h"
#include "zonepages/LYT_ZonePages.h"

namespace LYT {
namespace {
using LineT = GUI::ComboLineCtrlC;
enum { CTL_Zones = 1, DLG_Zones = 1 };
enum ControlT { CTRL_Type = 1, CTRL_Job = 3, CTRL_ZoneList = 4, CTRL_Shapefile = 5 };
constexpr int FILE_CHOSEN = 1002, LINE_LENGTH = 16;
constexpr size_t MANY_VERTICES = 50000;
constexpr const wchar_t* FOLDER = L"Data/Zone";

void TellFailure(ZoneResultT result, const ZoneSourceS& source) {
  struct MessageS {
    int number;
    TextTokenT text;
  };
  static const std::map<ZoneResultT, MessageS> MESSAGES = {
      {ZR_NotOpened, {8007, M_LYT_FILE_NOT_OPENED}},  {ZR_Damaged, {8008, M_LYT_FILE_DAMAGED}},
      {ZR_OtherKind, {8006, M_LYT_NO_AREAS_IN_FILE}}, {ZR_TooBig, {8002, M_LYT_FILE_TOO_BIG}},
      {ZR_NoZones, {8002, M_LYT_NO_ZONES}},           {ZR_BadUnit, {8002, M_LYT_BAD_UNIT}},
      {ZR_OtherSystem, {8015, M_LYT_OTHER_SYSTEM}},   {ZR_NotConverted, {8002, M_LYT_NOT_CONVERTED}},
      {ZR_NotWritten, {8002, M_LYT_NOT_WRITTEN}}};
  const MessageS& message = MESSAGES.at(result);
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, message.number,
                   Text(message.text, IO::Path::GetFileName(source.failedFile)));
}

// Zones keep their place when the user changes the unit of lengths, unless he says that the file has the new one.
void KeepUnit(const CacheKeyS& kept, ZoneSourceS& source) {
  if (source.type != ZFT_Shapefile || kept.sourceType != ZFT_Shapefile || kept.unit == source.unit) return;
  constexpr int YES_NO = GUI::MessageDialogC::MBR_Yes | GUI::MessageDialogC::MBR_No;
  if (GUI::ShowMessage(GUI::MessageDialogC::MT_Question, 8019, Text(M_LYT_ASK_OTHER_UNIT), YES_NO,
                       GUI::MessageDialogC::MBR_No) != GUI::MessageDialogC::MBR_Yes)
    source.unit = kept.unit;
}
}

SelectZoneFileDialogC::SelectZoneFileDialogC(ConfigModelC& config) : m_config(config) {
  SetTitle(Text(T_LYT_ZONE_FILE));
  SetContext(691);
  const auto add = [this](auto line, int id, const StringC& caption) {
    line->SetId(id);
    line->SetCaption(caption);
    return AddCtrl(std::move(line));
  };
  m_pZoneFileType = add(std::make_unique<LineT>(LineT::IC_ComboBox), CTRL_Type, Text(P_LYT_ZONE_SOURCE));
  GUI::ComboBoxCtrlC& types = *m_pZoneFileType->GetComboBoxInputCtrl();
  types.AddItem(Text(V_LYT_SHAPEFILE), ZFT_Shapefile);
  types.AddItem(Text(V_LYT_ZONE_LIST), ZFT_ZoneList);
  types.AddItem(Text(V_LYT_JOB), ZFT_Job);
  m_shapefile = AddFileLine(CTRL_Shapefile, L"shp", L"shp shx dbf");
  m_zoneList = AddFileLine(CTRL_ZoneList, L"lzo", L"lzo");
  m_job = add(std::make_unique<ABL::JobComboLineC>(), CTRL_Job, HostText(HOST_Job));
  m_count = GUI::AddOutput(*this, LineT::IC_Int, Text(P_LYT_ZONE_COUNT));
  m_pDescriptionCombo1 = GUI::AddOutput(*this, LineT::IC_String, Text(P_LYT_DESCRIPTION));
  m_pDescriptionCombo2 = GUI::AddOutput(*this, LineT::IC_String, {});
  m_noFiles = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  m_onType.Attach(m_pZoneFileType->GetSubject());
  for (GUI::CtrlC* line : std::initializer_list<GUI::CtrlC*>{m_shapefile, m_zoneList, m_job})
    m_onFile.Attach(line->GetSubject());
}

GTK::GtkFileComboLineC* SelectZoneFileDialogC::AddFileLine(int id, const wchar_t* extension, const wchar_t* set) {
  auto* line = AddCtrl(std::make_unique<GTK::GtkFileComboLineC>(FOLDER, extension));
  line->SetId(id);
  line->SetCaption(Text(P_LYT_FILE));
  line->SetTitle(Text(P_LYT_FILE));
  line->SetDeleteAllowed(true);
  line->SetCopyExtensions(set);
  line->SetDeleteRelated(true);
  line->GetModel()->SetNoneEntry(true);
  return line;
}

void SelectZoneFileDialogC::OnInitDialog() {
  StandardDialogC::OnInitDialog();
  m_pZoneFileType->GetComboBoxInputCtrl()->SetSelectedId(m_config.m_eZoneFileType);
  using DeviceT = ABL::AppSystemInfoC::eDevicesT;
  if (GTK::GtkFileComboLineC* file = GetFileLine())
    file->Select(m_config.m_unZoneDevice, m_config.m_strZoneName);
  else
    m_job->GetJobBox()->SetSelectedJobUnique(m_config.m_strZoneName, DeviceT(m_config.m_unZoneDevice));
  OnTypeChanged(GUI::CE_SelectionChanged, 0);
}

ZoneFileTypeT SelectZoneFileDialogC::GetZoneFileType() const {
  return ZoneFileTypeT(m_pZoneFileType->GetComboBoxInputCtrl()->GetSelectedId());
}
GTK::GtkFileComboLineC* SelectZoneFileDialogC::GetFileLine() const {
  const ZoneFileTypeT type = GetZoneFileType();
  return type == ZFT_Shapefile ? m_shapefile : type == ZFT_ZoneList ? m_zoneList : nullptr;
}
bool SelectZoneFileDialogC::IsNoneSelected() const {
  return GetFileLine() ? GetFileLine()->GetPathToFile().IsEmpty() : m_job->GetJobBox()->IsNoneSelected();
}

ZoneResultT SelectZoneFileDialogC::ReadSource(ZoneSourceS& source) {
  const GUI::BusyC busy;
  if (GetZoneFileType() == ZFT_Shapefile) return ReadShapefile(m_shapefile->GetPathToFile(), source);
  if (GetZoneFileType() == ZFT_ZoneList) return ReadZoneList(m_zoneList->GetPathToFile(), source);
  const auto job = GetJob();
  return job ? ReadJobAreas(job->first, job->second, source) : ZR_NotOpened;
}
std::optional<ZoneJobT> SelectZoneFileDialogC::GetJob() const {
  const ODM::DbDatabaseInfoC* info = GetFileLine() ? nullptr : m_job->GetJobBox()->GetSelectedDbInfo();
  if (!info) return {};
  return ZoneJobT(*info, m_job->GetJobBox()->GetSelectedDevice());
}

// What is gone may come back with its card: an empty line changes nothing.
void SelectZoneFileDialogC::KeepChoice() {
  GTK::GtkFileComboLineC* file = GetFileLine();
  const auto job = GetJob();
  if (file ? file->GetComboBoxDynInputCtrl()->IsNoneSelected() : !job) return;
  m_config.m_eZoneFileType = GetZoneFileType();
  m_config.m_strZoneName = file ? file->GetFileName() : StringC::FromUtf8(job->first.GetDatabaseName());
  m_config.m_unZoneDevice = file ? file->GetDevice() : unsigned(job->second);
}

void SelectZoneFileDialogC::OnTypeChanged(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  m_shapefile->SetHidden(GetZoneFileType() != ZFT_Shapefile);
  m_zoneList->SetHidden(GetZoneFileType() != ZFT_ZoneList);
  m_job->SetHidden(GetZoneFileType() != ZFT_Job);
  m_count->SetCaption(Text(GetZoneFileType() == ZFT_Shapefile ? P_LYT_RECORD_COUNT : P_LYT_ZONE_COUNT));
  OnFileChanged(GUI::CE_SelectionChanged, 0);
}
void SelectZoneFileDialogC::OnFileChanged(int event, int) {
  if (event != GUI::CE_SelectionChanged && event != FILE_CHOSEN) return;
  ZoneSourceS source;
  const bool isUsable = !IsNoneSelected() && ReadSource(source) == ZR_Ok;
  ShowSource(isUsable ? &source : nullptr);
  GTK::GtkFileComboLineC* file = GetFileLine();
  m_noFiles->SetHidden(!file || file->GetModel()->GetListIterator()->GetItemCount() > 1);  // the first one is "None"
  m_noFiles->SetText(Text(L_LYT_NO_FILES, file == m_shapefile ? L"*.shp, *.shx, *.dbf" : L"*.lzo", FOLDER));
}
void SelectZoneFileDialogC::ShowSource(const ZoneSourceS* source) {
  source ? m_count->GetValueInputCtrl()->SetValue(source->records) : m_count->GetValueInputCtrl()->SetEmpty();
  const StringC text = source ? source->description : StringC();
  m_pDescriptionCombo1->GetStringInputCtrl()->SetString(text.Left(LINE_LENGTH));
  m_pDescriptionCombo2->GetStringInputCtrl()->SetString(text.Mid(LINE_LENGTH, LINE_LENGTH));
  if (!GetController()) return;
  GetController()->EnableFunctionKey(GUI::FK4, source);
  GetController()->RefreshFunctionKeys();
}

SelectZoneFileControllerC::SelectZoneFileControllerC(ShotLayoutModelC& model)
    : m_model(model),
      m_pZonesDialog(AddDialog(DLG_Zones, std::make_unique<SelectZoneFileDialogC>(*model.GetConfigModel()), true)) {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_View), this, false);
}
void SelectZoneFileControllerC::OnControllerActivated() {
  m_model.m_bZonesInUse = true;
  m_model.m_bZoneCheckSuspended = false;
  m_model.m_tracks.Clear();
  m_model.m_strNearestPointId.Empty();
  ControllerC::OnControllerActivated();
}
void SelectZoneFileControllerC::OnControllerClosed(int result) {
  m_pZonesDialog->KeepChoice();
  ControllerC::OnControllerClosed(result);
}
void SelectZoneFileControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Zones) RemoveController(id);
}

bool SelectZoneFileControllerC::CanConvert() {
  using C = SDI::CrsC;
  try {
    CVT::ConverterC(C(C::CS_Geodetic, C::GD_WGS84, C::HK_Ellipsoidal));
    return true;
  } catch (const CVT::ErrorC&) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8003, Text(M_LYT_NO_COORDINATE_SYSTEM));
    return false;
  }
}

bool SelectZoneFileControllerC::LoadZones(bool withList) {
  ZoneSourceS source;
  CacheKeyS key;
  ZoneResultT result = m_pZonesDialog->ReadSource(source);
  const std::optional<CacheKeyS> kept = result == ZR_Ok ? ReadCacheKey(GetCachePath(source)) : std::nullopt;
  if (kept) KeepUnit(*kept, source);
  if (result == ZR_Ok) result = MakeCacheKey(source, key);
  if (result != ZR_Ok) return TellFailure(result, source), false;
  if (source.hasBegunAreas)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8014, Text(M_LYT_BEGUN_AREAS, source.path));
  if (source.zones.empty() && !withList && !GUI::Ask(8000, Text(M_LYT_ASK_WITHOUT_ZONES))) return false;
  const bool isCurrent = source.type != ZFT_Job && kept == key;  // areas of a job change and leave the key as it is
  if ((!isCurrent || withList) && source.vertices > MANY_VERTICES) {
    const StringC question = Text(M_LYT_ASK_MANY_ZONES, IO::Path::GetFileNameWithoutExtension(source.path),
                                  source.zones.size(), source.vertices);
    if (!GUI::Ask(8004, question)) return false;
  }
  const std::optional<WindowS> points = isCurrent ? std::nullopt : m_model.GetStakePointsWindow();
  if (points && SeemsInOtherUnit(source, key, *points) &&
      !GUI::Ask(8020, Text(M_LYT_ASK_FAR_ZONES, IO::Path::GetFileName(source.path))))
    return false;
  if (!isCurrent) {
    GUI::ProgressDialogC progress;
    progress.SetText(Text(L_LYT_LOADING_ZONES));
    result = WriteCache(source, key, [&](int percent) { progress.SetProgress(percent); });
  }
  if (result != ZR_Ok) return TellFailure(result, source), false;
  m_model.m_strZoneCache = GetCachePath(source);
  m_model.m_zoneJob = m_pZonesDialog->GetJob();
  m_model.m_controlZones = m_model.m_navigationZones = {};
  return true;
}

void SelectZoneFileControllerC::OnF1Pressed() {
  if (!CanConvert()) return;
  if (m_pZonesDialog->IsNoneSelected()) {
    if (!GUI::Ask(8000, Text(M_LYT_ASK_WITHOUT_ZONES))) return;
    m_model.m_bZonesInUse = false;
  } else if (!LoadZones(false)) {
    return;
  }
  Close(GUI::EC_KEY_CONT);
}

void SelectZoneFileControllerC::OnF4Pressed() {
  if (!CanConvert() || !LoadZones(true)) return;
  const GUI::BusyC busy;
  ZoneSetC set;
  if (!set.Load(m_model.m_strZoneCache, WindowS::All(), m_model.GetConfigModel()->m_bInnerPolygonZones)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 8002, Text(M_LYT_ZONES_NOT_LOADED));
    return;
  }
  std::vector<const ZoneC*> zones;
  for (const ZoneC& zone : set.GetZones()) zones.push_back(&zone);
  const StringC title = m_model.m_zoneJob ? m_model.m_zoneJob->first.GetJobName()
                                          : IO::Path::GetFileNameWithoutExtension(m_model.m_strZoneCache);
  QTN_ASSERT(AddController(CTL_Zones, std::make_unique<ZoneSelectionControllerC>(title, m_model, set, zones), true));
}
}

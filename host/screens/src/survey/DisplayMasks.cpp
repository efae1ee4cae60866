#include "Show.h"
#include "app/HostNumbers.h"
#include "app/SystemState.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "gui/Config.h"
#include "gui/Script.h"
#include "screens/SurveyPages.h"
#include "survey/SurveyLines.h"
#include "system/Menus.h"

namespace ABL {
namespace {
using namespace Screens;
using MaskLinesT = std::array<int, 16>;
constexpr int MASK_COUNT = 3, SYSTEMS = 2;
constexpr int NO_MASK = 0;  // in the choice; the others have their index + 1
constexpr unsigned ARCHIVE_KEY = 17, ARCHIVE_VERSION = 1;
constexpr int MASKS_CHANGED = 4000;

struct MaskT {
  StringC Name;  // empty: not defined
  MaskLinesT Lines{};
  StringC Former;  // names by which settings may still know it, each in brackets
};
using MasksT = std::array<MaskT, MASK_COUNT * SYSTEMS>;

size_t Place(int index, int measSys) {
  const bool exists =
      index >= 0 && index < MASK_COUNT && measSys >= SystemStateC::MS_Gps && measSys <= SystemStateC::MS_Tps;
  return exists ? size_t((measSys - SystemStateC::MS_Gps) * MASK_COUNT + index) : std::numeric_limits<size_t>::max();
}

// First what was measured, then how. Coordinates in the user's order.
MasksT GetDefaults() {
  constexpr MaskLinesT gnss[] = {{LINE_POINT_ID, LINE_CODE, LINE_ANTENNA_HEIGHT, LINE_QUALITY_3D, LINE_POSITIONS_TAKEN,
                                  LINE_EASTING, LINE_NORTHING, LINE_HEIGHT},
                                 {LINE_POINT_ID, LINE_CODE, LINE_CODE_DESCRIPTION, LINE_ANTENNA_HEIGHT, LINE_QUALITY_2D,
                                  LINE_QUALITY_3D, LINE_POSITIONS_TAKEN, LINE_POSITIONS_LEFT}};
  constexpr MaskLinesT tps[] = {
      {LINE_POINT_ID, LINE_CODE, LINE_REFLECTOR_HEIGHT, LINE_HZ, LINE_V, LINE_HORIZONTAL_DISTANCE,
       LINE_HEIGHT_DIFFERENCE, LINE_EASTING, LINE_NORTHING, LINE_HEIGHT},
      {LINE_POINT_ID, LINE_REFLECTOR, LINE_REFLECTOR_CONSTANT, LINE_REFLECTOR_HEIGHT, LINE_AIMING, LINE_VISIBILITY,
       LINE_DISTANCE_MODE, LINE_AVERAGED_DISTANCES, LINE_SLOPE_DISTANCE}};
  MasksT masks;
  for (int index : {0, 1}) {
    const StringC name = Text(TXT_MaskName, index + 1);
    masks[Place(index, SystemStateC::MS_Gps)] = {name, gnss[index]};
    masks[Place(index, SystemStateC::MS_Tps)] = {name, tps[index]};
  }
  for (MaskT& mask : masks) {
    const auto easting = std::find(mask.Lines.begin(), mask.Lines.end(), int(LINE_EASTING));
    if (easting != mask.Lines.end()) std::tie(easting[0], easting[1]) = GUI::InPlanOrder(easting[0], easting[1]);
  }
  return masks;
}

MasksT ReadMasks() {
  CPI::SystemArchiveC archive(0, ARCHIVE_KEY);
  MasksT masks;
  if (!archive.Open()) return GetDefaults();
  for (MaskT& mask : masks) {
    bool isRead = archive.Read(mask.Name);
    for (int& line : mask.Lines) isRead = isRead && archive.Read(line);
    if (!isRead) return GetDefaults();
  }
  for (MaskT& mask : masks) archive.Read(mask.Former);  // older archives have none
  return masks;
}

const MaskT* FindMask(const MasksT& masks, int index, int measSys) {
  const size_t place = Place(index, measSys);
  return place < masks.size() && !masks[place].Name.IsEmpty() ? &masks[place] : nullptr;
}

// mask 1 tps 230 489 490
std::string DefineMask(GUI::ScriptC&, std::string_view rest) {
  const auto parts = GUI::ScriptC::Split(rest);
  if (parts.size() < 3 || (parts[1] != "tps" && parts[1] != "gps")) return "expected: mask INDEX tps|gps LINE...";
  MaskLinesT lines{};
  for (size_t i = 2; i < parts.size() && i - 2 < lines.size(); ++i) lines[i - 2] = std::stoi(parts[i]);
  const StringC name = Text(TXT_MaskName, std::stoi(parts[0]) + 1);
  const int system = parts[1] == "tps" ? SystemStateC::MS_Tps : SystemStateC::MS_Gps;
  return DisplayMaskSettingsC::Store(std::stoi(parts[0]), system, name, lines) ? "" : "no such mask";
}
[[maybe_unused]] const bool s_word = (GUI::ScriptC::AddWord("mask", DefineMask), true);
}

bool DisplayMaskSettingsC::IsDefined(int index, int measSys) {
  return FindMask(ReadMasks(), index, measSys) != nullptr;
}
StringC DisplayMaskSettingsC::GetName(int index, int measSys) {
  const MasksT masks = ReadMasks();
  const MaskT* mask = FindMask(masks, index, measSys);
  return mask ? mask->Name : StringC();
}
int DisplayMaskSettingsC::Find(const StringC& name, int measSys) {
  const MasksT masks = ReadMasks();
  int former = -1;
  for (int index = 0; index < MASK_COUNT; ++index) {
    const MaskT* mask = FindMask(masks, index, measSys);
    if (mask && mask->Name == name) return index;
    if (mask && mask->Former.Find(L"<" + name + L">") >= 0) former = index;
  }
  return former;
}
std::array<int, 16> DisplayMaskSettingsC::GetLines(int index, int measSys) {
  const MasksT masks = ReadMasks();
  const MaskT* mask = FindMask(masks, index, measSys);
  return mask ? mask->Lines : MaskLinesT{};
}
bool DisplayMaskSettingsC::Store(int index, int measSys, const StringC& name, const std::array<int, 16>& lines) {
  MasksT masks = ReadMasks();
  const size_t place = Place(index, measSys);
  if (place >= masks.size()) return false;
  MaskT& changed = masks[place];
  const StringC former = name.IsEmpty() ? StringC() : changed.Former;
  const bool isRenamed = !changed.Name.IsEmpty() && changed.Name != name;
  changed = {name, lines, isRenamed ? former + L"<" + changed.Name + L">" : former};
  CPI::SystemArchiveC archive(0, ARCHIVE_KEY);
  archive.SetVersionNumber(ARCHIVE_VERSION);
  for (const MaskT& mask : masks) {
    archive.Write(mask.Name);
    for (int line : mask.Lines) archive.Write(line);
  }
  for (const MaskT& mask : masks) archive.Write(mask.Former);
  if (!archive.Store()) return false;
  SystemStateC::Instance()->GetSubject().Notify(MASKS_CHANGED, 0);
  return true;
}

DisplayMaskDialogC::DisplayMaskDialogC(int index, SurveyModelC* model, int measSys)
    : m_name(DisplayMaskSettingsC::GetName(index, measSys)) {
  m_pointId = AddSurveyLines(*this, DisplayMaskSettingsC::GetLines(index, measSys), model);
}
StringC DisplayMaskDialogC::GetMaskName() const { return m_name; }
StringC DisplayMaskDialogC::GetImageUrl() const { return {}; }  // the name alone stands on the tab
GUI::ComboLineCtrlC* DisplayMaskDialogC::GetPointIdCtrl() const { return m_pointId; }

DisplayMaskCtrlC::DisplayMaskCtrlC(AppConfigModelC* config) : ComboLineCtrlC(IC_ComboBox) {
  SetCaption(Text(TXT_DisplayMask));
  AddPages();
  if (config) Select(config->GetDisplayMask());
  m_onSystem.Attach(SystemStateC::Instance()->GetSubject());
}

void DisplayMaskCtrlC::Select(const StringC& name) {
  GetComboBoxInputCtrl()->SetSelectedId(DisplayMaskSettingsC::Find(name, SystemStateC::Instance()->GetMeasSys()) + 1);
}
void DisplayMaskCtrlC::AddPages() {
  auto* box = GetComboBoxInputCtrl();
  box->AddItem(HostText(HOST_NoneInBrackets), NO_MASK);
  const int system = SystemStateC::Instance()->GetMeasSys();
  for (int index = 0; index < MASK_COUNT; ++index) {
    if (DisplayMaskSettingsC::IsDefined(index, system))
      box->AddItem(DisplayMaskSettingsC::GetName(index, system), index + 1);
  }
}

void DisplayMaskCtrlC::OnSystemEvent(int event, int) {
  if (event != MASKS_CHANGED) return;
  auto* box = GetComboBoxInputCtrl();
  const int chosen = box->GetSelectedId();
  box->RemoveAllItems();
  AddPages();
  if (!box->SetSelectedId(chosen)) box->SetSelectedId(NO_MASK);
}

bool DisplayMaskCtrlC::IsPageChosen() { return GetComboBoxInputCtrl()->GetSelectedId() > NO_MASK; }
bool DisplayMaskCtrlC::Edit() {
  return IsPageChosen() &&
         Show(MakeMaskPage(GetComboBoxInputCtrl()->GetSelectedId() - 1, SystemStateC::Instance()->GetMeasSys()));
}
}

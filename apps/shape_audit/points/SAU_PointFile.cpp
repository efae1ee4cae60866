#include "points/SAU_PointFile.h"

#include "SAU_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_StreamReader.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "model/SAU_Messages.h"

namespace SAU {
namespace {
constexpr struct {
  unsigned text;
  double metres;
} UNITS[] = {
    {HOST_Metre, 1}, {HOST_InternationalFoot, 0.3048}, {HOST_UsSurveyFoot, 1200.0 / 3937}, {HOST_Millimetre, 0.001}};
enum MessageT { MSG_NoData = 8011, MSG_NoMemory = 8006, MSG_LeftOut = 8012 };

double GetUnitFactor(int unit) { return unit >= 0 && size_t(unit) < std::size(UNITS) ? UNITS[unit].metres : 1; }
}

// A PTS line begins with the coordinates, the others with a name. What follows the coordinates is passed over.
ImportResultT ReadPointFile(const StringC& path, int form, double factor, std::vector<Point>& points,
                            GUIEx::ProgressI* progress, size_t* leftOut) try {
  constexpr size_t linesPerReport = 1000;
  const bool isPts = form == RS_FromPts;
  const int first = isPts ? 0 : 1;
  IO::StreamReaderC reader(path);
  reader.Open();
  GUIEx::ProgressManager manager(progress);
  manager.SetMaximum(reader.GetSize());
  size_t lines = 0;
  bool areMixed = false;  // blanks and marks
  double announced = 0;   // by counts in front of the points
  while (const char* text = reader.ReadLine()) {
    // Blanks in a row part two fields. Commas and semicolons do it one by one, and a name may hold blanks then.
    // Behind the coordinates stand remarks with any of them: what comes first in the line is tried first.
    std::array<double, 3> place{};
    const auto hasPlace = [&](const IO::TextRecordC& record) {
      for (int i = 0; i < 3; ++i) {
        if (record.GetNumber(first + i, place[size_t(i)]) != IO::TextRecordC::FT_Ok) return false;
      }
      return true;
    };
    const IO::TextFormatS blanks{L" \t", true}, marks{.minFields = first + 3};
    const char* const mark = isPts ? nullptr : std::strpbrk(text, ",;");
    const bool isMarkFirst = mark && mark == std::strpbrk(text, " \t,;");
    IO::TextRecordC line(text, isMarkFirst ? marks : blanks);
    if (mark && !hasPlace(line)) line = IO::TextRecordC(text, isMarkFirst ? blanks : marks);
    // Both may stand in one line, when the file begins so. "P 2,10,20" just lacks its height, "P2 10,20,30" does not.
    int nameLength = 0;  // of one like "P 2"
    std::sscanf(text, " %*[^0-9 \t] %*[0-9] %n", &nameLength);
    const bool hasNumberInName = mark && !isMarkFirst && text + nameLength == mark;
    if (mark && !hasPlace(line) && (areMixed || (points.empty() && !hasNumberInName)) && !std::strstr(text, ",,") &&
        !std::strstr(text, ";;"))
      line = IO::TextRecordC(text, {L" \t,;", true}), areMixed |= hasPlace(line);
    if (line.GetCount() == 0) continue;
    if (isPts && line.GetCount() == 1 && double(lines) >= announced &&
        line.GetNumber(0, place[0]) == IO::TextRecordC::FT_Ok && place[0] >= 0) {
      announced += place[0];
      continue;
    }
    if (++lines % linesPerReport == 0 && !manager.SetPosition(reader.GetPosition())) return IR_Cancelled;
    const bool isPoint = hasPlace(line) && std::ranges::all_of(place, [factor](double at) {
                           return std::abs(factor * at) <= ABLEx::FARTHEST;
                         });
    if (leftOut && !isPoint) ++*leftOut;
    if (!isPoint) continue;
    if (form == RS_FromYx) std::swap(place[0], place[1]);
    points.push_back({factor * place[0], factor * place[1], factor * place[2]});
  }
  if (double(lines) < announced) return IR_CutOff;
  return points.empty() ? IR_NoData : IR_Done;
} catch (const IO::IOException&) {
  return IR_Failed;
}

void TellLeftOut(size_t lines) {
  if (lines > 0) Warn(MSG_LeftOut, Text(M_SAU_LINES_LEFT_OUT, uint32_t(lines)));
}

// --- the lines that choose a file

namespace {
enum ItemT { I_Form, I_Unit, I_Data, I_Device, I_File };
void Fill(GUI::ComboBoxCtrlC& box, const std::vector<std::pair<int, StringC>>& entries, int selected) {
  box.RemoveAllItems();
  for (const auto& [id, text] : entries) box.AddItem(text, id);
  if (!entries.empty() && !box.SetSelectedId(selected)) box.SetSelectedId(entries.front().first);
}
}

FileLinesC::FileLinesC(GUI::StandardDialogC& page, AppModel& model, int firstItem, std::vector<FormS> forms,
                       unsigned choiceKey, int fileKey)
    : m_model(model), m_firstItem(firstItem), m_forms(std::move(forms)), m_choiceKey(choiceKey) {
  GetItems().Load(&model);
  const auto addChoice = [&](ItemT item, TextTokenT caption) {
    auto* line = page.AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
    line->SetId(m_firstItem + item);
    line->SetCaption(Text(caption));
    return line;
  };
  const auto getItem = [&](ItemT item) {
    int value = 0;
    m_model.GetItemVal(m_firstItem + item, value);
    return value;
  };
  m_form = addChoice(I_Form, P_SAU_REF_IMP_FILETYPE);
  m_data = addChoice(I_Data, P_SAU_REF_IMP_DATATYPE);
  m_unit = addChoice(I_Unit, P_SAU_REF_IMP_UNITS);
  std::vector<std::pair<int, StringC>> formEntries, units;
  for (const FormS& form : m_forms) formEntries.emplace_back(form.form, Text(TextTokenT(form.text)));
  for (size_t i = 0; i < std::size(UNITS); ++i) units.emplace_back(int(i), HostText(UNITS[i].text));
  Fill(*m_form->GetComboBoxInputCtrl(), formEntries, getItem(I_Form));
  Fill(*m_unit->GetComboBoxInputCtrl(), units, getItem(I_Unit));
  m_device = page.AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  m_device->SetId(m_firstItem + I_Device);
  m_device->SetCaption(HostText(HOST_FromDevice));
  m_device->SetSelectedMemDevice(ABL::AppSystemInfoC::eDevicesT(getItem(I_Device)));
  m_file = page.AddCtrl(std::make_unique<GUIEx::FileComboLineCtrlC>());
  m_file->SetId(m_firstItem + I_File);
  m_file->SetCaption(HostText(HOST_File));
  m_file->GetModel()->SetTitle(Text(T_SAU_REF_IMP_FILES));
  m_file->GetModel()->SetFolder(IO::Utils::F_Data);
  m_file->SetDeviceCtrl(m_device);
  page.Group(m_form, m_unit);
  page.Group(m_device, m_file);
  m_formChanged.Attach(m_form->GetSubject());
  ShowForm();
  m_file->SetPersistenceKey(fileKey, SAU_APP_ID);
}

GUIEx::GModelPersistence FileLinesC::GetItems() const {
  GUIEx::GModelPersistence items(SAU_APP_ID, m_choiceKey, GUIEx::GModelPersistence::InConfigurationSet);
  return items.AddItem(m_firstItem + I_Form).AddItem(m_firstItem + I_Data).AddItem(m_firstItem + I_Unit);
}
const FileLinesC::FormS& FileLinesC::GetForm() const {
  const int chosen = m_form->GetComboBoxInputCtrl()->GetSelectedId();
  const auto found =
      std::find_if(m_forms.begin(), m_forms.end(), [=](const FormS& form) { return form.form == chosen; });
  return found == m_forms.end() ? m_forms.front() : *found;
}

void FileLinesC::ShowForm() {
  const FormS& form = GetForm();
  std::vector<std::pair<int, StringC>> data;
  for (const auto& [kind, text] : form.data) data.emplace_back(kind, Text(TextTokenT(text)));
  int selected = 0;
  m_model.GetItemVal(m_firstItem + I_Data, selected);
  Fill(*m_data->GetComboBoxInputCtrl(), data, selected);
  m_data->SetHidden(data.empty());
  m_file->GetModel()->SetFilter(form.pattern);
  m_file->RefreshFileList();
}

StringC FileLinesC::GetPath() const { return m_file->GetModel()->GetPathToFile(); }
int FileLinesC::GetKind() const {
  return GetForm().data.empty() ? GetForm().form : m_data->GetComboBoxInputCtrl()->GetSelectedId();
}
double FileLinesC::GetFactor() const { return GetUnitFactor(m_unit->GetComboBoxInputCtrl()->GetSelectedId()); }

void FileLinesC::StoreChoice() {
  m_model.SetItemVal(m_firstItem + I_Form, GetForm().form);
  m_model.SetItemVal(m_firstItem + I_Unit, m_unit->GetComboBoxInputCtrl()->GetSelectedId());
  if (!GetForm().data.empty()) m_model.SetItemVal(m_firstItem + I_Data, GetKind());
  m_model.SetItemVal(m_firstItem + I_Device, unsigned(m_device->GetSelectedMemDevice()));
  m_model.SetItemVal(m_firstItem + I_File, IO::Path::GetFileName(GetPath()));
  GetItems().Store(&m_model);
  m_file->StoreLastSelection();
}

// --- compared points

PointsImporterController::PointsImporterController(AppModel& model) {
  enum KeyT { KEY_Choice = 113, KEY_File = 114 };
  SetTitle(Text(T_SAU_REF_IMP));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_lines = std::make_unique<FileLinesC>(
      *page, model, MI_ImpPtsFileType,
      std::vector<FileLinesC::FormS>{{RS_FromPts, V_SAU_REF_IMP_FILETYPE_PTS, L"*.pts", {}},
                                     {RS_FromXy, V_SAU_REF_IMP_FILETYPE_ASCII_XY, L"*.*", {}},
                                     {RS_FromYx, V_SAU_REF_IMP_FILETYPE_ASCII_YX, L"*.*", {}}},
      KEY_Choice, KEY_File);
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void PointsImporterController::OnF1Pressed() {
  const StringC path = m_lines->GetPath();
  if (!dynamic_cast<GUI::StandardDialogC*>(GetDialog(1))->ConfirmInput() || path.IsEmpty()) return;
  m_points = {};
  ImportResultT result = IR_Failed;
  size_t leftOut = 0;
  try {
    GUIEx::ProgressDialog progress;
    progress.ShowCancelKey();
    result = ReadPointFile(path, m_lines->GetKind(), m_lines->GetFactor(), m_points.points, &progress, &leftOut);
  } catch (const std::bad_alloc&) {
    Warn(MSG_NoMemory, Text(M_SAU_ERR_NO_ENOUGH_RAM_FOR_CLOUD));
    return;
  }
  if (result == IR_Cancelled) return;
  if (result != IR_Done) {
    Warn(MSG_NoData, Text(result == IR_CutOff ? M_SAU_FILE_CUT_OFF : M_SAU_REF_IMP_NO_DATA));
    return;
  }
  TellLeftOut(leftOut);
  m_points.name = IO::Path::GetFileNameWithoutExtension(path);
  m_lines->StoreChoice();
  Close(GUI::EC_KEY_CONT);
}
}

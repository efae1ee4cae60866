#include "cutsheet/KNM_Export.h"

#include "app/Controls.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/run/UTLEx_Space.h"
#include "commands/KNM_CommandLines.h"
#include "gui/Complaint.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "inventory/list/ATY_Items.h"
#include "inventory/rules/ATY_JobCodes.h"
#include "model/KNM_Model.h"

namespace KNM {
namespace {
using LineT = GUI::ComboLineCtrlC;
using BoxT = GUI::MessageDialogC;
constexpr int MAX_FILE_NAME = 64;

StringC Quote(StringC field, wchar_t separator) {
  if (field.str().find_first_of(std::wstring(L"\"\r\n") + separator) == std::wstring::npos) return field;
  field.Replace(L"\"", L"\"\"");
  return StringC(L"\"") + field + StringC(L"\"");
}
}

bool WriteCutsheet(const StringC& path, const CutsheetDefinitionS& definition,
                   std::span<const StakedPointS* const> points) {
  constexpr wchar_t SEPARATORS[] = {L',', L' ', L'\t', L';'};
  const wchar_t separator = SEPARATORS[definition.separator];
  const size_t width = definition.GetWidth();
  StringC text;
  const auto addLine = [&](const std::function<StringC(int column)>& get) {
    for (size_t i = 0; i < width; ++i) {
      if (i > 0) text += separator;
      text += Quote(get(definition.columns[i]), separator);
    }
    text += L"\r\n";
  };
  if (definition.hasTitles) addLine(GetColumnTitle);
  for (const StakedPointS* point : points) addLine([&](int column) { return GetColumnText(*point, column, true); });
  try {
    IO::StreamWriterC file(path, !IO::FitsWindows1252(text));  // names may have letters that it lacks
    file.Create();
    file.WriteString(text);
    file.Close();
    return true;
  } catch (const IO::IOException&) {
    return false;
  }
}

class ExportControllerC::PageC : public GUI::StandardDialogC {
 public:
  explicit PageC(const StakedPointsC& points) : m_points(points), m_model(*KNM::GetModel()) {
    SetTitle(Text(T_KNM_EXPORT));
  }

  void OnInitDialog() override {
    const ExportChoiceS choice = m_model.GetExportChoice();
    ODM::DbDatabaseC* job = m_model.GetMeasJobHelper().GetDatabase();
    m_device = Add(std::make_unique<ABL::MemoryDeviceCtrlC>(), HostText(HOST_ToDevice));
    if (!m_device->SetSelectedMemDevice(choice.device))
      m_device->SetSelectedMemDevice(ABL::AppSystemInfoC::GetDefaultDevice());
    m_folder = Add(std::make_unique<LineT>(LineT::IC_ComboBox), Text(P_KNM_FOLDER));
    m_folder->GetComboBoxInputCtrl()->AddItem(Text(V_KNM_DATA_FOLDER), 0);
    m_folder->GetComboBoxInputCtrl()->AddItem(Text(V_KNM_JOB_FOLDER), 1);
    m_folder->GetComboBoxInputCtrl()->SetSelectedId(choice.folder);
    m_name = Add(std::make_unique<LineT>(LineT::IC_String), Text(P_KNM_FILE_NAME));
    m_name->GetStringInputCtrl()->SetCharsCountMax(MAX_FILE_NAME);
    m_name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
    if (job) m_name->GetStringInputCtrl()->SetString(IO::Path::NormalizeFileName(job->GetInfo().GetJobName()));
    Group(m_device, m_name);

    m_byTime = AddCheck(P_KNM_BY_TIME, choice.byTime);
    const auto [first, last] = GetTimes();
    m_from = AddTime(Text(P_KNM_FROM_TIME), first);
    m_to = AddTime(Text(P_KNM_TO_TIME), last);
    Group(m_byTime, m_to.row);
    m_byRange = AddCheck(P_KNM_BY_RANGE, choice.byRange);
    m_range =
        Add(std::make_unique<PointRangeCommandCtrlC>(ABL::JobHelperRefC(job), this), Text(P_KNM_POINT_RANGE_COMMAND));
    m_range->InitializeCommand(choice.pointRange);
    Group(m_byRange, m_range);
    m_byCode = AddCheck(P_KNM_BY_CODE, choice.byCode);
    m_codes = AddCtrl(std::make_unique<GUI::TextCtrlC>());
    Group(m_byCode, m_codes);
    ShowLines();
    StandardDialogC::OnInitDialog();
  }

  void ShowLines() {
    const bool inJobFolder = GetFolder() == 1;
    if (inJobFolder)
      m_device->SetSelectedMemDevice(ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob));
    m_device->SetCtrlState(inJobFolder ? LineT::CS_FocusUnable : LineT::CS_ReadWrite);
    for (const TimeS& time : {m_from, m_to}) {
      for (GUI::BaseCtrlC* part : std::initializer_list<GUI::BaseCtrlC*>{time.text, time.row, time.date, time.time})
        part->SetHidden(!m_byTime->IsChecked());
    }
    m_range->SetHidden(!m_byRange->IsChecked());
    m_codes->SetHidden(!m_byCode->IsChecked());
    ShowCodes();
    if (!GetController()) return;
    if (m_byCode->IsChecked())
      GetController()->SetFunctionKey(GUI::FK5, Text(K_KNM_CODES), GetController());
    else
      GetController()->RemoveFunctionKey(GUI::FK5);
    GetController()->RefreshFunctionKeys();
  }

  void ShowCodes() {
    const StringC names = ATY::JoinNames(m_model.GetCodeFilter().GetNames());
    m_codes->SetText(names.IsEmpty() ? HostText(HOST_All) : names);
  }

  void FollowPoints() { m_range->ResetValidity(); }

  // The values are there, and the range is known. False: the user knows why.
  bool Take() {
    if (!ConfirmInput()) return false;
    ODM::DbDatabaseC* job = m_model.GetMeasJobHelper().GetDatabase();
    m_codeNames = m_model.GetCodeFilter().GetNames();
    for (StringC& name : m_codeNames)  // as this job writes it, which may have b and B
      if (const auto code = ATY::FindPointCode(*job, name); code.IsValid()) name = code->GetName();
    m_ids.clear();
    if (m_byRange->IsChecked()) {
      const auto result = m_range->Validate(false);
      if (result == GUI::InputValidationC::VR_Empty) GUI::Complain(*this, HostText(HOST_ValueMissing));
      if (result != GUI::InputValidationC::VR_Ok) return m_range->SetFocus(), false;
      for (const uint32_t record : m_range->GetPointUniqueIds()) {
        const auto point = job->Get<ODM::DbTechnicalPointC>(record);
        if (point.IsValid()) m_ids.insert(point->GetPointId().str());
      }
    }
    m_model.SetExportChoice({m_device->GetSelectedMemDevice(), GetFolder(), GetName(), m_range->GetCommand(),
                             m_byTime->IsChecked(), m_byRange->IsChecked(), m_byCode->IsChecked()});
    return true;
  }

  bool Passes(const StakedPointS& point) const {
    if (m_byCode->IsChecked() && !m_codeNames.empty() &&
        std::ranges::find(m_codeNames, point.code) == m_codeNames.end())
      return false;
    if (m_byRange->IsChecked() && !m_ids.contains(point.id.str())) return false;
    constexpr double SECOND = 1.0 / 86400;  // what the user sees
    return !m_byTime->IsChecked() || (point.time > GetTime(m_from) - SECOND && point.time < GetTime(m_to) + SECOND);
  }

  // "" when the device is not there.
  StringC GetPath() const {
    StringC folder;
    const auto type = GetFolder() == 1 ? CPI::ftPointRelatedDB : CPI::ftUserAscii;
    if (!CPI::Sensor()->GetPath(GetDevice(), type, folder)) return {};
    StringC name = GetName(), end = name.Right(4);
    end.MakeUpper();
    if (end != L".CSV") name += L".csv";
    return IO::Path::Combine(folder, name);
  }
  unsigned GetDevice() const { return m_device->GetSelectedMemDevice(); }

 private:
  struct TimeS {
    GUI::TextCtrlC* text = nullptr;
    GUI::ComboLineFlexCtrlC* row = nullptr;
    LineT *date = nullptr, *time = nullptr;
  };

  template <class T>
  T* Add(std::unique_ptr<T> line, const StringC& caption) {
    line->SetId(++m_lastId);
    line->SetCaption(caption);
    T* placed = AddCtrl(std::move(line));
    m_onInput.Attach(placed->GetSubject());
    return placed;
  }
  GUI::CheckBoxCtrlC* AddCheck(TextTokenT text, bool isOn) {
    GUI::CheckBoxCtrlC* check = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    check->SetId(++m_lastId);
    check->SetText(Text(text));
    check->SetChecked(isOn);
    m_onInput.Attach(check->GetSubject());
    return check;
  }
  TimeS AddTime(const StringC& caption, double value) {
    TimeS parts;
    parts.row = AddCtrl(std::make_unique<GUI::ComboLineFlexCtrlC>());
    parts.text = parts.row->AddChild(std::make_unique<GUI::TextCtrlC>());
    parts.text->SetText(caption);
    for (const auto& [part, kind] : {std::pair(&parts.date, LineT::IC_Date), {&parts.time, LineT::IC_Time}}) {
      auto line = std::make_unique<LineT>(kind);
      line->SetId(++m_lastId);
      line->GetValueInputCtrl()->SetValue(value);
      *part = parts.row->AddChild(std::move(line));
    }
    return parts;
  }

  int GetFolder() const { return m_folder->GetComboBoxInputCtrl()->GetSelectedId(); }
  StringC GetName() const { return m_name->GetStringInputCtrl()->GetString(); }
  static double GetTime(const TimeS& parts) {
    const double time = parts.time->GetValueInputCtrl()->GetValue();
    return std::floor(parts.date->GetValueInputCtrl()->GetValue()) + time - std::floor(time);
  }
  std::pair<double, double> GetTimes() const {  // the earliest and the latest one
    if (m_points.GetItemCount() == 0) return {GUI::GetActualTime(), GUI::GetActualTime()};
    std::pair times(std::numeric_limits<double>::max(), 0.0);
    for (int i = 0; i < m_points.GetItemCount(); ++i) {
      const double time = m_points.GetRecord(size_t(i))->GetTime();
      times = {std::min(times.first, time), std::max(times.second, time)};
    }
    return times;
  }
  void OnInput(int event, int) {
    if (event == GUI::CE_SelectionChanged || event == GUI::CE_Toggled) ShowLines();
  }

  const StakedPointsC& m_points;
  SwiftMarkModelC& m_model;
  int m_lastId = 0;
  ABL::MemoryDeviceCtrlC* m_device = nullptr;
  LineT *m_folder = nullptr, *m_name = nullptr;
  GUI::CheckBoxCtrlC *m_byTime = nullptr, *m_byRange = nullptr, *m_byCode = nullptr;
  TimeS m_from, m_to;
  PointRangeCommandCtrlC* m_range = nullptr;
  GUI::TextCtrlC* m_codes = nullptr;
  std::vector<StringC> m_codeNames;
  std::unordered_set<std::wstring> m_ids;
  OBS::ObserverC m_onInput{this, &PageC::OnInput};
};

ExportControllerC::ExportControllerC(StakedPointsC& points) : m_points(points), m_definition(LoadCutsheet()) {
  SetTextApplId(KNM_APP_ID);
}

void ExportControllerC::OnInitController() {
  m_page = AddDialog(1, std::make_unique<PageC>(m_points), true);
  SetFunctionKey(GUI::FK1, Text(K_KNM_EXPORT), this);
  SetFunctionKey(GUI::FK3, Text(K_KNM_COLUMNS), this);
  ControllerC::OnInitController();
}

// The app in front may have changed the points.
void ExportControllerC::OnReturned() {
  ControllerC::OnReturned();
  m_points.Refresh(true);
  m_page->FollowPoints();
}

void ExportControllerC::OnF1Pressed() {
  const auto tell = [](int kind, int number, TextTokenT text, const auto&... args) {
    GUI::ShowMessage(BoxT::MessageTypeT(kind), number, Text(text, args...));
  };
  if (!m_page->Take()) return;
  if (m_definition.GetWidth() == 0) {
    tell(BoxT::MT_Warning, 9326, M_KNM_NO_COLUMN);
    return;
  }
  std::vector<const StakedPointS*> points;
  for (int i = 0; i < m_points.GetItemCount(); ++i) {
    if (m_page->Passes(m_points.GetPoint(size_t(i)))) points.push_back(&m_points.GetPoint(size_t(i)));
  }
  if (points.empty()) {
    tell(BoxT::MT_Warning, 9322, M_KNM_NOTHING_EXPORTED);
    return;
  }
  if (!UTLEx::RequestDevice(m_page->GetDevice())) return;
  const StringC path = m_page->GetPath(), name = IO::Path::GetFileName(path);
  if (IO::File::Exists(path) && !GUI::Ask(9321, Text(M_KNM_FILE_EXISTS, name))) return;
  if (path.IsEmpty() || !WriteCutsheet(path, m_definition, points)) {
    tell(BoxT::MT_Error, 9324, M_KNM_NOT_EXPORTED, name);
    return;
  }
  tell(BoxT::MT_Info, 9325, M_KNM_EXPORTED, int(points.size()), name);
  Close(GUI::EC_KEY_CONT);
}

void ExportControllerC::OnF3Pressed() {
  QTN_ASSERT(Run(CTL_Definition, [this] { return std::make_unique<CutsheetDefinitionControllerC>(m_definition); }));
}
void ExportControllerC::OnF5Pressed() {
  QTN_ASSERT(Run(CTL_CodeFilter,
                 [] { return std::make_unique<ATY::ItemCodeFilterControllerC>(KNM::GetModel()->GetCodeFilter()); }));
}
void ExportControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
  m_page->ShowCodes();
}
}

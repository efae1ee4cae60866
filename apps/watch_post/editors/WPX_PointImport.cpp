#include "editors/WPX_PointImport.h"

#include "WPX_Texts.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "editors/WPX_NewPositions.h"
#include "gui/Application.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "sets/WPX_ReflectorNames.h"

namespace WPX {
namespace {
using M = CfgImportAsciiModel;
using LineC = GUI::ComboLineCtrlC;
constexpr int ARCHIVE_Layout = 56, COLUMNS = 20, LONGEST_ID = 16;

GUIEx::GModelPersistence MakeArchive() {
  GUIEx::GModelPersistence archive(WPX_APP_ID, ARCHIVE_Layout, GUIEx::GModelPersistence::InConfigurationSet);
  archive.AddItems({M::MI_HeaderLines, M::MI_Delimiter, M::MI_Easting, M::MI_Northing, M::MI_Height, M::MI_PositionId,
                    M::MI_ReflectorHeight, M::MI_ReflectorName, M::MI_LineNrPerPoint, M::MI_Multispaces});
  return archive;
}

const wchar_t* GetSeparator(int delimiter) {
  static constexpr std::array separators{L",", L" ", L"\t", L";", L"\n"};
  return separators[size_t(std::clamp(delimiter, 0, int(M::DT_LineFeed)))];
}
}

// ---- The layout

CfgImportAsciiModel::CfgImportAsciiModel() {
  for (const auto& [item, value] : {std::pair(int(MI_HeaderLines), 0),
                                    {MI_Delimiter, DT_Comma},
                                    {MI_PositionId, 1},
                                    {MI_Easting, 2},
                                    {MI_Northing, 3},
                                    {MI_Height, 4},
                                    {MI_ReflectorHeight, 0},
                                    {MI_ReflectorName, 0},
                                    {MI_LineNrPerPoint, 4}}) {
    AddItem(item, VT_Short);
    SetItemVal(item, value);
  }
  AddItem(MI_Multispaces, VT_Boolean);
  SetItemVal(MI_Multispaces, true);
  AddItem(MI_Example, VT_WString);
  MakeArchive().Load(this);
  UpdateExample();
}

bool CfgImportAsciiModel::Store() { return QTN_ASSERT(MakeArchive().Store(this)); }

int CfgImportAsciiModel::GetNumber(int item) const {
  int value = 0;
  GetItemVal(item, value);
  return value;
}

void CfgImportAsciiModel::UpdateExample() {
  static constexpr std::array labels{L"P", L"E", L"N", L"H", L"T.Hgt", L"T.Name"};
  const int delimiter = GetNumber(MI_Delimiter);
  const StringC mark = delimiter == DT_Comma || delimiter == DT_Semicolon ? GetSeparator(delimiter) : L"/";
  StringC example;
  for (int column = 1; column <= COLUMNS; ++column) {
    for (int item = MI_PositionId; item <= MI_ReflectorName; ++item)
      if (GetNumber(item) == column) example += labels[size_t(item - MI_PositionId)];
    if (column < COLUMNS) example += mark;
  }
  SetItemVal(MI_Example, example);
}

// ---- Its page

CfgImportAsciiCtl::CfgImportAsciiCtl() {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_CFG_IMPORT_ASCII));
  QTN_ASSERT(SetModel(new CfgImportAsciiModel));
  auto page = std::make_unique<GUI::StandardDialogC>();
  const auto addNumbers = [&](int item, const StringC& caption, int first, int last) {
    LineC* line = page->AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
    line->SetId(item);
    line->SetCaption(caption);
    for (int i = first; i <= last; ++i)
      line->GetComboBoxInputCtrl()->AddItem(i ? StringC::Formatted(L"%d", i) : HostText(HOST_None), i);
    return line;
  };
  addNumbers(M::MI_HeaderLines, HostText(HOST_HeaderLines), 0, 25);
  LineC* delimiter = page->AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
  delimiter->SetId(M::MI_Delimiter);
  delimiter->SetCaption(HostText(HOST_Separator));
  for (const auto& [value, text] : {std::pair(M::DT_Comma, HOST_Comma),
                                    {M::DT_Space, HOST_Blank},
                                    {M::DT_Tab, HOST_Tab},
                                    {M::DT_Semicolon, HOST_Semicolon}})
    delimiter->GetComboBoxInputCtrl()->AddItem(HostText(text), value);
  delimiter->GetComboBoxInputCtrl()->AddItem(Text(V_LINE_FEED), M::DT_LineFeed);
  m_linesPerPoint = addNumbers(M::MI_LineNrPerPoint, Text(P_LINES_PER_POINT), 1, COLUMNS);
  auto* join = page->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  join->SetId(M::MI_Multispaces);
  join->SetText(HostText(HOST_SeveralBlanksAsOne));
  m_joinSpaces = join;
  addNumbers(M::MI_PositionId, HostText(HOST_PointId), 1, COLUMNS);
  addNumbers(M::MI_Easting, HostText(HOST_Easting), 1, COLUMNS);
  addNumbers(M::MI_Northing, HostText(HOST_Northing), 1, COLUMNS);
  addNumbers(M::MI_Height, HostText(HOST_Height), 1, COLUMNS);
  addNumbers(M::MI_ReflectorHeight, Text(P_WPX_REFLECTOR_HEIGHT_POS), 0, COLUMNS);
  addNumbers(M::MI_ReflectorName, Text(P_WPX_REFLECTOR_NAME_POS), 0, COLUMNS);
  GUI::AddOutput(*page, LineC::IC_String, HostText(HOST_Example))->SetId(M::MI_Example);
  QTN_ASSERT(AddDialog(104, std::move(page), true));
  AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  ShowLines();
}

void CfgImportAsciiCtl::ShowLines() {
  m_linesPerPoint->SetHidden(GetLayout().GetNumber(M::MI_Delimiter) != M::DT_LineFeed);
  m_joinSpaces->SetHidden(GetLayout().GetNumber(M::MI_Delimiter) != M::DT_Space);
}

void CfgImportAsciiCtl::OnUserEvent(int event, int ctrlId) {
  GControllerC::OnUserEvent(event, ctrlId);
  if (event != GUI::CE_SelectionChanged) return;
  GetLayout().UpdateExample();
  ShowLines();
}

void CfgImportAsciiCtl::OnF1Pressed() {
  for (int item = M::MI_PositionId; item <= M::MI_ReflectorName; ++item)
    for (int other = item + 1; other <= M::MI_ReflectorName; ++other)
      if (GetLayout().GetNumber(other) && GetLayout().GetNumber(item) == GetLayout().GetNumber(other)) {
        dynamic_cast<GUI::StandardDialogC&>(*GetActiveDialog()).GetCtrl(item)->SetFocus();
        GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(M_WPX_DUPLICATED_COLUMN));
        return;
      }
  GetLayout().Store();
  Close(GUI::EC_KEY_CONT);
}

// ---- The file

int PointFileT::CountIncomplete() const { return int(std::ranges::count_if(Positions, &FilePositionT::IsIncomplete)); }

PointFileT ReadPointFile(const StringC& path, const CfgImportAsciiModel& layout) {
  const ReflectorNames reflectors;
  const int delimiter = layout.GetNumber(M::MI_Delimiter);
  const bool isByLine = delimiter == M::DT_LineFeed;
  const IO::TextFormatS format{.separators = GetSeparator(delimiter),
                               .joinRuns = delimiter == M::DT_Space && layout.GetNumber(M::MI_Multispaces),
                               .headerLines = layout.GetNumber(M::MI_HeaderLines),
                               .linesPerRecord = isByLine ? std::max(layout.GetNumber(M::MI_LineNrPerPoint), 1) : 1};
  PointFileT file;
  std::vector<int> rejected;
  const auto take = [&](const IO::TextRecordC& record, int) {
    const auto column = [&](int item) { return layout.GetNumber(item) - 1; };
    const auto number = [&](int item) {
      double value = 0;
      // An id like "12E4" in a column that was mixed up is no easting.
      const bool isPlain = record.GetText(column(item)).FindOneOf(L"eE") < 0;
      return column(item) >= 0 && isPlain && record.GetNumber(column(item), value) == IO::TextRecordC::FT_Ok
                 ? value
                 : GMP::NaN();
    };
    FilePositionT read{std::make_shared<Position>()};
    Position& position = *read.Position;
    position.Name = record.GetText(column(M::MI_PositionId));
    position.Design = {number(M::MI_Easting), number(M::MI_Northing), number(M::MI_Height)};
    const GMPEx::Point& p = position.Design;
    if (position.Name.IsEmpty() || position.Name.GetLength() > LONGEST_ID || std::isnan(p.x + p.y + p.z) ||
        !ABLEx::IsPossible(GMP::ToPosition(p.ToGMP())))
      return false;
    if (column(M::MI_ReflectorName) >= 0) {
      const StringC reflector = reflectors.ToReflectorName(record.GetText(column(M::MI_ReflectorName)));
      read.HasReflector = !reflector.IsEmpty() && position.SetReflectorByName(reflector);
    }
    const double height = number(M::MI_ReflectorHeight);
    read.HasHeight = !std::isnan(height);
    if (read.HasHeight) position.MeasConfig.SetReflectorHeight(float(height));
    read.IsIncomplete = (column(M::MI_ReflectorHeight) >= 0 && !read.HasHeight) ||
                        (column(M::MI_ReflectorName) >= 0 && !read.HasReflector);
    file.Positions.push_back(std::move(read));
    return true;
  };
  IO::ReadRecords(path, format, take, nullptr, &rejected);
  file.Rejected = int(rejected.size());
  return file;
}

// ---- What was read

PointTableCtl::PointTableCtl(const StringC& path, const std::vector<FilePositionT>& positions)
    : m_path(path), m_positions(positions) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(IO::Path::GetFileName(path));
  const std::vector<StringC> titles{HostText(HOST_Point),  HostText(HOST_Easting), HostText(HOST_Northing),
                                    HostText(HOST_Height), Text(MD_WPX_REFL_HT),   HostText(HOST_Reflector)};
  const auto [e, n] = GUI::InPlanOrder(1, 2);
  m_table = AddDialog(
      1, std::make_unique<TablePage>(titles, std::vector<std::vector<int>>{{0, e, n, 3}, {0, e, n, 4, 5}}, true), true);
  const ReflectorNames reflectors;
  std::vector<TablePage::RowT> rows;
  for (const FilePositionT& read : m_positions) {
    const GMPEx::Point& place = read.Position->Design;
    const TPI::MeasConfigC& config = read.Position->MeasConfig;
    rows.push_back({read.Position->Name, ToText(place.x, LineC::IC_Distance), ToText(place.y, LineC::IC_Distance),
                    ToText(place.z, LineC::IC_Distance),
                    ToText(read.HasHeight ? config.GetReflectorHeight() : GMP::NaN(), LineC::IC_Distance),
                    read.HasReflector ? reflectors.GetGuiName(config.GetReflectorName()) : HostText(HOST_Dashes)});
  }
  m_table->SetRows(rows);
  m_table->GetList().SetColSelection(1);  // first of all, which prisms have no reflector or height of their own
  for (int row = 0; row < int(m_positions.size()); ++row) m_table->Tick(row, true);
  m_onTable.Attach(m_table->GetList().GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_View), this);
  ShowKeys();
}

std::vector<FilePositionT> PointTableCtl::GetTicked() const {
  std::vector<FilePositionT> ticked;
  for (int row = 0; row < int(m_positions.size()); ++row)
    if (m_table->IsTicked(row)) ticked.push_back(m_positions[size_t(row)]);
  return ticked;
}

void PointTableCtl::ShowKeys() {
  SetFunctionKey(GUI::SHFK5, HostText(GetTicked().empty() ? HOST_All : HOST_None), this);
  RefreshFunctionKeys();
}

void PointTableCtl::OnF1Pressed() {
  for (int row = 0; row < int(m_positions.size()); ++row) {
    const Position& position = *m_positions[size_t(row)].Position;
    if (!m_table->IsTicked(row) || !IsAtStation(position.Design)) continue;
    m_table->Select(row);
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(M_POINT_IS_STATION, position.Name));
    return;
  }
  if (!GetTicked().empty()) return void(Close(GUI::EC_KEY_CONT));
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(M_WPX_NO_PTS_SELECTED));
}
void PointTableCtl::OnF3Pressed() { QTN_ASSERT(CPI::Sensor()->DisplayFile(m_path)); }
void PointTableCtl::OnSHF5Pressed() {
  const bool tick = GetTicked().empty();
  for (int row = 0; row < int(m_positions.size()); ++row) m_table->Tick(row, tick);
  m_table->RefreshControls();
  ShowKeys();
}
}

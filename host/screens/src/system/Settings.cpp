// The settings of the system.
#include "Form.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "gui/Config.h"
#include "measure/Sensor.h"
#include "screens/SurveyPages.h"
#include "system/Menus.h"

namespace ABL::Screens {
namespace {
struct ChoiceT {
  int Value;
  StringC Name;
};

// How the user wants to see values.
class UnitsC : public FormC {
 public:
  UnitsC() : FormC(Text(TXT_Units)) {}

 protected:
  using ConfigT = GUI::ConfigC;
  void Fill(GUI::StandardDialogC&) override {
    Add(TXT_DistanceUnit, &ConfigT::GetDistanceUnit, &ConfigT::SetDistanceUnit,
        {{0, L"m"}, {1, Text(TXT_Feet)}, {3, Text(TXT_UsFeet)}, {2, Text(TXT_FeetInches)}, {21, L"mm"}});
    AddDecimals(TXT_DistanceDecimals, &ConfigT::GetDecimalPlacesDistance, &ConfigT::SetDecimalPlacesDistance);
    Add(TXT_AngleUnit, &ConfigT::GetAngleUnit, &ConfigT::SetAngleUnit,
        {{0, HostText(HOST_Gon)},
         {1, HostText(HOST_DegreesMinutesSeconds)},
         {2, HostText(HOST_DecimalDegrees)},
         {3, L"mil 6400"},
         {4, L"mil 6000"}});
    AddDecimals(TXT_AngleDecimals, &ConfigT::GetDecimalPlacesAngle, &ConfigT::SetDecimalPlacesAngle);
    Add(TXT_Directions, &ConfigT::GetDirectionFormat, &ConfigT::SetDirectionFormat,
        {{0, HostText(HOST_Azimuth)}, {3, HostText(HOST_Bearing)}});
    Add(TXT_VerticalAngles, &ConfigT::GetVerticalFormat, &ConfigT::SetVerticalFormat,
        {{0, Text(TXT_Zenith)}, {1, Text(TXT_Elevation)}, {2, L"%"}});
    Add(TXT_CoordinateOrder, &ConfigT::GetCoordinateOrder, &ConfigT::SetCoordinateOrder,
        {{0, HostText(HOST_Easting)}, {1, HostText(HOST_Northing)}});
    Add(TXT_DateFormat, &ConfigT::GetDateFormat, &ConfigT::SetDateFormat,
        {{0, L"DD.MM.YY"}, {1, L"MM/DD/YY"}, {2, L"YY/MM/DD"}});
    Add(TXT_TimeFormat, &ConfigT::GetTimeFormat, &ConfigT::SetTimeFormat, {{0, L"24 h"}, {1, L"12 h"}});
    Add(TXT_Temperature, &ConfigT::GetTemperatureUnit, &ConfigT::SetTemperatureUnit,
        {{0, L"\u00b0C"}, {1, L"\u00b0F"}});
  }
  bool Take() override {
    for (const auto& setting : m_settings) (ConfigT::Instance()->*setting.Set)(GetChoice(setting.Line));
    return true;
  }

 private:
  using GetT = int (ConfigT::*)() const;
  using SetT = void (ConfigT::*)(int);
  struct SettingT {
    LineT* Line;
    SetT Set;
  };
  void Add(TextTokenT caption, GetT get, SetT set, const std::vector<ChoiceT>& choices) {
    LineT* line = AddLine(*m_page, int(m_settings.size()) + 1, Text(caption), LineT::IC_ComboBox);
    for (const ChoiceT& choice : choices) line->GetComboBoxInputCtrl()->AddItem(choice.Name, choice.Value);
    line->GetComboBoxInputCtrl()->SetSelectedId((ConfigT::Instance()->*get)());
    m_settings.push_back({line, set});
  }
  void AddDecimals(TextTokenT caption, GetT get, SetT set) {
    std::vector<ChoiceT> choices;
    for (int places = 0; places <= 6; ++places) choices.push_back({places, StringC(std::to_wstring(places))});
    Add(caption, get, set, choices);
  }
  std::vector<SettingT> m_settings;
};

// What the attribute lines of a new point begin with. The apps that show such lines read the fourth number.
class AttributeStartC {
 public:
  enum StartT : unsigned { DefaultValues, LastValues };
  static StartT Get() { return Read()[START] == LastValues ? LastValues : DefaultValues; }
  static bool Set(StartT start) {
    NumbersT numbers = Read();
    numbers[START] = start;
    CPI::ConfigSetArchiveC archive(0, ARCHIVE_KEY);
    bool isWritten = archive.SetVersionNumber(1);
    for (const unsigned number : numbers) isWritten = isWritten && archive.Write(number);
    return isWritten && archive.Store();
  }

 private:
  static constexpr unsigned ARCHIVE_KEY = 140;
  static constexpr size_t START = 3;
  using NumbersT = std::array<unsigned, 4>;
  static NumbersT Read() {
    NumbersT numbers{0, 0, 0, LastValues};
    CPI::ConfigSetArchiveC archive(0, ARCHIVE_KEY);
    if (!archive.Open()) return numbers;
    for (unsigned& number : numbers)
      if (!archive.Read(number)) return {0, 0, 0, LastValues};
    return numbers;
  }
};

class SurveySettingsC : public FormC {
 public:
  SurveySettingsC() : FormC(HostText(HOST_General)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    double plan = 0, height = 0;
    AppSystemInfoC::Instance()->GetAverageLimits(plan, height);
    m_jobSpace = AddCheck(page, 1, Text(TXT_AskJobs));
    m_jobSpace->SetChecked(JobSpaceSettingsC().IsUsed());
    m_coding = AddCheck(page, 2, Text(TXT_CodingPage));
    m_coding->SetChecked(CodingSettingsC::IsOn());
    m_plan = AddLine(page, 3, Text(TXT_AveragePlan), LineT::IC_Distance);
    m_height = AddLine(page, 4, Text(TXT_AverageHeight), LineT::IC_Distance);
    SetNumber(m_plan, plan);
    SetNumber(m_height, height);
    for (LineT* limit : {m_plan, m_height}) limit->GetValueInputCtrl()->SetRange(0.001, 10);
    m_start = AddLine(page, 5, Text(TXT_AttributeStart), LineT::IC_ComboBox);
    m_start->GetComboBoxInputCtrl()->AddItem(Text(TXT_LastValues), AttributeStartC::LastValues);
    m_start->GetComboBoxInputCtrl()->AddItem(Text(TXT_DefaultValues), AttributeStartC::DefaultValues);
    m_start->GetComboBoxInputCtrl()->SetSelectedId(AttributeStartC::Get());
  }
  bool Take() override {
    CodingSettingsC::SetOn(m_coding->IsChecked());
    return QTN_ASSERT(JobSpaceSettingsC::SetUsed(m_jobSpace->IsChecked())) &&
           QTN_ASSERT(AttributeStartC::Set(AttributeStartC::StartT(GetChoice(m_start)))) &&
           QTN_ASSERT(AppSystemInfoC::Instance()->SetAverageLimits(GetNumber(m_plan), GetNumber(m_height)));
  }

 private:
  GUI::CheckBoxCtrlC *m_jobSpace = nullptr, *m_coding = nullptr;
  LineT *m_plan = nullptr, *m_height = nullptr, *m_start = nullptr;
};

// A command for each of the keys F7 to F12.
class UserKeysPageC : public FormC {
 public:
  UserKeysPageC() : FormC(Text(TXT_UserKeys)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    std::multimap<StringC, int> commands;
    for (const int id : CommandFactoryContainerC::Instance()->GetIds())
      commands.emplace(AppLibrariesC::GetName(id), id);
    for (int key = FIRST; key <= LAST; ++key) {
      LineT* line = AddLine(page, key, StringC(L"F") + StringC(std::to_wstring(key)), LineT::IC_ComboBox);
      line->GetComboBoxInputCtrl()->AddItem(HostText(HOST_None), 0);
      for (const auto& [name, id] : commands) line->GetComboBoxInputCtrl()->AddItem(name, id);
      line->GetComboBoxInputCtrl()->SetSelectedId(UserKeysC::GetCommand(key));
      m_keys.push_back(line);
    }
  }
  bool Take() override {
    for (int key = FIRST; key <= LAST; ++key) UserKeysC::SetCommand(key, GetChoice(m_keys[size_t(key - FIRST)]));
    return true;
  }

 private:
  static constexpr int FIRST = 7, LAST = 12;
  std::vector<LineT*> m_keys;
};

// One user page of a measuring system: its name and its lines.
class MaskPageC : public FormC {
 public:
  MaskPageC(int index, int system) : FormC(GetTitleOf(index, system)), m_index(index), m_system(system) {}
  static StringC GetTitleOf(int index, int system) {
    return Text(system == SystemStateC::MS_Tps ? TXT_MaskTps : TXT_MaskGnss, index + 1);
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_name = AddLine(page, 100, HostText(HOST_Name), LineT::IC_String, true);
    m_name->GetStringInputCtrl()->SetString(DisplayMaskSettingsC::GetName(m_index, m_system));
    const auto lines = DisplayMaskSettingsC::GetLines(m_index, m_system);
    const auto kinds = ControlFactoryContainerC::Instance()->GetKinds();
    for (size_t i = 0; i < lines.size(); ++i) {
      m_lines[i] = AddLine(page, int(i) + 1, StringC(std::to_wstring(i + 1)), LineT::IC_ComboBox);
      for (const int kind : kinds) {
        if (kind >= LINE_POINT_OF_JOB && kind <= LINE_COORDINATE_SYSTEM) continue;  // a survey takes nothing from them
        const auto* item = ControlFactoryContainerC::Instance()->FindInfoItem(kind, 0);
        StringC name(unsigned(item->AppId), unsigned(item->Token));
        const int attribute = kind - LINE_FIRST_ATTRIBUTE + 1;
        if (attribute >= 1 && attribute <= 4) name += StringC::Formatted(L" %d", attribute);
        m_lines[i]->GetComboBoxInputCtrl()->AddItem(name, kind);
      }
      m_lines[i]->GetComboBoxInputCtrl()->SetSelectedId(lines[i]);
    }
  }
  bool Take() override {
    std::array<int, 16> lines{};
    for (size_t i = 0; i < lines.size(); ++i) lines[i] = std::max(0, GetChoice(m_lines[i]));
    StringC name = GetText(m_name);
    const bool isNew = !DisplayMaskSettingsC::IsDefined(m_index, m_system) && lines != std::array<int, 16>{};
    if (name.IsEmpty() && isNew) name = Text(TXT_MaskName, m_index + 1);
    return QTN_ASSERT(DisplayMaskSettingsC::Store(m_index, m_system, name, lines));
  }

 private:
  int m_index, m_system;
  LineT* m_name = nullptr;
  std::array<LineT*, 16> m_lines{};
};

std::unique_ptr<GUI::ControllerC> MakeMasksMenu() {
  std::vector<MenuC::EntryT> entries;
  for (const int system : {SystemStateC::MS_Tps, SystemStateC::MS_Gps}) {
    for (int index = 0; index < 3; ++index) {
      entries.push_back(
          {MaskPageC::GetTitleOf(index, system), [=] { return std::make_unique<MaskPageC>(index, system); }});
    }
  }
  return std::make_unique<MenuC>(Text(TXT_DisplayMask), std::move(entries));
}

MenuC::EntryT MakeCommandEntry(int command) {
  return {AppLibrariesC::GetName(command), [command] {
            CommandFactoryContainerC::Instance()->ExecuteCommand(command);
            return std::unique_ptr<GUI::ControllerC>();
          }};
}
}

std::unique_ptr<GUI::ControllerC> MakeMaskPage(int index, int measSys) {
  return std::make_unique<MaskPageC>(index, measSys);
}

std::unique_ptr<GUI::ControllerC> MakeSettingsMenu() {
  std::vector<MenuC::EntryT> entries{
      {Text(TXT_Units), [] { return std::make_unique<UnitsC>(); }},
      {HostText(HOST_General), [] { return std::make_unique<SurveySettingsC>(); }},
      {Text(TXT_DisplayMask), MakeMasksMenu},
      {Text(TXT_UserKeys), [] { return std::make_unique<UserKeysPageC>(); }},
      MakeCommandEntry(CMD_INTERFACES),
      MakeCommandEntry(CMD_INTERNET),
      {HostText(HOST_CoordinateSystem), MakeCoordSystemPage},
  };
  if (TPI::Sensor()->IsConnected()) {  // it keeps what corrects its distances
    const auto make = [](int screen) { return ControllerFactoryContainerC::Instance()->Create(screen); };
    entries.push_back({HostText(HOST_Atmosphere), [make] { return make(CTL_ATMOSPHERE); }});
    entries.push_back({HostText(HOST_Scale), [make] { return make(CTL_SCALE); }});
  }
  return std::make_unique<MenuC>(HostText(HOST_Settings), std::move(entries));
}
}

#include <fstream>

#include "SCREENS_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Points.h"
#include "base/Clock.h"
#include "base/Cpi.h"
#include "gui/AppMgnt.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/Codes.h"
#include "measure/TblMeasurement.h"
#include "screens/SurveyPages.h"

namespace ABL {
using namespace Screens;
namespace {
constexpr auto SECOND_DIGIT_WITHIN = std::chrono::seconds(2);
constexpr std::string_view UTF8_MARK = "\xEF\xBB\xBF";
constexpr int RETURN = 0x01000004, ENTER = 0x01000005;

// "NN code name" a line, written by hand with any editor.
std::map<int, StringC> ReadList() {
  std::map<int, StringC> codes;
  StringC folder;
  const auto device = AppSystemInfoC::Instance()->GetJobDevice(AppSystemInfoC::JM_MeasJob);
  if (!CPI::SensorC::GetInstance()->GetPath(device, CPI::ftCodes, folder)) return codes;
  std::ifstream file((folder + StringC(L"QuickCodes.txt")).ToPath());
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with(UTF8_MARK)) line.erase(0, UTF8_MARK.size());
    const bool isEntry = line.size() > 3 && std::isdigit(static_cast<unsigned char>(line[0])) &&
                         std::isdigit(static_cast<unsigned char>(line[1])) && line[2] == ' ';
    if (!isEntry) continue;
    StringC name = StringC::FromUtf8(line.substr(3));
    if (name.Find(wchar_t(0xFFFD)) >= 0) name = StringC(line.substr(3));  // not UTF-8: Windows-1252
    name.Trim(L" \t\r");
    codes[std::stoi(line.substr(0, 2))] = name;
  }
  return codes;
}

// Where a point and a line are called so, the point is measured: it joins the line.
ODM::DbCodeDescriptorRefC FindCode(const StringC& name) {
  for (const unsigned kinds : {ODM::DbCodeDescriptorC::POINT_CODES, ~0u}) {
    CodesIteratorC codes(kinds);
    codes.SetDatabase(GetMeasJob());
    if (codes.Search(name, false)) return codes.GetCode();
  }
  return {};
}

// It keeps its own code, and the user has been told.
bool IsPointToCome() {
  const auto* survey = dynamic_cast<const TBL::MeasurementC*>(GUI::AppMgntC::Instance()->GetActiveController());
  return survey && survey->IsMeasuringPoint() && survey->IsSightComing();
}
}

QuickCodeHandlerC::QuickCodeHandlerC(SurveyModelC* model, GUI::TabbedDialogC* dialog)
    : m_model(model), m_dialog(dialog) {}
void QuickCodeHandlerC::Activate() {
  m_codes = ReadList();
  m_firstDigit = -1;
}
bool QuickCodeHandlerC::IsActive() const { return !m_codes.empty(); }

// Digits typed into a line belong to the line.
bool QuickCodeHandlerC::IsUserTyping() const {
  auto* page = m_dialog ? dynamic_cast<GUI::DialogC*>(m_dialog->GetShownPage()) : nullptr;
  auto* line = page ? page->GetCtrlAs<GUI::ComboLineCtrlC>(page->GetFocusedId()) : nullptr;
  const auto* input = line ? dynamic_cast<const GUI::EditCtrlC*>(line->GetInputCtrl()) : nullptr;
  return input && input->IsEditing();
}

bool QuickCodeHandlerC::HandleKey(int key, bool& passOn) {
  passOn = true;
  if (!IsActive() || IsUserTyping()) return false;
  const auto now = BSS::ClockC::Instance().Tick();
  const int digit = key - '0';
  const int first = now - m_typedAt > SECOND_DIGIT_WITHIN ? -1 : m_firstDigit;
  m_firstDigit = -1;
  if (digit < 0 || digit > 9) {
    const bool endsNumber = key == '.' || key == ',' || key == RETURN || key == ENTER;
    if (first >= 0 && endsNumber && m_dialog) m_dialog->GUI::TabbedDialogC::OnKeyPress('0' + first);  // 1.5 is no code
    return false;
  }
  passOn = false;
  if (first < 0) {
    m_firstDigit = digit;
    m_typedAt = now;
    return false;
  }
  const int number = first * 10 + digit;
  const auto entry = m_codes.find(number);
  const auto code = entry == m_codes.end() ? ODM::DbCodeDescriptorRefC() : FindCode(entry->second);
  if (code.IsNull()) GUI::ShowInfo(Text(TXT_NoQuickCode, number));  // whoever meant a line must touch it first
  if (code.IsNull() || !m_model || IsPointToCome()) return false;
  m_model->SetQuickCode(code);
  return true;
}
}

#include "gui/Inputs.h"

#include <cwctype>

#include "CtrlKeys.h"
#include "Focus.h"
#include "ValueFormat.h"
#include "base/HostTexts.h"
#include "gui/ComboLine.h"
#include "gui/CtrlInput.h"
#include "gui/Message.h"

namespace GUI {
namespace {
using LineT = ComboLineCtrlC;

StringC Dots(const StringC& text) { return StringC(std::wstring(text.GetLength(), L'\u2022')); }

void ShowMalformed(const CtrlC* line, const StringC& hint = {}) {
  ShowMessage(MessageDialogC::MT_Warning, HOST_ValueMissing, GetValueWish(line) + hint);
}
}

StringC GetValueWish(const CtrlC* ctrl) {
  const auto* line = dynamic_cast<const LineT*>(ctrl);
  const StringC caption = line ? line->GetCaption() : StringC();
  return caption.IsEmpty() ? HostText(HOST_ValueMissing) : HostText(HOST_EnterValueFor, caption);
}

// ---- EditCtrlC

StringC EditCtrlC::GetOpenText() const { return m_editing ? m_typed : GetValueText(); }
StringC EditCtrlC::GetShownText() const { return m_hiddenText ? Dots(GetOpenText()) : GetOpenText(); }
bool EditCtrlC::IsEditing() const { return m_editing; }
bool EditCtrlC::IsEditCancelled() const { return m_cancelled; }
bool EditCtrlC::IsEmpty() const { return GetOpenText().IsEmpty(); }
void EditCtrlC::SetEmpty() {}

void EditCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Line;
  info.text = GetShownText();
  info.hiddenText = m_hiddenText;
}

bool EditCtrlC::BeginEdit() {
  if (!SetFocus() || !CanChange()) return false;
  if (m_editing) return true;
  m_before = m_typed = GetValueText();
  m_editing = true;
  m_cancelled = m_refused = false;
  NotifyUser(CE_EditBegin);
  return m_editing;
}

bool EditCtrlC::FinishEdit() {
  if (!m_editing) return true;
  KeepCtrlsC keep;
  const bool changed =
      !(m_typed == m_before);  // a text left as it was keeps its number, of which it shows only some decimals
  m_refused = changed && !TakeText(m_typed);
  if (m_refused) return false;
  m_editing = false;
  if (changed) SetChanged(true);
  NotifyUser(CE_EditEnd);
  return true;
}

void EditCtrlC::CancelEdit() {
  if (!m_editing) return;
  KeepCtrlsC keep;
  m_editing = false;
  m_cancelled = true;
  NotifyUser(CE_EditEnd);
  m_cancelled = false;
}

bool EditCtrlC::OnAction(const ActionT& action) {
  switch (action.kind) {
    case ActionT::BeginEdit:
      return BeginEdit();
    case ActionT::SetEditText: {
      if (!m_editing) return false;
      const StringC kept = KeepAllowed(action.text);
      if (kept.IsEmpty() && !action.text.IsEmpty()) return false;
      m_typed = kept;
      m_refused = false;
      Touch();
      return true;
    }
    case ActionT::EndEdit:
      return m_editing && (m_refused || FinishEdit());  // the user knows why, and comes to type it anew
    case ActionT::CancelEdit:
      return m_editing && (CancelEdit(), true);
    default:
      return BaseCtrlC::OnAction(action);
  }
}

bool EditCtrlC::OnCtrlKey(Key key) {
  if (key == K_Escape && m_editing) return CancelEdit(), true;
  if (key != K_Backspace && !IsCharacter(key)) return false;
  const StringC shown = GetOpenText(), typed(std::wstring(1, static_cast<wchar_t>(key)));
  const bool goesOn = m_editing && !m_refused;
  const StringC text =
      key == K_Backspace ? shown.Left(shown.GetLength() - 1) : KeepAllowed(goesOn ? shown + typed : typed);
  if (key != K_Backspace && (text.IsEmpty() || (goesOn && text == shown)))
    return true;  // such a character does not even begin an edit
  if (BeginEdit()) {
    m_typed = text;
    m_refused = false;
    Touch();
  }
  return true;
}

// ---- EditStringCtrlC

namespace {
bool IsForbidden(wchar_t c, EditStringCtrlC::AllowedCharsT allowed) {
  switch (allowed) {
    case EditStringCtrlC::AC_PointId:
      return c < 0x20 || c == 0x7f || std::wcschr(L"*?\"<>|\\/,;", c);
    case EditStringCtrlC::AC_FileName:
      return c < 0x20 || c == 0x7f || std::wcschr(L"\\/:*?\"<>|", c);
    default:
      return false;
  }
}

bool IsFitting(const StringC& text, EditStringCtrlC::AllowedCharsT allowed) {
  const std::wstring& s = text.str();
  if (std::any_of(s.begin(), s.end(), [&](wchar_t c) { return IsForbidden(c, allowed); })) return false;
  return allowed != EditStringCtrlC::AC_FileName || s.empty() ||
         (!std::wcschr(L" .", s.front()) && !std::wcschr(L" .", s.back()));
}
}

bool EditStringCtrlC::SetString(const StringC& text) {
  const StringC cut = text.Left(m_max);
  if (!(cut == m_string)) {
    m_string = cut;
    Touch();
  }
  return IsFitting(text, m_allowed);
}

StringC EditStringCtrlC::GetString() const { return m_string; }
void EditStringCtrlC::SetEmpty() { SetString(StringC()); }

bool EditStringCtrlC::SetCharsCountMax(int count) {
  if (count < 1) return false;
  m_max = count;
  return true;
}

bool EditStringCtrlC::SetAllowedCharsDef(AllowedCharsT allowed) {
  if (allowed != AC_All && allowed != AC_PointId && allowed != AC_FileName) return false;
  m_allowed = allowed;
  return true;
}

void EditStringCtrlC::SetHiddenText(bool hidden) {
  m_hiddenText = hidden;
  if (hidden) SetKeepsBlanks();
  Touch();
}

void EditStringCtrlC::SetKeepsBlanks() { m_keepsBlanks = true; }

StringC EditStringCtrlC::GetValueText() const { return m_string; }

bool EditStringCtrlC::TakeText(const StringC& typed) {
  m_string = typed;
  if (!m_keepsBlanks) m_string.Trim(m_allowed == AC_FileName ? L" ." : L" \t");
  return true;
}

StringC EditStringCtrlC::KeepAllowed(const StringC& typed) const {
  std::wstring kept, lost;
  for (const wchar_t c : typed.str()) (IsForbidden(c, m_allowed) ? lost : kept) += c;
  std::erase_if(lost, [](wchar_t c) { return c < 0x20 || c == 0x7f; });
  if (!lost.empty()) {
    StringC hint;
    hint.Format(GetHostMessage(MESSAGE_CharacterNotAllowed, 0), StringC(lost));
    ShowInfo(hint);
  }
  return StringC(kept).Left(m_max);
}

// An id that was typed has lost what is forbidden. One that a file brought stays as it is.
bool EditStringCtrlC::CheckInput(bool silent) const {
  if (m_allowed == AC_PointId || IsFitting(m_string, m_allowed)) return true;
  if (!silent) ShowMalformed(GetLine());
  return false;
}

// ---- EditValueCtrlC

EditValueCtrlC::EditValueCtrlC(const UnitConfiguratorC& unit)
    : m_value(std::numeric_limits<double>::quiet_NaN()),
      m_kind(unit.GetKind()),
      m_ratio(m_kind == LineT::IC_Slope && unit.GetOption() == 1) {}

FormatT EditValueCtrlC::Format() const {
  return {.kind = m_kind, .decimals = m_decimals, .span = m_span, .ratio = m_ratio, .unit = m_unit};
}

void EditValueCtrlC::SetValue(double std) {
  if (IsNoValue(std)) std = std::numeric_limits<double>::quiet_NaN();
  if (m_value == std || (IsNoValue(std) && IsNoValue(m_value))) return;
  m_value = std;
  Touch();
}

double EditValueCtrlC::GetValue() const { return m_value; }
void EditValueCtrlC::SetEmpty() { SetValue(std::numeric_limits<double>::quiet_NaN()); }
bool EditValueCtrlC::SetRangeStd(double min, double max) { return SetRange(min, max); }

bool EditValueCtrlC::SetRange(double min, double max) {
  if (!(min <= max)) return false;
  m_ranges = {{min, max}};
  m_added = false;
  return true;
}

bool EditValueCtrlC::GetRange(double& min, double& max) const {
  if (m_ranges.empty()) return false;
  min = std::min_element(m_ranges.begin(), m_ranges.end())->first;
  max = std::max_element(m_ranges.begin(), m_ranges.end(), [](const auto& a, const auto& b) {
          return a.second < b.second;
        })->second;
  return true;
}

bool EditValueCtrlC::AddRange(double min, double max) {
  if (!(min <= max)) return false;
  if (!std::exchange(m_added, true)) m_ranges.clear();
  m_ranges.emplace_back(min, max);
  return true;
}

bool EditValueCtrlC::SetDecimalPlaces(int decimals) {
  if (decimals < 0 || decimals > 12) return false;
  m_decimals = decimals;
  Touch();
  return true;
}

void EditValueCtrlC::SetUnitText(const StringC& unit) {
  m_unit = unit;
  Touch();
}

void EditValueCtrlC::SetTimeSpan(bool span) {
  m_span = span;
  Touch();
}

void EditValueCtrlC::Describe(CtrlInfoT& info) const {
  EditCtrlC::Describe(info);
  info.inputKind = m_kind;
  info.unit = UnitOf(Format());
}

StringC EditValueCtrlC::GetValueText() const {
  const StringC text = IsNoValue(m_value) ? StringC() : FormatValue(m_value, Format());
  return text == StringC(L"-----") ? StringC() : text;
}

namespace {
// The outer limits; for a value between two intervals the nearer one of them
void TellRange(const std::vector<std::pair<double, double>>& ranges, double value, const FormatT& format) {
  const auto getGap = [value](const auto& range) { return std::max(range.first - value, value - range.second); };
  std::pair<double, double> told = ranges.front(), nearest = told;
  for (const auto& range : ranges) {
    told = {std::min(told.first, range.first), std::max(told.second, range.second)};
    if (getGap(range) < getGap(nearest)) nearest = range;
  }
  if (value > told.first && value < told.second) told = nearest;
  const StringC unit = UnitOf(format), end = unit.IsEmpty() ? unit : StringC(L" ") + unit;
  StringC low = FormatValue(told.first, format), high = FormatValue(told.second, format);
  // A zenith angle may be shown as a slope, which falls while it grows.
  if (!unit.IsEmpty() && std::wcstod(low.c_str(), nullptr) > std::wcstod(high.c_str(), nullptr)) std::swap(low, high);
  ShowMessage(MessageDialogC::MT_Warning, HOST_ValueBetween, HostText(HOST_ValueBetween, low + end, high + end));
}
}

bool EditValueCtrlC::TakeText(const StringC& typed) {
  StringC text = typed;
  text.Trim();
  double value = std::numeric_limits<double>::quiet_NaN();
  if (!text.IsEmpty()) {
    if (!ParseValue(text, Format(), value)) {
      // 4.921 cannot be feet.inches. Taken as feet it would make 5.10 wrong, which can.
      const bool isFeet = m_kind == LineT::IC_Distance && ParseValue(text + L"'", Format(), value);
      const StringC hint = isFeet ? L"\n" + text + L" ft = " + FormatValue(value, Format()) : StringC();
      return ShowMalformed(GetLine(), hint), false;
    }
    const double before = IsNoValue(m_value) ? GetActualTime() : m_value;
    if (m_kind == LineT::IC_Time && !m_span) value += std::floor(before);
    if (m_kind == LineT::IC_Date && !IsNoValue(m_value)) value += m_value - std::floor(m_value);
    if (!FitRange(value)) return TellRange(m_ranges, value, Format()), false;
  }
  m_value = value;
  return true;
}

StringC EditValueCtrlC::KeepAllowed(const StringC& typed) const { return KeepTypeable(typed, Format()); }

// A limit that the user reads in his units may lie a little beyond the stored one: typed as shown, it is that limit.
bool EditValueCtrlC::FitRange(double& value) const {
  if (m_ranges.empty()) return true;
  for (const auto& [min, max] : m_ranges) {
    if (value >= min && value <= max) return true;
  }
  const StringC shown = FormatValue(value, Format());
  for (const auto& [min, max] : m_ranges) {
    for (const double limit : {min, max}) {
      if (!IsNoValue(limit) && FormatValue(limit, Format()) == shown) return value = limit, true;
    }
  }
  return false;
}

void EditValueCtrlC::ShowRange() const { TellRange(m_ranges, m_value, Format()); }

bool EditValueCtrlC::CheckInput(bool silent) const {
  double value = m_value;
  if (IsNoValue(value) || FitRange(value)) return true;
  if (!silent) ShowRange();
  return false;
}

bool EditValueCtrlC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::Step) return EditCtrlC::OnAction(action);
  const double step = m_kind == LineT::IC_Int || m_kind == LineT::IC_Date ? 1
                      : m_kind != LineT::IC_Time                          ? 0
                      : m_span                                            ? 1 / 60.
                                                                          : 1 / 1440.;
  if (step == 0 || action.number == 0 || !SetFocus() || !CanChange() || !FinishEdit()) return false;
  const double start = !IsNoValue(m_value) ? m_value : m_kind == LineT::IC_Int || m_span ? 0 : GetActualTime();
  double value = start + action.number * step;
  if (m_kind == LineT::IC_Time && !m_span) value += std::floor(start) - std::floor(value);  // the day stays
  if (!FitRange(value)) return false;
  m_value = value;
  SetChanged(true);
  NotifyUser(CE_ValueStepped);
  return true;
}

// ---- SliderCtrlC

void SliderCtrlC::SetUp(int value, int min, int max) {
  m_min = min;
  m_max = std::max(min, max);
  SetPosition(value);
  Touch();
}

int SliderCtrlC::GetPosition() const { return m_position; }
int SliderCtrlC::GetMin() const { return m_min; }
int SliderCtrlC::GetMax() const { return m_max; }

void SliderCtrlC::SetPosition(int position) {
  m_position = std::clamp(position, m_min, m_max);
  Touch();
}

void SliderCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Line;
  info.inputKind = LineT::IC_Slider;
  info.text = StringC(std::to_wstring(m_position));
}

bool SliderCtrlC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::Step) return BaseCtrlC::OnAction(action);
  const int before = m_position;
  if (!SetFocus() || !CanChange()) return false;
  SetPosition(static_cast<int>(std::clamp<long long>(static_cast<long long>(before) + action.number, m_min, m_max)));
  if (m_position == before) return false;
  NotifyUser(CE_ValueStepped);
  return true;
}

// ---- EditIpCtrlC

std::int32_t EditIpCtrlC::IpStringToNum(const StringC& text) {
  std::uint32_t address = 0;
  const std::wstring& s = text.str();
  std::size_t at = 0;
  for (int octet = 0; octet < 4; ++octet) {
    if (octet > 0 && (at >= s.size() || s[at++] != L'.')) return 0;
    std::uint32_t value = 0;
    const std::size_t first = at;
    while (at < s.size() && at < first + 3 && s[at] >= L'0' && s[at] <= L'9') value = value * 10 + (s[at++] - L'0');
    if (at == first || value > 255) return 0;
    address |= value << (8 * octet);
  }
  return at == s.size() ? static_cast<std::int32_t>(address) : 0;
}

StringC EditIpCtrlC::IpNumToString(std::int32_t address) {
  const auto octet = [bits = static_cast<std::uint32_t>(address)](int i) {
    return std::to_wstring(bits >> (8 * i) & 255);
  };
  return StringC(octet(0) + L'.' + octet(1) + L'.' + octet(2) + L'.' + octet(3));
}

std::int32_t EditIpCtrlC::GetAddress() const { return IpStringToNum(GetString()); }
void EditIpCtrlC::SetAddress(std::int32_t address) { SetString(IpNumToString(address)); }

StringC EditIpCtrlC::KeepAllowed(const StringC& typed) const {
  std::wstring kept = typed.str();
  std::erase_if(kept, [](wchar_t c) { return c != L'.' && (c < L'0' || c > L'9'); });
  return StringC(kept).Left(15);
}

bool EditIpCtrlC::CheckInput(bool silent) const {
  const StringC text = GetString();
  if (text.IsEmpty() || text == IpNumToString(IpStringToNum(text))) return true;
  if (!silent) ShowMalformed(GetLine());
  return false;
}

bool EditIpCtrlC::TakeText(const StringC& typed) {
  const std::int32_t address = IpStringToNum(typed);
  if (!typed.IsEmpty() && address == 0 && !(typed == StringC(L"0.0.0.0"))) return ShowMalformed(GetLine()), false;
  return EditStringCtrlC::TakeText(typed.IsEmpty() ? typed : IpNumToString(address));
}
}

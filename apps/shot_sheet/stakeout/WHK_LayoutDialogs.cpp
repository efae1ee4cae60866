#include "stakeout/WHK_LayoutDialogs.h"

#include "WHK_Texts.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "survey/WHK_MeasPositionsDialog.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
using BoxC = GUI::MessageDialogC;
enum MessageT { MSG_PointLimits = 8650, MSG_LineLimits = 8651 };
constexpr int DECIMALS = 2;
}

// ---- the next stake

LayoutDialogC::LayoutDialogC(LayoutModelC& model) : m_model(model), m_isGrid(model.GetLayout().IsGrid()) {}

LineC* LayoutDialogC::AddNumber(unsigned caption) {
  LineC* line = AddCtrl(std::make_unique<LineC>(LineC::IC_Value));
  line->SetCaption({WHK_APP_ID, caption});
  line->GetValueInputCtrl()->SetDecimalPlaces(DECIMALS);
  return line;
}

void LayoutDialogC::OnInitDialog() {
  SetTitle(Text(m_isGrid ? T_WHK_LAYOUT_GRID : T_WHK_LAYOUT_LINE));
  m_previous = GUI::AddOutput(*this, LineC::IC_String, Text(P_WHK_PREV_STAK_POINT));
  if (m_isGrid) {
    m_kind = AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
    m_kind->SetCaption(Text(P_WHK_LAYOUT_POINT_TYPE));
    m_kind->GetComboBoxInputCtrl()->AddItem(Text(V_WHK_LPT_RECEIVER), GK_Receiver);
    m_kind->GetComboBoxInputCtrl()->AddItem(Text(V_WHK_LPT_SOURCE), GK_Source);
    m_onKind.Attach(m_kind->GetSubject());
  }
  m_line = AddNumber(P_WHK_DEF_LINE_NUMBER);
  m_point = AddNumber(P_WHK_DEF_POINT_NUMBER);
  QTN_ASSERT(Group(m_kind ? m_kind : m_line, m_point));
  GUI::TextCtrlC* heading = AddCtrl(std::make_unique<GUI::TextCtrlC>(1));
  heading->SetText(Text(L_WHK_SETUP_POSITION));
  if (m_isGrid) m_setupLine = AddNumber(P_WHK_ACT_LINE_NUMBER);
  m_setupPoint = AddNumber(P_WHK_ACT_POINT_NUMBER);
  for (LineC* line : {m_setupLine, m_setupPoint})
    if (line) line->SetCtrlState(LineC::CS_FocusUnable);
  if (!m_isGrid) {
    m_line->GetValueInputCtrl()->SetDecimalPlaces(0);
    m_line->SetCtrlState(LineC::CS_FocusUnable);
    m_setupOffset = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_WHK_ACT_OFF_CROSS));
  }
  QTN_ASSERT(Group(heading, m_isGrid ? m_setupPoint : m_setupOffset));
  SetFunctionKey(GUI::FK2, Text(K_WHK_INC_POINT), this);
  SetFunctionKey(GUI::FK3, Text(K_WHK_DEC_POINT), this);
  SetFunctionKey(GUI::FK4, Text(m_isGrid ? K_WHK_INC_LINE : K_WHK_INC_POINT_HALF), this);
  SetFunctionKey(GUI::FK5, Text(m_isGrid ? K_WHK_DEC_LINE : K_WHK_DEC_POINT_HALF), this);

  const StakeNumberS& last = m_model.GetLayoutData().previous;
  if (m_isGrid) m_kind->GetComboBoxInputCtrl()->SetSelectedId(last.kind);
  ShowNumber(m_line, last.line);
  ShowNumber(m_point, last.point);
  ShowKind(last.kind);
  ShowPrevious();
  StandardDialogC::OnInitDialog();
}

void LayoutDialogC::ShowPrevious() {
  m_previous->GetStringInputCtrl()->SetString(m_model.FormatPointId(m_model.GetLayoutData().previous));
}

void LayoutDialogC::ShowKind(int kind) {
  StakeNumberS first, last, here{kind};
  if (m_model.GetLayout().GetLimits(kind, first, last)) {
    if (!m_isGrid) ShowNumber(m_line, first.line);  // the last stake may be one of another line
    const auto fits = [](const LineC* line, double low, double high) {
      const double number = const_cast<LineC*>(line)->GetValueInputCtrl()->GetValue();
      return number >= low && number <= high;
    };
    if (!fits(m_line, first.line, last.line) || !fits(m_point, first.point, last.point)) {
      ShowNumber(m_line, first.line);
      ShowNumber(m_point, first.point);
    }
    m_line->GetValueInputCtrl()->SetRangeStd(first.line, last.line);
    m_point->GetValueInputCtrl()->SetRangeStd(first.point, last.point);
  }
  double offset = GMP::NaN();
  const CsvPointC& station = m_model.GetConfigModel().setup.setup;
  const bool isNear = m_model.GetLayout().Project({station.Easting, station.Northing}, here, offset);
  ShowNumber(m_setupLine, isNear ? here.line : GMP::NaN());
  ShowNumber(m_setupPoint, isNear ? here.point : GMP::NaN());
  ShowNumber(m_setupOffset, isNear ? offset : GMP::NaN());
}

bool LayoutDialogC::IsWithin(LineC* line, double number) {
  double low = 0, high = 0;
  line->GetValueInputCtrl()->GetRange(low, high);
  if (number >= low && number <= high) return true;
  const bool isPoint = line == m_point;
  const auto show = [](double limit) { return StringC(FormatNumber(limit, 1)); };
  GUI::ShowMessage(BoxC::MT_Warning, isPoint ? MSG_PointLimits : MSG_LineLimits, WHK_APP_ID,
                   isPoint ? M_WHK_POINT_NUMBER_OUT_LIMITS : M_WHK_LINE_NUMBER_OUT_LIMITS, BoxC::MBR_Ok, -1, show(high),
                   show(low));
  line->SetFocus();
  return false;
}

void LayoutDialogC::Step(LineC* line, double by) {
  const double number = line->GetValueInputCtrl()->GetValue() + by;
  if (IsWithin(line, number)) ShowNumber(line, number);
}
void LayoutDialogC::OnF4Pressed() { m_isGrid ? Step(m_line, 1) : Step(m_point, 0.5); }
void LayoutDialogC::OnF5Pressed() { m_isGrid ? Step(m_line, -1) : Step(m_point, -0.5); }

bool LayoutDialogC::TakeNumber() {
  const StakeNumberS number{m_isGrid ? m_kind->GetComboBoxInputCtrl()->GetSelectedId() : int(GK_Line),
                            m_line->GetValueInputCtrl()->GetValue(), m_point->GetValueInputCtrl()->GetValue()};
  if (!IsWithin(m_line, number.line) || !IsWithin(m_point, number.point)) return false;
  m_model.GetLayoutData().defined = number;
  return true;
}

// ---- by coordinates

LayoutInputCoordDialogC::LayoutInputCoordDialogC(LayoutModelC& model) : m_model(model) {
  SetTitle(Text(T_WHK_INPUT_COORDINATES));
  GUI::AddOutput(*this, LineC::IC_String, HostText(HOST_PointId))
      ->GetStringInputCtrl()
      ->SetString(model.FormatPointId(model.GetLayoutData().defined));
  const auto add = [this](unsigned caption) {
    LineC* line = AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
    line->SetCaption(HostText(caption));
    line->GetDistanceInputCtrl()->SetEmpty();
    return line;
  };
  const auto [first, second] =
      GUI::InPlanOrder(std::pair(&m_pEasting, HOST_Easting), std::pair(&m_pNorthing, HOST_Northing));
  for (const auto& [line, caption] : {first, second, std::pair(&m_pHeight, HOST_Height)}) *line = add(caption);
  QTN_ASSERT(Group(*first.first, m_pHeight));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK2, HostText(NO_TEXT), nullptr, false);
}

void LayoutInputCoordDialogC::OnF1Pressed() {
  for (LineC* line : {m_pEasting, m_pNorthing}) {
    if (!line->GetDistanceInputCtrl()->IsEmpty()) continue;
    GUI::ShowInfo(Text(I_WHK_ENTER_COORDINATES));
    line->SetFocus();
    return;
  }
  m_model.SetStakeoutPoint({m_pEasting->GetDistanceInputCtrl()->GetValue(),
                            m_pNorthing->GetDistanceInputCtrl()->GetValue(),
                            m_pHeight->GetDistanceInputCtrl()->GetValue()});
  Close(GUI::EC_KEY_CONT);
}
}

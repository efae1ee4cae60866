#include "stakeout/WHK_LayoutMeasurement.h"

#include "WHK_Texts.h"
#include "gui/Config.h"
#include "gui/TabbedDialog.h"
#include "survey/WHK_HzInstrument.h"
#include "survey/WHK_MeasPositionsDialog.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
constexpr int MSG_ConfirmHeight = 8674, DECIMALS_Number = 3;

LineC* AddPointId(GUI::StandardDialogC& page, const LayoutModelC& model) {
  LineC* line = AddHostLine(page, model, ABL::LINE_POINT_ID);
  line->SetCaption(Text(P_WHK_LAYOUT_POINT));
  line->SetCtrlState(LineC::CS_FocusUnable);
  return line;
}
}

// Where to turn, how far to go, and how far it still is.
class LayoutPageDialogC : public GUI::StandardDialogC {
 public:
  explicit LayoutPageDialogC(const LayoutModelC& model) : m_data(model.GetLayoutData()) {
    LineC* first = AddPointId(*this, model);
    AddHostLine(*this, model, ABL::LINE_REFLECTOR_HEIGHT);
    Add(LineC::IC_Distance, P_WHK_LAYOUT_DIST, m_data.layoutDist);
    Add(LineC::IC_Angle, P_WHK_DELTA_HZ, m_data.deltaHz);
    Add(LineC::IC_Distance, P_WHK_DELTA_DIST, m_data.deltaDist);
    const bool isComputed = m_data.source == SS_Computed;
    if (isComputed) {
      Add(LineC::IC_Distance, P_WHK_DELTA_OFFSET_INLINE, m_data.deltaOffInline);
      Add(LineC::IC_Distance, P_WHK_DELTA_OFFSET_CROSSLINE, m_data.deltaOffCross);
    }
    AddCtrl(std::make_unique<HzInstrumentCtrlC>());
    LineC* last = Add(LineC::IC_AngleHz, P_WHK_LAYOUT_HZ, m_data.layoutHz);
    if (isComputed) {
      const bool isGrid = model.GetLayout().IsGrid();
      if (isGrid) AddNumber(P_WHK_ACT_LINE_NUMBER, m_data.actual.line);
      last = AddNumber(P_WHK_ACT_POINT_NUMBER, m_data.actual.point);
      if (!isGrid) last = Add(LineC::IC_Distance, P_WHK_ACT_OFF_CROSS, m_data.actOffCross);
    }
    QTN_ASSERT(Group(first, last));
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    for (const auto& [line, value] : m_lines) ShowNumber(line, *value);
  }

 private:
  LineC* Add(int kind, TextTokenT caption, const double& value) {
    m_lines.emplace_back(GUI::AddOutput(*this, kind, Text(caption)), &value);
    return m_lines.back().first;
  }
  LineC* AddNumber(TextTokenT caption, const double& value) {
    LineC* line = Add(LineC::IC_Value, caption, value);
    line->GetValueInputCtrl()->SetDecimalPlaces(DECIMALS_Number);
    return line;
  }
  const LayoutDataC& m_data;
  std::vector<std::pair<LineC*, const double*>> m_lines;
};

namespace {
// What is measured now.
class LayoutPageSurveyDialogC : public GUI::StandardDialogC {
 public:
  explicit LayoutPageSurveyDialogC(const LayoutModelC& model) {
    LineC* first = AddPointId(*this, model);
    AddHostLine(*this, model, ABL::LINE_REFLECTOR_HEIGHT);
    AddCtrl(std::make_unique<HzInstrumentCtrlC>());
    LineC* last = nullptr;
    const auto [coordinate, other] = GUI::InPlanOrder(ABL::LINE_EASTING, ABL::LINE_NORTHING);
    for (const ABL::HostLineT line :
         {ABL::LINE_V, ABL::LINE_HORIZONTAL_DISTANCE, ABL::LINE_HEIGHT_DIFFERENCE, coordinate, other, ABL::LINE_HEIGHT})
      last = AddHostLine(*this, model, line);
    QTN_ASSERT(Group(first, last));
  }
};

// The stake may stand beside its number.
class LayoutPageOffsetDialogC : public GUI::StandardDialogC {
 public:
  explicit LayoutPageOffsetDialogC(LayoutModelC& model) : m_model(model) {
    LineC* first = AddPointId(*this, model);
    m_pDefOfsetInline = AddOffset(P_WHK_DEF_OFFSET_INLINE);
    m_pDefOfsetCrossLine = AddOffset(P_WHK_DEF_OFFSET_CROSSLINE);
    QTN_ASSERT(Group(first, m_pDefOfsetCrossLine));
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    ShowNumber(m_pDefOfsetInline, m_model.GetLayoutData().defOffInline);
    ShowNumber(m_pDefOfsetCrossLine, m_model.GetLayoutData().defOffCross);
  }

 private:
  LineC* AddOffset(TextTokenT caption) {
    LineC* line = AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
    line->SetCaption(Text(caption));
    m_onOffset.Attach(line->GetSubject());
    return line;
  }
  void TakeOffsets() {
    const auto read = [](LineC* line) {
      const double offset = line->GetDistanceInputCtrl()->GetValue();
      return std::isfinite(offset) ? offset : 0;
    };
    LayoutDataC& data = m_model.GetLayoutData();
    data.defOffInline = read(m_pDefOfsetInline);
    data.defOffCross = read(m_pDefOfsetCrossLine);
    const bool isBeside = data.defOffInline != 0 || data.defOffCross != 0;
    GetController()->GetActiveDialog()->SetMessageText(isBeside ? Text(I_WHK_OFFSETS_ACTIVE) : StringC());
    QTN_ASSERT(m_model.ComputeDefStakeoutValues());
    m_model.GetSurveyModel()->Notify(0);
  }
  LayoutModelC& m_model;
  LineC *m_pDefOfsetInline, *m_pDefOfsetCrossLine;
  OBS::ObserverC m_onOffset{[this](int event, int) {
    if (event == GUI::CE_EditEnd) TakeOffsets();
  }};
};
}

LayoutMeasControllerC::LayoutMeasControllerC(LayoutModelC& model)
    : BaseMeasurementControllerC(&model, KF_DISTANCE | KF_POSITION), m_layout(model) {}

std::unique_ptr<GUI::BaseDialogC> LayoutMeasControllerC::CreateMeasDialog() {
  auto pages = std::make_unique<GUI::TabbedDialogC>();
  pages->SetTitle(Text(m_layout.GetLayout().IsGrid() ? T_WHK_LAYOUT_GRID : T_WHK_LAYOUT_LINE));
  m_page = pages->AddPage(std::make_unique<LayoutPageDialogC>(m_layout), Text(TT_WHK_LAYOUT));
  pages->AddPage(std::make_unique<LayoutPageSurveyDialogC>(m_layout), Text(TT_WHK_SURVEY));
  if (m_layout.GetLayoutData().source == SS_Computed)
    pages->AddPage(std::make_unique<LayoutPageOffsetDialogC>(m_layout), Text(TT_WHK_OFFSET));
  return pages;
}

double LayoutMeasControllerC::DefineScaleFactor() const {
  return m_layout.GetLayout().GetScaleFactor(m_layout.GetLayoutData().defined);
}
double LayoutMeasControllerC::DefineReflectorHeight() const { return m_layout.GetConfigModel().GetPoleHeight(); }

void LayoutMeasControllerC::OnSurveyModelChanged() {
  m_layout.ComputeActStakeoutValues();
  if (m_page) m_page->RefreshControls();
}

bool LayoutMeasControllerC::StoreMeasurement() {
  StringC record;
  m_layout.ComputeActStakeoutValues();
  return m_layout.CheckLayoutTolerances(record) && m_layout.StoreMeasures(record);
}

bool LayoutMeasControllerC::Store() {
  if (!ValidateMeasData()) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  const double height = m_layout.GetSurveyModel()->GetMeasData().GetReflectorHeight();
  const StringC question = HostText(HOST_ReflectorHeight) + L" : " +
                           GUI::Value2String(height, LineC::IC_Distance, true) + L"\n\n" +
                           Text(M_WHK_CONFIRM_REFLECTOR_HEIGHT);
  if (!GUI::Ask(MSG_ConfirmHeight, question) || !BaseMeasurementControllerC::Store()) return false;
  m_layout.SetStaked();
  return Close(GUI::EC_KEY_CONT);
}
}

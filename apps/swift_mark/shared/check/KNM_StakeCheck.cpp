#include "check/KNM_StakeCheck.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "check/KNM_MultipleHeights.h"
#include "description/KNM_StakeDescription.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "gui/ValueText.h"
#include "measure/IdGenerator.h"
#include "stakeout/KNM_StakeoutModel.h"

namespace KNM {
namespace {
using LineT = GUI::ComboLineCtrlC;
using ValueT = ABL::DoubleValueC;

ValueT AbsoluteOf(const ValueT& value) { return value.Valid ? ValueT(std::abs(value.Value)) : value; }
ValueT PlanOf(const SDI::PositionC& p, bool northing) {
  if (p.GetNumOfDimensions() < 2) return {};
  return northing ? p.GetOrd1() : p.GetOrd2();
}
}

class StakeCheckControllerC::PageC : public GUI::StandardDialogC {
 public:
  PageC(STO::StakeoutModelC& model, bool withQuality)
      : m_model(model),
        m_own(dynamic_cast<StakeoutModelC&>(model)),
        m_app(*m_own.GetSwiftMarkModel()),
        m_survey(*model.GetSurveyModel()),
        m_withQuality(withQuality),
        m_shown(m_app.IsDynamicStaking() ? 2 : 0) {
    SetTitle(Text(T_KNM_STAKE_CHECK));
  }

  void OnInitDialog() override {
    m_id = AddCtrl(std::make_unique<LineT>(LineT::IC_String));
    m_id->SetCaption(Text(P_KNM_STORE_POINT_ID));
    m_id->SetId(1);
    m_id->GetStringInputCtrl()->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
    m_id->GetStringInputCtrl()->SetString(m_survey.GetPointId());
    m_code = AddCtrl(ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_CODE, &m_survey));
    Group(m_id, m_code);
    m_onInput.Attach(m_id->GetSubject());
    m_onInput.Attach(m_code->GetSubject());
    m_onUnits.Attach(GUI::ConfigC::Instance()->GetSubject());
    AddResults();
    for (GUI::TextCtrlC** text : {&m_codeDescription, &m_description})
      *text = AddCtrl(std::make_unique<GUI::TextCtrlC>());
    StandardDialogC::OnInitDialog();
  }

  void RefreshControls() override {
    for (const ResultS& one : m_results) {
      const ValueT value = one.get();
      one.line->SetCaption(one.caption());
      one.line->GetValueInputCtrl()->SetValue(value.Valid ? value.Value : GMP::NaN());
      one.line->SetHidden(one.page != m_shown);
    }
    ShowDescription();
    StandardDialogC::RefreshControls();
  }

  void ShowNextResults() {
    m_shown = (m_shown + 1) % 3;
    RefreshControls();
  }

  // The id may be used, and stands in the survey.
  bool TakeInput() {
    if (!ConfirmInput()) return false;
    const StringC id = m_id->GetStringInputCtrl()->GetString();
    if (id != m_survey.GetPointId()) m_survey.SetPointId(id, true);
    m_app.SetStorePointCode(m_survey.GetCodeText());
    return ABL::CheckPointId(id);
  }

 private:
  struct ResultS {
    int page;
    LineT* line;
    std::function<StringC()> caption;
    std::function<ValueT()> get;
  };

  void AddResult(int page, const std::function<StringC()>& caption, const std::function<ValueT()>& get,
                 int kind = LineT::IC_Distance) {
    LineT* line = AddCtrl(std::make_unique<LineT>(kind));
    line->SetId(10 + int(m_results.size()));
    line->SetCtrlState(LineT::CS_FocusUnable);
    m_results.push_back({page, line, caption, get});
  }
  void AddResult(int page, TextTokenT caption, const std::function<ValueT()>& get, int kind = LineT::IC_Distance) {
    AddResult(
        page, [caption] { return Text(caption); }, get, kind);
  }
  // Without its sign, which the words say.
  void AddSigned(TextTokenT below, TextTokenT above, const std::function<ValueT()>& get) {
    AddResult(
        0, [=] { return Text(get().Valid && get().Value > 0 ? above : below); }, [=] { return AbsoluteOf(get()); });
  }
  // Both coordinates, in the user's order.
  void AddPair(int page, TextTokenT easting, TextTokenT northing, const std::function<ValueT(bool northing)>& get) {
    for (const bool second : {false, true}) {
      const auto isNorthing = [second] { return second != (GUI::ConfigC::Instance()->GetCoordinateOrder() == 1); };
      AddResult(
          page, [=] { return Text(isNorthing() ? northing : easting); }, [=] { return get(isNorthing()); });
    }
  }

  void AddResults() {
    const STO::StakeoutModelC& m = m_model;
    AddPair(0, P_KNM_EASTING_DIFFERENCE, P_KNM_NORTHING_DIFFERENCE,
            [&m](bool northing) { return northing ? m.GetDeltaNorthing() : m.GetDeltaEasting(); });
    AddResult(0, P_KNM_DISTANCE_2D, [&m] { return m.GetDelta2D(); });
    AddSigned(P_KNM_CUT, P_KNM_FILL, [&m] { return m.GetDeltaHt(); });
    AddSigned(P_KNM_BACK, P_KNM_FORWARD, [&m] { return m.GetDeltaLength(); });
    AddSigned(P_KNM_LEFT, P_KNM_RIGHT, [&m] { return m.GetDeltaCross(); });
    if (m_withQuality) {
      AddResult(0, P_KNM_POSITION_QUALITY, [this] { return GetQuality(2); });
      AddResult(0, P_KNM_HEIGHT_QUALITY, [this] { return GetQuality(1); });
    }
    AddPair(1, P_KNM_MEASURED_EASTING, P_KNM_MEASURED_NORTHING,
            [this](bool northing) { return PlanOf(m_app.GetMeasLocalPosition(), northing); });
    AddPair(1, P_KNM_DESIGN_EASTING, P_KNM_DESIGN_NORTHING,
            [&m](bool northing) { return PlanOf(m.GetStakePos(), northing); });
    AddResult(2, P_KNM_MEASURED_HEIGHT, [this] { return m_own.GetMeasHeight(); });
    AddResult(2, P_KNM_DESIGN_HEIGHT, [this] { return m_own.GetDesignHeight(); });
    if (!IsLineReference(m_app.GetReferenceType())) return;
    AddResult(
        2, P_KNM_STAKED_CHAINAGE, [this] { return m_own.GetMeasChainage(); }, LineT::IC_Chainage);
    AddResult(2, P_KNM_STAKED_OFFSET, [this] { return m_own.GetMeasOffset(); });
  }

  ValueT GetQuality(int dimension) const {
    const auto* place = dynamic_cast<const ABL::SurveyModelPositionI*>(&m_survey);
    double quality = 0;
    return place && place->GetPosition().GetQuality().GetCQ(dimension, quality) ? ValueT(quality) : ValueT();
  }

  StringC GetLineName() const {
    switch (m_app.GetReferenceType()) {
      case RFT_Line:
        return m_app.GetLineCommand();
      case RFT_Arc:
        return m_app.GetArcCommand();
      case RFT_StoredLine:
        return m_app.GetStoredLineName();
      default:
        return {};
    }
  }

  void ShowDescription() {
    StakeValuesS values;
    values.pointId = m_app.GetPointIdDefinition();
    values.code = m_survey.GetCodeText();
    if (!m_app.FindPointCodeDescription(values.code, values.codeDescription, false))
      m_app.FindPointCodeDescription(values.code, values.codeDescription, true);
    values.lineName = GetLineName();
    values.chainage = m_own.GetMeasChainage();
    values.offset = m_own.GetMeasOffset();
    values.distance = m_model.GetDelta2D();
    values.distanceAlong = m_own.GetDistanceAlongLine();
    values.height = m_own.GetMeasHeight();
    values.heightDifference = m_model.GetDeltaHt();
    m_codeDescription->SetText(values.codeDescription);
    m_description->SetText(ComposeStakeDescription(m_app.GetConfigModel()->GetStakeDescriptionElements(), values,
                                                   IsLineReference(m_app.GetReferenceType())));
  }

  void OnInput(int, int) { ShowDescription(); }
  void OnUnits(int, int) { RefreshControls(); }

  STO::StakeoutModelC& m_model;
  StakeoutModelC& m_own;
  SwiftMarkModelC& m_app;
  ABL::SurveyModelDelegatorC& m_survey;
  bool m_withQuality;
  int m_shown;
  LineT *m_id = nullptr, *m_code = nullptr;
  GUI::TextCtrlC *m_codeDescription = nullptr, *m_description = nullptr;
  std::vector<ResultS> m_results;
  OBS::ObserverC m_onInput{this, &PageC::OnInput}, m_onUnits{this, &PageC::OnUnits};
};

StakeCheckControllerC::StakeCheckControllerC(STO::StakeoutModelC& model, bool withQuality)
    : m_model(model), m_withQuality(withQuality) {
  SetTextApplId(KNM_APP_ID);
}
StakeCheckControllerC::~StakeCheckControllerC() = default;

void StakeCheckControllerC::OnInitController() {
  m_page = AddDialog(1, std::make_unique<PageC>(m_model, m_withQuality), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_More), this);
  SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), this);
  auto& own = dynamic_cast<StakeoutModelC&>(m_model);
  if (own.GetDesignHeight().Valid && m_model.GetDeltaHt().Valid) {
    MultipleHeightsT heights(KNM_MULTI_HEIGHTS_MAX);
    heights[0] = {.bEnabled = true,
                  .dHeight = own.GetDesignHeight().Value,
                  .dHeightDifference = m_model.GetDeltaHt().Value,
                  .strCode = m_model.GetSurveyModel()->GetCodeText()};
    own.GetSwiftMarkModel()->SetMultipleHeights(heights);
    SetFunctionKey(GUI::FK3, Text(K_KNM_HEIGHTS), this);
  }
  ControllerC::OnInitController();
}

void StakeCheckControllerC::OnControllerActivated() {
  KNM::GetModel()->GetConfigModel()->SetPartialLock(true);
  ControllerC::OnControllerActivated();
}
void StakeCheckControllerC::OnControllerClosed(int result) {
  KNM::GetModel()->GetConfigModel()->SetPartialLock(false);
  ControllerC::OnControllerClosed(result);
}

void StakeCheckControllerC::OnF1Pressed() {
  if (m_page->TakeInput() && CheckTolerances()) Close(GUI::EC_KEY_CONT);
}
void StakeCheckControllerC::OnF3Pressed() {
  SwiftMarkModelC& app = *KNM::GetModel();
  MultipleHeightsT heights = app.GetMultipleHeights();
  if (heights.empty()) return;
  heights[0].strCode = m_model.GetSurveyModel()->GetCodeText();
  app.SetMultipleHeights(heights);
  QTN_ASSERT(Run(CTL_MultiHeights, [&app] { return std::make_unique<MultipleHeightsControllerC>(app); }));
}
void StakeCheckControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result != GUI::EC_KEY_QUIT) RemoveController(id);
}
void StakeCheckControllerC::OnF5Pressed() { m_page->ShowNextResults(); }
void StakeCheckControllerC::OnF6Pressed() { Close(GUI::EC_KEY_ESC); }

bool StakeCheckControllerC::CheckTolerances() const {
  const auto& own = dynamic_cast<const StakeoutModelC&>(m_model);
  const ConfigModelC& config = *KNM::GetModel()->GetConfigModel();
  const bool isLine = IsLineReference(KNM::GetModel()->GetReferenceType());
  if (!(isLine ? config.GetCheckDifferencesLine() : config.GetCheckDifferencesPoint())) return true;
  const TYPE_DifferencesToCheckT check =
      isLine ? config.GetDifferencesToCheckLine() : config.GetDifferencesToCheckPoint();
  const bool alongAcross = check == DTC_ChainageOffset || check == DTC_ChainageOffsetHeight;
  const struct {
    bool isOn;
    TextTokenT name;
    ValueT value;
    double limit;
  } tests[] = {{alongAcross, P_KNM_CHAINAGE_DIFFERENCE, own.GetDeltaChainage(), config.GetChainageLimitLine()},
               {alongAcross, P_KNM_OFFSET_DIFFERENCE, own.GetDeltaOffset(), config.GetOffsetLimitLine()},
               {check == DTC_Position || check == DTC_Both, P_KNM_POSITION_DIFFERENCE, m_model.GetDelta2D(),
                isLine ? config.GetPositionLimitLine() : config.GetPositionLimitPoint()},
               {check == DTC_Height || check == DTC_Both || check == DTC_ChainageOffsetHeight, P_KNM_HEIGHT_DIFFERENCE,
                m_model.GetDeltaHt(), isLine ? config.GetHeightLimitLine() : config.GetHeightLimitPoint()}};
  StringC text = Text(M_KNM_OUT_OF_TOLERANCE);
  bool isWithin = true;
  for (const auto& test : tests) {
    if (!test.isOn || !test.value.Valid || std::abs(test.value.Value) <= test.limit) continue;
    text += (isWithin ? StringC(L"\n\n") : StringC(L"\n")) + Text(test.name) + StringC(L": ") +
            GUI::Value2String(test.value.Value, LineT::IC_Distance, true);
    isWithin = false;
  }
  using BoxT = GUI::MessageDialogC;
  return isWithin || GUI::ShowMessage(BoxT::MT_Question, 9307, text, BoxT::MBR_Yes | BoxT::MBR_No) == BoxT::MBR_Yes;
}
}

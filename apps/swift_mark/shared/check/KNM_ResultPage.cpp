#include "check/KNM_ResultPage.h"

#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "description/KNM_StakeDescription.h"
#include "gui/Config.h"
#include "model/KNM_Model.h"

namespace KNM {
ResultPageC::ResultPageC(ABL::SurveyModelDelegatorC& survey, std::function<StakedPointS()> read, TurnT turn)
    : m_survey(survey), m_read(std::move(read)), m_turn(turn) {}

void ResultPageC::OnInitDialog() {
  m_id = AddCtrl(std::make_unique<LineT>(LineT::IC_String));
  m_id->SetCaption(Text(P_KNM_STORE_POINT_ID));
  m_id->SetId(1);
  m_id->GetStringInputCtrl()->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
  m_id->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  LineT* code = GUIEx::AddHostLine(*this, ABL::LINE_CODE, &m_survey);
  Group(m_id, code);
  m_onInput.Attach(code->GetSubject());
  m_onUnits.Attach(GUI::ConfigC::Instance()->GetSubject());
  m_point = m_read();
  AddResults();
  for (GUI::TextCtrlC** text : {&m_codeDescription, &m_description})
    *text = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  StandardDialogC::OnInitDialog();
}

void ResultPageC::RefreshControls() {
  const StringC id = m_survey.GetPointId();
  if (id != m_proposedId && GetPointId() == m_proposedId) m_id->GetStringInputCtrl()->SetString(id);  // none was typed
  m_proposedId = id;
  m_point = m_read();
  for (const ResultS& one : m_results) {
    const ValueT value = one.get();
    one.line->SetCaption(one.caption());
    one.line->GetValueInputCtrl()->SetValue(value.Valid ? value.Value : GMP::NaN());
    one.line->SetHidden(one.turn != m_turn);
  }
  ShowDescription();
  StandardDialogC::RefreshControls();
}

void ResultPageC::ShowNextResults() {
  m_turn = m_turn == TURN_Heights ? TURN_Differences : m_turn + 1;
  RefreshControls();
}
StringC ResultPageC::GetPointId() const { return m_id->GetStringInputCtrl()->GetString(); }
StringC ResultPageC::GetDescription() const { return m_description->GetText(); }

void ResultPageC::ShowDescription() {
  SwiftMarkModelC& model = *KNM::GetModel();
  m_point.code = m_survey.GetCodeText();
  if (!model.FindPointCodeDescription(m_point.code, m_point.codeDescription, false))
    model.FindPointCodeDescription(m_point.code, m_point.codeDescription, true);
  m_codeDescription->SetText(m_point.codeDescription);
  m_description->SetText(ComposeStakeDescription(model.GetConfigModel()->GetStakeDescriptionElements(), m_point));
}

// ---- results

void ResultPageC::AddResult(int turn, std::function<StringC()> caption, std::function<ValueT()> get, int kind) {
  LineT* line = GUI::AddOutput(*this, kind, {});
  line->SetId(10 + int(m_results.size()));
  m_results.push_back({turn, line, std::move(caption), std::move(get)});
}
void ResultPageC::AddResult(int turn, TextTokenT caption, ValueT StakedPointS::*value, int kind) {
  AddResult(
      turn, [caption] { return Text(caption); }, [this, value] { return m_point.*value; }, kind);
}
// Without its sign, which the words say.
void ResultPageC::AddSigned(TextTokenT below, TextTokenT above, ValueT StakedPointS::*value) {
  AddResult(
      TURN_Differences,
      [=, this] { return Text((m_point.*value).Valid && IsAboveZero((m_point.*value).Value) ? above : below); },
      [=, this] {
        const ValueT all = m_point.*value;
        return all.Valid ? ValueT(std::abs(all.Value)) : all;
      });
}
// Both coordinates, in the user's order.
void ResultPageC::AddPair(int turn, TextTokenT easting, TextTokenT northing,
                          const std::function<ValueT(bool northing)>& get) {
  for (const bool second : {false, true}) {
    const auto isNorthing = [second] { return second != (GUI::ConfigC::Instance()->GetCoordinateOrder() == 1); };
    AddResult(
        turn, [=] { return Text(isNorthing() ? northing : easting); }, [=] { return get(isNorthing()); });
  }
}

void ResultPageC::AddResults() {
  using P = StakedPointS;
  AddPair(TURN_Differences, P_KNM_EASTING_DIFFERENCE, P_KNM_NORTHING_DIFFERENCE,
          [this](bool northing) { return northing ? m_point.northingDifference : m_point.eastingDifference; });
  AddResult(TURN_Differences, P_KNM_DISTANCE_2D, &P::distance);
  AddSigned(P_KNM_CUT, P_KNM_FILL, &P::heightDifference);
  AddSigned(P_KNM_BACK, P_KNM_FORWARD, &P::forward);
  AddSigned(P_KNM_LEFT, P_KNM_RIGHT, &P::right);
  for (const auto& [dimension, caption] : {std::pair(2, P_KNM_POSITION_QUALITY), {1, P_KNM_HEIGHT_QUALITY}}) {
    if (!m_point.quality[dimension - 1].Valid) continue;
    AddResult(
        TURN_Differences, [caption = caption] { return Text(caption); },
        [this, dimension = dimension] { return m_point.quality[dimension - 1]; });
  }
  AddPair(TURN_Places, P_KNM_MEASURED_EASTING, P_KNM_MEASURED_NORTHING,
          [this](bool northing) { return northing ? m_point.GetNorthing() : m_point.GetEasting(); });
  AddPair(TURN_Places, P_KNM_DESIGN_EASTING, P_KNM_DESIGN_NORTHING,
          [this](bool northing) { return northing ? m_point.designNorthing : m_point.designEasting; });
  AddResult(
      TURN_Heights, [] { return Text(P_KNM_MEASURED_HEIGHT); }, [this] { return m_point.GetHeight(); });
  AddResult(TURN_Heights, P_KNM_DESIGN_HEIGHT, &P::designHeight);
  if (!m_point.isLine) return;
  AddResult(TURN_Heights, P_KNM_STAKED_CHAINAGE, &P::chainage, LineT::IC_Chainage);
  AddResult(TURN_Heights, P_KNM_STAKED_OFFSET, &P::offset);
}
}

#include "stakeout/PLS_StakeoutDialog.h"

#include "PLS_Texts.h"
#include "app/SettingsPage.h"
#include "brannlib/pages/GUIEx_Lines.h"

namespace PLS {
namespace {
using LineT = GUI::ComboLineCtrlC;
using HostPageT = STO::TPS::TpsStakePageDialogC;
enum { LINE_HostClosest = 5, LINE_Pile = 300, LINE_PegDistance = 301 };
constexpr double FARTHEST_PEG = 1000;

class StakePageC : public HostPageT {
 public:
  StakePageC(TpsStakeoutControllerC& stakeout, STO::TPS::TpsStakeoutModelC* model)
      : HostPageT(ODM::DbApplicationC::AT_Stakeout, &stakeout, model), m_stakeout(stakeout) {}

  void ReplacePtIdControl() override {}  // piles have a line of their own
  void BuildDialog() override {
    if (m_pile) DeleteCtrl(std::exchange(m_pile, nullptr));
    if (m_peg) DeleteCtrl(std::exchange(m_peg, nullptr));
    HostPageT::BuildDialog();
    GetHtCtrl()->SetHidden(true);                                             // the ground has the height
    if (auto* closest = GetCtrl(LINE_HostClosest)) closest->SetHidden(true);  // F5 does it
    auto pile = std::make_unique<ABLEx::SelectFixPointComboLineC>(m_stakeout.GetCatalogue());
    pile->SetId(LINE_Pile);
    pile->SetCaption(Text(P_PLS_PILE));
    m_onLine.Attach(pile->GetSubject());
    m_pile = InsertBeforeCtrl(GetDesignPointCodeCtrl(), std::move(pile));
    auto peg = std::make_unique<LineT>(LineT::IC_Distance);
    peg->SetId(LINE_PegDistance);
    peg->SetCaption(Text(P_PLS_DEF_DIST_FOR_REF_PEG));
    peg->GetValueInputCtrl()->SetRangeStd(-FARTHEST_PEG, FARTHEST_PEG);
    m_onLine.Attach(peg->GetSubject());
    m_peg = InsertBeforeCtrl(GetTargetHeightCtrl(), std::move(peg));
    ShowPile();
  }
  void RefreshControls() override {
    HostPageT::RefreshControls();
    ShowPile();
  }

 private:
  void ShowPile() {
    if (!m_pile || !m_peg) return;
    const bool isPeg = m_stakeout.GetPileMode() == PSM_ReferencePeg;
    m_pile->SetCtrlState(isPeg ? CS_FocusUnable : CS_ReadWrite);
    m_pile->SetSelectedPoint(m_stakeout.GetPiles().GetDesignPoint());
    m_peg->SetHidden(!isPeg);
    if (!m_peg->GetValueInputCtrl()->IsEditing()) m_peg->GetValueInputCtrl()->SetValue(m_stakeout.GetPegDistance());
  }
  void OnLine(int event, int id) {
    ODM::DbTechnicalPointRefC point;
    if (const double distance = m_peg->GetValueInputCtrl()->GetValue();
        id == LINE_PegDistance && event == GUI::CE_EditEnd)
      m_stakeout.SetPegDistance(std::isfinite(distance) ? distance : m_stakeout.GetPegDistance());
    const bool isChosen = event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken;
    if (id == LINE_Pile && isChosen && m_pile->GetSelectedPoint(point)) m_stakeout.GetPiles().TakeDesignPoint(point);
  }

  static constexpr auto CS_FocusUnable = GUI::BaseCtrlC::CS_FocusUnable;
  static constexpr auto CS_ReadWrite = GUI::BaseCtrlC::CS_ReadWrite;
  TpsStakeoutControllerC& m_stakeout;
  ABLEx::SelectFixPointComboLineC* m_pile = nullptr;
  LineT* m_peg = nullptr;
  OBS::ObserverC m_onLine{this, &StakePageC::OnLine};
};

std::unique_ptr<ABL::SettingsPageC> MakeInfoPage(const TpsStakeoutControllerC& stakeout) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  GUIEx::AddOutput(*page, Text(P_PLS_PILE_NAME), [&] { return stakeout.GetPiles().GetDesignPile().Name; });
  const auto add = [&](TextTokenT caption, double SectionResultsC::*value) {
    return GUIEx::AddOutput(*page, LineT::IC_Distance, Text(caption),
                            [=, &stakeout] { return stakeout.GetDifferences().*value; });
  };
  auto* first = add(P_PLS_STK_DIF_LONGT, &SectionResultsC::LongitudinalDisplacement);
  add(P_PLS_STK_DIF_TRANSV, &SectionResultsC::TransverseDisplacement);
  add(P_PLS_STK_DIF_TO_PILE, &SectionResultsC::HeightDisplacement);
  GUIEx::AddOutput(*page, LineT::IC_Distance, Text(P_PLS_STK_DIF_TO_DSG_POINT),
                   [&] { return stakeout.GetDifferences().FootPoint.GetZ() - stakeout.GetPiles().GetDesignPile().Z; });
  page->Group(first, GUIEx::AddOutput(*page, LineT::IC_Distance, Text(P_PLS_DESIGN_HEIGHT),
                                      [&] { return stakeout.GetPiles().GetDesignPile().Z; }));
  return page;
}
}

TpsStakeoutDialogC::TpsStakeoutDialogC(TpsStakeoutControllerC& stakeout, STO::TPS::TpsStakeoutModelC* model)
    : STO::TPS::TpsStakeoutDialogC(&stakeout, model), m_stakeout(stakeout), m_stakeModel(model) {}

std::unique_ptr<GUI::StandardDialogC> TpsStakeoutDialogC::CreateStakePage() {
  return std::make_unique<StakePageC>(m_stakeout, m_stakeModel);
}
void TpsStakeoutDialogC::SetDialogTitle() {
  SetTitle(Text(m_stakeout.GetPileMode() == PSM_ReferencePeg ? T_PLS_STAKE_REFERENCE_PEG : T_PLS_STAKE_PILES));
}
void TpsStakeoutDialogC::OnInitDialog() {
  STO::TPS::TpsStakeoutDialogC::OnInitDialog();
  auto page = MakeInfoPage(m_stakeout);
  page->SetId(PAGE_App);
  AddPage(std::move(page), Text(TT_PLS_INFO));
}
}

#include "model/PLS_PileEditor.h"

#include "PLS_Texts.h"
#include "base/HostTexts.h"
#include "gui/Config.h"
#include "model/PLS_DatabaseHelper.h"

namespace PLS {
namespace {
enum ItemT {
  ITEM_Name = 1,
  ITEM_Easting = 3,
  ITEM_Northing,
  ITEM_Height,
  ITEM_Direction,
  ITEM_ZenithAngle,
  ITEM_Length
};

class PileEditorModelC : public ABLEx::PointEditorModelC {
 public:
  PileEditorModelC(int mode, const ODM::DbTechnicalPointRefC& point, ABL::PointListIteratorC* piles) {
    AddItem(ITEM_Name, VT_WString);
    for (int item = ITEM_Easting; item <= ITEM_Length; ++item) AddItem(item, VT_Real);
    SetMode(mode);
    SetPoint(point);
    SetIterator(piles);
  }
  void Reset() override {
    PointEditorModelC::Reset();
    SetItemVal(ITEM_Direction, 0.);
    SetItemVal(ITEM_ZenithAngle, 0.);
    SetItemEmpty(ITEM_Length);
  }
  bool LoadFromPoint(const ODM::DbTechnicalPointRefC& point) override {
    DesignPileC pile;
    if (!DatabaseHelperC::LoadDesignPile(point, pile)) return false;
    SetItemVal(ITEM_Direction, pile.Direction);
    SetItemVal(ITEM_ZenithAngle, pile.ZenithAngle);
    std::isnan(pile.Length) ? SetItemEmpty(ITEM_Length) : SetItemVal(ITEM_Length, pile.Length);
    return true;
  }
};

std::vector<ABLEx::PointEditorControllerC::FieldT> MakeFields() {
  using LineT = GUI::ComboLineCtrlC;
  std::vector<ABLEx::PointEditorControllerC::FieldT> fields = {
      {ITEM_Name, LineT::IC_String, Text(P_PLS_PILE_NAME), true},
      {ITEM_Easting, LineT::IC_Distance, HostText(HOST_Easting), true},
      {ITEM_Northing, LineT::IC_Distance, HostText(HOST_Northing), true},
      {ITEM_Height, LineT::IC_Distance, HostText(HOST_Height), true},
      {ITEM_ZenithAngle, LineT::IC_Angle, Text(P_PLS_PILE_SLANTED_ANGLE), false},
      {ITEM_Direction, LineT::IC_AngleHz, Text(P_PLS_PILE_DIRECTION), true},
      {ITEM_Length, LineT::IC_Distance, Text(P_PLS_LENGTH), false}};
  std::tie(fields[1], fields[2]) = GUI::InPlanOrder(fields[1], fields[2]);
  return fields;
}
}

PileEditorControllerC::PileEditorControllerC(ABLEx::PointCatalogueI& catalogue, ModelC& model, int mode,
                                             const ODM::DbTechnicalPointRefC& point, ABL::PointListIteratorC* piles)
    : PointEditorControllerC(catalogue, new PileEditorModelC(mode, point, piles), MakeFields(),
                             {ITEM_Easting, ITEM_Northing, ITEM_Height}),
      m_model(model) {}

void PileEditorControllerC::OnInitController() {
  PointEditorControllerC::OnInitController();
  const auto limit = [this](int item, double least, double most) {
    GetFieldsPage()->GetCtrlAs<GUI::ComboLineCtrlC>(item)->GetValueInputCtrl()->SetRangeStd(least, most);
  };
  limit(ITEM_Length, 0, LONGEST_PILE);
  limit(ITEM_ZenithAngle, -FARTHEST_LEAN, FARTHEST_LEAN);
}

bool PileEditorControllerC::WriteRecords(const ODM::DbTechnicalPointRefC& point, bool) {
  const auto& items = GetEditorModel();
  DesignPileC pile;
  items.GetItemVal(ITEM_Direction, pile.Direction);
  items.GetItemVal(ITEM_ZenithAngle, pile.ZenithAngle);
  items.GetItemVal(ITEM_Length, pile.Length);
  DatabaseHelperC::StoreDesignRecord(point, pile, m_model.GetDesignApplication());

  // Its mark stands where it was. That is right still when the pile only ends higher or deeper; a level one is marked
  // at its bottom.
  constexpr double seen = 0.01, length = 10;
  const auto isAtMark = [&](const DesignPileC& former) {
    if (former.IsHorizontal()) return pile.IsHorizontal() && std::hypot(pile.X - former.X, pile.Y - former.Y) < seen;
    return former.GetDistanceToAxis(pile.GetBottom()) < seen &&
           former.GetDistanceToAxis(pile.GetPointAlong(length)) < seen;
  };
  const DesignPileC* former = m_model.GetDesignPiles().Find(point.GetUniqueId());
  const bool isMarked = former && former->IsStaked && DatabaseHelperC::LoadDesignPile(point, pile) && isAtMark(*former);
  constexpr unsigned staked = ODM::DbTechnicalPointC::TS_Staked;
  isMarked ? point->SetStatus(staked) : point->SetStatus(0, staked);
  return true;
}
}

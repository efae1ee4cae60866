#include "CDT_Help.h"
#include "CDT_Messages.h"
#include "app/Helpers.h"
#include "inventory/rules/ATY_Messages.h"
#include "item/CDT_Item.h"

namespace CDT {
namespace {
constexpr int MAX_POINT_ID = ODM::DbAbstractPointC::MAX_POINT_ID_SIZE;

// What an item that gets a point of its own begins with, and what is written together with it.
struct PieceS {
  PointT place;
  StringC pointId, title;  // without an id: the place itself gets the item
  ATY::ItemDataS item;
  bool isNewItem = true;  // else its id is given, and whoever had it so far loses it
  bool isLengthFixed = false;
  HelpTopicT topic = HELP_Item;
  std::function<bool(double length)> check;  // before the write: told when false
  std::function<bool()> leave;               // asked when the user goes back
  std::function<bool(double length, const ATY::ItemDataS&, const PointT& stored)> store;
};

class PieceControllerC : public ATY::ItemControllerC {
 public:
  PieceControllerC(PipelineModelC& model, ABL::SurveyModelC* survey, PieceS piece)
      : ATY::ItemControllerC(&model, ATY::IU_AfterStore, piece.place, survey),
        m_model(model),
        m_piece(std::move(piece)) {
    if (!m_piece.pointId.IsEmpty()) SetFurtherPoint();
  }
  void OnInitController() override {
    ATY::ItemControllerC::OnInitController();
    GetItemDialog().SetTitle(m_piece.title);
    SetHelp(GetItemDialog(), m_piece.topic);
  }
  void OnF4Pressed() override { Fill(ATY::AttributeLinesC::Last); }
  void OnF5Pressed() override { Fill(ATY::AttributeLinesC::Default); }
  bool ConfirmClose(bool esc) override {
    return esc && m_piece.leave ? m_piece.leave() : ATY::ItemControllerC::ConfirmClose(esc);
  }

 protected:
  bool BeginItem() override {
    ItemDialogC& page = GetPipeDialog();
    const bool hasOwnPoint = !m_piece.pointId.IsEmpty();
    if (hasOwnPoint)
      page.SetPointId(m_piece.pointId, true);
    else if (!ATY::ItemControllerC::BeginItem())
      return false;
    const auto misfits = page.SetItem(m_piece.item);
    if (hasOwnPoint && !misfits.empty())
      ATY::Warn(8440, ATY::M_ATY_WRN_8440, m_piece.item.itemId, ATY::JoinNames(misfits));
    page.LockCode(true);
    page.LockItemId(!m_piece.isNewItem);
    auto* length = page.GetLine(CMI_JOINT_LENGTH);
    if (length && m_piece.isLengthFixed)
      length->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    else if (double low, high; length && !length->GetValueInputCtrl()->GetRange(low, high))
      length->GetValueInputCtrl()->SetRange(0.001, 100);
    return true;
  }
  std::unique_ptr<ATY::ItemDialogC> CreateItemDialog() override {
    return std::make_unique<ItemDialogC>(m_model, ATY::IU_AfterStore, m_survey.Get(), PointT(), PointT());
  }
  bool CheckItem(const ATY::ItemDataS& item) override {
    const ItemDialogC& page = GetPipeDialog();
    const StringC pointId = page.GetPointId();
    const auto standOn = [](GUI::CtrlC* wrong) {
      if (wrong) wrong->SetFocus();
      return false;
    };
    if (!m_piece.pointId.IsEmpty() && m_model.GetDatabase()->FindPoint(pointId, true).IsValid()) {
      Warn(8529, M_CDT_POINT_ID_TAKEN, pointId);
      return standOn(page.GetCtrl(ATY::ItemDialogC::L_PointId));
    }
    if (m_piece.isNewItem && m_model.IsItemIdExist(item.itemId)) {
      Warn(8530, M_CDT_ITEM_ID_TAKEN, item.itemId);
      return standOn(page.GetCtrl(ATY::ItemDialogC::L_ItemId));
    }
    const bool fits = !m_piece.check || m_piece.check(page.GetLength(CMI_JOINT_LENGTH));
    return fits || standOn(page.GetLine(CMI_JOINT_LENGTH));
  }
  bool MayMoveItemId(const ATY::ItemDataS&, const StringC&) override { return true; }
  bool StoreMore(const PointT& stored, const ATY::ItemDataS& item) override {
    return !m_piece.store || m_piece.store(GetPipeDialog().GetLength(CMI_JOINT_LENGTH), item, stored);
  }
  void BeginNextFrom(const ATY::ItemDataS&) override {}  // a weld must not get the id of the next pipe

 private:
  ItemDialogC& GetPipeDialog() const { return dynamic_cast<ItemDialogC&>(GetItemDialog()); }
  void Fill(ATY::AttributeLinesC::FillT what) {
    const double length = GetPipeDialog().GetLength(CMI_JOINT_LENGTH);
    GetPipeDialog().GetLines().Fill(what, true);
    if (m_piece.isLengthFixed) GetPipeDialog().SetLength(CMI_JOINT_LENGTH, length);
  }
  PipelineModelC& m_model;
  PieceS m_piece;
};

// The values that the code has attributes for.
ATY::ItemDataS TakeOver(ODM::DbDatabaseC& job, const ATY::ItemDataS& from, const StringC& code) {
  ATY::ItemDataS item{{}, code, {}, {}};
  for (const auto& attribute : ATY::GetAttributes(ATY::FindPointCode(job, code)))
    item.values.emplace_back(attribute->GetName(), from.Get(attribute->GetName()));
  return item;
}

void SetLength(const PipelineModelC& model, ATY::ItemDataS& item, double length) {
  const StringC& name = model.mapping.GetCodelistName(CMI_JOINT_LENGTH);
  std::erase_if(item.values, [&](const auto& value) { return value.first == name; });
  if (std::isfinite(length)) item.values.emplace_back(name, ATY::MakeLength(length));
}

// The id of a rest: that of its pipe with a suffix, which counts on when the pipe is such a rest itself. Where it gets
// too long, the id of the pipe is cut.
StringC MakeRestId(const StringC& pipe, bool isRest, const StringC& suffix, int maxLength,
                   const std::function<bool(const StringC&)>& isTaken) {
  const auto fit = [maxLength](const StringC& id) {
    const int excess = id.GetLength() - maxLength, mark = id.ReverseFind(L'_');
    return excess > 0 ? id.Left(mark - excess) + id.Mid(mark) : id;
  };
  const int mark = pipe.ReverseFind(L'_');
  StringC id = fit(isRest && mark > 0 && mark + 1 < pipe.GetLength() ? pipe : pipe + suffix);
  while (isTaken(id)) {
    const StringC next = ATY::ItemIdGeneratorC::GetNextIncreasing(id, maxLength + 1, id.Left(id.ReverseFind(L'_') + 1));
    id = fit(next.IsEmpty() ? id + suffix : next);
  }
  return id;
}

// That of the survey, or the next one. Where it shows none, the ids go on from the place.
StringC GetFreePointId(const PipelineModelC& model, const ABL::SurveyModelC& survey, const PointT& place) {
  const StringC shown = survey.GetPointId(), from = shown.IsEmpty() ? place->GetPointId() : shown;
  const StringC id = ATY::GetFreePointId(*model.GetDatabase(), from);
  if (id.IsEmpty()) Warn(8518, M_CDT_NO_POINT_ID, from);
  return id;
}
}

std::unique_ptr<GUI::ControllerC> CreatePup(PipelineModelC& model, ABL::SurveyModelC* survey, const PointT& place,
                                            const JointC& joint, double length, const ATY::ItemDataS* shown) {
  ODM::DbDatabaseC& job = *model.GetDatabase();
  const ATY::ItemDataS pipe = shown ? *shown : ATY::ReadItem(joint.point);
  const bool isTyped = std::isnan(length);
  const auto makeId = [&](const StringC& id, int maxLength, const std::function<bool(const StringC&)>& isTaken) {
    // Where all pipes have the code of rests, the pipe that it was cut from tells one.
    const bool isRest = model.mapping.Is(CMI_PUP, pipe.code) &&
                        (!model.mapping.Is(CMI_JOINT, pipe.code) || isTaken(id.Left(id.ReverseFind(L'_'))));
    const StringC suffix = model.GetConfigModel().PUPIdSuffix == ConfigModelC::PIS_Letters ? L"_A" : L"_1";
    return MakeRestId(id, isRest, suffix, maxLength, isTaken);
  };
  PieceS piece{.place = place, .title = Text(T_CDT_NEW_PUP)};
  piece.item = TakeOver(job, pipe, model.mapping.GetCodelistName(CMI_PUP));
  SetLength(model, piece.item, length);
  if (!joint.itemId.IsEmpty())
    piece.item.itemId =
        makeId(joint.itemId, ATY::MAX_ITEM_ID, [&](const StringC& id) { return model.IsItemIdExist(id); });
  piece.pointId =
      makeId(place->GetPointId(), MAX_POINT_ID, [&](const StringC& id) { return job.FindPoint(id, true).IsValid(); });
  piece.isLengthFixed = !isTyped;
  if (isTyped) {
    constexpr double shortest = 0.001;
    piece.check = [joint](double rest) {
      return joint.length - rest > shortest || Warn(8505, M_CDT_PUP_TOO_LONG, LengthText(joint.length));
    };
    piece.store = [&model, joint](double rest, const ATY::ItemDataS&, const PointT&) {
      return model.GetJoints().SetLength(joint.point, joint.length - rest);
    };
  }
  return std::make_unique<PieceControllerC>(model, survey, std::move(piece));
}

std::unique_ptr<GUI::ControllerC> CreateJointItem(PipelineModelC& model, ABL::SurveyModelC* survey, const PointT& place,
                                                  const JointC& joint, double length) {
  PieceS piece{.place = place, .pointId = GetFreePointId(model, *survey, place), .title = Text(T_CDT_JOINT)};
  if (piece.pointId.IsEmpty() || !model.FindItem(joint.itemId, piece.item)) return nullptr;
  piece.item.itemId = joint.itemId;
  SetLength(model, piece.item, length);
  piece.isNewItem = false;
  piece.isLengthFixed = true;
  return std::make_unique<PieceControllerC>(model, survey, std::move(piece));
}

std::unique_ptr<ATY::ItemControllerC> CreateBendItem(PipelineModelC& model, ABL::SurveyModelC* survey,
                                                     bool hasOwnPoint) {
  BendsC& bends = model.GetBends();
  const auto points = bends.GetCurrentPoints();
  if (points.empty()) {
    Warn(8542, M_CDT_NO_BEND_POINT);
    return nullptr;
  }
  const StringC id = bends.GetCurrentId();
  PieceS piece{.place = points.back(), .title = Text(T_CDT_BEND_ITEM)};
  if (hasOwnPoint) piece.pointId = GetFreePointId(model, *survey, piece.place);
  if (hasOwnPoint && piece.pointId.IsEmpty()) return nullptr;
  ATY::ItemDataS former;
  model.FindItem(id, former);
  piece.item = TakeOver(*model.GetDatabase(), former, model.mapping.GetCodelistName(bends.GetKind()));
  piece.item.itemId = id;
  piece.isNewItem = false;
  piece.topic = HELP_BendItem;
  piece.leave = [id] { return Ask(8545, M_CDT_ABORT_BEND, id); };
  // The pipe that was bent, or the bend as it was measured before, has gone over into this one.
  piece.store = [&bends, id](double, const ATY::ItemDataS& item, const PointT& stored) {
    bends.DeletePoints(id);
    if (item.point.IsValid() && !(item.point->GetAbstractPoint() == stored->GetAbstractPoint()))
      bends.DeleteFormer(item.point);
    bends.SetItem(stored, id);
    return true;
  };
  return std::make_unique<PieceControllerC>(model, survey, std::move(piece));
}
}

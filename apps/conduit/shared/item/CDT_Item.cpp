#include "item/CDT_Item.h"

#include "CDT_Help.h"
#include "CDT_Messages.h"

namespace CDT {
namespace {
constexpr double ROUNDING = 1e-6;  // a length at its limit may have been typed in feet

// What to do about a pipe whose length does not fit. Escape: back to the page.
enum AnswerT { KeepLength = 0, TakeMeasured = 2, GoBack = 5 };
int AskForLength(int number, TextTokenT text, const StringC& joint, double difference, double recorded) {
  GUI::MessageDialogC box;
  const StringC words = Text(text, joint, LengthText(difference), LengthText(recorded));
  box.SetType(GUI::MessageDialogC::MT_Question, number);
  box.SetText(words);
  box.SetButtons(0);
  box.SetFunctionKey(GUI::FK1, Text(K_CDT_KEEP_LENGTH), nullptr);
  box.SetFunctionKey(GUI::FK3, Text(K_CDT_TAKE_MEASURED), nullptr);
  box.SetFunctionKey(GUI::FK6, HostText(HOST_Back), nullptr);
  return box.DoModal();
}
}

ItemControllerC::ItemControllerC(PipelineModelC& model, ATY::ItemUseT use, const PointT& point,
                                 ABL::SurveyModelC* survey)
    : ATY::ItemControllerC(&model, use, point, survey), m_model(model) {}
ItemControllerC::~ItemControllerC() = default;

ItemDialogC& ItemControllerC::GetPipeDialog() const { return dynamic_cast<ItemDialogC&>(GetItemDialog()); }
bool ItemControllerC::IsBendPoint() const {  // not a weld that is measured again as its first one
  PointResultS result;
  return IsSurvey() && !m_model.GetBends().GetCurrentId().IsEmpty() && result.Read(GetPoint()) &&
         !result.bend.itemId.IsEmpty();
}
std::unique_ptr<ATY::ItemDialogC> ItemControllerC::CreateItemDialog() {
  const PointT surveyed = IsSurvey() ? ATY::GetItemPoint(GetPoint()) : PointT();
  // A weld's own depth may be corrected.
  const bool isNewWeld = m_use == ATY::IU_Edit && !m_model.mapping.Is(CMI_WELD, ATY::ReadItem(GetPoint()).code);
  return std::make_unique<ItemDialogC>(m_model, m_use, m_survey.Get(), surveyed, isNewWeld ? GetPoint() : surveyed);
}

void ItemControllerC::OnInitController() {
  ATY::ItemControllerC::OnInitController();
  SetHelp(GetItemDialog(), IsBendPoint() ? HELP_BendPoint : HELP_Item);
  if (!IsBendPoint()) return;
  GetItemDialog().SetTitle(Text(T_CDT_BEND_POINT));
  GetItemDialog().LeaveOutItemId();
}
void ItemControllerC::OnControllerActivated() {
  if (m_use == ATY::IU_Edit) m_formerId = ATY::GetItemId(GetPoint());
  ATY::ItemControllerC::OnControllerActivated();
  if (IsBendPoint() && m_model.mapping.IsDefined(CMI_BEND_POINT)) {
    GetItemDialog().ChooseCode(m_model.mapping.GetCodelistName(CMI_BEND_POINT));
    GetItemDialog().LockCode(true);
  }
  if (m_use == ATY::IU_Edit && GetPipeDialog().GetLine(CMI_JOINT_LENGTH))
    SetFunctionKey(GUI::SHFK3, Text(K_CDT_NEW_PUP), this);
  RefreshFunctionKeys();
}

// A measurement may have been left out of the mean, or the depth counts from another ground.
void ItemControllerC::OnReturned() {
  ATY::ItemControllerC::OnReturned();
  const int reference = m_model.GetConfigModel().CoverReference;
  if (std::exchange(m_coverReference, reference) != reference && IsSurvey() && GetPoint().IsValid())
    ABL::WriteToJob(m_model.GetDatabase(), [this, &cover = m_model.GetCover()] {
      const PointT point = ATY::GetItemPoint(GetPoint());
      SDI::PositionC place;
      return !ToGrid(point, place) || cover.SetGround(point, cover.Find(place, true, point).height);
    });
  GetPipeDialog().ShowCover();
  GetPipeDialog().FollowChain();
}

// Going back from a point of a bend gives up the bend: the survey does that then.
bool ItemControllerC::ConfirmClose(bool esc) {
  const StringC& bend = m_model.GetBends().GetCurrentId();
  if (esc && IsSurvey() && !bend.IsEmpty()) return Ask(8545, M_CDT_ABORT_BEND, bend);
  return ATY::ItemControllerC::ConfirmClose(esc);
}

// ---- keys

void ItemControllerC::OnF4Pressed() { GetPipeDialog().FillLast(); }
void ItemControllerC::OnF5Pressed() {
  ATY::ItemControllerC::OnF5Pressed();
  GetPipeDialog().ShowCover();
}
void ItemControllerC::OnF6Pressed() {
  const auto* line = GetPipeDialog().GetJointIdLine();
  if (!line) return;
  auto details = CreateItemDetails(m_model, ATY::GetVariantString(line->GetValue()));
  if (details) QTN_ASSERT(Run(CTL_Details, [&] { return std::move(details); }));
}
void ItemControllerC::OnSHF2Pressed() {
  QTN_ASSERT(Run(CTL_Measure, [] { return std::make_unique<MeasureLengthControllerC>(); }));
}

// A rest is cut off the pipe that the page shows.
void ItemControllerC::OnSHF3Pressed() {
  constexpr double shortest = 0.002;
  if (m_use != ATY::IU_Edit || !GetPipeDialog().GetLine(CMI_JOINT_LENGTH) || !GetItemDialog().IsComplete()) return;
  const ATY::ItemDataS shown = GetItemDialog().GetItem();
  const JointC joint{shown.itemId, GetPoint(), GetPipeDialog().GetLength(CMI_JOINT_LENGTH)};
  if (!(joint.length >= shortest)) {
    Warn(8507, M_CDT_NO_LENGTH, m_model.mapping.GetCodelistName(CMI_JOINT_LENGTH));
    return;
  }
  if (!m_model.mapping.IsDefined(CMI_PUP)) {
    Warn(0, M_CDT_PUP_NOT_MAPPED);
    return;
  }
  if (!m_model.GetJoints().CanBePup()) return;
  QTN_ASSERT(Run(CTL_Cut, [&] { return CreatePup(m_model, m_survey.Get(), GetPoint(), joint, GMP::NaN(), &shown); }));
}

void ItemControllerC::OnActiveControllerClosed(int id, int result) {
  const auto* meter = dynamic_cast<MeasureLengthControllerC*>(GetController(id));
  if (meter && result == GUI::EC_KEY_CONT) GetPipeDialog().SetLength(CMI_JOINT_LENGTH, meter->GetLength());
  ATY::ItemControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Piece) OpenNextPiece();
  if (id == CTL_Cut && result == GUI::EC_KEY_CONT) {  // the pipe has lost as much as was cut off
    const ATY::ItemDataS item = ATY::ReadItem(GetPoint());
    if (const auto* length = item.Find(m_model.mapping.GetCodelistName(CMI_JOINT_LENGTH)))
      GetPipeDialog().SetLength(CMI_JOINT_LENGTH, ATY::GetLength(*length));
  }
}

// ---- checks

bool ItemControllerC::CheckItem(const ATY::ItemDataS& item) {
  m_updates.clear();
  m_lengthBefore = GMP::NaN();
  if (m_model.mapping.IsOneOf({CMI_JOINT, CMI_PUP}, item.code)) {
    const ATY::ItemDataS stored = m_use == ATY::IU_Edit ? ATY::ReadItem(GetPoint()) : ATY::ItemDataS();
    JointC known;
    if (m_model.GetJoints().Find(item.itemId, known))
      m_lengthBefore = known.length;
    else if (const auto* length = stored.Find(m_model.mapping.GetCodelistName(CMI_JOINT_LENGTH)))
      m_lengthBefore = ATY::GetLength(*length);
  }
  return !IsSurvey() || (CheckCover() && CheckOffset() && CheckJoints());
}

bool ItemControllerC::CheckCover() {
  const ConfigModelC& config = m_model.GetConfigModel();
  const double depth = GetPipeDialog().GetLength(CMI_WELD_DEPTH_OF_COVER);
  if (!config.ComputeDepthOfCover || !config.CheckWeldDepthOfCover || std::isnan(depth) ||
      depth >= config.WeldDepthLimit - ROUNDING)
    return true;
  return Ask(8522, M_CDT_DEPTH_TOO_SMALL, LengthText(depth), LengthText(config.WeldDepthLimit));
}

bool ItemControllerC::CheckOffset() {
  const ConfigModelC& config = m_model.GetConfigModel();
  PointResultS result;
  if (!config.CheckWeldReferenceLineOffset || !GetPipeDialog().IsFeature(CMI_WELD) || !result.Read(GetPoint()) ||
      !(std::abs(result.offset) > config.WeldReferenceLineOffsetLimit + ROUNDING))
    return true;
  return Ask(8533, M_CDT_OFFSET_TOO_GREAT, LengthText(std::abs(result.offset)),
             LengthText(config.WeldReferenceLineOffsetLimit));
}

WeldS ItemControllerC::GetShownWeld() const {
  const ItemDialogC& page = GetPipeDialog();
  WeldS weld{.pointId = page.GetPointId(), .itemId = page.GetItem().itemId, .location = page.GetLocation()};
  SDI::PositionC place;
  if (ToGrid(GetPoint(), place)) weld.place = GMP::ToPoint(place);
  return weld;
}

bool ItemControllerC::CheckJoints() {
  const ItemDialogC& dialog = GetPipeDialog();
  if (dialog.IsFeature(CMI_LOOSE_END)) {
    const StringC joint = dialog.GetText(CMI_LOOSE_END_JOINT_ID);
    const bool isAheadOfWeld = m_model.GetWelds().FindSameEnd(joint, false, GetShownWeld()) != nullptr;
    return CheckJoint(joint, isAheadOfWeld);  // then it lies behind this end
  }
  return CheckJoint(dialog.GetText(CMI_WELD_JOINT_BEHIND), true) &&
         CheckJoint(dialog.GetText(CMI_WELD_JOINT_AHEAD), false);
}

bool ItemControllerC::CheckJoint(const StringC& itemId, bool isBehind) {
  WeldsC& welds = m_model.GetWelds();
  const WeldS shown = GetShownWeld();
  const bool isWeld = GetPipeDialog().IsFeature(CMI_WELD);
  if (const WeldS* same = isWeld ? welds.FindSameEnd(itemId, isBehind, shown) : nullptr)
    return isBehind ? Ask(8511, M_CDT_JOINT_BEHIND_TWICE, itemId, same->GetName())
                    : Ask(8512, M_CDT_JOINT_AHEAD_TWICE, itemId, same->GetName());
  if (!m_model.GetConfigModel().CheckWeldAdjacentJointsLength) return true;
  const WeldS* other = welds.FindOtherEnd(itemId, isBehind, shown);
  JointC joint;
  if (!other || !m_model.GetJoints().Find(itemId, joint)) return true;
  const auto from = m_model.GetDatabase()->Get<ODM::DbTechnicalPointC>(other->point);
  const double measured = MeasurePipe(m_model, itemId, from, GetPoint());
  if (std::isnan(measured)) {
    Warn(8523, M_CDT_NO_DISTANCE, itemId);
    return true;
  }
  // A loose end nearer than half the pipe is this very end, before it was cut and welded.
  if (other->isLooseEnd && measured < joint.length / 2) return true;
  const double difference = measured - joint.length;
  if (std::abs(difference) < m_model.GetConfigModel().WeldAdjacentJointsLengthLimit - ROUNDING) return true;
  const int answer = difference > 0 ? AskForLength(8515, M_CDT_JOINT_TOO_SHORT, itemId, difference, joint.length)
                                    : AskForLength(8516, M_CDT_JOINT_TOO_LONG, itemId, -difference, joint.length);
  if (answer == TakeMeasured) m_updates.push_back({joint, measured});
  return answer == TakeMeasured || answer == KeepLength;
}

// ---- store

// The pipes that the job has change with the weld, or not at all.
bool ItemControllerC::StoreMore(const PointT& point, const ATY::ItemDataS& item) {
  for (const UpdateS& update : m_updates)
    if (update.joint.point.IsValid() && !m_model.GetJoints().SetLength(update.joint.point, update.length)) return false;
  // A bend takes its points along when it gets another id.
  if (m_use == ATY::IU_Edit && !item.itemId.IsEmpty() && !ATY::IsSame(m_formerId, item.itemId) &&
      m_model.mapping.IsOneOf({CMI_FIELD_BEND, CMI_MANUFACTURED_BEND}, item.code))
    m_model.GetBends().SetItem(point, m_formerId);
  return true;
}

// After a bend the survey goes on as before it.
void ItemControllerC::BeginNextFrom(const ATY::ItemDataS& item) {
  if (!IsBendPoint()) ATY::ItemControllerC::BeginNextFrom(item);
}

void ItemControllerC::OnItemStored(const ATY::ItemDataS& before, const ATY::ItemDataS& now) {
  TellWeldsOfFormerId(before, now);
  const JointsC& joints = m_model.GetJoints();
  for (const UpdateS& update : std::exchange(m_updates, {})) {
    const JointC joint = update.joint;
    const double length = update.length;
    if (joint.point.IsNull())
      m_pieces.push_back([=, this] {
        Warn(8517, M_CDT_JOINT_FROM_FILE, joint.itemId);
        return OpenPiece(CreateJointItem(m_model, m_survey.Get(), GetPoint(), joint, length));
      });
    m_pieces.push_back([=, this, &joints] {
      JointC stored;
      return joints.Find(joint.itemId, stored) && stored.point.IsValid() &&
             joints.ProposePup(joint.itemId, joint.length - length) &&
             OpenPiece(CreatePup(m_model, m_survey.Get(), stored.point, stored, joint.length - length));
    });
  }
  const auto* length = now.Find(m_model.mapping.GetCodelistName(CMI_JOINT_LENGTH));
  if (length && ATY::GetLength(*length) > ROUNDING && std::isfinite(m_lengthBefore)) {  // nothing is cut down to 0
    const double rest = m_lengthBefore - ATY::GetLength(*length);
    const JointC joint{now.itemId, now.point, ATY::GetLength(*length)};
    m_pieces.push_back([=, this, &joints] {
      const StringC name = joint.itemId.IsEmpty() ? joint.point->GetPointId() : joint.itemId;
      return joints.ProposePup(name, rest) && OpenPiece(CreatePup(m_model, m_survey.Get(), joint.point, joint, rest));
    });
  }
  OpenNextPiece();
}

// A pipe, bent or not, got another id. Its welds are their own items: they keep the id that was typed there.
void ItemControllerC::TellWeldsOfFormerId(const ATY::ItemDataS& before, const ATY::ItemDataS& now) {
  if (m_use != ATY::IU_Edit || !GetItemDialog().UsesItemId() || m_formerId.IsEmpty() ||
      ATY::IsSame(m_formerId, now.itemId) ||
      !m_model.mapping.IsOneOf({CMI_JOINT, CMI_PUP, CMI_FIELD_BEND, CMI_MANUFACTURED_BEND}, before.code))
    return;
  std::vector<StringC> welds;
  for (const WeldS& weld : m_model.GetWelds().GetWelds())
    if (ATY::IsSame(weld.behind, m_formerId) || ATY::IsSame(weld.ahead, m_formerId)) welds.push_back(weld.GetName());
  if (!welds.empty()) Warn(0, M_CDT_FORMER_ID_AT_WELDS, m_formerId, ATY::JoinNames(welds));
}

bool ItemControllerC::OpenPiece(std::unique_ptr<GUI::ControllerC> piece) {
  return piece && QTN_ASSERT(Run(CTL_Piece, [&] { return std::move(piece); }));
}

void ItemControllerC::OpenNextPiece() {
  while (!m_pieces.empty()) {
    const auto open = std::move(m_pieces.front());
    m_pieces.erase(m_pieces.begin());
    if (open()) return;
  }
  GoOn();
}
}

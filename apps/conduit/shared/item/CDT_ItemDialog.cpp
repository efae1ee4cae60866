#include "item/CDT_Item.h"

namespace CDT {
namespace {
constexpr std::array JOINT_IDS{CMI_WELD_JOINT_BEHIND, CMI_WELD_JOINT_AHEAD, CMI_LOOSE_END_JOINT_ID};
}

ItemDialogC::ItemDialogC(PipelineModelC& model, ATY::ItemUseT use, ABL::SurveyModelC* survey, const PointT& surveyed,
                         const PointT& coverOf)
    : ATY::ItemDialogC(model, use, survey), m_model(model), m_surveyed(surveyed), m_coverOf(coverOf) {}

bool ItemDialogC::IsFeature(int feature) const { return m_model.mapping.Is(feature, GetLines().GetCode()); }
ItemDialogC::LineT* ItemDialogC::GetLine(int feature) const {
  const CodeMappingC& mapping = m_model.mapping;
  const int code = GetFeature(feature).code;
  const bool isOfPup = code == CMI_JOINT && IsFeature(CMI_PUP);  // a rest has its length as a pipe has it
  if (!mapping.IsDefined(feature) || (!IsFeature(code) && !isOfPup)) return nullptr;
  return GetLines().Find(mapping.GetCodelistName(feature));
}
StringC ItemDialogC::GetText(int feature) const {
  const LineT* line = GetLine(feature);
  return line ? ATY::GetVariantString(line->GetValue()) : StringC();
}
double ItemDialogC::GetLength(int feature) const {
  const LineT* line = GetLine(feature);
  return line ? ATY::GetLength(line->GetValue()) : GMP::NaN();
}
void ItemDialogC::SetLength(int feature, double length) {
  if (LineT* line = GetLine(feature)) line->SetValue(ATY::MakeLength(length));
}
StringC ItemDialogC::GetLocation() const {
  return GetText(IsFeature(CMI_LOOSE_END) ? CMI_LOOSE_END_LOCATION : CMI_WELD_LOCATION);
}

// ---- what the survey knows

void ItemDialogC::Preset(int feature, const StringC& text) {
  LineT* line = GetLine(feature);
  if (line && line->GetValue().IsEmpty() && !text.IsEmpty()) line->SetValue(text);
}

void ItemDialogC::ShowCover() {
  PointResultS result;
  LineT* cover = m_coverOf.IsNull() ? nullptr : GetLine(CMI_WELD_DEPTH_OF_COVER);
  if (cover && result.Read(m_coverOf) && std::isfinite(result.depthOfCover) &&
      cover->SetValue(ATY::MakeLength(result.depthOfCover)))
    cover->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);  // one outside its range is for the user to decide
}

void ItemDialogC::OnValuesShown() {
  ShowCover();
  if (m_surveyed.IsNull()) return;
  Preset(CMI_BEND_POINT_BEND_ID, m_model.GetBends().GetCurrentId());
  if (!GetText(CMI_WELD_JOINT_BEHIND).IsEmpty() || !GetText(CMI_WELD_JOINT_AHEAD).IsEmpty()) return;
  bool isBehind = false;
  m_proposed = m_model.GetWelds().ProposeJoint(m_surveyed, IsFeature(CMI_LOOSE_END), isBehind);
  Preset(isBehind ? CMI_WELD_JOINT_BEHIND : CMI_WELD_JOINT_AHEAD, m_proposed);
  Preset(CMI_LOOSE_END_JOINT_ID, m_proposed);
}

void ItemDialogC::FollowChain() {
  if (m_proposed.IsEmpty()) return;
  bool isBehind = false;
  const StringC joint = m_model.GetWelds().ProposeJoint(m_surveyed, IsFeature(CMI_LOOSE_END), isBehind);
  const int otherSide = isBehind ? CMI_WELD_JOINT_AHEAD : CMI_WELD_JOINT_BEHIND;
  for (const int feature : JOINT_IDS)
    if (GetText(feature) == m_proposed) GetLine(feature)->SetValue(feature == otherSide ? StringC() : joint);
  m_proposed = joint;
}

void ItemDialogC::FillLast() {
  std::vector<std::pair<LineT*, ODM::DbVariantC>> kept;
  for (const int feature :
       {CMI_WELD_JOINT_BEHIND, CMI_WELD_JOINT_AHEAD, CMI_WELD_DEPTH_OF_COVER, CMI_BEND_POINT_BEND_ID})
    if (LineT* line = m_surveyed.IsNull() ? nullptr : GetLine(feature)) kept.emplace_back(line, line->GetValue());
  GetLines().Fill(ATY::AttributeLinesC::Last, true);
  for (const auto& [line, value] : kept) line->SetValue(value);
  ShowCover();
}

// ---- the line with the focus

ItemDialogC::LineT* ItemDialogC::GetJointIdLine() const {
  for (const int feature : JOINT_IDS)
    if (LineT* line = GetLine(feature); line && line->GetId() == m_focus) return line;
  return nullptr;
}

void ItemDialogC::OnChildFocusGot(int ctrlId) {
  ATY::ItemDialogC::OnChildFocusGot(ctrlId);
  m_focus = ctrlId;
  ShowKeys();
}
void ItemDialogC::OnLinesChanged() { ShowKeys(); }

void ItemDialogC::ShowKeys() {
  GUI::ControllerC* controller = GetController();
  if (!controller) return;
  const auto show = [&](int key, const StringC& text, bool offered) {
    offered ? SetFunctionKey(key, text, controller) : RemoveFunctionKey(key);
  };
  const LineT* joint = m_model.settings.useItemId ? GetJointIdLine() : nullptr;
  if (joint) SetFunctionKey(GUI::FK2, Text(K_CDT_FIND), controller);
  show(GUI::FK6, Text(K_CDT_DETAILS), joint && !joint->GetValue().IsEmpty());
  const LineT* length = dynamic_cast<ItemControllerC*>(controller) ? GetLine(CMI_JOINT_LENGTH) : nullptr;
  show(GUI::SHFK2, Text(K_CDT_MEASURE_LENGTH),
       length && length->GetId() == m_focus && MeasureLengthControllerC::IsPossible());
  RefreshFunctionKeys();
}

bool ItemDialogC::TakeOtherId(const StringC& id) {
  LineT* line = GetJointIdLine();
  if (line) line->SetValue(id);
  ShowKeys();
  return line;
}
}

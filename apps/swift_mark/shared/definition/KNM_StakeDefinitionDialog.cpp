#include "definition/KNM_StakeDefinitionDialog.h"

#include "base/HostTexts.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "design/Dtm.h"
#include "gtk/model/GTK_Model.h"
#include "gui/Complaint.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "stakeout/Controller.h"

namespace KNM {
namespace {
constexpr double MAX_OFFSET = 2000;
using LineCtrlT = GUI::ComboLineCtrlC;
using enum GUI::InputValidationC::ResultT;
using enum GUI::BaseCtrlC::CtrlStateT;

double GetNumber(LineCtrlT* line) { return line->IsEmpty() ? 0 : line->GetValueInputCtrl()->GetValue(); }
void ShowNumber(LineCtrlT* line, double value) {  // 0 is an empty line
  line->GetValueInputCtrl()->SetValue(std::abs(value) < 1e-9 ? GMP::NaN() : value);
}
int GetChoice(LineCtrlT* line) { return line->GetComboBoxInputCtrl()->GetSelectedId(); }

JobChoiceS GetJob(ABL::JobComboLineC& line) {
  ABL::JobComboBoxC& box = *line.GetJobBox();
  const ODM::DbDatabaseInfoC* info = box.GetSelectedDbInfo();
  if (!info) return {};
  return {info->GetJobName(), StringC::FromUtf8(info->GetDatabaseName()), box.GetSelectedDevice()};
}
}

StakeDefinitionDialogC::StakeDefinitionDialogC(SwiftMarkModelC& model) : m_model(model) {
  SetTitle(Text(T_KNM_DEFINITION));
}

// ---- lines

template <class T>
T* StakeDefinitionDialogC::Add(std::unique_ptr<T> line, int id, TextTokenT caption) {
  line->SetId(id);
  if constexpr (std::is_base_of_v<GUI::CheckBoxCtrlC, T>)
    line->SetText(Text(caption));
  else
    line->SetCaption(Text(caption));
  T* placed = AddCtrl(std::move(line));
  m_onLine.Attach(placed->GetSubject());
  return placed;
}
GUI::ComboLineCtrlC* StakeDefinitionDialogC::AddInput(int kind, int id, TextTokenT caption) {
  return Add(std::make_unique<LineCtrlT>(kind), id, caption);
}
template <class T>
void StakeDefinitionDialogC::AddCommand(T*& line, int id, TextTokenT caption) {
  line = Add(std::make_unique<T>(ABL::JobHelperRefC(m_model.GetStakeDataJobHelper().GetDatabase()), this), id, caption);
}

void StakeDefinitionDialogC::AddHeightLine(std::unique_ptr<GUI::ComboLineCtrlC> line) {
  if (line) m_sensorHeight = AddCtrl(std::move(line));
}

void StakeDefinitionDialogC::OnInitDialog() {
  m_job = Add(std::make_unique<ABL::JobComboLineC>(), L_Job, P_KNM_STAKE_DATA_JOB);
  if (m_sensorHeight && RemoveCtrl(m_sensorHeight)) AddCtrl(m_sensorHeight);  // below the job
  CreateJobLines();
  if (auto* host = dynamic_cast<STO::ConfigModelC*>(m_model.GetConfigModel())) m_onConfig.Attach(host->GetSubject());
  m_onUnits.Attach(GUI::ConfigC::Instance()->GetSubject());
  StandardDialogC::OnInitDialog();
}

void StakeDefinitionDialogC::CreateJobLines() {
  using CtrlListT = std::initializer_list<GUI::CtrlC*>;
  for (GUI::CtrlC* old : CtrlListT{m_type, m_pointId, m_pointRange, m_line, m_arc, m_storedLine, m_startChainage,
                                   m_chainage, m_follows, m_offset, m_byDirection, m_azimuth, m_distance, m_height,
                                   m_dtmJob, m_userHeight, m_slope, m_heightOffset}) {
    if (old) DeleteCtrl(old);
  }
  m_type = AddInput(LineCtrlT::IC_ComboBox, L_Type, P_KNM_REFERENCE_TYPE);
  const std::pair<int, TextTokenT> types[] = {{RFT_SinglePoint, V_KNM_SINGLE_POINT},
                                              {RFT_PointRange, V_KNM_POINT_RANGE},
                                              {RFT_Line, V_KNM_LINE},
                                              {RFT_Arc, V_KNM_ARC},
                                              {RFT_StoredLine, V_KNM_STORED_LINE}};
  for (const auto& [type, name] : types) m_type->GetComboBoxInputCtrl()->AddItem(Text(name), type);
  m_pointId = AddInput(LineCtrlT::IC_String, L_PointId, P_KNM_POINT_ID);
  m_pointId->GetStringInputCtrl()->SetCharsCountMax(MAX_POINT_ID);
  AddCommand(m_pointRange, L_PointRange, P_KNM_POINT_RANGE_COMMAND);
  AddCommand(m_line, L_Line, P_KNM_LINE_COMMAND);
  AddCommand(m_arc, L_Arc, P_KNM_ARC_COMMAND);
  m_storedLine =
      Add(std::make_unique<GTK::GtkReferenceComboLineC>(m_model.GetGtkModel()), L_StoredLine, P_KNM_STORED_LINE);
  m_storedLine->SetEmptyAllowed(true);
  Group(m_type, m_storedLine);

  m_startChainage = AddInput(LineCtrlT::IC_Chainage, L_StartChainage, P_KNM_START_CHAINAGE);
  m_chainage = AddInput(LineCtrlT::IC_Chainage, L_Chainage, P_KNM_CHAINAGE);
  m_follows = AddInput(LineCtrlT::IC_String, L_Follows, P_KNM_CHAINAGE);
  m_follows->SetCtrlState(CS_FocusUnable);
  m_follows->GetStringInputCtrl()->SetString(Text(V_KNM_CHAINAGE_FOLLOWS));
  m_offset = AddInput(LineCtrlT::IC_Distance, L_Offset, P_KNM_OFFSET);
  Group(m_startChainage, m_offset);

  m_byDirection = Add(std::make_unique<GUI::CheckBoxCtrlC>(), L_ByDirection, P_KNM_POINT_BY_DIRECTION);
  AddCommand(m_azimuth, L_Azimuth, P_KNM_AZIMUTH_COMMAND);
  AddCommand(m_distance, L_Distance, P_KNM_DISTANCE_COMMAND);
  m_height = AddInput(LineCtrlT::IC_ComboBox, L_Height, P_KNM_HEIGHT_TO_USE);
  m_dtmJob = Add(std::make_unique<ABL::JobComboLineC>(), L_DtmJob, P_KNM_DTM_JOB);
  m_dtmJob->SetEmptyAllowed(true);
  m_userHeight = AddInput(LineCtrlT::IC_Distance, L_UserHeight, P_KNM_USER_HEIGHT);
  AddCommand(m_slope, L_Slope, P_KNM_SLOPE_COMMAND);
  m_heightOffset = AddInput(LineCtrlT::IC_Distance, L_HeightOffset, P_KNM_HEIGHT_OFFSET);
  Group(m_byDirection, m_heightOffset);
  for (LineCtrlT* line : {m_offset, m_heightOffset}) {
    line->GetValueInputCtrl()->SetRangeStd(-MAX_OFFSET, MAX_OFFSET);
    line->SetEmptyAllowed(true);
  }
}

TYPE_ReferenceType StakeDefinitionDialogC::GetType() const { return TYPE_ReferenceType(GetChoice(m_type)); }
TYPE_HeightToUseT StakeDefinitionDialogC::GetHeight() const { return TYPE_HeightToUseT(GetChoice(m_height)); }
bool StakeDefinitionDialogC::HasPointFocus() const { return GetFocusedId() == L_PointId; }

void StakeDefinitionDialogC::FillHeights() {
  GUI::ComboBoxCtrlC& box = *m_height->GetComboBoxInputCtrl();
  using ItemsT = std::vector<std::pair<int, TextTokenT>>;
  const ItemsT items = IsLineReference(GetType())
                           ? ItemsT{{HTU_LineAtChainage, V_KNM_HEIGHT_AT_CHAINAGE},
                                    {HTU_LineStart, V_KNM_HEIGHT_AT_START},
                                    {HTU_SlopeAlong, V_KNM_HEIGHT_SLOPE_ALONG},
                                    {HTU_SlopeAcross, V_KNM_HEIGHT_SLOPE_ACROSS},
                                    {HTU_User, V_KNM_HEIGHT_TYPED},
                                    {HTU_Terrain, V_KNM_HEIGHT_TERRAIN}}
                           : ItemsT{{HTU_DesignPoint, V_KNM_HEIGHT_DESIGN_POINT}, {HTU_Terrain, V_KNM_HEIGHT_TERRAIN}};
  const int chosen = box.GetSelectedId();
  box.RemoveAllItems();
  for (const auto& [id, text] : items) box.AddItem(Text(text), id);
  if (chosen < 0 || !box.SetSelectedId(chosen)) box.SetSelectedId(items.front().first);
}

void StakeDefinitionDialogC::ShowLines() {
  const TYPE_ReferenceType type = GetType();
  const TYPE_HeightToUseT height = GetHeight();
  const bool isLine = IsLineReference(type), isByDirection = !isLine && m_byDirection->IsChecked(),
             isDynamic = isLine && m_model.GetConfigModel() && m_model.GetConfigModel()->GetDynamicStaking();
  m_pointId->SetHidden(type != RFT_SinglePoint);
  m_pointRange->SetHidden(type != RFT_PointRange);
  m_line->SetHidden(type != RFT_Line);
  m_arc->SetHidden(type != RFT_Arc);
  m_storedLine->SetHidden(type != RFT_StoredLine);
  m_startChainage->SetHidden(type != RFT_Line && type != RFT_Arc);
  m_chainage->SetHidden(!isLine || isDynamic);
  m_follows->SetHidden(!isDynamic);
  m_offset->SetHidden(!isLine);
  m_byDirection->SetHidden(isLine);
  m_azimuth->SetHidden(!isByDirection);
  m_distance->SetHidden(!isByDirection);
  m_userHeight->SetHidden(height != HTU_User);
  m_dtmJob->SetHidden(height != HTU_Terrain);
  m_heightOffset->SetHidden(height == HTU_User);
  m_slope->SetHidden(isLine ? height != HTU_SlopeAlong && height != HTU_SlopeAcross
                            : !isByDirection || height == HTU_Terrain);
}

void StakeDefinitionDialogC::ShowDistanceKind() {
  const bool isGround = m_model.GetConfigModel()->GetEnteredDistanceKind() == MAT::DK_Ground;
  m_distance->UpdateGroundDistance(isGround);
  m_distance->SetCaption(Text(isGround ? P_KNM_GROUND_DISTANCE_COMMAND : P_KNM_DISTANCE_COMMAND));
}

// ---- model and page

void StakeDefinitionDialogC::OnDialogActivated() {
  m_model.GetConfigModel()->SetEnteredDistanceKindLock(false);
  StandardDialogC::OnDialogActivated();
  for (GUI::CtrlC* line : std::initializer_list<GUI::CtrlC*>{m_pointId, m_pointRange, m_line, m_arc, m_storedLine}) {
    if (!line->IsHidden()) line->SetFocus();
  }
}

void StakeDefinitionDialogC::RefreshControls() {
  const ConfigModelC& config = *m_model.GetConfigModel();
  if (config.GetAlwaysUseWorkingJob() && !m_model.GetStakeDataJob().uniqueName.IsEmpty()) UseJob({});
  m_job->SetCtrlState(config.GetAlwaysUseWorkingJob() ? CS_FocusUnable : CS_ReadWrite);
  const ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  const JobChoiceS chosen = m_model.GetStakeDataJob();
  if (chosen.uniqueName.IsEmpty() && m_model.GetMeasJobHelper().GetDatabase())
    m_job->GetJobBox()->SelectJobInUse(ABL::AppSystemInfoC::JM_MeasJob);
  else if (job)
    m_job->GetJobBox()->SetSelectedJobUnique(chosen.uniqueName, chosen.device);
  else
    m_job->GetJobBox()->SetText(chosen.name);

  m_type->GetComboBoxInputCtrl()->SetSelectedId(m_model.GetReferenceType());
  for (CommandParserCtrlC* command : GetCommandLines())
    command->InitializeCommand(m_model.GetCommand(command->GetKind()));
  if (const StringC line = m_model.GetStoredLine(); !line.IsEmpty())
    m_storedLine->GetComboBoxDynInputCtrl()->SetSelectedStr(line, true);
  m_byDirection->SetChecked(m_model.GetPointByDirection());
  m_startChainage->GetValueInputCtrl()->SetValue(m_model.GetStartChainage());
  m_chainage->GetValueInputCtrl()->SetValue(m_model.GetChainage());
  ShowNumber(m_offset, m_model.GetOffset());
  FillHeights();
  m_height->GetComboBoxInputCtrl()->SetSelectedId(m_model.GetHeightToUse());
  m_userHeight->GetValueInputCtrl()->SetValue(m_model.GetUserHeight());
  ShowNumber(m_heightOffset, m_model.GetHeightOffset());
  const JobChoiceS dtm = m_model.GetDtmJob();
  if (!m_dtmJob->GetJobBox()->SetSelectedJobUnique(dtm.uniqueName, dtm.device))
    m_dtmJob->GetJobBox()->SelectJobInUse(ABL::AppSystemInfoC::JM_DtmJob);
  ShowPointId();
  ShowDistanceKind();
  ShowLines();
  StandardDialogC::RefreshControls();
}

void StakeDefinitionDialogC::ShowPointId() {
  m_pointId->GetStringInputCtrl()->SetString(m_model.GetPointIdDefinition());
  FindTypedPoint();
}

void StakeDefinitionDialogC::UpdateData() {
  m_model.SetReferenceType(GetType());
  if (GetType() == RFT_SinglePoint) m_model.SetPointIdDefinition(m_pointId->GetStringInputCtrl()->GetString());
  for (const CommandParserCtrlC* command : GetCommandLines())
    m_model.SetCommand(command->GetKind(), command->GetCommand());
  m_model.SetPointByDirection(m_byDirection->IsChecked());
  m_model.SetPointByDirectionDistance(m_distance->GetComputedValue());
  m_model.SetPointByDirectionAzimuth(m_azimuth->GetComputedValue());
  m_model.SetStartChainage(GetNumber(m_startChainage));
  m_model.SetChainage(GetNumber(m_chainage), IM_None);
  m_model.SetOffset(GetNumber(m_offset));
  m_model.SetHeightToUse(GetHeight());
  m_model.SetUserHeight(m_userHeight->IsEmpty() ? GMP::NaN() : m_userHeight->GetValueInputCtrl()->GetValue());
  m_model.SetHeightOffset(GetNumber(m_heightOffset));
  const double percent = m_slope->IsProcessedAndValid() ? m_slope->GetComputedValue() : 0;
  m_model.SetSlope(std::numbers::pi / 2 - std::atan(percent / 100));
  if (GetType() == RFT_StoredLine && m_model.GetReferenceGeometry())
    m_model.SetStoredLine(m_storedLine->GetComboBoxDynInputCtrl()->GetSelectedStr(true));
  StandardDialogC::UpdateData();
}

// ---- events

void StakeDefinitionDialogC::UseJob(const JobChoiceS& chosen) {
  m_model.SetDesignPointUniqueId(0);
  m_model.ClearPointRange();
  m_model.SetStakeDataJob(chosen);
  CreateJobLines();
}
void StakeDefinitionDialogC::TakeJob() {
  const JobChoiceS chosen = GetJob(*m_job);
  if (chosen.uniqueName.IsEmpty()) return;
  UpdateData();
  UseJob(chosen);
  if (!m_model.GetStakeDataJobHelper().IsOpen())
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9300, Text(M_KNM_NO_STAKE_DATA_JOB));
  RefreshControls();
}

void StakeDefinitionDialogC::OnLine(int event, int id) {
  if (event == CE_COMMAND_DEFINED) {
    UpdateData();
    QTN_ASSERT(StoreApplConfigData());
    return;
  }
  const bool isChosen = event == GUI::CE_SelectionChanged, isEdited = event == GUI::CE_EditEnd;
  if (id == L_Job && isChosen) TakeJob();
  if (id == L_DtmJob && isChosen) m_model.SetDtmJob(GetJob(*m_dtmJob));
  if (id == L_Type && isChosen) FillHeights();
  if (id == L_PointId && isEdited) FindTypedPoint();
  if (id == L_PointId && isEdited && m_pointId->GetStringInputCtrl()->GetString() != m_model.GetPointIdDefinition())
    m_model.SetDesignPointUniqueId(0);  // another one than was picked
  if ((id == L_Offset || id == L_HeightOffset) && isEdited) {
    LineCtrlT* line = id == L_Offset ? m_offset : m_heightOffset;
    ShowNumber(line, GetNumber(line));
  }
  if (((id == L_Type || id == L_Height) && isChosen) || event == GUI::CE_Toggled) ShowLines();
}

void StakeDefinitionDialogC::OnConfig(int event, int) {
  if (event == CE_DistanceKind) ShowDistanceKind();
  if (event == CE_DynamicStaking) ShowLines();
  if (event != CE_WorkingJob) return;
  UpdateData();  // what was typed stays
  RefreshControls();
}

std::vector<CommandParserCtrlC*> StakeDefinitionDialogC::GetCommandLines() const {
  return {m_pointRange, m_line, m_arc, m_azimuth, m_distance, m_slope};
}

StringC StakeDefinitionDialogC::GetTypedId() const { return m_pointId->GetStringInputCtrl()->GetString(); }
// It stays the same one when it gets another id.
void StakeDefinitionDialogC::FindTypedPoint() {
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  const StringC id = GetTypedId();
  m_typedPoint =
      job && !id.IsEmpty() ? job->FindTechnicalPoint(id, SDI::PositionC::CCF_All) : ODM::DbTechnicalPointRefC();
}
// What was taken once stays when the user goes back from here, with the ids that its points have now.
void StakeDefinitionDialogC::ResetCommands() {
  if (m_typedPoint.IsValid() && m_typedPoint->GetPointId() != GetTypedId()) {
    if (m_model.GetPointIdDefinition() == GetTypedId()) m_model.SetPointIdDefinition(m_typedPoint->GetPointId());
    m_pointId->GetStringInputCtrl()->SetString(m_typedPoint->GetPointId());
  }
  FindTypedPoint();
  for (CommandParserCtrlC* line : GetCommandLines()) {
    const bool isTaken = line->GetCommand() == m_model.GetCommand(line->GetKind());
    line->ResetValidity();
    if (isTaken) m_model.SetCommand(line->GetKind(), line->GetCommand());
  }
}

double StakeDefinitionDialogC::GetReferenceLength(bool& isInfinite) {
  isInfinite = false;
  switch (GetType()) {
    case RFT_Line:
      if (m_line->Validate(true) != VR_Ok) return GMP::NaN();
      isInfinite = m_line->IsInfiniteLine();
      return m_line->GetLength();
    case RFT_Arc:
      return m_arc->Validate(true) == VR_Ok ? m_arc->GetLength() : GMP::NaN();
    case RFT_StoredLine:
      if (!m_model.GetGtkModel()->CreateReferenceGeometry(false)) return GMP::NaN();
      return m_model.GetReferenceGeometry() ? m_model.GetReferenceGeometry()->GetLength() : GMP::NaN();
    default:
      return GMP::NaN();
  }
}

void StakeDefinitionDialogC::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  SetKeys();
}

void StakeDefinitionDialogC::SetKeys() {
  const int ctrlId = GetFocusedId();
  if (ctrlId == L_PointId)
    SetFunctionKey(GUI::FK3, Text(K_KNM_PICK_POINT), GetController());
  else if (GetFunctionKey(GUI::FK3).poOwner == GetController())
    RemoveFunctionKey(GUI::FK3);
  bool isInfinite = false;
  const bool hasEnds = ctrlId == L_Chainage && !std::isnan(GetReferenceLength(isInfinite));
  if (hasEnds)
    SetFunctionKey(GUI::FK4, Text(K_KNM_TO_START), GetController());
  else
    RemoveFunctionKey(GUI::FK4);
  if (hasEnds && !isInfinite)
    SetFunctionKey(GUI::FK5, Text(K_KNM_TO_END), GetController());
  else
    RemoveFunctionKey(GUI::FK5);
  RefreshFunctionKeys();
}

void StakeDefinitionDialogC::SetChainage(bool toEnd) {
  bool isInfinite = false;
  const double length = GetReferenceLength(isInfinite);
  if (std::isnan(length)) return;
  const double start =
      GetType() == RFT_StoredLine ? m_model.GetReferenceGeometry()->GetStartChainage() : GetNumber(m_startChainage);
  m_chainage->GetValueInputCtrl()->SetValue(toEnd ? start + length : start);
}

// ---- checks

bool StakeDefinitionDialogC::Refuse(GUI::CtrlC* line, int number, const StringC& text) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, number, text);
  if (line) line->SetFocus();
  return false;
}

bool StakeDefinitionDialogC::CheckCommand(CommandParserCtrlC* line) {
  const GUI::InputValidationC::ResultT result = line->Validate(false);
  if (result == VR_Ok) return true;
  if (result == VR_Empty) GUI::Complain(*this, HostText(HOST_ValueMissing));
  line->SetFocus();
  return false;
}

// Those that are shown. A slope may be missing beside a direction: it is level then.
bool StakeDefinitionDialogC::CheckCommands() {
  for (CommandParserCtrlC* line : GetCommandLines()) {
    const bool isOptional = line == m_slope && !IsLineReference(GetType()) && line->GetCommand().IsEmpty();
    if (!line->IsHidden() && !isOptional && !CheckCommand(line)) return false;
  }
  return true;
}

// A pattern finds the pegs, too, which are staked only where they are meant.
std::vector<uint32_t> StakeDefinitionDialogC::GetRange() const {
  const std::vector<uint32_t> found = m_pointRange->GetPointUniqueIds();
  if (m_pointRange->GetMethod() != CDM_Command) return found;
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  std::vector<uint32_t> design = found;
  std::erase_if(
      design, [job](uint32_t id) { return STO::StakeoutControllerC::IsResult(*job->Get<ODM::DbTechnicalPointC>(id)); });
  return design.empty() ? found : design;
}

// When the model cannot take the point it says why.
bool StakeDefinitionDialogC::ValidatePoint() {
  if (GetType() == RFT_PointRange) {
    if (!m_model.SetPointRange(GetRange())) return m_pointRange->SetFocus(), false;
    StringC missing;
    for (const StringC& id : m_pointRange->GetMissingIds())
      missing += (missing.IsEmpty() ? StringC() : StringC(L", ")) + id;
    if (!missing.IsEmpty()) {
      GUI::ShowInfo(Text(I_KNM_MISSING_IDS, missing));
    }
    return true;
  }
  const StringC id = GetTypedId();
  uint32_t record = m_model.GetDesignPointUniqueId();  // picked in the list
  if (!record || id != m_model.GetPointIdDefinition()) {
    const auto point = m_model.GetStakeDataJobHelper().GetDatabase()->FindTechnicalPoint(id, SDI::PositionC::CCF_All);
    if (!point.IsValid()) {
      return Refuse(m_pointId, 9303, Text(M_KNM_NO_SUCH_POINT, id));
    }
    record = point.GetUniqueId();
  }
  return m_model.SetDesignPointUniqueId(record) || (m_pointId->SetFocus(), false);
}

bool StakeDefinitionDialogC::ValidateReference() {
  if (GetType() == RFT_StoredLine) {
    if (!m_model.GetGtkModel()->CreateReferenceGeometry(true) || !m_model.GetReferenceGeometry())
      return Refuse(m_storedLine, 9331, Text(M_KNM_NO_STORED_LINE));
    return SwiftMarkModelC::PrepareStoredLine(*m_model.GetGtkModel()) ||
           Refuse(m_storedLine, 9332, Text(M_KNM_NO_PROFILE));
  }
  const bool isLine = GetType() == RFT_Line;
  const ReferenceCommandCtrlC* typed = isLine ? static_cast<ReferenceCommandCtrlC*>(m_line) : m_arc;
  if (!m_model.SetReferenceGeometry(*typed->GetGeometry(), typed->GetCommand())) return false;
  m_model.GetReferenceGeometry()->SetStartChainage(GetNumber(m_startChainage));
  return true;
}

bool StakeDefinitionDialogC::Validate() {
  SetMessageText({});
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  if (!job) return Refuse(m_job, 9300, Text(M_KNM_NO_STAKE_DATA_JOB));
  const ODMEx::CoordSystemFitT fit = ODMEx::CheckCoordSystem(m_model.GetStakeDataJobHelper());
  if (fit == ODMEx::CSF_NotForGnss) return Refuse(m_job, 9305, Text(M_KNM_SYSTEM_NOT_FOR_GNSS));
  if (fit == ODMEx::CSF_Differs) return Refuse(m_job, 9304, Text(M_KNM_SYSTEM_DIFFERS));
  if (!ConfirmInput() || !CheckCommands()) return false;
  if (GetHeight() == HTU_Terrain) {
    Ptr<GMP::TerrainModelC> terrain;
    m_model.SetDtmJob(GetJob(*m_dtmJob));  // it may be the proposed one
    ODM::DbDatabaseC* dtm = m_model.GetDtmJobHelper().GetDatabase();
    if (!dtm || !RCL::LoadTerrainModel(*dtm, terrain)) return Refuse(m_dtmJob, 9300, Text(M_KNM_NO_TERRAIN));
  }
  // The model needs the type and the direction before it takes the point.
  const StringC picked = m_model.GetPointIdDefinition();
  const bool isLine = IsLineReference(GetType());
  UpdateData();
  if (isLine) return ValidateReference() && (UpdateData(), true);
  if (GetType() == RFT_SinglePoint) m_model.SetPointIdDefinition(picked);
  return ValidatePoint();
}
}

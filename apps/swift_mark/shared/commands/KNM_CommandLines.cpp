#include "commands/KNM_CommandLines.h"

#include "base/HostTexts.h"
#include "commandpages/KNM_CommandForms.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/ValueText.h"

namespace KNM {
namespace {
constexpr int TEXT_LENGTH = 16000;  // of a range with hundreds of ids

StringC Show(double value, int kind) { return GUI::Value2String(value, kind, true); }
}

// ---- what all lines share

CommandParserCtrlC::CommandParserCtrlC(CommandKindT kind, const ABL::JobHelperRefC& job, GUI::FunctionKeyEventI* page,
                                       unsigned maximum)
    : ComboLineCtrlC(IC_String), m_job(job), m_page(page), m_maxArguments(maximum), m_command{kind} {
  GetStringInputCtrl()->SetCharsCountMax(TEXT_LENGTH);
  SetEmptyAllowed(true);
}
CommandParserCtrlC::~CommandParserCtrlC() = default;

void CommandParserCtrlC::Show(const StringC& text) { GetStringInputCtrl()->SetString(text); }
void CommandParserCtrlC::InitializeCommand(const StringC& command) {
  m_command.text = command;
  BindPoints(m_command, GetDatabase());
  ShowCommand();
}
void CommandParserCtrlC::ShowCommand() {
  m_isValid = false;
  m_result.Empty();
  Show(m_command.text);
}
void CommandParserCtrlC::ResetValidity() {
  const bool showsResult = m_isValid;
  FollowPoints(m_command, GetDatabase());
  ShowCommand();
  if (showsResult) Validate(true);
}
StringC CommandParserCtrlC::GetCommand() const { return m_command.text; }
CommandKindT CommandParserCtrlC::GetKind() const { return m_command.kind; }
bool CommandParserCtrlC::IsProcessedAndValid() const { return m_isValid; }
double CommandParserCtrlC::GetComputedValue() const { return m_value; }
StringC CommandParserCtrlC::GetResult() const { return m_result.IsEmpty() ? m_command.text : m_result; }
const ArgumentsT& CommandParserCtrlC::GetArguments() const { return m_arguments; }
const std::vector<FoundPointS>& CommandParserCtrlC::GetPoints() const { return m_points; }
ODM::DbDatabaseC* CommandParserCtrlC::GetDatabase() const { return m_job.GetDatabase(); }
MAT::DistanceKindT CommandParserCtrlC::GetDistanceKind() const { return m_distanceKind; }
void CommandParserCtrlC::SetDistanceKind(MAT::DistanceKindT kind) {
  if (std::exchange(m_distanceKind, kind) == kind) return;
  const bool wasValid = m_isValid;
  ResetValidity();
  if (wasValid) Validate(false);
}
std::vector<StringC> CommandParserCtrlC::GetIds(size_t least) const {
  if (m_arguments.empty()) return {};
  return CommandReaderC(GetDatabase()).SplitIds(m_arguments[0].text, least);
}

CommandParserCtrlC::ResultT CommandParserCtrlC::Validate(bool silent) {
  if (m_isValid) return VR_Ok;
  m_value = 0;
  m_points.clear();
  CommandReaderC reader(GetDatabase(), m_distanceKind);
  m_arguments = reader.Split(m_command.text, m_command.kind);
  if (m_arguments.empty()) return VR_Empty;
  const bool isTooLong = m_arguments.size() > m_maxArguments;
  StringC result;
  if (!isTooLong && Process(reader, m_arguments, m_value, result)) {
    m_isValid = true;
    m_points = reader.GetPoints();
    m_result = result;
    if (!result.IsEmpty() && !HasFocus()) Show(result);
    return VR_Ok;
  }
  if (silent) return VR_Invalid;
  CommandReaderC::ProblemS problem = reader.GetProblem();
  if (!problem.number) {
    problem.number = isTooLong ? 9309 : 9310;
    problem.text = Text(isTooLong ? M_KNM_TOO_MANY_TERMS : M_KNM_WRONG_COMMAND, GetCaption());
  }
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, problem.number, problem.text);
  return VR_Invalid;
}

void CommandParserCtrlC::OnOwnEvent(int event) {
  ComboLineCtrlC::OnOwnEvent(event);
  if (event != GUI::CE_EditEnd || GetStringInputCtrl()->IsEditCancelled()) return;
  const StringC typed = GetStringInputCtrl()->GetString();
  if (typed == m_command.text) return;
  m_command.text = typed;
  BindPoints(m_command, GetDatabase());
  m_isValid = false;
  m_result.Empty();
  if (Validate(true) != VR_Invalid) return;
  GUI::ShowInfo(Text(M_KNM_WRONG_COMMAND, GetCaption()));  // what exactly is wrong is told when the page is taken
}

void CommandParserCtrlC::OnFocusGot() {
  if (!m_result.IsEmpty()) Show(m_command.text);
  ComboLineCtrlC::OnFocusGot();
  if (!m_page || m_hasKey) return;
  if (m_page->HasFunctionKey(GUI::FK3)) m_formerKey = m_page->GetFunctionKey(GUI::FK3);
  m_page->SetFunctionKey(GUI::FK3, Text(K_KNM_FORM), this);
  m_hasKey = true;
  m_page->RefreshFunctionKeys();
}
void CommandParserCtrlC::OnFocusLost() {
  ComboLineCtrlC::OnFocusLost();
  if (m_isValid && !m_result.IsEmpty()) Show(m_result);
  ReturnKey();
}
void CommandParserCtrlC::ReturnKey() {
  if (!std::exchange(m_hasKey, false)) return;
  if (m_formerKey)
    m_page->SetFunctionKey(GUI::FK3, *m_formerKey);
  else
    m_page->RemoveFunctionKey(GUI::FK3);
  m_formerKey.reset();
  m_page->RefreshFunctionKeys();
}

void CommandParserCtrlC::OnF3Pressed() {
  Validate(true);
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetTextApplId(KNM_APP_ID);
  if (QTN_ASSERT(app->SetController(CreateForm()))) GUI::AppMgntC::Instance()->SetActiveApp(std::move(app));
}

// ---- azimuth, distance, slope

AzimuthCommandCtrlC::AzimuthCommandCtrlC(const ABL::JobHelperRefC& job, GUI::FunctionKeyEventI* page)
    : CommandParserCtrlC(CK_Azimuth, job, page, 3) {}
bool AzimuthCommandCtrlC::Process(CommandReaderC& reader, const ArgumentsT& terms, double& value, StringC& result) {
  if (!reader.SumAzimuth(terms, value)) return false;
  result = KNM::Show(value, IC_Azimuth);
  return true;
}
TYPE_CommandDefinitionMethodT AzimuthCommandCtrlC::GetMethod() const {
  const size_t ids = GetIds().size();
  return ids == 2 ? CDM_TwoPoints : ids == 3 ? CDM_ThreePoints : CDM_Command;
}
std::unique_ptr<GUI::ControllerC> AzimuthCommandCtrlC::CreateForm() { return CreateAzimuthForm(*this); }

SlopeCommandCtrlC::SlopeCommandCtrlC(const ABL::JobHelperRefC& job, GUI::FunctionKeyEventI* page)
    : CommandParserCtrlC(CK_Slope, job, page, 4) {}
bool SlopeCommandCtrlC::Process(CommandReaderC& reader, const ArgumentsT& terms, double& value, StringC& result) {
  if (!reader.SumSlope(terms, value)) return false;
  if (std::abs(value) < 1e-9)
    result = HostText(HOST_Dashes);
  else
    result.Format(L"%0.2f %%", value);
  return true;
}
TYPE_CommandDefinitionMethodT SlopeCommandCtrlC::GetMethod() const {
  return GetIds().size() == 2 ? CDM_TwoPoints : CDM_Command;
}
std::unique_ptr<GUI::ControllerC> SlopeCommandCtrlC::CreateForm() { return CreateSlopeForm(*this); }

DistanceCommandCtrlC::DistanceCommandCtrlC(const ABL::JobHelperRefC& job, GUI::FunctionKeyEventI* page)
    : CommandParserCtrlC(CK_Distance, job, page, 4) {}
void DistanceCommandCtrlC::UpdateGroundDistance(bool isGround) {
  SetDistanceKind(isGround ? MAT::DK_Ground : MAT::DK_Grid);
}
bool DistanceCommandCtrlC::Process(CommandReaderC& reader, const ArgumentsT& terms, double& value, StringC& result) {
  if (!reader.SumDistance(terms, value)) return false;
  result = KNM::Show(value, IC_Distance);
  return true;
}
TYPE_CommandDefinitionMethodT DistanceCommandCtrlC::GetMethod() const {
  return GetIds().size() == 2 ? CDM_TwoPoints : CDM_Command;
}
std::unique_ptr<GUI::ControllerC> DistanceCommandCtrlC::CreateForm() { return CreateDistanceForm(*this); }

// ---- points

PointRangeCommandCtrlC::PointRangeCommandCtrlC(const ABL::JobHelperRefC& job, GUI::FunctionKeyEventI* page)
    : CommandParserCtrlC(CK_PointRange, job, page, CommandReaderC::MAX_RANGE) {}
bool PointRangeCommandCtrlC::Process(CommandReaderC& reader, const ArgumentsT& terms, double&, StringC&) {
  return reader.ReadPoints(terms, m_ids, m_missing);
}
std::vector<uint32_t> PointRangeCommandCtrlC::GetPointUniqueIds() const {
  return IsProcessedAndValid() ? m_ids : std::vector<uint32_t>();
}
const std::vector<StringC>& PointRangeCommandCtrlC::GetMissingIds() const { return m_missing; }
TYPE_CommandDefinitionMethodT PointRangeCommandCtrlC::GetMethod() const {
  const ArgumentsT& terms = GetArguments();
  if (terms.empty()) return CDM_TwoPoints;
  for (const ArgumentS& term : terms) {
    if (term.op != AO_None || term.text.Find(L'*') >= 0) return CDM_Command;
  }
  return terms.size() == 1 && GetIds(1).size() == 2 ? CDM_TwoPoints : CDM_PointList;
}
std::unique_ptr<GUI::ControllerC> PointRangeCommandCtrlC::CreateForm() { return CreatePointRangeForm(*this); }

// ---- lines and arcs

LineCommandCtrlC::LineCommandCtrlC(const ABL::JobHelperRefC& job, GUI::FunctionKeyEventI* page)
    : ReferenceCommandCtrlC(CK_Line, job, page, 4) {}
bool LineCommandCtrlC::Process(CommandReaderC& reader, const ArgumentsT& terms, double&, StringC& result) {
  if (!reader.ReadLine(terms, m_line)) return false;
  if (!m_line.isInfinite) return true;
  const auto* line = dynamic_cast<const GMP::CurveC*>(m_line.geometry.Get());
  result = terms[0].text + StringC(L" ") +
           GUI::Value2String(MAT::SwitchMathSurveyAngle(line->GetStartDirection()), IC_Azimuth, true);
  return true;
}
TYPE_CommandDefinitionMethodT LineCommandCtrlC::GetMethod() const {
  const ArgumentsT& terms = GetArguments();
  if (terms.empty()) return CDM_Command;
  if (terms.size() > 1) return CDM_PointAzimuth;
  return terms[0].text.Find(L"..") < 0 && terms[0].text.Right(1) != L"." && GetIds().size() == 2 ? CDM_TwoPoints
                                                                                                 : CDM_Polyline;
}
std::unique_ptr<GUI::ControllerC> LineCommandCtrlC::CreateForm() { return CreateLineForm(*this); }

ArcCommandCtrlC::ArcCommandCtrlC(const ABL::JobHelperRefC& job, GUI::FunctionKeyEventI* page)
    : ReferenceCommandCtrlC(CK_Arc, job, page, 3) {}
bool ArcCommandCtrlC::Process(CommandReaderC& reader, const ArgumentsT& terms, double&, StringC& result) {
  if (!reader.ReadArc(terms, m_line)) return false;
  const bool isComputed = terms.size() == 3 || (terms.size() == 2 && reader.SplitIds(terms[1].text).size() == 2);
  if (isComputed)  // a radius that nobody has typed
    result = terms[0].text + StringC(m_line.isClockwise ? L" " : L" -") + KNM::Show(m_line.radius, IC_Distance);
  return true;
}
TYPE_CommandDefinitionMethodT ArcCommandCtrlC::GetMethod() const {
  const ArgumentsT& terms = GetArguments();
  if (terms.empty() || terms.size() > 3) return CDM_Command;
  if (terms.size() == 1) return CDM_ThreePoints;
  return IsProcessedAndValid() && !m_line.centreId.IsEmpty() ? CDM_ArcCentre : CDM_ArcRadius;
}
std::unique_ptr<GUI::ControllerC> ArcCommandCtrlC::CreateForm() { return CreateArcForm(*this); }
}

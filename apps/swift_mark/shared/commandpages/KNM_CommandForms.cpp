#include "commandpages/KNM_CommandForms.h"

#include "base/HostTexts.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"
#include "map/MapCtrl.h"
#include "screens/PointLines.h"

namespace KNM {
namespace {
using enum GUI::InputValidationC::ResultT;

// What stands behind the points of a command.
enum TailT { T_None, T_Modifier, T_Azimuth, T_Radius, T_Centre };

// How a form builds its command: points joined by "-", then the tail. Without points they come from the map.
struct MethodS {
  TYPE_CommandDefinitionMethodT method;
  TextTokenT name;
  std::vector<TextTokenT> points = {};
  TailT tail = T_None;
};

// A key that fills in the modifier, for one method or for all.
struct ModifierKeyS {
  int key;
  StringC text;
  std::function<StringC(const std::vector<StringC>& ids)> make;
  int method = -1;
};

struct FormS {
  TextTokenT title;
  std::vector<MethodS> methods;
  std::vector<ModifierKeyS> keys = {};
};

constexpr size_t MAX_POINTS = 3;

class FormPageC : public GUI::StandardDialogC {
 public:
  FormPageC(CommandParserCtrlC& line, std::unique_ptr<CommandParserCtrlC> own, FormS form,
            GSV::GeospatialViewCtrlC& map)
      : m_line(line), m_form(std::move(form)), m_map(map) {
    m_method = Add(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox), HostText(HOST_Method));
    for (const MethodS& one : m_form.methods) m_method->GetComboBoxInputCtrl()->AddItem(Text(one.name), one.method);
    for (auto& point : m_points) point = AddPoint();
    m_centre = AddPoint();
    m_centre->SetCaption(Text(P_KNM_CENTRE_POINT));
    m_modifier = Add(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String), Text(P_KNM_MODIFIER));
    m_modifier->SetEmptyAllowed(true);
    const ABL::JobHelperRefC job(line.GetDatabase());
    m_azimuth = Add(std::make_unique<AzimuthCommandCtrlC>(job, this), Text(P_KNM_AZIMUTH_COMMAND));
    m_radius = Add(std::make_unique<DistanceCommandCtrlC>(job, this), Text(P_KNM_RADIUS));
    m_counterClockwise = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    m_counterClockwise->SetText(Text(P_KNM_COUNTER_CLOCKWISE));
    m_onInput.Attach(m_counterClockwise->GetSubject());
    m_own = Add(std::move(own), line.GetCaption());
    m_text = AddCtrl(std::make_unique<GUI::TextCtrlC>());
    m_onMap.Attach(map.GetSelection()->GetSubject());
  }

  void OnInitDialog() override {
    StandardDialogC::OnInitDialog();
    m_line.Validate(true);
    const bool isNew = m_line.GetCommand().IsEmpty();
    m_method->GetComboBoxInputCtrl()->SetSelectedId(isNew ? m_form.methods.front().method : m_line.GetMethod());
    m_own->InitializeCommand(m_line.GetCommand());
    Fill();
    ShowMethod();
    m_first = Compose();
    Show();
  }

  // False: the command is wrong, and the user knows why.
  bool Accept() {
    const StringC command = Compose();
    if (command.IsEmpty()) {
      GUI::ShowInfo(Text(I_KNM_NO_COMMAND));
      return false;
    }
    if (command == m_first) return true;  // as it was
    m_own->InitializeCommand(command);
    if (m_own->Validate(false) != VR_Ok) return false;
    m_line.InitializeCommand(command);
    m_line.Validate(true);
    m_line.GetSubject().Notify(CE_COMMAND_DEFINED, m_line.GetId());
    return true;
  }

  // The points may have other ids now.
  void FollowPoints() {
    for (CommandParserCtrlC* line : std::initializer_list<CommandParserCtrlC*>{m_own, m_azimuth, m_radius})
      line->ResetValidity();
    Fill();
    Show();
  }

  void OnF2Pressed() override { IsCollected() ? OpenRange() : Modify(GUI::FK2); }
  void OnF3Pressed() override {
    if (!CanClose()) return;
    m_isClosed = true;
    Show();
  }
  void OnF4Pressed() override { IsCollected() ? Undo() : Modify(GUI::FK4); }
  void OnF5Pressed() override {
    if (!IsCollected()) return Modify(GUI::FK5);
    Clear();
    m_map.GetSelection()->Clear();
    Show();
  }

 private:
  template <class T>
  T* Add(std::unique_ptr<T> line, const StringC& caption) {
    line->SetId(m_nextId++);
    line->SetCaption(caption);
    T* placed = AddCtrl(std::move(line));
    m_onInput.Attach(placed->GetSubject());
    return placed;
  }
  ABL::DataManagementPointCtrlC* AddPoint() {
    auto* line = Add(std::make_unique<ABL::DataManagementPointCtrlC>(m_line.GetDatabase()), {});
    line->SetEmptyAllowed(true);
    return line;
  }

  const MethodS& GetMethod() const {
    const int chosen = m_method->GetComboBoxInputCtrl()->GetSelectedId();
    for (const MethodS& one : m_form.methods) {
      if (one.method == chosen) return one;
    }
    return m_form.methods.back();
  }
  bool IsCollected() const { return GetMethod().points.empty() && GetMethod().method != CDM_Command; }
  bool IsPolyline() const { return GetMethod().method == CDM_Polyline; }
  bool CanClose() const {  // a range brings the points between its ends
    const bool hasArea = m_corners.size() > 2 || std::ranges::any_of(m_corners, &CornerS::isRange);
    return IsPolyline() && hasArea && !m_isOpen && !m_isClosed;
  }

  // The map marks the points that the command means, as if they had been tapped.
  bool HasMarks() const {
    const int method = GetMethod().method;
    return dynamic_cast<PointRangeCommandCtrlC*>(m_own) && (method == CDM_PointList || method == CDM_Command);
  }
  void MarkPoints() {
    GSV::SelectionC& selection = *m_map.GetSelection();
    selection.Clear();
    for (const uint32_t id : dynamic_cast<PointRangeCommandCtrlC*>(m_own)->GetPointUniqueIds())
      selection.SelectPoint(m_line.GetDatabase(), id);
  }

  // The last point stays the last one when another method asks for one between.
  std::vector<ABL::DataManagementPointCtrlC*> GetPointLines() const {
    const size_t count = GetMethod().points.size();
    std::vector<ABL::DataManagementPointCtrlC*> lines(m_points.begin(), m_points.begin() + ptrdiff_t(count));
    if (count == 2) lines.back() = m_points.back();
    return lines;
  }
  std::vector<StringC> GetIds() const {
    std::vector<StringC> ids;
    for (const auto* line : GetPointLines()) ids.push_back(line->GetPointId());
    return ids;
  }

  // ---- from the command into the lines, and back

  void Fill() {
    const CommandReaderC reader(m_line.GetDatabase());
    const ArgumentsT terms = reader.Split(m_own->GetCommand(), m_own->GetKind());
    const MethodS& method = GetMethod();
    if (terms.empty() || method.method == CDM_Command) return;
    if (IsCollected()) return TakeCorners(terms);
    const auto lines = GetPointLines();
    const std::vector<StringC> ids = reader.SplitIds(terms[0].text, lines.size());
    for (size_t i = 0; i < std::min(ids.size(), lines.size()); ++i) lines[i]->SetPointId(ids[i]);
    ArgumentsT tail(terms.begin() + 1, terms.end());
    if (tail.empty()) return;
    if (method.tail == T_Modifier) m_modifier->GetStringInputCtrl()->SetString(JoinArguments(tail));
    if (method.tail == T_Azimuth) m_azimuth->InitializeCommand(JoinArguments(tail));
    if (method.tail != T_Radius && method.tail != T_Centre) return;
    m_counterClockwise->SetChecked(tail[0].op == AO_Subtract);
    tail[0].op = AO_None;
    if (method.tail == T_Radius)
      m_radius->InitializeCommand(JoinArguments(tail));
    else
      m_centre->SetPointId(reader.SplitIds(tail[0].text).front());
  }

  void TakeCorners(const ArgumentsT& terms) {
    const CommandReaderC reader(m_line.GetDatabase());
    if (IsPolyline()) {
      reader.SplitCorners(terms[0].text, m_corners, m_isClosed);
      return;
    }
    m_corners.clear();
    for (const ArgumentS& term : terms) {
      const std::vector<StringC> ids = reader.SplitIds(term.text);
      for (size_t i = 0; i < ids.size(); ++i) m_corners.push_back({ids[i], i > 0});
    }
  }

  bool IsId(const StringC& word) const {
    return m_line.GetDatabase()->FindTechnicalPoint(word, SDI::PositionC::CCF_All).IsValid();
  }
  // From 1 to 2, also where the job has a point 1-2.
  StringC JoinRange(const StringC& from, const StringC& to) const {
    const StringC word = QuoteId(from) + L"-" + QuoteId(to);
    return IsId(word) ? StringC(L"\"") + from + L"\"-" + QuoteId(to) : word;
  }

  StringC ComposeRanges() const {
    StringC text;
    for (size_t i = 0; i < m_corners.size(); ++i) {
      const bool isRange = i + 1 < m_corners.size() && m_corners[i + 1].isRange;
      if (i > 0) text += L' ';
      text += isRange ? JoinRange(m_corners[i].id, m_corners[i + 1].id) : QuoteId(m_corners[i].id);
      i += isRange;
    }
    return text;
  }

  StringC Compose() const {
    const MethodS& method = GetMethod();
    if (method.method == CDM_Command) return m_own->GetCommand();
    if (IsCollected()) return IsPolyline() ? JoinCorners(m_corners, m_isClosed) : ComposeRanges();
    StringC text;
    for (const StringC& id : GetIds()) {
      if (id.IsEmpty()) return {};  // a lone "2" would be a number
      if (!text.IsEmpty()) text += L'-';
      text += QuoteId(id);
    }
    if (text.IsEmpty()) return text;
    if (method.points.size() == 2) text = JoinRange(GetIds()[0], GetIds()[1]);
    StringC tail;
    if (method.tail == T_Modifier) tail = m_modifier->GetStringInputCtrl()->GetString();
    if (method.tail == T_Azimuth) tail = m_azimuth->GetCommand();
    if (method.tail == T_Centre) tail = QuoteId(m_centre->GetPointId());
    if (method.tail == T_Radius) {
      tail = m_radius->GetCommand();
      const auto& all = tail.str();
      const size_t number = all.find_first_not_of(L"+- ");
      const bool isPlain =
          number != std::wstring::npos && all.find_first_not_of(L"0123456789", number) == std::wstring::npos;
      if (isPlain) tail += L'.';  // else it would be the id of the centre
      if (number != std::wstring::npos && IsId(tail.Mid(int(number)))) tail += L" +0";  // a sum is no centre
    }
    if (tail.IsEmpty()) return text;
    const bool isTurned = (method.tail == T_Radius || method.tail == T_Centre) && m_counterClockwise->IsChecked();
    return text + (isTurned ? L" -" : L" ") + tail;
  }

  // ---- page

  void ShowMethod() {
    const MethodS& method = GetMethod();
    for (auto* line : m_points) line->SetHidden(true);
    const auto lines = GetPointLines();
    for (size_t i = 0; i < lines.size(); ++i) {
      lines[i]->SetHidden(false);
      lines[i]->SetCaption(Text(method.points[i]));
    }
    m_centre->SetHidden(method.tail != T_Centre);
    m_modifier->SetHidden(method.tail != T_Modifier);
    m_azimuth->SetHidden(method.tail != T_Azimuth);
    m_radius->SetHidden(method.tail != T_Radius);
    m_counterClockwise->SetHidden(method.tail != T_Radius && method.tail != T_Centre);
    m_own->SetHidden(method.method != CDM_Command);
    m_text->SetHidden(method.method == CDM_Command);
    m_map.GetSelection()->Clear();
    m_map.GetSelection()->SetMultiSelectionMode(method.method == CDM_SelectionWindow || HasMarks());
    m_nextPoint = 0;
  }

  void SetKey(int key, bool isOffered, const StringC& text) {
    if (isOffered)
      SetFunctionKey(key, text, this);
    else if (HasFunctionKey(key) && GetFunctionKey(key).poOwner == this)  // a line may have borrowed it
      RemoveFunctionKey(key);
  }
  void ShowKeys() {
    const bool isCollected = IsCollected(), hasPoints = !m_corners.empty(),
               isOneByOne = isCollected && GetMethod().method != CDM_SelectionWindow;
    SetKey(GUI::FK2, isOneByOne && hasPoints && !m_isOpen && !m_isClosed, Text(K_KNM_RANGE));
    SetKey(GUI::FK3, CanClose(), Text(K_KNM_CLOSE_LINE));
    SetKey(GUI::FK4, isOneByOne && hasPoints, HostText(HOST_Undo));
    SetKey(GUI::FK5, isCollected && hasPoints, HostText(HOST_Clear));
    for (const ModifierKeyS& one : m_form.keys) {
      const bool isOfPoints = one.method == GetMethod().method && !Compose().IsEmpty();
      const bool isOffered = GetMethod().tail == T_Modifier && (one.method < 0 || isOfPoints);
      if (!isCollected) SetKey(one.key, isOffered, one.text);
    }
    RefreshFunctionKeys();
  }

  static void DrawWay(GSV::AppDataManagerI& drawing, std::span<const FoundPointS> points) {
    for (size_t i = 1; i < points.size(); ++i)
      drawing.AddLine(GSV::CoordPntVecT(GMP::ToPoint(points[i - 1].place), GMP::ToPoint(points[i].place)),
                      GSV::LS_Solid, "black", GSV::ADF_None);
  }
  // From the point where the direction begins; a typed angle begins nowhere.
  void DrawDirection(GSV::AppDataManagerI& drawing) {
    constexpr double length = 2;
    const int method = m_own->GetMethod();
    if (method == CDM_Command) return;
    const std::span<const FoundPointS> points(m_own->GetPoints().data(), method == CDM_TwoPoints ? 2 : 3);
    const GMP::Point3DC at = GMP::ToPoint(points[points.size() - 2].place);
    const double azimuth = m_own->GetComputedValue();
    if (points.size() == 3 || m_own->GetArguments().size() > 1) DrawWay(drawing, points);
    drawing.AddArrow(GSV::CoordPntVecT(at, GMP::Point3DC(at.GetX() + length * std::sin(azimuth),
                                                         at.GetY() + length * std::cos(azimuth), at.GetZ())),
                     GSV::LS_Solid, GSV::AHP_End, "darkorange");
  }

  // Why the map shows no line. Not told before all parts are there.
  StringC GetProblem(const StringC& command) const {
    const bool isBegun = command.IsEmpty() || (IsPolyline() && m_corners.size() < 2) ||
                         (GetMethod().tail != T_None && m_own->GetArguments().size() < 2);
    return isBegun || !dynamic_cast<const ReferenceCommandCtrlC*>(m_own) ? StringC() : Text(M_KNM_NO_REFERENCE);
  }

  // The command in words, its result, and what it means on the map.
  void Show() {
    const StringC command = Compose();
    m_text->SetText(m_isOpen ? command + StringC(IsPolyline() ? L".." : L"-") : command);
    if (GetMethod().method != CDM_Command) m_own->InitializeCommand(command);
    const bool isValid = !command.IsEmpty() && m_own->Validate(true) == VR_Ok;
    GSV::AppDataManagerI& drawing = *m_map.GetViewAppDataManager(GSV::GSV_Plan);
    drawing.RemoveAll();
    if (isValid) {
      const auto* reference = dynamic_cast<const ReferenceCommandCtrlC*>(m_own);
      if (reference)
        drawing.AddArrowOnItem(
            drawing.AddGeometry(*reference->GetGeometry(), GSV::LS_Solid, "darkorange", {}, GSV::ADF_None),
            GSV::AHP_End, 0, 1.5);
      else if (dynamic_cast<const AzimuthCommandCtrlC*>(m_own))
        DrawDirection(drawing);
      else if (const std::span<const FoundPointS> points(m_own->GetPoints());
               dynamic_cast<const PointRangeCommandCtrlC*>(m_own))
        DrawWay(drawing, points);
      else
        DrawWay(drawing, points.first(std::min<size_t>(points.size(), 2)));  // what is added has ends of its own
    }
    if (HasMarks()) MarkPoints();
    const StringC result = isValid ? m_own->GetResult() : GetProblem(command);
    m_map.SetInfoText(result);
    m_map.ShowInfoText(!result.IsEmpty());
    ShowKeys();
  }

  void OnInput(int event, int id) {
    if (event != GUI::CE_SelectionChanged && event != GUI::CE_EditEnd && event != GUI::CE_Toggled &&
        event != CE_COMMAND_DEFINED)
      return;
    if (id == m_method->GetId()) {
      Clear();
      ShowMethod();
      if (IsCollected()) GUI::ShowInfo(Text(I_KNM_TAP_POINTS));
    }
    for (const auto* line : GetPointLines())
      if (line->GetId() == id && line->GetPointRef().IsValid())
        m_map.GetSelection()->SelectPoint(m_line.GetDatabase(), line->GetPointRef().GetUniqueId());
    Show();
  }

  // ---- points from the map

  void Clear() {
    m_corners.clear();
    m_isOpen = m_isClosed = false;
  }
  void OpenRange() {
    if (m_corners.empty() || m_isClosed) return;
    m_isOpen = true;
    Show();
  }
  void Undo() {
    if (std::exchange(m_isClosed, false) || std::exchange(m_isOpen, false)) return Show();
    if (m_corners.empty()) return;
    m_isOpen = m_corners.back().isRange;
    m_corners.pop_back();
    Show();
  }
  void Modify(int key) {
    for (const ModifierKeyS& one : m_form.keys) {
      if (one.key == key && HasFunctionKey(key)) m_modifier->GetStringInputCtrl()->SetString(one.make(GetIds()));
    }
    Show();
  }

  StringC GetPointId(uint32_t record) const {
    const auto point = m_line.GetDatabase()->Get<ODM::DbTechnicalPointC>(record);
    return point.IsValid() ? point->GetPointId() : StringC();
  }

  void OnMap(int record, int type) {
    const GSV::SelectionC& selection = *m_map.GetSelection();
    if (GetMethod().method == CDM_SelectionWindow) {  // exactly what is selected, however many
      Clear();
      for (int i = 0; i < selection.GetCount(GSV::OT_Point); ++i) {  // a point has a mark for each place
        const CornerS one{GetPointId(selection.GetItem(GSV::OT_Point, i).GetUniqueId())};
        if (std::ranges::find(m_corners, one) == m_corners.end()) m_corners.push_back(one);
      }
      return Show();
    }
    const StringC id = type == GSV::OT_Point ? GetPointId(uint32_t(record)) : StringC();
    const bool hadMark = HasMarks() && !selection.IsSelected({m_line.GetDatabase(), GSV::OT_Point, uint32_t(record)});
    if (id.IsEmpty() || GetMethod().method == CDM_Command || (hadMark && !m_isOpen)) return Show();
    if (IsCollected()) {
      if (m_isClosed || (!m_corners.empty() && id == m_corners.back().id)) return Show();
      if (CanClose() && id == m_corners.front().id)
        m_isClosed = true;
      else
        m_corners.push_back({id, std::exchange(m_isOpen, false)});
      return Show();
    }
    std::vector<ABL::DataManagementPointCtrlC*> lines = GetPointLines();
    if (GetMethod().tail == T_Centre) lines.push_back(m_centre);
    for (size_t i = 0; i < lines.size(); ++i) {
      if (lines[i]->GetId() == GetFocusedId()) m_nextPoint = i;
    }
    if (m_nextPoint > 0 && id == lines[m_nextPoint - 1]->GetPointId()) return Show();
    lines[m_nextPoint]->SetPointId(id);
    m_nextPoint = (m_nextPoint + 1) % lines.size();
    if (m_method->GetId() != GetFocusedId()) m_method->SetFocus();  // the taps go on in turn
    Show();
  }

  CommandParserCtrlC& m_line;
  FormS m_form;
  GSV::GeospatialViewCtrlC& m_map;
  int m_nextId = 1;
  GUI::ComboLineCtrlC *m_method = nullptr, *m_modifier = nullptr;
  std::array<ABL::DataManagementPointCtrlC*, MAX_POINTS> m_points{};
  ABL::DataManagementPointCtrlC* m_centre = nullptr;
  AzimuthCommandCtrlC* m_azimuth = nullptr;
  DistanceCommandCtrlC* m_radius = nullptr;
  GUI::CheckBoxCtrlC* m_counterClockwise = nullptr;
  CommandParserCtrlC* m_own = nullptr;
  GUI::TextCtrlC* m_text = nullptr;
  std::vector<CornerS> m_corners;
  bool m_isOpen = false, m_isClosed = false;  // a range waits for its end; the line is closed
  size_t m_nextPoint = 0;
  StringC m_first;
  OBS::ObserverC m_onInput{this, &FormPageC::OnInput}, m_onMap{this, &FormPageC::OnMap};
};

class CommandFormC : public GUI::TabbedControllerC {
 public:
  CommandFormC(CommandParserCtrlC& line, std::unique_ptr<CommandParserCtrlC> own, FormS form) {
    SetTextApplId(KNM_APP_ID);
    SetTitle(Text(form.title));
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
    const ABL::JobHelperRefC job(line.GetDatabase());
    QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(*map, job, {line.GetDatabase()}));
    map->GetSelection()->SetSelectableTypes({GSV::OT_Point});
    map->SetUseJobPointFilter(false);
    m_map = GetTabbedDialog()->SetMapCtrl(std::move(map));
    m_page = GetTabbedDialog()->AddPage(std::make_unique<FormPageC>(line, std::move(own), std::move(form), *m_map),
                                        Text(TT_KNM_INPUT));
    SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
  }
  void OnReturned() override {
    TabbedControllerC::OnReturned();
    m_page->FollowPoints();
  }
  void OnF1Pressed() override {
    if (m_page->Accept()) Close(GUI::EC_KEY_CONT);
  }
  void OnSHF2Pressed() override { m_map->OnSHF2Pressed(); }

 private:
  GSV::GeospatialViewCtrlC* m_map;
  FormPageC* m_page;
};

template <class T>
std::unique_ptr<GUI::ControllerC> MakeForm(T& line, FormS form) {
  auto own = std::make_unique<T>(ABL::JobHelperRefC(line.GetDatabase()), nullptr);
  if constexpr (std::is_same_v<T, DistanceCommandCtrlC>)
    own->UpdateGroundDistance(line.GetDistanceKind() == MAT::DK_Ground);
  return std::make_unique<CommandFormC>(line, std::move(own), std::move(form));
}

const MethodS TYPED{CDM_Command, V_KNM_TYPED_COMMAND};
MethodS TwoPoints(TailT tail) { return {CDM_TwoPoints, V_KNM_TWO_POINTS, {P_KNM_START_POINT, P_KNM_END_POINT}, tail}; }

StringC GetQuarterTurn() {  // as it is typed in the user's unit
  static constexpr const wchar_t* TURNS[] = {L"100", L"90", L"90", L"1600", L"1500"};
  return TURNS[std::clamp(GUI::ConfigC::Instance()->GetAngleUnit(), 0, 4)];
}
ModifierKeyS Fixed(int key, const StringC& modifier) {
  return {key, modifier, [=](const std::vector<StringC>&) { return modifier; }};
}
}

std::unique_ptr<GUI::ControllerC> CreateAzimuthForm(AzimuthCommandCtrlC& line) {
  const StringC quarter = GetQuarterTurn();
  return MakeForm(
      line, {T_KNM_AZIMUTH_FORM,
             {TwoPoints(T_Modifier),
              {CDM_ThreePoints, V_KNM_THREE_POINTS, {P_KNM_FROM_POINT, P_KNM_AT_POINT, P_KNM_TO_POINT}, T_Modifier},
              TYPED},
             {{GUI::FK2, Text(K_KNM_BISECTOR),
               [](const std::vector<StringC>& ids) {
                 return StringC(L"/2 ") + QuoteId(ids[1]) + StringC(L"-") + QuoteId(ids[0]);
               },
               CDM_ThreePoints},
              Fixed(GUI::FK4, StringC(L"-") + quarter),
              Fixed(GUI::FK5, StringC(L"+") + quarter)}});
}
std::unique_ptr<GUI::ControllerC> CreateDistanceForm(DistanceCommandCtrlC& line) {
  return MakeForm(
      line, {T_KNM_DISTANCE_FORM, {TwoPoints(T_Modifier), TYPED}, {Fixed(GUI::FK4, L"*2"), Fixed(GUI::FK5, L"/2")}});
}
std::unique_ptr<GUI::ControllerC> CreateSlopeForm(SlopeCommandCtrlC& line) {
  return MakeForm(line, {T_KNM_SLOPE_FORM, {TwoPoints(T_Modifier), TYPED}});
}
std::unique_ptr<GUI::ControllerC> CreateLineForm(LineCommandCtrlC& line) {
  return MakeForm(line, {T_KNM_LINE_FORM,
                         {TwoPoints(T_None),
                          {CDM_PointAzimuth, V_KNM_POINT_AND_AZIMUTH, {P_KNM_START_POINT}, T_Azimuth},
                          {CDM_Polyline, V_KNM_POLYLINE},
                          TYPED}});
}
std::unique_ptr<GUI::ControllerC> CreateArcForm(ArcCommandCtrlC& line) {
  const std::vector<TextTokenT> ends{P_KNM_START_POINT, P_KNM_END_POINT};
  return MakeForm(line,
                  {T_KNM_ARC_FORM,
                   {{CDM_ThreePoints, V_KNM_THREE_POINTS, {P_KNM_START_POINT, P_KNM_MIDDLE_POINT, P_KNM_END_POINT}},
                    {CDM_ArcCentre, V_KNM_ENDS_AND_CENTRE, ends, T_Centre},
                    {CDM_ArcRadius, V_KNM_ENDS_AND_RADIUS, ends, T_Radius},
                    TYPED}});
}
std::unique_ptr<GUI::ControllerC> CreatePointRangeForm(PointRangeCommandCtrlC& line) {
  return MakeForm(
      line,
      {T_KNM_RANGE_FORM,
       {TwoPoints(T_None), {CDM_PointList, V_KNM_POINT_LIST}, {CDM_SelectionWindow, V_KNM_MAP_SELECTION}, TYPED}});
}
}

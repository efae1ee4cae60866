#include "SurveyLines.h"

#include "AtLoad.h"
#include "Instrument.h"
#include "MeasBase.h"
#include "Texts.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "job/Codes.h"

namespace ABL {
using LineC = GUI::ComboLineCtrlC;
using GUI::ModelC;

struct SurveyLineS {
  int kind;
  unsigned caption;
  int input;
  bool (*fits)(ModelC&);
  void (*show)(LineC&, ModelC&);
  void (*take)(LineC&, ModelC&) = nullptr;  // without it: output only
  bool followsTelescope = false;            // not the model alone
};

namespace {
template <class T>
bool Is(ModelC& model) {
  return dynamic_cast<T*>(&model) != nullptr;
}
template <class T>
T& As(ModelC& model) {
  return dynamic_cast<T&>(model);
}

// None when the field was emptied, or left by Escape.
std::optional<float> TypedHeight(LineC& line) {
  const GUI::EditValueCtrlC& input = *line.GetValueInputCtrl();
  if (input.IsEditCancelled() || !std::isfinite(input.GetValue())) return {};
  return float(input.GetValue());
}
void ShowNumber(LineC& line, bool known, double value) {
  GUI::EditValueCtrlC* input = line.GetValueInputCtrl();
  known ? input->SetValue(value) : input->SetEmpty();
}

// ---- code

class CodesOrNoneC : public CodesIteratorC {
 public:
  bool Reload() override {
    const uint32_t chosen = GetCurrentId();
    const bool read = CodesIteratorC::Reload();
    std::vector<uint32_t> ids{0};
    std::vector<StringC> texts{Text(HOST_None)};
    Reset();
    for (int i = 0, count = GetItemCount(); i < count; ++i, Advance()) {
      ids.push_back(GetCurrentId());
      texts.push_back(GetElementStr());
    }
    const auto row = std::find(ids.begin(), ids.end(), chosen) - ids.begin();
    const int index = row < std::ssize(ids) ? int(row) : 0;
    SetIds(std::move(ids), std::move(texts));
    SetIndex(index);
    return read;
  }
};

class CodeBoxC : public GUI::ComboBoxDynCtrlC {
 public:
  CodeBoxC() { m_onJob.Attach(AppSystemInfoC::Instance()->GetSubject()); }
  // Unless the page has given it the codes of another one.
  void TakeCodesOfJob() {
    const ODM::DbDatabaseC* listed = m_codes ? m_codes->GetDatabase() : nullptr;
    if (!m_codes || m_job == GetMeasJob() || (listed && m_job != listed)) return;
    m_job = GetMeasJob();
    const StringC shown = GetSelectedStr();
    m_codes->SetDatabase(m_job.p);
    if (!SetSelectedStr(shown)) SetText(shown);
  }
  ODM::DbCodeDescriptorRefC GetCode() const { return m_codes ? m_codes->GetCode() : ODM::DbCodeDescriptorRefC(); }
  bool SelectNew(const StringC& code) { return m_codes && m_codes->Reload() && SetSelectedStr(code); }

 protected:
  GUI::ListIteratorC* CreateListIterator() override {
    m_codes = std::make_unique<CodesOrNoneC>();
    m_job = GetMeasJob();
    m_codes->SetDatabase(m_job.p);
    m_codes->Reload();
    return m_codes.get();
  }

 private:
  std::unique_ptr<CodesOrNoneC> m_codes;
  Ptr<ODM::DbDatabaseC> m_job;
  OBS::ObserverC m_onJob{[this](int role, int before) {
    if (role == AppSystemInfoC::JM_MeasJob && !before) TakeCodesOfJob();
  }};
};

void ShowCode(LineC& line, ModelC& model) {
  auto* box = static_cast<CodeBoxC*>(line.GetComboBoxDynInputCtrl());
  const StringC text = As<SurveyModelC>(model).GetCodeText();
  const StringC shown = text.IsEmpty() ? Text(HOST_None) : text;
  if (box->SetSelectedStr(shown)) return;
  const bool isInJob = As<SurveyModelC>(model).GetCode().IsValid();
  if (!isInJob || !box->SelectNew(shown)) box->SetText(shown);
}
void TakeCode(LineC& line, ModelC& model) {
  const auto code = static_cast<CodeBoxC*>(line.GetComboBoxDynInputCtrl())->GetCode();
  if (code.IsNull() || code != As<SurveyModelC>(model).GetCode())  // taken again it keeps the values of the point
    As<SurveyModelC>(model).SetCode(code);
}

ODM::DbCodeAttributeDescriptorRefC AttributeOf(const SurveyModelC& model, int index) {
  const auto code = model.GetCode();
  if (!code.IsValid()) return {};
  ODM::DbCodeAttributeDescriptorIteratorC all;
  code->GetAttributeDescriptors().Select(all);
  bool more = all.First();
  for (int i = 0; more && i < index; ++i) more = all.Next();
  return more ? all.GetCurrent() : ODM::DbCodeAttributeDescriptorRefC();
}
StringC TextOf(const ODM::DbVariantC& value) {
  switch (value.GetValueType()) {
    case ODM::DbVariantC::VT_None:
      return {};
    case ODM::DbVariantC::VT_WString:
      return value.GetString();
    case ODM::DbVariantC::VT_ASCIIString:
      return StringC(value.GetASCIIString());
    case ODM::DbVariantC::VT_Real:
      if (value.GetUnit() == ODM::DbVariantC::U_Length) return GUI::Value2String(value.GetReal(), LineC::IC_Distance);
      return StringC::Formatted(L"%.15g", value.GetReal());
    case ODM::DbVariantC::VT_Float:
      return StringC::Formatted(L"%.7g", value.GetReal());
    default:
      return StringC::Formatted(L"%d", value.GetLong());
  }
}
// As lines for numbers read it. Empty: the text is empty, or no such number.
ODM::DbVariantC ValueOf(const StringC& text, const ODM::DbCodeAttributeDescriptorC& attribute,
                        const ODM::DbVariantC& before) {
  using V = ODM::DbVariantC;
  const int type = attribute.GetValueType();
  if (text.IsEmpty()) return {};
  if (type != V::VT_Real && type != V::VT_Long) return text;
  const bool isLength = before.GetUnit() == V::U_Length;
  double number = 0;
  if (!GUI::String2Value(text, isLength ? LineC::IC_Distance : LineC::IC_Float, number)) return {};
  if (type == V::VT_Real) return V(V::VT_Real, number, before.GetUnit());
  return number == std::round(number) ? V(V::VT_Long, std::llround(number)) : V();
}
template <int Index>
void ShowAttribute(LineC& line, ModelC& model) {
  auto& survey = As<SurveyModelC>(model);
  const auto descriptor = AttributeOf(survey, Index);
  line.SetHidden(!descriptor.IsValid());
  if (!descriptor.IsValid()) return;
  line.SetCaption(descriptor->GetName());
  line.GetStringInputCtrl()->SetString(TextOf(survey.GetCodeAttributeValue(Index)));
  survey.OnAttributeShown(descriptor->GetName());
}
template <int Index>
void TakeAttribute(LineC& line, ModelC& model) {
  auto& survey = As<SurveyModelC>(model);
  const auto descriptor = AttributeOf(survey, Index);
  if (!descriptor.IsValid()) return;
  const StringC text = line.GetStringInputCtrl()->GetString();
  survey.SetCodeAttributeValue(Index, ValueOf(text, *descriptor, survey.GetCodeAttributeValue(Index)));
  if (!text.IsEmpty() && survey.GetCodeAttributeValue(Index).IsEmpty())
    GUI::ShowInfo(Text(HOST_EnterValueFor, descriptor->GetName()));
}

// ---- position and measurement

const SDI::PositionC& PositionOf(ModelC& model) { return As<SurveyModelPositionI>(model).GetPosition(); }
SDI::PositionC GridOf(ModelC& model) {
  SDI::PositionC grid;
  return GridConverterC().Convert(PositionOf(model), grid) ? grid : SDI::PositionC();
}
template <int Dimension>
void ShowQuality(LineC& line, ModelC& model) {
  double cq = 0;
  const bool known = PositionOf(model).GetQuality().GetCQ(Dimension, cq);
  ShowNumber(line, known, cq);
}
// Of the receiver the quality means little without the state of its solution, which stands beside it.
void ShowQuality3D(LineC& line, ModelC& model) {
  ShowQuality<3>(line, model);
  const auto* rover = dynamic_cast<const GBL::SurveyModelC*>(&model);
  if (!rover) return;
  const int solution = rover->GetEpoch().GetSolutionType();
  const unsigned state = rover->IsFixed() ? T_Fixed : solution == 3 ? T_Float : solution > 0 ? T_Code : T_NoSolution;
  line.SetCaption(Text(HOST_Quality3D) + L" (" + Text(state) + L")");
}
const TPI::MeasDataC& DataOf(ModelC& model) { return As<TBL::SurveyModelC>(model).GetMeasData(); }

template <bool Azimuth, bool Vertical>
void ShowAngle(LineC& line, ModelC&) {
  double hz = 0, v = 0;
  const bool known = TPI::Sensor()->GetAngles(hz, v);
  if (Azimuth) TPI::SensorC::ConvertToFace(1, hz, v);
  ShowNumber(line, known, Vertical ? v : hz);
}

// ---- settings

void Activate(ModelC& model, const TPI::MeasConfigC& config) {
  As<TBL::SurveyModelC>(model).SetMeasConfig(config, true, true);
}
const TPI::MeasConfigC& ConfigOf(ModelC& model) { return As<TBL::SurveyModelC>(model).GetMeasConfig(); }

// The choice goes back to what it was.
void Refuse(const StringC& reason) { GUI::ShowInfo(TPI::Sensor()->IsConnected() ? reason : Text(T_NotConnected)); }

struct ChoiceS {
  int id;
  unsigned token;
};
template <class Range>
void ShowChoice(LineC& line, const Range& choices, int selected) {
  GUI::ComboBoxCtrlC* box = line.GetComboBoxInputCtrl();
  if (box->GetItemCount() == 0)
    for (const ChoiceS& choice : choices) box->AddItem(Text(choice.token), choice.id);
  box->SetSelectedId(selected);
}

void ShowAiming(LineC& line, ModelC& model) {
  std::vector<ChoiceS> choices{{0, T_ByHand}};
  if (TPI::InstrumentC::Instance().Has(TPI::CAP_Aiming)) choices.push_back({1, T_Automatic});
  if (TPI::InstrumentC::Instance().Has(TPI::CAP_Lock)) choices.push_back({2, HOST_Lock});
  ShowChoice(line, choices, ConfigOf(model).GetATRMode());
}
void TakeAiming(LineC& line, ModelC& model) {
  TPI::MeasConfigC config = ConfigOf(model);
  if (config.SetATRMode(line.GetComboBoxInputCtrl()->GetSelectedId())) return Activate(model, config);
  Refuse(Text(HOST_Reflector) + L": " + config.GetReflectorName());  // there is nothing to aim at
}

constexpr int LONG_RANGE = 8, LONG_RANGE_AVERAGED = 9;  // items that set kind and mode together
void ShowDistanceMode(LineC& line, ModelC& model) {
  using D = TPI::MeasDataC;
  static constexpr ChoiceS choices[] = {{D::EM_Standard, T_Standard},
                                        {D::EM_Fast, T_Fast},
                                        {D::EM_Tracking, T_Tracking},
                                        {D::EM_RapidTracking, T_RapidTracking},
                                        {D::EM_Averaging, T_AveragingMode},
                                        {D::EM_SyncTrack, T_SyncTracking},
                                        {D::EM_Precise, T_Precise},
                                        {LONG_RANGE, HOST_LongRange},
                                        {LONG_RANGE_AVERAGED, HOST_LongRangeAveraged}};
  const TPI::MeasConfigC& config = ConfigOf(model);
  const bool far = config.GetEDMKind() == D::EK_LO;
  ShowChoice(line, choices,
             !far                                     ? config.GetEDMMode()
             : config.GetEDMMode() == D::EM_Averaging ? LONG_RANGE_AVERAGED
                                                      : LONG_RANGE);
}
void TakeDistanceMode(LineC& line, ModelC& model) {
  using D = TPI::MeasDataC;
  TPI::MeasConfigC config = ConfigOf(model);
  const int chosen = line.GetComboBoxInputCtrl()->GetSelectedId();
  bool ok = true;
  if (chosen == LONG_RANGE || chosen == LONG_RANGE_AVERAGED) {
    ok = config.SetEDMKind(D::EK_LO) && config.SetEDMMode(chosen == LONG_RANGE ? D::EM_Standard : D::EM_Averaging) &&
         config.SetATRMode(D::AM_Off);
  } else {
    if (config.GetEDMKind() == D::EK_LO) config.SetEDMKind(D::EK_IR);
    ok = config.SetEDMMode(chosen);
  }
  if (ok) return Activate(model, config);
  Refuse(Text(T_NotSupported));
}

void ShowReflector(LineC& line, ModelC& model) {
  GUI::ComboBoxCtrlC* box = line.GetComboBoxInputCtrl();
  const auto& all = ConfigOf(model).GetReflectors();
  if (box->GetItemCount() != int(all.size())) {
    box->RemoveAllItems();
    for (const TPI::ReflectorC& reflector : all) box->AddItem(reflector.GetName(), reflector.GetId());
  }
  box->SetSelectedId(ConfigOf(model).GetReflector().GetId());
}
void TakeReflector(LineC& line, ModelC& model) {
  As<TBL::SurveyModelC>(model).SetReflector(line.GetComboBoxInputCtrl()->GetSelectedStr());
}

constexpr unsigned RECOMMENDED_EPOCHS = 5;

const SurveyLineS LINES[] = {
    {LINE_POINT_ID, HOST_PointId, LineC::IC_String, Is<PointIdModelC>,
     [](LineC& l, ModelC& m) { l.GetStringInputCtrl()->SetString(As<PointIdModelC>(m).GetPointId()); },
     [](LineC& l, ModelC& m) {
       const StringC id = l.GetStringInputCtrl()->GetString();
       if (id != As<PointIdModelC>(m).GetPointId()) As<PointIdModelC>(m).SetPointId(id, true);
     }},
    {LINE_CODE, HOST_Code, LineC::IC_ComboBoxDyn, Is<SurveyModelC>, ShowCode, TakeCode},
    {LINE_FIRST_ATTRIBUTE, HOST_Attribute, LineC::IC_String, Is<SurveyModelC>, ShowAttribute<0>, TakeAttribute<0>},
    {LINE_FIRST_ATTRIBUTE + 1, HOST_Attribute, LineC::IC_String, Is<SurveyModelC>, ShowAttribute<1>, TakeAttribute<1>},
    {LINE_FIRST_ATTRIBUTE + 2, HOST_Attribute, LineC::IC_String, Is<SurveyModelC>, ShowAttribute<2>, TakeAttribute<2>},
    {LINE_FIRST_ATTRIBUTE + 3, HOST_Attribute, LineC::IC_String, Is<SurveyModelC>, ShowAttribute<3>, TakeAttribute<3>},
    {LINE_CODE_DESCRIPTION, HOST_CodeDescription, LineC::IC_String, Is<SurveyModelC>,
     [](LineC& l, ModelC& m) {
       const auto code = As<SurveyModelC>(m).GetCode();
       l.GetStringInputCtrl()->SetString(code.IsValid() ? code->GetDescription() : StringC());
     }},
    {LINE_QUALITY_2D, HOST_Quality2D, LineC::IC_Distance, Is<SurveyModelPositionI>, ShowQuality<2>},
    {LINE_QUALITY_3D, HOST_Quality3D, LineC::IC_Distance, Is<SurveyModelPositionI>, ShowQuality3D},
    {LINE_ANTENNA_HEIGHT, HOST_AntennaHeight, LineC::IC_Distance, Is<GBL::SurveyModelC>,
     [](LineC& l, ModelC& m) { ShowNumber(l, true, As<GBL::SurveyModelC>(m).GetAntennaSettings().reading); },
     [](LineC& l, ModelC& m) {
       if (const auto height = TypedHeight(l)) As<GBL::SurveyModelC>(m).SetAntennaHeight(*height);
     }},
    {LINE_POSITIONS_TAKEN, HOST_PositionsTaken, LineC::IC_Int, Is<GBL::SurveyModelC>,
     [](LineC& l, ModelC& m) { ShowNumber(l, true, As<GBL::SurveyModelC>(m).GetEpoch().GetEpochCount()); }},
    {LINE_POSITIONS_LEFT, HOST_TimeLeft, LineC::IC_Int, Is<GBL::SurveyModelC>,
     [](LineC& l, ModelC& m) {
       const unsigned taken = As<GBL::SurveyModelC>(m).GetEpoch().GetEpochCount();
       ShowNumber(l, true, taken < RECOMMENDED_EPOCHS ? RECOMMENDED_EPOCHS - taken : 0);
     }},
    {LINE_REFLECTOR_HEIGHT, HOST_ReflectorHeight, LineC::IC_Distance, Is<TBL::SurveyModelC>,
     [](LineC& l, ModelC& m) { ShowNumber(l, true, ConfigOf(m).GetReflectorHeight()); },
     [](LineC& l, ModelC& m) {
       if (const auto height = TypedHeight(l)) As<TBL::SurveyModelC>(m).SetReflectorHeight(*height);
     }},
    {LINE_REFLECTOR_CONSTANT, HOST_ReflectorConstant, LineC::IC_SubDistance, Is<TBL::SurveyModelC>,
     [](LineC& l, ModelC& m) { ShowNumber(l, true, ConfigOf(m).GetReflector().GetConstant()); }},
    {LINE_AIMING, HOST_Aiming, LineC::IC_ComboBox, Is<TBL::SurveyModelC>, ShowAiming, TakeAiming},
    {LINE_VISIBILITY, HOST_Visibility, LineC::IC_ComboBox, Is<TBL::SurveyModelC>,
     [](LineC& l, ModelC& m) {
       static constexpr ChoiceS choices[] = {{0, T_Good}, {1, T_Low}};
       ShowChoice(l, choices, ConfigOf(m).GetATRVisibility() ? 1 : 0);
     },
     [](LineC& l, ModelC& m) {
       TPI::MeasConfigC config = ConfigOf(m);
       config.SetATRVisibility(l.GetComboBoxInputCtrl()->GetSelectedId());
       Activate(m, config);
     }},
    {LINE_AVERAGED_DISTANCES, HOST_DistancesToAverage, LineC::IC_Int, Is<TBL::SurveyModelC>,
     [](LineC& l, ModelC& m) { ShowNumber(l, true, ConfigOf(m).GetAvgNumber()); },
     [](LineC& l, ModelC& m) {
       const double number = l.GetValueInputCtrl()->GetValue();
       if (!std::isfinite(number)) return;
       TPI::MeasConfigC config = ConfigOf(m);
       config.SetAvgNumber(int(number));
       Activate(m, config);
     }},
    {LINE_DISTANCE_MODE, HOST_DistanceMode, LineC::IC_ComboBox, Is<TBL::SurveyModelC>, ShowDistanceMode,
     TakeDistanceMode},
    {LINE_REFLECTOR, HOST_Reflector, LineC::IC_ComboBox, Is<TBL::SurveyModelC>, ShowReflector, TakeReflector},
    {LINE_AZIMUTH, HOST_Azimuth, LineC::IC_Azimuth, Is<TBL::SurveyModelC>, ShowAngle<true, false>, nullptr, true},
    {LINE_HZ, HOST_HorizontalAngle, LineC::IC_AngleHz, Is<TBL::SurveyModelC>, ShowAngle<false, false>, nullptr, true},
    {LINE_V, HOST_VerticalAngle, LineC::IC_AngleVt, Is<TBL::SurveyModelC>, ShowAngle<false, true>, nullptr, true},
    {LINE_SLOPE_DISTANCE, HOST_SlopeDistance, LineC::IC_Distance, Is<TBL::SurveyModelC>,
     [](LineC& l, ModelC& m) { ShowNumber(l, DataOf(m).IsSlopeDistValid(), DataOf(m).GetSlopeDist()); }},
    {LINE_EASTING, HOST_Easting, LineC::IC_Distance, Is<SurveyModelPositionI>,
     [](LineC& l, ModelC& m) {
       const SDI::PositionC p = GridOf(m);
       ShowNumber(l, p.GetNumOfDimensions() >= 2, p.GetOrd2());
     }},
    {LINE_NORTHING, HOST_Northing, LineC::IC_Distance, Is<SurveyModelPositionI>,
     [](LineC& l, ModelC& m) {
       const SDI::PositionC p = GridOf(m);
       ShowNumber(l, p.GetNumOfDimensions() >= 2, p.GetOrd1());
     }},
    {LINE_HEIGHT, HOST_Height, LineC::IC_Distance, Is<SurveyModelPositionI>,
     [](LineC& l, ModelC& m) {
       const SDI::PositionC p = GridOf(m);
       ShowNumber(l, p.GetNumOfDimensions() == 3 || p.GetNumOfDimensions() == 1, p.GetOrd3());
     }},
    {LINE_HEIGHT_DIFFERENCE, HOST_HeightDifference, LineC::IC_Distance, Is<TBL::SurveyModelC>,
     [](LineC& l, ModelC& m) {
       ShowNumber(l, DataOf(m).GetValidFlags() & TPI::MeasDataC::V_HeightDiff, DataOf(m).GetHeightDiff());
     }},
    {LINE_HORIZONTAL_DISTANCE, HOST_HorizontalDistance, LineC::IC_Distance, Is<TBL::SurveyModelC>,
     [](LineC& l, ModelC& m) { ShowNumber(l, DataOf(m).IsHorizontalDistValid(), DataOf(m).GetHorizontalDist()); }},
};

std::unique_ptr<LineC> Make(const SurveyLineS& line, ModelC* model) {
  std::unique_ptr<SurveyLineC> made =
      line.kind == LINE_POINT_ID ? std::make_unique<PointIdLineC>(line) : std::make_unique<SurveyLineC>(line);
  if (model && !made->SetModel(model)) return nullptr;
  return made;
}

const bool s_lines = AtLoad([] {
  for (const SurveyLineS& line : LINES)
    ControlFactoryContainerC::Instance()->Register(line.kind, int(line.caption),
                                                   [&line](ModelC* model) { return Make(line, model); });
});
}

SurveyLineC::SurveyLineC(const SurveyLineS& line)
    : ComboLineCtrlC(line.input == IC_ComboBoxDyn ? IC_None : line.input),
      m_line(line),
      m_onModel(this, &SurveyLineC::OnModel),
      m_onUser(this, &SurveyLineC::OnUser) {
  if (line.input == IC_ComboBoxDyn) SetInputCtrl(std::make_unique<CodeBoxC>(), IC_ComboBoxDyn);
  SetCaption(Text(line.caption));
  SetEmptyAllowed(true);
  if (!line.take) SetCtrlState(CS_FocusUnable);
  if (line.kind == LINE_POINT_ID) {
    GetStringInputCtrl()->SetCharsCountMax(PointIdModelC::MAX_ID);
    GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  }
  if (line.kind == LINE_REFLECTOR_HEIGHT) GetValueInputCtrl()->SetRangeStd(-100, 100);
  if (line.kind == LINE_ANTENNA_HEIGHT) GetValueInputCtrl()->SetRangeStd(0, 100);
  if (line.kind == LINE_AVERAGED_DISTANCES) GetValueInputCtrl()->SetRangeStd(2, 999);
  m_onUser.Attach(GetSubject());
}

bool SurveyLineC::SetModel(ModelC* model) {
  const Ptr<ModelC> keep(model);
  if (model && !m_line.fits(*model)) return false;
  m_onModel.Detach();
  if (!ModelHandlerC::SetModel(model)) return false;
  if (!model) return true;
  m_onModel.Attach(model->GetSubject());
  if (m_line.followsTelescope) m_onModel.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
  Refresh();
  return true;
}

void SurveyLineC::Refresh() {
  if (GetModel() && !m_chosen) m_line.show(*this, *GetModel());
}
void SurveyLineC::OnModel(int, int) { Refresh(); }

void SurveyLineC::OnUser(int event, int) {
  if (!m_line.take || !GetModel()) return;
  const bool settings =
      m_line.input == IC_ComboBox;  // they come into force when the user leaves the list, not on the way
  if (event == GUI::CE_SelectionChanged && settings) m_chosen = true;
  if (event == GUI::CE_EditEnd || event == GUI::CE_SelectionTaken || (event == GUI::CE_SelectionChanged && !settings))
    Take();
}

bool SurveyLineC::FinishEdit() {
  if (m_chosen) Take();
  return ComboLineCtrlC::FinishEdit();
}

void SurveyLineC::OnFocusLost() {
  if (m_chosen) Take();
  ComboLineCtrlC::OnFocusLost();
}

void SurveyLineC::Take() {
  m_chosen = false;
  if (GetModel()) m_line.take(*this, *GetModel());
  Refresh();
}
}
